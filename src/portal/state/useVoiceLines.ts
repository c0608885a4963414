/*
 * Turns the events of a live talk into messages of one thread. The thread's id is taken from the
 * store at "connecting" and kept in a ref, so it outlasts renders and later changes of the
 * selected thread. That status has to come first: until then the id is empty and transcripts are
 * dropped.
 */
import { useRef } from "react";
import type { VoiceMandateRecordedFrame, VoiceTranscriptEvent } from "../../meetings/voice/liveVoiceFrames";
import type { LiveVoiceStatus } from "../../meetings/voice/liveVoiceSession";
import { asRecord, asText, firstId } from "../../session/requests/replyFields";
import { changeConcierge, currentThread } from "./terminalStore";
import { useTerminalStore } from "./useTerminal";
import { appendConciergeVoiceMessage } from "./voiceLines";

const recordedLine = ({ message, mandate_id, record }: VoiceMandateRecordedFrame) => {
  // The frame's own `mandate_id` wins over the id in `record`; with neither, the sentence goes
  // without a number.
  const id = firstId({ mandate_id }, "mandate_id") || firstId(asRecord(record), "id");
  const mandate = id ? `Sourcing mandate #${id}` : "Your sourcing mandate";
  return asText(message) || `${mandate} has been logged with the Real Estate Desk.`;
};

/**
 * Writes a live conversation down in the thread that the concierge showed when it began, whatever is on screen by then.
 * Is given to the button that it is held with.
 */
export function useVoiceLines() {
  const store = useTerminalStore();
  const talk = useRef({ threadId: "", isNew: true });

  return {
    onStatusChange: (status: LiveVoiceStatus) => {
      if (status === "connecting") talk.current = { threadId: currentThread(store.get())?.id ?? "", isNew: true };
    },
    onTranscript: ({ role, text }: VoiceTranscriptEvent) => {
      const { threadId, isNew } = talk.current;
      // Nothing was written, as for blank text, so `isNew` stays true for the first real words.
      if (!appendConciergeVoiceMessage(store, threadId, role, text, isNew)) return;
      talk.current.isNew = false;
      if (currentThread(store.get())?.id === threadId) changeConcierge(store, { home: false });
    },
    onMandateRecorded: (recorded: VoiceMandateRecordedFrame) => {
      store.messagesOf(talk.current.threadId).append({ who: "agent", text: recordedLine(recorded) });
    },
  };
}
