/*
 * Turns the raw intelligence of a home into display texts: rows of cells for the evidence tables,
 * and bundles that say whether a valuation or yield may be shown. Raw sections go through
 * evidenceList or evidenceRecords first, then through a cell function that answers strings only,
 * with "—" or a set phrase for most missing values. Headings and cells are paired by position, so
 * the two must change together. Nothing here keeps state.
 */
import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstGiven,
  isRecord,
  parsedJson,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { groupedFigure } from "../../ui/formats/moneyText";
import { formatAedAmount } from "../listingFormats";
import { displayListingValue } from "./displayListingValue";
import type { InstitutionalIntel } from "./institutionalIntel";
import { valuationOf, yieldOf } from "./institutionalIntel";

/** A list of the intelligence, which some records carry as its JSON text. */
export function evidenceList(section: ReplyRecord, ...names: string[]): unknown[] {
  // The first name that is given wins, even with an empty list: with qualifying_comps as [] and
  // previous_sales filled, the answer is empty. Null and undefined pass on to the next name.
  const given = names.map((name) => section[name]).find((value) => value !== undefined && value !== null);
  // Null rows are dropped here, so callers can count and map the rest without checks of their own.
  return asList(typeof given === "string" ? parsedJson(given) : given).filter(
    (row) => row !== null && row !== undefined,
  );
}
/**
 * Rows that aren't records are dropped as well, since the cell functions read members of each row.
 */
export const evidenceRecords = (section: ReplyRecord, ...names: string[]) =>
  evidenceList(section, ...names).filter(isRecord);

/** The papers that come with a home's dossier. */
export const dossierPapers = (intel: InstitutionalIntel | undefined) =>
  evidenceRecords(asRecord(intel?.media_summary), "attachments").map((paper) => ({
    name: displayListingValue(paper.name || paper.title || paper.id),
    role: asText(paper.role),
    scope: asText(paper.scope),
  }));

/** A figure with its thousands apart, rounded half away from zero. */
export const grouped = (value: number) => groupedFigure(value, 3);

/** Whether the House vouches for a value of this home, and what stands in its place when it doesn't. */
export function valuationShown(intel: InstitutionalIntel) {
  const valuation = valuationOf(intel);
  // The lists are read from the raw section under given, because valuationOf types only the single
  // figures.
  const comparables = evidenceRecords(valuation.given, "qualifying_comps", "previous_sales");
  // A count that the back end sends goes before the length of the list, so the two can differ.
  // Because of ??, a count of 0 stays 0.
  const count = valuation.qualifying_comps_count ?? comparables.length;
  const least = valuation.min_comps_required ?? 3;
  // An estimate passes only with the status "model_estimate". One that comes beside
  // "insufficient_evidence" becomes null, and the views take null as withheld. A section with a
  // figure but no status was already given "model_estimate" by valuationOf.
  const value =
    valuation.valuation_status === "model_estimate" && valuation.estimated_value_aed !== undefined
      ? valuation.estimated_value_aed
      : null;
  const level = (valuation.confidence_level ?? "medium").toUpperCase();
  // The band needs both ends and a value that is shown; otherwise a withheld valuation would still
  // give away its range.
  const { confidence_low_aed: low, confidence_high_aed: high } = valuation;
  return {
    ...valuation,
    comparables,
    count,
    least,
    value,
    level,
    withheld: `Insufficient Qualifying Comps (${count} of ${least} Required)`,
    why: valuation.insufficient_evidence_reason ?? valuation.valuation_basis,
    band:
      value !== null && low !== undefined && high !== undefined
        ? `${formatAedAmount(low)} – ${formatAedAmount(high)}`
        : null,
  };
}
export type ValuationShown = ReturnType<typeof valuationShown>;

/**
 * A yield with any other status stays hidden, even when its figure is there.
 */
const VOUCHED_RENTS = ["verified_rental_comps", "seller_disclosed_tenancy"];

