import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { asRecord, asText } from "../../../session/requests/replyFields";
import { pause } from "../../../shell/pause";
import { isHostId, policyIn } from "../callRecords";
import { type CallSession, showRemoteRecording } from "./callState";

/** How long to wait before each further attempt. */
const WAITS = [1000, 2000, 4000, 8000, 15_000];

/** Learns what the member may do in the room. Without an answer, there are no controls for it. */
export async function readMeetingRights(call: CallSession): Promise<void> {
  const { roomId, token } = call.wish;
  if (!roomId) return;
  const path = `/meetings/${encodeURIComponent(roomId)}/me${token ? `?t=${encodeURIComponent(token)}` : ""}`;
  for (const wait of [0, ...WAITS]) {
    if (wait) await pause(wait);
    if (call.isStopped) return;
    try {
      const reply = asRecord(await askHouse(path));
      if (call.isStopped) return;
      const { policy } = call.state.get();
      call.change({
        rights: {
          can_save: reply.can_save === true,
          can_record: reply.can_record === true,
          can_moderate: reply.can_moderate === true || reply.can_save === true,
          host: reply.host === true,
          house: reply.house === true,
        },
        policy: { ...policy, ...policyIn(reply) },
      });
      if (reply.recording_active === true) showRemoteRecording(call, true, asText(reply.recording_started_by));
      return;
    } catch (failure) {
      const { status = 500 } = failure instanceof HouseRefusal ? failure : {};
      if (status < 500) return;
    }
  }
}

/** For a member who has signed in again: a room that they came back to without a session took them for a guest. */
export async function renewMeetingRights(call: CallSession): Promise<void> {
  await readMeetingRights(call);
  const { ownId, rights } = call.state.get();
  if (rights.can_moderate && ownId && !isHostId(ownId)) call.mesh?.rejoin();
}
