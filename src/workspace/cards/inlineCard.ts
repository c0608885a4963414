import type { ReplyRecord } from "../../session/requests/replyFields";

export type InlineCardStatus = "pending_confirmation" | "processing" | "confirmed" | "cancelled" | "error";

/** What the House proposes inside a conversation: an operation to confirm, a lead to triage, a slot to take. */
export interface InlineCard {
  /** "operation_confirmation", "confirmation" or one of the House's other kinds. */
  card_type: string;
  /** The operation, under three names; empty when the card proposes none. */
  capability_id: string;
  operation_id: string;
  tool_name: string;
  thread_id?: string;
  /** A repeated card with the same key is the same card. */
  dedup_key?: string;
  target_desk?: string;
  /** One set of field values, under three names. */
  args: ReplyRecord;
  fields: ReplyRecord;
  data: ReplyRecord;
  /** What the member still has to give. */
  missing_fields: string[];
  status: InlineCardStatus;
  /** Tells the cards of a conversation apart. */
  seq: number;
  /** The record that its execution made. */
  entity_id?: string;
  ref?: string;
  confirmed_at?: string;
  retry_ready?: boolean;
  /** Why its execution failed. */
  error?: string;
  /** The House sends more with some kinds, such as `title`, `actions` and `notification_id`. */
  [member: string]: unknown;
}

/** How the execution of a card ended. */
export type ConfirmResult =
  | {
      ok: true;
      status: "confirmed";
      entity_id: string;
      ref: string;
      target_desk: string;
      record: ReplyRecord;
      args: ReplyRecord;
    }
  | { ok: false; status: "error"; retry_ready: true; error: string; args: ReplyRecord };

/** What the House gets to execute a card. */
export interface CardExecutionBody {
  tool_name: string;
  capability_id: string;
  operation_id: string;
  arguments: ReplyRecord;
  args: ReplyRecord;
  confirmed: true;
  /** Executing the same card again makes no second record. */
  dedup_key?: string;
  thread_id?: string;
  conversation_id?: string;
  target_desk?: string;
  entity_id?: string;
}
