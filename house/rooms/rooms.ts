import { ROOM_STATUS_LABELS, TERMINAL_ROOM_STATUSES } from "../../src/mandates/rooms/roomStatuses";
import type { Seat } from "../accounts";
import { picturesOf } from "../homes/listings";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import { isoNow, type Store } from "../store";

export type RoomStatus =
  | "pending_house_acceptance"
  | "qualification"
  | "under_offer"
  | "terms_issued"
  | "terms_acknowledged"
  | "signing"
  | "signed"
  | "deposit_pending"
  | "deposit_confirmed"
  | "closing"
  | "completed"
  | "paused"
  | "declined"
  | "cancelled"
  | "expired";

/** A paper that the Desk asks of the client. */
export interface AskedPaper {
  id: string;
  label: string;
  category: string;
  state: "requested" | "received" | "accepted" | "rejected";
  client_note?: string;
  /** What they have sent. */
  node_id?: string;
}

export interface RoomTerms {
  id: string;
  v: number;
  status: "issued" | "acknowledged" | "stale" | "signed" | "superseded";
  execution_policy: "non_binding" | "execution";
  contract_kind?: "purchase_contract";
  doc_node: string;
  issued_at: string;
  expiry?: string;
  acknowledged_at?: string;
  /** Their signature requests: the buyer's, and the seller's where a member sells. */
  esign_request?: string;
  seller_sign_request_id?: string;
  /** When the House signed, where it stands for the seller. */
  house_signed_at?: string;
}

export interface PaymentInstruction {
  id: string;
  status: "issued" | "evidence_submitted" | "confirmed" | "rejected" | "cancelled";
  amount_minor: number;
  deposit_pct: number;
  due_date: string;
  rejection_reason?: string;
  client_transfer_ref?: string;
  client_submitted_at?: string;
  finance_verified_at?: string;
  evidence_node_id?: string;
}

/** Where one purchase takes its course, from the buyer's side. */
export interface Room {
  /** The home that it is about. */
  ref: string;
  status: RoomStatus;
  /** Where the status alone says too little. */
  status_label?: string;
  updated: string;
  /** To which it returns from a pause. */
  paused_at?: RoomStatus;
  papers: AskedPaper[];
  terms: RoomTerms[];
  payments: PaymentInstruction[];
  timeline: { ts: string; status: RoomStatus; note?: string }[];
}

/** A House from before rooms had all of it keeps a home and a status alone. */
const whole = (room: Kept<Room>): Kept<Room> => ({
  ...{ updated: room.created_at, papers: [], terms: [], payments: [], timeline: [] },
  ...room,
});

const records = jsonRecords("room", "DR-1001", whole);

export const rooms = {
  ...records,
  /** Every change is a movement that its client sees. */
  change: (store: Store, id: string, members: Partial<Room>) =>
    records.change(store, id, { updated: isoNow(), ...members }),
};

export const hasConcluded = ({ status }: Pick<Room, "status">) => TERMINAL_ROOM_STATUSES.has(status);

/** The room, which must still be open. The client's page knows the refusal by its code. */
export function requireOpenRoom(store: Store, id: string, seat?: Pick<Seat, "account_id">): Kept<Room> {
  const room = rooms.require(store, id, seat);
  if (hasConcluded(room)) {
    throw new Refusal(409, "room_closed: this room has concluded.");
  }
  return room;
}

/** Takes a room on to its next status and writes it into its record. */
export function moveRoom(
  store: Store,
  { id, timeline }: Pick<Kept<Room>, "id" | "timeline">,
  status: RoomStatus,
  { note, ...members }: Partial<Room> & { note?: string } = {},
): Kept<Room> {
  const entry = { ts: isoNow(), status, ...(note && { note }) };
  return rooms.change(store, id, { status_label: undefined, ...members, status, timeline: [...timeline, entry] });
}

export const statusLabelOf = ({ status, status_label }: Room) =>
  status_label ?? ROOM_STATUS_LABELS.get(status) ?? status;

export const openRoomsOf = (store: Store, seat: Pick<Seat, "account_id">): Kept<Room>[] =>
  rooms.of(store, seat).filter((room) => !hasConcluded(room));

/** The seat's room for a home, unless it has ended. */
export const findOpenRoom = (store: Store, seat: Pick<Seat, "account_id">, ref: string): Kept<Room> | undefined =>
  openRoomsOf(store, seat).find((room) => room.ref === ref);

export const OFFER_RECORDED = "Offer recorded";

/** `note` says what it begins with. */
export function createRoom(
  store: Store,
  { account_id }: Pick<Seat, "account_id">,
  ref: string,
  note = "Purchase request recorded",
  created_at = isoNow(),
): Kept<Room> {
  const status = "pending_house_acceptance";
  // Filed now, for members read their rooms also when nothing can be written any more.
  picturesOf(store, ref);
  const blank = { papers: [], terms: [], payments: [], timeline: [{ ts: created_at, status, note } as const] };
  return records.create(store, { ...blank, account_id, ref, status, created_at, updated: created_at });
}
