import { useCallback, useSyncExternalStore } from "react";
import { deployment } from "../../../shell/deploymentSettings";
import { type LiveValue, liveValue } from "../../../shell/liveValue";
import type { VideoEffectsConfig, VideoEffectsHandle } from "../../effects/videoEffects";
import type {
  CallParticipant,
  CallStatus,
  MeetingDataMessage,
  MeetingRights,
  PropertyContext,
  RemoteRecordingState,
  RoomPolicy,
  RoomTransport,
} from "../callRecords";
import { asCallName, LOCAL_SCREEN_ID, NO_RIGHTS } from "../callRecords";
import type { TranscriptionState } from "../copilot/liveTranscription";
import { type MeetingAiState, NOTHING_ASKED } from "../copilot/meetingAi";
import { pickTranscriptionLanguage } from "../copilot/meetingLanguages";
import type { Mesh } from "../mesh/peerConnections";

/** What a call is begun with. */
export interface CallWish {
  roomId: string;
  /** The room's join token. */
  token: string;
  /** "Guest" to the others when empty. */
  userName: string;
  /** The meeting's. */
  title?: string;
  initialAudioOnly?: boolean;
}

export interface CallChatEntry {
  speaker: string;
  text: string;
  /** The hour and minute on this device. */
  ts: string;
  self: boolean;
}

export interface TranscriptLine {
  speaker: string;
  text: string;
}

/** Somebody at the room's door. */
export interface WaitingPeer {
  user_name: string;
  client_key: string;
  peer_id: string;
}

/** All of a call that its views show. Every change makes another record. */
export interface CallState {
  status: CallStatus;
  /** How the others know the member: host moderation is aimed at it. */
  ownId: string;
  /** By their ids; the member isn't among them, but for "local#screen". */
  participants: ReadonlyMap<string, CallParticipant>;
  /** What the others receive, for the member's own tile. */
  preview: MediaStream | null;
  muted: boolean;
  camOff: boolean;
  audioOnly: boolean;
  sharing: boolean;
  facing: "user" | "environment";
  devices: readonly MediaDeviceInfo[];
  /** Ids of the chosen devices; "" is the default one. */
  microphone: string;
  camera: string;
  speaker: string;
  background: VideoEffectsConfig;
  /** How the background is getting on, or why there is none. */
  backgroundNote: string;
  /** Who speaks now, for the stage. */
  speaking: string | undefined;
  /** The line under the header: how the call itself is. */
  notice: string;
  /** The line under the controls: what became of an action. "✓" begins a success. */
  line: string;
  rights: MeetingRights;
  policy: RoomPolicy;
  remoteRecording: RemoteRecordingState;
  /** The member's own recording; it asks first, for everybody is told. */
  recording: "off" | "asking" | "on";
  property: PropertyContext | undefined;
  waiting: readonly WaitingPeer[];
  chat: readonly CallChatEntry[];
  /** What the member is writing there. */
  chatDraft: string;
  unreadChat: number;
  /** What was said, as the devices in the call have written it down. */
  transcript: readonly TranscriptLine[];
  /** So many of its lines are in the vault. */
  savedLines: number;
  transcription: TranscriptionState;
  ai: MeetingAiState;
  /** The side panel, by its tab; "" while it is closed. */
  panel: string;
}

/** The member's own tracks. */
export interface CallMedia {
  /** As the devices gave them. */
  local: MediaStream;
  camera: MediaStreamTrack | undefined;
  /** What the others get as the member's picture: the camera, an effect's output or the screen. */
  outgoing: MediaStreamTrack | undefined;
  /** What draws the background behind the member. */
  effects?: VideoEffectsHandle;
}

/**
 * One call, without a page: it goes on whatever draws it. What changes it are plain functions that take it first, and
 * read its newest state whenever they have waited.
 */
export interface CallSession {
  wish: CallWish;
  clientKey: string;
  state: LiveValue<CallState>;
  change: (patch: Partial<CallState>) => void;
  media: CallMedia;
  /** Peers among themselves, over the House's signalling… */
  mesh: Mesh | undefined;
  /** …or a hosted room. */
  room: RoomTransport | undefined;
  iceServers: readonly RTCIceServer[];
  /** Nothing is connected any more: the member left or was removed, or the room ended. */
  isStopped: boolean;
  /** Hear the others' messages, in the order in which they were added. */
  listeners: Set<(message: MeetingDataMessage) => void>;
  /** Run once when the call ends in whatever way, before its connections and tracks go. */
  releases: Set<() => void>;
  /** What a leaving member still saves; begun before they are out of sight, and waited for. Each answers why it failed. */
  saves: Set<() => Promise<string>>;
  /** Run when nothing of it is wanted any more: the member has left, or its view has gone. */
  ends: Set<() => void>;
}

