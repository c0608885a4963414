import { useState } from "react";
import { failureText } from "../../../session/replyFailure";
import type { ReplyRecord } from "../../../session/replyFields";
import { getStoredToken } from "../../../session/sessionStore";
import { ErrorStrip, NoticeStrip } from "../../../ui/ErrorStrip";
import { SelectField, TextField } from "../../../ui/Field";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { useSingleAction } from "../../../ui/useSingleAction";
import { type CallSession, useCall } from "../session/callState";
import { MeetingAiResult } from "./MeetingAiResult";
import styles from "./MeetingTranscriptPanel.module.css";
import { MEETING_AI_ACTIONS, type MeetingAiAction } from "./meetingAi";
import { OTHER_LANGUAGE_CHOICE, resolveTranslateTarget, TRANSLATION_LANGUAGES } from "./meetingLanguages";
import { askMeetingAi, saveMeetingRecord } from "./meetingRecord";

const TARGETS = [
  ...TRANSLATION_LANGUAGES.map((language) => ({ value: language, label: language })),
  { value: OTHER_LANGUAGE_CHOICE, label: "Other…" },
];
const LONGEST_FAILURE = 160;

/** A field whose Enter and whose button do the same. */
function AskLine(props: {
  label: string;
  button: string;
  lit?: boolean;
  value: string;
  onChange: (value: string) => void;
  onAsk: () => void;
}) {
  const { label, button, lit = false, value, onChange, onAsk } = props;
  return (
    <form
      className={styles.write}
      onSubmit={(event) => {
        event.preventDefault();
        onAsk();
      }}
    >
      <TextField
        label={label}
        labelHidden
        placeholder={label}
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
  const hasLines = useCall(call, (state) => state.transcript.length > 0);
  const canSave = useCall(call, (state) => state.rights.can_save);
  const [selected, setSelected] = useState<MeetingAiAction>();
  const [reply, setReply] = useState<ReplyRecord>();
  const [error, setError] = useState("");
  const [done, setDone] = useState("");
  const [question, setQuestion] = useState("");
  const [topic, setTopic] = useState("");
  const [language, setLanguage] = useState("Arabic");
  const [other, setOther] = useState("");
  const [runAlone, busy] = useSingleAction();
  if (!getStoredToken()) {
    return <p className={styles.empty}>Sign in to a ZORV QENT account to use the meeting AI.</p>;
  }

  const run = (action: MeetingAiAction) =>
    runAlone(async () => {
      const target = resolveTranslateTarget(language, other);
      if (action === "ask" && !question.trim()) return;
      if (!hasLines && action !== "teleprompter") return setError("No transcript yet — tap TRANSCRIBE first.");
      setSelected(action);
      if (action === "translate" && !target) return setError("Pick the language to translate into.");
      setError("");
      setDone("");
      setReply(undefined);
      const asked = {
        ...(action === "ask" && { question: question.trim() }),
        ...(action === "translate" && { target }),
        ...(action === "teleprompter" && { topic: topic.trim() }),
      };
      try {
        setReply(await askMeetingAi(call, action, asked));
      } catch (failure) {
        setError(failureText(failure, "the House did not answer"));
      }
    });
  const save = () =>
    runAlone(async () => {
      setError("");
      setDone("Saving the meeting record…");
      try {
        setDone(await saveMeetingRecord(call));
      } catch (failure) {
        setDone("");
        setError(`Couldn't save: ${failureText(failure, "the House did not answer").slice(0, LONGEST_FAILURE)}`);
      }
    });
  const saveButton = canSave && (
    <WordButton
      disabled={busy || !hasLines}
      title="Summary, decisions, next actions, chapters and the full transcript — one document in your vault"
      onClick={save}
    >
      ⤓ SAVE RECORD
    </WordButton>
  );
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
          <SelectField
            label="Translate into"
            labelHidden
            options={TARGETS}
            value={language}
            onChange={({ target }) => setLanguage(target.value)}
          />
          {language !== OTHER_LANGUAGE_CHOICE && (
            <PortalButton small onClick={() => run("translate")}>
              GO
            </PortalButton>
          )}
        </div>
      )}
      {selected === "translate" && language === OTHER_LANGUAGE_CHOICE && (
        <AskLine label="Other language" button="GO" value={other} onChange={setOther} onAsk={() => run("translate")} />
      )}
      {selected === "teleprompter" && (
        <AskLine
          label="topic to speak on (optional)…"
          button="GO"
          value={topic}
          onChange={setTopic}
          onAsk={() => run("teleprompter")}
        />
      )}
      <AskLine
        label="Ask this meeting…"
        button="ASK"
        lit={selected === "ask"}
        value={question}
        onChange={setQuestion}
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
