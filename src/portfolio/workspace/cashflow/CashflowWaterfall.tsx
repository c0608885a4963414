/*
 * Shows a period's income statement as nine lines, with two letting figures above and the lease
 * register below. The chosen period is the only state here; it drives the request, and the reply
 * is turned into lines by pure functions. Before a reply is there, the same functions run on an
 * empty record, so labels and layout stand from the start while dashes cover the zeros. The
 * register goes by the book's assets and doesn't change with the period.
 */
import { useState } from "react";
import { Choice } from "../../../ui/fields/Choice";
import { type PortfolioCurrency, portfolioMoney } from "../../../ui/formats/moneyText";
import { Part } from "../../../ui/panels/Part";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { classNames } from "../../../ui/styles/classNames";
import { clientRealEstateApi, type WaterfallPeriod } from "../../book/realEstateApi";
import type { BookView } from "../bookView";
import { useFigures } from "../useFigures";
import styles from "./cashflow.module.css";
import { LeaseRegister } from "./LeaseRegister";
import { lettingFigures, type WaterfallLine, waterfallLines } from "./waterfallFigures";

const PERIODS = [
  { id: "annual", label: "ANNUAL" },
  { id: "quarterly", label: "QUARTERLY" },
  { id: "monthly", label: "MONTHLY" },
] as const;

interface LineProps {
  line: WaterfallLine;
  isKnown: boolean;
  currency: PortfolioCurrency;
}

/**
 * The sign before the label marks the line's role, the one in the amount its value. A total keeps
 * its star even below zero: -10 shows "★", a minus before the money, and the style for less.
 */
function Line({ line: { label, amount, kind }, isKnown, currency }: LineProps) {
  const isLess = amount < 0;
  const sign = kind === "total" ? "★" : isLess ? "–" : "+";
  // The amount is formatted without its sign because the minus is put in front by hand; otherwise
  // -5 could show two.
  return (
    <li className={classNames(styles.line, styles[kind], isLess && styles.less)}>
      <span>
        <span aria-hidden="true">{isKnown ? sign : "·"}</span> {label}
      </span>
      <span className={styles.amount}>
        {isKnown ? `${isLess ? "-" : ""}${portfolioMoney(Math.abs(amount), currency)}` : "—"}
      </span>
    </li>
  );
}

/** What the homes earn over a period, down to what can be paid out, and who lives in them. */
export function CashflowWaterfall({ view: { assets, unread, currency } }: { view: BookView }) {
  const [period, setPeriod] = useState<WaterfallPeriod>("annual");
  // The period is both the choice that the figures belong to and what the request asks for, so the
  // two must stay the same. Figures marked stale remain on screen, styled as such, rather than
  // giving way to dashes.
  const { figures, isStale, error, reload } = useFigures(
    { choice: period },
    (signal) => clientRealEstateApi.fetchWaterfall(period, signal),
    "Failed to load portfolio cashflow waterfall.",
  );
  // An empty record gives "0.0%", which is also what withholds the good colour while nothing is
  // known.
  const letting = lettingFigures(figures ?? {});
  return (
    <>
      <Part title="CASHFLOW YIELD WATERFALL & WAULT">
        <div className={styles.top}>
          <p className={styles.subject}>Portfolio Income, Deductions & Net Distributable Yield</p>
          <Choice label="Period" choices={PERIODS} chosen={period} onChoose={setPeriod} />
        </div>
        <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>
        <div className={classNames(isStale && styles.stale)} aria-busy={isStale}>
          <dl className={styles.letting}>
            <div>
              <dt>WAULT</dt>
              <dd>{figures ? letting.wault : "—"}</dd>
            </div>
            <div>
              <dt>OCCUPANCY</dt>
              <dd className={letting.occupancy === "0.0%" ? undefined : styles.good}>
                {figures ? letting.occupancy : "—"}
              </dd>
            </div>
          </dl>
          <ul className={styles.lines}>
            {waterfallLines(figures ?? {}).map((line) => (
              <Line key={line.label} line={line} isKnown={figures !== undefined} currency={currency} />
            ))}
          </ul>
        </div>
      </Part>
      <LeaseRegister assets={assets} unread={unread} currency={currency} />
    </>
  );
}
