import { filterListingsByPanelCriteria } from "../../../chat/intents/listingMatches";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import type { PanelTable } from "./panelTable";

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

export interface ShownRows {
  rows: readonly ReplyRecord[];
  /** Listing filters are in force; they may be why nothing is shown. */
  isFiltered: boolean;
}

/** The rows of a table that pass its own listing filters and those of the panel, which lie over them. */
export function shownRows(table: PanelTable, panelFilters: ReplyRecord): ShownRows {
  if (table.unfiltered) return { rows: table.rows, isFiltered: false };
  const filters = { ...table.filters, ...panelFilters };
  return {
    rows: filterListingsByPanelCriteria([...table.rows], filters),
    isFiltered: Object.keys(filters).length > 0,
  };
}
