/*
 * Pins what becomes of a failure's words: names go in upper or lower case and with any run of
 * spaces between their parts, but not inside longer words, and blank or missing text gives way to
 * the default sentence.
 */
import { expect, test } from "vitest";
import { scrubDictationVendorNames } from "./scrubDictationVendorNames";

const names = ["Parrot", "Parrot Cloud", "c.ai"];

test.each([
  ["Parrot  cloud refused: PARROT is busy.", "voice service refused: voice service is busy."],
  ["Parrots and cxai are no services.", "Parrots and cxai are no services."],
  ["Ask c.ai", "Ask voice service"],
  [" ", "Voice transcription unavailable."],
  [undefined, "Voice transcription unavailable."],
])("%j reads %j", (words, shown) => expect(scrubDictationVendorNames(words, undefined, { names })).toBe(shown));

test("nothing is hidden unless the settings say so", () => {
  expect(scrubDictationVendorNames("Parrot is busy.")).toBe("Parrot is busy.");
});
