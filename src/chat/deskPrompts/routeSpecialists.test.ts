import { describe, expect, it } from "vitest";
import {
  CROSS_DIVISION_PROMPT,
  ZORV_QENT_CORPORATE_PROMPT,
  ZORV_QENT_REAL_ESTATE_PROMPT,
  ZORV_QENT_TOOL_ROUTER_PROMPT,
} from "./deskPromptTexts";
import { routeSpecialists, specialistPromptBlocks } from "./routeSpecialists";

describe("routing a message", () => {
  it.each([
    ["Open the Zorv Qent / Real Estate desk about my supplier contract", ["real_estate"]],
    ["zorvqent corporate, please: the villa", ["corporate"]],
    ["Corporate desk and realestate desk together", ["real_estate", "corporate"]],
    ["Find a villa and a supplier", ["real_estate", "corporate"]],
    ["Set up a purchase mandate for a villa", ["real_estate", "corporate"]],
    ["OFF PLAN homes", ["real_estate"]],
    ["1,200 sq ft with a good loan-to-value", ["real_estate"]],
    ["We need ISO 9001 and ISO13485", ["corporate"]],
    ["Wholesalers of medical supplies", ["corporate"]],
    ["What are your sources?", []],
    ["My current apparent parenting mood", []],
    ["", []],
    [null, []],
  ])("%o concerns %o", (text, divisions) => {
    expect(routeSpecialists(text)).toEqual(divisions);
  });
});

describe("the specialist part of the prompt", () => {
  it.each([
    ["nothing in particular", "Good morning", "real_estate", []],
    ["the corporate desk's own work", "", "corporate", [ZORV_QENT_CORPORATE_PROMPT]],
    ["a home", "A villa", undefined, [ZORV_QENT_REAL_ESTATE_PROMPT]],
    [
      "a home, asked at the corporate desk",
      "A villa",
      "corporate",
      [ZORV_QENT_REAL_ESTATE_PROMPT, ZORV_QENT_CORPORATE_PROMPT, CROSS_DIVISION_PROMPT],
    ],
  ] as const)("for %s", (_case, text, desk, specialists) => {
    expect(specialistPromptBlocks(text, desk)).toBe([ZORV_QENT_TOOL_ROUTER_PROMPT, ...specialists].join(""));
  });
});
