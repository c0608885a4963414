/*
 * Begins a call and takes it to the point where it is connected. `startCall` returns the session
 * at once, while `connect` goes on in the background: it opens the devices, asks the House about
 * the room, then joins either the hosted room or the mesh of peers. Everything is written into the
 * one session, so after each wait `connect` looks whether the call was stopped meanwhile.
 */
import { askHouse } from "../../../session/requests/askHouse";
import { asRecord } from "../../../session/requests/replyFields";
import { hear } from "../../../shell/houseEvents";
import { endSpeaking } from "../../capture/speaking";
import { policyIn, readMeetingJoinRecord } from "../callRecords";
import { followTranscription } from "../copilot/liveTranscription";
import { keepMeetingRecord } from "../copilot/meetingRecord";
import { watchSpeaker } from "../layout/stageSpeaker";
import { restartBackground } from "../media/backgroundEffect";
import { enumerateCallDevices, watchDevice } from "../media/callMedia";
import { CALL_MEDIA_CONSTRAINTS, replaceOutgoingVideo, WITHOUT_DEVICES } from "../media/outgoingMedia";
import { joinMesh } from "../mesh/peerConnections";
import { joinRoomService } from "../roomService/joinRoomService";
import { type CallSession, type CallWish, newCall, showRemoteRecording } from "./callState";
import { getMeetingClientKey } from "./meetingClientKey";
import { readMeetingRights, renewMeetingRights } from "./meetingRights";

/** The backend of rooms that a hosted service runs. */
const ROOM_SERVICE = "room_service";

/** The member's devices, or as many of them as there are. */
async function openDevices({ wish, change }: CallSession): Promise<MediaStream> {
  const { audio, video } = CALL_MEDIA_CONSTRAINTS;
  const open = async (constraints: MediaStreamConstraints) => navigator.mediaDevices.getUserMedia(constraints);
  try {
    return await open({ audio, video: wish.initialAudioOnly ? false : video });
  } catch {
    // One missing device fails the whole request, so the microphone is tried by itself next.
    change({ camOff: true });
  }
  try {
    return await open({ audio, video: false });
  } catch {
    // An empty stream, not an error: the member still joins, to listen and watch.
    change({ muted: true, notice: WITHOUT_DEVICES });
    return new MediaStream();
  }
}

async function connect(call: CallSession): Promise<void> {
  const { wish, state, change } = call;
  const local = await openDevices(call);
  if (call.isStopped) {
    // Nobody else knows these tracks yet; left running, they would keep the camera and microphone
    // on after the call.
    for (const track of local.getTracks()) track.stop();
    return;
  }
  const [camera] = local.getVideoTracks();
  if (camera) camera.contentHint = "detail";
  // The member may have decided while the browser was still asking.
  const { muted, camOff } = state.get();
  for (const track of local.getTracks()) {
    // A disabled track stays live and sends silence or black, so it can be switched on without
    // asking the browser again.
    track.enabled = track.kind === "audio" ? !muted : !camOff;
    watchDevice(call, track);
  }
  // Has to be in place before the next steps, which are given only the call and the camera.
  call.media = { local, camera, outgoing: undefined };
  change({
    microphone: local.getAudioTracks()[0]?.getSettings().deviceId ?? "",
    camera: camera?.getSettings().deviceId ?? "",
  });
  replaceOutgoingVideo(call, camera);
  restartBackground(call);
  // Comes after the devices were opened, since browsers hide their names until access is granted.
  void enumerateCallDevices(call);

  const path = `/meetings/join/${encodeURIComponent(wish.roomId)}?t=${encodeURIComponent(wish.token)}`;
  // A failed request isn't the end: the record is then read from no reply at all, and joining goes
  // on.
  const reply = asRecord(await askHouse(path, { token: "" }).catch(() => undefined));
  if (call.isStopped) return;
  const room = readMeetingJoinRecord(reply);
  // An empty list leaves the servers that `newCall` put there.
  if (room.ice_servers.length > 0) call.iceServers = room.ice_servers;
  change({ property: room.property_context, policy: { ...state.get().policy, ...policyIn(reply) } });
  if (room.recording_active) showRemoteRecording(call, true, room.recording_started_by);
  // The hosted room takes over here, so neither the mesh nor `watchSpeaker` is started for it.
  if (room.video_backend === ROOM_SERVICE) return joinRoomService(call);
  call.mesh = joinMesh(call);
  watchSpeaker(call);
}

/** Begins a call. It goes on until the member leaves (`leaveCall`) or it is torn down. */
export function startCall(wish: CallWish): CallSession {
  // Whatever else listens to the member falls silent.
  endSpeaking();
  const call = newCall(wish, getMeetingClientKey(wish.roomId));
  followTranscription(call);
  keepMeetingRecord(call);
  // Not awaited, so the caller can draw the call, or mute it, while the browser still asks for the
  // devices.
  void connect(call);
  void readMeetingRights(call);
  // What `hear` returns is run when the call ends, so that a later sign-in no longer reaches it.
  call.releases.add(hear("zq:session-restored", () => void renewMeetingRights(call)));
  return call;
}
