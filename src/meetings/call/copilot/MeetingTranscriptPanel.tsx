/*
 * Draws the copilot panel with its transcription controls and one tab at a time. Which tab is open
 * is the call's `panel` state, where "" means closed, so other parts of the call can open or close
 * it too. The header's controls act through the live transcription functions and the call's state,
 * and what comes of that is read back from `state.transcription` as a label, a note or an error.
 * The tabs get the call itself and read their own part of it.
 */
import { useFocusWhen } from "../../../ui/focus/useFocusWhen";
import { Tabs } from "../../../ui/panels/Tabs";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { type CallSession, useCall, useIsOver } from "../session/callState";
import { AiTab } from "./AiTab";
import { ChatTab } from "./ChatTab";
import { startLiveTranscription, stopLiveTranscription } from "./liveTranscription";
import styles from "./MeetingTranscriptPanel.module.css";
import { TRANSCRIPTION_LANGUAGES } from "./meetingLanguages";
import { OptOutButton } from "./OptOutButton";
import { PropertyTab } from "./PropertyTab";
import { TranscriptTab } from "./TranscriptTab";

/**
 * The order here is the order on screen, and the ids are the values kept in `panel`. `as const`
 * lets the Tab type be drawn from them, so a new tab needs an entry here and a branch in the
 * panel's body.
 */
const TABS = [
  ["chat", "Chat"],
  ["transcript", "Transcript"],
  ["ai", "AI"],
  ["property", "Property"],
] as const;

type Tab = (typeof TABS)[number][0];

function TranscribeButton({ call }: { call: CallSession }) {
  const { running, optedOut, note } = useCall(call, (state) => state.transcription);
  const muted = useCall(call, (state) => state.muted);
  if (!running) {
    return (
      <WordButton title="Start transcription for everyone in the call" onClick={() => startLiveTranscription(call)}>
        TRANSCRIBE
      </WordButton>
    );
  }
  // A pause is tested first because a note can stand during it as well: muting sets one. The other
  // way round, a muted member would read RECONNECTING.
  const state = muted || optedOut ? "● PAUSED" : note ? "● RECONNECTING" : "● LIVE";
  return (
    <WordButton
      className={styles.live}
      title="Stop transcription for everyone in the call"
      onClick={() => stopLiveTranscription(call)}
    >
      {state}
    </WordButton>
  );
}

function LanguageChoice({ call }: { call: CallSession }) {
  // The whole object is read because a change hands over a whole new one: the spread carries
  // `running`, `optedOut` and the rest along with the new language. The choice is locked while
  // transcription runs, so a language is picked before the start.
  const transcription = useCall(call, (state) => state.transcription);
  return (
    <select
      className={styles.language}
      aria-label="Language being spoken"
      title="The language being spoken — what live transcription listens for"
      disabled={transcription.running}
      value={transcription.language}
      onChange={({ target }) => call.change({ transcription: { ...transcription, language: target.value } })}
    >
      {Object.entries(TRANSCRIPTION_LANGUAGES).map(([code, label]) => (
        <option key={code} value={code}>
          {label}
        </option>
      ))}
    </select>
  );
}

interface MeetingTranscriptPanelProps {
  call: CallSession;
  /** It lies over the foot of the call in place of standing beside it. */
  sheet: boolean;
}

/** The call's copilot: what is written and said in it, and what the House makes of that. */
export function MeetingTranscriptPanel({ call, sheet }: MeetingTranscriptPanelProps) {
  // The cast leaves out "", which `panel` holds while the copilot is closed. With that value no
  // branch below would match, and the body would stay empty.
  const tab = useCall(call, (state) => state.panel) as Tab;
  const property = useCall(call, (state) => state.property);
  const { running, note, error } = useCall(call, (state) => state.transcription);
  const isOver = useIsOver(call);
  // The aside has a tabIndex of -1 so that script can move the focus to it without making it a
  // stop for the Tab key.
  const covering = useFocusWhen<HTMLElement>(sheet);

  // Only the panel closes. Transcription goes on, and lines are still written down.
  const close = () => call.change({ panel: "" });
  // Opening the chat counts as reading it. For the other tabs the spread of `false` adds nothing,
  // so the unread count stays.
  const select = (chosen: Tab) => call.change({ panel: chosen, ...(chosen === "chat" && { unreadChat: 0 }) });
  // The property tab is offered only when the meeting has a property; the body checks for it again
  // before drawing.
  const tabs = TABS.filter(([id]) => id !== "property" || property).map(([id, label]) => ({ id, label }));
  // The error stands outside the `running` check because a lost connection both ends transcription
  // and sets the error. The note is shown only while transcription runs.
  return (
    <aside
      ref={covering}
      tabIndex={-1}
      aria-label="Meeting copilot"
      className={styles.panel}
      data-sheet={sheet || undefined}
    >
      <header className={styles.head}>
        <DiamondGlyph size={5} />
        <h2>MEETING COPILOT</h2>
        {!isOver && (
          <>
            <LanguageChoice call={call} />
            <TranscribeButton call={call} />
          </>
        )}
        {sheet && <SignButton sign="close" label="Close the copilot" onClick={close} />}
      </header>
      <ErrorStrip>{error}</ErrorStrip>
      {running && note && (
        <p role="status" className={styles.note}>
          {note}
        </p>
      )}
      <OptOutButton call={call} className={styles.optOut} />
      <div className={styles.body}>
        <Tabs label="Meeting copilot" tabs={tabs} selected={tab} onSelect={select}>
          {tab === "chat" && <ChatTab call={call} />}
          {tab === "transcript" && <TranscriptTab call={call} />}
          {tab === "ai" && <AiTab call={call} />}
          {tab === "property" && property && <PropertyTab property={property} />}
        </Tabs>
      </div>
    </aside>
  );
}
