/*
 * Draws the rows of a table and, once one is opened, its sheet after them, while the list stays
 * mounted. The opened row and its draft live in the panel's state: a click sets tableSel through
 * moves.go, and typing goes through moves.set. That update merges into the latest selection rather
 * than the rendered one, so quick changes to two fields both hold, and it does nothing once the
 * selection is gone. Saves are looked up by opening, so the sheet shows only the state of its own.
 */
import { memo, useDeferredValue } from "react";
import { useGrowing } from "../../../ui/lists/useGrowing";
import { useRecordPanes } from "../../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { SideScroll } from "../../../ui/tables/SideScroll";
import { formatCardFieldValue } from "../../cards/cardText";
import { NO_MATCHES } from "../modes/NoMatchingListings";
import type { PanelModeProps } from "../modes/PanelBody";
import type { PanelTable } from "./panelTable";
import styles from "./TableMode.module.css";
import { TableRowDetail } from "./TableRowDetail";
import { openedRow, type ShownRows } from "./tableRows";
import type { RowSaves } from "./useRowSaves";

/**
 * Rows after this are not drawn, though the line below the table still counts them.
 */
const MOST_LINES = 200;
/** More than a screen holds: they are there at once. */
const FIRST_LINES = 30;
/** A value with more characters may break. */
const LONGEST_LINE = 24;

interface TableModeProps extends PanelModeProps {
  /**
   * Already filtered; isFiltered only decides whether an empty list also shows the NO_MATCHES
   * text.
   */
  shown: ShownRows;
  /**
   * Handed in from above, because a save may outlast the sheet that began it.
   */
  saves: RowSaves;
}

/** A list of records, and the sheet of one of them in its place. */
export function TableMode({ state: { table, tableSel }, moves, shown, saves }: TableModeProps) {
  // Stands before the return below, since hooks must run at every render, also while there is no
  // table.
  const { list, record } = useRecordPanes(tableSel?.key ?? null);
  if (!table) return null;
  return (
    <>
      <div ref={list} className={styles.mode}>
        <TableList table={table} moves={moves} shown={shown} />
      </div>
      {tableSel ? (
        <div ref={record} className={styles.mode}>
          <TableRowDetail
            key={tableSel.key}
            table={table}
            opened={tableSel}
            save={saves.stateOf(tableSel)}
            onBack={moves.stepBack}
            onChange={(field, value) =>
              moves.set(({ tableSel: latest }) => ({
                tableSel: latest && { ...latest, draft: { ...latest.draft, [field]: value } },
              }))
            }
            onSave={() => void saves.save(table, tableSel)}
          />
        </div>
      ) : null}
    </>
  );
}

/**
 * The memo compares these by identity, so moves, shown and table must stay the same objects while
 * a draft changes, or every keystroke draws the rows again.
 */
interface TableListProps extends Pick<TableModeProps, "moves" | "shown"> {
  table: PanelTable;
}

/** What the member types into a row's sheet doesn't draw the rows behind it. */
const TableList = memo(function TableList({ table, moves, shown: { rows, isFiltered } }: TableListProps) {
  // Of 350 rows, 200 are taken and the first 30 drawn at once. The deferred rows may trail the
  // current ones for a moment, while the count and the empty message follow the current ones.
  const drawn = useGrowing(useDeferredValue(rows).slice(0, MOST_LINES), FIRST_LINES);
  return (
    <>
      <PanelHead title={table.title ?? ""} />
      {rows.length > 0 ? (
        <SideScroll aria-label={table.title ?? "Table"} className={styles.scroller}>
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
              {drawn.map((row, at) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: rows may lack an id
                <tr key={at} title="Open the full details" onClick={() => moves.go({ tableSel: openedRow(row) })}>
                  {table.columns.map(({ key }, column) => {
                    // The dash also gives the first column's button a name when its value is
                    // empty. That button has no handler of its own: its click bubbles up to the
                    // row, which makes rows open by keyboard too.
                    const text = formatCardFieldValue(key, row[key]) || "—";
                    // Measured on the formatted text: "Palm Jumeirah, JVC" has 18 characters and
                    // stays on one line, while 25 or more may break.
                    return (
                      <td key={key} className={text.length > LONGEST_LINE ? styles.long : undefined}>
                        {column === 0 ? (
                          <button type="button" className={styles.open}>
                            {text}
                          </button>
                        ) : (
                          text
                        )}
                      </td>
                    );
                  })}
                </tr>
              ))}
            </tbody>
          </table>
        </SideScroll>
      ) : (
        <div className={styles.none}>
          <p>Nothing matches that view.</p>
          {isFiltered ? <p>{NO_MATCHES}</p> : null}
        </div>
      )}
      <p className={styles.count}>
        {rows.length} {rows.length === 1 ? "row" : "rows"} — click any row for the full details; the AI reads what is
        shown.
      </p>
    </>
  );
});
