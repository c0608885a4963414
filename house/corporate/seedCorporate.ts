/*
 * Gives the seat with a fixed code one unfinished project, saved by saveDraft as a member's own
 * would be; without that seat it does nothing.
 */
import { createEmptyCorporateBrief } from "../../src/corporate/brief/sanitizeCorporateBrief";
import { findSeatByCode } from "../accounts";
import type { Store } from "../store";
import { saveDraft } from "./projects";

/** The first client has a project half told. */
export function seedCorporate(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  const boats = createEmptyCorporateBrief({
    title: "Booking of the family's boats",
    workflow_stage: "requirements",
    division: "Dravelin Engineering",
    objective: "Let guests book the boats without a call",
    users: "About 200 guests",
    unanswered_questions: ["When should it be in use?", "What may it cost?"],
    completeness: 20,
  });
  // No draft_id is given, so this creates a new draft, with no messages.
  saveDraft(store, layla, { blueprint: boats });
}
