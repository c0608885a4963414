/*
 * Turns stored rooms into what a client's pages read: a short row for lists, the whole room, and
 * the deposits still due. A room holds only the reference of its home, so the home's details are
 * looked up in its listing on every read, and offers, letters and signature states are gathered
 * from their own records. Amounts change units on the way, and keys that only serve storage are
 * taken out. The functions here build new objects and don't change the room.
 */
import type { Seat } from "../accounts";
import { readinessOf } from "../clients/kycPapers";
import { intelligenceOf } from "../homes/homeIntelligence";
import { listingBehind, picturesOf } from "../homes/listings";
import type { Kept } from "../jsonRecords";
import { findArea } from "../places/areas";
import { agreedOffer, isOpen, type Offer, roomLabelOf, versionsOf } from "../requests/offers";
import type { SignedIn } from "../sessions";
import { isoNow, type Store } from "../store";
import { lettersOf } from "./letters";
import { shownPayment } from "./payments";
import { hasConcluded, openRoomsOf, type Room } from "./rooms";
import { numberIn, signStatusOf } from "./terms";

/**
 * The keys after the spread replace stored ones of the same name. The price goes from dirhams to
 * minor units, so 6,900,000 becomes 690,000,000, rounded because fractions may not multiply
 * exactly. An offer without a number takes its place in the list, which is why the list must come
 * in version order.
 */
const shownOffer = (
  { status, price_aed, room_id: _room, account_id: _account, ref: _ref, ...offer }: Kept<Offer>,
  at: number,
) => ({
  ...offer,
  v: offer.v ?? at + 1,
  side: offer.side ?? "client",
  status: status === "acknowledged" ? "proposed" : status,
  price_minor: Math.round(price_aed * 100),
  currency: "AED",
  incentives: offer.incentives ?? [],
  created: offer.created_at,
  clarification_note: status === "clarification_requested" ? offer.house_reply : undefined,
});

/** What the client has to think of next. */
function deadlineOf(room: Kept<Room>, offers: readonly Kept<Offer>[]): { at: string; label: string } | undefined {
  // The first match wins: an open offer of the House, then terms, then a deposit. An offer without
  // an end date falls through to the terms.
  const proposal = offers.find((offer) => offer.side === "house" && isOpen(offer));
  if (proposal?.expires_at) return { at: proposal.expires_at, label: "the desk's offer ends" };
  // Times are compared as text, which works while they share one ISO format. Contracts are issued
  // without an expiry, so they are never found here.
  const terms = room.terms.findLast(({ status, expiry }) => status === "issued" && expiry && expiry > isoNow());
  if (terms?.expiry) return { at: terms.expiry, label: "the terms lapse" };
  // A rejected payment still counts as due, since the client has to send it or its evidence again.
  const payment = room.payments.findLast(({ status }) => status === "issued" || status === "rejected");
  return payment && { at: payment.due_date, label: "the deposit is due" };
}

/** The home that a room is about, as lists name it. */
export function homeOf(store: Store, { ref }: Pick<Room, "ref">) {
  const home = listingBehind(store, ref);
  const { project, community, building, unit_no, unit_type, asset_class, beds, baths, size_sqft, price } = home;
  const { far, gfa_sqft, zoning, permitted_use } = home;
  // For anything but land this is false, and spreading false adds no keys.
  const plot = asset_class === "land" && { far, gfa_sqft, zoning, permitted_use };
  return { project, community, building, unit_no, unit_type, asset_class, beds, baths, size_sqft, price, ...plot };
}

/** As a sentence names it. */
export function homeIn(store: Store, room: Pick<Room, "ref">): string {
  // A home without a unit number gives an empty part, which the filter drops so that no comma is
  // left at the end.
  const { building, community } = homeOf(store, room);
  return [`${building} in ${community}`, numberIn(store, room)].filter(Boolean).join(", ");
}

