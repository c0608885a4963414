/*
 * Plays whole purchases through a test House: clients act over HTTP, the Desk through its moves,
 * and the tests compare what each side may then see. A new House is opened and the usual buyer
 * signed in before each test, so the tests share no records. The helpers act with that buyer's
 * token unless given another. To reach a later stage the tests call the Desk's `next` with
 * `until`, which walks a room to that status without the client's own steps. Prices appear both in
 * AED and in minor units, a hundred to one.
 */
import { createHash } from "node:crypto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { disposals } from "../mandates/disposals";
import { pdfText } from "../membership/agreements/pdfText";
import { notifications } from "../notifications/notifications";
import { openTestHouse, type TestHouse } from "../testHouse";

/**
 * Both are set anew in `beforeEach`. The helpers below read them when they are called, so they
 * can't be used before it has run.
 */
let house: TestHouse;
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

/**
 * Shared by buy requests and offers; at 10 percent a deposit falls due unless a test overrides it.
 */
const terms = { financing_type: "cash", deposit_pct: 10 };
/**
 * Gives the id of the room that the request opens, or "" when the request is refused, which the
 * test of the paused sale relies on. `more` comes last and so overrides the usual terms.
 */
const buy = async (ref = "ZQ-2101", token = daniel, more: object = {}) => {
  const request = { ...terms, offer_kind: "buy_request", buyer_entity_type: "individual", price_aed: 2_900_000 };
  return asText((await house.post(`/client/zorv-listings/${ref}/offers`, { ...request, ...more }, token)).body.room_id);
};
const room = async (id: string, token = daniel) => (await house.get(`/client/room/${id}`, token)).body;
const act = (id: string, path: string, body: object = {}, token = daniel) =>
  house.post(`/client/room/${id}/${path}`, body, token);
/**
 * Gives only the status, whereas `act` gives the whole reply.
 */
const atDesk = async (id: string, move: string, body: object = {}) =>
  (await house.atDesk(`/rooms/${id}/${move}`, body)).status;
/**
 * The lists run from oldest to newest, so the last entry is the newest one.
 */
const latest = async (id: string, list: string) => asRecord(asList((await room(id))[list]).at(-1));
/**
 * Goes to the app directly for the untouched bytes: the PDF reader and the hash both need them
 * exactly as served.
 */
const opened = async (id: unknown, token: string) => {
  const reply = await house.app.inject({
    url: `/api/documents/${id}/content`,
    headers: { authorization: `Bearer ${token}` },
  });
  return reply.rawPayload;
};
/** Writes to the desk with a file. */
async function sendLetter(id: string, fields: Record<string, string>, token: string): Promise<number> {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.set(name, value);
  form.set("file", new Blob(["A letter."]), "letter.txt");
  // Never sent: it only encodes the form. The boundary between the fields is named in its content
  // type, so header and bytes must be taken from the same request.
  const request = new Request("http://house/", { method: "POST", body: form });
  const headers = { authorization: `Bearer ${token}`, "content-type": request.headers.get("content-type") ?? "" };
  const payload = Buffer.from(await request.arrayBuffer());
  const url = `/api/client/room/${id}/messages`;
  return (await house.app.inject({ method: "POST", url, headers, payload })).statusCode;
}

