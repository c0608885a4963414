// biome-ignore-all lint/suspicious/noArrayIndexKey: lines are only added
import { useMemo } from "react";
import { classNames } from "../../../ui/styles/classNames";
import { endlessWord } from "../../../ui/styles/endlessWord";
import { type CallSession, useCall } from "../session/callState";
import { isTranscribable, ownSpeaker } from "./liveTranscription";
import styles from "./MeetingTranscriptPanel.module.css";
import { useNewestLine } from "./useNewestLine";

/**
 * A transcript line carries no flag for the member's own words, unlike a chat line, so it is told
 * by comparing its speaker with ownSpeaker. This holds only because the "(you)" mark is cut from
 * names that others send.
 */
export function TranscriptTab({ call }: { call: CallSession }) {
  const transcript = useCall(call, (state) => state.transcript);
  const { list, drawn } = useNewestLine(transcript);
  const own = ownSpeaker(call);
  // `own` is a dependency too: a changed label changes which rows are marked.
  const rows = useMemo(
    () =>
      drawn.map(({ speaker, text }, at) => (
        <li key={at} className={speaker === own ? styles.own : undefined}>
          <span className={classNames(styles.speaker, endlessWord(speaker))}>{speaker}</span>
          <span className={endlessWord(text)}>{text}</span>
        </li>
      )),
    [drawn, own],
  );
  // Returns only after the hooks have run, as their order must not depend on whether there are
  // lines.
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
      {rows}
    </ul>
  );
}