/** The deposits that a client has yet to pay, as their book lists what is due. */
export const depositsDue = (store: Store, seat: Pick<Seat, "account_id">) =>
  openRoomsOf(store, seat).flatMap((room) =>
    room.payments
      .filter(({ status }) => status === "issued" || status === "rejected")
      .map(({ due_date, amount_minor }) => ({
        due_date,
        kind: "outflow" as const,
        title: `Deposit, ${homeIn(store, room)}`,
        amount_aed: amount_minor / 100,
      })),
  );

export function roomRow(store: Store, room: Kept<Room>) {
  // Undefined until an offer is agreed. The price that homeOf adds to the row is the listing's, so
  // the two may differ.
  const agreed_price = agreedOffer(store, room)?.price_aed;
  const home = listingBehind(store, room.ref);
  return {
    id: room.id,
    status: room.status,
    status_label: roomLabelOf(store, room),
    updated: room.updated,
    ...homeOf(store, room),
    hero_media_node_id: picturesOf(store, room.ref)[0],
    agreed_price,
    // The home of a signed room is its client's own, and has a dossier among what they hold.
    ...(room.status === "signed" && {
      // Where the House doesn't know the community, its listing's point is a guess.
      ...(findArea(home.community) && { lat: home.lat, lng: home.lng }),
      institutional_intel: intelligenceOf({ ...home, price: agreed_price ?? home.price }, true),
    }),
  };
}

function fundingOf(room: Kept<Room>, offers: readonly Kept<Offer>[]): string | undefined {
  // Asked before hasConcluded, so that a deposit once confirmed still reads as confirmed after the
  // room has closed.
  if (room.status === "completed" || room.payments.some(({ status }) => status === "confirmed")) return "confirmed";
  // Nobody reviews it any longer.
  if (hasConcluded(room)) return undefined;
  // Proof sent with one version is enough, even if later versions came without it.
  return offers.some(({ proof_of_funds_node_id }) => proof_of_funds_node_id) ? "evidence_received" : "under_review";
}

/** A room as its client reads it. */
export function shownRoom(store: Store, { seat }: Pick<SignedIn, "seat">, room: Kept<Room>) {
  // The papers go out without the node of what was sent. The unit label leaves out missing parts:
  // building "Tower A", unit "1204" and community "Marina" give "Tower A 1204 · Marina", and
  // without a unit "Tower A · Marina".
  const { id, status, created_at, updated, terms, papers, payments, timeline, ref } = room;
  const { project, community, building, unit_no } = homeOf(store, room);
  const offers = versionsOf(store, room);
  const deadline = deadlineOf(room, offers);
  // This belongs to the seat and not to the room, so all rooms shown to one seat have the same
  // compliance state.
  const { ready } = readinessOf(store, seat);
  // Only the newest version decides which text the client acknowledges. A room without terms gets
  // the wording that binds nobody.
  const isContract = terms.at(-1)?.execution_policy === "execution";
  return {
    ...{ id, status, status_label: roomLabelOf(store, room), project, community, created: created_at, updated },
    ack_text: isContract
      ? "I have read this contract. I know that it binds both sides once it is signed."
      : "I have read these terms and would like the House to prepare the contract on them. I know that this binds neither side yet.",
    compliance_state: ready ? "cleared" : "in_review",
    readiness: { ready },
    summary: {
      unit_label: [[building, unit_no].filter(Boolean).join(" "), community].filter(Boolean).join(" · "),
      next_deadline: deadline?.at,
      next_deadline_label: deadline?.label,
      coordinator: "Nadia Farouk",
    },
    documents: {
      checklist: papers.map(({ node_id: _node, ...paper }) => paper),
      dossier_assets: picturesOf(store, ref),
    },
    payments: {
      reservation: null,
      funding_state: fundingOf(room, offers),
    },
    terms: terms.map((each) => ({ ...each, sign_status: signStatusOf(store, each) })),
    offers: offers.map(shownOffer),
    messages: lettersOf(store, room).map(
      ({ room_id: _room, account_id: _account, created_at: created, ...letter }) => ({
        ...letter,
        created,
      }),
    ),
    timeline,
    escrow_instructions: payments.map((payment) => shownPayment(room, payment)),
  };
}