test("offers go back and forth: one at a time, in versions, until one lapses or is accepted", async () => {
  // The request to buy is itself the first version, which is why the next offer is refused.
  const id = await buy();
  expect(await room(id)).toMatchObject({
    status_label: "Pending House Acceptance",
    offers: [{ v: 1, side: "client" }],
  });
  const offer = { ...terms, price_minor: 295_000_000, currency: "AED", incentives: [] };
  expect(await act(id, "offers", offer)).toMatchObject({
    status: 409,
    body: { detail: expect.stringMatching(/^offer_pending/) },
  });

  const [first] = asList((await house.atDesk("/offers")).body.offers).map(asRecord);
  // The figure is typed in AED, 2,980,000, and comes back as 298,000,000 in minor units. The three
  // days set when it lapses.
  await house.atDesk(`/offers/${first?.id}/counter`, { price_aed: "2980000", days: "3" });
  expect(await room(id)).toMatchObject({
    offers: [{ status: "countered" }, { v: 2, side: "house", status: "proposed", price_minor: 298_000_000 }],
    summary: { next_deadline_label: "the desk's offer ends" },
  });
  // Four days go beyond the three that the counter-offer stands. Once it has expired nothing is
  // open, and the client may bid again without naming a version to answer.
  await house.atDesk("/pass-time", { days: 4 });
  expect(await latest(id, "offers")).toMatchObject({ v: 2, status: "expired" });

  // A price that can't be read as a figure adds no version, so the next offer is the third.
  expect((await act(id, "offers", { ...offer, price_minor: "4.5m" })).status).toBe(400);
  expect((await act(id, "offers", offer)).status).toBe(200);
  const third = await latest(id, "offers");
  // The Desk's question makes the client's own offer one that can be answered by a revised
  // version.
  await house.atDesk(`/offers/${third.id}/ask`, { note: "Can you close in March?" });
  expect(await latest(id, "offers")).toMatchObject({ clarification_note: "Can you close in March?" });
  // Names the third version as answered: it ends as "withdrawn", and the fourth takes its place
  // instead of being refused as a second open offer.
  const revised = { ...offer, price_minor: 297_000_000, reply_to_offer: third.id };
  expect((await act(id, "offers", revised)).status).toBe(200);
  const fourth = await latest(id, "offers");
  await house.atDesk(`/offers/${fourth.id}/accept`, {});
  expect(await room(id)).toMatchObject({ status: "under_offer", offers: [{}, {}, { status: "withdrawn" }, {}] });
  // An accepted version is closed, so its client can't take it back.
  expect((await act(id, `offers/${fourth.id}/withdraw`)).status).toBe(409);
});

test("what a buyer asks for beside the price stands in the House's counter-offer, and in the contract", async () => {
  const id = await buy();
  // The request to buy has to go first, as no second offer may stand beside it.
  await act(id, `offers/${(await latest(id, "offers")).id}/withdraw`);
  const asked = {
    conditions: "Subject to a survey.",
    incentives: [{ label: "Service charges waived", value_minor: 4_000_000 }],
  };
  await act(id, "offers", { ...terms, ...asked, price_minor: 280_000_000 });
  // Only a price is given here, so the conditions and the incentive seen below must have been
  // taken over from the client's offer.
  await house.atDesk(`/offers/${(await latest(id, "offers")).id}/counter`, { price_aed: "2950000" });
  const counter = await latest(id, "offers");
  expect(counter).toMatchObject({ side: "house", price_minor: 295_000_000, ...asked });
  await act(id, `offers/${counter.id}/accept`, { confirm: true });
  // Walks on until the contract exists; its document is then the newest entry in `terms`.
  await atDesk(id, "next", { until: "signing" });
  const contract = (await pdfText(await opened((await latest(id, "terms")).doc_node, daniel))).join(" ");
  expect(contract).toContain("Subject to a survey.");
  // The 4,000,000 minor units of the offer are written out as AED 40,000.00.
  expect(contract).toContain("Service charges waived (AED 40,000.00)");
});

test("a home goes to one buyer; whoever else has a room for it hears so and is asked for no money", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const [his, hers] = [await buy(), await buy("ZQ-2101", layla)];
  const accept = (id: string) => atDesk(id, "next", { until: "under_offer" });
  // Kept from before either is accepted, to show afterwards that the refused attempts left these
  // offers untouched.
  const asked = asList((await room(hers, layla)).offers).map(asRecord);
  // The awaits run from left to right, so his is accepted first and hers meets a home that is
  // already promised.
  expect([await accept(his), await accept(hers)]).toEqual([200, 409]);
  expect((await house.atDesk(`/offers/${asked[0]?.id}/counter`, {})).status).toBe(409);
  expect((await room(hers, layla)).offers).toEqual(asked);
  // Hers can be accepted once his has come to nothing.
  await act(his, "withdraw");
  // After withdrawing he opens a second room for the same home. It comes too late, as hers is
  // accepted first in the next line.
  const again = await buy();
  expect([await accept(hers), await accept(again)]).toEqual([200, 409]);
  await atDesk(hers, "next", { until: "completed" });
  // Completing one purchase ends the rival room and its open offer without a move by the Desk in
  // that room.
  expect(await room(again)).toMatchObject({ status: "declined", offers: [{ status: "expired" }] });
});

