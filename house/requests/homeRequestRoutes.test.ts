/*
 * Runs the requests for homes against a test house that is opened afresh for each test. Members
 * ask, offer and buy through the client's paths, the Desk answers with its moves, and the tests
 * read back what the member then sees. The helpers share house and daniel, which beforeEach sets,
 * so they work only inside a running test. Several of them act on the latest record or the first
 * interest, so the order in which a test makes its records matters.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { findSeatByCode } from "../accounts";
import { notifications } from "../notifications/notifications";
import { giveOffersRooms } from "../rooms/seedRooms";
import { openTestHouse, type TestHouse } from "../testHouse";
import { offers } from "./offers";

let house: TestHouse;
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

const home = "/client/zorv-listings/ZQ-2101";
const ask = (path: string, body: object = {}, at = home) => house.post(`${at}/${path}`, body, daniel);
const terms = { financing_type: "cash", deposit_pct: 10, target_closing_date: null, conditions: null };
/**
 * The fields in more come last, so a test can spoil or replace one field of an otherwise valid
 * request, as { price_aed: 0 } does.
 */
const buy = (more: object = {}, at = home) =>
  ask(
    "offers",
    { offer_kind: "buy_request", buyer_entity_type: "individual", price_aed: 2_900_000, ...terms, ...more },
    at,
  );

const interests = async () => {
  const headers = { authorization: `Bearer ${daniel}` };
  return (await house.app.inject({ url: "/api/client/zorv-listings/interests/mine", headers })).json();
};

/** The latest record of a kind, as the Desk sees it. */
const latest = async (path: string) => (await house.desk.inject(`/${path}`)).json()[path][0];
/**
 * Looks the record up anew at each call, so after another offer the same call reaches the newer
 * one. It gives back the status alone, which lets a test expect a refusal as easily as a success.
 */
const decide = async (path: string, move: string, given: object = {}) =>
  (await house.atDesk(`/${path}/${(await latest(path)).id}/${move}`, given)).status;

test("an enquiry goes to the Desk, and its answer back to the member", async () => {
  expect((await ask("interest", { note: "[PROPERTY ENQUIRY] What is the service charge?" })).status).toBe(200);
  expect(await interests()).toEqual([{ ref: "ZQ-2101", status: "open" }]);
  // A reply without text is refused and has to leave the enquiry as it was: the next line answers
  // the same one, and reply starts only from open or acknowledged.
  expect(await decide("enquiries", "reply")).toBe(400);
  expect(await decide("enquiries", "reply", { reply: "AED 17 a square foot." })).toBe(200);
  expect(await interests()).toEqual([{ ref: "ZQ-2101", status: "closed", house_reply: "AED 17 a square foot." }]);
  const told = notifications.all(house.house.store).at(-1);
  expect(told).toMatchObject({ body: "AED 17 a square foot.", entity_id: "ZQ-2101" });
});

test("a question about an offer is answered in its room, not by a wish for papers", async () => {
  // price_minor counts hundredths of a dirham: 280_000_000 / 100 is an offer of AED 2,800,000.
  await ask("offers", { price_minor: 280_000_000, currency: "AED", ...terms });
  await decide("offers", "ask", { note: "Can you close in March?" });
  // This enquiry is newer than the Desk's question, yet offer_status comes from the offer alone,
  // so the question still waits for its answer.
  await ask("interest", { note: "[DOCUMENT PACK REQUEST] Please release the brochure." });
  expect(await interests()).toMatchObject([{ offer_status: "clarification_requested" }]);
  await inRoom(`offers/${(await latest("offers")).id}/clarify-reply`, { body: "Yes, on the 9th." });
  // The list shows an acknowledged offer as proposed; offer_acknowledged_at is what tells the
  // member that somebody has read it.
  expect(await interests()).toMatchObject([{ offer_status: "proposed", offer_acknowledged_at: expect.any(String) }]);
});

test("whoever has bought a home isn't told that an offer for it is accepted", async () => {
  const { room_id } = (await buy()).body;
  await house.atDesk(`/rooms/${room_id}/next`, { until: "signed" });
  expect(await interests()).toMatchObject([{ offer_status: "accepted", room_id }]);
  await house.atDesk(`/rooms/${room_id}/next`, { until: "completed" });
  // toEqual instead of toMatchObject, because the point is what is gone: once the room is
  // completed, the row has no offer_status left.
  expect(await interests()).toEqual([{ ref: "ZQ-2101", status: "closed", room_id }]);
});

