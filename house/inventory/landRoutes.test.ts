/*
 * Checks the land routes by sending requests to a test house: papers from an archive, the figures
 * of an assessment, the refusals, and a plot that a client sells. The tests share one house and
 * one signed-in seat, so what an earlier test files or registers is still there for the later
 * ones.
 */
import { strToU8, zipSync } from "fflate";
import { afterAll, beforeAll, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
/**
 * The token that signs the requests, filled in before the first test runs.
 */
let nadia = "";
beforeAll(async () => {
  house = await openTestHouse();
  nadia = await house.signIn("ZQ-NADIA-DESK");
});
afterAll(() => house.close());

const BASE = "/book/land-opportunities";
/**
 * The figures are text, since the routes keep only the text fields of a form. The buildable area
 * is 8.3 percent above 45,000 times 4 and the permit has run out, so that both are flagged.
 */
const plot = {
  draft_session_id: "s1",
  community: "Business Bay",
  plot_no: "BB-A-042",
  plot_size_sqft: "45000",
  gfa_sqft: "195000",
  far: "4",
  ask_price: "85000000",
  construction_cost_per_sqft_aed: "650",
  target_sale_psf_aed: "2400",
  permit_expiry: "2020-01-01",
};

async function upload(name: string, bytes: Uint8Array) {
  const form = new FormData();
  form.set("files", new File([bytes as BlobPart], name));
  form.set("role", "auto");
  // This request is never sent. It only encodes the form, and its bytes and content type must be
  // taken together, because the type names the boundary that parts the bytes.
  const request = new Request("http://house/", { method: "POST", body: form });
  const reply = await house.app.inject({
    method: "POST",
    url: `/api${BASE}/upload-evidence`,
    headers: { authorization: `Bearer ${nadia}`, "content-type": request.headers.get("content-type") ?? "" },
    payload: Buffer.from(await request.arrayBuffer()),
  });
  return { status: reply.statusCode, nodes: asList(asRecord(reply.json()).nodes).map(asRecord) };
}

test("a plot is registered once, with the papers of an archive and what building on it would bring", async () => {
  // Two papers that are welcome, one of them in a folder, and a program that has to be left out.
  const archive = zipSync({
    "deeds/title deed.txt": strToU8("Deed"),
    "site-plan.txt": strToU8("Plan"),
    "setup.exe": strToU8("no"),
  });
  const { nodes } = await upload("plot.zip", archive);
  expect(nodes).toMatchObject([
    { name: "title deed.txt", category: "title_deed" },
    { name: "site-plan.txt", category: "affection_plan" },
  ]);
  // The nodes of the upload go back as they came, as the form's manifest.
  const body = { ...plot, land_evidence_manifest: nodes };
  const { id, land_assessment } = (await house.post(BASE, body, nadia)).body;
  // 165,750 is 85 percent of the 195,000 buildable square feet. Arrays have to match in full, so
  // the flags also show that sales were found for Business Bay.
  expect(land_assessment).toMatchObject({
    legal_and_planning: { plot_no: "BB-A-042", evidence_checklist: { title_deed: true, construction_permit: false } },
    market_and_returns: { gdv_aed: 165_750 * 2400 },
    approval_gate: {
      approved_for_distribution: false,
      conflicts_and_flags: ["FAR_GFA_MISMATCH", "PERMIT_EXPIRED", "MISSING_PERMIT_DOCUMENT"],
    },
  });
  // The same draft session sent again changes the plot registered before instead of adding
  // another.
  expect((await house.post(BASE, body, nadia)).body.id).toBe(id);
  const { nodes: filed } = (await house.get("/workspace/nodes?exclude_listing_photos=true", nadia)).body;
  expect(asList(filed).map((node) => asText(asRecord(node).category))).toContain("title_deed");
});

test("where nobody can tell what homes will sell for, no loss is worked out", async () => {
  // No area goes by this name and no price is stated, so there is nothing to work out an exit
  // price from.
  const unpriced = { ...plot, community: "Nowhere", target_sale_psf_aed: "" };
  const { land_assessment } = (await house.post(`${BASE}/assess`, unpriced, nadia)).body;
  const { market_and_returns, epistemic_audit } = asRecord(land_assessment);
  expect(market_and_returns).not.toHaveProperty("net_development_profit_aed");
  expect(asRecord(epistemic_audit).missing_information).toContainEqual({ field: "Exit price" });
});

test("what says too little, and whoever has no business with it, is refused", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const status = async (body: object, token = nadia) => (await house.post(`${BASE}/assess`, body, token)).status;
  // With neither a buildable area nor a ratio, the area comes to zero.
  expect(await status({ ...plot, gfa_sqft: "", far: "" })).toBe(422);
  // One paper that can't be found is enough to refuse the whole form.
  expect(await status({ ...plot, land_evidence_manifest: [{ node_id: "doc-nobody" }] })).toBe(404);
  expect(await status(plot, layla)).toBe(403);
  // An archive of which nothing is left after sorting counts as empty.
  expect((await upload("empty.zip", zipSync({ "setup.exe": strToU8("no") }))).status).toBe(400);
});

test("a client who sells a plot reads what building on it would bring, as far as its figures tell", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const sell = { asset_class: "land", community: "Emirates Hills", title_deed_ref: "9/2024", size_sqft: 15_400 };
  // The second plot lacks the ratio and the price. Each has its own key, so that both are kept.
  for (const more of [{ far: 1.2, expectation_aed: 24_000_000, dedup_key: "a" }, { dedup_key: "b" }]) {
    await house.post("/client/disposals", { ...sell, ...more }, layla);
  }
  const reply = await house.app.inject({
    url: "/api/client/disposals/CL-1001",
    headers: { authorization: `Bearer ${layla}` },
  });
  // The client may have sold other things before, so only the last two are looked at.
  const [assessed, unknown] = asList(reply.json()).map(asRecord).slice(-2);
  // 15,400 times 1.2.
  expect(assessed?.land_assessment).toMatchObject({
    legal_and_planning: { buildable_gfa_sqft: 18_480 },
    approval_gate: { approved_for_distribution: false },
  });
  expect(unknown).not.toHaveProperty("land_assessment");
});
