import { asNumber, firstPresent, type ReplyRecord } from "../../session/requests/replyFields";
import { type DevelopmentFlag, normalizeDevelopmentFlags } from "./developmentFlags";
import { coerceList, coerceRecord } from "./looseValues";

/** The House's feasibility study of a plot. */
export type LandAssessment = ReplyRecord;

export interface LandSources {
  /** The assessment, or its JSON text. */
  assessment?: LandAssessment | string | null;
  /** The plot's listing, or its JSON text. It may carry the assessment, and tells what that leaves out. */
  listing?: object | string | null;
  /** The listing, as callers that don't say `listing` name it. */
  record?: object | string | null;
}

const EVIDENCE = ["title_deed", "affection_plan", "construction_permit", "cost_schedule"] as const;

/** Which papers of a plot the House has. */
export type LandEvidenceChecklist = Record<(typeof EVIDENCE)[number], boolean>;

/** A plot with its assessment in its sections; one that is missing is empty. */
export interface AssessedLand {
  listing: ReplyRecord;
  /** Undefined where only the listing is known. */
  given?: LandAssessment;
  assessment: LandAssessment;
  legal: ReplyRecord;
  cost: ReplyRecord;
  returns: ReplyRecord;
  audit: ReplyRecord;
}

/** What is known of a plot; undefined when that is nothing. */
export function readLand(sources: LandSources): AssessedLand | undefined {
  const listing = coerceRecord(sources.listing) ?? coerceRecord(sources.record);
  const given =
    coerceRecord(sources.assessment) ??
    coerceRecord(listing?.land_assessment) ??
    coerceRecord(coerceRecord(listing?.institutional_intel)?.land_assessment);
  if (!given && !listing) return undefined;
  const assessment = given ?? {};
  const section = (name: string, otherName: string) =>
    coerceRecord(assessment[name]) ?? coerceRecord(assessment[otherName]) ?? {};
  return {
    listing: listing ?? {},
    given,
    assessment,
    legal: section("legal_and_planning", "legal_title_permit"),
    cost: section("cost_and_timeline", "pro_forma"),
    returns: section("market_and_returns", "returns_and_scenarios"),
    audit: coerceRecord(assessment.epistemic_audit) ?? {},
  };
}

const approvalGate = ({ assessment }: AssessedLand) => coerceRecord(assessment.approval_gate) ?? {};

/** Whether the House offers the plot to others. */
export function isApproved(land: AssessedLand): boolean {
  const { assessment, listing } = land;
  return (
    Boolean(approvalGate(land).approved_for_distribution || assessment.approved_for_distribution) ||
    assessment.approval_status === "approved" ||
    ["approved", "live"].some((status) => status === listing.status) ||
    ["accepted", "approved"].some((status) => status === listing.house_status)
  );
}

/** Whether an authority's papers say what may be built. */
export const isEntitled = (land: AssessedLand): boolean =>
  evidenceOf(land).affection_plan ||
  Boolean(land.legal.affection_plan_verified || land.legal.entitlement_verified) ||
  land.legal.planning_status === "verified" ||
  land.assessment.entitlement_status === "verified";

export function flagsOf(land: AssessedLand): DevelopmentFlag[] {
  const { conflicts_and_flags, flags } = land.assessment;
  return normalizeDevelopmentFlags(conflicts_and_flags || flags || approvalGate(land).conflicts_and_flags);
}

export function evidenceOf({ assessment, legal, cost }: AssessedLand): LandEvidenceChecklist {
  const checklist = coerceRecord(legal.evidence_checklist) ??
    coerceRecord(assessment.evidence_checklist) ?? {
      title_deed: legal.has_title_deed || legal.title_deed_verified,
      affection_plan: legal.has_affection_plan || legal.affection_plan_verified,
      construction_permit: legal.has_construction_permit || legal.permit_verified,
      cost_schedule: legal.has_cost_schedule || cost.has_cost_schedule,
    };
  return Object.fromEntries(EVIDENCE.map((paper) => [paper, Boolean(checklist[paper])])) as LandEvidenceChecklist;
}

/** How far the stated floor area may be from what plot and ratio come to. */
const TOLERANCE = 0.08;

/** How large the plot is, what may be built on it, and whether the two agree. */
export function plotFigures(land: AssessedLand) {
  const { legal, listing } = land;
  const area =
    firstPresent(legal, "plot_area_sqft", "plot_size_sqft") ?? firstPresent(listing, "plot_size_sqft", "size_sqft");
  const buildable = firstPresent(legal, "buildable_gfa_sqft", "gfa_sqft") ?? listing.gfa_sqft;
  const far = legal.far ?? listing.far;
  const [plot = 0, ratio = 0, stated = 0] = [area, far, buildable].map(asNumber);
  const implied = legal.implied_gfa_sqft ?? (plot > 0 && ratio > 0 ? Math.round(plot * ratio) : undefined);
  const expected = asNumber(implied) ?? 0;
  const differs = expected !== 0 && stated > 0 && Math.abs(stated - expected) / expected > TOLERANCE;
  const { far_gfa_mismatch: said } = legal;
  const mismatch =
    typeof said === "boolean" ? said : differs || flagsOf(land).some(({ code }) => code === "FAR_GFA_MISMATCH");
  return { area, buildable, far, implied, mismatch };
}

/** A list of one section, or the assessment's own where that has none. */
function listOf(section: ReplyRecord, { assessment }: AssessedLand, name: string): unknown[] {
  const own = coerceList(section[name]);
  return own.length > 0 ? own : coerceList(assessment[name]);
}

export const comparableSales = (land: AssessedLand) => listOf(land.returns, land, "comparable_transactions");

/** What of the assessment papers prove, what it takes for granted, and what it lacks. */
export const auditOf = (land: AssessedLand) => ({
  facts: listOf(land.audit, land, "verified_facts"),
  assumptions: listOf(land.audit, land, "stated_assumptions"),
  missing: listOf(land.audit, land, "missing_information"),
  sources: listOf(land.audit, land, "sources"),
  inputs: coerceRecord(land.audit.calculation_inputs) ?? coerceRecord(land.assessment.calculation_inputs) ?? {},
});
