import { MUTED_BY } from "../moderation/hostModeration";
import { broadcastPeerState } from "../moderation/sendMeetingData";
import type { CallSession } from "../session/callState";
import { restartBackground, showMemberPicture, stopEffects } from "./backgroundEffect";
import { CALL_MEDIA_CONSTRAINTS, replaceOutgoingAudio } from "./outgoingMedia";

type Facing = "user" | "environment";

const { audio, video } = CALL_MEDIA_CONSTRAINTS;

async function openMicrophone(deviceId: string): Promise<MediaStreamTrack | undefined> {
  const wanted = deviceId ? { ...audio, deviceId: { exact: deviceId } } : audio;
  return (await navigator.mediaDevices.getUserMedia({ audio: wanted, video: false })).getAudioTracks()[0];
}

async function openCamera(constraints: MediaTrackConstraints): Promise<MediaStreamTrack | undefined> {
  const stream = await navigator.mediaDevices.getUserMedia({ video: constraints, audio: false });
  const [track] = stream.getVideoTracks();
  if (track) track.contentHint = "detail";
  return track;
}

const exactly = (deviceId: string): MediaTrackConstraints => ({
  width: video.width,
  height: video.height,
  frameRate: video.frameRate,
  deviceId: { exact: deviceId },
});
const facing = (facingMode: Facing): MediaTrackConstraints => ({ ...video, facingMode: { ideal: facingMode } });

function enable(tracks: readonly MediaStreamTrack[], on: boolean): void {
  for (const track of tracks) track.enabled = on;
}

const NO_MICROPHONE = "Could not switch microphone.";
const LOST_MICROPHONE = "Your microphone is no longer available. UNMUTE takes the next one.";
const NO_CAMERA = "No camera could be started. Check that one is connected, and that this page may use it.";
const LOST_CAMERA = "Your camera is no longer available. START CAM takes the next one.";

/** What still holds of a call's line. */
const lineWithout = (line: string, ...outdated: string[]) =>
  outdated.reduce((rest, each) => rest.replace(each, ""), line).trim();

/** Both may go at once, and each is told. */
function tellLost(call: CallSession, lost: string): void {
  const { line } = call.state.get();
  const isOther = line !== lost && [LOST_MICROPHONE, LOST_CAMERA].includes(line);
  call.change({ line: isOther ? `${line} ${lost}` : lost });
}

/** A device may go while the call uses it, or its permission. A track that the page stops itself sends no "ended". */
export function watchDevice(call: CallSession, track: MediaStreamTrack): void {
  track.onended = () => {
    const { local } = call.media;
    if (!local.getTracks().includes(track)) return;
    if (track.kind === "video") {
      loseCamera(call, track);
      tellLost(call, LOST_CAMERA);
    } else {
      local.removeTrack(track);
      setMuted(call, true);
      call.change({ microphone: "" });
      tellLost(call, LOST_MICROPHONE);
    }
  };
}

/** The devices that the call begins with are still being opened. */
const isWithoutMedia = ({ state }: CallSession) => state.get().preview === null;

/** Speaks with another microphone. Answers whether it does. */
async function takeMicrophone(call: CallSession, deviceId: string): Promise<boolean> {
  const { state, change, media } = call;
  try {
    const track = await openMicrophone(deviceId);
    if (!track) return false;
    // The member may have left, or chosen another one.
    if (call.isStopped || state.get().microphone !== deviceId) {
      track.stop();
      return false;
    }
    track.enabled = !state.get().muted;
    watchDevice(call, track);
    replaceOutgoingAudio(call, track);
    return true;
  } catch {
    const [used] = media.local.getAudioTracks();
    change({ microphone: used?.getSettings().deviceId ?? "", line: NO_MICROPHONE });
    return false;
  }
}

function setMuted(call: CallSession, muted: boolean): void {
  const { line } = call.state.get();
  enable(call.media.local.getAudioTracks(), !muted);
  call.change({ muted, line: line.startsWith(MUTED_BY) ? "" : lineWithout(line, LOST_MICROPHONE, NO_MICROPHONE) });
  broadcastPeerState(call);
}

export function toggleMicrophone(call: CallSession): void {
  if (call.isStopped) return;
  const { muted, microphone } = call.state.get();
  const isWithout = call.media.local.getAudioTracks().length === 0 && !isWithoutMedia(call);
  if (!muted || !isWithout) setMuted(call, !muted);
  // Who came without a microphone is heard only with one.
  else {
    void takeMicrophone(call, microphone).then((isTaken) => {
      if (isTaken) setMuted(call, false);
    });
  }
}

