import { expect, test } from "vitest";
import { ownWords } from "./ownWords";

const ASKED = "What should I answer?";

test.each([
  ["Dear Daniel,\n\nPlease call me back.\n\nHassan", ""],
  [`${ASKED}\nDear Mr. Okafor\nPlease call me back.`, ASKED],
  [`${ASKED}\n---------- Forwarded message ---------\nFrom: Omar\n\nPlease call me.`, ASKED],
  [`[12/7/26, 10:14] Omar: I want to sell\n07/12/2026, 10:15 - Omar: call me\n${ASKED}`, ASKED],
  [`Dear Daniel,\nPlease call me back.\n\nKind regards,\nHassan\nFalcon LLC\n\n${ASKED}`, ASKED],
  [`From: Omar\nSent: Monday\nTo: Daniel\nSubject: Villa\n\nPlease call me.\n\nThanks,\n\nOmar\n\nPS: call today`, ""],
  ["A jet, please\nFrom: Dubai\nTo: London", "A jet, please\nFrom: Dubai\nTo: London"],
  ["12/12/2026 15:00 - 16:00, please call me", "12/12/2026 15:00 - 16:00, please call me"],
  [`${ASKED} Here it is.\nHi Daniel, I want to buy your villa`, `${ASKED} Here it is.`],
  ["Dear valued owner,\nI want to buy your villa", ""],
  ["Dear sir, I want to sell my villa", "Dear sir, I want to sell my villa"],
  ["Dear Nadia,\nplease call me.\nDaniel", "Dear Nadia,\nplease call me.\nDaniel"],
  ["Hi, Daniel here\nplease call me", "Hi, Daniel here\nplease call me"],
  ["Hello Daniel", "Hello Daniel"],
])("%j says %j for the member themself", (text, own) => {
  expect(ownWords(text, "Daniel Okafor")).toBe(own);
});
