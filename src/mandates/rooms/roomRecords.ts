import { asList, asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asId, asTrue, listOf, maybeId, maybeText, record, textOf } from "../../session/requests/replyRecords";

/* A transaction room carries one purchase. Its amounts are in hundredths of their currency. */

const currency = (value: unknown) => asText(value) || "AED";
const maybeNumber = (value: unknown) => asNumber(value);
/** A record that may be missing altogether. */
const maybe =
  <Value>(read: (value: unknown) => Value) =>
  (value: unknown): Value | undefined =>
    isRecord(value) ? read(value) : undefined;

/** A row of the client's list of rooms. */
export const readRoomRow = record({
  id: asId,
  status: asText,
  status_label: maybeText,
  project: maybeText,
  community: maybeText,
  unit_no: asId,
  /** The last movement. */
  updated: maybeText,
});
export type DealRoomListRow = ReturnType<typeof readRoomRow>;

const readIncentive = (value: unknown): { label: string; value_minor?: number } => {
  const { label, value_minor } = asRecord(value);
  return typeof value === "string" ? { label: value } : { label: asText(label), value_minor: asNumber(value_minor) };
};

const readOffer = record({
  id: asId,
  v: asCount,
  /** "house" for the desk's, anything else for the client's own. */
  side: asText,
  status: asText,
  price_minor: maybeNumber,
  currency,
  financing_type: maybeText,
  deposit_pct: maybeNumber,
  target_closing_date: maybeText,
  expires_at: maybeText,
  incentives: listOf(readIncentive),
  conditions: maybeText,
  created: maybeText,
  acknowledged_at: maybeText,
  clarification_note: maybeText,
});
export type RoomOffer = ReturnType<typeof readOffer>;

const readSignStatus = record({
  buyer_status: asText,
  seller_status: asText,
  all_signed: asTrue,
  sealed_node_id: maybeId,
});

const readTerm = record({
  id: asId,
  v: asCount,
  status: asText,
  /** "non_binding", or anything else for terms that are to be executed. */
  execution_policy: asText,
  contract_kind: maybeText,
  pdf_node_id: (value, given) => asId(value) || asId(given.doc_node),
  issued_at: maybeText,
  expiry: maybeText,
  acknowledged_at: maybeText,
  /** The client's signature request. */
  esign_request: (value) => asId(value) || undefined,
  seller_sign_request_id: (value) => asId(value) || undefined,
  sign_status: maybe(readSignStatus),
});
export type RoomTerm = ReturnType<typeof readTerm>;

const readChecklistItem = record({
  id: asId,
  label: asText,
  category: asText,
  state: asText,
  client_note: maybeText,
});
export type ChecklistItem = ReturnType<typeof readChecklistItem>;

const readEscrowInstruction = record({
  id: asId,
  status: asText,
  amount_minor: maybeNumber,
  currency,
  deposit_pct: maybeNumber,
  due_date: maybeText,
  beneficiary_name: asText,
  escrow_holder_kind: asText,
  bank_name: asText,
  iban: asText,
  swift_bic: maybeText,
  escrow_account_number: maybeText,
  payment_reference: asText,
  notes: maybeText,
  rejection_reason: maybeText,
  client_transfer_ref: maybeText,
  client_submitted_at: maybeText,
  finance_verified_at: maybeText,
});
export type EscrowInstruction = ReturnType<typeof readEscrowInstruction>;

const readMessage = record({
  id: asId,
  /** "system", "client", or anybody else for the desk. */
  author_kind: asText,
  kind: asText,
  body: asText,
  created: maybeText,
  reply_to: (value) => asId(value) || undefined,
  attachment_node: maybeId,
});
export type RoomMessage = ReturnType<typeof readMessage>;

const readTimelineEntry = record({ ts: maybeText, status: asText, note: maybeText });
export type RoomTimelineEntry = ReturnType<typeof readTimelineEntry>;

const readReservation = record({
  deposit_amount: maybeNumber,
  currency,
  evidence_received: asTrue,
  status: asText,
});

const readSummary = record({
  unit: textOf("unit_label", "unit"),
  stage: textOf("stage_label", "stage"),
  next_deadline: maybeText,
  next_deadline_label: maybeText,
  coordinator: maybeText,
});

/** A list or a text that stands in a part of the record, or else at its top level. */
const within = (part: string, name: string, given: ReplyRecord) => asRecord(given[part])[name] ?? given[name];

const readRoomMembers = record({
  id: asId,
  status: asText,
  status_label: maybeText,
  project: maybeText,
  community: maybeText,
  created: maybeText,
  updated: maybeText,
  summary: readSummary,
  checklist: (_value, given) => asList(within("documents", "checklist", given)).map(readChecklistItem),
  /** Documents of the vault that the desk has released to the room. */
  dossier_assets: (_value, given) =>
    asList(within("documents", "dossier_assets", given))
      .map(asId)
      .filter(Boolean),
  reservation: (_value, given) => maybe(readReservation)(asRecord(given.payments).reservation),
  funding_state: (_value, given) => maybeText(within("payments", "funding_state", given)),
  /** Whether the desk counts the file as ready; undefined while it says nothing of that. */
  ready: (_value, given) => (isRecord(given.readiness) ? given.readiness.ready === true : undefined),
  compliance_state: maybeText,
  /** What the client confirms when they acknowledge terms. */
  ack_text: asText,
  terms: listOf(readTerm),
  /** Of both sides, the latest version first. */
  offers: (value) =>
    asList(value)
      .map(readOffer)
      .sort((one, other) => other.v - one.v),
  messages: listOf(readMessage),
  timeline: listOf(readTimelineEntry),
  escrow_instructions: listOf(readEscrowInstruction),
});
export type DealRoomRecord = ReturnType<typeof readRoomMembers>;

/** What the desk has offered and the client has yet to answer. */
export const houseProposal = ({ offers }: Pick<DealRoomRecord, "offers">): RoomOffer | undefined =>
  offers.find(({ side, status }) => side === "house" && status === "proposed");

/** Reads the reply to a question for one room; another room's record fails. */
export function readRoom(value: unknown, roomId: string): DealRoomRecord {
  const room = readRoomMembers(value);
  if (!room.id || room.id !== roomId) throw new Error("Room record did not match.");
  return room;
}
