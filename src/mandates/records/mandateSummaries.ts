/*
 * Condenses a purchase or a disposal into one line, built from whichever parts are given and
 * parted by dots. Each part comes back empty when its value is missing, and the joining drops it.
 * When no part is left, a fallback text takes over, so the line is never empty.
 */
import { asNumber, isGiven } from "../../session/requests/replyFields";
import { cutText } from "../../ui/formats/cutText";
import type { DisposalMandate, PurchaseRequirement } from "./mandateRecords";
import { formatAedFigure } from "./recordFormats";

/**
 * The ellipsis counts towards this length.
 */
const LONGEST_BRIEF = 78;

/**
 * Gives "" when every part is empty, which is what lets the callers fall back with ||.
 */
const joined = (parts: readonly (string | undefined)[]) => parts.filter(Boolean).join(" · ");

/**
 * 4 and 4 give "4 BR", 4 and 5 give "4–5 BR". A maximum without a minimum gives nothing.
 */
function bedrooms({ beds_min, beds_max }: Partial<PurchaseRequirement>): string {
  if (!isGiven(beds_min)) return "";
  return isGiven(beds_max) && beds_max !== beds_min ? `${beds_min}–${beds_max} BR` : `${beds_min} BR`;
}

/**
 * A minimum without a maximum gives nothing.
 */
function budget({ budget_min, budget_max }: Partial<PurchaseRequirement>): string {
  if (!isGiven(budget_max)) return "";
  const least = isGiven(budget_min) ? `${formatAedFigure(budget_min)} –` : "up to";
  return `${least} ${formatAedFigure(budget_max)}`;
}

/** A purchase in one line: "villa · 4 BR · Palm Jumeirah · up to AED 15,000,000", else the beginning of its brief. */
export function summarizeRequirement(requirement: Partial<PurchaseRequirement>): string {
  const { property_type, areas, completion_by, draft_source, sourcing_conditions, specifications_summary } =
    requirement;
  const criteria = joined([
    property_type,
    bedrooms(requirement),
    areas?.join(" / "),
    budget(requirement),
    completion_by && `completion ${completion_by}`,
  ]);
  // These are joined by || and not ??, since an unfilled text is "" and has to give way to the
  // next one.
  const brief = (draft_source || sourcing_conditions || specifications_summary || "").trim();
  return criteria || cutText(brief, LONGEST_BRIEF) || "Requirement";
}

/** A disposal in one line, with the House's own figure once there is one. */
export function summarizeDisposal(
  disposal: Partial<DisposalMandate> & { house_figure_aed?: number | string | null },
): string {
  const { asset_class, beds, building, community, house_figure_aed, asking_price_aed, expectation_aed } = disposal;
  // The order is the precedence. A figure of 0 or one that can't be read is skipped, and without
  // any the price drops out of the line.
  const price = [house_figure_aed, asking_price_aed, expectation_aed].find((figure) => asNumber(figure));
  return (
    joined([asset_class, isGiven(beds) ? `${beds} BR` : "", building, community, formatAedFigure(price)]) ||
    "Asset Disposal Mandate"
  );
}
