import { asText } from "../../../session/requests/replyFields";
import { cutText } from "../../../ui/formats/cutText";
import { dateWriter } from "../../../ui/formats/houseTime";
import { asCallName, isHostId, type MeetingDataMessage } from "../callRecords";
import { CHAT_DATA_KIND, TRANSCRIBE_DATA_KIND } from "../copilot/transcriptionLimits";
import { type CallSession, patchParticipant, showRemoteRecording } from "../session/callState";
import { applyHostModeration } from "./hostModeration";

const LONGEST_CHAT = 200;
const toTheMinute = dateWriter(undefined, { hour: "2-digit", minute: "2-digit" });

/** Hears what the others send and the call itself doesn't keep to itself. Returns what ends it. */
export function subscribeMeetingData(
  { listeners }: CallSession,
  listener: (message: MeetingDataMessage) => void,
): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** A line of the call's chat, also of the member's own; the oldest goes when there are too many. */
export function addChatLine({ state, change }: CallSession, speaker: string, text: string, self: boolean): void {
  const entry = { speaker, text, ts: toTheMinute(new Date()), self };
  change({ chat: [...state.get().chat, entry].slice(-LONGEST_CHAT) });
}

const isFromHost = ({ from = "" }: MeetingDataMessage) => isHostId(from);

/** Takes in what the call keeps to itself. Answers whether it was such a message. */
function takeForCall(call: CallSession, message: MeetingDataMessage): boolean {
  const { kind, from = "", muted, camOff } = message;
  if (kind === "share" && from) {
    patchParticipant(call, from, { sharing: message.on === true });
  } else if (kind === "peer_state" && from) {
    patchParticipant(call, from, {
      ...(typeof muted === "boolean" && { muted }),
      ...(typeof camOff === "boolean" && { camOff }),
    });
  } else if (kind === "host_moderation" && isFromHost(message)) {
    applyHostModeration(call, message);
  } else if (kind === "recording_state" && isFromHost(message)) {
    showRemoteRecording(call, message.on === true, asText(message.by) || "Host");
  } else return false;
  return true;
}

/** Nobody says or writes so much at once: drawn again and again, a book from a page of a guest's own stops this one. */
const LONGEST_TEXT = 4000;

/** Takes in what another device has sent; `from` and the names in it are the sender's own. */
export function handleMeetingData(call: CallSession, given: MeetingDataMessage): void {
  if (takeForCall(call, given)) return;
  const text = cutText(asText(given.text).trim(), LONGEST_TEXT);
  const speaker = asCallName(given.speaker) || asCallName(given.user_name) || "Guest";
  const message: MeetingDataMessage = { ...given, text, speaker };
  const { state, change } = call;
  const { kind } = message;
  const { announced, running } = state.get().transcription;
  // Whoever transcribes here knows it, and may have closed the panel.
  const isFirstWord = kind === TRANSCRIBE_DATA_KIND && message.on === true && !announced && !running;
  if (isFirstWord && !state.get().panel) change({ panel: "transcript" });
  if (kind === CHAT_DATA_KIND || message.type === CHAT_DATA_KIND) {
    if (text) {
      addChatLine(call, speaker, text, false);
      const { panel, unreadChat } = state.get();
      if (panel !== "chat") change({ unreadChat: unreadChat + 1 });
    }
  }
  for (const listener of [...call.listeners]) {
    try {
      listener(message);
    } catch {
      // One listener's failure is no reason for the next to miss it.
    }
  }
}
