import { asText } from "../../src/session/requests/replyFields";
import type { Kept } from "../jsonRecords";
import { type Disposal, disposals, isOnSale } from "../mandates/disposals";
import { Refusal } from "../refusal";
import { enquiries } from "../requests/enquiries";
import { agreedOffer, type Offer, offerMoves, versionsOf } from "../requests/offers";
import { givenFigure } from "../requests/offerTerms";
import { hasConcluded, rooms } from "../rooms/rooms";
import type { Routes } from "../routes";
import { findSignature } from "../signatures/signatureRequests";
import type { Store } from "../store";

const moves: Record<string, string> = { accept: "accept", decline: "reject", counter: "counter" };
const awaited: ReadonlySet<Offer["status"]> = new Set(["proposed", "acknowledged", "referred"]);

/** What buyers offer for a home, each in a room of their own, the latest first. Their names stay with the House. */
export function offersOn(store: Store, sale: Kept<Disposal>) {
  if (!sale.listing_ref) return [];
  return rooms
    .all(store)
    .filter(({ ref }) => ref === sale.listing_ref)
    .flatMap((room) =>
      versionsOf(store, room)
        .filter(({ side }) => side !== "house")
        .map((offer) => ({
          offer,
          ref: `${room.id}-${offer.v ?? 1}`,
          actionable: isOnSale(sale) && !hasConcluded(room) && awaited.has(offer.status),
        })),
    )
    .sort((one, other) => other.offer.created_at.localeCompare(one.offer.created_at));
}

const openRoomsFor = (store: Store, { listing_ref }: Kept<Disposal>) =>
  rooms.all(store).filter((room) => room.ref === listing_ref && !hasConcluded(room));

/** The offer on which it is agreed with a buyer. */
export const agreedOfferOn = (store: Store, sale: Kept<Disposal>): Offer | undefined =>
  openRoomsFor(store, sale)
    .map((room) => agreedOffer(store, room))
    .find(Boolean);

export const isUnderOffer = (store: Store, sale: Kept<Disposal>) => agreedOfferOn(store, sale) !== undefined;

/** How far the seller is with signing the contract; undefined while there is none. */
export const sellersSignature = (store: Store, sale: Kept<Disposal>) =>
  openRoomsFor(store, sale)
    .map(({ terms }) => findSignature(store, terms.at(-1)?.seller_sign_request_id)?.status)
    .find(Boolean);

/** What both sides have signed holds them: the sale no longer ends on the seller's word alone. */
export const isUnderContract = (store: Store, sale: Kept<Disposal>) =>
  openRoomsFor(store, sale).some(({ terms }) => terms.some(({ status }) => status === "signed"));

/** A member who sells reads the offers and says what the House is to answer; it does so at once, in the buyer's room. */
export const saleOfferRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  members.get("/client/disposals/:id/offers", ({ seat, id }) => ({
    items: offersOn(store, disposals.require(store, id, seat)).map(({ offer, ref, actionable }) => ({
      ref,
      amount_aed: offer.price_aed,
      expires_at: offer.expires_at,
      status: offer.status,
      actionable,
    })),
  }));

  members.post("/client/disposals/:id/offers/:ref/instruction", ({ seat, id, given }) => {
    const instruction = asText(given.instruction);
    const move = Object.hasOwn(moves, instruction) && moves[instruction];
    if (!move) throw new Refusal(400, "Accept the offer, decline it or counter it.");
    const found = offersOn(store, disposals.require(store, id, seat)).find(({ ref }) => ref === given.ref);
    if (!found) throw new Refusal(404, "That offer is no longer there.");
    if (!found.actionable) throw new Refusal(409, "That offer no longer waits for your answer.");
    const price_aed = givenFigure(given.counter_price_aed, "the counter figure") ?? 0;
    if (instruction === "counter" && price_aed <= 0) throw new Refusal(400, "Enter the counter figure in AED.");
    store.inTransaction(() => {
      offerMoves.make(house, found.offer.id, move, instruction === "counter" ? { price_aed } : {});
      const note = asText(given.note).trim();
      // For the Desk alone: the buyer reads the House's words, not the seller's.
      if (note) {
        const { account_id } = seat;
        enquiries.create(store, { account_id, ref: "", note: `On offer ${found.ref}: ${note}`, status: "open" });
      }
    });
    return {};
  });
};
