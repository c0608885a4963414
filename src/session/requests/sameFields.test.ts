import { expect, test } from "vitest";
import { bothEdited } from "./sameFields";

test.each<[what: string, begun: string, now: string, edited: string, both: string]>([
  ["another line each", "quiet", "quiet|gate 4711", "quiet|lift at ten", "quiet|gate 4711|lift at ten"],
  ["lines in different places", "a|b|c", "top|a|b|c", "a|b|c|end", "top|a|b|c|end"],
  ["neighbouring lines", "a|b|c", "a|B|c", "A|b|c", "A|B|c"],
  ["the same line", "a|Offer 1|b", "a|Offer 100|b", "a|Offer 20|b", "a|Offer 100|Offer 20|b"],
  ["a line above one that was changed", "a|b", "a|x|b", "A|b", "A|x|b"],
  ["a line that the other has taken away", "a|b|c", "a|c", "a|B|c", "a|B|c"],
  ["the same, and the same", "a|b", "a|b|c", "a|b|c", "a|b|c"],
  ["nothing here", "a|b", "b|c", "a|b", "b|c"],
  ["an empty text", "", "gate 4711", "lift at ten", "gate 4711|lift at ten"],
])("two who edit %s", (_what, ...texts) => {
  const [begun, now, edited, both] = texts.map((text) => text.split("|")) as [string[], string[], string[], string[]];
  expect(bothEdited(now, edited, begun)).toEqual(both);
});
