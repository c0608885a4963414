/*
 * Lists the feeds that are stale or out of reach, one line for each, with a single Retry that
 * reads the whole calendar again.
 */
import { WordButton } from "../../../ui/primitives/WordButton";
import { ageLabel, degradedFeeds } from "../feedWording";
import { MARKET_FEEDS } from "../marketEvents";
import type { MarketCalendar } from "../useMarketCalendar";
import styles from "./market.module.css";

/**
 * Stands in when the degraded entry has no label of its own; a feed that isn't in the list is
 * shown by its raw name.
 */
const labelOf = (feed: string) => MARKET_FEEDS.find(({ name }) => name === feed)?.label ?? feed;

/** Feeds that are old or couldn't be reached. */
export function DegradedFeedsNotice({ market }: { market: MarketCalendar }) {
  const feeds = degradedFeeds(market.payload);
  if (feeds.length === 0) return null;
  // One lost feed marks the whole box. `|| undefined` leaves the attribute out, where `false`
  // would be written as the text "false".
  const isLost = feeds.some(({ status }) => status === "unavailable");
  return (
    <div role="status" className={styles.degraded} data-lost={isLost || undefined}>
      {feeds.map(({ feed, label, status, age_s }) => (
        <p key={feed} data-lost={status === "unavailable" || undefined}>
          {label || labelOf(feed)}
          {status === "unavailable"
            ? " — this feed could not be reached, so its events are unknown. It is not a statement that there are none."
            : ` — showing cached events, ${ageLabel(age_s)}.`}
        </p>
      ))}
      <WordButton quiet onClick={() => void market.reload()}>
        Retry
      </WordButton>
    </div>
  );
}