test("a purchase request opens a room, and a second one needs to replace the first", async () => {
  const first = await buy();
  expect(first.body).toMatchObject({ room_status: "pending_house_acceptance", existing_room: false });
  const { room_id } = first.body;
  const headers = { authorization: `Bearer ${daniel}` };
  const rooms = await house.app.inject({ url: "/api/client/rooms/CL-1003", headers });
  expect(rooms.json()).toMatchObject([{ id: room_id, status: "pending_house_acceptance", beds: 2 }]);
  // The first request is still open and this one doesn't say replace_live, so it is refused and
  // the first one stays.
  expect((await buy()).status).toBe(409);
  // Now the first version is withdrawn and the new one joins the same room as version 2.
  expect((await buy({ replace_live: true })).body).toMatchObject({ room_id, existing_room: true });
  expect(await interests()).toMatchObject([{ ref: "ZQ-2101", offer_status: "proposed", room_id }]);

  await decide("offers", "acknowledge");
  expect(await interests()).toMatchObject([
    { offer_status: "proposed", offer_acknowledged_at: expect.stringMatching(/^20/) },
  ]);
  await decide("offers", "reject", { note: "The seller has changed her mind." });
  expect(await interests()).toMatchObject([
    { offer_status: "rejected", house_reply: "The seller has changed her mind." },
  ]);
  // The price was refused, not the purchase.
  expect((await buy()).body).toMatchObject({ room_id, existing_room: true });
  // Declining the room goes further than rejecting the offer in it: the room no longer counts as
  // open, so the next purchase gets a new one.
  await house.atDesk(`/rooms/${room_id}/decline`, {});
  const { body } = await buy();
  expect([body.existing_room, body.room_id === room_id]).toEqual([false, false]);
  await decide("offers", "accept");
  // replace_live only replaces what is still open. An accepted offer in an open room blocks the
  // next one whatever the flag says.
  expect((await buy({ replace_live: true })).status).toBe(409);
});

test("a plain offer that the House answers with another can be accepted in its room", async () => {
  const given = { price_minor: 280_000_000, currency: "AED", ...terms };
  await ask("offers", given);
  // The Desk's form sends its figures as text, and the counter move reads the price from it:
  // "2950000" becomes 295_000_000 in price_minor below.
  await decide("offers", "counter", { price_aed: "2950000", conditions: "Vacant on transfer" });
  const [{ room_id, offer_status }] = await interests();
  // The House's version 2 doesn't count for the member's list until they accept it, so the status
  // here is that of their own version 1.
  expect(offer_status).toBe("countered");
  const room = async () => (await house.get(`/client/room/${room_id}`, daniel)).body;
  const { offers } = await room();
  expect(offers).toMatchObject([
    { v: 1, side: "client", price_minor: 280_000_000 },
    { v: 2, side: "house", price_minor: 295_000_000, conditions: "Vacant on transfer", status: "proposed" },
  ]);
  expect(notifications.all(house.house.store).at(-1)).toMatchObject({ target_panel_filters: { room_id } });
  await house.post(
    `/client/room/${room_id}/offers/${asRecord(asList(offers)[1]).id}/accept`,
    { confirm: true },
    daniel,
  );
  expect(await room()).toMatchObject({ status: "under_offer" });
  // Version 2 has been accepted and counts from now on, so the list takes its status from there.
  expect(await interests()).toMatchObject([{ offer_status: "accepted", room_id }]);
});

test("a plain offer that the House accepts goes on in its room, where its terms can follow", async () => {
  await ask("offers", { price_minor: 280_000_000, currency: "AED", ...terms });
  await decide("offers", "accept");
  const [{ room_id, offer_status }] = await interests();
  expect(offer_status).toBe("accepted");
  expect((await house.get(`/client/room/${room_id}`, daniel)).body).toMatchObject({
    status: "under_offer",
    offers: [{ v: 1, side: "client", status: "accepted", price_minor: 280_000_000 }],
  });
  expect(notifications.all(house.house.store).at(-1)).toMatchObject({ target_panel_filters: { room_id } });
  // An accepted plain offer mustn't leave the room stuck: the Desk can take the next step from
  // under_offer.
  expect((await house.atDesk(`/rooms/${room_id}/next`, {})).status).toBe(200);
});

