import { describe, expect, it } from "vitest";
import { extractChatRequirement } from "./chatRequirement";
import type { TurnOptions } from "./memberTurn";
import { mergePropertyDossiers } from "./mergePropertyDossiers";

describe("a requirement", () => {
  it("is read from the member's own words", () => {
    const text = "Looking for a 3 bed villa in Dubai Marina under 5m";
    expect(extractChatRequirement(` ${text} `)).toEqual({
      areas: ["Dubai Marina"],
      location: "Dubai Marina",
      community: "Dubai Marina",
      budget_min: null,
      budget_max: 5_000_000,
      beds_min: 3,
      property_type: "villa",
      tenure: "either",
      query: "Dubai Marina",
      draft_source: text,
      auto_submit: true,
      autoOpenTopMatch: true,
    });
  });

  it.each([
    ["Find me a flat between 2 and 3m", { budget_min: 2_000_000, budget_max: 3_000_000, auto_submit: true }],
    ["Find me a flat between 2 and 3", { budget_min: null, budget_max: null, auto_submit: false }],
    ["Find me a flat, AED 2,500,000 to 4,000,000", { budget_min: 2_500_000, budget_max: 4_000_000 }],
    ["Find me a flat from 90000 to 120000", { budget_min: 90_000, budget_max: 120_000 }],
    ["Find me a flat, 900,000 to 1.2 million", { budget_min: 900_000, budget_max: 1_200_000 }],
    ["Find me a 3 to 4 bed villa, 5 to 8m", { budget_min: 5_000_000, budget_max: 8_000_000, beds_min: 4 }],
    ["Find me a plot of 12,000 to 15,000 sq ft", { budget_max: null, property_type: "land", query: "land" }],
    ["Find me a studio, I earn 40k to 50k a month", { budget_max: null, beds_min: 0, auto_submit: false }],
    ["Find me a home, AED 850,000, by the park", { budget_max: 850_000 }],
    ["Show me a 2B apartment in JVC", { budget_max: null }],
    ["I'd like to buy an eight bedroom mansion", { beds_min: 8, property_type: "villa" }],
    ["Find me something ready in JVC", { tenure: "ready", areas: ["JVC"] }],
    ["Looking for an off-plan villa, ready by 2027", { tenure: "either" }],
    ["Looking for a villa under construction", { tenure: "offplan" }],
    ["I need a 2 bedroom by the creek harbour or the palm", { areas: ["Palm Jumeirah", "Dubai Creek Harbour"] }],
    ["Location: Meydan\nProperty : any", { areas: ["Meydan"] }],
    ["We move in March and need a 4 bedroom villa", { beds_min: 4, property_type: "villa" }],
    ["Do you have a villa near DIFC?", { areas: ["DIFC"], property_type: "villa" }],
  ])("of %j holds %j", (text, requirement) => {
    expect(extractChatRequirement(text)).toMatchObject(requirement);
  });

  it.each<[string | null, TurnOptions?]>([
    ["JVC now"],
    ["Looking for something nice"],
    ["I need a residence visa"],
    ["Tell me about villas in JVC"],
    ["How long would a villa in JVC take to sell?"],
    ["Villas in JVC are pretty"],
    ["I am not looking for a villa in JVC"],
    ["Looking for a villa in JVC, unsure whether now"],
    ["Find me Ejari contracts for a villa in JVC"],
    ["Find me a company formation desk in JVC"],
    ["Find me homes like https://homes.example/jvc"],
    ["Looking for a villa in JVC", { turnSource: "suggestion" }],
    ["Looking for a villa in JVC", { fromFollowup: true, explicitPanel: true }],
    [null],
  ])("is not in %j with %j", (text, options) => {
    expect(extractChatRequirement(text, options)).toBeNull();
  });
});

describe("two requirements", () => {
  it("merge, the newer one first where it says something", () => {
    const earlier = {
      areas: ["Dubai Marina"],
      location: "Dubai Marina",
      budget_min: 1,
      budget_max: 5_000_000,
      beds_min: 2,
      tenure: "offplan",
      draft_source: "Marina, please",
      auto_submit: true,
    } as const;
    const newer = { areas: [], beds_min: 0, budget_max: null, tenure: "either", auto_submit: false } as const;
    expect(mergePropertyDossiers({ ...earlier, areas: [...earlier.areas] }, { ...newer, areas: [] })).toEqual({
      ...earlier,
      beds_min: 0,
      beds_max: null,
      property_type: null,
      query: "Dubai Marina",
      auto_submit: false,
    });
  });

  it("search in the newer areas", () => {
    const merged = mergePropertyDossiers({ areas: ["JBR"], location: "JBR", community: "JBR" }, { areas: ["JVC"] });
    expect(merged).toMatchObject({ areas: ["JVC"], location: "JVC", community: "JVC", query: "JVC" });
  });

  it("may both be missing", () => {
    expect(mergePropertyDossiers(null, undefined)).toEqual({
      areas: [],
      budget_min: null,
      budget_max: null,
      beds_min: null,
      beds_max: null,
      property_type: null,
      tenure: "either",
      query: "",
      draft_source: "",
    });
  });
});
