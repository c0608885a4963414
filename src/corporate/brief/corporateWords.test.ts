/*
 * Checks the functions that read words: service labels, divisions, suitable platforms, and what a
 * member's message asks for. Tables of input and expected result cover the near misses as well as
 * the plain cases, since most of these functions depend on the order of their patterns and on
 * whole words. The last test ties the fields that can be typed by hand to the phrases that ask to
 * change them.
 */
import { expect, it } from "vitest";
import { wordsToChange } from "../../chat/corporatePrompts/corporateBrief";
import { WRITTEN_FIELDS } from "../blueprint/editors/writtenFields";
import { filterCorporatePlatforms, resolveCorporateDivision } from "./corporateDivision";
import { formatCorporateServiceLabel } from "./corporateServices";
import {
  asksToChangeBriefField,
  isExplicitNewProjectIntent,
  isGreetingOrGeneralCorporateTurn,
  newProjectIn,
} from "./corporateTurns";

it.each([
  ["White label", "White-Label Platform Delivery"],
  ["ai-systems", "AI Engineering & Consultancy"],
  ["kyc-aml_review", "KYC AML Review"],
  ["constructor", "Constructor"],
  ["Bespoke advisory", "Bespoke advisory"],
  ["flagship_core for clinics", "AI Engineering & Consultancy for clinics"],
  ["…", ""],
])("the service %j reads %j", (service, label) => {
  expect(formatCorporateServiceLabel(service)).toBe(label);
});

// "Maintain a fleet" holds the letters "ai" only inside a word and must not count as Engineering.
// The last row has a slug of no division and gets its label.
it.each([
  ["", ""],
  [{ title: "Untitled Mandate", services: [] }, ""],
  [{ division: "DRAVELIN AI", objective: "Import beef" }, "Dravelin Engineering"],
  [{ objective: "Capital raising for an AI platform" }, "Dravelin Investments"],
  [{ objective: "A portal for grain" }, "Dravelin Group"],
  [{ services: ["White-label"] }, "Dravelin Engineering"],
  [{ objective: "Maintain a fleet" }, "Dravelin Group"],
  ["investment_mandate", "Dravelin Investments"],
  ["White_Label", "Dravelin Engineering"],
  ["market_entry", "Dravelin Group"],
  ["veyra_md", "Veyra MD Longevity & Medical Dossier Office"],
])("%j belongs to %j", (briefOrService, division) => {
  expect(resolveCorporateDivision(briefOrService)).toBe(division);
});

// Treasury software suits neither MERANT AI nor an unknown name, and a bare string in place of a
// list yields nothing.
it.each([
  [["ORDEL AI", "TOLVA AI", "Tolva"], { objective: "Treasury software" }, ["ORDEL AI", "TOLVA AI"]],
  [["ORDEL AI", "TOLVA AI"], { objective: "Beef with data on each herd" }, []],
  [["merant"], { title: "Clinical\ndata platform" }, ["MERANT AI"]],
  [["MERANT AI", "Other", null], "treasury software", []],
  ["TOLVA AI", "software", []],
])("of the platforms %j, for %j, %j suit", (platforms, project, suited) => {
  expect(filterCorporatePlatforms(platforms, project)).toEqual(suited);
});

// The long question has 18 words, over the limit of 16; the one about the weather has no word
// about the house.
it.each([
  ["", true],
  ["hello desk", true],
  ["Thanks!", true],
  ["What services do you offer?", true],
  ["We need a trading platform", false],
  ["My answers: hello", false],
  ['§ANSWER§{"rid":"card"}§/ANSWER§', false],
  ["What services do you offer to people who live far away and rarely come to town at all?", false],
  ["What does the weather do?", false],
])("%j says nothing of a project: %j", (text, isGeneral) => {
  expect(isGreetingOrGeneralCorporateTurn(text)).toBe(isGeneral);
});

// The last row opens like a request but runs to 111 characters after trimming, past the limit of
// 90.
it.each([
  ["start a new project", true],
  [" New mandate please", true],
  ["Reset this workspace", true],
  ["clear this draft", true],
  ["new projector", false],
  ["tell me about new project financing options for my company", false],
  [`new project ${"with every word about it ".repeat(4)}`, false],
])("%j asks for a fresh project: %j", (text, isAsked) => {
  expect(isExplicitNewProjectIntent(text)).toBe(isAsked);
});

// The clinics row is 144 characters long and still counts as described, because the length limit
// doesn't apply here. The null rows go on with words that don't begin a project, or don't open
// with the request.
it.each([
  ["Please start a new project, thanks.", "alone"],
  ["Reset this workspace", "alone"],
  ["New project: an ERP for three clinics in Dubai, live by March, budget AED 2 million", "described"],
  [`Create a new project for our clinics${", one by one".repeat(9)}`, "described"],
  ["New project please\nWe need an ERP", "described"],
  ["Reset this project's budget to AED 2 million", null],
  ["New project-management software is what we need", null],
  ["New mandate letters have come from the bank", null],
  ["We have a new project manager", null],
])("%j begins a fresh project: %j", (text, how) => {
  expect(newProjectIn(text)).toBe(how);
});

it("every field that is typed by hand has words that change it, and no other one", () => {
  for (const field of [...WRITTEN_FIELDS, "division"]) {
    const words = wordsToChange(field).replace("…", "60");
    // The phrase stands on both sides so that a failure shows which one matched the wrong fields.
    expect([words, WRITTEN_FIELDS.filter((each) => asksToChangeBriefField(words, each))]).toEqual([
      words,
      field === "division" ? [] : [field],
    ]);
    // For the division the list above is empty, so only this line proves that its phrase is
    // recognised.
    expect(asksToChangeBriefField(words, field)).toBe(true);
  }
});
