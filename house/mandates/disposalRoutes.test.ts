/*
 * Plays sales through a House of their own for each test, with clients calling the HTTP routes and
 * the Desk making its moves through atDesk. Results are read back mainly from the list and detail
 * routes, so the tests hold what a client sees rather than what is stored. Some start from the
 * seeded sale DP-1001, which is Layla's; others lodge a new one as Daniel. The moves depend on
 * order, since each starts only from certain statuses.
 */
import { expect, test } from "vitest";
import { asList, asRecord, asText, firstId } from "../../src/session/requests/replyFields";
import { pdfText } from "../membership/agreements/pdfText";
import { openTestHouse } from "../testHouse";
import { fileDocument } from "../vault/documents";

test("a property given for sale is recorded once for its key, moves on at the Desk, and only its client sees it", async () => {
  const house = await openTestHouse();
  const [layla, daniel] = [await house.signIn("ZQ-LAYLA-FAMILY"), await house.signIn("ZQ-DANIEL-CREEK")];
  // Gives the records on success and the bare status code otherwise, so one helper serves both
  // what a client sees and what is refused to them.
  const list = async (client: string, token: string) => {
    const headers = { authorization: `Bearer ${token}` };
    const reply = await house.app.inject({ url: `/api/client/disposals/${client}`, headers });
    return reply.statusCode === 200 ? asList(reply.json()) : reply.statusCode;
  };
  const laylas = asList(await list("CL-1001", layla)).map(asRecord);
  const states = [
    "submitted",
    "verified",
    "figure_issued",
    "mandate_sent",
    "listed",
    "delisted",
    "declined",
    "withdrawn",
  ];
  // Sets leave out order and repetition: Layla's seeded sales must between them show each of these
  // statuses and no other.
  expect(new Set(laylas.map(({ status }) => status))).toEqual(new Set(states));
  // Daniel has no sales yet and gets an empty list for himself, but a refusal for Layla's
  // reference.
  expect([await list("CL-1003", daniel), await list("CL-1001", daniel)]).toEqual([[], 403]);

  const villa = { community: "Dubai Hills Estate", asking_price_aed: 9_000_000, dedup_key: "a" };
  const file = (more: object) => house.post("/client/disposals", { ...villa, ...more }, daniel);
  // In turn: no proof of title, a community that trimming leaves empty, a document that isn't his,
  // and a price that isn't a figure. Each is refused before recordDisposal is reached, so key "a"
  // is still free afterwards.
  for (const [more, status] of [
    [{}, 422],
    [{ title_deed_ref: "1/2024", community: " " }, 422],
    [{ doc_node_ids: ["someone-else's"] }, 404],
    [{ title_deed_ref: "1/2024", asking_price_aed: "4.5m" }, 400],
  ] as const) {
    expect((await file(more)).status).toBe(status);
  }
  const { body } = await file({ title_deed_ref: "1/2024" });
  const { id } = body;
  expect(body).toEqual({ id: expect.stringMatching(/^DP-\d+$/), status: "submitted" });
  // The same key with another deed number finds the first sale and changes nothing in it; the list
  // further down still shows "1/2024".
  expect((await file({ title_deed_ref: "2/2024" })).body.id).toBe(id);

  const office = {
    asset_class: "commercial",
    commercial_subtype: "office",
    building_grade: "Prime",
    ask_price: "5000000",
  };
  // The price comes under ask_price, which the reader takes when asking_price_aed is missing, and
  // the text "5000000" comes back as a number.
  await house.post("/client/disposals", { ...office, community: "DIFC", title_deed_ref: "3/2024" }, layla);
  const sold = { commercial_subtype: "office", building_grade: "Prime", asking_price_aed: 5_000_000 };
  // The empty objects match whatever the earlier sales hold, but the length must agree, so the
  // office has to be one more record and the last.
  expect(await list("CL-1001", layla)).toMatchObject([...laylas.map(() => ({})), sold]);

  // Verifying comes first because a figure can be issued only from "verified".
  await house.atDesk(`/disposals/${id}/verify`, {});
  await house.atDesk(`/disposals/${id}/value`, { house_figure_aed: "8700000", figure_basis: "Three sales nearby" });
  expect(await list("CL-1003", daniel)).toMatchObject([
    {
      ...{ id, dedup_key: "a", status: "figure_issued", title_deed_ref: "1/2024" },
      house_figure_aed: 8_700_000,
    },
  ]);
  await house.close();
});