test("where no deposit is agreed, the contract names none and none is asked for", async () => {
  const id = await buy("ZQ-2101", daniel, { deposit_pct: 0 });
  // With the deposit overridden to 0, one step from "signed" leads straight to "closing", past
  // "deposit_pending", and leaves the list of instructions empty.
  await atDesk(id, "next", { until: "signed" });
  const contract = (await pdfText(await opened((await latest(id, "terms")).doc_node, daniel))).join(" ");
  expect(contract).not.toMatch(/% of the price is paid/);
  await atDesk(id, "next");
  expect(await room(id)).toMatchObject({ status: "closing", escrow_instructions: [] });
});

test("what is signed in the first hours of a year belongs to that year", async () => {
  // Half past one in the morning at +04:00 is still 21:30 on 31 December in UTC, so a day taken in
  // UTC would fall in the old year. Only `Date` is faked, so real timers keep running for the
  // requests.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2027-01-01T01:30:00+04:00") });
  try {
    // Signs in again so that the session begins under the faked clock.
    daniel = await house.signIn("ZQ-DANIEL-CREEK");
    const id = await buy();
    await atDesk(id, "next", { until: "deposit_pending" });
    // Seven days after 1 January, counted by the House's day; by the UTC day it would be the 7th.
    expect(await latest(id, "escrow_instructions")).toMatchObject({ due_date: "2027-01-08" });
    await atDesk(id, "next", { until: "completed" });
    const [home] = asList((await house.get("/client/re/properties", daniel)).body.properties);
    expect(home).toMatchObject({ acquisition_date: "2027-01-01" });
  } finally {
    // In `finally`, so that a failed expectation doesn't leave the faked date to the tests that
    // follow.
    vi.useRealTimers();
  }
});

test("papers are asked for, sent, refused and sent again; a room that has ended takes nothing more", async () => {
  const id = await buy();
  await atDesk(id, "ask_paper", { label: "Bank letter" });
  const send = (fields: Record<string, string>) => sendLetter(id, fields, daniel);
  const state = async () => asList(asRecord((await room(id)).documents).checklist);
  const [paper] = (await state()).map(asRecord);
  // An unknown paper is refused with 404. The second attempt names the real one and succeeds, so
  // the first has used nothing up.
  expect([await send({ checklist_id: "D9" }), await send({ checklist_id: asText(paper?.id) })]).toEqual([404, 200]);
  expect(await state()).toMatchObject([{ state: "received" }]);
  await atDesk(id, "refuse_papers", { note: "Of another bank, please." });
  expect(await state()).toMatchObject([{ state: "rejected", client_note: "Of another bank, please." }]);
  // Names no paper and replies to no letter, yet the file is taken for the refused paper, because
  // one to send again comes first.
  expect(await send({ body: "Here it is" })).toBe(200);
  await atDesk(id, "accept_papers");
  expect(await state()).toMatchObject([{ state: "accepted" }]);
  // The words and the file arrive as a single message.
  expect(await latest(id, "messages")).toMatchObject({ body: "Here it is", attachment_node: expect.any(String) });

  await atDesk(id, "next", { until: "signing" });
  expect((await act(id, "withdraw", { reason: "We travel." })).status).toBe(200);
  // The first entry is the terms and the second the contract; ending the room voids the contract
  // for both signers and lets the accepted offer expire.
  expect(await room(id)).toMatchObject({
    status: "cancelled",
    offers: [{ status: "expired" }],
    terms: [{}, { sign_status: { buyer_status: "voided", seller_status: "voided" } }],
  });
  expect(await act(id, "withdraw")).toMatchObject({
    status: 409,
    body: { detail: expect.stringMatching(/room_closed/) },
  });
  // Letters go through `takeLetter` rather than `inRoom`, so the closed room is tested for them
  // separately.
  expect(await send({ body: "Wait" })).toBe(409);
});

