import { figureWithUnit } from "../../ui/charts/abbreviateNumber";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { formatMonth } from "../../ui/formats/houseTime";
import { SideScroll } from "../../ui/tables/SideScroll";
import styles from "./ChartTable.module.css";

interface ChartTableProps {
  spec: ChartSpec;
  /** The tallest it grows, in pixels; the rest scrolls. */
  height: number;
}

/** A chart's figures, one row a label. */
export function ChartTable({ spec: { title, x, series, unit }, height }: ChartTableProps) {
  return (
    <SideScroll aria-label={`${title || "Chart"}, figures`} className={styles.frame} style={{ maxHeight: height }}>
      <table className={styles.table}>
        <thead>
          <tr>
            <td />
            {series.map(({ name }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two series may have the same name
              <th key={index} scope="col">
                {name}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {x.map((label, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two labels may be the same
            <tr key={row}>
              <th scope="row">{formatMonth(label)}</th>
              {series.map(({ data }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: as above
                <td key={index}>{figureWithUnit(data[row], unit)}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </SideScroll>
  );
}
