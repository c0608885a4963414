/*
 * Feeds whole and partial replies to `parseCorporateResponse` and checks the four things that it
 * returns: the visible words, the brief, the question card and the streaming stage. The constants
 * below are shared by both groups and by the tests after them, so a change to one moves several
 * expectations. Briefs come first, then question cards, then what must stay in the text, and last
 * each reply cut at every length as it would arrive.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { parseCorporateResponse } from "./parseCorporateResponse";

// Vitest runs a function that `beforeEach` returns as a teardown, and a spy is a function, so
// `void` keeps it from being returned.
beforeEach(() => void vi.spyOn(console, "warn").mockImplementation(() => {}));

/**
 * The braces inside the title check that the end of the object isn't found by counting braces in
 * strings. `workflow_stage` and `milestones` are what make it known as a brief where it has no
 * mark.
 */
const BRIEF = '{"title":"Fleet {ERP}","workflow_stage":"requirements","objective":"Run 40 vans","milestones":[]}';
/**
 * Each entry is loose in its own way: the prompt has four different names, the options are
 * strings, numbers or objects, and one is there twice. "Who?" has a single option and the bare
 * "When?" has none, so neither can be asked.
 */
const QUESTIONS = [
  { question: "Where?", choices: [{ label: "Dubai" }, { value: "Zug" }, { label: "Dubai" }], mode: "multi" },
  { prompt: "Who?", options: ["Staff"] },
  "When?",
  { id: "Go-Live Date", title: "When?", options: ["May", "June", "July", "August", "Never"], placeholder: "Or" },
  { id: "go live date", label: "How?", options: [1, 2] },
  { prompt: "Why?", options: ["A", "B"] },
];
const LOOSE_CARD = JSON.stringify({ rid: "card-1", questions: QUESTIONS });
/**
 * One question has a single option and the other none, so nothing is left for a card and the text
 * of `AS_LIST` is expected in its place.
 */
const UNUSABLE_CARD = JSON.stringify({
  introduction: "Please say:",
  questions: [{ prompt: "Who?", options: ["Staff"] }, { title: "Why?" }],
});
const NEXT = '§NEXT§{"questions":["What does it cost?"]}';
const AS_LIST = "Please say:\n\n1. **Who?**\n   - Staff\n2. **Why?**";

