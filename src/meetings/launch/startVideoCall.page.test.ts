/*
 * Follows startVideoCall from a view's request through the House's answer to the two values it
 * leaves behind: openCall on success, callStart.error on failure. Failures aren't thrown, so the
 * tests await the start and then read both.
 */
import { beforeEach, expect, test } from "vitest";
import { refused, standInHouse } from "../../session/standInHouse";
import { closeCall, isCallSmall, openCall } from "./openCall";
import { callStart, type StartVideoCallRequest, startVideoCall } from "./startVideoCall";

// A `starting` left at true would make the next start return without doing anything.
beforeEach(() => {
  closeCall();
  isCallSmall.set(false);
  callStart.set({ starting: false, error: "" });
});

const grant = { room_id: "r1", join_token: "k+1", join_path: "/meet/r1?t=k%2B1" };
const seat = { title: "THE QENT Video Call", userName: "PRIVATE CLIENT" };
const start = (request: StartVideoCallRequest = {}) => startVideoCall(request, seat);

test("the header's call rings the House under no name; a second press starts nothing", async () => {
  const sent = standInHouse({ "POST /meetings/call": grant });
  // The first start sets `starting` before it awaits anything, so the second already finds it and
  // returns.
  await Promise.all([start(), start()]);
  expect(sent).toEqual([{ route: "POST /meetings/call", body: { title: seat.title } }]);
  expect(openCall.get()?.call).toMatchObject({
    userName: "PRIVATE CLIENT",
    isCaller: true,
    call_status: "ringing",
    join_url: `${window.location.origin}/meet/r1?t=k%2B1`,
  });
  isCallSmall.set(true);
  // Asking again while a call is open sends nothing, but brings that call back from its corner to
  // full size.
  await start({ instantRoom: true });
  expect([sent.length, isCallSmall.get()]).toEqual([1, false]);
});

test.each([
  ["RINGING", "ringing"],
  ["accepted", "connected"],
  ["rejected", "declined"],
  [undefined, "ringing"],
])("a call that the House calls %j is %s", async (call_status, status) => {
  standInHouse({ "POST /meetings/call": { ...grant, call_status } });
  await start();
  expect(openCall.get()?.call?.call_status).toBe(status);
});

// A 404 leads to an own room whether or not a target was named. A 400 does so only without a
// target; with target_ref set, the fault may lie in the target, so its reason is shown.
test.each([
  ["nobody to ring", { target_role: "broker" }, 404, true],
  ["a House that rings nobody by itself", {}, 400, true],
  ["a target that the House doesn't take", { target_ref: "?" }, 400, false],
])("with %s the member gets a room of their own, or the reason", async (_what, request, status, opens) => {
  standInHouse({ "POST /meetings/call": refused(status, "Nobody is there."), "POST /meetings/room": grant });
  await start(request);
  // Nobody was rung, so nothing may say that somebody has answered.
  if (opens) expect(openCall.get()?.call).toMatchObject({ call_status: null, isCaller: false });
  expect([openCall.get() === undefined, callStart.get().error]).toEqual(
    opens ? [false, ""] : [true, "Nobody is there."],
  );
});

test("a room counts only when its link leads to it", async () => {
  // The grant is for r1, so its path would have to begin with "/meet/r1?".
  standInHouse({ "POST /meetings/room": { ...grant, join_path: "/meet/other?t=1" } });
  await start({ instantRoom: true });
  expect(openCall.get()).toBeUndefined();
  expect(callStart.get().error).toMatch(/did not confirm a meeting room/);
});
