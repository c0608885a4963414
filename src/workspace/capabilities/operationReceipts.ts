import type { ReplyRecord } from "../../session/replyFields";

/** The record that a succeeded operation made. */
export interface OperationRecord extends ReplyRecord {
  entity_type: string;
  id: string | number;
  status: string;
}

interface Operation {
  id: string;
  capability_id: string;
  /** One line on what it does. */
  summary?: string;
  /** What it was proposed with, for the member to review. */
  arguments?: ReplyRecord;
  /** Why it failed or was refused. */
  detail?: string;
  error?: string;
}

/** The House's word on an operation, proposed or done. Nothing counts as recorded without a succeeded one. */
export type OperationReceipt =
  | (Operation & { status: "succeeded"; record: OperationRecord })
  | (Operation & { status: "approval_required" | "running" | "failed" | "refused" | "rejected"; record?: undefined });
