import type { ReplyRecord } from "../../../session/replyFields";

/** An opened row. Its key is new at every opening, so that two openings of one row are told apart. */
export interface TableRowSelection {
  key: string;
  row: ReplyRecord;
  /** What the member has changed, as texts. */
  draft: Record<string, string> | null;
}

export const openedRow = (row: ReplyRecord): TableRowSelection => ({
  key: crypto.randomUUID(),
  row: { ...row },
  draft: null,
});
