/*
 * Drives the incoming-call store from outside: stream notices are raised as page events, and the
 * House's replies are stood in for. The tests then read `incomingCall` and `openCall`. Both are
 * module state shared by the tests, so each test starts by emptying them and listening afresh.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { heldAnswer, refused, standInHouse } from "../../../session/standInHouse";
import { raise } from "../../../shell/houseEvents";
import { closeCall, openCall, showCall } from "../openCall";
import {
  acceptIncomingCall,
  declineIncomingCall,
  incomingCall,
  pollIncomingCalls,
  watchMeetingNotifications,
} from "./incomingCalls";

let stop = () => {};
beforeEach(() => {
  incomingCall.set(undefined);
  closeCall();
  stop = watchMeetingNotifications();
});
// Without this the listeners would pile up, and one notice would be handled several times.
afterEach(() => stop());

/**
 * Has neither caller nor path, so the defaults of the reader get tested too.
 */
const ring = { room_id: "r1", join_token: "k", title: "Your villa" };
const tell = (event_type: string, metadata: object = ring) => raise("zq:sse-notification", { event_type, metadata });

test("a call rings, and falls silent when it ends or another window has taken it", () => {
  tell("meeting.incoming");
  expect(incomingCall.get()).toMatchObject({ ...ring, caller_name: "Zorv Qent Desk", join_path: "/meet/r1?t=k" });
  tell("meeting.cancelled", { room_id: "other" });
  expect(incomingCall.get()).toBeDefined();
  tell("meeting.cancelled", { room_id: "r1" });
  expect(incomingCall.get()).toBeUndefined();
  // Its type doesn't begin with "meeting.", so it is passed over although it carries a complete
  // offer.
  tell("offer.declined");
  expect(incomingCall.get()).toBeUndefined();
});

test.each([
  ["ringing", "declined"],
  // Somebody else has come through the link.
  ["connected", "connected"],
])("of a %s call that the House declines the caller reads “%s”", (call_status, read) => {
  // The notice asks for "declined" in both cases, so keeping "connected" is the work of
  // `changeCall`.
  const own = { room_id: "r1", join_token: "k", join_url: "", title: "", userName: "Layla", isCaller: true };
  showCall({ ...own, call_status, target_role: "", responder_name: "" });
  tell("meeting.declined", { room_id: "r1" });
  expect(openCall.get()?.call?.call_status).toBe(read);
});

test("a declined call stays so when the bell's record of it is read", () => {
  standInHouse();
  tell("meeting.incoming");
  declineIncomingCall();
  // The same offer marked as read is an update of an old record and must not ring.
  raise("zq:sse-notification", { event_type: "meeting.incoming", metadata: ring, unread: false });
  expect(incomingCall.get()).toBeUndefined();
});

// An entry without a room is skipped for the next one. A list of `items` beside `unread_count`
// isn't taken for calls, and an empty reply offers nothing, yet the polling goes on.
test.each([
  [{ incoming: [ring] }, "r1"],
  [{ calls: [{ title: "?" }, ring] }, "r1"],
  [{ items: [ring], unread_count: 3 }, undefined],
  [{ call: ring }, "r1"],
  [{}, undefined],
])("a look at %j offers %s", async (reply, room) => {
  standInHouse({ "GET /meetings/incoming": reply });
  expect(await pollIncomingCalls()).toBe(true);
  expect(incomingCall.get()?.room_id).toBe(room);
});

test("a look that was on its way when the member declined doesn't bring the call back", async () => {
  const { answer, give } = heldAnswer();
  standInHouse({ "GET /meetings/incoming": answer });
  tell("meeting.incoming");
  // The look notes the count of news before it asks. Declining raises the count by one, so the
  // late reply finds a different number and is dropped.
  const looked = pollIncomingCalls();
  declineIncomingCall();
  give({ incoming: [ring] });
  await looked;
  expect(incomingCall.get()).toBeUndefined();
});

test("what the stream offered outlasts an empty list; what a list offered doesn't", async () => {
  standInHouse({ "GET /meetings/incoming": { incoming: [] } });
  tell("meeting.incoming");
  await pollIncomingCalls();
  expect(incomingCall.get()).toBeDefined();
  // The same offer, now marked as found by a look, so the next empty list may take it away.
  incomingCall.set({ ...(incomingCall.get() ?? ({} as never)), source: "poll" });
  await pollIncomingCalls();
  expect(incomingCall.get()).toBeUndefined();
});

// A 404 means that there are no calls here at all, while a 503 is taken as passing.
test("a House without calls is asked no more, one that fails for a moment is", async () => {
  standInHouse({ "GET /meetings/incoming": refused(404, "") });
  expect(await pollIncomingCalls()).toBe(false);
  standInHouse({ "GET /meetings/incoming": refused(503, "") });
  expect(await pollIncomingCalls()).toBe(true);
});

test.each([
  ["the House doesn't answer", refused(502, "")],
  ["its answer hangs", () => new Promise<object>(() => {})],
])("an accepted call opens with what was offered, also when %s", async (_when, answer) => {
  // The hanging reply is given up after four seconds; fake timers step over that without waiting.
  vi.useFakeTimers();
  standInHouse({ "POST /meetings/room/r1/respond": answer });
  tell("meeting.incoming");
  // Not awaited, as with the hanging reply it can't finish before the timers are moved on below.
  void acceptIncomingCall("PRIVATE CLIENT", false);
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  // The offer's own token is expected, since neither reply brings another.
  await vi.waitFor(() =>
    expect(openCall.get()?.call).toMatchObject({ room_id: "r1", join_token: "k", isCaller: false }),
  );
});