/**
 * Finds an offer by its price alone, so a test that uses this gives the offers it looks for
 * different prices. Undefined if none matches.
 */
const offerOf = async (price_aed: number) =>
  asList((await house.atDesk("/offers")).body.offers)
    .map(asRecord)
    .find((offer) => offer.price_aed === price_aed);
/**
 * Without offer_kind the request counts as a plain offer, which replaces the member's former one
 * unasked.
 */
const offer = (price_aed: number, at = home, token = daniel) =>
  house.post(`${at}/offers`, { ...terms, price_minor: price_aed * 100, currency: "AED" }, token);
/**
 * Takes the room of Daniel's first interest, so he needs at least one home under way, and the one
 * meant has to come first.
 */
const inRoom = async (path: string, body: object = {}) => {
  const [{ room_id }] = await interests();
  return (await house.post(`/client/room/${room_id}/${path}`, body, daniel)).status;
};

test.each<[string, next: () => Promise<unknown>]>([
  ["another offer", () => offer(1_600_000)],
  ["a purchase request", () => buy({ price_aed: 1_600_000, replace_live: true })],
  ["the House’s own", () => decide("offers", "counter", { price_aed: "1600000" })],
])("once %s has taken its place, an offer binds nobody, whatever becomes of the next one", async (_, next) => {
  const accept = async (price: number) =>
    (await house.atDesk(`/offers/${(await offerOf(price))?.id}/accept`, {})).status;
  // Layla's offer for the same home is the control: nothing that Daniel or the House does about
  // his offers may change it.
  await offer(1_550_000, home, await house.signIn("ZQ-LAYLA-FAMILY"));
  await offer(1_500_000);
  expect((await buy({ price_aed: 1_600_000 })).status).toBe(409);
  await next();
  const second = await offerOf(1_600_000);
  // The House's own version is for its client to accept, since the Desk's moves refuse it; the
  // other two are for the Desk.
  if (second?.side === "house") await inRoom(`offers/${second.id}/accept`, { confirm: true });
  else await accept(1_600_000);
  // The three calls run from left to right. The replaced offer can't be accepted while its
  // successor is agreed, and still can't once Daniel has withdrawn and the home has no buyer.
  expect([await accept(1_500_000), await inRoom("withdraw"), await accept(1_500_000)]).toEqual([409, 200, 409]);
  expect(await offerOf(1_550_000)).toMatchObject({ status: "proposed" });
});

test.each([
  ["is declined", () => decide("offers", "reject"), "Offer declined"],
  ["has expired", () => decide("offers", "expire"), "Offer expired"],
  [
    "is taken back",
    async () => expect(await inRoom(`offers/${(await latest("offers")).id}/withdraw`)).toBe(200),
    "Offer withdrawn",
  ],
])("once an offer %s, its room says so, and nothing more when the home is sold to another", async (_, end, label) => {
  // Each way of ending the offer leaves its room in place, so the same room can be read before and
  // after the sale to Layla.
  const { room_id } = (await offer(1_500_000)).body;
  await end();
  const room = async () => (await house.get(`/client/room/${room_id}`, daniel)).body;
  const { status_label, updated, timeline } = await room();
  expect(status_label).toBe(label);
  // The number of messages so far; slicing from it later leaves only those that the sale to Layla
  // has caused.
  const told = notifications.all(house.house.store).length;
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const bought = (await house.post(`${home}/offers`, { ...terms, price_aed: 2_900_000 }, layla)).body.room_id;
  await house.atDesk(`/rooms/${bought}/next`, { until: "completed" });
  // Label, time and timeline are compared with those read before the sale: somebody else's
  // purchase must leave no trace in a room whose offer had already ended.
  expect(await room()).toMatchObject({ status: "declined", status_label, updated, timeline });
  const news = notifications.all(house.house.store).slice(told);
  expect(news).not.toContainEqual(expect.objectContaining({ target_panel_filters: { room_id } }));
});

test("who withdraws their interest in a home has taken back what they offered, too", async () => {
  await offer(1_500_000);
  expect(await inRoom("withdraw")).toBe(200);
  expect(await latest("offers")).toMatchObject({ status: "withdrawn" });
});

