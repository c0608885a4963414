import { asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { maybeText, record } from "../../session/requests/replyRecords";

/**
 * What the House knows of a home: sales evidence, rents, surroundings. The back end makes it; nothing here computes a
 * figure, and what its status doesn't vouch for isn't shown.
 */
export type InstitutionalIntel = ReplyRecord;

/** The first of these members that is a record: some sections have two names. */
export const intelSection = (intel: InstitutionalIntel | undefined, ...names: string[]): ReplyRecord =>
  asRecord(names.map((name) => intel?.[name]).find(isRecord));

const readValuation = record({
  evidence_status: maybeText,
  /** "model_estimate" once the House could value the home. */
  valuation_status: (value, { estimated_value_aed }) =>
    asText(value) || (asNumber(estimated_value_aed) === undefined ? "insufficient_evidence" : "model_estimate"),
  estimated_value_aed: asNumber,
  confidence_low_aed: asNumber,
  confidence_high_aed: asNumber,
  confidence_level: maybeText,
  positioning_label: maybeText,
  selected_tier: maybeText,
  ask_price_aed: asNumber,
  ask_psf_aed: asNumber,
  weighted_psf_aed: asNumber,
  median_raw_psf_aed: asNumber,
  qualifying_comps_count: asNumber,
  min_comps_required: asNumber,
  insufficient_evidence_reason: maybeText,
  valuation_basis: maybeText,
});

const readYield = record({
  status: (value, { gross_yield_pct }) =>
    asText(value) || (asNumber(gross_yield_pct) === undefined ? "insufficient_evidence" : "verified_rental_comps"),
  gross_yield_pct: asNumber,
  net_yield_pct: asNumber,
  estimated_annual_rent_aed: asNumber,
  net_annual_income_aed: asNumber,
  service_charge_psf_aed: asNumber,
  contracts_matched: asNumber,
  insufficient_evidence_reason: maybeText,
  basis_note: maybeText,
});

/** A section with its lists, which views read themselves: the sales, rents and places that it rests on. */
const readSection =
  <Known extends object>(read: (value: unknown) => Known, ...names: string[]) =>
  (intel: InstitutionalIntel | undefined): Known & { given: ReplyRecord } => {
    const given = intelSection(intel, ...names);
    return { ...read(given), given };
  };

export const valuationOf = readSection(readValuation, "valuation", "valuation_and_sales");
export const yieldOf = readSection(readYield, "yield_analysis", "rental_roi");
export const locationOf = readSection(record({ status: maybeText }), "location_intelligence", "nearby_intel");