/** The same of its rent. */
export function yieldShown(intel: InstitutionalIntel) {
  const rent = yieldOf(intel);
  // Both conditions count: the status must be in the list and the figure must exist. YieldTab
  // prints the percentage without a check of its own and relies on this.
  const isShown = VOUCHED_RENTS.includes(rent.status) && rent.gross_yield_pct !== undefined;
  return { ...rent, isShown, why: rent.insufficient_evidence_reason ?? rent.basis_note };
}
export type YieldShown = ReturnType<typeof yieldShown>;

const rate = (value: unknown) => {
  // A rate of 0 is written as "—", like a missing one: no square foot is sold for nothing.
  const number = asNumber(value);
  return number ? `AED ${grouped(number)}` : "—";
};
const area = (value: unknown) => {
  const number = asNumber(value);
  return number ? `${grouped(number)} sqft` : "—";
};
const difference = (value: unknown) => {
  // Here 0 is a real answer, so only undefined gives "—". 5 becomes "+5%", 0 becomes "0%" and -3
  // becomes "-3%".
  const number = asNumber(value);
  return number === undefined ? "—" : `${number > 0 ? "+" : ""}${number}%`;
};

function adjustedRate({ adjusted_psf_aed, alpha_size }: ReplyRecord): string {
  // Alpha is added only behind a rate that exists: 950 with 0.5 gives "AED 950 (α=0.5)", while
  // alpha alone gives "—".
  const alpha = asNumber(alpha_size);
  return asNumber(adjusted_psf_aed) ? rate(adjusted_psf_aed) + (alpha === undefined ? "" : ` (α=${alpha})`) : "—";
}

function weight({ weight_pct, norm_weight }: ReplyRecord): string {
  // weight_pct is already a percentage and is printed as it comes. norm_weight is a share of one
  // and is multiplied first: 0.256 becomes "25.6%".
  const percent = asNumber(weight_pct);
  if (percent !== undefined) return `${percent}%`;
  const share = asNumber(norm_weight);
  return share === undefined ? "—" : `${(share * 100).toFixed(1)}%`;
}

/**
 * Nine headings for the nine cells of comparableCells, in the same order.
 */
export const COMPARABLE_HEADINGS = [
  "Transaction #",
  "Date",
  "Procedure",
  "Sqft",
  "Size Diff %",
  "Price",
  "Raw PSF",
  "Adj PSF",
  "Weight %",
];

/** A registered sale that a valuation rests on. */
export const comparableCells = (row: ReplyRecord): string[] => [
  displayListingValue(row.transaction_number),
  displayListingValue(firstGiven(row, "instance_date", "date")),
  `${asText(row.procedure_en) || "Sale"} (${asText(row.is_offplan_en) || "Ready"})`,
  area(firstGiven(row, "area_sqft", "size_sqft")),
  difference(row.size_diff_pct),
  formatAedAmount(firstGiven(row, "trans_value_aed", "price_aed")),
  rate(firstGiven(row, "raw_psf_aed", "price_psf_aed")),
  adjustedRate(row),
  weight(row),
];

/**
 * Eight headings for excludedCells. Reasons take the place of the adjusted rate and the weight,
 * which these rows don't show.
 */
export const EXCLUDED_HEADINGS = [
  "Transaction #",
  "Date",
  "Procedure / Stage",
  "Sqft",
  "Size Diff %",
  "Price",
  "Raw PSF",
  "Exclusion Reasons",
];

/** A registration of the same building that a valuation leaves out, and why. */
export const excludedCells = (row: ReplyRecord): string[] => [
  displayListingValue(row.transaction_number),
  displayListingValue(row.instance_date),
  `${displayListingValue(row.procedure_en)} (${displayListingValue(row.is_offplan_en)})`,
  area(row.area_sqft),
  difference(row.size_diff_pct),
  formatAedAmount(row.trans_value_aed),
  rate(row.raw_psf_aed),
  evidenceList(row, "exclusion_reasons")
    .map((reason) => displayListingValue(reason, ""))
    .filter(Boolean)
    .join(", ") || "excluded",
];

export const LEASE_HEADINGS = ["Period", "Comparable Description", "Annual Rent", "Implied Gross Yield"];