export function newCall(wish: CallWish, clientKey: string): CallSession {
  const isAudioOnly = wish.initialAudioOnly === true;
  const state = liveValue<CallState>({
    status: "connecting",
    ownId: "",
    participants: new Map(),
    preview: null,
    muted: false,
    camOff: isAudioOnly,
    audioOnly: isAudioOnly,
    sharing: false,
    facing: "user",
    devices: [],
    microphone: "",
    camera: "",
    speaker: "",
    background: { mode: "none", dim: 0, customSrc: "" },
    backgroundNote: "",
    speaking: undefined,
    notice: "",
    line: "",
    rights: NO_RIGHTS,
    policy: { waiting_room: false, room_locked: false },
    recording: "off",
    remoteRecording: { active: false, by: "", acked: false },
    property: undefined,
    waiting: [],
    chat: [],
    chatDraft: "",
    unreadChat: 0,
    transcript: [],
    savedLines: 0,
    transcription: {
      running: false,
      announced: false,
      optedOut: false,
      note: "",
      error: "",
      language: pickTranscriptionLanguage(navigator.language),
    },
    ai: NOTHING_ASKED,
    panel: "",
  });
  return {
    wish,
    clientKey,
    state,
    change: (patch) => state.set({ ...state.get(), ...patch }),
    media: { local: new MediaStream(), camera: undefined, outgoing: undefined },
    mesh: undefined,
    room: undefined,
    iceServers: [{ urls: deployment.stunServer }],
    isStopped: false,
    listeners: new Set(),
    releases: new Set(),
    saves: new Set(),
    ends: new Set(),
  };
}

/** The piece of a call that a view shows: `select` answers something that lies in its state, or a plain value. */
export function useCall<Piece>({ state }: CallSession, select: (state: CallState) => Piece): Piece {
  return useSyncExternalStore(
    state.subscribe,
    useCallback(() => select(state.get()), [state, select]),
  );
}

/** The call is over for the member, though they look at it still: nothing that would change it does anything. */
export const useIsOver = (call: CallSession): boolean => useCall(call, () => call.isStopped);

/** The shared screen is sent in the place of the member's own picture. Beside it, it is a participant of its own. */
export const isScreenInPlace = ({ sharing, participants }: CallState) => sharing && !participants.has(LOCAL_SCREEN_ID);

/** Adds somebody, or changes what is known of them. What is left out or empty stays as it was. */
export function showParticipant(
  { state, change }: CallSession,
  id: string,
  { name, stream, screen = false }: { name?: string; stream?: MediaStream; screen?: boolean },
): CallParticipant {
  const known = state.get().participants.get(id);
  const shown = {
    sharing: false,
    muted: false,
    camOff: false,
    quality: "good",
    ...known,
    name: asCallName(name) || known?.name || "",
    stream: stream ?? known?.stream ?? new MediaStream(),
    screen,
  };
  change({ participants: new Map(state.get().participants).set(id, shown) });
  return shown;
}

/** Changes somebody who is there; what comes of others is dropped. */
export function patchParticipant({ state, change }: CallSession, id: string, patch: Partial<CallParticipant>): void {
  const { participants } = state.get();
  const known = participants.get(id);
  if (known) change({ participants: new Map(participants).set(id, { ...known, ...patch }) });
}

export function dropParticipant({ state, change }: CallSession, id: string): void {
  const participants = new Map(state.get().participants);
  if (participants.delete(id)) change({ participants });
}

/** A recording by somebody else, as the House reports it. A running one keeps the member's answer to its banner. */
export function showRemoteRecording({ wish, state, change }: CallSession, active: boolean, by?: string): void {
  const { recording, remoteRecording: known } = state.get();
  // Whoever comes back to a room hears of their own recording there.
  if (active && recording === "on" && by === wish.userName) return;
  change({ remoteRecording: { active, by: asCallName(by) || known.by || "Host", acked: active && known.acked } });
}
