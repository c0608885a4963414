/*
 * Checks the label and the completeness that `readBlueprintStage` gives for a brief, from one with
 * nothing known to one already submitted. Each row of the table lays a few fields over an empty
 * brief, so a row shows just what its result depends on.
 */
import { expect, test } from "vitest";
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { createEmptyCorporateBrief } from "../brief/sanitizeCorporateBrief";
import { readBlueprintStage } from "./blueprintStage";

/** Worth 50 as it is written. */
const half: Partial<CorporateBrief> = {
  objective: "Let guests book",
  business_type: "Hotels",
  users: "200 guests",
  timeline: "By May",
  budget: "AED 1m",
};
/**
 * Counts 70, exactly the least that can be ready without a designed stage, so the rows built on it
 * differ by the plan: an architecture makes it 82 and ready, none leaves it collecting.
 */
const most = { ...half, target_market: "Guests", jurisdiction: "Dubai", scope: "Two boats" };

// The stored count may exceed the computed one by 15 at most: 50 with 90 stored gives 65. A
// submission lifts that cap, hence 95.
test.each<[string, Partial<CorporateBrief>, string, number, boolean?]>([
  ["nothing is known", {}, "DRAFT · DISCOVERY", 0],
  ["a requirement alone counts", { confirmed_requirements: ["Arabic"] }, "DRAFT · COLLECTING REQUIREMENTS", 5],
  [
    "the House's own count is believed so far",
    { ...half, workflow_stage: "blueprint", completeness: 90 },
    "BLUEPRINT · READY FOR REVIEW",
    65,
  ],
  [
    "and no less than it says",
    { ...half, workflow_stage: "blueprint", completeness: 55 },
    "BLUEPRINT · READY FOR REVIEW",
    55,
  ],
  [
    "nor less than what is there",
    { ...half, workflow_stage: "amendment", completeness: 30 },
    "BLUEPRINT · READY FOR REVIEW",
    50,
  ],
  [
    "before a plan, it isn't asked",
    { ...half, workflow_stage: "confirmation", completeness: 90 },
    "DRAFT · AWAITING CONFIRMATION",
    50,
  ],
  [
    "enough with a plan",
    { ...most, workflow_stage: "requirements", architecture: "An app" },
    "BLUEPRINT · READY FOR REVIEW",
    82,
  ],
  [
    "enough without one",
    { ...most, workflow_stage: "requirements", user_edited_fields: ["scope"] },
    "DRAFT · COLLECTING REQUIREMENTS",
    70,
  ],
  ["submitted", { ...half, completeness: 95 }, "SUBMITTED FOR QUOTATION", 95, true],
])("how far a project is: %s", (_, fields, label, completeness, isSubmitted = false) => {
  const stage = readBlueprintStage(createEmptyCorporateBrief(fields), isSubmitted);
  expect(stage).toMatchObject({ label, completeness });
});
