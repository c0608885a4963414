import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { stripAnswerMarker } from "./markerBlocks";
import { answerToText, parseAnswerMarker } from "./questionAnswers";
import { parseQuestionDirective, serializeQuestionBlock, withQuestionBlock } from "./questionDirective";
import {
  hydrateQuestionMessage,
  questionCardState,
  questionContextTurns,
  questionTranscript,
  transcriptQuestionText,
} from "./questionHistory";
import { type QuestionRequest, validateAnswers, validateRequest } from "./questionRequest";

const BUDGET = {
  id: "budget",
  prompt: "What is your budget?",
  options: ["Under AED 5M", "AED 5M to 10M", "Above {10M}"],
  mode: "single" as const,
  free_text_placeholder: "Or name a figure",
};
const AREAS = {
  id: "areas",
  prompt: "Which areas suit you?",
  options: ["Palm Jumeirah", "DIFC"],
  mode: "multiple" as const,
  free_text_placeholder: "Another area",
};
const ONE: QuestionRequest = { introduction: 'Tell me "a little" more.', questions: [BUDGET] };
const TWO: QuestionRequest = { introduction: "Two things.", questions: [BUDGET, AREAS] };
const json = JSON.stringify({ rid: "card-1", ...ONE });

const warn = vi.spyOn(console, "warn");
beforeEach(() => void warn.mockReset().mockImplementation(() => {}));
afterEach(() => void expect(warn.mock.calls.flat().join("")).not.toContain("undefined"));

describe("a card's request", () => {
  it("comes back clean, with only the members that a card has", () => {
    const written = { rid: "x", ...TWO, questions: TWO.questions.map((question) => ({ ...question, colour: "red" })) };
    expect(validateRequest(written)).toEqual(TWO);
  });

  it.each([
    [[], "Invalid question request"],
    [{ ...ONE, introduction: " " }, "Invalid question request"],
    [{ ...ONE, introduction: "x".repeat(501) }, "Invalid question request"],
    [{ ...ONE, questions: [] }, "Invalid question request"],
    [{ ...ONE, questions: [1, 2, 3, 4] }, "Invalid question request"],
    [{ ...ONE, questions: [{ ...BUDGET, id: "Budget" }] }, "Invalid question definition"],
    [{ ...ONE, questions: [{ ...BUDGET, id: `a${"b".repeat(40)}` }] }, "Invalid question definition"],
    [{ ...ONE, questions: [BUDGET, BUDGET] }, "Invalid question definition"],
    [{ ...ONE, questions: [{ ...BUDGET, options: ["A", "B", "A"] }] }, "Invalid question definition"],
    [{ ...ONE, questions: [{ ...BUDGET, options: ["A"] }] }, "Invalid question definition"],
    [{ ...ONE, questions: [{ ...BUDGET, options: ["A", "x".repeat(151)] }] }, "Invalid question definition"],
    [{ ...ONE, questions: [{ ...BUDGET, mode: "any" }] }, "Invalid question definition"],
    [{ ...ONE, questions: [{ ...BUDGET, free_text_placeholder: undefined }] }, "Invalid question definition"],
  ])("is refused when it can't be shown: %#", (request, message) => {
    expect(() => validateRequest(request)).toThrow(message);
  });
});