export const leaseCells = (row: ReplyRecord): string[] => [
  displayListingValue(firstGiven(row, "period", "date")),
  displayListingValue(row.description),
  formatAedAmount(row.annual_rent_aed),
  asNumber(row.yield_pct) === undefined ? "—" : `${asNumber(row.yield_pct)}%`,
];

export const SCENARIO_HEADINGS = ["Illustrative Scenario", "Rate (p.a.)", "Base Amount", "Year 1", "Year 3", "Year 5"];

export const scenarioCells = (row: ReplyRecord): string[] => [
  displayListingValue(firstGiven(row, "scenario", "label")),
  `${displayListingValue(firstGiven(row, "annual_rate_pct", "cagr_pct"))}% p.a.`,
  formatAedAmount(row.base_amount_aed),
  formatAedAmount(row.year_1_aed),
  formatAedAmount(row.year_3_aed),
  formatAedAmount(row.year_5_aed),
];

/**
 * One block of the nearby tab. The distance stands in the title and again in radius, so change
 * both together.
 */
interface PlaceGroup {
  /**
   * Finds the group's own status under location.categories, and serves as the React key of its
   * block.
   */
  key: string;
  title: string;
  /** Where its places stand, by two names. */
  names: readonly string[];
  /**
   * In kilometres. It is only written into the note; no place is filtered by it.
   */
  radius: number;
}

export const PLACE_GROUPS: readonly PlaceGroup[] = [
  { key: "schools", title: "K–12 SCHOOLS (4.0 KM)", names: ["schools"], radius: 4 },
  { key: "nurseries", title: "NURSERIES & PRESCHOOLS (3.0 KM)", names: ["nurseries"], radius: 3 },
  { key: "parks", title: "PARKS & WATERFRONT (3.0 KM)", names: ["parks"], radius: 3 },
  {
    key: "healthcare",
    title: "HEALTHCARE & HOSPITALS (3.0 KM)",
    names: ["healthcare", "hospitals_and_clinics"],
    radius: 3,
  },
  { key: "transit", title: "METRO & TRAM TRANSIT (3.0 KM)", names: ["transit", "metro_and_transit"], radius: 3 },
];

/** Why a group's places aren't listed; "" when they are. */
export function placesNote(location: ReplyRecord, { key, radius }: PlaceGroup, count: number): string {
  // The group's own status goes before that of the whole location, and the count decides only when
  // both are empty.
  const own = asText(asRecord(asRecord(location.categories)[key]).status);
  const status = own || asText(location.status) || (count > 0 ? "verified" : "unavailable");
  // This status wins over the places themselves: a group marked "unavailable" isn't listed even
  // when rows came with it.
  if (status === "unavailable") return "Unavailable / Pending Index";
  // A group without places gets the note whatever its status says: with a radius of 4 it reads "0
  // within 4.0 km (straight-line)".
  return status === "none_within_radius" || count === 0 ? `0 within ${radius.toFixed(1)} km (straight-line)` : "";
}

function ratingText({ rating, user_ratings_total }: ReplyRecord): string {
  // A numeric rating without a number of votes shows 0 votes, as in "4.5★ (0)". A rating sent as
  // text is shown as it is.
  if (typeof rating === "number") return `${rating}★ (${asNumber(user_ratings_total) ?? 0})`;
  return asText(rating) || "Rating N/A";
}

/** A place nearby: its name, what it is, and how far and how well liked. Some are only a name. */
export function placeWords(given: unknown): { name: string; kind: string; about: string } {
  // A bare name is wrapped into a record, so both shapes take the same path below.
  const place = isRecord(given) ? given : { name: given };
  const km = asNumber(place.straight_line_km);
  // A measured distance is cut to two decimals, 1.234 to "1.23 km straight-line". Without one, the
  // distance that the record words itself is used.
  const distance = km === undefined ? displayListingValue(place.distance) : `${km.toFixed(2)} km straight-line`;
  return {
    name: displayListingValue(place.name),
    kind: displayListingValue(place.type, ""),
    about: `${distance} · ${ratingText(place)}`,
  };
}
