/*
 * Checks when `withoutTitle` drops a first line that repeats the title.
 */
import { expect, test } from "vitest";
import { withoutTitle } from "./noteRequests";

const NOTE = { title: "Marina viewing", body: "faces water" };

// "**Marina Viewing:**" is compared as "marina viewing", without marks, colon or capitals. Rows
// without a second entry expect the suggestion unchanged.
test.each([
  ["**Marina Viewing:**\n\nIt faces the water.", "It faces the water."],
  ["# Marina viewing\n- the water\n- the lift", "- the water\n- the lift"],
  // A sentence that begins like it, and a suggestion of nothing else.
  ["Marina viewing went well.\nThe lift was slow."],
  ["Marina viewing"],
])("a title that the assistant repeats doesn't stand in the body: %j", (suggestion, kept = suggestion) => {
  expect(withoutTitle(suggestion, NOTE)).toBe(kept);
});

// The body's own first line equals the title here, so the repeat is kept.
test("what the member wrote stays, also where it reads as the title", () => {
  const suggestion = "Marina viewing\nIt faces the water.";
  expect(withoutTitle(suggestion, { ...NOTE, body: "Marina viewing\nfaces water" })).toBe(suggestion);
});
