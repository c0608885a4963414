import { useEffect, useMemo, useRef, useState } from "react";
import { filterListingsByPanelCriteria } from "../../../chat/intents/listingMatches";
import { failureText } from "../../../session/replyFailure";
import type { ReplyRecord } from "../../../session/replyFields";
import type { PanelModeProps } from "../modes/PanelBody";
import { valueText } from "../panelContext";
import type { PanelTable } from "./panelTable";
import styles from "./TableMode.module.css";
import { type RowSaveState, TableRowDetail } from "./TableRowDetail";
import { keepSavedRow, saveTableRow } from "./tableRowSave";
import { openedRow, type TableRowSelection } from "./tableRows";

const MOST_LINES = 200;

interface TableModeProps extends PanelModeProps {
  /** The filters that the host keeps. */
  panelFilters?: ReplyRecord;
}

/** A list of records with the sheet of one of them. */
export function TableMode({ state, moves, panelFilters }: TableModeProps) {
  const { table, tableSel, filters } = state;
  const [saves, setSaves] = useState<Readonly<Record<string, RowSaveState>>>({});
  const saving = useRef(new Set<string>());
  /** A table that a save has changed is still the one that the save began from. */
  const origins = useRef(new WeakMap<PanelTable, PanelTable>());
  const now = useRef({ state, isShown: true });
  useEffect(() => {
    now.current = { state, isShown: true };
    return () => {
      now.current = { ...now.current, isShown: false };
    };
  }, [state]);

  const merged = useMemo(
    () => (table?.unfiltered ? {} : { ...table?.filters, ...panelFilters, ...filters }),
    [table, panelFilters, filters],
  );
  const rows = useMemo(() => filterListingsByPanelCriteria([...(table?.rows ?? [])], merged), [table, merged]);
  if (!table) return null;

  const originOf = (each: PanelTable) => origins.current.get(each) ?? each;

  const save = async (opening: TableRowSelection) => {
    const { key, draft } = opening;
    if (!table.onRowSave || !draft || Object.keys(draft).length === 0 || saving.current.has(key)) return;
    const origin = originOf(table);
    const seq = state.appliedSeq;
    const tell = (told: RowSaveState) => setSaves((before) => ({ ...before, [key]: told }));
    saving.current.add(key);
    tell({ saving: true, error: "" });
    try {
      const saved = await saveTableRow(table, opening);
      const { state: latest, isShown } = now.current;
      const isSameTable = (each: PanelTable) => originOf(each) === origin;
      if (
        isShown &&
        latest.mode === "table" &&
        latest.appliedSeq === seq &&
        latest.table &&
        isSameTable(latest.table)
      ) {
        moves.set((current) => {
          const changes = keepSavedRow(current, { isSameTable, opening: key, saved });
          for (const changed of [changes.table, ...(changes.past ?? []).map((step) => step.table)]) {
            if (changed) origins.current.set(changed, origin);
          }
          return changes;
        });
      }
      tell({ saving: false, error: "" });
    } catch (failure) {
      tell({
        saving: false,
        error: failureText(failure, "The save could not be confirmed. Your changes are still here."),
      });
    } finally {
      saving.current.delete(key);
    }
  };

  if (tableSel) {
    return (
      <TableRowDetail
        key={tableSel.key}
        table={table}
        opened={tableSel}
        save={saves[tableSel.key] ?? { saving: false, error: "" }}
        onBack={() => moves.set({ tableSel: null })}
        onChange={(field, value) =>
          moves.set(({ tableSel: latest }) => ({
            tableSel: latest && { ...latest, draft: { ...latest.draft, [field]: value } },
          }))
        }
        onSave={() => void save(tableSel)}
      />
    );
  }
  return (
    <div className={styles.mode}>
      <h2 className={styles.title}>{(table.title ?? "").toUpperCase()}</h2>
      {rows.length > 0 ? (
        <div className={styles.scroller}>
          <table className={styles.table}>
            <thead>
              <tr>
                {table.columns.map(({ key, label }) => (
                  <th key={key} scope="col">
                    {label}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {rows.slice(0, MOST_LINES).map((row, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: rows may lack an id
                <tr key={at} title="Open the full details" onClick={() => moves.go({ tableSel: openedRow(row) })}>
                  {table.columns.map(({ key }, column) => (
                    <td key={key}>
                      {column === 0 ? (
                        <button type="button" className={styles.open}>
                          {valueText(row[key]) || "—"}
                        </button>
                      ) : (
                        valueText(row[key]) || "—"
                      )}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      ) : (
        <div className={styles.none}>
          <p>Nothing matches that view.</p>
          {Object.keys(merged).length > 0 ? (
            <p>
              No available listings match the active criteria (location, property type, bedrooms, readiness, and
              budget).
            </p>
          ) : null}
        </div>
      )}
      <p className={styles.count}>
        {rows.length} {rows.length === 1 ? "row" : "rows"} — click any row for the full details; the AI reads what is
        shown.
      </p>
    </div>
  );
}
