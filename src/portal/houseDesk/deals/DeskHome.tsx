/*
 * Sums up the book's deals in three ways: key figures, a queue of what needs attention, and a
 * pipeline by state. All three derive from one list of deals on every render, and nothing here
 * writes to the book. The queue also depends on the clock, so a state value ticks once a minute
 * and brings the hours and the urgency up to date even when no deal has changed.
 */
import { useState } from "react";
import { KeyFigure, KeyFigures } from "../../../portfolio/book/KeyFigures";
import { Part } from "../../../ui/panels/Part";
import { DiamondGlyph } from "../../../ui/primitives/DiamondGlyph";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { PORTAL_THEME, RED_TEXT } from "../../../ui/styles/palette";
import { useEvery } from "../../../ui/timing/useEvery";
import type { DeskDeal } from "../bookRecords";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import styles from "./deals.module.css";
import { attentionFor, awaitsQuote, hoursOpen } from "./deskDeals";

const MINUTE_MS = 60_000;

/**
 * A deal appears in the column that names its state. Accepted deals and those in execution share
 * one, and "declined" is in none, so declined deals don't show in the pipeline. A new state has to
 * be added here to be seen.
 */
const COLUMNS: readonly { title: string; states: readonly DeskDeal["state"][] }[] = [
  { title: "REQUESTED", states: ["requested"] },
  { title: "QUOTING", states: ["quoting"] },
  { title: "QUOTE OUT", states: ["quote_confirmed"] },
  { title: "EXECUTION", states: ["accepted", "in_execution"] },
  { title: "SETTLED", states: ["settled"] },
];

/**
 * Indexed by severity, from mild to urgent: 0 is dim gold, 1 amber, 2 red. The order has to agree
 * with the queue's sorting, which puts the highest severity first.
 */
const TONES = [PORTAL_THEME.goldDim, PORTAL_THEME.amber, RED_TEXT];

/** What the desk has in hand, and what can't wait. */
export function DeskHome({ book }: { book: DeskBook }) {
  const deals = useBook(book, (record) => record.deals);
  // `Date.now` is passed uncalled, so React calls it once for the first value and not on every
  // render.
  const [now, setNow] = useState(Date.now);
  useEvery(MINUTE_MS, async () => setNow(Date.now()));
  // `flatMap` filters and enriches in one pass: a deal without attention gives an empty list and
  // vanishes, another gives one row with its hours, reason and severity. The sort works on that
  // new array, so the book's own order is untouched, and equal severities keep it: 1, 2, 1 becomes
  // 2, then the two 1s as they stood.
  const queue = deals
    .flatMap((deal) => {
      const hours = hoursOpen(deal, now);
      const attention = attentionFor(deal, hours);
      return attention ? [{ deal, hours, ...attention }] : [];
    })
    .sort((one, other) => other.severity - one.severity);
  // Counts every gate not yet cleared, held ones included, and not just the current gate of each
  // deal. A deal with three gates of which one is cleared adds 2; a deal whose gates are null adds
  // 0.
  const pending = deals.flatMap(({ gates }) => gates ?? []).filter(({ cleared }) => !cleared).length;
  return (
    <>
      <Part>
        <KeyFigures className={styles.figures}>
          <KeyFigure label="Pipeline value" leading>
            AED 9.42M
          </KeyFigure>
          <KeyFigure label="Requests awaiting quote">{deals.filter(awaitsQuote).length}</KeyFigure>
          <KeyFigure label="Gates pending">{pending}</KeyFigure>
          <KeyFigure label="Margin captured MTD">AED 641k</KeyFigure>
        </KeyFigures>
      </Part>
      <Part
        title="Needs attention · SLA queue"
        actions={
          <StatusChip tone="amber" plain>
            SORTED BY BREACH RISK
          </StatusChip>
        }
      >
        {queue.length === 0 ? <p className={styles.quiet}>Queue clear.</p> : null}
        <ul className={styles.rows}>
          {queue.map(({ deal, hours, reason, severity }) => (
            <li key={deal.id}>
              <DiamondGlyph color={TONES[severity]} />
              <span className={styles.id}>{deal.id}</span>
              <span className={styles.name}>{deal.asset.title}</span>
              <span className={styles.label} style={{ color: TONES[severity] }}>
                {reason}
              </span>
              <span className={styles.figure}>{hours}h open</span>
            </li>
          ))}
        </ul>
      </Part>
      <Part title="Deal pipeline">
        <div className={styles.pipeline}>
          {COLUMNS.map(({ title, states }) => {
            const held = deals.filter(({ state }) => states.includes(state));
            return (
              <section key={title} aria-label={title}>
                <h4>
                  {title} · {held.length}
                </h4>
                {held.map(({ id, asset }) => (
                  <p key={id}>
                    <FactLine>{factLine([id, asset.title])}</FactLine>
                  </p>
                ))}
              </section>
            );
          })}
        </div>
      </Part>
    </>
  );
}
