import type { MeetingDataMessage } from "../callRecords";
import { CHAT_DATA_KIND } from "../copilot/transcriptionLimits";
import type { CallSession } from "../session/callState";

export const isTranscriptLine = ({ kind }: MeetingDataMessage) => !kind || kind === "line";

/** After the House was away, the others come back one by one. Who isn't there by then has left. */
const OTHERS_BACK_MS = 10_000;

/** Words aren't lost with a broken line; only what is said at a room's door stays there. */
const mustArrive = ({ state }: CallSession, message: MeetingDataMessage) =>
  message.kind === CHAT_DATA_KIND ||
  (isTranscriptLine(message) && ["reconnecting", "left"].includes(state.get().status));

const UNHEARD = "What you wrote while you weren't connected hasn't reached the others.";

function sendOnceBack(call: CallSession, message: MeetingDataMessage): void {
  const { size } = call.state.get().participants;
  let limit: ReturnType<typeof setTimeout> | undefined;
  /** Whoever leaves before learns of it. */
  const tell = async () => UNHEARD;
  if (message.kind === CHAT_DATA_KIND) call.saves.add(tell);
  const send = () => {
    stop();
    call.saves.delete(tell);
    sendMeetingData(call, message);
  };
  const unsubscribe = call.state.subscribe(() => {
    const { status, participants } = call.state.get();
    if (status !== "in") return;
    limit ??= setTimeout(send, OTHERS_BACK_MS);
    if (participants.size >= size) send();
  });
  const stop = () => {
    unsubscribe();
    clearTimeout(limit);
  };
  call.releases.add(stop);
}

/** Tells the others something small. While nothing is connected, words wait and the rest is dropped. */
export function sendMeetingData(call: CallSession, message: MeetingDataMessage): void {
  const { room, mesh, state, isStopped } = call;
  if (isStopped) return;
  if (state.get().status !== "in" && mustArrive(call, message)) sendOnceBack(call, message);
  else if (room) room.sendData(message);
  else mesh?.send({ ...message, type: "transcript" });
}

export function broadcastPeerState(call: CallSession): void {
  const { muted, camOff } = call.state.get();
  sendMeetingData(call, { kind: "peer_state", muted, camOff });
}
