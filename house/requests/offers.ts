import { asText, type ReplyRecord } from "../../src/session/replyFields";
import { jsonRecords, type Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { type Room, rooms } from "../rooms/rooms";
import type { House } from "../sessions";
import { isoNow } from "../store";
import { tellOfHome } from "./homeNews";

/** What a member would pay for a home. */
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
  room_id?: string;
  house_reply?: string;
}

export const offers = jsonRecords<Offer>("offer");

const undecided: Offer["status"][] = ["proposed", "acknowledged", "clarification_requested", "countered", "referred"];

/** It still binds the member: nobody has ended it. */
export const isLive = ({ status }: Offer) => status === "accepted" || undecided.includes(status);

/** A step of the House, and what its member reads of it. */
const step = (to: Offer["status"], said: string, room?: Room["status"]) => ({
  from: undecided.filter((status) => status !== to),
  to,
  asks: { note: "Note to the member" },
  effect: (house: House, offer: Kept<Offer>, given: ReplyRecord) => {
    const { id, ref, room_id } = offer;
    const house_reply = asText(given.note).trim();
    offers.change(house.store, id, { house_reply });
    if (room && room_id) rooms.change(house.store, room_id, { status: room });
    tellOfHome(house, offer, {
      title: `The House ${said}`,
      body: house_reply || `It is about ${ref}.`,
      event_type: "listing.offer_answered",
      category: "offers_transactions",
    });
  },
});

export const offerMoves = movesOf({
  path: "offers",
  title: "Offers and purchase requests",
  records: offers,
  entry: ({ ref, kind, price_aed, financing_type, conditions, buyer_entity_type = "", house_reply = "" }) => ({
    title: `AED ${price_aed.toLocaleString("en-US")}`,
    line: `${kind} · ${ref}`,
    facts: { financing: financing_type, buyer: buyer_entity_type, conditions: conditions ?? "", note: house_reply },
  }),
  moves: {
    acknowledge: {
      from: ["proposed"],
      to: "acknowledged",
      effect: ({ store }, { id }) => void offers.change(store, id, { acknowledged_at: isoNow() }),
    },
    ask: step("clarification_requested", "has a question about your offer"),
    counter: step("countered", "has answered your offer with another"),
    refer: step("referred", "has passed your offer on to the seller"),
    accept: step("accepted", "has accepted your offer", "qualification"),
    reject: step("rejected", "has declined your offer", "declined"),
    expire: step("expired", "has let your offer expire", "declined"),
  },
});
