/*
 * Checks computeTrackerStates on rooms built by readRoom, so each row names only the fields that
 * matter to it.
 */
import { expect, test } from "vitest";
import { readRoom } from "../roomRecords";
import { computeTrackerStates } from "./trackerStates";

const marks = { done: "✓", current: "•", upcoming: "–" };

// In the second row the papers are unknown, so the first step is current although "signed"
// completes the next three: "•✓✓✓––".
test.each([
  ["interest_received", true, {}, "✓✓•–––"],
  ["signed", undefined, {}, "•✓✓✓––"],
  ["interest_received", true, { offers: [{ status: "accepted" }] }, "✓✓✓•––"],
  ["paused", true, {}, "✓✓✓•––"],
  ["declined", true, {}, "✓✓•–––"],
  ["declined", true, { offers: [{ status: "expired" }], terms: [{ status: "signed" }] }, "✓✓✓✓•–"],
  ["cancelled", true, { offers: [{ status: "accepted" }] }, "✓✓✓•––"],
  ["completed", false, {}, "•✓✓✓✓✓"],
  ["completed", true, {}, "✓✓✓✓✓✓"],
  ["a_new_one", true, { escrow_instructions: [{ status: "confirmed" }] }, "✓✓✓•✓–"],
])("a %s room, papers ready: %s, with %o", (status, isReady, more, steps) => {
  // Both ids must be "R", or readRoom throws.
  const states = computeTrackerStates(readRoom({ id: "R", status, ...more }, "R"), isReady);
  expect(states.map((state) => marks[state]).join("")).toBe(steps);
});
