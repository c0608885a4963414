import { asNumber, asText, isRecord, type ReplyRecord } from "../../../session/requests/replyFields";
import type { SplitViewState } from "../splitViewState";
import { originOf, type PanelTable, panelItemId, type SavedTable } from "./panelTable";
import type { TableRowSelection } from "./tableRows";

/** Saves an opened row, and takes only a reply for saved that proves it: the same record, its changes, its version. */
export async function saveTableRow(table: PanelTable, { row, draft }: TableRowSelection): Promise<ReplyRecord> {
  const id = panelItemId(row);
  if (!id) throw new Error("This record has no reference. Reload the table before saving.");
  const saved = await table.onRowSave?.(Object.freeze({ ...row }), { ...draft });
  if (!isRecord(saved) || panelItemId(saved) !== id) {
    throw new Error("The server did not confirm this record. Your changes are still here.");
  }
  if (!Object.keys(draft ?? {}).every((field) => Object.hasOwn(saved, field))) {
    throw new Error("The server did not confirm the changed fields. Your changes are still here.");
  }
  const isVersioned = row.version !== undefined && row.version !== null;
  if (isVersioned && !asText(saved.version).trim() && typeof asNumber(saved.version) !== "number") {
    throw new Error("The server did not confirm the record version. Reload the table before saving.");
  }
  return { ...saved };
}

function withSavedRow(table: PanelTable, saved: ReplyRecord): SavedTable {
  const id = panelItemId(saved);
  return { ...table, origin: originOf(table), rows: table.rows.map((row) => (panelItemId(row) === id ? saved : row)) };
}

/**
 * Puts a saved row everywhere the panel keeps it: in its table, in the opened row, and in what BACK leads to. A table
 * shown since then is another one, and keeps its own.
 */
export function keepSavedRow(
  state: SplitViewState,
  { table, opening, saved }: { table: PanelTable; opening: string; saved: ReplyRecord },
): Partial<SplitViewState> {
  const keep = <Kept extends Pick<SplitViewState, "table" | "tableSel">>(kept: Kept): Kept => {
    if (!kept.table || originOf(kept.table) !== originOf(table)) return kept;
    const tableSel = kept.tableSel?.key === opening ? { ...kept.tableSel, row: saved, draft: null } : kept.tableSel;
    return { ...kept, table: withSavedRow(kept.table, saved), tableSel };
  };
  return { ...keep({ table: state.table, tableSel: state.tableSel }), past: state.past.map(keep) };
}
