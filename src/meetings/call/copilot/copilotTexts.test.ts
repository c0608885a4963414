/*
 * Checks the copilot's small text rules: choosing a listening language, settling a translation
 * target and wording a failure.
 */
import { expect, test } from "vitest";
import { meetingAiErrorText } from "./meetingAi";
import { OTHER_LANGUAGE_CHOICE, pickTranscriptionLanguage, resolveTranslationTarget } from "./meetingLanguages";

// A tag that isn't offered falls back to its language's offered variant, as pt-PT does to pt-BR,
// and otherwise to en-US.
test.each([
  ["en-GB", "en-US"],
  ["ar", "ar-AE"],
  ["pt-PT", "pt-BR"],
  ["nl-NL", "en-US"],
  ["", "en-US"],
  ["ja-JP", "ja-JP"],
])("a browser in %j listens for %j", (tag, code) => {
  expect(pickTranscriptionLanguage(tag)).toBe(code);
});

test("a text is translated into a language that is offered, or that the member names", () => {
  expect(resolveTranslationTarget("Hindi", "")).toBe("Hindi");
  expect(resolveTranslationTarget("Klingon", "")).toBe("");
  // Trimming comes before the cut to 60; the other way round, the leading space would leave only
  // 59.
  expect(resolveTranslationTarget(OTHER_LANGUAGE_CHOICE, ` ${"x".repeat(80)}`)).toBe("x".repeat(60));
});

// The detail is taken out of a JSON message, blank or missing failures get a fixed sentence, and
// long ones end at 200 characters.
test.each([
  [new Error('{"detail":"The transcript is empty."}'), "The transcript is empty."],
  [new Error(" "), "the House did not answer"],
  [undefined, "the House did not answer"],
  ["x".repeat(300), "x".repeat(200)],
])("%s reads %j", (failure, text) => {
  expect(meetingAiErrorText(failure)).toBe(text);
});