test("an older House’s offers get the rooms that they lack, but for what a purchase has taken the place of", async () => {
  const { store } = house.house;
  const bought = (await buy()).body.room_id;
  // An empty room_id marks an offer from before offers had rooms. The fixed created_at lets the
  // test check that the new room takes its date from the offer, not from the moment it is made.
  const old = {
    ...terms,
    kind: "offer",
    price_aed: 2_000_000,
    room_id: "",
    created_at: "2026-03-01T08:00:00Z",
  } as const;
  const account_id = findSeatByCode(store, "ZQ-DANIEL-CREEK")?.account_id ?? "";
  // ZQ-2101 already has the purchase's room, so its old offer gets none. The two for ZQ-2103 share
  // one room as versions 1 and 2, in the order they are created here. The one for ZQ-2105 gets a
  // room that reads as ended.
  const states = [
    ["ZQ-2101", "withdrawn"],
    ["ZQ-2103", "withdrawn"],
    ["ZQ-2103", "referred"],
    ["ZQ-2105", "rejected"],
  ] as const;
  for (const [ref, status] of states) offers.create(store, { ...old, ref, status, account_id });
  giveOffersRooms(store);
  const rows = asList(
    (
      await house.app.inject({ url: "/api/client/rooms/CL-1003", headers: { authorization: `Bearer ${daniel}` } })
    ).json(),
  );
  // For an array toMatchObject checks the length too, so a fourth room, made for the old offer on
  // ZQ-2101, would fail here.
  expect(rows).toMatchObject([
    { id: bought },
    { status_label: "Pending House Acceptance", updated: old.created_at },
    { status: "declined", status_label: "Offer declined" },
  ]);
  const { offers: versions } = (await house.get(`/client/room/${asRecord(rows[1]).id}`, daniel)).body;
  expect(versions).toMatchObject([
    { v: 1, status: "withdrawn" },
    { v: 2, status: "referred" },
  ]);
});

test("whoever gives up a purchase is bound by no offer of theirs for the home, not even by one from before its room", async () => {
  await offer(1_500_000);
  const id = asText((await offerOf(1_500_000))?.id);
  await buy({ replace_live: true });
  // Older Houses left it open.
  offers.change(house.house.store, id, { status: "proposed" });
  // Withdrawing has to end every open offer of Daniel's for the home, not just the purchase
  // request; otherwise the Desk could still accept the reopened one.
  await inRoom("withdraw");
  expect((await house.atDesk(`/offers/${id}/accept`, {})).status).toBe(409);
});

test("the House can’t accept an offer that has lapsed unread", async () => {
  await buy();
  await decide("offers", "reject");
  // The offer stands for two days and the house then moves on by three. It is read as expired from
  // then on, and accept starts only from an open status.
  const expires_at = new Date(Date.now() + 2 * 24 * 3_600_000).toISOString();
  await inRoom("offers", { ...terms, price_minor: 280_000_000, incentives: [], expires_at });
  await house.atDesk("/pass-time", { days: 3 });
  expect(await decide("offers", "accept")).toBe(409);
});

test("an offer opens a room, which the next one for the home joins, also for a home that is reserved", async () => {
  const { room_id } = (await offer(2_800_000)).body;
  expect((await buy({ replace_live: true })).body).toMatchObject({ room_id, existing_room: true });
  expect((await offer(2_800_000)).body.room_id).toBe(room_id);

  await house.atDesk("/homes/ZQ-2102/reserve", {});
  const reserved = "/client/zorv-listings/ZQ-2102";
  expect((await house.get(reserved, daniel)).body.availability).toBe("Reserved");
  // A reserved home still takes plain offers, which go to the seller, but it can't be bought
  // outright.
  expect([(await offer(2_800_000, reserved)).status, (await buy({}, reserved)).status]).toEqual([200, 422]);
  await house.atDesk("/homes/ZQ-2102/sell", {});
  // Once it is sold, even a plain offer is refused.
  expect((await offer(2_800_000, reserved)).status).toBe(410);
});

// The first two prices lie below the least of AED 1, 1e300 lies beyond the whole numbers that can
// be counted exactly, and a deposit ends at 100%. The others name a way of paying, a day and a
// document that the House doesn't accept.
test.each([
  { price_aed: 0 },
  { price_aed: 0.001 },
  { price_aed: 1e300 },
  { deposit_pct: 101 },
  { financing_type: "shells" },
  { target_closing_date: "2027-13-40" },
  { proof_of_funds_node_id: "doc_of_another" },
])("a purchase request with %o records nothing", async (wrong) => {
  expect((await buy(wrong)).status).toBeGreaterThanOrEqual(400);
  expect(await interests()).toEqual([]);
});
