import { asText, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import type { NoteLink } from "../../../vault/notes/noteRequests";

/** What a table's owner proposes for one of its rows. */
export interface PanelSuggestions {
  suggestions: {
    product_id: string;
    title: string;
    /** In per cent. */
    confidence?: number;
    cls?: string;
    status?: string;
    price?: number;
    why?: string[];
  }[];
  /** What would make better matches. */
  needs_info?: string[];
}

/** Any list of records, shown beside the chat. */
export interface PanelTable {
  title?: string;
  columns: readonly { key: string; label: string }[];
  /** Told apart by their `_id`, else their `id`. */
  rows: readonly ReplyRecord[];
  /** Listing filters of the table itself. */
  filters?: ReplyRecord;
  /** Its rows are no listings: what the conversation asks of those leaves them alone. */
  unfiltered?: boolean;
  /** The fields that the member may change. */
  editable?: readonly string[];
  /** Saves a changed row and answers with the record as it stands now. */
  onRowSave?: (row: Readonly<ReplyRecord>, draft: ReplyRecord) => unknown;
  suggest?: (row: ReplyRecord) => PanelSuggestions | null | undefined | Promise<PanelSuggestions | null | undefined>;
  /** The record that a row's notes are kept on. */
  notesLink?: (row: ReplyRecord) => NoteLink;
}

/** A table that a save has changed still is the one that the save began from. */
export interface SavedTable extends PanelTable {
  origin?: PanelTable;
}
export const originOf = (table: SavedTable): PanelTable => table.origin ?? table;

/** What tells a row apart: its `_id`, else its `id`, as text; "" when it has neither. */
export function panelItemId(row: unknown): string {
  if (!isRecord(row)) return "";
  const id = row._id ?? row.id;
  return typeof id === "number" ? String(id) : asText(id).trim();
}
