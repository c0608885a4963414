import { type FormEvent, type KeyboardEvent, lazy, useEffect, useRef, useState } from "react";
import { AttachMenuButton } from "../../../chat/attachments/AttachMenuButton";
import { AttachmentChips } from "../../../chat/attachments/AttachmentChips";
import { AtContextPicker } from "../../../chat/composer/AtContextPicker";
import { ContextChipStrip } from "../../../chat/composer/ContextChipStrip";
import { atInputAttributes } from "../../../chat/composer/useAtMenu";
import { useComposerContext } from "../../../chat/composer/useComposerContext";
import { AutoGrowInput } from "../../../chat/widgets/AutoGrowInput";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { classNames } from "../../../ui/classNames";
import { NoticeStrip } from "../../../ui/ErrorStrip";
import { LazyPart } from "../../../ui/LazyPart";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SignGlyph } from "../../../ui/primitives/SignGlyph";
import { useNarrowWindow } from "../../../ui/useNarrowWindow";
import { FILING_ACCEPT } from "../../../vault/filing/fileKinds";
import type { CommandSheetGroup } from "../../../workspace/capabilities/CommandSheet";
import type { TurnContents } from "../turn/runTurn";
import styles from "./Composer.module.css";
import { CONCIERGE_DRAFT } from "./conciergeDraft";
import { useDraft } from "./useDraft";
import { useDrops } from "./useDrops";

const VaultPickerModal = lazy(async () => ({
  default: (await import("../../../chat/attachments/VaultPickerModal")).VaultPickerModal,
}));
const CameraModal = lazy(async () => ({
  default: (await import("../../../chat/attachments/CameraModal")).CameraModal,
}));

interface ComposerProps {
  busy: boolean;
  /** The conversation is still on its way; a message waits for it. */
  opening?: boolean;
  /** Takes the message and answers whether it did; a message that isn't taken stays. */
  onSend: (text: string, contents: TurnContents) => boolean;
  onStop: () => void;
  /** Each new text puts the caret into the field. */
  focusSignal?: string;
  /** What the member can ask for; "/" shows it. */
  commands?: readonly CommandSheetGroup[];
}

const CommandSheet = lazy(async () => ({
  default: (await import("../../../workspace/capabilities/CommandSheet")).CommandSheet,
}));

const fieldIn = (box: HTMLElement | null) => box?.querySelector("textarea");

/** Where the member writes, attaches and names things with "@". */
export function Composer({ busy, opening = false, onSend, onStop, focusSignal, commands = [] }: ComposerProps) {
  const context = useComposerContext({
    draft: CONCIERGE_DRAFT,
    apiBase: API_BASE_URL,
    getToken: getStoredToken,
    kinds: "vault,project,property,note",
  });
  const draft = useDraft(context);
  const attached = draft.attachments.length + context.contextItems.length;
  const dropping = useDrops(draft.attachDropped);
  const narrow = useNarrowWindow();
  const box = useRef<HTMLDivElement>(null);
  const folderPicker = useRef<HTMLInputElement>(null);
  const [vaultUsed, setVaultUsed] = useState(false);
  const [cameraOpen, setCameraOpen] = useState(false);
  const [commandsOpen, setCommandsOpen] = useState(false);
  const [picks, setPicks] = useState(0);

  // Whoever has attached something goes on writing, or sends; unless they write elsewhere by now.
  useEffect(() => {
    if (attached > 0 && !document.activeElement?.matches("input, textarea")) fieldIn(box.current)?.focus();
  }, [attached]);

  const send = () => {
    if (busy || draft.isEmpty) return;
    if (onSend(draft.text.trim(), draft.contents())) draft.clear();
    else draft.hold();
  };
  const onKeys = (event: KeyboardEvent<HTMLElement>) => {
    const input = event.target;
    if (!(input instanceof HTMLTextAreaElement)) return;
    if (context.handleKeyDownForAt(event, draft.text, draft.setText, input)) event.stopPropagation();
  };
  const onTyped = (event: FormEvent<HTMLElement>) => {
    const input = event.target;
    if (input instanceof HTMLTextAreaElement) context.handleTextChangeForAt(input.value, input.selectionStart);
  };

  const waitsFor = opening ? "Opening your conversation with the House. " : "";
  const held = draft.isHeld ? `${waitsFor}Your message is still in the composer.` : "";

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of its text field
    <div
      ref={box}
      className={classNames(styles.box, dropping && styles.dropping)}
      onKeyDownCapture={onKeys}
      onInput={onTyped}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) context.closeAtMenu();
      }}
    >
      <AtContextPicker
        menu={context.atMenu}
        onSelect={(item) => context.selectAtItem(item, draft.text, draft.setText, fieldIn(box.current))}
        onClose={context.closeAtMenu}
      />
      <NoticeStrip>{[held, draft.notice].filter(Boolean).join(" ")}</NoticeStrip>
      <div className={styles.attached}>
        <ContextChipStrip
          items={context.contextItems}
          onRemove={context.removeContextItem}
          onRetry={(key) => void context.retryContextItem(key)}
        />
        <AttachmentChips attachments={draft.attachments} onRemove={draft.removeAttachment} />
      </div>
      <AutoGrowInput
        {...atInputAttributes(context.atMenu)}
        className={styles.input}
        value={draft.text}
        onChange={draft.setText}
        onSend={send}
        onSlash={() => setCommandsOpen(true)}
        onPaste={draft.attachPasted}
        focusSignal={picks > 0 ? `${focusSignal} ${picks}` : focusSignal}
        maxHeight={narrow ? 132 : undefined}
        placeholder="Write to the House"
        aria-label="Message"
      />
      <div className={styles.tools}>
        <AttachMenuButton
          iconOnly
          accept={FILING_ACCEPT}
          count={attached}
          onFilesSelected={draft.attachFiles}
          onOpenVault={() => {
            setVaultUsed(true);
            context.setVaultOpen(true);
          }}
          onPickLocalFolder={() => folderPicker.current?.click()}
          onOpenCamera={() => setCameraOpen(true)}
        />
        <input
          ref={folderPicker}
          hidden
          type="file"
          multiple
          aria-label="Folder"
          {...{ webkitdirectory: "" }}
          onChange={({ target }) => {
            draft.attachFolder(target.files ?? []);
            target.value = "";
          }}
        />
        <PortalButton
          primary={!busy}
          circular
          className={styles.send}
          aria-label={busy ? "Stop" : "Send"}
          disabled={!busy && draft.isEmpty}
          // The caret stays in the text.
          onMouseDown={(press) => press.preventDefault()}
          // One button for both: the second half of a double press must not undo the first.
          onClick={({ detail }) => {
            if (detail < 2) (busy ? onStop : send)();
          }}
        >
          {busy ? <span className={styles.stop} /> : <SignGlyph sign="arrowUp" size={14} />}
        </PortalButton>
      </div>
      <LazyPart>
        {vaultUsed ? (
          <VaultPickerModal
            open={context.vaultOpen}
            apiBase={API_BASE_URL}
            getToken={getStoredToken}
            onClose={() => context.setVaultOpen(false)}
            onSelect={(document) => context.attachContextItem(document, "vault")}
          />
        ) : null}
        {commandsOpen ? (
          <CommandSheet
            groups={commands}
            onPick={(words) => {
              draft.setText(words);
              setPicks(picks + 1);
            }}
            onClose={() => setCommandsOpen(false)}
          />
        ) : null}
        {cameraOpen ? <CameraModal onCapture={draft.attachPicture} onClose={() => setCameraOpen(false)} /> : null}
      </LazyPart>
    </div>
  );
}
