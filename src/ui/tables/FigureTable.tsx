import type { ReactNode } from "react";
import { classNames } from "../styles/classNames";
import styles from "./FigureTable.module.css";
import { SideScroll } from "./SideScroll";

/** A cell with more characters holds words. */
const LONGEST_FIGURE = 18;

interface FigureTableProps {
  /** What it lists, for assistive technology. */
  label: string;
  headings: readonly string[];
  /** Each row's cells; its first one names it. */
  rows: readonly (readonly ReactNode[])[];
  /** All but the first column hold amounts, which end below one another. */
  amounts?: boolean;
}

/** Rows of figures to compare. Where it is wider than its place it moves sideways. */
export function FigureTable({ label, headings, rows, amounts = false }: FigureTableProps) {
  return (
    <SideScroll aria-label={label}>
      <table className={classNames(styles.table, amounts && styles.amounts)}>
        <thead>
          <tr>
            {headings.map((heading) => (
              <th key={heading} scope="col">
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((cells, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the rows have no names of their own and never move
            <tr key={row}>
              {cells.map((cell, at) => {
                const Cell = at === 0 ? "th" : "td";
                return (
                  <Cell
                    key={headings[at]}
                    scope={at === 0 ? "row" : undefined}
                    className={typeof cell === "string" && cell.length > LONGEST_FIGURE ? styles.words : undefined}
                  >
                    {cell}
                  </Cell>
                );
              })}
            </tr>
          ))}
        </tbody>
      </table>
    </SideScroll>
  );
}
