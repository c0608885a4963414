/*
 * Runs the merges `bothEdited` and `bothChosen` on tables of small cases, and the first also on a
 * long text. A row holds the common start, what others have made of it, what was edited here and
 * the expected result, each as one string that the test splits into a list.
 */
import { expect, test } from "vitest";
import { bothChosen, bothEdited } from "./sameFields";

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
  ["paragraphs that end alike", "a", "a|Hall|paid", "a|Roof|paid", "a|Hall|paid|Roof|paid"],
])("two who edit %s", (_what, ...texts) => {
  // An empty text becomes a list of one empty line. Both sides replace that line, so it is dropped
  // and both new lines stay.
  const [begun, now, edited, both] = texts.map((text) => text.split("|")) as [string[], string[], string[], string[]];
  expect(bothEdited(now, edited, begun)).toEqual(both);
});

test("a text of 20,000 lines that two have edited above and below is there once, with the lines of both", () => {
  const begun = Array.from({ length: 20_000 }, (_, at) => `line ${at % 7000}`);
  const [first, ...rest] = begun;
  const now = ["gate 4711", ...begun.slice(0, -1), "their end"];
  const edited = [`${first}!`, ...rest, "lift at ten"];
  const both = ["gate 4711", `${first}!`, ...rest.slice(0, -1), "their end", "lift at ten"];
  // Each side is only three changes away from `begun`, one line taken away and two added, so the
  // comparison ends early despite the length.
  expect(bothEdited(now, edited, begun)).toEqual(both);
  // Written anew by one, it still has the other's line.
  const anew = begun.map((line) => `${line}.`);
  // With every line changed the search passes `MOST_CHANGES`, so all of `anew` counts as added
  // before the first entry and nothing of `begun` is kept.
  expect(bothEdited(anew, edited, begun)).toEqual([...anew, `${first}!`, "lift at ten"]);
});

test.each<[what: string, begun: string, now: string, chosen: string, both: string]>([
  ["what was switched off and on again there is off", "chat mail", "mail chat", "mail", "mail"],
  ["each has taken another one", "mail", "mail chat", "mail sms", "mail sms chat"],
  ["each has taken the same", "mail", "mail chat", "mail chat", "mail chat"],
  ["each has taken one back", "chat mail sms", "mail sms", "chat mail", "mail"],
  ["only the other has chosen", "chat mail", "mail chat sms", "chat mail", "mail chat sms"],
])("of choices that two have changed, %s", (_what, ...texts) => {
  const [begun, now, chosen, both] = texts.map((text) => text.split(" ")) as [string[], string[], string[], string[]];
  // Order counts: the choices made here come first, so `mail sms` beside `mail chat` gives `mail
  // sms chat`.
  expect(bothChosen(now, chosen, begun)).toEqual(both);
});
