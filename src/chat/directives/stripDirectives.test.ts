import { beforeEach, expect, it, vi } from "vitest";
import { MARK_NAMES } from "./directiveMarkers";
import { parseDirectives } from "./parseDirectives";
import { stripDirectives } from "./stripDirectives";

beforeEach(() => void vi.spyOn(console, "warn").mockImplementation(() => {}));

const FENCE = "```";
const CARD = `{"rid":"card-1","introduction":"One \\"thing\\" {more}","questions":[{"id":"Budget","prompt":"Up to?","options":["1M","2M"]}]}`;
const BRIEF = '{\n"title": "A {new} tower",\n"areas": [1, 2]\n}';
const WISH = '{"areas":["Marina"],"budget_max":6000000}';

const ASKED = { ask: { rid: "card-1", request: { questions: [{ id: "budget", options: ["1M", "2M"] }] } } };
const TITLED = { brief: { title: "A {new} tower", areas: ["1", "2"] } };
const WISHED = { propertyDossier: { areas: ["Marina"], budget_max: 6000000 } };
const LOST = { ask: null, propertyDossier: null };
const next = (question: string) => ({ next: { questions: [question] } });

/** The words around the mark-up are "Gladly.", "May I?" and "Take your time.", as far as a reply has them. */
const REPLIES: [name: string, markUp: string, read: object][] = [
  ["a card", `§ASK§${CARD}§/ASK§\n\nTake your time.`, ASKED],
  ["a card with its JSON in a fence", `§ASK§\n${FENCE}json\n${CARD}\n${FENCE}\n§/ASK§\nTake your time.`, ASKED],
  ["a card in a fence", `${FENCE}json\n§ASK§${CARD}§/ASK§\n${FENCE}\nTake your time.`, ASKED],
  ["a card without its end", `§ASK§ ${FENCE}\n${CARD}\n${FENCE}\nTake your time.`, ASKED],
  ["a card in the line of its words", `May I? §ASK§${FENCE}json ${CARD}${FENCE}\nTake your time.`, ASKED],
  ["a card with an open string", `§ASK§{"introduction":"One}§/ASK§\nTake your time.`, LOST],
  ["a card with a bracket too many in its middle", `§ASK§${CARD.replace("[", "[{}},")}§/ASK§\nTake your time.`, LOST],
  ["a card with a bracket too many", `§ASK§${CARD}}]\n§/ASK§\nTake your time.`, ASKED],
  ["a card without its last brace", `§ASK§${CARD.slice(0, -1)}§/ASK§\nTake your time.`, ASKED],
  ["a card before a directive", `§ASK§${CARD}\n§PROPERTY_DOSSIER§${WISH}\nTake your time.`, { ...ASKED, ...WISHED }],
  ["a brief", `§BRIEF§ ${BRIEF}\n\nTake your time.\n§NEXT§ {"questions":["And rents?"]}`, next("And rents?")],
  ["a brief with its JSON in a fence", `§BRIEF§\n${FENCE}json\n${BRIEF}\n${FENCE}\nTake your time.`, TITLED],
  ["a brief in a fence", `${FENCE}json\n§BRIEF§ ${BRIEF}\n${FENCE}\nTake your time.`, TITLED],
  ["a brief in the line of its words", `May I? §BRIEF§ ${FENCE}json\n${BRIEF}${FENCE}\nTake your time.`, TITLED],
  ["a brief with a comma too many", `§BRIEF§${BRIEF.replace("\n}", ",\n}")}\nTake your time.`, TITLED],
  ["a brief with a remark", `§BRIEF§${BRIEF.replace(",\n", ', // a "first" one\n')}\nTake your time.`, TITLED],
  ["an unfinished brief", `§BRIEF§ ${BRIEF.slice(0, -1)}`, { brief: null }],
  ["an unfinished wish", `§PROPERTY_DOSSIER§${WISH.slice(0, -6)}`, LOST],
  ["an unfinished wish in lines", `§PROPERTY_DOSSIER§\n{"areas":["Marina"],\n"budget_max":60`, LOST],
  ["a wish in small letters", `**§ property dossier §**: ${WISH}\nTake your time.`, WISHED],
  ["a wish with its underscores escaped", `§PROPERTY\\_DOSSIER§${WISH.replace("_", "\\_")}\nTake your time.`, WISHED],
  ["a wish with its thousands apart", `§PROPERTY_DOSSIER§${WISH.replace("6000000", "6,000,000")}`, WISHED],
  ["a wish with its budget in words", `§PROPERTY_DOSSIER§${WISH.replace("6000000", '"AED 6m"')}`, WISHED],
  ["a wish in bold", `May I? **§PROPERTY_DOSSIER§${WISH}**\nTake your time.`, WISHED],
  ["a wish between rules", `---\n\n- §PROPERTY_DOSSIER§${WISH}§/PROPERTY_DOSSIER§\n\n---\n\nTake your time.`, WISHED],
  ["a wish in quotation marks and bold", `"**§PROPERTY_DOSSIER§${WISH}**"\nTake your time.`, WISHED],
  ["a wish in typographic ones", `“§PROPERTY_DOSSIER§${WISH}”\n\nTake your time.`, WISHED],
  ["a wish between dashes", `— §PROPERTY_DOSSIER§${WISH} —\nTake your time.`, WISHED],
  [
    "quotation marks in a text",
    `§NEXT§{"questions":["Is "Marina", or "JVC" {cheaper}?"]}`,
    next('Is "Marina", or "JVC" {cheaper}?'),
  ],
  ["a line break in a text", `§NEXT§{"questions":["Is it\n\nstill free?"]} Take your time.`, next("Is it still free?")],
  [
    "typographic quotation marks",
    "§NEXT§{“questions”:[“Is it still free?”]}\nTake your time.",
    next("Is it still free?"),
  ],
  [
    "line directives in a fence",
    `${FENCE}text\n§OPEN§ {"query":"deed"}\n§NAV§ {"route":"vault"}\n${FENCE}\nTake your time.`,
    { open: { query: "deed" }, nav: { route: "vault" } },
  ],
  [
    "what is for other parts of the House",
    `§MANDATE§ Buy it.\n§NAV§{"route":"vault"}\n§ASK§${CARD}`,
    { ...ASKED, nav: null },
  ],
];

