/*
 * Draws one market event in two sizes: a single line for a day in the grid, and a row for the
 * day's sheet that opens to show the feed's details. Whether a row is open is up to the parent,
 * which gets each click through `onToggle`.
 */
import { marketDetailFields } from "../eventDetails";
import type { MarketEvent } from "../marketEvents";
import { FeedMark } from "./FeedMark";
import styles from "./market.module.css";

/** A market event in a day of the grid. */
export function MarketDayRow({ e: { feed, title } }: { e: MarketEvent }) {
  return (
    <p className={styles.dayRow} title={title}>
      <FeedMark feed={feed} /> {title}
    </p>
  );
}

interface MarketDetailRowProps {
  e: MarketEvent;
  open: boolean;
  onToggle: () => void;
}

/** The same in a day's sheet, with all that its feed tells. */
export function MarketDetailRow({ e, open, onToggle }: MarketDetailRowProps) {
  // Empty for a closed row too, so the line saying that the feed gave nothing more has to check
  // `open` as well.
  const fields = open ? marketDetailFields(e) : [];
  return (
    <div className={styles.detail}>
      <button type="button" aria-expanded={open} onClick={onToggle}>
        <FeedMark feed={e.feed} />
        <span>{e.title}</span>
        <span className={styles.note}>{open ? "HIDE" : "DETAIL"}</span>
      </button>
      {open && fields.length === 0 && <p className={styles.note}>The feed gave us nothing beyond this line.</p>}
      {fields.length > 0 && (
        <dl>
          {fields.map(({ key, label, value }) => (
            <div key={key}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </div>
  );
}