test("the Desk asks for a deed, and for another one: the client is told, and what they send is verified anew", async () => {
  const house = await openTestHouse();
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const sale = async () => (await house.get("/client/disposals/DP-1001/detail", layla)).body;
  // The move is open to submitted and verified sales and leaves both at "submitted", so a verified
  // title would have to be verified again.
  await house.atDesk("/disposals/DP-1001/request_deed", { note: "Page two is missing." });
  expect(await sale()).toMatchObject({
    status: "submitted",
    deed_verification_status: "reupload_requested",
    deed_verification_note: "Page two is missing.",
    // She has named her deed, and sent none.
    next_step: "Send the House your title deed.",
  });
  const bell = async () => JSON.stringify((await house.get("/notifications/unified", layla)).body);
  expect(await bell()).toContain("disposal.deed_request_reupload");
  // The word "again" depends on papers already sent. She has sent none at this point; after the
  // deed is filed below, the second request does carry it.
  expect(await bell()).not.toContain("title deed again");

  const { nodes } = (await house.get("/workspace/nodes", layla)).body;
  const deed = firstId(asRecord(asList(nodes)[0]), "id");
  // Naming a deed sets its state back to pending and clears the Desk's note, which the next check
  // reads.
  await house.call("PATCH", "/client/disposals/DP-1001", { deed_node_id: deed, doc_node_ids: [deed] }, layla);
  expect(await sale()).toMatchObject({ deed_verification_status: "pending_verification", deed_verification_note: "" });
  await house.atDesk("/disposals/DP-1001/request_deed", {});
  expect(await bell()).toContain("The House needs your title deed again");
  // Verifying is possible here because the second request left the sale at "submitted".
  expect((await house.atDesk("/disposals/DP-1001/verify", {})).status).toBe(200);
  expect(await sale()).toMatchObject({ status: "verified", deed_verification_status: "verified" });
  await house.close();
});

test("a home that is given for sale without price and size goes on the market at its mandate’s, in that of its own deed", async () => {
  const house = await openTestHouse();
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  // Only the second deed names unit 1204, so a size of 1,450 shows that the matching deed was read
  // and not simply the first.
  const deeds = ["807\nArea: 950 sq ft", "1204\nArea: 1,450 sq ft"].map((unit) => `Title Deed\nUnit: ${unit}`);
  const file = { name: "deed.pdf", mime: "application/pdf", size: 1, file_id: "", visibility: "house" } as const;
  const doc_node_ids = deeds.map((words) => fileDocument(house.house.store, undefined, { ...file, words }).id);
  const flat = { community: "Dubai Marina", unit_no: "Flat 1204", expectation_aed: 2_400_000, doc_node_ids };
  const { id } = (await house.post("/client/disposals", flat, daniel)).body;
  await house.atDesk(`/disposals/${id}/verify`, {});
  await house.atDesk(`/disposals/${id}/value`, { house_figure_aed: "2300000" });
  await house.atDesk(`/disposals/${id}/send_mandate`, {});
  const { mandate_sign_request_id } = (await house.get(`/client/disposals/${id}/detail`, daniel)).body;
  const typed = { signer_name: "Daniel Okafor", signature_kind: "typed", signature_data: "Daniel Okafor" };
  // Listing is refused with 409 until the mandate bears a signing time, so this has to come before
  // the list move.
  await house.post(`/esign/requests/${mandate_sign_request_id}/sign`, { ...typed, consent: true }, daniel);
  expect((await house.atDesk(`/disposals/${id}/list`, {})).status).toBe(200);
  // Follows the rule of listingRefOf: DP-1001, for example, becomes ZQ-8001.
  const home = `/client/zorv-listings/ZQ-${7000 + Number(asText(id).slice(3))}`;
  // The price is the House's figure of 2,300,000, not the 2,400,000 that the client expected.
  expect((await house.get(home, daniel)).body).toMatchObject({ price: 2_300_000, size_sqft: 1450 });
  await house.close();
});

test("a mandate that waits for its signature states the sale as it is now, and none waits once the sale has ended", async () => {
  const house = await openTestHouse();
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  // With no figure given, the client's expectation is taken. The move is still needed, since a
  // mandate can be sent only from "figure_issued".
  await house.atDesk("/disposals/DP-1001/value", {});
  await house.atDesk("/disposals/DP-1001/send_mandate", {});
  const mandate = async () =>
    asText((await house.get("/client/disposals/DP-1001/detail", layla)).body.mandate_sign_request_id);
  const typed = { signer_name: "Layla Haddad", signature_kind: "typed", signature_data: "Layla Haddad", consent: true };
  const sign = async (id: string) => (await house.post(`/esign/requests/${id}/sign`, typed, layla)).body.detail;
  const change = (given: object) => house.call("PATCH", "/client/disposals/DP-1001", given, layla);

  const isVoid = "This document is already voided.";
  const first = await mandate();
  // Held before the price changes, so that the test can see the hold pass to the mandate that
  // replaces this one.
  await house.atDesk(`/signatures/${first}/hold`, {});
  await change({ asking_price_aed: 3_330_000 });
  const second = await mandate();
  // A new price makes a new request and voids the former, which can no longer be signed.
  expect([second === first, await sign(first)]).toEqual([false, isVoid]);
  const { node_id, mlro_cleared } = (await house.get(`/esign/requests/${second}`, layla)).body;
  expect(mlro_cleared).toBe(false);
  const headers = { authorization: `Bearer ${layla}` };
  const paper = await house.app.inject({ url: `/api/documents/${node_id}/content`, headers });
  expect((await pdfText(paper.rawPayload)).join(" ")).toContain("The asking price is AED 3,330,000");

  // What the mandate doesn't state leaves it as it is.
  await change({ asking_price_aed: 3_330_000, notes: "Ring twice." });
  expect(await mandate()).toBe(second);
  // Cleared first, so that the mandate would be open to signing if the withdrawal had not voided
  // it.
  await house.atDesk(`/signatures/${second}/clear`, {});
  await house.post("/client/disposals/DP-1001/withdraw", {}, layla);
  expect(await sign(second)).toBe(isVoid);
  await house.close();
});
