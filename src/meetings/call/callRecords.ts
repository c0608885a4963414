import { asList, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asTrue, maybeText, record } from "../../session/requests/replyRecords";
import { cutText } from "../../ui/formats/cutText";

export type CallStatus = "connecting" | "waiting" | "in" | "reconnecting" | "left" | "ended" | "error";

/** Somebody else in the call, or a screen that is shared beside their camera. */
export interface CallParticipant {
  name: string;
  /** Empty until something comes. */
  stream: MediaStream;
  /** This is a screen in place of a person. */
  screen: boolean;
  /** Their picture is that of their screen. */
  sharing: boolean;
  muted: boolean;
  camOff: boolean;
  /** "good", "fair" or "poor", or the room service's own word. */
  quality: string;
}

/** The member's own shared screen, where it is sent beside their camera. */
export const LOCAL_SCREEN_ID = "local#screen";

const LONGEST_NAME = 200;

/** What this page alone writes behind the member's own name. */
const OWN_MARK = /(\s*\(you\))+\s*$/i;

/**
 * Whoever has a room's link names themselves: nobody else is "(you)", and a book, drawn again and again, would stop the
 * pages of the others.
 */
export const asCallName = (value: unknown): string => cutText(asText(value), LONGEST_NAME).replace(OWN_MARK, "");

/** Only ids of those who may moderate begin so, and the House gives the ids. */
export const isHostId = (id: string) => id.startsWith("host-");

/** What a reply says with these members counts; what it leaves out stays as it was. */
const maybeTrue = (value: unknown) => (typeof value === "boolean" ? value : undefined);

export interface RoomPolicy {
  waiting_room: boolean;
  room_locked: boolean;
}

/** The part of a reply or frame that says how the room is kept. */
export function policyIn({ waiting_room, room_locked }: ReplyRecord): Partial<RoomPolicy> {
  return {
    ...(typeof waiting_room === "boolean" && { waiting_room }),
    ...(typeof room_locked === "boolean" && { room_locked }),
  };
}

export const NO_RIGHTS = { can_save: false, can_record: false, can_moderate: false, host: false, house: false };
export type MeetingRights = typeof NO_RIGHTS;

/** A recording that somebody else has started. */
export interface RemoteRecordingState {
  active: boolean;
  by: string;
  /** The member has answered its banner. */
  acked: boolean;
}

const readProperty = record({
  ref: asText,
  title: asText,
  community: asText,
  ask_price: asCount,
  beds: asCount,
  size_sqft: asCount,
  status: asText,
});
export type PropertyContext = ReturnType<typeof readProperty>;

export const iceServersIn = (value: unknown): RTCIceServer[] =>
  asList(value).filter((server): server is RTCIceServer & ReplyRecord => isRecord(server) && Boolean(server.urls));

/** What a room tells whoever has its link. An unreadable one is an ordinary room. */
export const readMeetingJoinRecord = record({
  video_backend: asText,
  ice_servers: iceServersIn,
  property_context: (value) => (isRecord(value) ? readProperty(value) : undefined),
  waiting_room: maybeTrue,
  room_locked: maybeTrue,
  recording_active: asTrue,
  recording_started_by: maybeText,
  title: asText,
  host_name: asCallName,
});
export type MeetingJoinRecord = ReturnType<typeof readMeetingJoinRecord>;

/** A small message between the devices in a call, named by its `kind`; a line of a transcript has none. */
export interface MeetingDataMessage extends ReplyRecord {
  kind?: string;
  /** Who sent it, as the House or the room service says; never believed from the sender. */
  from?: string;
}

/** What a call can do with a hosted room. Nothing but switching the screen share fails to its caller. */
export interface RoomTransport {
  identity: string;
  /** Answers the screen's picture once it is shared. */
  setScreenShareEnabled: (on: boolean) => Promise<MediaStreamTrack | undefined>;
  replaceCameraTrack: (track: MediaStreamTrack | undefined) => Promise<void>;
  replaceAudioTrack: (track: MediaStreamTrack | undefined) => Promise<void>;
  syncRemoteQuality: (shown: {
    stageId?: string;
    visibleIds?: readonly string[];
    remoteCount?: number;
    audioOnly?: boolean;
  }) => void;
  sendData: (message: MeetingDataMessage) => void;
  disconnect: () => void;
}
