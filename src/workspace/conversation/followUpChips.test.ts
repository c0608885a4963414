/*
 * Checks followUpChips as a table: a repeated question shows once, own questions come before the
 * panel's, five is the most, and an unknown kind adds nothing.
 */
import { expect, test } from "vitest";
import { followUpChips } from "./followUpChips";

test.each([
  [["A", "B", "A"], "places", ["A", "B", "Show me the street view", "Which of these suits a family best?"]],
  [["A", "B", "C", "D", "E", "F"], "table", ["A", "B", "C", "D", "E"]],
  [undefined, "url", ["Summarise the open page"]],
  [["A"], "custom", ["A"]],
  [undefined, "", []],
])("after %j, with a panel of the kind %j", (followups, panelKind, chips) => {
  expect(followUpChips(followups, panelKind)).toEqual(chips);
});
