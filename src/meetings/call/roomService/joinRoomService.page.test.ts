import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { RoomTransport } from "../callRecords";
import { type CallSession, newCall } from "../session/callState";
import { teardownCall } from "../session/endCall";
import { connectRoomService, type RoomServiceWish, StillWaiting } from "./connectRoomService";
import { joinRoomService } from "./joinRoomService";

// Both the test and the joining code get their StillWaiting from this one mocked module, which the
// instanceof check in the joining code depends on.
vi.mock(import("./connectRoomService"), { spy: true });

const transport = () =>
  ({
    identity: "layla-1",
    sendData: vi.fn(),
    replaceCameraTrack: vi.fn(async () => {}),
    replaceAudioTrack: vi.fn(async () => {}),
    disconnect: vi.fn(),
  }) satisfies Partial<RoomTransport>;

let call: CallSession;
let room: ReturnType<typeof transport>;
let hear: RoomServiceWish;
beforeEach(() => {
  room = transport();
  call = newCall({ roomId: "villas", token: "t", userName: "Layla" }, "ck_12345678");
  // Reports "in" before it hands over the room, so the status has already changed when the call
  // gets its transport.
  vi.mocked(connectRoomService).mockImplementation(async (wish) => {
    hear = wish;
    wish.onStatus("in");
    return room as Partial<RoomTransport> as RoomTransport;
  });
});
afterEach(() => {
  teardownCall(call);
  vi.useRealTimers();
  vi.resetAllMocks();
});

test("who waits at a hosted room's door asks again until they are let in, and no more once they have left", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.mocked(connectRoomService).mockRejectedValueOnce(new StillWaiting("Wait."));
  await joinRoomService(call);
  expect(call.state.get()).toMatchObject({ status: "waiting", notice: "" });
  // As long as the pause before the next ask; a shorter step would leave the timer pending.
  vi.advanceTimersByTime(3000);
  await vi.waitFor(() => expect(call.state.get()).toMatchObject({ status: "in", ownId: "layla-1" }));
  expect(room.sendData).toHaveBeenCalledWith({ kind: "peer_state", muted: false, camOff: false });

  vi.mocked(connectRoomService).mockRejectedValueOnce(new StillWaiting("Wait."));
  await joinRoomService(call);
  teardownCall(call);
  vi.advanceTimersByTime(3000);
  // Three asks are the one refused at first, the one that got in and the one refused again. A
  // fourth would mean that a call that was left still knocks.
  expect(connectRoomService).toHaveBeenCalledTimes(3);
});

test("who leaves on the way in is taken out again; a refusal is told", async () => {
  // The member leaves while the connection is being made, so the room arrives for a call that is
  // already stopped. It must be disconnected once and never become call.room.
  vi.mocked(connectRoomService).mockImplementationOnce(async () => {
    teardownCall(call);
    return room as Partial<RoomTransport> as RoomTransport;
  });
  await joinRoomService(call);
  expect([room.disconnect.mock.calls.length, call.room]).toEqual([1, undefined]);

  // The teardown above has stopped this call, and a stopped call returns before it asks for a
  // room. Without this line the refusal below would never be reached.
  call.isStopped = false;
  vi.mocked(connectRoomService).mockRejectedValueOnce(new Error("This meeting is locked."));
  await joinRoomService(call);
  const notice = "Could not join the meeting. This meeting is locked.";
  expect(call.state.get()).toMatchObject({ status: "error", notice });
});

test("somebody's tile says that they are muted, also when their sound comes after they said so", async () => {
  await joinRoomService(call);
  hear.onPeerStream("omar-1", "Omar", new MediaStream(), false);
  hear.onData({ kind: "peer_state", from: "omar-1", muted: true, camOff: false });
  // The room takes the track for unmuted, but what Omar said of himself is laid over it, so the
  // tile stays muted until he says otherwise.
  hear.onPeerMeta("omar-1", { muted: false });
  expect(call.state.get().participants.get("omar-1")).toMatchObject({ muted: true, camOff: false });
  hear.onData({ kind: "peer_state", from: "omar-1", muted: false, camOff: false });
  expect(call.state.get().participants.get("omar-1")).toMatchObject({ muted: false });
});
