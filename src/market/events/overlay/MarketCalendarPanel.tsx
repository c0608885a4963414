/*
 * Shows the state of the market calendar and lets the member choose feeds, impact floor, countries
 * and watchlist. The panel turns the hook's state into a message, a retry or a summary, and hands
 * the same `market` object down to the switches. Those keep no copy of the choice: each passes a
 * change to `savePrefs` and is redrawn from the payload. Only whether the settings are open is
 * kept here, so that part must stay mounted while readings and saves come and go.
 */
import { useState } from "react";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { WordButton } from "../../../ui/primitives/WordButton";
import { feedSentence, windowSentence } from "../feedWording";
import { COUNTRY_CHOICES, IMPACT_LADDER, MARKET_FEEDS } from "../marketEvents";
import type { MarketCalendar } from "../useMarketCalendar";
import { DegradedFeedsNotice } from "./DegradedFeedsNotice";
import { FeedMark } from "./FeedMark";
import { FollowSwitch } from "./FollowSwitch";
import styles from "./market.module.css";
import { WatchlistEditor } from "./WatchlistEditor";

/**
 * Returns a new list and leaves the given one alone. A new entry goes to the end: ["US"] with "GB"
 * gives ["US", "GB"], and "GB" once more gives ["US"].
 */
const toggled = (list: readonly string[], entry: string) =>
  list.includes(entry) ? list.filter((each) => each !== entry) : [...list, entry];

/** Which events are shown: by feed, by weight and by country. */
function MarketSettings({ market }: { market: MarketCalendar }) {
  // Without preferences none of the switches is pressed, and `FollowSwitch` keeps them all
  // disabled.
  const prefs = market.payload?.prefs;
  return (
    <div className={styles.settings}>
      <p className={styles.note}>IMPACT FLOOR — APPLIES TO ECONOMIC EVENTS</p>
      <div className={styles.switches}>
        {IMPACT_LADDER.map(([impact_floor, label]) => (
          <FollowSwitch
            key={impact_floor}
            market={market}
            isOn={prefs?.impact_floor === impact_floor}
            change={() => ({ impact_floor })}
          >
            {label}
          </FollowSwitch>
        ))}
      </div>
      <p className={styles.note}>
        COUNTRIES — THE DIRHAM IS PEGGED TO THE DOLLAR, SO AMERICAN RATE DECISIONS MOVE EVERY PARTY'S FINANCING; THE
        REST ARE THE BUYER MARKETS. SWITCH ON WHATEVER YOU WATCH.
      </p>
      <div className={styles.switches}>
        {COUNTRY_CHOICES.map(([code, country]) => (
          <FollowSwitch
            key={code}
            market={market}
            title={country}
            isOn={prefs?.countries.includes(code) === true}
            change={({ countries }) => ({ countries: toggled(countries, code) })}
          >
            {code}
          </FollowSwitch>
        ))}
      </div>
    </div>
  );
}

function MarketFeedToggles({ market }: { market: MarketCalendar }) {
  const { payload } = market;
  // Lives as long as this component is mounted, so the panel hides it on a failure instead of
  // removing it.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <div className={styles.switches}>
        {MARKET_FEEDS.map(({ name, label, note }) => {
          // A feed may have no status or no count, and then its bare label is shown. A count of 0
          // is still written, as in "Economic 0".
          const status = payload?.feeds[name];
          return (
            <FollowSwitch
              key={name}
              market={market}
              className={styles.market}
              title={`${note} — ${feedSentence(status)}`}
              isOn={payload?.prefs?.feeds.includes(name) === true}
              change={({ feeds }) => ({ feeds: toggled(feeds, name) })}
            >
              <FeedMark feed={name} />
              {status?.count === undefined ? label : `${label} ${status.count}`}
            </FollowSwitch>
          );
        })}
        <WordButton quiet aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {isOpen ? "Hide settings" : "Settings"}
        </WordButton>
      </div>
      {isOpen && <MarketSettings market={market} />}
      <WatchlistEditor market={market} />
      <DegradedFeedsNotice market={market} />
    </>
  );
}

/**
 * Only states that need an alert have an entry; the panel looks its state up here, and one without
 * an entry gets no alert.
 */
const FAILURES = {
  denied: "THIS SESSION MAY NOT READ THE MARKET CALENDAR. SIGN IN AGAIN AND REOPEN THE CALENDAR.",
  failed: "THE MARKET CALENDAR COULD NOT BE REACHED. NOTHING BELOW IS A STATEMENT THAT THERE ARE NO EVENTS.",
  unavailable:
    "NONE OF THE FEEDS YOU HAVE SWITCHED ON HAVE BEEN REACHED YET, SO THEIR EVENTS ARE UNKNOWN. THIS IS NOT AN EMPTY CALENDAR.",
} as const;

/** Public dates of the markets over the member's calendar, and what they follow of them. */
export function MarketCalendarPanel({ market }: { market: MarketCalendar }) {
  const { state, payload, detail, reload } = market;
  // The Retry button exists only in the failed state, so it goes away under the keyboard once a
  // retry starts. `tabIndex={-1}` lets the section itself take the focus.
  const panel = useFocusKept<HTMLElement>(state === "failed");
  if (state === "off") return null;
  const failure = state in FAILURES ? FAILURES[state as keyof typeof FAILURES] : "";
  // The sentence about the window is written only for a finished reading, so no count is claimed
  // while events are unknown.
  const summary = state === "ready" ? windowSentence(payload) : "";
  // "unavailable" keeps the switches in reach, since its message is about the feeds switched on
  // and those can be changed here. "denied" and "failed" hide them.
  const hasToggles = state !== "denied" && state !== "failed";
  return (
    <section ref={panel} tabIndex={-1} aria-label="Market calendar" className={styles.panel}>
      <header className={styles.head}>
        <h3>MARKET CALENDAR</h3>
        <span className={styles.note}>OVERLAY · NOT BOOKED BY THE HOUSE</span>
      </header>
      {failure && (
        <p role="alert" className={styles.failure}>
          {failure}
        </p>
      )}
      {state === "failed" && (
        <div className={styles.row}>
          {detail && <span className={styles.note}>{detail}</span>}
          <WordButton quiet onClick={() => void reload()}>
            Retry
          </WordButton>
        </div>
      )}
      {/* Open settings and a half-typed symbol outlast a save, the reading after it, and a refusal. */}
      {payload && (
        <div hidden={!hasToggles} className={styles.follows}>
          <MarketFeedToggles market={market} />
        </div>
      )}
      <p role="status" className={styles.note}>
        {state === "loading" ? "LOADING MARKET EVENTS…" : summary}
      </p>
    </section>
  );
}