test("a document that names no paper is the one that is asked for; of several, none", async () => {
  const id = await buy();
  const send = (fields: Record<string, string> = {}) => sendLetter(id, fields, daniel);
  const ask = (label: string) => atDesk(id, "ask_paper", { label });
  const states = async () =>
    asList(asRecord((await room(id)).documents).checklist).map((paper) => asRecord(paper).state);
  await ask("Bank letter");
  // The file comes with words that answer no request, so it is only attached and the paper stays
  // requested.
  await send({ body: "Is this crack insured?" });
  expect(await states()).toEqual(["requested"]);
  // Without words the file is an answer, and just one paper is requested, so it must be that one.
  await send();
  expect(await states()).toEqual(["received"]);

  await ask("Proof of address");
  // The newest message is the Desk's request. Replying to it makes a file with words an answer,
  // unlike the question above.
  const { id: request } = await latest(id, "messages");
  await send({ body: "Here it is", reply_to: asText(request) });
  expect(await states()).toEqual(["received", "received"]);

  await ask("Passport");
  await ask("Visa");
  // Two papers are now requested, so the House doesn't choose between them and neither changes.
  await send();
  expect(await states()).toEqual(["received", "received", "requested", "requested"]);
  // Refuses both received papers at once. Asking again for the “Bank letter” then reuses its entry
  // and moves it to the end, so there are still four papers and only the “Proof of address” stays
  // rejected.
  await atDesk(id, "refuse_papers", { note: "Too old" });
  await ask("Bank letter");
  expect(await states()).toEqual(["rejected", "requested", "requested", "requested"]);
});

test("what a client sends in their room isn't among the papers of their firm", async () => {
  const [layla, yusuf] = [await house.signIn("ZQ-LAYLA-FAMILY"), await house.signIn("ZQ-YUSUF-FAMILY")];
  const request = { ...terms, offer_kind: "buy_request", buyer_entity_type: "individual", price_aed: 2_900_000 };
  const { room_id } = (await house.post("/client/zorv-listings/ZQ-2101/offers", request, layla)).body;
  // Sent without words; the file's id is then read from the newest message.
  expect(await sendLetter(asText(room_id), {}, layla)).toBe(200);
  const { attachment_node: paper } = asRecord(asList((await room(asText(room_id), layla)).messages).at(-1));
  // The sender may read the file, while the other member of the same firm is refused with 403.
  const statuses = [layla, yusuf].map(async (token) => (await house.get(`/documents/${paper}`, token)).status);
  expect(await Promise.all(statuses)).toEqual([200, 403]);
});

