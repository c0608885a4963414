/*
 * Runs the saves of opened rows and keeps their states by opening key, outside the sheet, so that
 * a sheet reached again by BACK still shows its running or failed save. A reply goes through the
 * checks of saveTableRow before the panel's state is touched.
 */
import { useRef, useState } from "react";
import { failureText } from "../../../session/requests/replyFailure";
import type { PanelMoves } from "../SplitView";
import type { PanelTable } from "./panelTable";
import { keepSavedRow, saveTableRow } from "./tableRowSave";
import type { TableRowSelection } from "./tableRows";

export interface RowSaveState {
  saving: boolean;
  error: string;
}

const IDLE: RowSaveState = { saving: false, error: "" };

/** Saves opened rows, one save at a time for each opening, also while the member looks at something else. */
export function useRowSaves(moves: PanelMoves) {
  const [saves, setSaves] = useState<Readonly<Record<string, RowSaveState>>>({});
  // A ref changes at once, while the state waits for a render, so a second click before that
  // render is stopped too.
  const saving = useRef(new Set<string>());

  const save = async (table: PanelTable, opening: TableRowSelection) => {
    const { key, draft } = opening;
    if (!table.onRowSave || !draft || Object.keys(draft).length === 0 || saving.current.has(key)) return;
    const tell = (told: RowSaveState) => setSaves((before) => ({ ...before, [key]: told }));
    saving.current.add(key);
    tell({ saving: true, error: "" });
    try {
      const saved = await saveTableRow(table, opening);
      // Works on the state at the time of the answer, as the member may have moved on meanwhile.
      moves.set((now) => keepSavedRow(now, { table, opening: key, saved }));
      tell(IDLE);
    } catch (failure) {
      const otherwise = "The save could not be confirmed. Your changes are still here.";
      // The draft is left alone here, so the member can try again.
      tell({ saving: false, error: failureText(failure, otherwise) });
    } finally {
      saving.current.delete(key);
    }
  };
  return { stateOf: ({ key }: TableRowSelection) => saves[key] ?? IDLE, save };
}

export type RowSaves = ReturnType<typeof useRowSaves>;
