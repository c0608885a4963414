import {
  type ClipboardEvent,
  type FormEvent,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { AtContextPicker } from "../../chat/composer/AtContextPicker";
import { ContextChipStrip } from "../../chat/composer/ContextChipStrip";
import { atInputAttributes } from "../../chat/composer/useAtMenu";
import type { ComposerContext } from "../../chat/composer/useComposerContext";
import { AutoGrowInput } from "../../chat/widgets/AutoGrowInput";
import { useSpeechInput } from "../../meetings/dictation/useSpeechInput";
import { VoiceDictationIconButton } from "../../meetings/dictation/VoiceDictationIconButton";
import type { TextUpdate } from "../../session/keptText/useKeptText";
import { goOnWriting } from "../../ui/focus/goOnWriting";
import { isFocusLost } from "../../ui/focus/isFocusLost";
import { lastFocused } from "../../ui/focus/lastFocus";
import { forgetPress } from "../../ui/focus/recentPress";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { classNames } from "../../ui/styles/classNames";
import styles from "./WritingField.module.css";

const VaultPickerModal = lazyView(
  async () => (await import("../../chat/attachments/VaultPickerModal")).VaultPickerModal,
);

const DOUBLE_PRESS_MS = 700;

const fieldIn = (box: HTMLElement | null) => box?.querySelector("textarea");

interface WritingFieldProps {
  text: string;
  /** As `useKeptText` gives it: dictated words reach the text through updaters. */
  setText: (update: TextUpdate) => void;
  /** What was named with "@", taken from the vault or uploaded beside the text. */
  context: ComposerContext;
  /** The text isn't the member's to change just now. */
  readOnly?: boolean;
  /** Gets the text with whatever was dictated into it. */
  onSend: (text: string) => void;
  isEmpty: boolean;
  /** A reply is on its way; with `onStop` the button ends it. */
  busy?: boolean;
  /** The next message waits for the reply: until then nothing can be written. */
  closedWhileBusy?: boolean;
  onStop?: () => void;
  label: string;
  placeholder: string;
  /** How much is attached besides what `context` holds. */
  attached?: number;
  /** The ways to attach something. For what lies in the vault, they open its picker through `context`. */
  attach: ReactNode;
  /** Somebody else needs the microphone: a dictation ends. */
  isMuted?: boolean;
  /** One row, as a bar; otherwise the text has its own place above the buttons. */
  inline?: boolean;
  /** Stands above the text: notices, attachments. */
  above?: ReactNode;
  /** Stand at the row's beginning, after the way to attach, and before the way to send. */
  lead?: ReactNode;
  beside?: ReactNode;
  tools?: ReactNode;
  /** What the button says instead of showing an arrow. */
  sendLabel?: string;
  /** The view's next step is another button. */
  sendAside?: boolean;
  /** What it is called where it shows one. */
  sendName?: string;
  /** What it is called while it ends a reply. */
  stopName?: string;
  onSlash?: () => void;
  onPaste?: (event: ClipboardEvent) => void;
  focusSignal?: string;
  maxHeight?: number;
  micTestId?: string;
  className?: string;
}

/** Where a member writes, dictates, attaches and names things with "@": in every conversation the same. */
export function WritingField({
  text,
  setText,
  readOnly = false,
  context,
  onSend,
  isEmpty,
  busy = false,
  closedWhileBusy = false,
  onStop,
  label,
  placeholder,
  attached = 0,
  attach,
  isMuted = false,
  inline = false,
  above,
  lead,
  beside,
  tools,
  sendLabel,
  sendAside = false,
  sendName = "Send",
  stopName = "Stop",
  onSlash,
  onPaste,
  focusSignal,
  maxHeight,
  micTestId,
  className,
}: WritingFieldProps) {
  const box = useRef<HTMLDivElement>(null);
  const [vaultUsed, setVaultUsed] = useState(false);
  if (context.vaultOpen && !vaultUsed) setVaultUsed(true);
  const isClosed = busy && closedWhileBusy;
  const speech = useSpeechInput(setText, { engageOnFocus: false, disabled: isMuted || isClosed });
  const sentAt = useRef(0);
  const count = attached + context.contextItems.length;

  // Whoever has attached something goes on writing, or sends; unless they write elsewhere by now.
  useEffect(() => {
    if (count > 0 && !document.activeElement?.matches("input, textarea")) fieldIn(box.current)?.focus();
  }, [count]);

  // What is closed loses the focus, and so does an answered card.
  const wasClosed = useRef(false);
  useLayoutEffect(() => {
    const field = fieldIn(box.current);
    if (wasClosed.current && !isClosed && field) goOnWriting(field);
    wasClosed.current = isClosed;
  }, [isClosed]);

  const send = () => {
    if (busy) return;
    const dictated = speech.flushMicForSend();
    // The words are still on their way: the next press sends them too.
    if (dictated === false) return;
    sentAt.current = performance.now();
    forgetPress();
    onSend(dictated ?? text);
  };
  const onEnter = () => {
    if (!busy) send();
    // A double press sends, and doesn't stop what it has sent.
    else if (performance.now() - sentAt.current > DOUBLE_PRESS_MS) onStop?.();
  };
  const onKeys = (event: KeyboardEvent<HTMLElement>) => {
    const input = event.target;
    if (!(input instanceof HTMLTextAreaElement)) return;
    if (context.handleKeyDownForAt(event, text, setText, input)) event.stopPropagation();
  };
  const onTyped = (event: FormEvent<HTMLElement>) => {
    const input = event.target;
    if (input instanceof HTMLTextAreaElement) context.handleTextChangeForAt(input.value, input.selectionStart);
  };

  const isStop = busy && onStop !== undefined;
  const isSendOff = !isStop && (busy || (isEmpty && !speech.listening));
  // Whoever has pressed it by key goes on writing.
  useLayoutEffect(() => {
    const pressed = lastFocused();
    const isOff = pressed instanceof HTMLButtonElement && pressed.disabled && box.current?.contains(pressed);
    if (isSendOff && isOff && isFocusLost()) fieldIn(box.current)?.focus();
  }, [isSendOff]);
  const input = (
    <AutoGrowInput
      {...atInputAttributes(context.atMenu)}
      key="text"
      className={styles.input}
      value={text}
      readOnly={readOnly}
      disabled={isClosed}
      onChange={setText}
      onSend={onEnter}
      onSlash={onSlash}
      onPaste={onPaste}
      focusSignal={focusSignal}
      maxHeight={maxHeight}
      placeholder={speech.listening ? "Listening…" : placeholder}
      aria-label={label}
    />
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of its text field
    <div
      ref={box}
      className={classNames(styles.box, inline && styles.inline, speech.listening && styles.listening, className)}
      onKeyDownCapture={onKeys}
      onInput={onTyped}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) context.closeAtMenu();
      }}
    >
      <AtContextPicker
        menu={context.atMenu}
        onSelect={(item) => context.selectAtItem(item, text, setText, fieldIn(box.current))}
        onClose={context.closeAtMenu}
      />
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: follows its buttons */}
      <div
        className={styles.above}
        onClick={() => {
          // What was taken out had the focus.
          requestAnimationFrame(() => {
            if (isFocusLost()) fieldIn(box.current)?.focus();
          });
        }}
      >
        <ContextChipStrip
          items={context.contextItems}
          onRemove={context.removeContextItem}
          onRetry={(key) => void context.retryContextItem(key)}
        />
        {above}
      </div>
      <ErrorStrip onDismiss={speech.clearMicError} dismissLabel="Dismiss microphone notice">
        {speech.micError}
      </ErrorStrip>
      {inline ? null : input}
      <div className={styles.tools}>
        {lead}
        {attach}
        {beside}
        {inline ? input : <span className={styles.gap} />}
        {inline && isMuted ? null : (
          <VoiceDictationIconButton
            testId={micTestId}
            listening={speech.listening}
            transcribing={speech.transcribing}
            disabled={isMuted || isClosed}
            onToggle={speech.toggleMic}
            onWarmup={speech.warmupMic}
          />
        )}
        {tools}
        <PortalButton
          primary={!isStop && !sendAside}
          circular={!sendLabel}
          small={Boolean(sendLabel)}
          aria-label={isStop ? stopName : sendLabel || sendName}
          disabled={isSendOff}
          // The caret stays in the text.
          onMouseDown={(press) => press.preventDefault()}
          // One button for both: the second half of a double press must not undo the first.
          onClick={({ detail }) => {
            if (detail < 2) (isStop ? onStop : send)();
          }}
        >
          {isStop
            ? (sendLabel && "Stop") || <span className={styles.stop} />
            : busy
              ? "…"
              : sendLabel || <SignGlyph sign="arrowUp" size={14} />}
        </PortalButton>
      </div>
      <LazyPart>
        {vaultUsed ? (
          <VaultPickerModal
            open={context.vaultOpen}
            onClose={() => context.setVaultOpen(false)}
            onSelect={(document) => context.attachContextItem(document, "vault")}
          />
        ) : null}
      </LazyPart>
    </div>
  );
}
