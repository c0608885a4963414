import { LOCAL_SCREEN_ID } from "../callRecords";
import { sendMeetingData } from "../moderation/sendMeetingData";
import { type CallSession, dropParticipant, isScreenInPlace, showParticipant } from "../session/callState";
import { memberPicture } from "./backgroundEffect";
import { replaceOutgoingVideo } from "./outgoingMedia";
import { isScreenShareErrorText, screenShareErrorMessage } from "./screenShareErrors";

export const canShareScreen = () => typeof navigator.mediaDevices?.getDisplayMedia === "function";

function setSharing(call: CallSession, sharing: boolean): void {
  if (call.state.get().sharing === sharing) return;
  call.change({ sharing });
  if (!call.room && call.state.get().status === "in") sendMeetingData(call, { kind: "share", on: sharing });
}

/** Gives the others the member's own picture again. */
function endSharing(call: CallSession): void {
  if (call.isStopped || !call.state.get().sharing) return;
  const screen = call.media.outgoing;
  replaceOutgoingVideo(call, memberPicture(call));
  screen?.stop();
  setSharing(call, false);
}

/** A hosted room carries the screen beside the camera. */
async function shareInRoom(call: CallSession, on: boolean): Promise<void> {
  const track = await call.room?.setScreenShareEnabled(on);
  if (on && track) {
    showParticipant(call, LOCAL_SCREEN_ID, { name: "Your screen", stream: new MediaStream([track]), screen: true });
    track.addEventListener("ended", () => {
      setSharing(call, false);
      dropParticipant(call, LOCAL_SCREEN_ID);
    });
  }
  setSharing(call, on && track !== undefined);
  if (!on) dropParticipant(call, LOCAL_SCREEN_ID);
}

/** Shares the screen, or ends it. The browser asks what to share, and wants the member's press for that. */
export async function toggleScreenShare(call: CallSession): Promise<void> {
  const { line, sharing } = call.state.get();
  if (isScreenShareErrorText(line)) call.change({ line: "" });
  try {
    // Also in a hosted room, when it began before the member was let in.
    if (isScreenInPlace(call.state.get())) return endSharing(call);
    if (call.room) return await shareInRoom(call, !sharing);
    const [track] = (await navigator.mediaDevices.getDisplayMedia({ video: true, audio: false })).getVideoTracks();
    if (!track) return;
    if (call.isStopped || call.state.get().sharing) return track.stop();
    track.contentHint = "detail";
    track.addEventListener("ended", () => {
      if (call.media.outgoing === track) endSharing(call);
    });
    replaceOutgoingVideo(call, track);
    setSharing(call, true);
  } catch (failure) {
    const message = screenShareErrorMessage(failure);
    if (message) call.change({ line: message });
  }
}
