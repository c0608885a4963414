/*
 * Puts together what the House can tell of one home: its worth, its rent, its surroundings, a
 * forecast and, for land, what may be built. The valuation and yield are worked out once and
 * shared, so that the summary, the figures and the forecast rest on the same evidence. The scope
 * decides how much can be said: without one there are no register sales and no counts for the
 * building, while places and distances are still given.
 */
import { formatAedAmount } from "../../src/listings/listingFormats";
import { recentSales, type Scope } from "../market/marketFigures";
import { forecastFor } from "../market/marketForecast";
import { areas, findArea } from "../places/areas";
import { metresBetween, shownPlace } from "../places/placeSearch";
import { type Place, places } from "../places/places";
import { isoNow } from "../store";
import { money, scopeOfHome, valuationOf, yieldOf } from "./homeEvidence";
import type { Listing } from "./openingListings";
import { drawingsOf } from "./photoDrawings";

/**
 * Goes by the name, whatever the kind, so a nursery filed under schools is counted with the
 * nurseries and not twice.
 */
const isNursery = ({ name }: Place) => /nursery|kindergarten/i.test(name);

/** What a home's surroundings are told by, and how far away it may lie in kilometres. */
const categories: Record<string, [most: number, belongs: (place: Place) => boolean]> = {
  schools: [4, (place) => place.kind === "schools" && !isNursery(place)],
  nurseries: [3, isNursery],
  parks: [3, ({ kind }) => kind === "parks"],
  healthcare: [3, ({ kind }) => kind === "healthcare"],
  transit: [3, ({ kind }) => kind === "transit"],
};

/**
 * Two decimals: 1,234 metres become 123 tens of metres, then 1.23 km.
 */
const kilometres = (metres: number) => Math.round(metres / 10) / 100;

/**
 * The places are sorted once, nearest first, and filtering keeps that order, so each category
 * lists its nearest place first.
 */
function locationOf(home: Listing) {
  const away = places
    .map((place) => ({ place, km: kilometres(metresBetween(home, place)) }))
    .toSorted((one, other) => one.km - other.km);
  const near = Object.entries(categories).map(([name, [most, belongs]]) => ({
    name,
    found: away.filter(({ place, km }) => km <= most && belongs(place)),
  }));
  // The home's own community is left out, as the distance to it would tell a reader little.
  const hubs = areas.filter(({ emirate, name }) => emirate === home.emirate && name !== home.community);
  // Pairs of name and list, spread into the answer below beside its other fields. A new category
  // must therefore not be called status, places or the like, or one would overwrite the other.
  const rows = near.map(({ name, found }) => [
    name,
    found.map(({ place, km }) => ({
      name: place.name,
      type: place.types[0]?.replaceAll("_", " "),
      straight_line_km: km,
      rating: place.rating,
      user_ratings_total: place.ratings,
    })),
  ]);
  return {
    status: "verified",
    categories: Object.fromEntries(
      near.map(({ name, found }) => [name, { status: found.length > 0 ? "verified" : "none_within_radius" }]),
    ),
    matched_name: `${home.building}, ${home.community}`,
    attribution: "The House’s own places",
    ...Object.fromEntries(rows),
    places: near.flatMap(({ found }) => found.map(({ place }) => shownPlace(place))),
    hub_distances_km: Object.fromEntries(
      hubs.slice(0, 4).map((hub) => [hub.name, Math.round(metresBetween(home, hub) / 100) / 10]),
    ),
  };
}

/** Plain arithmetic on the asking price, beside the forecast that rests on the register. */
const scenariosOf = (price: number) =>
  [3, 5, 7].map((rate) => {
    // Compounded yearly and rounded to the nearest thousand: 2,950,000 at 5% for 3 years is
    // 3,414,993.75, shown as 3,415,000.
    const after = (years: number) => Math.round((price * (1 + rate / 100) ** years) / 1000) * 1000;
    return {
      label: `${rate}% a year`,
      annual_rate_pct: rate,
      base_amount_aed: price,
      year_1_aed: after(1),
      year_3_aed: after(3),
      year_5_aed: after(5),
    };
  });

