import type { ReactNode } from "react";
import { useFocusKept } from "../focus/useFocusKept";
import styles from "./SideBySideTable.module.css";
import { SideScroll } from "./SideScroll";

interface SideBySideTableProps<Compared> {
  /** What it compares, for assistive technology. */
  label: string;
  /** Heads the column of what they are compared by. */
  corner?: string;
  compared: readonly Compared[];
  idOf: (compared: Compared) => string;
  head: (compared: Compared) => ReactNode;
  /** An unknown value reads "—". */
  rows: readonly { label: string; value: (compared: Compared) => ReactNode; figure?: boolean }[];
}

/** Several things side by side, a column for each. Where it is wider than its place it moves sideways. */
export function SideBySideTable<Compared>(props: SideBySideTableProps<Compared>) {
  const { label, corner, compared, idOf, head, rows } = props;
  // The button that takes a column away goes with it.
  const table = useFocusKept<HTMLTableElement>(compared.length);
  return (
    <SideScroll aria-label={label}>
      <table ref={table} tabIndex={-1} className={styles.table}>
        <thead>
          <tr>
            {corner ? <th scope="col">{corner}</th> : <td />}
            {compared.map((each) => (
              <th key={idOf(each)} scope="col">
                {head(each)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(({ label: compares, value, figure }) => (
            <tr key={compares}>
              <th scope="row">{compares}</th>
              {compared.map((each) => (
                <td key={idOf(each)} className={figure ? styles.figure : undefined}>
                  {value(each) || "—"}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </SideScroll>
  );
}
