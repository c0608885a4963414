/*
 * Puts a LiveKit room behind the small HostedRoom interface: library events become plain listener
 * calls, and plain requests become library calls. The listeners are attached while the room is
 * created, so they are in place before anyone can connect. Publications are remembered by source:
 * publish enters them, replace and unpublish look them up. Camera and microphone tracks belong to
 * the caller and are left running, while a shared screen is captured here and therefore also
 * stopped here.
 */
import {
  type ConnectionQuality,
  LocalAudioTrack,
  type LocalTrackPublication,
  LocalVideoTrack,
  type Participant,
  type RemoteParticipant,
  type RemoteTrackPublication,
  Room,
  RoomEvent,
  type RoomOptions,
  ScreenSharePresets,
  Track,
  type VideoEncoding,
  VideoPresets,
  VideoQuality,
} from "livekit-client";
import { pause } from "../../../shell/pause";

/** What a hosted room tells of the others, in no library's words. */
export interface HostedRoomListeners {
  /**
   * Tells of those who come after the member; who was there before is found through people.
   */
  joined: (person: HostedPerson & { camOff: boolean; muted: boolean }) => void;
  left: (identity: string) => void;
  trackAdded: (person: HostedPerson, track: HostedTrack) => void;
  trackRemoved: (identity: string, track: HostedTrack) => void;
  /** Somebody's camera or microphone was switched. */
  switched: (identity: string, kind: "audio" | "video", off: boolean) => void;
  status: (status: "reconnecting" | "in" | "left") => void;
  /** Without an identity it is the member's own. */
  quality: (identity: string | undefined, quality: string) => void;
  speakers: (identities: readonly string[]) => void;
  data: (from: HostedPerson | undefined, payload: Uint8Array) => void;
}

export interface HostedPerson {
  identity: string;
  name: string;
}

/**
 * One track of somebody else, with the means to choose how much of it is received. The mute flag
 * is the one at the time this object was made; later changes of camera and microphone come through
 * switched.
 */
export interface HostedTrack {
  media: MediaStreamTrack;
  isScreen: boolean;
  isMuted: boolean;
  /** Asks for the picture in a size, or for none. */
  receive: (quality: "high" | "medium" | "low" | "off") => void;
}

export type TrackSource = "camera" | "microphone";

export interface HostedRoom {
  connect: (url: string, token: string) => Promise<void>;
  identity: () => string;
  /** Who is there already. */
  people: () => (HostedPerson & { camOff: boolean; muted: boolean })[];
  publish: (track: MediaStreamTrack, source: TrackSource) => Promise<void>;
  /** Puts another track where one is published; fails where that can't be done in place. */
  replace: (source: TrackSource, track: MediaStreamTrack) => Promise<void>;
  /** Leaves the track itself running. */
  unpublish: (source: TrackSource) => Promise<void>;
  shareScreen: (on: boolean) => Promise<MediaStreamTrack | undefined>;
  send: (payload: Uint8Array<ArrayBuffer>) => Promise<void>;
  disconnect: () => Promise<void>;
}

const HD_CAMERA_ENCODING: VideoEncoding = { maxBitrate: 4_500_000, maxFramerate: 30, priority: "high" };
const screenEncoding = ScreenSharePresets.h1080fps30.encoding;

/**
 * With simulcast the camera goes out in 360p and 720p beside its full size, and receive chooses
 * among these for each viewer. Dynacast pauses sizes that nobody takes. As unpublishing doesn't
 * stop a track, a shared screen has to be ended separately, which endScreen does.
 */
const ROOM_SERVICE_OPTIONS: RoomOptions = {
  // What is received follows the layout.
  adaptiveStream: false,
  dynacast: true,
  stopLocalTrackOnUnpublish: false,
  videoCaptureDefaults: { resolution: VideoPresets.h1080.resolution },
  publishDefaults: {
    videoCodec: "vp8",
    simulcast: true,
    videoSimulcastLayers: [VideoPresets.h360, VideoPresets.h720],
    degradationPreference: "maintain-resolution",
    screenShareEncoding: screenEncoding,
  },
};

const QUALITIES = { high: VideoQuality.HIGH, medium: VideoQuality.MEDIUM, low: VideoQuality.LOW };
const SOURCES = { camera: Track.Source.Camera, microphone: Track.Source.Microphone };

const isScreenSource = (source: Track.Source) =>
  source === Track.Source.ScreenShare || source === Track.Source.ScreenShareAudio;

/**
 * A participant without a name gets an empty one, so the listeners never have to deal with
 * undefined.
 */
const personOf = ({ identity, name }: Participant): HostedPerson => ({ identity, name: name ?? "" });

const presentOf = (participant: RemoteParticipant) => {
  // A source without a publication gives undefined, which also counts as off. Somebody who has
  // published no microphone is thus shown as muted, and only a publication that is there and not
  // muted counts as on.
  const isOff = (source: Track.Source) => participant.getTrackPublication(source)?.isMuted !== false;
  return {
    ...personOf(participant),
    camOff: isOff(Track.Source.Camera),
    muted: isOff(Track.Source.Microphone),
  };
};

/**
 * Makes a new object at every call, so the one given to trackRemoved is not the one given to
 * trackAdded. Whoever matches the two has to compare the media in them.
 */
const trackOf = (publication: RemoteTrackPublication, media: MediaStreamTrack): HostedTrack => ({
  media,
  isScreen: isScreenSource(publication.source),
  isMuted: publication.isMuted,
  receive: (quality) => {
    // "off" has no entry in QUALITIES, so it ends with the publication being disabled. Any other
    // choice enables it first and then asks for the size, which also brings back a picture that
    // was off.
    publication.setEnabled(quality !== "off");
    if (quality !== "off") publication.setVideoQuality(QUALITIES[quality]);
  },
});

