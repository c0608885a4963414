import { askHouse, maybeTaken, unlessTaken } from "../../../session/requests/askHouse";
import { failureText } from "../../../session/requests/replyFailure";
import { asList, asRecord, asText } from "../../../session/requests/replyFields";
import { listOf, record } from "../../../session/requests/replyRecords";
import { asCallName, type MeetingDataMessage, policyIn } from "../callRecords";
import type { CallSession } from "../session/callState";
import { teardownCall } from "../session/endCall";
import { broadcastPeerState, sendMeetingData } from "./sendMeetingData";

export type HostControlAction =
  | { action: "set_waiting_room"; enabled: boolean }
  | { action: "set_lock"; locked: boolean }
  | { action: "mute_all" }
  | { action: "admit_peer" | "deny_peer"; client_key: string; target_peer: string }
  | { action: "mute_peer" | "remove_peer"; target_peer: string };

/** The ones that the others' devices carry out; on a hosted room the host's own device tells them. */
const CARRIED_OUT_BY_PEERS = ["mute_peer", "mute_all", "remove_peer"];

const readWaiting = listOf(record({ user_name: asCallName, client_key: asText, peer_id: asText }));

export const roomPath = ({ wish }: CallSession) => `/meetings/room/${encodeURIComponent(wish.roomId)}`;

/** Begins what a muted member reads, until they speak again. */
export const MUTED_BY = "Muted by ";

/** A host's word reaches this device; it acts if the member is meant. */
export function applyHostModeration(call: CallSession, message: MeetingDataMessage): void {
  const { action } = message;
  const target = asText(message.target_peer);
  const by = asText(message.by) || "the host";
  const { ownId } = call.state.get();
  if (action === "mute_all" || (action === "mute_peer" && (!target || target === ownId))) {
    for (const track of call.media.local.getAudioTracks()) track.enabled = false;
    call.change({ muted: true, line: `${MUTED_BY}${by}.` });
    broadcastPeerState(call);
  } else if (action === "remove_peer" && target === ownId) {
    teardownCall(call);
    call.change({ notice: `Removed from the meeting by ${by}.`, status: "ended" });
  }
}

/** Who waits at the door, and how the room is kept; only moderators ask. The last reply to come counts. */
export async function refreshWaitingList(call: CallSession): Promise<void> {
  if (!call.state.get().rights.can_moderate || !call.wish.roomId) return;
  const reply = asRecord(await askHouse(`${roomPath(call)}/waiting`).catch(() => undefined));
  if (call.isStopped || Object.keys(reply).length === 0) return;
  const { policy } = call.state.get();
  call.change({ waiting: readWaiting(asList(reply.waiting), reply), policy: { ...policy, ...policyIn(reply) } });
}

const HOST_FAILED = "Host control request failed.";

/** Asks the House to moderate the room. What it changes comes back with its answer to the list. */
export async function sendHostControl(call: CallSession, body: HostControlAction): Promise<void> {
  try {
    await askHouse(`${roomPath(call)}/moderate`, { body, mayBeEmpty: true });
  } catch (failure) {
    call.change({ line: unlessTaken(failure, `${HOST_FAILED} ${failureText(failure, "")}`) });
    return;
  }
  const { line } = call.state.get();
  if (line.startsWith(HOST_FAILED) || line === maybeTaken().message) call.change({ line: "" });
  if (call.room && CARRIED_OUT_BY_PEERS.includes(body.action)) {
    const target_peer = "target_peer" in body ? body.target_peer : "";
    sendMeetingData(call, { kind: "host_moderation", action: body.action, target_peer });
  }
  await refreshWaitingList(call);
}
