/*
 * Tests the adapter with the real library but without a room service behind it. Publishing is
 * either replaced by a stub or left without a connection, and the tests look at what becomes of
 * the browser's own tracks.
 */
import { LocalParticipant, type LocalTrack, LocalTrackPublication, Track } from "livekit-client";
import { expect, test, vi } from "vitest";
import { pause } from "../../../shell/pause";
import { createHostedRoom, type HostedRoomListeners } from "./roomServiceAdapter";

const listeners = () => {
  const names = ["joined", "left", "trackAdded", "trackRemoved", "switched", "status", "quality", "speakers", "data"];
  return Object.fromEntries(names.map((name) => [name, vi.fn()])) as unknown as HostedRoomListeners;
};

test("a screen is no longer captured once it isn't shared in a hosted room", async () => {
  // No room service answers here: the library takes the track for published.
  vi.spyOn(LocalParticipant.prototype, "publishTrack").mockImplementation(async function (
    this: LocalParticipant,
    track,
  ) {
    const SCREEN_SHARE = 3;
    const publication = new LocalTrackPublication(
      Track.Kind.Video,
      { sid: "TR_1", name: "", source: SCREEN_SHARE } as never,
      track as LocalTrack,
    );
    // The library looks up what is already shared in these maps. Without the entries, the second
    // press and the switching off would not find this publication.
    this.trackPublications.set("TR_1", publication);
    this.videoTrackPublications.set("TR_1", publication);
    return publication;
  });
  const captured = document.createElement("canvas").captureStream();
  vi.spyOn(navigator.mediaDevices, "getDisplayMedia").mockResolvedValue(captured);
  const room = createHostedRoom(listeners());
  const screen = await room.shareScreen(true);
  // Asking again while sharing gives back the same track, which must not be stopped on the way.
  expect(await room.shareScreen(true)).toBe(screen);
  expect(screen?.readyState).toBe("live");
  await room.shareScreen(false);
  expect(screen?.readyState).toBe("ended");
});

test("a microphone that is off stays off when a hosted room takes it over", async () => {
  const [track] = (await navigator.mediaDevices.getUserMedia({ audio: true })).getAudioTracks();
  if (!track) throw new Error("There is no microphone");
  track.enabled = false;
  const room = createHostedRoom(listeners());
  // Nothing is connected, so the publishing isn't awaited and its failure is dropped. Only the
  // track's switch matters here.
  void room.publish(track, "microphone").catch(() => {});
  // Leaves time for the library to switch the track on and for the adapter to set it back.
  await pause(100);
  expect(track.enabled).toBe(false);
  track.stop();
});
