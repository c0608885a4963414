/*
 * Checks how identity papers are filed, reviewed and counted towards readiness, through requests
 * to a test House. The helpers file a paper as a member and review it as the Desk, and the tests
 * read the readiness between these steps. Much rests on the seeded papers of the two clients.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let layla: string;
let daniel: string;
// A new House for each test, so papers filed in one never count in another.
beforeEach(async () => {
  house = await openTestHouse();
  [layla, daniel] = [await house.signIn("ZQ-LAYLA-FAMILY"), await house.signIn("ZQ-DANIEL-CREEK")];
});
afterEach(() => house.close());

const papers = async (token: string) => (await house.get("/client/kyc-documents", token)).body;

/**
 * The document is saved as the first client's even when another token files the paper. That is how
 * the test below offers someone a document that is not their own.
 */
async function file(doc_kind: string, more: object = {}, token = layla) {
  const document = await house.post("/workspace/save", { name: doc_kind, format: "txt", content: "x" }, layla);
  const paper = { doc_kind, node_id: document.body.id, label: doc_kind, ...more };
  return house.post("/client/kyc-documents", paper, token);
}
const review = async (id: unknown, move: string, given: object = {}) =>
  (await house.atDesk(`/papers/${asText(id)}/${move}`, given)).status;

test("a firm's file is ready once its passport, address and licence are verified and valid", async () => {
  // The seeds leave her without a passport and with an expired proof of address. Her firm's
  // licence appears in no list because it is already verified.
  expect((await papers(layla)).readiness).toEqual({
    ready: false,
    missing_mandatory: ["passport"],
    expired_kinds: ["proof_of_address"],
    pending_kinds: [],
  });
  const passport = await file("passport", { expiry_date: "2100-01-01" });
  const address = await file("proof_of_address");
  // A pending paper outweighs the expired one of the same kind, so the address moves from expired
  // to pending.
  expect((await papers(layla)).readiness).toMatchObject({ pending_kinds: ["passport", "proof_of_address"] });
  expect(await review(passport.body.id, "verify")).toBe(200);
  expect(await review(address.body.id, "reject", { note: "The street is missing." })).toBe(200);
  // The rejected paper no longer counts, so the old expired one decides again: the kind is
  // reported as expired and not as missing.
  expect(await papers(layla)).toMatchObject({
    items: expect.arrayContaining([expect.objectContaining({ review_note: "The street is missing." })]),
    readiness: { ready: false, missing_mandatory: [], expired_kinds: ["proof_of_address"] },
  });
  await review((await file("proof_of_address")).body.id, "verify");
  expect((await papers(layla)).readiness).toMatchObject({ ready: true, expired_kinds: [] });
});

test("a paper is a document of the member's own, with real dates", async () => {
  // The document exists but belongs to the other client, hence 404.
  expect((await file("passport", {}, daniel)).status).toBe(404);
  expect((await file("passport", { expiry_date: "soon" })).status).toBe(400);
  expect((await file("love letter")).status).toBe(400);
});

test("who buys as a firm needs its papers too", async () => {
  // Ready as a private person; the offer as a corporate buyer below asks for one more paper,
  // although his seat has not changed.
  expect((await papers(daniel)).readiness).toMatchObject({ ready: true });
  const request = { offer_kind: "buy_request", price_aed: 2_900_000, financing_type: "cash" };
  const buy = (ref: string, buyer_entity_type: string) =>
    house.post(`/client/zorv-listings/${ref}/offers`, { ...request, buyer_entity_type }, daniel);
  expect((await buy("ZQ-2101", "individual")).body.kyc_readiness).toMatchObject({ ready: true });
  expect((await buy("ZQ-2102", "corporate")).body.kyc_readiness).toMatchObject({
    missing_mandatory: ["corporate_kyc"],
  });
});
