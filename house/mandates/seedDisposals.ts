/*
 * Fills the store with the property sales of one sample client: an office, a plot, and a set of
 * others in different states. Every sale goes through recordSale, which reads its terms, lays the
 * House's additions over them and dates its history back from now. seedOtherSales then makes a
 * second pass over some of them, for what can only be added once a sale has its id. Each seeding
 * function does nothing when the client's seat isn't found.
 */
import { findSeatByCode, type Seat } from "../accounts";
import { requestSignature } from "../signatures/signatureRequests";
import { isoIn, type Store } from "../store";
import { type Disposal, disposals, listingRefOf, readDisposalTerms, recordDisposal } from "./disposals";
import { mandatePaper } from "./mandatePaper";
import type { MandateEvent } from "./mandates";

/**
 * A sale as it is written down here. It holds an age and not a date, so its history keeps the same
 * distance from the day of seeding.
 */
interface Draft {
  status: Disposal["status"];
  /**
   * Age of the sale when seeded. The last event falls halfway between then and now: 9 gives a sale
   * lodged nine days ago and verified four and a half days ago.
   */
  daysAgo: number;
  /**
   * Typed loosely, because readDisposalTerms turns it into the members of a disposal. Members that
   * belong to the House go in "more", which skips that reading.
   */
  terms: object;
  /** What the House has added since. */
  more?: Partial<Disposal>;
  /** What happened last, and who did it. */
  last?: Omit<MandateEvent, "ts">;
}

/**
 * The offset is in minutes and negative for the past: 9 days become -12,960. It has to stand above
 * otherSales, which calls it while the module loads.
 */
const daysBefore = (days: number) => isoIn(-days * 24 * 60);

function recordSale(store: Store, seat: Seat, { status, daysAgo, terms, more, last }: Draft) {
  const created_at = daysBefore(daysAgo);
  // Oldest first. A draft without a last event, such as the submitted one, keeps only the lodging,
  // which shares its time with created_at.
  const events: MandateEvent[] = [
    { action: "lodged", actor: "client", ts: created_at },
    ...(last ? [{ ...last, ts: daysBefore(daysAgo / 2) }] : []),
  ];
  // The order matters: the House's additions win over the client's terms, and status, events and
  // created_at win over both.
  const given = { ...readDisposalTerms(terms), ...more, status, events, created_at };
  return recordDisposal(store, seat, { ...given, dedup_key: "", doc_node_ids: [] });
}

/** The first client sells an office; the House has checked its title. */
export function seedDisposals(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  recordSale(store, layla, {
    status: "verified",
    daysAgo: 9,
    terms: {
      asset_class: "commercial",
      community: "Business Bay",
      building: "Ironwood Court",
      unit_no: "1108",
      size_sqft: 1460,
      ownership_details: "Held by the family office, free of any mortgage",
      title_deed_ref: "22-0417/2021",
      asking_price_aed: 3_100_000,
      expectation_aed: 2_950_000,
      disposal_timeline: "By the summer",
      marketing_preferences: "Off-Market Private Placement",
      notes: "Vacant on transfer; viewings after five.",
    },
    last: { action: "verified", actor: "desk", note: "Your title is verified" },
  });
}

/** She sells a plot, too: the House has valued it, and worked out what building on it would bring. */
export function seedPlotSale(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  // The plot's figures depend on each other: 6,800 of size_sqft times a far of 1.2 is the 8,160 of
  // gfa_sqft, so a change to one needs a change to the others. No asking price is given, so
  // askingPriceOf takes the House's 9,400,000 and not the client's expectation.
  recordSale(store, layla, {
    status: "figure_issued",
    daysAgo: 21,
    terms: {
      asset_class: "land",
      community: "Emirates Hills",
      building: "Montgomery Rise",
      unit_no: "41",
      plot_no: "41",
      size_sqft: 6800,
      gfa_sqft: 8160,
      far: 1.2,
      zoning: "residential",
      height_allowance: "G+2",
      title_deed_ref: "31-0162/2023",
      expectation_aed: 9_800_000,
    },
    more: { house_figure_aed: 9_400_000, figure_basis: "What could be built on it" },
    last: { action: "figure_issued", actor: "desk", note: "The House has valued your property" },
  });
}

