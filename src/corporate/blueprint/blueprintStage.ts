import type { CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { computeConfirmedCompleteness } from "../brief/briefCompleteness";
import { isMeaningfulBriefValue } from "../brief/briefValues";

export interface BlueprintStage {
  /** 0 to 100. */
  completeness: number;
  /** How far the project is, in words. */
  label: string;
  /** Gold tells that it can be handed to the House, green that it was. */
  tone: "green" | "gold" | "dim";
}

/** The House may count more than the page can: how much of that is believed before a submission. */
const UNSEEN = 15;
const READY = 70;

const isDesigned = ({ workflow_stage }: CorporateBrief) =>
  workflow_stage === "blueprint" || workflow_stage === "amendment";

/** A project that has come this far shows all its fields. */
export const isPastDiscovery = (brief: CorporateBrief) => isDesigned(brief) || brief.workflow_stage === "submitted";

const ENOUGH_TO_CONFIRM = 25;

/** What is wanted is known, and the member's word is missing to design it. */
export const awaitsConfirmation = ({ workflow_stage, completeness, architecture }: CorporateBrief) =>
  ["requirements", "confirmation"].includes(workflow_stage) && completeness >= ENOUGH_TO_CONFIRM && !architecture;

function completenessOf(brief: CorporateBrief, isSubmitted: boolean): number {
  const counted = computeConfirmedCompleteness(brief);
  const stored = Math.min(100, Math.max(0, Number(brief.completeness) || 0));
  if (isSubmitted) return Math.max(counted, stored);
  return isDesigned(brief) ? Math.max(counted, Math.min(stored, counted + UNSEEN)) : counted;
}

export function readBlueprintStage(brief: CorporateBrief, isSubmitted: boolean): BlueprintStage {
  const completeness = completenessOf(brief, isSubmitted);
  const isPlanned = isMeaningfulBriefValue(brief.architecture) || brief.milestones.length > 0;
  const stage = (label: string, tone: BlueprintStage["tone"] = "dim") => ({ completeness, label, tone });
  if (isSubmitted) return stage("SUBMITTED FOR QUOTATION", "green");
  if (isDesigned(brief) || (completeness >= READY && isPlanned)) {
    return stage("BLUEPRINT · READY FOR REVIEW", "gold");
  }
  if (brief.workflow_stage === "confirmation") return stage("DRAFT · AWAITING CONFIRMATION");
  if (completeness > 0 || brief.confirmed_requirements.length > 0) return stage("DRAFT · COLLECTING REQUIREMENTS");
  return stage("DRAFT · DISCOVERY");
}
