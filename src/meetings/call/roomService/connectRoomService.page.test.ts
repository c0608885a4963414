/*
 * Checks how a hosted room's events and the member's own calls pass through `connectRoomService`.
 * The token request is answered by a prepared reply, and the room consists of mocks. `join`
 * connects the two and hands back the listeners, so a test can speak as the room and then look at
 * what the wish's callbacks or the room's methods were called with.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { standInHouse } from "../../../session/standInHouse";
import { connectRoomService, type RoomServiceWish, StillWaiting } from "./connectRoomService";
import type { HostedRoom, HostedRoomListeners, HostedTrack } from "./roomServiceAdapter";

const TOKEN = "POST /meetings/join/villas/lk-token";
const omar = { identity: "omar-1", name: "Omar" };

let tracks: MediaStreamTrack[] = [];
beforeEach(async () => {
  tracks = (await navigator.mediaDevices.getUserMedia({ audio: true, video: true })).getTracks();
});
afterEach(() => {
  for (const track of tracks) track.stop();
});

const video = () => tracks.find(({ kind }) => kind === "video") as MediaStreamTrack;

const hostedTrack = (media: MediaStreamTrack, isScreen = false): HostedTrack => ({
  media,
  isScreen,
  isMuted: false,
  receive: vi.fn(),
});

/** A room as the service runs it, which the test speaks for. */
async function join(more: Partial<HostedRoom> = {}) {
  // Has to be in place before connecting, which asks for the token first.
  standInHouse({ [TOKEN]: { token: "grant", url: "wss://rooms.example" } });
  const wish = {
    roomId: "villas",
    token: "t",
    clientKey: "ck_12345678",
    userName: "Layla",
    tracks,
    onPeerStream: vi.fn(),
    onPeerLeft: vi.fn(),
    onPeerMeta: vi.fn(),
    onStatus: vi.fn(),
    onConnectionQuality: vi.fn(),
    onData: vi.fn(),
    onActiveSpeaker: vi.fn(),
  } satisfies RoomServiceWish;
  const room = {
    connect: vi.fn(async () => {}),
    identity: () => "layla-1",
    // Omar is in the room already, and no `joined` event tells of him.
    people: () => [{ ...omar, camOff: true, muted: true }],
    publish: vi.fn(async () => {}),
    replace: vi.fn(async () => {}),
    unpublish: vi.fn(async () => {}),
    shareScreen: async () => undefined,
    send: vi.fn(async () => {}),
    disconnect: async () => {},
    ...more,
  } satisfies HostedRoom;
  // Filled when the room is created, which has happened by the time the transport is there.
  let tell = {} as HostedRoomListeners;
  const transport = await connectRoomService(wish, (listeners) => {
    tell = listeners;
    return room;
  });
  return { wish, room, tell, transport };
}

// Only a 403 whose detail is a record with the status "waiting" counts as waiting. A detail that
// is text is shown as it stands, and a missing one gives the general message.
test.each([
  [{ status: "waiting" }, "Waiting for the host to admit you.", true],
  ["This meeting is locked.", "This meeting is locked.", false],
  [undefined, "meeting token unavailable", false],
])("a refusal with %j reads %j", async (detail, message, waits) => {
  standInHouse({ [TOKEN]: { status: 403, detail } });
  const wish = { roomId: "villas", token: "t", clientKey: "", userName: "", tracks: [] } as unknown as RoomServiceWish;
  // Turns the rejection into a value, so that both its message and its class can be looked at.
  const failure = await connectRoomService(wish).catch((reason: Error) => reason);
  expect(failure).toMatchObject({ message });
  expect(failure instanceof StillWaiting).toBe(waits);
});

test("who is there is known before their tracks come, and a shared screen is a participant of its own", async () => {
  const { wish, room, tell } = await join();
  expect(vi.mocked(room.publish).mock.calls.map(([track]) => track)).toEqual(tracks);
  // Comes from the list of people, before any track has been added.
  expect(wish.onPeerMeta).toHaveBeenCalledWith("omar-1", { camOff: true, muted: true });
  const screen = hostedTrack(video(), true);
  tell.trackAdded(omar, screen);
  expect(wish.onPeerStream).toHaveBeenLastCalledWith("omar-1#screen", "Omar — screen", expect.any(MediaStream), true);
  tell.trackRemoved("omar-1", screen);
  // Only the screen has left; Omar himself is still there.
  expect(wish.onPeerLeft).toHaveBeenCalledExactlyOnceWith("omar-1#screen");
});

test("nobody writes under another's name, and what is no message is dropped", async () => {
  const { wish, tell } = await join();
  const packet = (text: string) => new TextEncoder().encode(text);
  // The message claims to come from the host. What arrives bears Omar's id and name in every
  // naming field, and its text is kept.
  tell.data(omar, packet('{"kind":"chat","by":"Host","from":"host-1","text":"Sign"}'));
  tell.data(omar, packet("no message"));
  // Without a sender even a well-formed message is dropped.
  tell.data(undefined, packet('{"kind":"chat"}'));
  expect(wish.onData.mock.calls).toEqual([
    [{ kind: "chat", text: "Sign", from: "omar-1", by: "Omar", speaker: "Omar", user_name: "Omar" }],
  ]);
});

// Three others get "medium" and six get "low", while whoever is on stage gets "high". With no
// count given it is taken as 1, which would be "high", so the last two rows show that being out of
// sight or audio only comes first.
test.each([
  [{ remoteCount: 3, stageId: "omar-1" }, "high"],
  [{ remoteCount: 3 }, "medium"],
  [{ remoteCount: 6 }, "low"],
  [{ visibleIds: [] }, "off"],
  [{ audioOnly: true }, "off"],
])("with %j a camera is received as %s", async (shown, quality) => {
  const { tell, transport } = await join();
  const camera = hostedTrack(video());
  tell.trackAdded(omar, camera);
  transport.syncRemoteQuality(shown);
  // Adding the camera has already asked for "high", so the last call is the one that counts.
  expect(camera.receive).toHaveBeenLastCalledWith(quality);
});

test("a camera that can't be replaced in place is published anew, and the same one isn't sent twice", async () => {
  const { room, transport } = await join({
    replace: vi.fn(async () => {
      throw new Error("no");
    }),
  });
  const other = video().clone();
  // Put with the others so that it is stopped after the test too.
  tracks.push(other);
  await transport.replaceCameraTrack(video());
  // This track went out on joining, so nothing is done.
  expect(room.replace).not.toHaveBeenCalled();
  await transport.replaceCameraTrack(other);
  expect(room.unpublish).toHaveBeenCalledWith("camera");
  expect(room.publish).toHaveBeenLastCalledWith(other, "camera");
  // Replacing a track doesn't stop the former one; that is left to its owner.
  expect(video().readyState).toBe("live");
});