/** Her other sales, each in another state. */
const otherSales: readonly Draft[] = [
  {
    status: "listed",
    daysAgo: 210,
    terms: {
      community: "Al Reem Island",
      building: "Sky Quarter",
      unit_no: "1502",
      beds: 1,
      size_sqft: 980,
      title_deed_ref: "AD-50917/2018",
      expectation_aed: 1_250_000,
    },
    more: { house_figure_aed: 1_240_000, figure_basis: "Four sales in the building", sold_at: daysBefore(96) },
    last: { action: "sold", actor: "desk", note: "Your property is sold" },
  },
  {
    status: "declined",
    daysAgo: 160,
    terms: {
      community: "Dubai Marina",
      building: "Saffron Quay",
      unit_no: "310",
      beds: 1,
      size_sqft: 790,
      title_deed_ref: "14-0982/2016",
      ownership_details: "Half of it is a cousin’s, who has yet to agree",
    },
    last: { action: "declined", actor: "desk", note: "The House can't take on this sale" },
  },
  {
    status: "withdrawn",
    daysAgo: 120,
    terms: {
      community: "Palm Jumeirah",
      building: "Coral Terraces",
      unit_no: "703",
      beds: 3,
      size_sqft: 2480,
      title_deed_ref: "19-3380/2022",
      expectation_aed: 9_600_000,
    },
    last: { action: "withdrawn", actor: "client" },
  },
  {
    status: "delisted",
    daysAgo: 95,
    terms: {
      asset_class: "villa",
      community: "Emirates Hills",
      building: "Lakeside Sector",
      unit_no: "7",
      beds: 4,
      size_sqft: 4100,
      tenancy: "Lived in by its owner",
      title_deed_ref: "31-0044/2019",
      asking_price_aed: 17_500_000,
      notes: "Not before the family has moved.",
    },
    more: { house_figure_aed: 16_600_000, figure_basis: "Three villas on the lake", mandate_signed_at: daysBefore(60) },
    last: { action: "delisted", actor: "desk", note: "Your property is off the market" },
  },
  {
    status: "listed",
    daysAgo: 40,
    terms: {
      asset_class: "villa",
      community: "Palm Jumeirah",
      building: "Frond House",
      unit_no: "12",
      beds: 4,
      size_sqft: 5600,
      tenancy: "Let until the summer",
      title_deed_ref: "19-2716/2020",
      asking_price_aed: 22_500_000,
      expectation_aed: 22_000_000,
    },
    more: { house_figure_aed: 21_300_000, figure_basis: "Two sales on the frond", mandate_signed_at: daysBefore(25) },
    last: { action: "listed", actor: "desk", note: "Your property is on the market" },
  },
  {
    status: "mandate_sent",
    daysAgo: 14,
    terms: {
      community: "Dubai Hills Estate",
      building: "Acacia Rise",
      unit_no: "907",
      beds: 1,
      size_sqft: 690,
      title_deed_ref: "OQ-7718/2025",
      expectation_aed: 1_700_000,
      notes: "Sold with its payment plan, before the handover.",
    },
    more: { house_figure_aed: 1_640_000, figure_basis: "Nine resales before handover" },
    last: { action: "mandate_sent", actor: "desk", note: "Your mandate is ready to be signed" },
  },
  {
    status: "submitted",
    daysAgo: 2,
    terms: {
      community: "Jumeirah Village Circle",
      building: "Circle Nine",
      unit_no: "412",
      beds: 2,
      size_sqft: 1180,
      expectation_aed: 1_600_000,
    },
  },
];

/** What else she sells, or meant to: with those above, one in every state. */
export function seedOtherSales(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  for (const draft of otherSales) {
    const sale = recordSale(store, layla, draft);
    const { id, status, mandate_signed_at } = sale;
    // Follows the signed date and not the status. The two villas get a reference, the delisted one
    // included, while the sold flat is "listed" without a signed date and gets none.
    if (mandate_signed_at) disposals.change(store, id, { listing_ref: listingRefOf(sale) });
    if (status !== "mandate_sent") continue;
    // The paper names the sale's id, so the sale must be recorded first. It has no asking price,
    // so the price clause states the House's figure of AED 1,640,000.
    const mandate = requestSignature(store, layla.account_id, mandatePaper(sale));
    // Ties the sale to its request; the paper's matter already points the other way, by
    // disposal_id.
    disposals.change(store, id, { mandate_sign_request_id: mandate.id });
  }
}
