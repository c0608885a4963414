import { type Lease, type Sale, salesIn } from "../market/landRegister";
import { latestMonths, median, recentLeases, roomsText, type Scope, sum, within } from "../market/marketFigures";
import { findArea } from "../places/areas";
import type { Listing } from "./openingListings";

/** Fewer say nothing about what a home is worth, or brings in. */
const LEAST_EVIDENCE = 3;
const MOST_SHOWN = 8;
const A_YEAR = 365 * 24 * 3_600_000;
/** A square foot of a large home costs less than one of a small home. */
const SIZE_EXPONENT = 0.15;

const percent = (value: number) => Math.round(value * 10) / 10;
/** As exact as an estimate can be. */
export const money = (value: number) => Math.round(value / 10_000) * 10_000;

/** Which entries of the register are about homes like this one; undefined when it holds none of the kind. */
export function scopeOfHome({ community, beds, unit_type }: Listing): Scope | undefined {
  const area = findArea(community);
  const office = unit_type === "Office";
  // Abu Dhabi publishes a sample of its sales only.
  if (area?.emirate !== "Dubai" || (beds === null && !office)) return undefined;
  const usage = office ? "Commercial" : "Residential";
  return { area, known: true, emirate: area.emirate, beds: beds ?? undefined, usage };
}

/** How much larger the home of an entry is than this one, in per cent. */
const sizeDifference = (home: Listing, { size_sqft }: Sale | Lease) => (size_sqft / home.size_sqft - 1) * 100;
const isAlike = (home: Listing, tolerance: number) => (entry: Sale | Lease) =>
  Math.abs(sizeDifference(home, entry)) <= tolerance;

const isRecent = ({ date }: Sale) => Date.parse(date) > Date.now() - A_YEAR;

const saleRow = (home: Listing, sale: Sale) => ({
  transaction_number: sale.transaction_number,
  instance_date: sale.date,
  procedure_en: "Sale",
  is_offplan_en: sale.plan,
  area_sqft: sale.size_sqft,
  size_diff_pct: percent(sizeDifference(home, sale)),
  trans_value_aed: sale.value,
  raw_psf_aed: Math.round(sale.value / sale.size_sqft),
});

/** Sales of like homes in the building or, where they are too few, in the whole community; the likest first. */
function comparables(home: Listing, sales: readonly Sale[]): { tier: string; chosen: Sale[] } {
  const recent = sales
    .filter(isRecent)
    .toSorted((one, other) => Math.abs(sizeDifference(home, one)) - Math.abs(sizeDifference(home, other)));
  const inBuilding = recent.filter(({ project }) => project === home.building).filter(isAlike(home, 20));
  return inBuilding.length >= LEAST_EVIDENCE
    ? { tier: "same_building", chosen: inBuilding.slice(0, MOST_SHOWN) }
    : { tier: "same_community", chosen: recent.filter(isAlike(home, 25)).slice(0, MOST_SHOWN) };
}

function whyNot(home: Listing, sale: Sale): string[] {
  const reasons = [
    isRecent(sale) ? "" : "Registered more than 365 days ago",
    isAlike(home, 20)(sale) ? "" : "Size differs by more than 20%",
  ].filter(Boolean);
  return reasons.length > 0 ? reasons : ["Others are closer in size"];
}

/** Other sales in the building, and why this home isn't judged by them. */
const excluded = (home: Listing, sales: readonly Sale[], chosen: readonly Sale[]) =>
  sales
    .filter((sale) => sale.project === home.building && !chosen.includes(sale))
    .slice(0, MOST_SHOWN)
    .map((sale) => ({ ...saleRow(home, sale), exclusion_reasons: whyNot(home, sale) }));

