/*
 * Exchanges the meeting's token for a grant, connects to a hosted room with it and turns the
 * room's events into the wish's callbacks. What others send is gathered into one stream for each
 * id, a shared screen having an id of its own. Once connected, it announces those already there
 * and publishes the member's tracks, and only then reports "in". The transport it returns replaces
 * sent tracks, sends messages and sets the quality of the pictures gathered so far.
 */
import { askHouse, HouseRefusal } from "../../../session/requests/askHouse";
import { asRecord, asText, firstText, isRecord, parsedJson } from "../../../session/requests/replyFields";
import type { MeetingDataMessage, RoomTransport } from "../callRecords";
import { createHostedRoom, type HostedPerson, type HostedTrack, type TrackSource } from "./roomServiceAdapter";

/** The host hasn't let the member in yet. */
export class StillWaiting extends Error {}

export interface RoomServiceWish {
  roomId: string;
  /** The meeting's join token. */
  token: string;
  /**
   * Left out of the request when empty.
   */
  clientKey: string;
  userName: string;
  /** What the member sends from the start. */
  tracks: readonly MediaStreamTrack[];
  onPeerStream: (id: string, name: string, stream: MediaStream, isScreen: boolean) => void;
  /**
   * Also called with the id of a screen, and at times with one that was never announced.
   */
  onPeerLeft: (id: string) => void;
  onPeerMeta: (id: string, patch: { camOff?: boolean; muted?: boolean }) => void;
  onStatus: (status: "reconnecting" | "in" | "left") => void;
  onConnectionQuality: (id: string, quality: string) => void;
  onData: (message: MeetingDataMessage) => void;
  /**
   * Undefined once nobody is speaking.
   */
  onActiveSpeaker: (id: string | undefined) => void;
}

const screenIdOf = (identity: string) => `${identity}#screen`;
const nameOf = ({ name, identity }: HostedPerson) => name || identity || "Guest";

/** Exchanges the meeting's token for a way into the hosted room. */
async function readGrant({ roomId, token, clientKey, userName }: RoomServiceWish) {
  const body = { t: token, name: userName || "Guest", ...(clientKey && { client_key: clientKey }) };
  try {
    const reply = asRecord(
      await askHouse(`/meetings/join/${encodeURIComponent(roomId)}/lk-token`, { body, repeatable: true }),
    );
    return { url: asText(reply.url), token: asText(reply.token) };
  } catch (failure) {
    // A failure that is no refusal by the House has neither status nor reply, and so ends in the
    // general message below.
    const { status, reply = {} } = failure instanceof HouseRefusal ? failure : {};
    const { detail } = reply;
    // Waiting gets a class of its own so that callers can tell it from a final no. Other texts are
    // passed on only with a 403: the detail of a 500, say, is not shown.
    if (status === 403 && asRecord(detail).status === "waiting") {
      throw new StillWaiting(firstText(asRecord(detail), "message") || "Waiting for the host to admit you.");
    }
    throw new Error((status === 403 && asText(detail)) || "meeting token unavailable");
  }
}

/** What comes from the others, by their ids: one stream each, with one picture at most. */
function receivedStreams(wish: RoomServiceWish) {
  const streams = new Map<string, MediaStream>();
  const pictures = new Map<string, HostedTrack>();

  // An id keeps the same stream until it is dropped, so tracks that come later appear in the one
  // already handed out.
  function streamOf(id: string): MediaStream {
    const known = streams.get(id) ?? new MediaStream();
    streams.set(id, known);
    return known;
  }
  const drop = (id: string) => {
    streams.delete(id);
    pictures.delete(id);
    wish.onPeerLeft(id);
  };
  return {
    pictures,
    streamOf,
    add: (person: HostedPerson, track: HostedTrack) => {
      const { media, isScreen, isMuted } = track;
      const id = isScreen ? screenIdOf(person.identity) : person.identity;
      const stream = streamOf(id);
      if (media.kind === "video") {
        // Holds until the first `syncRemoteQuality`.
        track.receive("high");
        pictures.set(id, track);
        // The former picture goes before the new one is added, which keeps the stream at one
        // picture.
        for (const former of stream.getVideoTracks()) stream.removeTrack(former);
      }
      stream.addTrack(media);
      wish.onPeerStream(id, isScreen ? `${nameOf(person)} — screen` : nameOf(person), stream, isScreen);
      // A screen has no camera or microphone state to report.
      if (!isScreen) wish.onPeerMeta(id, media.kind === "video" ? { camOff: isMuted } : { muted: isMuted });
    },
    remove: (identity: string, { media, isScreen }: HostedTrack) => {
      const id = isScreen ? screenIdOf(identity) : identity;
      const stream = streams.get(id);
      if (media.kind === "video") pictures.delete(id);
      stream?.removeTrack(media);
      // A screen without a picture is over, even if its sound is still there. A person without
      // tracks stays: they are in the call with everything off. For an unknown id the comparison
      // is with undefined, so nothing is dropped.
      if (isScreen && stream?.getVideoTracks().length === 0) drop(id);
    },
    leave: (identity: string) => {
      // Both ids are dropped, whether or not a screen was shared.
      drop(identity);
      drop(screenIdOf(identity));
    },
  };
}

