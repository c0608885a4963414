import { findSeatByCode } from "../accounts";
import { isoIn, type Store } from "../store";
import { readDisposalTerms, recordDisposal } from "./disposals";

/** The first client sells an office; the House has checked its title. */
export function seedDisposals(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  const office = readDisposalTerms({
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
  });
  const created_at = isoIn(-9 * 24 * 60);
  recordDisposal(store, layla, { ...office, status: "verified", dedup_key: "", doc_node_ids: [], created_at });
}

/** She sells a plot, too: the House has valued it, and worked out what building on it would bring. */
export function seedPlotSale(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  const plot = readDisposalTerms({
    asset_class: "land",
    community: "Emirates Hills",
    building: "Montgomery Rise",
    unit_no: "41",
    plot_no: "41",
    size_sqft: 15_400,
    gfa_sqft: 18_480,
    far: 1.2,
    zoning: "residential",
    height_allowance: "G+2",
    title_deed_ref: "31-0162/2023",
    expectation_aed: 25_000_000,
  });
  recordDisposal(store, layla, {
    ...plot,
    status: "figure_issued",
    house_figure_aed: 24_500_000,
    figure_basis: "What could be built on it",
    dedup_key: "",
    doc_node_ids: [],
    created_at: isoIn(-21 * 24 * 60),
  });
}