test("a member sells, another buys: both sign, neither reads the other, and each has a copy of their own", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  // Asks for the signature requests of one signer with that signer's own token, so each side's
  // list is fetched separately.
  const signaturesOf = async (client: string, token: string) => {
    const url = `/api/esign/requests?signer_kind=client&signer_ref=${client}`;
    const reply = await house.app.inject({ url, headers: { authorization: `Bearer ${token}` } });
    return asList(reply.json()).map(asRecord);
  };
  const typed = { signer_name: "A Name", signature_kind: "typed", signature_data: "A Name", consent: true };
  // `more` overrides the typed signature, so the same helper serves for drawn ones and for other
  // names.
  const sign = (id: unknown, token: string, more: object = {}) =>
    house.post(`/esign/requests/${id}/sign`, { ...typed, ...more }, token);

  await house.atDesk("/disposals/DP-1001/value", {});
  await house.atDesk("/disposals/DP-1001/send_mandate", {});
  // The sale can't be listed while its mandate is unsigned; the same call succeeds below once the
  // owner has signed.
  expect((await house.atDesk("/disposals/DP-1001/list", {})).status).toBe(409);
  const mandate = (await signaturesOf("CL-1001", layla)).at(-1);
  // Another client's attempt gets 404 and doesn't use up the request, which its own signer then
  // signs.
  expect([(await sign(mandate?.id, daniel)).status, (await sign(mandate?.id, layla)).status]).toEqual([404, 200]);
  expect((await house.atDesk("/disposals/DP-1001/list", {})).status).toBe(200);

  // A search that includes the unit number finds nothing, though the listing can be read by its
  // reference and names the building.
  const home = (await house.get("/client/zorv-listings?q=Ironwood%20Court%201108", daniel)).body;
  expect(home.items ?? []).toEqual([]);
  expect((await house.get("/client/zorv-listings/ZQ-8001", daniel)).body).toMatchObject({ building: "Ironwood Court" });
  const id = await buy("ZQ-8001");
  await atDesk(id, "next", { until: "terms_issued" });
  // The wording follows the stage: issued terms bind nobody yet, while the contract that replaces
  // them binds both sides once signed.
  expect((await room(id)).ack_text).toContain("binds neither side yet");
  await atDesk(id, "next", { until: "signing" });
  expect((await room(id)).ack_text).toContain("binds both sides once it is signed");

  const [buyers] = await signaturesOf("CL-1003", daniel);
  const sellers = (await signaturesOf("CL-1001", layla)).at(-1);
  const title = expect.stringMatching(/^Purchase contract, .*Ironwood Court, unit 1108$/);
  expect(buyers).toMatchObject({ deal_ref: id, status: "pending", title });
  // The seller's request carries no reference to the buyer's room.
  expect(sellers?.deal_ref).toBeUndefined();
  // Tries both ways to the seller's copy, the request and the document itself, with the buyer's
  // token.
  for (const path of [`/esign/requests/${sellers?.id}`, `/documents/${sellers?.node_id}/content`]) {
    expect((await house.get(path, daniel)).status).toBeGreaterThanOrEqual(403);
  }
  const contract = await opened(buyers?.node_id, daniel);
  // The hash in the request must match the very bytes that the buyer opens, so that what is signed
  // is what was read.
  expect(createHash("sha256").update(contract).digest("hex")).toBe(buyers?.doc_sha256);

  // A drawing of one light stroke on nothing.
  const drawing = await (await import("sharp"))
    .default({ create: { width: 90, height: 24, channels: 4, background: "#e8c87a55" } })
    .png()
    .toBuffer();
  const drawn = { signature_kind: "drawn", signature_data: `data:image/png;base64,${drawing.toString("base64")}` };
  // Data that isn't a usable picture is refused, and the request stays pending, as the next line
  // still signs it.
  expect((await sign(buyers?.id, daniel, { ...drawn, signature_data: "data:image/png;base64,AAAA" })).status).toBe(422);
  expect((await sign(buyers?.id, daniel, { ...drawn, signer_name: "Daniel Okafor" })).body.status).toBe("signed");
  expect((await sign(buyers?.id, daniel)).status).toBe(409);
  // One signature isn't enough: the contract counts as signed only when the seller follows.
  expect(await latest(id, "terms")).toMatchObject({ sign_status: { buyer_status: "signed", all_signed: false } });
  await sign(sellers?.id, layla, { signer_name: "Layla Haddad" });

  const status = asRecord((await latest(id, "terms")).sign_status);
  // The last signature moves the room to "signed" by itself, without a move by the Desk.
  expect([(await room(id)).status, status.all_signed]).toEqual(["signed", true]);
  const copy = (await pdfText(await opened(status.sealed_node_id, daniel))).join("\n");
  expect(copy).toContain("Daniel Okafor");
  // The buyer's sealed copy names its own signer, but of the seller it says only who represents
  // them.
  expect(copy).toContain("represented by Zorv Qent");
  expect(copy).not.toContain("Layla");
  for (const token of [daniel, layla]) {
    const [contract] = asList((await house.get("/platform-terms/history", token)).body.executed_contracts);
    // Both members find the contract under the same reference; it ends in 2 because the contract
    // is the second entry in the room's terms.
    expect(contract).toMatchObject({ title: expect.stringMatching(/^Purchase contract/), reference: `${id}-2` });
  }

  await atDesk(id, "next");
  const payment = await latest(id, "escrow_instructions");
  expect(await room(id)).toMatchObject({ status: "deposit_pending", status_label: "Deposit due" });
  // 2,900,000 AED times 10 percent is 29,000,000 in minor units, that is AED 290,000.00.
  expect(payment).toMatchObject({ status: "issued", amount_minor: 29_000_000, iban: expect.stringMatching(/^AE/) });
  // Points to the seller's document, which the buyer doesn't own. The 404 leaves the instruction
  // "issued", so the same payment can be answered properly next.
  const evidence = { client_transfer_ref: "T-1", evidence_node_id: sellers?.node_id };
  expect((await act(id, `escrow-instructions/${payment.id}/evidence`, evidence)).status).toBe(404);
  const own = { ...evidence, evidence_node_id: buyers?.node_id };
  expect((await act(id, `escrow-instructions/${payment.id}/evidence`, own)).status).toBe(200);
  // The instruction now waits with Finance, so a second receipt is refused until the first has
  // been judged.
  expect((await act(id, `escrow-instructions/${payment.id}/evidence`, own)).status).toBe(409);
  expect(await room(id)).toMatchObject({
    status_label: "Receipt with Finance",
    payments: { funding_state: "under_review" },
  });
  // Walking on to the end also settles the waiting receipt, as the confirmed funding shows.
  await atDesk(id, "next", { until: "completed" });
  expect(await room(id)).toMatchObject({ payments: { funding_state: "confirmed" } });
  expect((await house.get("/client/zorv-listings/ZQ-8001", daniel)).body.availability).toBe("Sold");
});