/** Puts another camera in the place of the one before it: behind a background, and never in a shared screen's place. */
function takeCamera(call: CallSession, track: MediaStreamTrack): void {
  const { local, camera: former } = call.media;
  for (const old of local.getVideoTracks()) local.removeTrack(old);
  local.addTrack(track);
  watchDevice(call, track);
  call.media.camera = track;
  if (!restartBackground(call)) showMemberPicture(call);
  if (former !== track) former?.stop();
  const { line } = call.state.get();
  call.change({
    camera: track.getSettings().deviceId ?? "",
    camOff: false,
    audioOnly: false,
    line: lineWithout(line, NO_CAMERA, LOST_CAMERA),
  });
  broadcastPeerState(call);
}

function loseCamera(call: CallSession, camera: MediaStreamTrack): void {
  call.media.local.removeTrack(camera);
  call.media.camera = undefined;
  // Its last picture isn't to stay behind with the background.
  stopEffects(call);
  showMemberPicture(call);
  call.change({ camera: "", camOff: true });
  broadcastPeerState(call);
}

export async function toggleCamera(call: CallSession): Promise<void> {
  const { local } = call.media;
  const { camOff, camera, facing: side } = call.state.get();
  if (call.isStopped) return;
  if (camOff && local.getVideoTracks().length === 0) {
    if (isWithoutMedia(call)) return;
    const track = await openCamera(camera ? exactly(camera) : facing(side)).catch(() => undefined);
    if (call.isStopped) track?.stop();
    else if (track) takeCamera(call, track);
    else call.change({ line: NO_CAMERA });
    return;
  }
  enable(local.getVideoTracks(), camOff);
  call.change({ camOff: !camOff, ...(camOff && { audioOnly: false }) });
  broadcastPeerState(call);
}

export async function toggleAudioOnly(call: CallSession): Promise<void> {
  const audioOnly = !call.state.get().audioOnly;
  call.change({ audioOnly });
  if (!audioOnly) {
    if (call.state.get().camOff) await toggleCamera(call);
    return;
  }
  enable(call.media.local.getVideoTracks(), false);
  call.change({ camOff: true });
  broadcastPeerState(call);
}

/** What can be chosen on this device; it stays as it was when the browser doesn't say. */
export async function enumerateCallDevices(call: CallSession): Promise<void> {
  const devices = await navigator.mediaDevices?.enumerateDevices().catch(() => undefined);
  if (devices) call.change({ devices });
}

export async function switchMicrophone(call: CallSession, deviceId: string): Promise<void> {
  if (isWithoutMedia(call)) return;
  call.change({ microphone: deviceId });
  if (deviceId && navigator.mediaDevices) await takeMicrophone(call, deviceId);
}

/**
 * Changes the camera. Many phones open one at a time: then the first goes before the other is asked for, and comes back
 * when that fails, too.
 */
async function switchCamera(call: CallSession, constraints: MediaTrackConstraints, side?: Facing): Promise<void> {
  if (!navigator.mediaDevices || isWithoutMedia(call)) return;
  const { camera: former } = call.media;
  const way = former?.getSettings().deviceId;
  let track = await openCamera(constraints).catch(() => undefined);
  if (!track && former && !call.isStopped) {
    former.stop();
    track = await openCamera(constraints).catch(() => undefined);
    if (!track) {
      call.change({ line: "Could not switch camera." });
      track = await openCamera(way ? exactly(way) : facing(call.state.get().facing)).catch(() => undefined);
      side = undefined;
    }
  } else if (!track) call.change({ line: "Could not switch camera." });
  if (track && call.isStopped) return track.stop();
  if (!track) {
    // Not even the first comes back: the others are told, and "START CAM" asks anew.
    if (former?.readyState === "ended" && !call.isStopped) loseCamera(call, former);
    return;
  }
  takeCamera(call, track);
  if (side) call.change({ facing: side });
}

export async function selectCamera(call: CallSession, deviceId: string): Promise<void> {
  call.change({ camera: deviceId });
  if (deviceId) await switchCamera(call, exactly(deviceId));
}

export async function flipCamera(call: CallSession): Promise<void> {
  const other = call.state.get().facing === "user" ? "environment" : "user";
  await switchCamera(call, facing(other), other);
}