/**
 * The library switches on every track that it takes over, at once or a moment later. One that is off stays so, else
 * somebody is heard who believes to be muted.
 */
async function keepSwitched<Done>(track: MediaStreamTrack, takeOver: () => Done | Promise<Done>): Promise<Done> {
  // Has to be read before the library gets the track, as afterwards it may already say true.
  const { enabled } = track;
  const done = await takeOver();
  // Lets a switching on that the library does a moment later happen first. Set back without this
  // pause, a microphone that is off could be turned on again right afterwards.
  await pause(0);
  track.enabled = enabled;
  return done;
}

/** The hosted room service. Nothing else of the client knows its library. */
export function createHostedRoom(hear: HostedRoomListeners): HostedRoom {
  const room = new Room(ROOM_SERVICE_OPTIONS);
  // Holds camera and microphone only; the shared screen is kept in its own variable below.
  const published = new Map<TrackSource, LocalTrackPublication>();
  const own = () => room.localParticipant;
  let screen: MediaStreamTrack | undefined;
  /** The library leaves running what it no longer sends: the browser would go on telling that the screen is shared. */
  const endScreen = (next?: MediaStreamTrack) => {
    // The same track again is left running. If A is shared, endScreen(A) keeps A live, while
    // endScreen(B) or endScreen() stops it.
    if (next !== screen) screen?.stop();
    screen = next;
  };

  room
    .on(RoomEvent.ParticipantConnected, (participant) => hear.joined(presentOf(participant)))
    .on(RoomEvent.ParticipantDisconnected, ({ identity }) => hear.left(identity))
    .on(RoomEvent.TrackSubscribed, (track, publication, participant) =>
      hear.trackAdded(personOf(participant), trackOf(publication, track.mediaStreamTrack)),
    )
    .on(RoomEvent.TrackUnsubscribed, (track, publication, { identity }) =>
      hear.trackRemoved(identity, trackOf(publication, track.mediaStreamTrack)),
    )
    .on(RoomEvent.Reconnecting, () => hear.status("reconnecting"))
    .on(RoomEvent.Reconnected, () => hear.status("in"))
    .on(RoomEvent.Disconnected, () => {
      // A connection that ends by itself comes through here too, so the capture stops even if
      // nobody pressed the share button.
      endScreen();
      hear.status("left");
    })
    .on(RoomEvent.ConnectionQualityChanged, (quality: ConnectionQuality | undefined, participant) =>
      hear.quality(participant.isLocal ? undefined : participant.identity, String(quality ?? "")),
    )
    .on(RoomEvent.ActiveSpeakersChanged, (speakers) =>
      hear.speakers(speakers.flatMap(({ isLocal, identity }) => (isLocal ? [] : identity))),
    )
    .on(RoomEvent.DataReceived, (payload, participant) => hear.data(participant && personOf(participant), payload));
  // The two events differ only in the value of off, so one handler is registered for both.
  for (const [event, off] of [
    [RoomEvent.TrackMuted, true],
    [RoomEvent.TrackUnmuted, false],
  ] as const) {
    room.on(event, ({ source }, participant) => {
      // Whatever isn't a microphone is told as video below. Without the check for screens, a muted
      // screen share would be told as a camera that was switched off.
      if (participant.isLocal || isScreenSource(source)) return;
      hear.switched(participant.identity, source === Track.Source.Microphone ? "audio" : "video", off);
    });
  }

  return {
    connect: (url, token) => room.connect(url, token),
    identity: () => own().identity,
    people: () => [...room.remoteParticipants.values()].map(presentOf),
    // Wraps the browser's track in the library's class for its kind and publishes it. The high
    // bitrate is asked for cameras only.
    publish: async (track, source) => {
      const isCamera = source === "camera";
      const encoding = isCamera ? { videoEncoding: HD_CAMERA_ENCODING } : {};
      // Making the wrapper is already a taking over, so the switch is guarded here, before
      // anything is sent.
      const local = await keepSwitched(track, () => new (isCamera ? LocalVideoTrack : LocalAudioTrack)(track));
      // Entered once publishing has succeeded. Until then, replace fails for this source and
      // unpublish has nothing to take back.
      published.set(source, await own().publishTrack(local, { source: SOURCES[source], ...encoding }));
    },
    // The publication stays the same and only its media changes, so the entry in published needs
    // no update.
    replace: async (source, track) => {
      const local = published.get(source)?.track;
      if (!local) throw new Error("Nothing is published there");
      // The flag tells the library that the track is the caller's and wasn't captured by the
      // library itself.
      await keepSwitched(track, () => local.replaceTrack(track, { userProvidedTrack: true }));
    },
    unpublish: async (source) => {
      const track = published.get(source)?.track;
      // Forgotten before the wait, so that a replace in the meantime fails instead of working on a
      // track that is being taken out.
      published.delete(source);
      // The false keeps the library from stopping the track, which the caller may go on using.
      if (track) await own().unpublishTrack(track, false);
    },
    shareScreen: async (on) => {
      const publication = await own().setScreenShareEnabled(
        on,
        { contentHint: "detail" },
        { screenShareEncoding: screenEncoding },
      );
      // Undefined when sharing was switched off or the library answered without a track.
      const shared = publication?.track?.mediaStreamTrack;
      // Of two presses the library answers one without a track.
      if (!on) endScreen();
      else if (shared) endScreen(shared);
      // Gives the screen that is held, not this answer's own, so a second press that got no track
      // still returns the one being shared. After switching off it is undefined.
      return screen;
    },
    // Reliable delivery sends lost packets again, at the price of some delay.
    send: (payload) => own().publishData(payload, { reliable: true }),
    disconnect: () => room.disconnect(),
  };
}
