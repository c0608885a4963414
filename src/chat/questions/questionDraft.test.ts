import { expect, test } from "vitest";
import { chooseOption, offersUnsure, toggleUnsure, UNSURE_ANSWER_TEXT, writeFreeText } from "./questionDraft";

const UNSURE = { selected: [], freeText: UNSURE_ANSWER_TEXT, unsure: true };

test.each([
  ["takes back the choice among options that exclude each other", "single", ["A"], "", UNSURE],
  ["keeps choices that can stand together", "multiple", ["A"], "", { ...UNSURE, selected: ["A"] }],
  ["keeps the member's own words", "single", [], "By May", { selected: [], freeText: "By May", unsure: true }],
] as const)("being unsure %s", (_, mode, selected, freeText, expected) => {
  expect(toggleUnsure({ selected: [...selected], freeText, unsure: false }, mode)).toEqual(expected);
});

test("being sure again takes back the filled-in words, never the member's", () => {
  expect(toggleUnsure(UNSURE, "single")).toEqual({ selected: [], freeText: "", unsure: false });
  expect(toggleUnsure({ ...UNSURE, freeText: "By May" }, "single").freeText).toBe("By May");
  expect(chooseOption(UNSURE, "single", "A")).toEqual({ selected: ["A"], freeText: "", unsure: false });
  expect(chooseOption({ ...UNSURE, freeText: "By May" }, "single", "A").freeText).toBe("By May");
  expect(chooseOption(UNSURE, "multiple", "A")).toEqual({ ...UNSURE, selected: ["A"] });
  expect(writeFreeText(UNSURE, "  ")).toEqual({ selected: [], freeText: "  ", unsure: false });
});

test.each([
  ["Not sure", true],
  ["I'm UNSURE", true],
  ["Whatever you recommend", true],
  ["Please advise me", true],
  ["No hurry", false],
])("the option %s leaves the choice to the House: %s", (option, expected) => {
  const question = {
    id: "a",
    prompt: "?",
    options: ["Now", option],
    mode: "single",
    free_text_placeholder: "…",
  } as const;
  expect(offersUnsure({ ...question, options: [...question.options] })).toBe(expected);
});