/** What the sales say together: each counts the more, the closer its home comes in size. */
function weighed(home: Listing, chosen: readonly Sale[]) {
  const closeness = chosen.map((sale) => 1 - Math.abs(sizeDifference(home, sale)) / 50);
  const rows = chosen.map((sale, index) => {
    const row = saleRow(home, sale);
    const adjusted_psf_aed = Math.round(row.raw_psf_aed * (sale.size_sqft / home.size_sqft) ** SIZE_EXPONENT);
    const weight = (closeness[index] ?? 0) / sum(closeness);
    return { ...row, adjusted_psf_aed, alpha_size: SIZE_EXPONENT, weight_pct: percent(weight * 100), weight };
  });
  const psf = rows.map((row) => row.adjusted_psf_aed);
  return {
    rows: rows.map(({ weight: _weight, ...row }) => row),
    psf: sum(rows.map((row) => row.adjusted_psf_aed * row.weight)),
    lowest: Math.min(...psf),
    highest: Math.max(...psf),
  };
}

/** What registered sales say about a home's worth. Too few say nothing, and then no figure is given. */
export function valuationOf(home: Listing) {
  const scope = scopeOfHome(home);
  const sales = scope ? salesIn(latestMonths(24)).filter(within(scope)) : [];
  const { tier, chosen } = comparables(home, sales);
  const { rows, psf, lowest, highest } = weighed(home, chosen);
  const { price, size_sqft } = home;
  const found = {
    evidence_status: sales.length > 0 ? "verified_dld_records" : "no_dld_records",
    ask_price_aed: price,
    ask_psf_aed: price && Math.round(price / size_sqft),
    qualifying_comps: rows,
    qualifying_comps_count: rows.length,
    min_comps_required: LEAST_EVIDENCE,
    excluded_or_historical_records: excluded(home, sales, chosen),
  };
  if (rows.length < LEAST_EVIDENCE) {
    const reason = scope
      ? "Too few like homes changed hands nearby in the last 365 days."
      : "The House’s register holds no sales of such property here.";
    return { ...found, valuation_status: "insufficient_evidence" as const, insufficient_evidence_reason: reason };
  }
  const [low, high] = [money(lowest * size_sqft), money(highest * size_sqft)];
  return {
    ...found,
    valuation_status: "model_estimate" as const,
    estimated_value_aed: money(psf * size_sqft),
    confidence_low_aed: low,
    confidence_high_aed: high,
    confidence_level: tier === "same_community" ? "low" : rows.length < 6 ? "medium" : "high",
    positioning_label:
      price === null ? undefined : price > high ? "ABOVE BAND" : price < low ? "BELOW BAND" : "WITHIN BAND",
    selected_tier: tier,
    weighted_psf_aed: Math.round(psf),
    median_raw_psf_aed: median(rows.map((row) => row.raw_psf_aed)),
  };
}

/** What a home brings in a year: as leases of like homes say, else as its seller does. */
export function yieldOf(home: Listing) {
  const { price, size_sqft, service_charge_psf = 0, disclosed_annual_rent } = home;
  const scope = scopeOfHome(home);
  const leases = scope ? recentLeases(scope).filter(isAlike(home, 20)) : [];
  const isVerified = leases.length >= LEAST_EVIDENCE;
  const rent = isVerified ? median(leases.map(({ annual_rent }) => annual_rent)) : disclosed_annual_rent;
  if (price === null || !rent) {
    const insufficient_evidence_reason =
      price === null
        ? "The price is told on request, so there is nothing to set rents against."
        : "Too few leases of like homes were registered in the last twelve months.";
    return { status: "insufficient_evidence" as const, contracts_matched: leases.length, insufficient_evidence_reason };
  }
  const net = rent - service_charge_psf * size_sqft;
  const share = (amount: number) => percent((amount / price) * 100);
  return {
    status: isVerified ? ("verified_rental_comps" as const) : ("seller_disclosed_tenancy" as const),
    gross_yield_pct: share(rent),
    net_yield_pct: share(net),
    estimated_annual_rent_aed: rent,
    net_annual_income_aed: net,
    service_charge_psf_aed: service_charge_psf,
    contracts_matched: leases.length,
    ejari_comparables: leases.slice(0, MOST_SHOWN).map((lease) => ({
      period: lease.date.slice(0, 7),
      description: `${roomsText(lease.beds)}, ${lease.project}, ${lease.size_sqft.toLocaleString("en-US")} sq ft`,
      annual_rent_aed: lease.annual_rent,
      yield_pct: share(lease.annual_rent),
    })),
  };
}
