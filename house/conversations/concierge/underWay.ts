/*
 * Words in a sentence how one home stands for the member who asks, from sales, rooms, offers and
 * viewings in the store. stateOf tries the closest tie first: own sale, open deal room, completed
 * purchase, another's accepted offer, then the listed availability. noteOn builds on it for the
 * three parts that ask for a home, and its `ends` tells the caller whether that request can go on.
 */
import { formatViewingWindow } from "../../../src/listings/viewings/viewingTimes";
import type { Listing } from "../../homes/openingListings";
import { sellerOf } from "../../mandates/disposals";
import { hasBuyer, openOffers } from "../../requests/offers";
import { viewings } from "../../requests/viewings";
import { findOpenRoom, rooms } from "../../rooms/rooms";
import type { HomePart } from "./homePage";
import { aed, type Question } from "./question";
import { waitsFor } from "./rooms";

type Asker = Pick<Question, "store" | "speaker">;

const states = {
  Available: "It is still to be had.",
  Reserved: "It is reserved at present.",
  Sold: "It has been sold.",
};

const isOwnSale = ({ store, speaker: { seat } }: Asker, { ref }: Listing) =>
  sellerOf(store, ref)?.account_id === seat.account_id;

/** Whether a home is still to be had, as far as whoever asks is concerned. */
export function stateOf(asker: Asker, home: Listing): string {
  const { store, speaker } = asker;
  const { ref, availability } = home;
  if (isOwnSale(asker, home)) return "It is your own, which the House sells for you.";
  const room = findOpenRoom(store, speaker.seat, ref);
  if (room) return `Your deal room ${room.id} is open for it.`;
  // Comes after the open room and before availability, so that a buyer whose room is completed
  // reads of their own purchase and not just that the home is sold.
  const isBought = rooms.of(store, speaker.seat).some((each) => each.ref === ref && each.status === "completed");
  if (isBought) return "You have bought it.";
  // "Sold" is left out so that a sold home keeps its own sentence though a buyer is on record; a
  // reserved one with a buyer speaks of the accepted offer.
  const isPromised = availability !== "Sold" && hasBuyer(store, ref);
  return isPromised ? "Another buyer’s offer for it has been accepted." : states[availability];
}

/** The viewing that lies ahead of a member. */
function viewingOf({ store, speaker: { seat } }: Asker, { ref }: Listing): string {
  const asked = viewings.of(store, seat).findLast((each) => each.ref === ref && each.status !== "cancelled");
  const { confirmed_start_at: start, confirmed_end_at: end } = asked ?? {};
  // A missing end parses to NaN, which is never less than now, so a viewing without a time still
  // counts as ahead.
  if (!asked || asked.status === "completed" || Date.parse(end ?? "") < Date.now()) return "";
  return start ? `Your viewing of it is on ${formatViewingWindow(start, end)}.` : "You have asked for one already.";
}

/** How far the member's purchase of a home is; "" without one. */
export function dealOn({ store, speaker: { seat } }: Asker, { ref }: Listing): string {
  const room = findOpenRoom(store, seat, ref);
  return room ? `Your deal room ${room.id} is open for it: ${waitsFor(store, room)}.` : "";
}

/** What a member has to know of a home before they ask for it; `ends` where that leads nowhere. */
export function noteOn(part: HomePart, asker: Asker, home: Listing): { note: string; ends: boolean } {
  if (part !== "book_viewing" && part !== "make_offer" && part !== "buy_property") return { note: "", ends: false };
  const { store, speaker } = asker;
  const state = stateOf(asker, home);
  // Sold homes and own sales stop all three parts, viewings included, with the state as the
  // reason.
  if (home.availability === "Sold" || isOwnSale(asker, home)) return { note: state, ends: true };
  if (part === "book_viewing") return { note: viewingOf(asker, home), ends: false };
  const deal = dealOn(asker, home);
  if (deal) return { note: deal, ends: true };
  const [offer] = openOffers(store, speaker.seat, home.ref);
  const note = offer ? `Your offer of ${aed(offer.price_aed)} for it is with the Desk.` : state;
  // A reserved home can't be bought outright, but an offer for it may still go in.
  const ends = part === "buy_property" && home.availability === "Reserved";
  return { note: note === states.Available ? "" : note, ends };
}
