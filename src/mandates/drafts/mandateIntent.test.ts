/*
 * Runs sample sentences through the intent detector: those of the first list must count as asking
 * for a mandate, those of the second must not.
 */
import { expect, test } from "vitest";
import { detectMandateIntent } from "./mandateIntent";

test("a wish to sell, or for a purchase mandate, is told from a look at what is there", () => {
  const asks = [
    "I want to sell my villa",
    "we would like the House to market our apartment",
    "Please ask ZorvQent to dispose of it",
    "Dispose of this plot",
    "list our penthouse",
    "the sale mandate, please",
    "show my disposal mandate",
    "please draft a purchase mandate",
    "set up an acquisition mandate",
    "Proceed with the mandate",
    "instruct the House to source a frond plot",
  ];
  // “Open the mandate to sell my villa” holds “sell my”, but `mandateTypeIn` tries the opening
  // words first and returns null. They are matched at the start of the trimmed text, so leading
  // blanks make no difference.
  const doesNot = [
    "",
    "  Open my mandates",
    "show the portfolio",
    "view my mandates",
    "list requirements",
    "Open the mandate to sell my villa",
    "Could you show my mandates and the purchase mandate?",
    "I want to buy",
    "list our properties",
    "What do homes sell for?",
  ];
  // Filtering leaves the misjudged sentences themselves, so a failure names them.
  expect(asks.filter((text) => !detectMandateIntent(text))).toEqual([]);
  expect(doesNot.filter(detectMandateIntent)).toEqual([]);
});
