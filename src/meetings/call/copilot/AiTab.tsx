/*
 * Draws the copilot tab where a member asks for an AI result about the meeting. It keeps no state
 * of its own: the chosen action, the typed words, the answer and any error are read from
 * `state.ai` of the call, so they outlast the tab, which the panel mounts only while it is
 * selected. Typing goes back through changeAi, buttons and submitted lines go to
 * runMeetingAiAction, and the answer is drawn by MeetingAiResult under the action that is
 * selected.
 */
import { getStoredToken } from "../../../session/sessionStore";
import { SelectField, TextField } from "../../../ui/fields/Field";
import { ErrorStrip, NoticeStrip } from "../../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { WordButton } from "../../../ui/primitives/WordButton";
import { type CallSession, useCall } from "../session/callState";
import { MeetingAiResult } from "./MeetingAiResult";
import styles from "./MeetingTranscriptPanel.module.css";
import { changeAi, MEETING_AI_ACTIONS, type MeetingAiAction, runMeetingAiAction } from "./meetingAi";
import { OTHER_LANGUAGE_CHOICE, TRANSLATION_LANGUAGES } from "./meetingLanguages";
import { saveRecordNow } from "./meetingRecord";

/**
 * The last choice is no language but a marker: while it is selected, AiTab shows a line for typing
 * one, kept apart in `otherLanguage`.
 */
const TARGETS = [
  ...TRANSLATION_LANGUAGES.map((language) => ({ value: language, label: language })),
  { value: OTHER_LANGUAGE_CHOICE, label: "Other…" },
];

/** A field whose Enter and whose button do the same. */
function AskLine(props: {
  label: string;
  placeholder?: string;
  button: string;
  lit?: boolean;
  value: string;
  onChange: (value: string) => void;
  onAsk: () => void;
}) {
  // A caller that gives only a label, such as "Ask this meeting…", gets the same words as the
  // placeholder, since the label itself is hidden.
  const { label, placeholder = label, button, lit = false, value, onChange, onAsk } = props;
  return (
    <form
      className={styles.write}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a new page, taking the
        // running call with it.
        event.preventDefault();
        onAsk();
      }}
    >
      <TextField
        label={label}
        labelHidden
        placeholder={placeholder}
        autoComplete="off"
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
      <PortalButton small primary={lit} type="submit">
        {button}
      </PortalButton>
    </form>
  );
}

/** What the House makes of what was said. */
export function AiTab({ call }: { call: CallSession }) {
  // Only whether there is a line matters here, so the selector answers a boolean and not the
  // transcript.
  const hasLines = useCall(call, (state) => state.transcript.length > 0);
  const canSave = useCall(call, (state) => state.rights.can_save);
  const ai = useCall(call, (state) => state.ai);
  const { selected, reply, busy, done, error, question, topic, language, otherLanguage } = ai;
  // This return has to stay below the useCall lines: React needs the same hooks in the same order
  // at each render, whether or not there is a token.
  if (!getStoredToken()) {
    return <p className={styles.empty}>Sign in to a ZORV QENT account to use the meeting AI.</p>;
  }
  // Nothing waits for the promise; what the tab shows of a run is what stands in `state.ai`.
  const run = (action: MeetingAiAction) => void runMeetingAiAction(call, action);
  // One element for two places: the row of actions, and again below finished minutes. Without the
  // right to save it is `false`, which React draws as nothing.
  const saveButton = canSave && (
    <WordButton
      disabled={busy || !hasLines}
      title="Summary, decisions, next actions, chapters and the full transcript — one document in your vault"
      onClick={() => void saveRecordNow(call)}
    >
      ⤓ SAVE RECORD
    </WordButton>
  );
  // A listed language has its GO beside the choice, while "Other…" moves GO to the typed line, so
  // the two never show together. "Thinking…" appears only when there is neither a reply nor a done
  // notice, so a reply that is still in the state stays readable during a run.
  return (
    <>
      <div className={styles.actions}>
        {MEETING_AI_ACTIONS.map(([action, label]) => (
          <WordButton key={action} quiet aria-pressed={selected === action} onClick={() => run(action)}>
            {label}
          </WordButton>
        ))}
        {saveButton}
      </div>
      <ErrorStrip>{error}</ErrorStrip>
      <NoticeStrip>{done}</NoticeStrip>
      {selected === "translate" && (
        <div className={styles.write}>
          <SpacedLabel>TO</SpacedLabel>
          <SelectField
            label="Translate into"
            labelHidden
            options={TARGETS}
            value={language}
            onChange={({ target }) => changeAi(call, { language: target.value })}
          />
          {language !== OTHER_LANGUAGE_CHOICE && (
            <PortalButton small onClick={() => run("translate")}>
              GO
            </PortalButton>
          )}
        </div>
      )}
      {selected === "translate" && language === OTHER_LANGUAGE_CHOICE && (
        <AskLine
          label="Other language"
          placeholder="language…"
          button="GO"
          value={otherLanguage}
          onChange={(typed) => changeAi(call, { otherLanguage: typed })}
          onAsk={() => run("translate")}
        />
      )}
      {selected === "teleprompter" && (
        <AskLine
          label="topic to speak on (optional)…"
          button="GO"
          value={topic}
          onChange={(typed) => changeAi(call, { topic: typed })}
          onAsk={() => run("teleprompter")}
        />
      )}
      <AskLine
        label="Ask this meeting…"
        button="ASK"
        lit={selected === "ask"}
        value={question}
        onChange={(typed) => changeAi(call, { question: typed })}
        onAsk={() => run("ask")}
      />
      <div className={styles.result} aria-live="polite">
        {busy && !reply && !done && <p>Thinking…</p>}
        {selected && reply && <MeetingAiResult action={selected} reply={reply} />}
        {selected === "minutes" && reply && saveButton}
      </div>
    </>
  );
}
