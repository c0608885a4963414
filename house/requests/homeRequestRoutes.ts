/*
 * Answers what members ask about homes. A post passes through onHome, which checks the member's
 * role and the home before it runs the answer in one transaction. A purchase request or a plain
 * offer first ends the member's open offers for that home, then joins their open room for it, or a
 * new one, as its next version. The list of interests reads all this back, one row for each home.
 */
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { readinessOf } from "../clients/kycPapers";
import { readableHome } from "../homes/listingRoutes";
import { findListing, standingOf } from "../homes/listings";
import type { Listing } from "../homes/openingListings";
import type { Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { createRoom, findOpenRoom, OFFER_RECORDED, rooms } from "../rooms/rooms";
import type { Routes } from "../routes";
import type { Store } from "../store";
import { requireOwnDocument } from "../vault/documents";
import { enquiries } from "./enquiries";
import { addVersion, agreedOffer, type Offer, offers, openOffers } from "./offers";
import { readOfferTerms } from "./offerTerms";
import { requestViewing, shownViewing } from "./viewings";

/** One price at a time binds a member for a home: the next one takes the place of what nobody has accepted. */
function endFormerOffers(store: Store, seat: Seat, { ref }: Listing, mayReplace: boolean): void {
  const room = findOpenRoom(store, seat, ref);
  // This comes before mayReplace is looked at: an accepted offer can't be replaced, not even by a
  // request that says replace_live.
  if (room && agreedOffer(store, room)) {
    throw new Refusal(409, "The House has accepted your purchase request for this home.");
  }
  const former = openOffers(store, seat, ref);
  if (former.length > 0 && !mayReplace) throw new Refusal(409, "You already have a live offer for this home.");
  // The former offers can be of either side. The member takes back their own, while the House's
  // counts as answered with another price.
  for (const { id, side } of former) offers.change(store, id, { status: side === "house" ? "countered" : "withdrawn" });
}

function requestPurchase(store: Store, seat: Seat, home: Listing, given: ReplyRecord): object {
  if (home.availability !== "Available") {
    throw new Refusal(422, `This home is ${home.availability.toLowerCase()}, so it can’t be bought at present.`);
  }
  const proof = asText(given.proof_of_funds_node_id);
  // Whatever isn't "corporate" counts as an individual. A proof is optional, but one that is named
  // has to be the member's own document.
  const request = {
    ...readOfferTerms(given),
    buyer_entity_type: given.buyer_entity_type === "corporate" ? "corporate" : "individual",
    proof_of_funds_node_id: proof ? requireOwnDocument(store, seat, proof).id : undefined,
  };
  // Everything that can be wrong with the request has been read by now, so a bad field is refused
  // before any former offer ends.
  endFormerOffers(store, seat, home, given.replace_live === true);
  // Kept apart from room so that the answer can say whether the room was there before.
  const former = findOpenRoom(store, seat, home.ref);
  const room = former ?? createRoom(store, seat, home.ref);
  addVersion(store, room, { ...request, kind: "buy_request" });
  const kyc_readiness = readinessOf(store, seat, request.buyer_entity_type === "corporate");
  return { room_id: room.id, room_status: room.status, existing_room: former !== undefined, kyc_readiness };
}

function makeOffer(store: Store, seat: Seat, home: Listing, given: ReplyRecord): object {
  const offer = { ...readOfferTerms(given), kind: "offer" as const };
  endFormerOffers(store, seat, home, true);
  // Unlike a purchase, this doesn't ask whether the home is available, so an offer for a reserved
  // one gets its room too.
  const room = findOpenRoom(store, seat, home.ref) ?? createRoom(store, seat, home.ref, OFFER_RECORDED);
  addVersion(store, room, offer);
  return { room_id: room.id, note: "Your offer is with Zorv Qent, who takes it to the seller." };
}

/** What a member has under way for a home: their latest words about it, and their latest offer. */
function interestOf(
  store: Store,
  ref: string,
  enquiry?: Kept<{ status: string; house_reply?: string }>,
  offer?: Kept<Offer>,
): object {
  const room_id = offer?.room_id;
  // Whoever has bought it has no offer any more.
  if (room_id && rooms.require(store, room_id).status === "completed") return { ref, status: "closed", room_id };
  const isAcknowledged = offer?.status === "acknowledged";
  // The Desk's note on an offer goes before its answer to an enquiry. An offer moved without a
  // note stores an empty reply, and || then falls back to the enquiry's.
  return {
    ref,
    status: enquiry?.status ?? "open",
    offer_status: isAcknowledged ? "proposed" : offer?.status,
    offer_acknowledged_at: offer?.acknowledged_at,
    room_id,
    house_reply: offer?.house_reply || enquiry?.house_reply,
  };
}

/** What a member asks the House about a home: to hear more, to see it, to make an offer, to buy it. */
export const homeRequestRoutes: Routes = ({ members }, { store }) => {
  members.get("/client/zorv-listings/interests/mine", ({ seat }) => {
    const asked = enquiries.of(store, seat);
    // The House's own version counts once the member has taken it.
    const offered = offers.of(store, seat).filter(({ side, status }) => side !== "house" || status === "accepted");
    // Homes with an offer come first, then those only asked about; a home in both appears once.
    // Enquiries without a home are for the Desk and are left out.
    const refs = new Set([...offered, ...asked].map(({ ref }) => ref).filter(Boolean));
    const isAbout = (ref: string) => (record: { ref: string }) => record.ref === ref;
    return Array.from(refs, (ref) =>
      interestOf(store, ref, asked.findLast(isAbout(ref)), offered.findLast(isAbout(ref))),
    );
  });

  /** What clients alone can ask of a home that isn't sold. */
  const onHome = (path: string, answer: (seat: Seat, home: Listing, given: ReplyRecord) => object) =>
    members.post(`/client/zorv-listings/:ref/${path}`, ({ seat, given }) => {
      // The role is checked before the home is looked up, so a partner gets the same refusal for
      // any ref.
      if (seat.role !== "client") throw new Refusal(403, "partner_buyer_paths_closed");
      const home = readableHome(store, seat, given);
      if (home.availability === "Sold") throw new Refusal(410, "This home has been sold.");
      if (!findListing(store, home.ref)) throw new Refusal(422, "Its seller has paused the sale for now.");
      // Ending the former offers and adding the new one belong together: if a later step throws,
      // the member mustn't be left without either.
      return store.inTransaction(() => {
        standingOf(store, home.ref);
        return answer(seat, home, given);
      });
    });

  onHome("interest", ({ account_id }, { ref }, given) => {
    // The note may be empty: then the member only registers interest, and the Desk's entry gets
    // that as its title.
    const note = asText(given.note).trim();
    enquiries.create(store, { account_id, ref, note, status: "open" });
    return {};
  });

  onHome("viewings", (seat, home, given) => ({
    viewing: shownViewing(requestViewing(store, seat, home, given)),
  }));

  // Only the exact word "buy_request" starts a purchase; with any other offer_kind, or none, it is
  // a plain offer.
  onHome("offers", (seat, home, given) =>
    given.offer_kind === "buy_request"
      ? requestPurchase(store, seat, home, given)
      : makeOffer(store, seat, home, given),
  );
};
