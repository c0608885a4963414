/*
 * Works out what each deal leaves the House and shows it, with totals above and one panel per
 * deal. `MarginBook` puts the book's deals through `dealMargin`, and the pairs of deal and figures
 * that come back feed both the totals and the `Margin` panels. Nothing worked out here is stored,
 * so a changed quote or basis shows at the next render.
 */
import type { CSSProperties } from "react";
import { KeyFigure, KeyFigures } from "../../../portfolio/book/KeyFigures";
import { deviceAedText } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { AedValue } from "../../../ui/primitives/AedValue";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import type { DeskDeal } from "../bookRecords";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import { type DealMargin, dealMargin, shareText } from "./dealMargin";
import styles from "./registers.module.css";

const HOUR_MS = 3_600_000;
/**
 * Least width of a bar, in percent of the full one, so that a small or zero amount can still be
 * seen.
 */
const LEAST_SHOWN = 2;

/** What the House keeps of each deal. */
export function MarginBook({ book }: { book: DeskBook }) {
  const deals = useBook(book, (record) => record.deals);
  // A deal without a quote, or with a basis cost that is missing or 0, gives null and drops out of
  // the totals, the count and the panels alike.
  const carrying = deals.flatMap((deal) => {
    const figures = dealMargin(deal);
    return figures ? [{ deal, figures }] : [];
  });
  // A deal whose quote totals 0 has a null share and is left out here, though its margin still
  // counts in the sum.
  const shares = carrying.flatMap(({ figures }) => figures.share ?? []);
  // A plain mean of the shares, not weighted by deal size: 5% and 10% give 7.5%. The length check
  // avoids 0 / 0 when no deal has a share.
  const average = shares.length > 0 ? shares.reduce((sum, share) => sum + share, 0) / shares.length : 0;
  return (
    <>
      <Part>
        <KeyFigures className={styles.figures}>
          <KeyFigure label="House margin · live book" leading>
            {deviceAedText(carrying.reduce((sum, { figures }) => sum + figures.margin, 0))}
          </KeyFigure>
          <KeyFigure label="Average margin">{shareText(average)}</KeyFigure>
          <KeyFigure label="Deals carrying margin">{carrying.length}</KeyFigure>
        </KeyFigures>
      </Part>
      {carrying.length === 0 ? (
        <p className={styles.none}>No margin data yet. Margin appears once quotes are issued from the Quote Desk.</p>
      ) : null}
      {carrying.map(({ deal, figures }) => (
        <Margin key={deal.id} deal={deal} figures={figures} />
      ))}
    </>
  );
}

function Margin({ deal, figures }: { deal: DeskDeal; figures: DealMargin }) {
  const { id, asset, structure, openedTs, settledTs, cls } = deal;
  const { total, acquisition, passThrough, margin, share } = figures;
  // Zero stands for "not settled yet" and hides the cycle text. A settled deal shows at least 1,
  // so 20 minutes reads as 1h and 90 minutes as 2h.
  const hours = settledTs && openedTs ? Math.max(1, Math.round((settledTs - openedTs) / HOUR_MS)) : 0;
  // The last three add up to the first unless the margin is negative, which is drawn as 0 while
  // the chip keeps its sign. For ZQ-2207 the bars are 100%, 89.0%, 4.2% and 6.8% wide.
  const bars = [
    ["Client all-in total", total],
    ["− Acquisition (paid to seller)", acquisition],
    ["− Pass-through fees & costs", passThrough],
    ["= House margin", Math.max(0, margin)],
  ] as const;
  return (
    <Part
      title={`${id} · ${asset.title}`}
      actions={<StatusChip tone={margin > 0 ? "green" : "red"}>{shareText(share)} MARGIN</StatusChip>}
    >
      <p className={styles.about}>
        {structure} · basis: acquisition secured below the client line
        {hours ? ` · cycle ${hours}h open→settled` : null}
      </p>
      <dl className={styles.bars}>
        {bars.map(([label, amount]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              {total > 0 ? (
                <span
                  className={styles.bar}
                  style={{ "--share": `${Math.max(LEAST_SHOWN, (100 * amount) / total)}%` } as CSSProperties}
                />
              ) : null}
              <AedValue v={amount} />
            </dd>
          </div>
        ))}
      </dl>
      {cls === "property" ? (
        <p className={styles.about}>
          Margin = acquisition discount. Corp tax 9% applies on net after expenses; acquisition-leg DLD 4% sits in
          pass-through.
        </p>
      ) : null}
    </Part>
  );
}
