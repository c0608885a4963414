// biome-ignore-all lint/suspicious/noArrayIndexKey: lines are only added
import { classNames } from "../../../ui/styles/classNames";
import { endlessWord } from "../../../ui/styles/endlessWord";
import { type CallSession, useCall } from "../session/callState";
import { isTranscribable, ownSpeaker } from "./liveTranscription";
import styles from "./MeetingTranscriptPanel.module.css";
import { useNewestLine } from "./useNewestLine";

export function TranscriptTab({ call }: { call: CallSession }) {
  const transcript = useCall(call, (state) => state.transcript);
  const list = useNewestLine<HTMLUListElement>(transcript);
  const own = ownSpeaker(call);
  if (transcript.length === 0) {
    return (
      <p className={styles.empty}>
        {isTranscribable()
          ? "Tap TRANSCRIBE to capture the conversation."
          : "Live transcription isn't supported in this browser."}
      </p>
    );
  }
  return (
    <ul ref={list} className={styles.lines}>
      {transcript.map(({ speaker, text }, at) => (
        <li key={at} className={speaker === own ? styles.own : undefined}>
          <span className={classNames(styles.speaker, endlessWord(speaker))}>{speaker}</span>
          <span className={endlessWord(text)}>{text}</span>
        </li>
      ))}
    </ul>
  );
}
