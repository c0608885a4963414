/*
 * Draws the row of buttons that choose the calendar's view and, on the market button, a small
 * badge for the number of market events. The chosen view belongs to the parent: a click only hands
 * the view to `onChange`, and the pressed button moves once the parent passes a new one. The
 * badge's kind drives both the mark on the button and the longer message under the row, which
 * stands there only while the kind is "unknown".
 */
import { WordButton } from "../../../ui/primitives/WordButton";
import { classNames } from "../../../ui/styles/classNames";
import { CALENDAR_VIEWS, type CalendarViewName, type MarketBadge } from "../calendarViews";
import styles from "./market.module.css";

const CHECKING = "still reading the market calendar";
const UNKNOWN =
  "the market calendar could not be read, so the number of market events is unknown — it is not a statement that there are none";

/** How many market events there are on screen. */
export function MarketCountBadge({ badge }: { badge: MarketBadge }) {
  if (badge.kind === "none") return null;
  // A missing number is never drawn as 0: "checking" gives "…", and whatever else is neither
  // "none" nor "count" gives "?", each with its reason in the title.
  if (badge.kind !== "count") {
    const isChecking = badge.kind === "checking";
    return <span title={isChecking ? CHECKING : UNKNOWN}>{isChecking ? "…" : "?"}</span>;
  }
  // Only the "count" kind gets this far, so a 0 here was really counted and is drawn as "0", with
  // the title "0 market events".
  const { count } = badge;
  return (
    <span title={`${count} market event${count === 1 ? "" : "s"} in the month view on screen`} className={styles.badge}>
      {count}
    </span>
  );
}

interface CalendarViewToggleProps {
  view: CalendarViewName;
  badge: MarketBadge;
  onChange: (view: CalendarViewName) => void;
}

/** What the calendar shows: the member's entries, the markets' or both. */
export function CalendarViewToggle({ view: shown, badge, onChange }: CalendarViewToggleProps) {
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't stand in a line with its legend */}
      <div role="group" aria-label="Calendar view" className={classNames(styles.switches, styles.views)}>
        <span className={styles.note}>CALENDAR VIEW</span>
        {CALENDAR_VIEWS.map(({ view, label, note }) => (
          <WordButton
            key={view}
            title={note}
            aria-pressed={view === shown}
            className={view === "market" ? styles.market : undefined}
            onClick={() => onChange(view)}
          >
            {label}
            {view === "market" && <MarketCountBadge badge={badge} />}
          </WordButton>
        ))}
      </div>
      {badge.kind === "unknown" && (
        <p role="status" className={classNames(styles.failure, styles.doubt)}>
          THE MARKET CALENDAR COULD NOT BE READ, SO THE NUMBER OF MARKET EVENTS IS UNKNOWN. IT IS NOT A STATEMENT THAT
          THERE ARE NONE — OPEN THE MARKET VIEW FOR THE DETAIL AND A RETRY.
        </p>
      )}
    </>
  );
}
