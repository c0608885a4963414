/*
 * Checks what becomes of words written while a call isn't connected: they wait for the others to
 * return, or their writer is told on leaving that they never arrived. Time is faked, so the waits
 * pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Mesh } from "../mesh/peerConnections";
import { dropParticipant, newCall, showParticipant } from "../session/callState";
import { leaveCall } from "../session/endCall";
import { sendMeetingData } from "./sendMeetingData";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Columns: the case, when the other returns, and when the words must go out, in milliseconds after
// the line is back.
test.each([
  ["is back after six seconds", 6000, 6000],
  ["never comes back", undefined, 10_000],
])("words written while the House is away are sent once the other %s", async (_when, backAfter, sentAfter) => {
  // One participant is present when the words are written, so sending waits until one is there
  // again. At 6000 ms the count goes from 0 to 1 and both go out; without a return, the limit of
  // 10,000 ms sends them.
  const call = newCall({ roomId: "room", token: "t", userName: "Layla" }, "key");
  const sentAt: number[] = [];
  call.mesh = { send: () => sentAt.push(Date.now()) } as Partial<Mesh> as Mesh;
  showParticipant(call, "peer-1", { name: "Omar" });
  call.change({ status: "left" });
  sendMeetingData(call, { kind: "chat", text: "Are you there?" });
  sendMeetingData(call, { kind: "line", text: "The terrace is quiet." });

  const back = Date.now();
  dropParticipant(call, "peer-1");
  call.change({ status: "in" });
  if (backAfter) setTimeout(() => showParticipant(call, "peer-1", { name: "Omar" }), backAfter);
  vi.advanceTimersByTime(30_000);
  expect(sentAt.map((at) => at - back)).toEqual([sentAfter, sentAfter]);
  // True, for sent words no longer count as unsaved.
  expect(await leaveCall(call)).toBe(true);
});

test("who leaves before their words could be sent learns of it", async () => {
  const call = newCall({ roomId: "room", token: "t", userName: "Layla" }, "key");
  call.change({ status: "reconnecting" });
  for (const text of ["Are you there?", "Call me."]) sendMeetingData(call, { kind: "chat", text });
  expect(await leaveCall(call)).toBe(false);
  const notice = "What you wrote while you weren't connected hasn't reached the others.";
  expect(call.state.get()).toMatchObject({ status: "ended", notice });
});
