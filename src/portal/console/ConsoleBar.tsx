import { type ReactNode, useState } from "react";
import { useComposerContext } from "../../chat/composer/useComposerContext";
import { ownVisibility } from "../../session/firmPrivacy";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { useNarrowWindow } from "../../ui/window/useNarrowWindow";
import type { ActivePropertyContext } from "../../workspace/activePropertyContext";
import { CommandSheet, type CommandSheetGroup } from "../../workspace/capabilities/CommandSheet";
import { AttachContext } from "../../workspace/composer/AttachContext";
import { useDraft } from "../../workspace/composer/useDraft";
import { WritingField } from "../../workspace/composer/WritingField";
import { useFolded } from "../../workspace/splitView/chatLine/useFolded";
import styles from "./ConsoleBar.module.css";
import { CONSOLE_DRAFT, type ConsoleMessageExtras } from "./useConsoleTurn";

export const CONSOLE_PLACEHOLDER = "Ask the House, or instruct a change";

interface ConsoleFieldProps {
  /** What the field is for; it names it, too. */
  label: string;
  placeholder: string;
  sendLabel?: string;
  lead?: ReactNode;
  tools?: ReactNode;
  busy: boolean;
  focusSignal?: string;
  /** Answers whether the message was taken; one that wasn't stays. */
  onSend: (text: string, extras: ConsoleMessageExtras) => boolean;
  onStop: () => void;
}

/** Where the member writes to the console, in its line and in a panel above the page alike. */
export function ConsoleField({ label, busy, onSend, ...field }: ConsoleFieldProps) {
  const context = useComposerContext({
    draft: CONSOLE_DRAFT,
    apiBase: API_BASE_URL,
    getToken: getStoredToken,
    // Only the member sees what they say here.
    seenBy: ownVisibility,
  });
  const draft = useDraft(CONSOLE_DRAFT, context);
  return (
    <WritingField
      {...field}
      inline
      sendAside
      className={styles.field}
      label={label}
      text={draft.text}
      setText={draft.setText}
      context={context}
      // Whatever goes along is about the words.
      isEmpty={!draft.text.trim()}
      busy={busy}
      sendName="Ask"
      stopName="Stop response"
      maxHeight={96}
      onSend={(text) => {
        if (onSend(text, { references: context.buildStreamContextPatch() })) draft.clear();
      }}
      attach={<AttachContext context={context} busy={busy} />}
    />
  );
}

interface ActiveContextProps {
  listing: ActivePropertyContext;
  onLetGo: () => void;
}

/** The home that the next questions are about. */
function ActiveContext({ listing, onLetGo }: ActiveContextProps) {
  return (
    <div className={styles.active}>
      <span className={styles.label}>ACTIVE CONTEXT</span>
      <span className={styles.chip}>
        <span className={styles.label}>PROPERTY</span>
        <span className={styles.name}>{listing.title || listing.ref}</span>
        <SignButton sign="close" size={10} label="Clear active property context" onClick={onLetGo} />
      </span>
    </div>
  );
}

interface ConsoleBarProps extends Pick<ConsoleFieldProps, "tools" | "busy" | "focusSignal" | "onSend" | "onStop"> {
  placeholder?: string;
  open: boolean;
  onToggle: () => void;
  workflows: readonly CommandSheetGroup[];
  /** Puts words into the line, for the member to go on with. */
  onWrite: (words: string) => void;
  /** How many runs wait for the operator's word. */
  waiting: number;
  listing: ActivePropertyContext | null;
  onLetGoListing: () => void;
  /** A panel has the conversation. */
  rests: boolean;
  /** The view has a field in which the member writes to somebody else. */
  talksToOthers: boolean;
  /** The open console, above the line. */
  children: ReactNode;
}

/** The console's line at the foot of a view. */
export function ConsoleBar(props: ConsoleBarProps) {
  const {
    placeholder = CONSOLE_PLACEHOLDER,
    open,
    onToggle,
    workflows,
    onWrite,
    waiting,
    rests,
    listing,
    talksToOthers,
  } = props;
  const phone = useNarrowWindow();
  // A card that is answered, a decided run and the closed console take the pressed button with them.
  const bar = useFocusKept<HTMLElement>([open, rests, waiting, props.busy].join());
  const isFolded = useFolded(bar) && !open;
  const [sheetOpen, setSheetOpen] = useState(false);
  if (talksToOthers && !open && !rests) {
    return (
      <section ref={bar} tabIndex={-1} aria-label="House console" className={styles.bar} data-folded={isFolded}>
        <WordButton
          quiet
          className={styles.corner}
          aria-expanded={false}
          aria-label="Expand console"
          onClick={onToggle}
        >
          ▴ {phone ? "THE QENT" : "ASK THE HOUSE"}
        </WordButton>
      </section>
    );
  }
  return (
    <section
      ref={bar}
      tabIndex={-1}
      aria-label="House console"
      className={styles.bar}
      data-writing-foot
      data-folded={isFolded}
      inert={rests}
    >
      {props.children}
      {listing ? <ActiveContext listing={listing} onLetGo={props.onLetGoListing} /> : null}
      <ConsoleField
        label={placeholder}
        placeholder={phone && placeholder === CONSOLE_PLACEHOLDER ? "Ask The Qent…" : placeholder}
        sendLabel={phone ? undefined : "ASK"}
        busy={props.busy}
        // Beside somebody else's conversation the console opens only for a member who asks for it.
        focusSignal={props.focusSignal ?? (talksToOthers && open && !rests && !phone ? "asked for" : undefined)}
        onSend={props.onSend}
        onStop={props.onStop}
        tools={props.tools}
        lead={
          <>
            <WordButton
              quiet
              className={styles.toggle}
              aria-expanded={open}
              aria-label={open ? "Collapse console" : "Expand console"}
              onClick={onToggle}
            >
              {open ? "▾" : "▴"}
            </WordButton>
            <WordButton quiet aria-label="Workflows" onClick={() => setSheetOpen(true)}>
              {phone ? "WF" : "WORKFLOWS"}
            </WordButton>
            {waiting > 0 ? (
              <WordButton title={`${waiting} awaiting approval`} onClick={() => open || onToggle()}>
                {phone ? waiting : `${waiting} AWAITING APPROVAL`}
              </WordButton>
            ) : null}
          </>
        }
      />
      {sheetOpen ? <CommandSheet groups={workflows} onPick={onWrite} onClose={() => setSheetOpen(false)} /> : null}
    </section>
  );
}
