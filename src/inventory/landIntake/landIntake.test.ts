/*
 * Checks the rules for land evidence and submissions as plain functions, with no component
 * rendered and no request sent. The cases follow a paper's path: which address its seat uses,
 * whether the file is taken, what a reply makes of its row, and what finally stands in the
 * payload. Several inputs are chosen to sit on a limit or to match two rules at once, so changing
 * a value may leave a rule untested.
 */
import { expect, test } from "vitest";
import {
  arrivedEvidence,
  eligibleVaultDocuments,
  evidenceForm,
  type LandEvidenceFile,
  refusalOf,
  stagedFile,
  withVaultDocument,
} from "./landEvidence";
import { landOpportunityPaths } from "./landOpportunityPaths";
import { buildLandOpportunityPayload, LAND_OPPORTUNITY_DEFAULTS } from "./landSubmission";

// " Agent" needs both trimming and lower case to be recognised. An empty role becomes "developer",
// which is no house seat and so falls to the partner paths.
test.each([
  [" Agent", "/agent/listings/land-opportunity", "/agent/vault-documents"],
  ["client", "/client/disposals", "/workspace/nodes?exclude_listing_photos=true"],
  ["MLRO", "/book/land-opportunities", "/workspace/nodes?exclude_listing_photos=true"],
  ["", "/partner/land-opportunities", "/workspace/nodes?exclude_listing_photos=true"],
])("the seat %j submits to %s", (role, submitPath, vaultPath) => {
  expect(landOpportunityPaths(role)).toMatchObject({ submitPath, vaultPath });
});

/**
 * Sets the size by hand on an empty file, which spares the test from filling 25 MB of memory.
 */
const sized = (name: string, size: number) => Object.defineProperty(new File([], name), "size", { value: size });

test("only archives have a largest size", () => {
  // This is 25 × 1024 × 1024. An archive of exactly this size still passes, because only a larger
  // one is refused.
  const limit = 26_214_400;
  expect([sized("a.zip", limit), sized("plan.pdf", limit * 2), sized("B.ZIP", limit + 1)].map(refusalOf)).toEqual([
    "",
    "",
    'ZIP Archive "B.ZIP" exceeds 25MB limit.',
  ]);
});

test("an archive gives way to what was in it", () => {
  const archive = stagedFile(new File(["x"], "plot.zip"));
  // One node for each way of being identified: by `node_id`, by `id`, by name alone and by
  // nothing. The last two take their ids from the archive and their position, and position 3 gives
  // "Extracted Document 4".
  const nodes = [
    { node_id: "n1", name: "deed.pdf", size: 10, category: "title_deed" },
    { id: "n2", name: "deed.jpg", category: "title_deed" },
    { name: "notes.txt", category: "other_supporting" },
    {},
  ];
  const found = arrivedEvidence(archive, { nodes });
  expect(found.map(({ id, node_id, name, category, status }) => [id, node_id, name, category, status])).toEqual([
    ["n1", "n1", "deed.pdf", "title_deed", "Archive Extracted"],
    ["n2", "n2", "deed.jpg", "", "Archive Extracted"],
    [`${archive.id}-2`, undefined, "notes.txt", "", "Archive Extracted"],
    [`${archive.id}-3`, undefined, "Extracted Document 4", "", "Archive Extracted"],
  ]);
  // With no documents in the reply there is nothing to replace the archive with, so it keeps its
  // own row.
  expect(arrivedEvidence(archive, {})).toMatchObject([{ id: archive.id, status: "Archive Extracted" }]);
});

test("what the member has said of a file counts over what the House takes it for", () => {
  const file = stagedFile(new File(["x"], "a.pdf"));
  // The reply is the document itself rather than a list of them, which `documentsIn` accepts
  // because it carries an id.
  const reply = { id: "n1", category: "plot_survey" };
  expect(arrivedEvidence(file, reply)).toMatchObject([{ category: "plot_survey", node_id: "n1", status: "Ready" }]);
  expect(arrivedEvidence({ ...file, category: "title_deed" }, reply)).toMatchObject([{ category: "title_deed" }]);
  // The listing id is left out for its "draft-" beginning and the category for being empty; `role`
  // is still sent, as "auto".
  expect([...evidenceForm(file, "draft-1").keys()]).toEqual(["files", "role"]);
  expect(evidenceForm({ ...file, category: "title_deed" }, "ZQ-1").get("role")).toBe("title_deed");
});

