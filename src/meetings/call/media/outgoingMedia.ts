import type { CallSession } from "../session/callState";

/** How a call asks for the member's devices. */
export const CALL_MEDIA_CONSTRAINTS = {
  audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
  video: {
    width: { ideal: 1920 },
    height: { ideal: 1080 },
    frameRate: { ideal: 30 },
    facingMode: "user",
  },
} satisfies MediaStreamConstraints;

export const WITHOUT_DEVICES =
  "Joined without camera/microphone (device or permission unavailable) — listen & view active.";

/** What still holds once the call has gone on to its next step: why nobody will see or hear the member. */
export const noticeThatHolds = (notice: string) => (notice === WITHOUT_DEVICES ? notice : "");

/** The member's own tile shows what the others get. */
function showPreview({ media, state, change }: CallSession): void {
  const tracks = [media.outgoing, ...media.local.getAudioTracks()].filter((track) => track !== undefined);
  const { notice } = state.get();
  const isOutdated = notice === WITHOUT_DEVICES && tracks.length > 0;
  change({ preview: new MediaStream(tracks), notice: isOutdated ? "" : notice });
}

/** Makes a track the member's picture everywhere; none leaves their place without one. */
export function replaceOutgoingVideo(call: CallSession, track: MediaStreamTrack | undefined): void {
  call.media.outgoing = track;
  call.mesh?.replaceTrack("video", track);
  void call.room?.replaceCameraTrack(track);
  showPreview(call);
}

/** The same for the microphone, which the call then keeps as its own. */
export function replaceOutgoingAudio(call: CallSession, track: MediaStreamTrack): void {
  const { local } = call.media;
  for (const old of local.getAudioTracks()) {
    local.removeTrack(old);
    old.stop();
  }
  local.addTrack(track);
  call.mesh?.replaceTrack("audio", track);
  void call.room?.replaceAudioTrack(track);
  showPreview(call);
}
