/*
 * Fills a store with sample purchases for one client, and separately puts offers that lack a room
 * into one. Each sample starts as a new room with a first offer version, which stepTowards or
 * concludeRoom then takes on. Calls that let days pass stand between those steps, so moving a step
 * changes how long ago it seems to have happened. An offer without a room joins the client's open
 * room for that home or gets a new one, and a new room for a sold home is ended at once.
 */
import { findSeatByCode } from "../accounts";
import { listingBehind } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { letDaysPass } from "../passingTime";
import { addVersion, agreedOffer, endingOf, isOpen, offers, versionsOf } from "../requests/offers";
import { isoIn, type Store } from "../store";
import { writeLetter } from "./letters";
import { concludeRoom, endPurchase, stepTowards } from "./nextStep";
import { createRoom, findOpenRoom, moveRoom, OFFER_RECORDED, type Room, rooms } from "./rooms";

const kinds = ["room", "offer", "letter", "signature", "deal_paper", "contract"];

/** A second home of hers whose contract is signed. */
export function seedSignedRoom(store: Store): void {
  // Without this seat nobody could own the room, so nothing is written.
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  const room = createRoom(store, layla, "ZQ-2108");
  addVersion(store, room, {
    ...{ kind: "buy_request", price_aed: 6_900_000, financing_type: "cash", deposit_pct: 10 },
    ...{ buyer_entity_type: "individual", target_closing_date: isoIn(45 * 24 * 60).slice(0, 10), conditions: null },
  });
  stepTowards(store, room.id, "signed");
}

/** What the first client is buying: in negotiation, awaiting her signature or her deposit, signed, and given up. */
export function seedRooms(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  // The days add up: 20 + 12 + 6 + 4 + 1 puts 43 behind the first two requests, 11 behind the one
  // that comes to pay, and 5 behind the last two.
  const later = (days: number) => letDaysPass(store, days, { account_id: layla.account_id, kinds });
  const cash = { financing_type: "cash", deposit_pct: 10, buyer_entity_type: "individual" };
  // The room is still at pending_house_acceptance when this returns; the steps below take it
  // further.
  const request = (ref: string, price_aed: number): Kept<Room> => {
    const room = createRoom(store, layla, ref);
    const closing = { target_closing_date: isoIn(60 * 24 * 60).slice(0, 10), conditions: null };
    addVersion(store, room, { ...cash, ...closing, kind: "buy_request", price_aed });
    writeLetter(store, room, { author_kind: "system", body: "The room is open" });
    return room;
  };

  const signed = request("ZQ-2125", 2_000_000);
  const declined = request("ZQ-2113", 1_300_000);
  later(20);
  stepTowards(store, signed.id, "terms_acknowledged");
  concludeRoom(store, declined, "declined", "The seller has kept the home");
  later(12);
  stepTowards(store, signed.id, "signed");
  const paying = request("ZQ-2117", 2_500_000);
  stepTowards(store, paying.id, "terms_acknowledged");
  later(6);
  stepTowards(store, paying.id, "deposit_pending");

  const signing = request("ZQ-2120", 3_900_000);
  const talking = request("ZQ-2115", 10_400_000);
  writeLetter(store, talking, {
    author_kind: "desk",
    body: "Thank you. I have taken your price to the owners and come back to you within the week.",
  });
  later(4);
  stepTowards(store, signing.id, "signing");
  // Her own request is the only offer in this room so far, so it has to be marked before the
  // House's version is added.
  const [first] = offers.of(store, layla).filter(({ room_id }) => room_id === talking.id);
  if (first) offers.change(store, first.id, { status: "countered" });
  // The price is in whole dirhams but the incentive is in minor units, so 4_100_000 is AED 41,000.
  addVersion(store, talking, {
    ...cash,
    side: "house",
    kind: "offer",
    price_aed: 10_900_000,
    target_closing_date: isoIn(37 * 24 * 60).slice(0, 10),
    conditions: "Vacant on transfer. The garden furniture stays.",
    incentives: [{ label: "Service charges paid until June 2027", value_minor: 4_100_000 }],
    expires_at: isoIn(7 * 24 * 60),
  });
  const paper = { id: `${talking.id}-D1`, category: "funding", state: "requested" as const };
  const licence = { id: `${talking.id}-D2`, category: "company", state: "rejected" as const };
  // The status stays as it was; the move is made for its timeline entry and the papers. The room
  // is read afresh because moveRoom writes back the timeline it is given with one entry added, and
  // an older copy could undo what was written since.
  moveRoom(store, rooms.require(store, talking.id), "pending_house_acceptance", {
    note: "The desk has made an offer",
    papers: [
      { ...paper, label: "Source of funds letter" },
      {
        ...licence,
        label: "Trade licence of the buying company",
        client_note: "This one ended in March. Please send the renewed licence.",
      },
    ],
  });
  writeLetter(store, talking, {
    author_kind: "desk",
    kind: "request",
    body: "The owners would go to AED 10.9 million. For that we still need the two documents named below Documents.",
  });
  later(1);
}

/** Older Houses kept plain offers without a room. What a later purchase of the same home took the place of stays so. */
export function giveOffersRooms(store: Store): void {
  // Taken before the loop, so that rooms created in it never count as a later purchase, and so
  // that its length tells old rooms from new ones further down.
  const purchases = rooms.all(store);
  for (const offer of offers.all(store)) {
    const { account_id, ref, created_at } = offer;
    const later = purchases.find(
      (room) => room.account_id === account_id && room.ref === ref && room.created_at > created_at,
    );
    // An open offer is passed over only if the later purchase has an agreed offer; a closed one is
    // passed over as soon as there is a later purchase.
    if (offer.room_id || (later && (!isOpen(offer) || agreedOffer(store, later)))) continue;
    // Two offers of one client for one home share a room: the second finds the one that was
    // created for the first. A new room takes the offer's own date.
    const room = findOpenRoom(store, offer, ref) ?? createRoom(store, offer, ref, OFFER_RECORDED, created_at);
    // Counted before the offer joins, so the first in an empty room becomes version 1 and one that
    // joins two others becomes version 3.
    offers.change(store, offer.id, { room_id: room.id, v: versionsOf(store, room).length + 1 });
  }
  // What had ended by then is no purchase in motion.
  for (const room of rooms.all(store).slice(purchases.length)) {
    // The slice holds just the rooms created above as long as rooms.all lists new rooms after the
    // old ones.
    const isSold = listingBehind(store, room.ref).availability === "Sold";
    if (isSold || endingOf(store, room)) endPurchase(store, room, "The home is sold");
  }
}