test("of a vault only papers are offered, and each is attached once", () => {
  // The second name matches the "agl-…-photo-" pattern and the third is a picture with "listing"
  // in its name. The fourth is a picture too, but has neither word and stays.
  const names = ["deed.pdf", "AGL-7-photo-2.png", "listing.jpg", "site plan.jpg"];
  const files = [
    ...names.map((name) => ({ id: name, name })),
    { id: "f", name: "Deeds", kind: "folder" },
    { id: "p", name: "p", doc_type: "Photo" },
  ];
  expect(eligibleVaultDocuments({ files }).map(({ id }) => id)).toEqual(["deed.pdf", "site plan.jpg"]);
  // "title deed" with a space is no category key, hence the empty category expected below; the
  // size comes from `bytes`.
  const document = { node_id: "n1", title: "Deed", category: "title deed", bytes: 12 };
  const attached = withVaultDocument([], document);
  expect(attached).toMatchObject([{ id: "n1", name: "Deed", size: 12, category: "", status: "Ready", isVault: true }]);
  // `toBe` asks for the very same array, so a repeated document, or one without an id, must not
  // even cause a copy.
  expect(withVaultDocument(attached, { id: "n1" })).toBe(attached);
  expect(withVaultDocument(attached, { name: "Without a key" })).toBe(attached);
});

const paper = (id: string, more: Partial<LandEvidenceFile> = {}): LandEvidenceFile => ({
  id,
  node_id: id,
  name: `${id}.pdf`,
  size: 5,
  category: "",
  status: "Ready",
  progress: 100,
  ...more,
});

test("a submission names the plot and its papers; those that didn't arrive stay out", () => {
  const form = { ...LAND_OPPORTUNITY_DEFAULTS, plot_no: "BB-A-042", ask_price: "85000000" };
  // The survey stands before the deed, so that the deed can only be found by its category and not
  // by its place.
  const papers = [
    paper("survey", { category: "plot_survey" }),
    paper("deed", { category: "title_deed" }),
    paper("lost", { node_id: undefined }),
    paper("late", { status: "Uploading" }),
  ];
  // The round trip through JSON drops keys that are undefined, which is what makes the check for a
  // missing `size_sqft` meaningful.
  const sent = JSON.parse(JSON.stringify(buildLandOpportunityPayload(form, "staff", "s1", papers)));
  expect(sent).toMatchObject({
    building: "Plot BB-A-042",
    title: "Plot BB-A-042",
    zoning: "Residential / Mixed-Use",
    asset_class: "permitted_land",
    expectation_aed: "85000000",
    deed_node_id: "deed",
    doc_node_ids: ["survey", "deed"],
    land_evidence_manifest: [{ node_id: "survey", name: "survey.pdf", category: "plot_survey", size: 5 }, {}],
  });
  expect(sent).not.toHaveProperty("size_sqft");
  // Without a title deed the first usable paper takes its place, and a paper with no category goes
  // out as "other_supporting".
  expect(buildLandOpportunityPayload(form, "staff", "s1", [paper("only")])).toMatchObject({
    deed_node_id: "only",
    evidence_node_ids: [{ node_id: "only", role: "other_supporting", name: "only.pdf" }],
  });
});

// The first and third uses each fit two patterns, so these rows hold the order of `ZONINGS` in
// place.
test.each([
  ["Residential / Mixed-Use", "mixed_use"],
  ["Residential G+P+12", "residential"],
  ["Hotel and offices", "hospitality"],
  ["Farm", ""],
])("a client's plot for %j is zoned %j", (permitted_use, zoning) => {
  const form = { ...LAND_OPPORTUNITY_DEFAULTS, permitted_use };
  expect(buildLandOpportunityPayload(form, "client", "s1", [])).toMatchObject({
    zoning,
    asset_class: "development_plot",
    building: "Plot Draft",
  });
});