/** What may be built on a plot, and what that would sell for at the prices of its community. */
function landOf({ community, plot_size_sqft, far, gfa_sqft = 0, zoning, permitted_use, emirate }: Listing): object {
  // Homes are taken as what gets built, hence the residential prices. A buildable area of 21,310
  // sq ft at 1,850 a foot gives 39,423,500, rounded by money to 39,420,000. Outside Dubai, or
  // without a price per foot, no such figure is given.
  const area = findArea(community);
  const scope = { area, known: true, emirate: area?.emirate ?? "Dubai", usage: "Residential" } as const;
  const { avg_price_per_sqft: psf } = recentSales(scope).summary;
  return {
    status: "verified_parameters",
    plot_size_sqft,
    far,
    buildable_gfa_sqft: gfa_sqft,
    estimated_gdv_aed: emirate === "Dubai" && psf ? money(gfa_sqft * psf) : undefined,
    zoning,
    permitted_use,
  };
}

/** Where the home's price may go, beside what steady rates alone would make of it. */
function outlookOf(home: Listing, scope: Scope | undefined, rent: number | undefined, basis: string): object {
  // Without a scope the forecast is still asked for, but marked as not known. The scenarios need a
  // price to start from, so a home whose price is told on request has none.
  const { community, price } = home;
  const beds = home.beds ?? undefined;
  const forecast = forecastFor(scope ?? { known: false, emirate: "Dubai", usage: "" }, {
    area: community,
    beds,
    price: price ?? undefined,
    rent,
    basis: `the ${basis.toLowerCase()}`,
  });
  return { ...forecast, ...(price !== null && { base_basis_label: basis, scenarios: scenariosOf(price) }) };
}

/**
 * summaryOf falls back on this when it is called alone; intelligenceOf passes in what it already
 * has, which saves searching the register again.
 */
const evidenceOf = (home: Listing) => ({ valuation: valuationOf(home), rents: yieldOf(home) });

/** What a home's price rests on, in a few sentences. */
export function summaryOf(home: Listing, { valuation, rents } = evidenceOf(home), isSettled = false): string {
  const { price } = home;
  const worth =
    valuation.valuation_status === "model_estimate"
      ? `${valuation.qualifying_comps_count} sales of like homes speak for ${formatAedAmount(valuation.confidence_low_aed)} to ${formatAedAmount(valuation.confidence_high_aed)}.`
      : valuation.insufficient_evidence_reason;
  const asked = price === null ? "Its price is told on request." : `It is offered at ${formatAedAmount(price)}.`;
  const rent = rents.status === "insufficient_evidence" ? "" : formatAedAmount(rents.estimated_annual_rent_aed);
  // A settled home has no asking price to speak of, so the offer and the yield measured against it
  // are dropped and only the worth and the rent remain.
  if (isSettled) return [worth, rent && `A year’s rent would be ${rent}.`].filter(Boolean).join(" ");
  // "That" is the asking price in the first sentence. The two can't part, because yieldOf gives no
  // rent where the price is null.
  const income = rent && `A year’s rent of ${rent} would be ${rents.gross_yield_pct}% of that.`;
  return [asked, worth, income].filter(Boolean).join(" ");
}

/**
 * What the House knows of a home, from its own register, leases and places. What it doesn't know has no figure. One that
 * is settled is on offer no more, and its price is the agreed one.
 */
export function intelligenceOf(home: Listing, isSettled = false): object {
  const scope = scopeOfHome(home);
  const evidence = evidenceOf(home);
  const { building, asset_class, commercial_subtype, fitout_condition, tenure, title } = home;
  // Both counts below come from this one list, so the building's can't exceed the community's.
  const sales = scope ? recentSales(scope).sales : [];
  return {
    asset_mode: asset_class === "land" ? "land" : tenure === "offplan" ? "off_plan" : "ready",
    ai_intelligence_summary: summaryOf(home, evidence, isSettled),
    registry_source: scope ? "DLD / Ejari, demonstration figures" : "No register for this property",
    computed_at: isoNow(),
    valuation: evidence.valuation,
    yield_analysis: evidence.rents,
    location_intelligence: locationOf(home),
    forecast: outlookOf(
      home,
      scope,
      evidence.rents.estimated_annual_rent_aed,
      isSettled ? "Agreed price" : "Asking price",
    ),
    land_intelligence: asset_class === "land" ? landOf(home) : undefined,
    commercial_intelligence: commercial_subtype && { sub_type: commercial_subtype, fitout_condition },
    building_intelligence: scope && {
      building_name: building,
      community_tx_count: sales.length,
      building_tx_count: sales.filter(({ project }) => project === building).length,
    },
    media_summary: {
      attachments: drawingsOf(home)
        .filter(({ name }) => name === "plan")
        .map(() => ({ name: `Floor plan, ${title}`, role: "floor_plan", scope: "unit" })),
    },
  };
}
