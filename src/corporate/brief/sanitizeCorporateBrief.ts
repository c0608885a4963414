import type { BriefMilestone, CorporateBrief } from "../../chat/corporatePrompts/corporateBrief";
import { exactChoice, plainText } from "../../chat/directives/payloadFields";
import { wholeWords } from "../../chat/intents/wholeWords";
import { asList, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { computeConfirmedCompleteness, knownCoreFields, UNTITLED_BRIEF } from "./briefCompleteness";
import {
  cleanBriefText,
  cloneBriefValue,
  isMeaningfulBriefValue,
  meaningfulBriefText,
  meaningfulBriefTexts,
} from "./briefValues";
import { divisionOfBrief, filterCorporatePlatforms } from "./corporateDivision";
import { formatCorporateServiceLabel } from "./corporateServices";
import { asksToChangeBriefField } from "./corporateTurns";

export interface SanitizeOptions {
  /** The brief that the candidate follows; the candidate itself for one that was stored. */
  previousBrief?: unknown;
  /** The message that the candidate answers, or the value typed into a field. */
  userText?: string;
  /** Without it the project is still being found out, and its design stays as it was. */
  allowBlueprintGeneration?: boolean;
}

/** How many entries of a list are stored. */
export const LONGEST_LISTS = {
  deliverables: 20,
  confirmed_requirements: 16,
  assumptions: 12,
  unanswered_questions: 12,
} as const satisfies Partial<Record<keyof CorporateBrief, number>>;

const STAGES = ["discovery", "requirements", "confirmation", "blueprint", "amendment", "submitted"] as const;

const UAE_WORDS = wholeWords`
  uae | united arab emirates | dubai | abu dhabi | sharjah | ras al khaimah | rak | difc | adgm | jafza | dmcc |
  meydan | ifza | emirates
`;

export function createEmptyCorporateBrief(fields: Partial<CorporateBrief> = {}): CorporateBrief {
  return {
    title: UNTITLED_BRIEF,
    workflow_stage: "discovery",
    division: "",
    business_type: "",
    objective: "",
    scope: "",
    jurisdiction: "",
    target_market: "",
    users: "",
    stage: "",
    timeline: "",
    budget: "",
    services: [],
    platforms: [],
    deliverables: [],
    confirmed_requirements: [],
    assumptions: [],
    unanswered_questions: [],
    architecture: "",
    feasibility_risks: "",
    indicative_estimate: "",
    obstacles: "",
    recommendation: "",
    milestones: [],
    user_edited_fields: [],
    completeness: 0,
    ...fields,
  };
}

/**
 * Models have two more names for fields. They are settled before briefs are merged, else an older value would win; nor
 * do they stay, else a field that the member empties would fill again.
 */
function withUsualNames({ feasibility, open_questions, ...brief }: ReplyRecord): ReplyRecord {
  const named = { ...brief };
  if (isMeaningfulBriefValue(feasibility) && !isMeaningfulBriefValue(brief.feasibility_risks)) {
    named.feasibility_risks = feasibility;
  }
  if (Array.isArray(open_questions) && !Array.isArray(brief.unanswered_questions)) {
    named.unanswered_questions = open_questions;
  }
  return named;
}

/** Models like to assume the Emirates: the country counts once the member chose it or somebody has spoken of it. */
function isAssumedJurisdiction(jurisdiction: string, isChosen: boolean, spokenOf: unknown[]): boolean {
  const isUae = jurisdiction.toLowerCase() === "united arab emirates";
  return isUae && !isChosen && !UAE_WORDS.test(spokenOf.map(plainText).join("\n"));
}

/** The services as the member reads them. The catalog's main service is named by habit: it must suit the project. */
function readServices(written: unknown, brief: ReplyRecord): string[] {
  const isHabit = (service: unknown) => plainText(service).trim().toLowerCase() === "flagship_core";
  const labels = (services: unknown[]) => services.map(formatCorporateServiceLabel).filter(Boolean);
  const others = labels(asList(written).filter((service) => !isHabit(service)));
  const isEngineering = divisionOfBrief({ ...brief, services: others }) === "Dravelin Engineering";
  return [...new Set(isEngineering ? labels(asList(written)) : others)];
}

function readMilestones(written: unknown): BriefMilestone[] {
  return asList(written)
    .map(asRecord)
    .filter(({ title }) => isMeaningfulBriefValue(title))
    .map((milestone, index) => ({
      phase: cleanBriefText(milestone.phase) || `Phase ${index + 1}`,
      title: cleanBriefText(milestone.title),
      timeline: cleanBriefText(milestone.timeline) || cleanBriefText(milestone.window),
      deliverable: cleanBriefText(milestone.deliverable),
      status: cleanBriefText(milestone.status) || "pending",
      detail:
        cleanBriefText(milestone.detail) ||
        asList(milestone.deliverables).map(cleanBriefText).filter(Boolean).join(" · "),
    }));
}

function editedFields(...briefs: ReplyRecord[]): string[] {
  const names = briefs.flatMap((brief) => asList(brief.user_edited_fields)).map((name) => plainText(name).trim());
  return [...new Set(names.filter(Boolean))];
}

/** Every field of the merged record, clean; other members pass through. */
function readFields(merged: ReplyRecord, previous: ReplyRecord, userText: string): CorporateBrief {
  const text = (field: keyof CorporateBrief) => meaningfulBriefText(merged[field]);
  const list = (field: keyof typeof LONGEST_LISTS) =>
    meaningfulBriefTexts(merged[field]).slice(0, LONGEST_LISTS[field]);

  const texts = {
    title: cleanBriefText(merged.title) || cleanBriefText(previous.title) || UNTITLED_BRIEF,
    business_type: text("business_type"),
    objective: text("objective"),
    scope: text("scope"),
    jurisdiction: text("jurisdiction"),
    target_market: text("target_market"),
    users: text("users"),
    stage: text("stage"),
    timeline: text("timeline"),
    budget: text("budget"),
    architecture: text("architecture"),
    feasibility_risks: text("feasibility_risks"),
    indicative_estimate: text("indicative_estimate"),
    obstacles: Array.isArray(merged.obstacles) ? meaningfulBriefTexts(merged.obstacles).join("\n") : text("obstacles"),
    recommendation: text("recommendation"),
  };
  const { objective, scope, target_market } = texts;
  const spokenOf = [userText, objective, scope, target_market, ...asList(merged.confirmed_requirements)];
  const isChosen = isMeaningfulBriefValue(previous.jurisdiction) || editedFields(merged).includes("jurisdiction");
  if (isAssumedJurisdiction(texts.jurisdiction, isChosen, spokenOf)) texts.jurisdiction = "";

  const lists = {
    services: readServices(merged.services, { ...merged, ...texts }),
    deliverables: list("deliverables"),
    confirmed_requirements: list("confirmed_requirements"),
    assumptions: list("assumptions"),
    unanswered_questions: list("unanswered_questions"),
  };
  const platforms = filterCorporatePlatforms(merged.platforms, { ...texts, ...lists });
  return {
    ...merged,
    ...texts,
    ...lists,
    platforms,
    division: divisionOfBrief({ ...merged, ...texts, ...lists, platforms }),
    milestones: readMilestones(merged.milestones),
    workflow_stage: "discovery",
    user_edited_fields: [],
    completeness: 0,
  };
}

/** The fields that the member typed by hand, except those that the message asks to change. */
export const protectedFields = (brief: unknown, userText: string): string[] =>
  editedFields(asRecord(brief)).filter(
    (field) => Object.hasOwn(asRecord(brief), field) && !asksToChangeBriefField(userText, field),
  );

/** A brief as it is told to whoever answers a message: what they can't change is marked in it, and nothing else. */
export const briefToldWith = <Brief extends object>(userText: string, brief: Brief | null) =>
  brief && { ...brief, user_edited_fields: protectedFields(brief, userText) };

function stageOf(written: unknown, brief: CorporateBrief, mayDesign: boolean): CorporateBrief["workflow_stage"] {
  const coreFields = knownCoreFields(brief);
  const named = exactChoice(STAGES, plainText(written).trim().toLowerCase());
  if (named === "blueprint" && !mayDesign && coreFields < 3) return coreFields > 0 ? "requirements" : "discovery";
  if (named) return named;
  if (brief.architecture || brief.milestones.length > 0) return coreFields >= 2 ? "blueprint" : "requirements";
  if (coreFields >= 4) return "confirmation";
  return coreFields > 0 || brief.confirmed_requirements.length > 0 ? "requirements" : "discovery";
}

/** The design as it was before a reply that came too early for one. */
function earlierDesign(previous: ReplyRecord): Partial<CorporateBrief> {
  const edited = editedFields(previous);
  const design = {
    architecture: asText(previous.architecture),
    feasibility_risks: asText(previous.feasibility_risks),
    indicative_estimate: asText(previous.indicative_estimate),
    milestones: cloneBriefValue(asList(previous.milestones)),
  };
  return Object.fromEntries(Object.entries(design).filter(([field]) => !edited.includes(field)));
}

/**
 * A clean brief from what the model or an editor wrote on top of the previous one; null when that is no record. What
 * the member typed by hand stays, unless their message asks to change it.
 */
export function sanitizeCorporateBrief(
  candidate: unknown,
  { previousBrief, userText = "", allowBlueprintGeneration = true }: SanitizeOptions = {},
): CorporateBrief | null {
  if (!isRecord(candidate)) return null;
  const previous = asRecord(previousBrief);
  const merged = { ...withUsualNames(previous), ...withUsualNames(candidate) };
  const kept = candidate === previousBrief ? [] : protectedFields(previous, userText);

  const brief: CorporateBrief = {
    ...readFields(merged, previous, userText),
    ...Object.fromEntries(kept.map((field) => [field, cloneBriefValue(previous[field])])),
    user_edited_fields: editedFields(previous, candidate),
  };
  brief.workflow_stage = stageOf(merged.workflow_stage, brief, allowBlueprintGeneration);
  if (!allowBlueprintGeneration && ["discovery", "requirements"].includes(brief.workflow_stage)) {
    Object.assign(brief, earlierDesign(previous));
  }
  // A submitted brief keeps the completeness it was handed over with.
  brief.completeness = computeConfirmedCompleteness({ ...brief, completeness: merged.completeness });
  return brief;
}