describe("the brief of a reply", () => {
  // The rows differ in where the brief stands. Of two briefs the later title wins, a broken one
  // after a good one changes nothing, and the fences of other code on either side survive. What is
  // left is parted by one blank line.
  it.each([
    ["after the words", `Noted.\n§BRIEF§${BRIEF}`, "Noted."],
    ["in a fence", `Noted.\n\`\`\`json\n§BRIEF§${BRIEF}\n\`\`\`\n\n\nGo on?`, "Noted.\n\nGo on?"],
    ["in a fence behind the words", `Noted. \`\`\`\n§BRIEF§${BRIEF}\n\`\`\`\nGo on?`, "Noted.\n\nGo on?"],
    ["with a fence inside", `Noted.\n§BRIEF§\n\`\`\`json\n${BRIEF}\n\`\`\`\nGo on?`, "Noted.\n\nGo on?"],
    ["twice", `§BRIEF§{"title":"Old"}\nNoted.\n§BRIEF§${BRIEF}`, "Noted."],
    ["before one that is broken", `Noted.\n§BRIEF§${BRIEF}\n§BRIEF§{title}`, "Noted."],
    ["between code", `\`\`\`sh\nls\n\`\`\`\n§BRIEF§${BRIEF}\n\`\`\`sh\ncd\n\`\`\``, "```sh\nls\n```\n\n```sh\ncd\n```"],
    ["as JSON in a fence", `Noted.\n\`\`\`JSON\n${BRIEF}\n\`\`\``, "Noted."],
    ["as bare JSON", `Noted. ${BRIEF}\nGo on?`, "Noted.\n\nGo on?"],
    ["alone", `§BRIEF§${BRIEF}`, ""],
  ])("is taken out of its text: %s", (_, reply, visible) => {
    const parsed = parseCorporateResponse(reply);
    expect(parsed).toMatchObject({ visible, ask: null, streamingStage: null });
    expect(parsed.brief).toMatchObject({ title: "Fleet {ERP}", objective: "Run 40 vans" });
  });

  // Sixty characters of `BRIEF` end inside the key "objective", so the JSON can't be read. The
  // third row has no mark and is hidden only because `"workflow_stage"` is already in it.
  it.each([
    `Noted.\n§BRIEF§${BRIEF.slice(0, 60)}`,
    `Noted.\n\`\`\`json\n§BRIEF§${BRIEF.slice(0, 60)}`,
    `Noted.\n\`\`\`json\n${BRIEF.slice(0, 60)}`,
    "Noted.\n§BRIEF§",
  ])("is lost when it breaks off, but never shown: %j", (reply) => {
    expect(parseCorporateResponse(reply)).toEqual({ visible: "Noted.", brief: null, ask: null, streamingStage: null });
    // The same text counts as still being written while the reply streams, so the stage is named
    // instead of null.
    expect(parseCorporateResponse(reply, { streaming: true })).toMatchObject({
      visible: "Noted.",
      streamingStage: "blueprint",
    });
  });

  it("follows the one on screen, whose hand-typed fields only the member can name", () => {
    const previousBrief = { budget: "2m", user_edited_fields: ["budget"] };
    // The reply claims `users` as typed by hand. The parser empties that list before it merges, so
    // only `budget` from the earlier brief remains, and its "2m" holds against the "3m".
    const reply = `§BRIEF§${JSON.stringify({ budget: "3m", users: "Clinics", user_edited_fields: ["users"] })}`;
    const { brief } = parseCorporateResponse(reply, { previousBrief, userText: "Our clinics will use it" });
    expect(brief).toMatchObject({ budget: "2m", users: "Clinics", user_edited_fields: ["budget"] });
  });

  const typed = { title: "ERP", users: "40", budget: "2m", user_edited_fields: ["users", "budget"] };
  // A note appears only for a typed field that the reply tried to change without the member naming
  // it. "make the budget 3m" names the field, so the change goes through; in the last row `users`
  // comes back as the same "40", so nothing was held back. The field `users` is called
  // "stakeholders" in the note.
  it.each([
    ["ok make it 60 then", { users: "60", budget: "2m" }, "“Change the stakeholders to …”."],
    ["We need none of that", { users: "", budget: "" }, "“Change the stakeholders to …”, “Change the budget to …”."],
    ["make the budget 3m", { budget: "3m" }, null],
    ["It is for our clinics", { scope: "Clinics", users: "40" }, null],
  ])("says what it couldn't change, and the words that do: %s", (userText, written, words) => {
    const reply = `It is done.\n§BRIEF§${JSON.stringify(written)}`;
    const { visible } = parseCorporateResponse(reply, { previousBrief: typed, userText });
    const note = "· What you typed by hand has not changed. To change it, write: ";
    expect(visible).toBe(words ? `It is done.\n\n${note}${words}` : "It is done.");
    // No brief is read while a reply streams, so there is nothing to compare and the note waits
    // for the whole reply.
    expect(parseCorporateResponse(reply, { previousBrief: typed, userText, streaming: true }).visible).toBe(
      "It is done.",
    );
  });

  it("counts with all others of the reply, in their order", () => {
    const milestones = [{ title: "Interviews" }];
    // The empty title of the second part must not wipe out "ERP", its budget replaces "2m", and
    // the third part adds only milestones.
    const parts = [{ title: "ERP", objective: "Run it", budget: "2m" }, { title: "", budget: "3m" }, { milestones }];
    const { brief, visible } = parseCorporateResponse(
      parts.map((part) => `Noted. §BRIEF§${JSON.stringify(part)}`).join("\n"),
    );
    expect(brief).toMatchObject({ title: "ERP", objective: "Run it", budget: "3m", milestones });
    expect(visible).not.toContain("{");
  });

  it("isn't taken from the reply to a greeting", () => {
    const parsed = parseCorporateResponse(`Welcome.\n§BRIEF§${BRIEF}`, { userText: "hello" });
    // A greeting only stops the brief from being read; its JSON is still taken out of the text.
    expect(parsed).toMatchObject({ visible: "Welcome.", brief: null });
  });
});