/** Who sent a message is the room's word: names in it are overwritten. */
function readMessage(from: HostedPerson | undefined, payload: Uint8Array): MeetingDataMessage | undefined {
  const message = parsedJson(new TextDecoder().decode(payload));
  if (!isRecord(message) || !from?.identity) return undefined;
  const name = nameOf(from);
  // The names come after the spread, so they win: with "by" set to "Host" in a message from Omar,
  // it still arrives as Omar's.
  return { ...message, from: from.identity, user_name: name, speaker: name, by: name };
}

/** Joins a hosted room. Fails with `StillWaiting` until the host has let the member in. */
export async function connectRoomService(wish: RoomServiceWish, createRoom = createHostedRoom): Promise<RoomTransport> {
  // Comes first, so a refusal or a wait leaves no room behind.
  const grant = await readGrant(wish);
  const { pictures, streamOf, add, remove, leave } = receivedStreams(wish);
  // Serves those already there as well as later ones. The stream may still be empty; it makes the
  // person known before their first track.
  const join = ({ camOff, muted, ...person }: HostedPerson & { camOff: boolean; muted: boolean }) => {
    wish.onPeerStream(person.identity, nameOf(person), streamOf(person.identity), false);
    wish.onPeerMeta(person.identity, { camOff, muted });
  };
  const room = createRoom({
    joined: join,
    left: leave,
    trackAdded: add,
    trackRemoved: remove,
    switched: (identity, kind, off) => wish.onPeerMeta(identity, kind === "video" ? { camOff: off } : { muted: off }),
    status: wish.onStatus,
    // A quality without an identity belongs to nobody and is dropped.
    quality: (identity, quality) => identity && wish.onConnectionQuality(identity, quality),
    speakers: ([loudest]) => wish.onActiveSpeaker(loudest),
    data: (from, payload) => {
      const message = readMessage(from, payload);
      if (message) wish.onData(message);
    },
  });
  // If this fails, the caller gets the error, and nothing is published or reported as "in".
  await room.connect(grant.url, grant.token);
  for (const person of room.people()) join(person);

  // What the room has really taken, by source: a track is noted only after publishing has
  // succeeded.
  const sent = new Map<TrackSource, MediaStreamTrack>();
  const publish = async (source: TrackSource, track: MediaStreamTrack) => {
    await room.publish(track, source);
    sent.set(source, track);
  };
  for (const track of wish.tracks) {
    // What can't be sent is missing; the call goes on.
    await publish(track.kind === "video" ? "camera" : "microphone", track).catch(() => {});
  }
  wish.onStatus("in");

  // Doesn't reject: where replacing fails, the source is unpublished and published anew. Without a
  // track, or with the one already sent, nothing happens.
  const replace = async (source: TrackSource, track: MediaStreamTrack | undefined): Promise<void> => {
    if (!track || sent.get(source) === track) return;
    try {
      await room.replace(source, track);
      sent.set(source, track);
    } catch {
      // Forgotten first, so that if publishing fails as well, the same track can be tried again
      // later.
      sent.delete(source);
      await room.unpublish(source).catch(() => {});
      await publish(source, track).catch(() => {});
    }
  };
  return {
    identity: room.identity(),
    setScreenShareEnabled: room.shareScreen,
    replaceCameraTrack: (track) => replace("camera", track),
    replaceAudioTrack: (track) => replace("microphone", track),
    syncRemoteQuality: ({ stageId, visibleIds, remoteCount = 1, audioOnly = false }) => {
      for (const [id, { isScreen, receive }] of pictures) {
        // Audio only turns cameras off but leaves screens. Without a list of visible ids everybody
        // counts as seen; an empty list means nobody.
        const isSeen = (!audioOnly || isScreen) && (!visibleIds || visibleIds.includes(id));
        const isLarge = isScreen || remoteCount <= 2 || id === stageId;
        // A seen camera off stage is "high" with up to 2 others, "medium" with 3 or 4 and "low"
        // from 5 on.
        receive(!isSeen ? "off" : isLarge ? "high" : remoteCount <= 4 ? "medium" : "low");
      }
    },
    // Nobody waits for it: a message that can't be sent is lost without a word.
    sendData: (message) => void room.send(new TextEncoder().encode(JSON.stringify(message))).catch(() => {}),
    disconnect: () => void room.disconnect().catch(() => {}),
  };
}
