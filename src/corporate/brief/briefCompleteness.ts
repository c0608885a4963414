/*
 * Scores a brief from 0 to 100 by counting the fields that hold a real value rather than a
 * placeholder. What was found out earns at most 70 points, and design work such as architecture,
 * risks and milestones is added on top. While a brief has neither design nor a field marked as
 * edited, its early workflow stage bounds the score. A submitted brief may keep a higher score
 * that it brought along.
 */
import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { plainText } from "../../chat/directives/payloadFields";
import { asList, asNumber, asRecord, isRecord } from "../../session/requests/replyFields";
import { isMeaningfulBriefValue } from "./briefValues";

export const UNTITLED_BRIEF = "Untitled Mandate";

/** What the Desk must know before it can design anything. */
export const CORE_BRIEF_FIELDS = [
  "objective",
  "business_type",
  "target_market",
  "jurisdiction",
  "users",
  "timeline",
  "budget",
] as const satisfies (keyof CorporateBrief)[];

export function knownCoreFields(brief: Partial<Record<keyof CorporateBrief, unknown>>): number {
  return CORE_BRIEF_FIELDS.filter((field) => isMeaningfulBriefValue(brief[field])).length;
}

/** The score of a brief that holds only what was found out, and no design: its stage bounds it. */
function boundedByStage(score: number, stage: string, coreFields: number): number {
  if (stage === "discovery") return Math.min(20, score);
  // One known core field earns 10 points and is lifted to 12 here; all seven earn 70 and are cut
  // to 60.
  if (stage === "requirements") return Math.min(60, Math.max(score, coreFields > 0 ? 12 : 0));
  if (stage === "confirmation") return Math.min(75, Math.max(45, score));
  return score;
}

/** How far a brief is filled, from 0 to 100. */
export function computeConfirmedCompleteness(brief: unknown): number {
  if (!isRecord(brief)) return 0;
  const has = (field: keyof CorporateBrief) => isMeaningfulBriefValue(brief[field]);
  const count = (field: keyof CorporateBrief) => asList(brief[field]).filter(isMeaningfulBriefValue).length;
  const points = (earned: boolean, worth: number) => (earned ? worth : 0);

  const coreFields = knownCoreFields(brief);
  const requirements = count("confirmed_requirements");
  const hasDeliverables = count("deliverables") > 0;
  const hasMilestones = asList(brief.milestones).some((milestone) => isMeaningfulBriefValue(asRecord(milestone).title));
  const hasRisks = has("feasibility_risks") || has("obstacles");
  const hasTitle = has("title") && plainText(brief.title).trim().toLowerCase() !== UNTITLED_BRIEF.toLowerCase();
  const hasAdvice = has("indicative_estimate") || has("recommendation");
  const isEdited = asList(brief.user_edited_fields).some((field) => plainText(field).trim() !== "");

  // Services or edit marks alone don't count. A brief that tells nothing gets 0 even when it is
  // submitted with a completeness of its own.
  const tellsAnything =
    coreFields + requirements > 0 ||
    [hasDeliverables, hasMilestones, hasRisks, hasTitle, hasAdvice].some(Boolean) ||
    has("scope") ||
    has("stage") ||
    has("architecture");
  if (!tellsAnything) return 0;

  // The title earns its 6 points only while no core field is known, so they vanish once the first
  // core field brings 10.
  const found =
    coreFields * 10 +
    Math.min(2, requirements) * 5 +
    points(has("scope"), 5) +
    points(has("stage"), 3) +
    points(hasDeliverables, 5) +
    points(isEdited && count("services") > 0, 4) +
    points(hasTitle && coreFields === 0, 6);
  const base = Math.min(70, found);
  const design =
    points(has("architecture"), 12) +
    points(hasRisks, 8) +
    points(hasMilestones, 10) +
    points(isEdited && hasAdvice, 5);

  const stage = plainText(brief.workflow_stage).trim().toLowerCase();
  // One edited field or one design item lifts the bounds: seven core fields with an architecture
  // give 70 + 12 = 82, above the 75 of the confirmation stage.
  if (!isEdited && design === 0 && ["discovery", "requirements", "confirmation"].includes(stage)) {
    return boundedByStage(base, stage, coreFields);
  }
  const score = Math.min(100, base + design);
  // What the House took in counts as it was handed over.
  const submitted = stage === "submitted" ? Math.round(asNumber(brief.completeness) ?? 0) : 0;
  // The submitted figure can only raise the score, and 950 still ends at 100.
  return Math.max(score, Math.min(100, submitted));
}
