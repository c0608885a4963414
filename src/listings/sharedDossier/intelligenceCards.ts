/*
 * Turns the raw intelligence record of a property into cards of ready-made text for display. Each
 * card builder takes its section out of the record, reads numbers and words from it, and returns
 * null when the section has too little to show. The valuation card is the exception: it is built
 * every time and says in words when evidence is lacking. The two exported lists run the builders
 * in a fixed order and drop cards that are null or have no figures left. Progress of the building
 * site is returned apart, as plain values instead of a card.
 */
import { asNumber, asRecord, asText, firstGiven, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import type { AreaUnit } from "../../ui/formats/areaPrices";
import { SQFT_PER_SQM } from "../../ui/formats/areaUnits";
import { groupedFigure } from "../../ui/formats/moneyText";
import { formatAedPrice } from "../../ui/formats/propertyText";
import { displayListingValue } from "../intel/displayListingValue";
import { type InstitutionalIntel, intelSection } from "../intel/institutionalIntel";

/** One card of a property's evidence: figures, each with what it rests on. */
export interface EvidenceCard {
  heading: string;
  /**
   * The flag is kept beside the words, so the state need not be read back out of the label.
   */
  badge?: { label: string; isVerified: boolean };
  /**
   * An empty sub stands for no second line, as when the valuation has no rate per area.
   */
  figures: { label: string; value: string; sub?: string }[];
  /**
   * Empty rather than missing on a land card without a feasibility note.
   */
  note?: string;
}

/**
 * True as soon as one of the names holds something. The builders use it to decide whether a
 * section is worth a card at all.
 */
const hasAny = (section: ReplyRecord, ...names: string[]) => names.some((name) => isGiven(section[name]));
/** The first of these members that says something, in words; else the House's fixed text. */
const wordsOf = (section: ReplyRecord, names: readonly string[], otherwise: string) =>
  displayListingValue(firstGiven(section, ...names), otherwise);
/**
 * Makes a stored code readable: "verified_entitlement" becomes "VERIFIED ENTITLEMENT".
 */
const spokenCapitals = (words: string) => words.replaceAll("_", " ").toUpperCase();

/**
 * The rate arrives per square foot. For square metres it is multiplied by the square feet in one
 * square metre and rounded to whole dirhams; a missing rate gives an empty text, so no label
 * stands without its figure.
 */
function rateText(psf: number | undefined, unit: AreaUnit): string {
  if (psf === undefined) return "";
  return unit === "sqm"
    ? `Comp PSM: AED ${groupedFigure(Math.round(psf * SQFT_PER_SQM))}/m²`
    : `Comp PSF: AED ${groupedFigure(psf, 3)}/sqft`;
}

/** What a home is worth and earns. Without evidence it says so and names no figure. */
function valuationCard(intel: InstitutionalIntel, unit: AreaUnit): EvidenceCard {
  const valuation = intelSection(intel, "valuation_and_sales", "valuation");
  const rent = intelSection(intel, "rental_roi", "yield_analysis");
  const forecast = asRecord(intel.forecast);
  // Both are needed: the exact status and an estimate that is a number other than 0. An estimate
  // of 0 counts as none, and the card then shows the count of comparables instead.
  const isValued = valuation.valuation_status === "model_estimate" && asNumber(valuation.estimated_value_aed);
  // Found against required. A missing count reads as 0 and a missing minimum as 3, so an empty
  // section gives "0/3", and 2 found of 5 needed gives "2/5".
  const comps = `${asNumber(valuation.qualifying_comps_count) ?? 0}/${asNumber(valuation.min_comps_required) ?? 3}`;
  // Compared with undefined below, so a yield of 0 still counts as known, provided the status is
  // "verified_rental_comps". With 6.5 and no net yield the text is "6.5% Gross"; a net of 5 adds "
  // · 5% Net".
  const gross = asNumber(rent.gross_yield_pct);
  const net = asNumber(rent.net_yield_pct);
  // Tested for truth, unlike the yields: a rent of 0 gives way to the stated reason for missing
  // evidence, or to the fixed text when there is no reason.
  const yearly = asNumber(rent.estimated_annual_rent_aed);
  return {
    heading: "VALUATION & CASH FLOW PERFORMANCE",
    figures: [
      {
        label: "COMPARABLE VALUATION",
        value: isValued ? formatAedPrice(valuation.estimated_value_aed) : `Insufficient Comps (${comps})`,
        sub: rateText(asNumber(valuation.weighted_psf_aed), unit),
      },
      {
        label: "VERIFIED RENTAL YIELD",
        value:
          rent.status === "verified_rental_comps" && gross !== undefined
            ? `${gross}% Gross${net === undefined ? "" : ` · ${net}% Net`}`
            : "Insufficient Rental Evidence",
        sub: yearly
          ? `Est. Rent: ${formatAedPrice(yearly)}/yr`
          : asText(rent.insufficient_evidence_reason) || "Awaiting verified Ejari comps",
      },
      {
        label: "CAPITAL SENSITIVITY",
        value: "3% / 5% / 7% p.a. Scenarios",
        sub: wordsOf(forecast, ["base_basis_label", "headline"], "Illustrative sensitivity scenarios (not a forecast)"),
      },
    ],
  };
}

function commercialCard(intel: InstitutionalIntel): EvidenceCard | null {
  const shop = asRecord(intel.commercial_intelligence);
  // A status or sub-type alone is enough to open the card, though neither is shown on it; the
  // figures then use their fixed texts.
  const isKnown = hasAny(
    shop,
    ...["status", "sub_type", "licensing_regime", "occupancy_rate", "licensing_context", "fitout_type"],
  );
  if (!isKnown) return null;
  const renewals = asNumber(shop.renewal_share_pct);
  return {
    heading: "COMMERCIAL ASSET INTELLIGENCE",
    figures: [
      {
        label: "LICENSING JURISDICTION",
        value: wordsOf(shop, ["licensing_regime", "licensing_context"], "Mainland DED / Freezone Dual"),
      },
      {
        label: "FIT-OUT SPECIFICATION",
        value: wordsOf(shop, ["fitout_condition", "fitout_type"], "Fitted Commercial Grade A"),
      },
      {
        label: "RENEWAL STABILITY",
        value: renewals === undefined ? "High Corporate Retention" : `${renewals}% Renewal Retention`,
      },
    ],
  };
}

/**
 * Needs a status other than "not_applicable"; without one there is no card. The badge counts as
 * verified only when the entitlement status or tier is exactly "verified_entitlement", whatever
 * its label says.
 */
function landCard(intel: InstitutionalIntel): EvidenceCard | null {
  const land = intelSection(intel, "land_intelligence", "land_assessment");
  if (!land.status || land.status === "not_applicable") return null;
  const gfa = asNumber(land.buildable_gfa_sqft);
  return {
    heading: "LAND & PLANNING ENTITLEMENT INTELLIGENCE",
    badge: {
      label: spokenCapitals(
        wordsOf(land, ["entitlement_badge_label", "entitlement_status", "entitlement_tier"], "unverified"),
      ),
      isVerified: [land.entitlement_status, land.entitlement_tier].includes("verified_entitlement"),
    },
    figures: [
      { label: "PERMITTED USE / ZONING", value: wordsOf(land, ["permitted_use", "zoning"], "Unverified") },
      { label: "VERIFIED FAR", value: wordsOf(land, ["far"], "Pending Official DCR") },
      {
        label: "BUILDABLE GFA",
        value: gfa === undefined ? "Pending Affection Plan" : `${groupedFigure(gfa, 3)} sq.ft`,
      },
    ],
    note: wordsOf(land, ["feasibility_note"], ""),
  };
}

function buildingCard(intel: InstitutionalIntel): EvidenceCard | null {
  const building = asRecord(intel.building_intelligence);
  const { components } = asRecord(intel.mixed_use_intelligence);
  // A list is put into words part by part, and parts without words are dropped before joining, so
  // that no stray " + " appears. Anything that is not a list is put into words as a whole.
  const parts = Array.isArray(components)
    ? components
        .map((part) => displayListingValue(part, ""))
        .filter(Boolean)
        .join(" + ")
    : displayListingValue(components, "");
  // Either a building name or one named component is enough. The name itself is not shown.
  if (!building.building_name && !parts) return null;
  const nearby = asNumber(building.community_tx_count);
  // Shown only when the community count is known, which is checked below; otherwise this text
  // would begin with "undefined". A community count of 42 without a building count reads "42
  // Community · 0 Building".
  const sales = `${nearby} Community · ${asNumber(building.building_tx_count) ?? 0} Building`;
  return {
    heading: parts ? "MIXED-USE & BUILDING BENCHMARK" : "BUILDING & COMMUNITY LIQUIDITY",
    figures: [
      { label: "LIQUIDITY TIER", value: spokenCapitals(wordsOf(building, ["liquidity_tier"], "")) },
      { label: "QUALIFYING DLD COMPS", value: nearby === undefined ? "" : sales },
      { label: "ASSET COMPONENTS", value: parts },
    ].filter(({ value }) => value),
  };
}

function investmentCard(intel: InstitutionalIntel): EvidenceCard | null {
  const investment = asRecord(intel.investment_intelligence);
  if (!hasAny(investment, "pricing_position", "yield_scenarios", "liquidity_indicator")) return null;
  const yields = asRecord(investment.yield_scenarios);
  // The order must match the label "BEAR / BASE / BULL". A missing scenario reads "—%", and the
  // whole line is left out below when the base yield is missing.
  const scenarios = ["bear_gross_pct", "base_gross_pct", "bull_gross_pct"].map(
    (name) => `${wordsOf(yields, [name], "—")}%`,
  );
  // A rise gets a plus sign, a fall brings its own minus, and 0 has neither: "+12% vs Passing
  // Rent", "-4% vs Passing Rent", "0% vs Passing Rent".
  const reversion = asNumber(investment.rent_reversion_pct);
  return {
    heading: "INSTITUTIONAL INVESTMENT UNDERWRITING",
    figures: [
      {
        label: "PRICING POSITION",
        value: spokenCapitals(wordsOf(investment, ["pricing_position"], "unverified")),
      },
      {
        label: "YIELD SCENARIOS (BEAR / BASE / BULL)",
        value: isGiven(yields.base_gross_pct) ? scenarios.join(" / ") : "",
      },
      {
        label: "RENT REVERSION POTENTIAL",
        value: reversion === undefined ? "" : `${reversion > 0 ? "+" : ""}${reversion}% vs Passing Rent`,
      },
    ].filter(({ value }) => value),
  };
}

/** A heading with nothing under it says nothing. */
const present = (card: EvidenceCard | null): card is EvidenceCard => Boolean(card?.figures.length);

/** The cards of figures, apart from those about the building's progress: they stand between these two groups. */
export const assetCards = (intel: InstitutionalIntel, unit: AreaUnit): EvidenceCard[] =>
  [valuationCard(intel, unit), commercialCard(intel), landCard(intel)].filter(present);
/**
 * The building card can lose all its figures when only a name is known, and is then dropped here.
 * The list may be empty.
 */
export const marketCards = (intel: InstitutionalIntel): EvidenceCard[] =>
  [buildingCard(intel), investmentCard(intel)].filter(present);

/** How far a building is, and who holds its buyers' money; null when nothing is known of it. */
export function constructionOf(intel: InstitutionalIntel) {
  const site = intelSection(intel, "construction_intelligence", "offplan_intelligence");
  if (!hasAny(site, "status", "percent_completed", "escrow_agent_name", "escrow_bank")) return null;
  // An unknown risk stays empty and so does not count as low. The test ignores case and looks only
  // at the beginning: "Low" and "low_risk" would both pass.
  const risk = wordsOf(site, ["delivery_risk_level", "delivery_risk"], "");
  return {
    percent: asNumber(site.percent_completed) ?? 0,
    handover: wordsOf(site, ["anticipated_completion", "inspection_date"], "Current Quarter"),
    escrow: wordsOf(site, ["escrow_agent_name", "escrow_bank"], ""),
    risk: spokenCapitals(risk),
    isLowRisk: risk.toLowerCase().startsWith("low"),
  };
}
