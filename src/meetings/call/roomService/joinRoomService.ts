import { failureText } from "../../../session/requests/replyFailure";
import { noticeThatHolds } from "../media/outgoingMedia";
import { handleMeetingData } from "../moderation/meetingData";
import { broadcastPeerState } from "../moderation/sendMeetingData";
import { type CallSession, dropParticipant, patchParticipant, showParticipant } from "../session/callState";

const ASK_AGAIN_MS = 3000;

/** Joins the call's hosted room, waiting at its door for as long as it takes. */
export async function joinRoomService(call: CallSession): Promise<void> {
  const { wish, clientKey, media, state, change } = call;
  // Its library is large, and most calls go without it.
  const { connectRoomService, StillWaiting } = await import("./connectRoomService");
  if (call.isStopped) return;
  const told = new Map<string, { muted: boolean; camOff: boolean }>();
  try {
    const room = await connectRoomService({
      ...wish,
      clientKey,
      // The picture that the member's own tile shows: also with a background chosen while waiting.
      tracks: [media.outgoing, ...media.local.getAudioTracks()].filter((track) => track !== undefined),
      onPeerStream: (id, name, stream, screen) => {
        const isNew = !state.get().participants.has(id);
        showParticipant(call, id, { name, stream, screen });
        if (isNew && call.room) broadcastPeerState(call);
      },
      onPeerLeft: (id) => {
        told.delete(id);
        dropParticipant(call, id);
      },
      // A track that a switched-off device sends isn't a muted one to the room: its owner knows better.
      onPeerMeta: (id, patch) => patchParticipant(call, id, { ...patch, ...told.get(id) }),
      onStatus: (status) => {
        if (status !== "left" || state.get().status === "in") change({ status });
      },
      onConnectionQuality: (id, quality) => patchParticipant(call, id, { quality }),
      onData: (message) => {
        const { kind, from = "", muted, camOff } = message;
        if (kind === "peer_state") told.set(from, { muted: muted === true, camOff: camOff === true });
        handleMeetingData(call, message);
      },
      onActiveSpeaker: (speaking) => change({ speaking }),
    });
    if (call.isStopped) return room.disconnect();
    call.room = room;
    change({ ownId: room.identity, notice: noticeThatHolds(state.get().notice) });
    // What was chosen on the way.
    void room.replaceCameraTrack(call.media.outgoing);
    void room.replaceAudioTrack(call.media.local.getAudioTracks()[0]);
    broadcastPeerState(call);
  } catch (failure) {
    if (call.isStopped) return;
    if (failure instanceof StillWaiting) {
      change({ status: "waiting", notice: noticeThatHolds(state.get().notice) });
      const timer = setTimeout(() => void joinRoomService(call), ASK_AGAIN_MS);
      call.releases.add(() => clearTimeout(timer));
      return;
    }
    change({ status: "error", notice: `Could not join the meeting. ${failureText(failure, "")}`.trim() });
  }
}