describe("the answers to a card", () => {
  const budget = { question_id: "budget", selected_options: ["Above {10M}"], free_text: "" };
  const areas = { question_id: "areas", selected_options: ["DIFC", "Palm Jumeirah"], free_text: " or Jumeirah Bay " };

  it("come back in the card's order", () => {
    expect(validateAnswers(TWO, [areas, budget])).toEqual([budget, { ...areas, free_text: "or Jumeirah Bay" }]);
  });

  it.each([
    [[budget], "Answer every question"],
    ["budget", "Answer every question"],
    [[budget, budget], "Invalid or duplicate answer"],
    [[budget, null], "Invalid or duplicate answer"],
    [[budget, { ...areas, question_id: "other" }], "Invalid or missing answer"],
    [[budget, { ...areas, selected_options: ["Marina"] }], "Invalid or missing answer"],
    [[budget, { ...areas, selected_options: ["DIFC", "DIFC"] }], "Invalid or missing answer"],
    [[budget, { ...areas, selected_options: [], free_text: "  " }], "Invalid or missing answer"],
    [[budget, { ...areas, free_text: "x".repeat(2001) }], "Invalid or missing answer"],
    [[areas, { ...budget, selected_options: BUDGET.options.slice(0, 2) }], "Invalid or missing answer"],
  ])("are refused when they don't fit it: %#", (answers, message) => {
    expect(() => validateAnswers(TWO, answers)).toThrow(message);
  });

  it("travel in the member's message and are found there again", () => {
    const text = answerToText(TWO, [areas, budget], "card-1");
    const lines = text.split("\n");
    expect(lines.slice(0, 3)).toEqual([
      "My answers:",
      "- What is your budget? → Above {10M}",
      "- Which areas suit you? → DIFC; Palm Jumeirah; or Jumeirah Bay",
    ]);
    expect(lines[3]).toMatch(
      /^§ANSWER§\{"rid":"card-1","answers":\[\{"question_id":"budget","selected_options":.*§\/ANSWER§$/,
    );
    const { text: shown, answer } = parseAnswerMarker(`§ANSWER§{"rid":1}§/ANSWER§\n${text}`);
    expect(shown).toBe(`\n${lines.slice(0, 3).join("\n")}`);
    expect(answer).toEqual({ rid: "card-1", answers: validateAnswers(TWO, [areas, budget]) });
  });
});

describe("a reply with a card", () => {
  it.each([
    ["as taught", `§ASK§${json}§/ASK§`],
    ["without its close marker", `§ASK§ ${json}`],
    ["with a bracket too many", `§ASK§${json}}§/ASK§`],
    ["with a fence around the JSON", `§ASK§\n\`\`\`JSON\n${json}\n\`\`\`\n§/ASK§`],
    ["with a fence and no close marker", `§ASK§\`\`\`json\n${json}\n\`\`\``],
    ["inside a fence", `\`\`\`json\n§ASK§${json}§/ASK§\n\`\`\``],
    ["inside a fence without its close marker", `\`\`\`\n§ASK§${json}\n\`\`\``],
  ])("gives the card and the words around it: %s", (_, block) => {
    const reply = `Gladly.\n\n\n${block}\n\n\nTake your time.`;
    expect(parseQuestionDirective(reply)).toEqual({
      visible: "Gladly.\n\nTake your time.",
      request: ONE,
      rid: "card-1",
      invalid: 0,
    });
    expect(warn).not.toHaveBeenCalled();
  });

  it("asks once: the first valid card counts, and none is left in the text", () => {
    const broken = "§ASK§{broken§/ASK§";
    const reply = `A ${broken} B §ASK§${json}§/ASK§ C ${serializeQuestionBlock(TWO, "card-2")} D`;
    expect(parseQuestionDirective(reply)).toMatchObject({ visible: "A B C D", rid: "card-1", invalid: 1 });
    expect(warn.mock.calls.map(([words]) => words)).toEqual([
      "[question-card] invalid §ASK§ block ignored:",
      "[question-card] extra §ASK§ block ignored (one card per reply)",
    ]);
  });

  it("waits for a card that is still arriving, and refuses one that never ended", () => {
    const cut = `Gladly. §ASK§${json.slice(0, 60)}`;
    expect(parseQuestionDirective(cut, { streaming: true })).toMatchObject({ visible: "Gladly.", invalid: 0 });
    expect(warn).not.toHaveBeenCalled();
    expect(parseQuestionDirective(cut)).toMatchObject({ visible: "Gladly.", request: null, rid: null, invalid: 1 });
    expect(warn).toHaveBeenCalledExactlyOnceWith("[question-card] incomplete §ASK§ block ignored");
  });

  it("names a card whose own id won't do", () => {
    const reply = `§ASK§${JSON.stringify({ rid: "abc", ...ONE })}§/ASK§`;
    expect(parseQuestionDirective(reply, { rid: "given" }).rid).toBe("given");
    expect(parseQuestionDirective(reply).rid).toMatch(/^q[0-9a-z]{8,20}$/);
  });

  it("leaves other text as it is", () => {
    for (const text of ["\n\n\n\nNo mark-up", "See §4 of the lease. -", "```js\nlet a;\n```", "---"]) {
      expect(stripAnswerMarker(text)).toBe(text);
    }
    expect(stripAnswerMarker("Mine: §ANSW")).toBe("Mine:");
  });
});

describe("a card in its thread", () => {
  const ask = { rid: "card-1", request: ONE };
  const answers = [{ question_id: "budget", selected_options: ["Under AED 5M"], free_text: "" }];
  const isMember = (message: { who: string }) => message.who === "client";
  const card = { who: "agent", text: "Gladly.", ask };
  const say = (text: string) => ({ who: "client", text });

  it("is the same card when history brings it back", () => {
    const stored = withQuestionBlock("Gladly.", ask);
    expect(hydrateQuestionMessage({ id: 7, text: stored })).toEqual({ id: 7, text: "Gladly.", ask });
    expect(hydrateQuestionMessage({ text: answerToText(ONE, answers, "card-1") })).toEqual({
      text: "My answers:\n- What is your budget? → Under AED 5M",
      answer: { rid: "card-1", answers },
    });
    expect(hydrateQuestionMessage({ text: "A §ASK§{}§/ASK§" })).toEqual({ text: "A", ask: null });
    expect(withQuestionBlock("Gladly.", { rid: "card-1", request: { ...ONE, introduction: "" } })).toBe("Gladly.");
  });

  it.each([
    ["open", [card, { who: "agent", text: "Take your time." }]],
    ["answered", [card, { who: "agent", text: "…" }, say(answerToText(ONE, answers, "card-1"))]],
    ["answered", [card, { ...say("My answers"), answer: { rid: "card-1", answers } }]],
    ["conversation", [card, say("Five million"), say(answerToText(ONE, answers, "card-1"))]],
    ["conversation", [card, say(answerToText(ONE, answers, "card-2"))]],
    ["conversation", [card, { ...say("My answers"), answer: { rid: "card-1", answers: [{}] } }]],
  ])("is %s by the member's next message: %#", (status, messages) => {
    expect(questionCardState(messages, 0, isMember)).toEqual({
      status,
      answers: status === "answered" ? answers : null,
    });
  });

  it.each([
    [["Under AED 5M"], ""],
    [[], "Four; or five\n- in cash"],
    [["Above {10M}"], "if the view is good"],
  ])("keeps its answers when the stored message has only their words: %j %j", (selected_options, free_text) => {
    const given = [
      { question_id: "budget", selected_options, free_text },
      { question_id: "areas", selected_options: ["DIFC", "Palm Jumeirah"], free_text: "" },
    ];
    const stored = say(stripAnswerMarker(answerToText(TWO, given, "card-1")));
    const asked = { ...card, ask: { rid: "card-1", request: TWO } };
    expect(questionCardState([asked, stored], 0, isMember)).toEqual({ status: "answered", answers: given });
  });

  it("reads as text for the model and the exports", () => {
    expect(questionTranscript(ONE)).toBe(
      'Question card: Tell me "a little" more.\nWhat is your budget? (choose one: Under AED 5M / AED 5M to 10M / Above {10M})',
    );
    expect(questionTranscript(TWO)).toContain("\n2. Which areas suit you? (choose any: Palm Jumeirah / DIFC)");
    const inWords = `Gladly.\n\n${questionTranscript(ONE)}`;
    expect(transcriptQuestionText("Gladly.", ask)).toBe(inWords);
    expect(transcriptQuestionText(withQuestionBlock("Gladly.", ask))).toBe(inWords);
    expect(transcriptQuestionText(answerToText(ONE, answers, "card-1"))).not.toContain("§");
    expect(questionContextTurns([say("First"), say("Find me a home"), say(" "), card, say("Yes")], isMember)).toEqual([
      { role: "user", content: "Find me a home" },
      { role: "assistant", content: inWords },
    ]);
    expect(questionContextTurns([say("Find me a home")], isMember)).toEqual([]);
  });
});
