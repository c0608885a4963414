import { asNumber, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { tellSeller } from "../holdings/saleNews";
import { listingBehind } from "../homes/listings";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { notifications, readNow } from "../notifications/notifications";
import { Refusal } from "../refusal";
import { tellOfRoom } from "../rooms/letters";
import { hasConcluded, moveRoom, type Room, rooms, statusLabelOf } from "../rooms/rooms";
import { homeIn } from "../rooms/shownRoom";
import type { House } from "../sessions";
import { isoIn, isoNow, type Store } from "../store";

/** What a member would pay for a home; in a room also what the House answers. */
export interface Offer {
  /** The home. */
  ref: string;
  kind: "offer" | "buy_request";
  status:
    | "proposed"
    | "acknowledged"
    | "clarification_requested"
    | "countered"
    | "referred"
    | "accepted"
    | "rejected"
    | "expired"
    | "withdrawn";
  price_aed: number;
  financing_type: string;
  deposit_pct: number | null;
  target_closing_date: string | null;
  conditions: string | null;
  /** Of a purchase request. */
  buyer_entity_type?: string;
  proof_of_funds_node_id?: string;
  acknowledged_at?: string;
  house_reply?: string;
  /** The room that it is a version in, and which. Older Houses kept offers without one. */
  room_id: string;
  v?: number;
  /** Whose version it is: the client's, unless it says so. */
  side?: "house";
  incentives?: { label: string; value_minor?: number }[];
  expires_at?: string;
}

const open: Offer["status"][] = ["proposed", "acknowledged", "clarification_requested", "referred"];

/** Someone has yet to answer it. */
export const isOpen = ({ status }: Offer) => open.includes(status);

/** What nobody has answered in time has lapsed. */
const asItStands = (offer: Kept<Offer>): Kept<Offer> =>
  isOpen(offer) && offer.expires_at && offer.expires_at < isoNow() ? { ...offer, status: "expired" } : offer;

const records = jsonRecords<Offer>("offer", "", asItStands);

export const offers = {
  ...records,
  change(store: Store, id: string, members: Partial<Offer>) {
    const offer = records.change(store, id, members);
    // Whoever sells the home isn't asked any more about what has its answer.
    const asked = notifications.all(store).find(({ dedup_key }) => dedup_key === id);
    if (asked && !isOpen(offer)) notifications.change(store, asked.id, { ...readNow(), action_required: false });
    return offer;
  },
};

/** What a member offers for a home and nobody has answered yet, in their room for it or without one. */
export const openOffers = (store: Store, buyer: Pick<Kept<Room>, "account_id">, home: string): Kept<Offer>[] =>
  offers.of(store, buyer).filter((offer) => offer.ref === home && isOpen(offer));

/** The versions of a room, the first one first. */
export const versionsOf = (store: Store, { id, account_id }: Pick<Kept<Room>, "id" | "account_id">): Kept<Offer>[] =>
  offers.of(store, { account_id }).filter(({ room_id }) => room_id === id);

export const agreedOffer = (store: Store, room: Kept<Room>) =>
  versionsOf(store, room).findLast(({ status }) => status === "accepted");

const DEPOSIT_PCT = 10;

const endings: Partial<Record<Offer["status"], string>> = {
  rejected: "Offer declined",
  expired: "Offer expired",
  withdrawn: "Offer withdrawn",
};

/** How the last offer ended in a room where the House has accepted none; undefined while one stands. */
export function endingOf(store: Store, room: Kept<Room>): string | undefined {
  const last = room.status === "pending_house_acceptance" ? versionsOf(store, room).at(-1) : undefined;
  return last && endings[last.status];
}

/** Where a room stands, as its client reads it. */
export const roomLabelOf = (store: Store, room: Kept<Room>) => endingOf(store, room) ?? statusLabelOf(room);

/** Whether the client has offered a price here, and neither they nor the House have gone any further. */
export function isOfferAlone(store: Store, room: Kept<Room>): boolean {
  const versions = room.status === "pending_house_acceptance" ? versionsOf(store, room) : [];
  return versions.length > 0 && versions.every(({ kind, side }) => kind === "offer" && side !== "house");
}

/** The part of the price that is paid before the transfer, where nobody has named another; 0 where none is. */
export const depositOf = ({ deposit_pct }: Pick<Offer, "deposit_pct">): number => deposit_pct ?? DEPOSIT_PCT;

/** Adds a version to a room. */
export function addVersion(
  store: Store,
  room: Pick<Kept<Room>, "id" | "account_id" | "ref">,
  offer: Omit<Offer, "ref" | "room_id" | "v" | "status">,
): Kept<Offer> {
  const { id: room_id, account_id, ref } = room;
  const v = versionsOf(store, room).length + 1;
  rooms.change(store, room_id, {});
  const version = offers.create(store, { ...offer, status: "proposed", account_id, ref, room_id, v });
  if (version.side !== "house") tellSeller(store, version);
  return version;
}

/** Whether somebody's offer for a home has been accepted, in another room than this. */
export const hasBuyer = (store: Store, ref: string, roomId = ""): boolean =>
  rooms
    .all(store)
    .some((room) => room.ref === ref && room.id !== roomId && !hasConcluded(room) && agreedOffer(store, room));

/** A home goes to one buyer, whoever else has a room for it. */
function requireNoOtherBuyer(store: Store, { ref, id }: Kept<Room>): void {
  if (hasBuyer(store, ref, id)) throw new Refusal(409, "Another offer for this home has been accepted already.");
}

/** Either side has taken the other's offer: the home is under offer, and no other version waits any longer. */
export function acceptOffer(store: Store, offer: Kept<Offer>): void {
  const room = rooms.require(store, offer.room_id);
  requireNoOtherBuyer(store, room);
  const agreed = offers.change(store, offer.id, { status: "accepted" });
  for (const { id } of openOffers(store, room, room.ref)) offers.change(store, id, { status: "expired" });
  moveRoom(store, room, "under_offer", { note: `Version ${agreed.v ?? 1} accepted` });
  tellSeller(store, agreed);
}

const VALID_DAYS = 7;

/**
 * The House's own price in answer to a client's; one that the Desk doesn't name lies between theirs and the asking one.
 * Whatever else the Desk doesn't name stays as the client offered it.
 */
function answerWithOffer(store: Store, offer: Kept<Offer>, room: Kept<Room>, given: ReplyRecord): void {
  requireNoOtherBuyer(store, room);
  const asking = listingBehind(store, offer.ref).price ?? offer.price_aed;
  const price_aed = asNumber(given.price_aed) ?? Math.round((offer.price_aed + asking) / 2 / 10_000) * 10_000;
  if (price_aed <= 0) throw new Refusal(400, "Enter a price above zero.");
  addVersion(store, room, {
    side: "house",
    kind: "offer",
    price_aed,
    financing_type: offer.financing_type,
    deposit_pct: depositOf(offer),
    target_closing_date: offer.target_closing_date,
    conditions: asText(given.conditions).trim() || offer.conditions,
    incentives: offer.incentives,
    expires_at: isoIn((asNumber(given.days) ?? VALID_DAYS) * 24 * 60),
  });
}

type Effect = (house: House, offer: Kept<Offer>, given: ReplyRecord) => void;

/** The House decides about what a member offers; its own offers are theirs to answer. */
const aboutClients =
  (effect: Effect): Effect =>
  (house, offer, given) => {
    if (offer.side === "house") throw new Refusal(409, "This is the House’s own offer, which its client answers.");
    effect(house, offer, given);
  };

/** After these their client goes on. */
const asksClient: ReadonlySet<string> = new Set(["clarification_requested", "countered", "accepted"]);

/** A step of the House, and what its member reads of it. */
const step = (to: Offer["status"], said: string, effect?: Effect, asks: Record<string, string> = {}) => ({
  from: open.filter((status) => status !== to),
  to,
  asks: { ...asks, note: "Note to the member" },
  effect: aboutClients((house, offer, given) => {
    const house_reply = asText(given.note).trim();
    offers.change(house.store, offer.id, { house_reply });
    effect?.(house, offer, given);
    const room = rooms.change(house.store, offer.room_id, {});
    const body = house_reply || `It is about ${homeIn(house.store, room)}.`;
    tellOfRoom(house, room, `The House ${said}`, body, { action_required: asksClient.has(to) });
  }),
});

export const offerMoves = movesOf({
  path: "offers",
  title: "Offers and purchase requests",
  records: offers,
  entry: ({ ref, kind, side, price_aed, financing_type, conditions, buyer_entity_type = "", house_reply = "" }) => ({
    title: `AED ${price_aed.toLocaleString("en-US")}`,
    line: `${side === "house" ? "from the House" : kind} · ${ref}`,
    facts: { financing: financing_type, buyer: buyer_entity_type, conditions: conditions ?? "", note: house_reply },
  }),
  moves: {
    acknowledge: {
      ...step("acknowledged", "has received your offer", ({ store }, { id }) => {
        offers.change(store, id, { acknowledged_at: isoNow() });
      }),
      from: ["proposed"],
    },
    ask: step("clarification_requested", "has a question about your offer"),
    counter: step(
      "countered",
      "has answered your offer with another",
      ({ store }, offer, given) => {
        const room = rooms.require(store, offer.room_id);
        if (!hasConcluded(room)) answerWithOffer(store, offer, room, given);
      },
      {
        price_aed: "The House's price in AED",
        conditions: "Its conditions (none: the client's)",
        days: "Days that it stands",
      },
    ),
    refer: step("referred", "has passed your offer on to the seller"),
    accept: step("accepted", "has accepted your offer", ({ store }, offer) => acceptOffer(store, offer)),
    reject: step("rejected", "has declined your offer"),
    expire: step("expired", "has let your offer expire"),
  },
});