describe("the question card of a reply", () => {
  // The card comes with its marks, in a fence, without marks, without a `rid`, and after a brief
  // that never closes, which must not swallow it.
  it.each([
    `Two things.\n§ASK§${LOOSE_CARD}§/ASK§\nThank you.`,
    `Two things.\n\`\`\`\n§ASK§${LOOSE_CARD}§/ASK§\n\`\`\`\nThank you.`,
    `Two things.\n\`\`\`json\n${LOOSE_CARD}\n\`\`\`\nThank you.`,
    `Two things.\n{"questions":${JSON.stringify(QUESTIONS)}}\n\nThank you.`,
    `Two things.\n§BRIEF§{"title":"Never finished\n§ASK§${LOOSE_CARD}§/ASK§\nThank you.`,
  ])("is made valid from a loose one: %#", (reply) => {
    const { visible, ask } = parseCorporateResponse(reply);
    expect(visible).toBe("Two things.\n\nThank you.");
    // A card that brings no `rid` is given one that begins with "q".
    expect(ask?.rid).toMatch(reply.includes("card-1") ? /^card-1$/ : /^q/);
    expect(ask?.request.introduction).toBe("To tailor this properly, please confirm a few key parameters:");
    const placeholder = "Add specifics or type your own preference (optional)";
    // Three questions are kept, so "Why?" falls away though it is valid, and four options, so
    // "Never" goes. A missing id is made from the question's place in the list, as in `q_1`. "go
    // live date" becomes the same id as "Go-Live Date", and as the fifth entry it gets the suffix
    // `_5`.
    expect(ask?.request.questions).toEqual([
      { id: "q_1", prompt: "Where?", options: ["Dubai", "Zug"], mode: "multiple", free_text_placeholder: placeholder },
      {
        id: "go_live_date",
        prompt: "When?",
        options: ["May", "June", "July", "August"],
        mode: "single",
        free_text_placeholder: "Or",
      },
      { id: "go_live_date_5", prompt: "How?", options: ["1", "2"], mode: "single", free_text_placeholder: placeholder },
    ]);
  });

  it("is made from a question that stands alone", () => {
    const { ask } = parseCorporateResponse('One thing.\n§ASK§{"prompt":"Where?","options":["Dubai","Zug"]}§/ASK§');
    expect(ask?.request.questions).toMatchObject([{ prompt: "Where?", options: ["Dubai", "Zug"] }]);
  });

  it("gets an id for every question, whatever ids they bring", () => {
    const long = "x".repeat(33);
    // The third question repeats the second one's id and would become `_3` by its place, but the
    // first already has that, so it moves on to `_4`.
    const questions = [`${long}_3`, long, long].map((id) => ({ id, prompt: "Which?", options: ["A", "B"] }));
    const { ask } = parseCorporateResponse(JSON.stringify({ questions }));
    expect(ask?.request.questions.map(({ id }) => id)).toEqual([`${long}_3`, long, `${long}_4`]);
  });

  it.each([
    `Well.\n§ASK§${UNUSABLE_CARD}§/ASK§`,
    `Well.\n\`\`\`json\n${UNUSABLE_CARD}\n\`\`\``,
    `Well.\n${UNUSABLE_CARD}`,
  ])("becomes a list where it can't be asked: %#", (reply) => {
    expect(parseCorporateResponse(reply)).toMatchObject({ visible: `Well.\n\n${AS_LIST}`, ask: null });
  });
});

it("leaves other code in the text, and no mark-up or internal name", () => {
  // Both JSON samples have only a title, which is none of the keys that tell a brief, so they stay
  // in the text.
  const code = '```sh\ncurl "$URL"\n```\n\n```json\n{"title":"A sample"}\n```\n\n{"title":"Another"}';
  const reply = `flagship_core:\n\n\n\n${code}\n\n§/BRIEF§§ANSWER§{"rid":"card-1","answers":[]}§/ANSWER§\n${NEXT}`;
  expect(parseCorporateResponse(reply).visible).toBe(`AI Engineering & Consultancy:\n\n${code}`);
});

// The bare card loses its `rid` so that `"questions"` is its first key. An arriving object whose
// first quoted word isn't a card key is taken for a brief, which would add a "blueprint" stage.
it.each([
  ["§BRIEF§", `§BRIEF§${BRIEF}`, ["blueprint"]],
  ["a fenced §BRIEF§", `\`\`\`json\n§BRIEF§${BRIEF}\n\`\`\``, ["blueprint"]],
  ["a fenced brief", `\`\`\`json\n${BRIEF}\n\`\`\``, ["blueprint"]],
  ["a bare brief", BRIEF, ["blueprint"]],
  ["§ASK§", `§ASK§${LOOSE_CARD}§/ASK§`, ["questions"]],
  ["a bare card", LOOSE_CARD.replace('"rid":"card-1",', ""), ["questions"]],
  ["follow-up questions", NEXT, []],
])("never shows a part of %s while it arrives", (_, markup, stage) => {
  const stages = new Set<string | null>();
  // Starting at one character covers marks, fences and keys that are themselves cut in half.
  for (let length = 1; length <= markup.length; length++) {
    const parsed = parseCorporateResponse(`Noted.\n\n${markup.slice(0, length)}`, { streaming: true });
    expect(parsed.visible).toBe("Noted.");
    stages.add(parsed.streamingStage);
  }
  // A set keeps the order in which values were first added, so this also checks that null comes
  // before the stage. The null of the finished mark-up adds nothing new.
  expect([...stages]).toEqual([null, ...stage]);
});