test("a seller who withdraws ends every purchase of their home; what is signed holds them", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const sale = "/client/disposals/DP-1007";
  const withdraw = async () => (await house.post(`${sale}/withdraw`, {}, layla)).status;
  const detail = async () => (await house.get(`${sale}/detail`, layla)).body;
  const signed = await buy("ZQ-8007");
  expect(await detail()).toMatchObject({ next_step: "An offer waits for your answer." });
  await atDesk(signed, "next", { until: "under_offer" });
  // The dot after AED stands for one character of any kind, so the test doesn't depend on which
  // sort of space the formatter puts there.
  const told = /^The price is agreed with a buyer: AED.2,900,000\. /;
  expect(await detail()).toMatchObject({ next_step: expect.stringMatching(told) });
  // Read straight from the store, as it is the event and its wording that count here and not how a
  // client receives it.
  expect(notifications.all(house.house.store)).toContainEqual(
    expect.objectContaining({
      event_type: "disposal.price_agreed",
      body: expect.stringMatching(/^AED.2,900,000 for /),
    }),
  );
  await atDesk(signed, "next", { until: "signed" });
  expect(await detail()).toMatchObject({
    withdrawable: false,
    next_step: expect.stringMatching(/^The contract is signed/),
  });
  // Once both sides have signed, the seller can no longer end the sale.
  expect(await withdraw()).toBe(409);
  // The buyer's withdrawal ends the signed purchase, so that a new one can begin for the same
  // home.
  await act(signed, "withdraw");

  const id = await buy("ZQ-8007", daniel, { offer_kind: "offer" });
  expect(await detail()).toMatchObject({ next_step: "An offer waits for your answer." });
  await atDesk(id, "next", { until: "signing" });
  expect(await detail()).toMatchObject({ next_step: "The contract waits for your signature." });
  // A contract that still waits for signatures doesn't hold the seller: the withdrawal succeeds,
  // the buyer's room is declined and the contract voided.
  expect(await withdraw()).toBe(200);
  expect(await room(id)).toMatchObject({
    status: "declined",
    terms: [{}, { sign_status: { buyer_status: "voided" } }],
  });
});

