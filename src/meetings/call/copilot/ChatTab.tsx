// biome-ignore-all lint/suspicious/noArrayIndexKey: lines are only added, and the oldest go
import { type SubmitEvent, useMemo } from "react";
import { TextField } from "../../../ui/fields/Field";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { classNames } from "../../../ui/styles/classNames";
import { endlessWord } from "../../../ui/styles/endlessWord";
import { addChatLine } from "../moderation/meetingData";
import { sendMeetingData } from "../moderation/sendMeetingData";
import { type CallSession, useCall, useIsOver } from "../session/callState";
import { linkifyChatText } from "./linkifyChatText";
import { ownSpeaker } from "./liveTranscription";
import styles from "./MeetingTranscriptPanel.module.css";
import { CHAT_DATA_KIND } from "./transcriptionLimits";
import { useNewestLine } from "./useNewestLine";

/**
 * Counted in UTF-16 units after trimming. The field itself sets no limit: of a draft of 1300 the
 * first 1200 are sent.
 */
const LONGEST_MESSAGE = 1200;
const TO_EVERYONE = "Message everyone in call…";

/**
 * The draft lives in the call's state, not in the component, so half a message is still there
 * after a change of tab.
 */
export function ChatTab({ call }: { call: CallSession }) {
  const chat = useCall(call, (state) => state.chat);
  const text = useCall(call, (state) => state.chatDraft);
  const write = (chatDraft: string) => call.change({ chatDraft });
  const { list, drawn } = useNewestLine(chat);
  // Each key typed changes the draft and draws this tab again; the memo spares looking through all
  // the lines for links until `drawn` changes.
  const rows = useMemo(
    () =>
      drawn.map(({ speaker, text: said, ts, self }, at) => (
        <li key={at} className={self ? styles.own : undefined}>
          <span className={classNames(styles.speaker, endlessWord(speaker))}>
            {speaker} · {ts}
          </span>
          {linkifyChatText(said)}
        </li>
      )),
    [drawn],
  );
  // A draft of spaces alone becomes "", which leaves the button unlit and makes `send` do nothing.
  const message = text.trim().slice(0, LONGEST_MESSAGE);
  const isOver = useIsOver(call);
  const send = (event: SubmitEvent) => {
    event.preventDefault();
    // The button isn't disabled for an empty message, so a click or Enter can get here with
    // nothing to send.
    if (!message) return;
    // Clearing the draft first is harmless, because `message` is a constant of this render and
    // keeps its text.
    write("");
    // The member's own line is added here, marked as theirs by `true`. The others get the plain
    // user name in place of the local speaker label, which carries the "(you)" mark.
    addChatLine(call, ownSpeaker(call), message, true);
    sendMeetingData(call, { kind: CHAT_DATA_KIND, speaker: call.wish.userName || "You", text: message });
  };
  return (
    <>
      {chat.length === 0 ? (
        <p className={styles.empty}>
          {isOver
            ? "Nobody has written in this meeting."
            : "Send a message or link to everyone currently in this meeting room."}
        </p>
      ) : (
        <ul ref={list} className={styles.lines} aria-live="polite">
          {rows}
        </ul>
      )}
      <form className={styles.write} onSubmit={send}>
        <TextField
          label={TO_EVERYONE}
          labelHidden
          placeholder={TO_EVERYONE}
          autoComplete="off"
          value={text}
          onChange={({ target }) => write(target.value)}
        />
        {/* Nobody would read it; what was begun can still be copied. */}
        <PortalButton small primary={message !== ""} type="submit" disabled={isOver}>
          SEND
        </PortalButton>
      </form>
    </>
  );
}
