import { expect, test } from "vitest";
import { findAtQueryAtCaret, withoutAtQuery } from "./atTrigger";

test.each([
  ["@", 1, { query: "", triggerStart: 0, triggerEnd: 1 }],
  ["see @pal now", 8, { query: "pal", triggerStart: 4, triggerEnd: 8 }],
  ["see @palm now", 6, { query: "p", triggerStart: 4, triggerEnd: 9 }],
  ["see\n@pal", undefined, { query: "pal", triggerStart: 4, triggerEnd: 8 }],
  [`@${"p".repeat(48)}`, 49, { query: "p".repeat(48), triggerStart: 0, triggerEnd: 49 }],
  [`@${"p".repeat(49)}`, 50, null],
  ["write to layla@house", 20, null],
  ["see @pal now", 9, null],
  ["@pal@", 5, null],
  ["see @pal", 2, null],
  [null, 0, null],
])("%j with the caret at %j", (text, caret, found) => {
  expect(findAtQueryAtCaret(text, caret)).toEqual(found);
});

test.each([
  ["see @pal now", 4, 8, { text: "see now", caret: 4 }],
  ["@pal", 0, 4, { text: "", caret: 0 }],
  ["  @pal is it", 2, 6, { text: "is it", caret: 0 }],
  // A closed list doesn't know the word any more; text without one is left alone.
  ["see @pal", -1, -1, { text: "see ", caret: 4 }],
  ["what I wrote", -1, -1, { text: "what I wrote", caret: 12 }],
])("the mention is taken out of %j", (text, triggerStart, triggerEnd, rest) => {
  expect(withoutAtQuery(text, { triggerStart, triggerEnd })).toEqual(rest);
});