test("a paused sale can't be found or bid for until it is resumed; what is under way for it goes on", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const sale = "/client/disposals/DP-1007";
  // Pairs what a buyer can find with what the seller is told, as pausing has to change both.
  const standing = async () => [
    (await house.get("/client/zorv-listings?q=ZQ-8007", daniel)).body.total,
    (await house.get(`${sale}/detail`, layla)).body.next_step,
  ];
  await house.post(`${sale}/pause`, {}, layla);
  // The "" is the refused purchase: a paused sale opens no room. It is awaited first, and
  // `standing` is read after it.
  expect([await buy("ZQ-8007"), ...(await standing())]).toEqual(["", 0, "It rests until you resume it."]);
  await house.post(`${sale}/resume`, {}, layla);
  expect(await standing()).toEqual([1, expect.stringMatching(/^Your property is on the market/)]);

  const id = await buy("ZQ-8007");
  // Paused again, this time with an offer already in. The listing vanishes from the search, but
  // the seller is still told to answer the offer.
  await house.post(`${sale}/pause`, {}, layla);
  expect(await standing()).toEqual([0, "An offer waits for your answer."]);
  expect((await house.get("/client/zorv-listings/ZQ-8007", daniel)).body.availability).toBe("Reserved");
  // New interest is turned away with the reason, although the purchase under way may go on to its
  // end.
  const { body } = await house.post("/client/zorv-listings/ZQ-8007/interest", { note: "Has it a garden?" }, daniel);
  expect(body.detail).toBe("Its seller has paused the sale for now.");
  expect(await atDesk(id, "next", { until: "completed" })).toBe(200);
  expect((await house.get("/client/zorv-listings/ZQ-8007", daniel)).body.availability).toBe("Sold");
});

test("a settled home tells where it lies, unless the House doesn't know the place", async () => {
  // Changes the sale's record directly to give it a community whose place the House doesn't know,
  // and lists it without a mandate.
  disposals.change(house.house.store, "DP-1001", { community: "JLT", listing_ref: "ZQ-8001", status: "listed" });
  const points = async () => {
    const headers = { authorization: `Bearer ${daniel}` };
    const rows = (await house.app.inject({ url: "/api/client/rooms/CL-1003", headers })).json();
    // Compares types rather than figures: a row without a latitude gives "undefined", and the
    // exact point doesn't matter here.
    return asList(rows).map((each) => typeof asRecord(each).lat);
  };
  const bought = [await buy("ZQ-2101"), await buy("ZQ-8001")];
  // Before signing, neither row gives a place, not even the home whose community is known.
  expect(await points()).toEqual(["undefined", "undefined"]);
  for (const id of bought) expect(await atDesk(id, "next", { until: "signed" })).toBe(200);
  // Sorted so that the order of the rows doesn't matter; just one of the two homes has a point to
  // show.
  expect((await points()).sort()).toEqual(["number", "undefined"]);
});

test("a client sees their own rooms alone, also one that an older House kept", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const { store } = house.house;
  // Has none of the lists a newer room carries, such as offers, papers or payments. Reading it
  // must cope with their absence.
  const record = {
    id: "DR-900",
    account_id: "",
    created_at: "2026-11-02T08:00:00Z",
    ref: "ZQ-2101",
    status: "qualification",
  };
  const seat = store.first<{ account_id: string }>("select account_id from seats where ref = 'CL-1001'");
  const older = { ...record, account_id: seat?.account_id ?? "" };
  // Written into the table itself, as going through `rooms` might fill in what an older record
  // lacks.
  store.insert("records", { kind: "room", id: "DR-900", account_id: older.account_id, record: JSON.stringify(older) });
  expect(await room("DR-900", layla)).toMatchObject({ status_label: "Under review by the desk", timeline: [] });
  // For another client the room counts as not found, so the reply doesn't give away that it
  // exists.
  expect((await house.get("/client/room/DR-900", daniel)).status).toBe(404);
  const reply = await house.app.inject({
    url: "/api/client/rooms/CL-1001",
    headers: { authorization: `Bearer ${layla}` },
  });
  const statuses = asList(reply.json()).map((each) => asRecord(each).status);
  // Both sides are sorted, so only the set of rooms counts and not their order. The inserted room
  // is among them, beside those the test House starts with.
  expect(statuses.sort()).toEqual(
    [
      "declined",
      "deposit_pending",
      "pending_house_acceptance",
      "pending_house_acceptance",
      "qualification",
      "signed",
      "signed",
      "signing",
    ].sort(),
  );
});
