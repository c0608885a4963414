/*
 * Turns the land form and its evidence into the record that is sent, and says when the evidence
 * isn't ready for it. Papers pass through `isUsable` first, and every list of documents in the
 * payload is built from that one result, so they agree in content and order. The seat decides how
 * the plot is classed: a client's zoning is derived from the permitted use, while other seats send
 * the form's own.
 */
import { isUsable, type LandEvidenceFile } from "./landEvidence";
import { landSeat } from "./landOpportunityPaths";

/** What the form begins with; not everything in it has a field. */
export const LAND_OPPORTUNITY_DEFAULTS = {
  title: "",
  building: "",
  community: "",
  emirate_or_region: "AE-DU",
  plot_no: "",
  title_deed_no: "",
  ownership_tenure: "Freehold",
  encumbrances: "None",
  zoning: "Residential / Mixed-Use",
  permitted_use: "Residential G+P+12",
  plot_size_sqft: "",
  gfa_sqft: "",
  far: "",
  height_allowance: "G+2P+12",
  permit_no: "",
  permit_authority: "Dubai Municipality / DLD",
  permit_expiry: "",
  infrastructure_status: "Full DEWA & district cooling corridor ready",
  ask_price: "",
  construction_cost_per_sqft_aed: "650",
  professional_fees_pct: "8",
  contingency_pct: "7",
  timeline_months: "30",
  target_sale_psf_aed: "2400",
  description: "",
};

/**
 * Every field is a string, amounts and percentages included, and the payload passes them on
 * without converting them.
 */
export type LandOpportunityForm = typeof LAND_OPPORTUNITY_DEFAULTS;

/** A client's plot is classed by the first of these that its permitted use holds. */
const ZONINGS: readonly [use: RegExp, zoning: string][] = [
  [/mixed/, "mixed_use"],
  [/hosp|hotel/, "hospitality"],
  [/ind|warehouse/, "industrial"],
  [/comm|office|retail/, "commercial"],
  [/res/, "residential"],
];

/**
 * The order of the patterns decides: "Hotel and offices" fits both hospitality and commercial and
 * becomes "hospitality". A use that fits none gives "".
 */
const zoningFor = (permittedUse: string) => ZONINGS.find(([use]) => use.test(permittedUse.toLowerCase()))?.[1] ?? "";

const OTHER = "other_supporting";

export type LandOpportunitySubmission = ReturnType<typeof buildLandOpportunityPayload>;

/** What both the preview and the submission send. */
export function buildLandOpportunityPayload(
  form: LandOpportunityForm,
  role: string,
  draftSessionId: string,
  evidence: readonly LandEvidenceFile[],
) {
  const isClient = landSeat(role) === "client";
  // The default for `node_id` only satisfies the type, as `isUsable` has already dropped papers
  // without one.
  const papers = evidence.filter(isUsable).map(({ node_id = "", name, size, category }) => ({
    node_id,
    name,
    size,
    category: category || OTHER,
  }));
  // Stays undefined when there are no usable papers, and `deed_node_id` with it.
  const deed = papers.find(({ category }) => category === "title_deed") ?? papers[0];
  const plot = `Plot ${form.plot_no || "Draft"}`;
  // The form is spread first so that the keys after it win. Title and building stand in for each
  // other: with only the title "Sea View" given, both carry it, and with neither both read "Plot"
  // and the plot number.
  return {
    ...form,
    draft_session_id: draftSessionId,
    building: form.building || form.title || plot,
    title: form.title || form.building || plot,
    property_type: "Land Plot",
    asset_class: isClient ? "development_plot" : "permitted_land",
    // Without a value they are left out of the JSON.
    size_sqft: form.plot_size_sqft || undefined,
    title_deed_ref: form.title_deed_no || undefined,
    expectation_aed: form.ask_price || undefined,
    ...(isClient && { zoning: zoningFor(form.permitted_use) }),
    deed_node_id: deed?.node_id,
    doc_node_ids: papers.map(({ node_id }) => node_id),
    document_ids: papers.map(({ node_id, name, category }) => ({
      id: node_id,
      node_id,
      name,
      doc_type: category,
      role: category,
    })),
    evidence_documents: papers.map(({ name, category, node_id, size }) => ({ name, category, node_id, size })),
    evidence_node_ids: papers.map(({ node_id, category, name }) => ({ node_id, role: category, name })),
    land_evidence_manifest: papers,
  };
}

/** What keeps a plot from being submitted; "" when nothing does. */
export function obstacleIn(evidence: readonly LandEvidenceFile[]): string {
  const has = (status: LandEvidenceFile["status"]) => evidence.some((item) => item.status === status);
  // Comes before the check for failures, so a list with both kinds asks the member to wait first.
  // An empty list is no obstacle.
  if (has("Uploading")) return "Please wait for document uploads to complete before submitting.";
  return has("Failed") ? "Remove or re-upload failed documents before submitting." : "";
}