const wordsOf = (text: string) => text.replace(/\s+/g, " ").trim();

it.each(REPLIES)(
  "keeps the words and nothing else, and follows no half of a directive, wherever the reply is cut: %s",
  (_, markUp, read) => {
    const reply = `Gladly.\n${markUp}`;
    const visible = ["Gladly.", "May I?", "Take your time."].filter((words) => reply.includes(words)).join(" ");
    const whole = parseDirectives(reply);
    expect(whole).toMatchObject(read);
    expect(wordsOf(whole.visible)).toBe(visible);
    for (let cut = 1; cut < reply.length; cut++) {
      const { visible: words, ...directives } = parseDirectives(reply.slice(0, cut));
      const shown = wordsOf(words);
      expect(visible.slice(0, shown.length), reply.slice(0, cut)).toBe(shown);
      if (cut > "Gladly.".length) expect(shown).toContain("Gladly.");
      for (const [name, directive] of Object.entries(directives)) {
        if (directive) expect(directive, reply.slice(0, cut)).toEqual(whole[name as keyof typeof whole]);
      }
    }
  },
);

it("shows an answer that follows its directives", () => {
  const answer = `Gladly.\n\n${FENCE}sh\nls\n${FENCE}`;
  expect(stripDirectives(`${FENCE}\n§NEXT§{"questions":[]}\n${FENCE}\n\n---\n\n${answer}`)).toBe(answer);
});

it("leaves no number of a list whose entries are directives", () => {
  expect(stripDirectives(`In 2026:\n1. A house\n2. **§PROPERTY_DOSSIER§${WISH}**\n**3.** §NEXT§{}`)).toBe(
    "In 2026:\n1. A house",
  );
  expect(stripDirectives("How many?\n3.\n§NEXT§{}")).toBe("How many?\n3.");
});

it("keeps prose that only looks like mark-up", () => {
  const code = `By §4 and §VII:\n\n${FENCE}json\n{"a":1}\n${FENCE}`;
  expect(stripDirectives(`${code}\n`)).toBe(code);
  for (const end of ["Passport number: ___", "Yours faithfully,\n\n____________", "Marina: 6%\nJVC: –"]) {
    expect(stripDirectives(`${end}\n\n§NEXT§{"questions":[]}`)).toBe(end);
  }
});

it("shows nothing of any directive there is", () => {
  for (const name of MARK_NAMES) expect(stripDirectives(`Gladly.\n§${name}§{"query":"cars"}`)).toBe("Gladly.");
});
