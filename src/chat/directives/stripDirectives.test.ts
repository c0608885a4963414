import { expect, it } from "vitest";
import * as markers from "./directiveMarkers";
import { stripDirectives } from "./stripDirectives";

const FENCE = "```";
const CARD = `{"rid":"card-1","introduction":"One \\"thing\\" {more}","questions":[{"id":"budget"}]}`;
const BRIEF = '{\n"title": "A {new} tower",\n"areas": [1, 2]\n}';

/** The words around the mark-up are "Gladly.", "May I?" and "Take your time.", as far as a reply has them. */
const REPLIES = [
  ["a card", `§ASK§${CARD}§/ASK§\n\nTake your time.`],
  ["a card with its JSON in a fence", `§ASK§\n${FENCE}json\n${CARD}\n${FENCE}\n§/ASK§\nTake your time.`],
  ["a card in a fence", `${FENCE}json\n§ASK§${CARD}§/ASK§\n${FENCE}\nTake your time.`],
  ["a card without its end", `§ASK§ ${FENCE}\n${CARD}\n${FENCE}\nTake your time.`],
  ["a card in the line of its words", `May I? §ASK§${FENCE}json ${CARD}${FENCE}\nTake your time.`],
  ["a card with an open string", `§ASK§{"introduction":"One}§/ASK§\nTake your time.`],
  ["a card with a bracket too many in its middle", `§ASK§${CARD.replace("[", "[{}},")}§/ASK§\nTake your time.`],
  ["a card with a bracket too many", `§ASK§${CARD}}]\n§/ASK§\nTake your time.`],
  ["a brief", `§BRIEF§ ${BRIEF}\n\nTake your time.\n§NEXT§ {"questions":["And rents?"]}`],
  ["a brief with its JSON in a fence", `§BRIEF§\n${FENCE}json\n${BRIEF}\n${FENCE}\nTake your time.`],
  ["a brief in a fence", `${FENCE}json\n§BRIEF§ ${BRIEF}\n${FENCE}\nTake your time.`],
  ["a brief in the line of its words", `May I? §BRIEF§ ${FENCE}json\n${BRIEF}${FENCE}\nTake your time.`],
  ["an unfinished brief", `§BRIEF§ ${BRIEF.slice(0, -1)}`],
  ["line directives", `§MARKET_PUBLIC§ {"emirate":"RAK"}\n§MARKET§ {"kind":"comps"}\n§CHART§ {}`],
  ["line directives in a fence", `${FENCE}\n§OPEN§ {"query":"deed"}\n${FENCE}`],
] as const;

function wordsOf(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

it.each(REPLIES)("shows no mark-up, whole or half-arrived, wherever the reply is cut: %s", (_, markUp) => {
  const reply = `Gladly.\n${markUp}`;
  const visible = ["Gladly.", "May I?", "Take your time."].filter((words) => reply.includes(words)).join(" ");
  expect(wordsOf(stripDirectives(reply))).toBe(visible);
  for (let cut = 1; cut < reply.length; cut++) {
    const shown = wordsOf(stripDirectives(reply.slice(0, cut)));
    expect(visible.slice(0, shown.length), reply.slice(0, cut)).toBe(shown);
    if (cut > "Gladly.".length) expect(shown).toContain("Gladly.");
  }
});

it("keeps prose that only looks like mark-up", () => {
  const code = `By §4 and §VII:\n\n${FENCE}json\n{"a":1}\n${FENCE}`;
  expect(stripDirectives(`${code}\n`)).toBe(code);
});

it("shows nothing of any directive there is", () => {
  const { SURFACE_MARKS, ...marks } = markers;
  expect(SURFACE_MARKS.length).toBeGreaterThan(0);
  for (const mark of Object.values(marks)) expect(stripDirectives(`Gladly.\n${mark}{"query":"cars"}`)).toBe("Gladly.");
});
