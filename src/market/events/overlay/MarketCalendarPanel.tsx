import { useState } from "react";
import { WordButton } from "../../../ui/primitives/WordButton";
import { feedSentence, hasCount, windowSentence } from "../feedWording";
import { COUNTRY_CHOICES, feedMark, IMPACT_LADDER, MARKET_FEEDS } from "../marketEvents";
import type { MarketCalendar } from "../useMarketCalendar";
import { DegradedFeedsNotice } from "./DegradedFeedsNotice";
import styles from "./market.module.css";
import { WatchlistEditor } from "./WatchlistEditor";

const toggled = (list: readonly string[], entry: string) =>
  list.includes(entry) ? list.filter((each) => each !== entry) : [...list, entry];

/** Which events are shown: by feed, by weight and by country. */
function MarketSettings({ market }: { market: MarketCalendar }) {
  const { payload, saving, savePrefs } = market;
  const prefs = payload?.prefs;
  const isClosed = saving || !prefs;
  return (
    <div className={styles.settings}>
      <p className={styles.note}>IMPACT FLOOR — APPLIES TO ECONOMIC EVENTS</p>
      <div className={styles.row}>
        {IMPACT_LADDER.map(([impact_floor, label]) => (
          <WordButton
            key={impact_floor}
            aria-pressed={prefs?.impact_floor === impact_floor}
            disabled={isClosed}
            onClick={() => savePrefs(() => ({ impact_floor }))}
          >
            {label}
          </WordButton>
        ))}
      </div>
      <p className={styles.note}>
        COUNTRIES — THE DIRHAM IS PEGGED TO THE DOLLAR, SO AMERICAN RATE DECISIONS MOVE EVERY PARTY'S FINANCING; THE
        REST ARE THE BUYER MARKETS. SWITCH ON WHATEVER YOU WATCH.
      </p>
      <div className={styles.row}>
        {COUNTRY_CHOICES.map(([code, country]) => (
          <WordButton
            key={code}
            title={country}
            aria-pressed={prefs?.countries.includes(code) === true}
            disabled={isClosed}
            onClick={() => savePrefs(({ countries }) => ({ countries: toggled(countries, code) }))}
          >
            {code}
          </WordButton>
        ))}
      </div>
    </div>
  );
}

function MarketFeedToggles({ market }: { market: MarketCalendar }) {
  const { payload, saving, savePrefs } = market;
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <div className={styles.row}>
        {MARKET_FEEDS.map(({ name, label, note }) => {
          const status = payload?.feeds[name];
          return (
            <WordButton
              key={name}
              className={styles.market}
              title={`${note} — ${feedSentence(status)}`}
              aria-pressed={payload?.prefs?.feeds.includes(name) === true}
              disabled={saving || !payload?.prefs}
              onClick={() => savePrefs(({ feeds }) => ({ feeds: toggled(feeds, name) }))}
            >
              {feedMark(name)} {label}
              {hasCount(status) && ` ${status?.count}`}
            </WordButton>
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

const FAILURES = {
  denied: "THIS SESSION MAY NOT READ THE MARKET CALENDAR. SIGN IN AGAIN AND REOPEN THE CALENDAR.",
  failed: "THE MARKET CALENDAR COULD NOT BE REACHED. NOTHING BELOW IS A STATEMENT THAT THERE ARE NO EVENTS.",
  unavailable:
    "NONE OF THE FEEDS YOU HAVE SWITCHED ON HAVE BEEN REACHED YET, SO THEIR EVENTS ARE UNKNOWN. THIS IS NOT AN EMPTY CALENDAR.",
} as const;

/** Public dates of the markets over the member's calendar, and what they follow of them. */
export function MarketCalendarPanel({ market }: { market: MarketCalendar }) {
  const { state, payload, detail, reload } = market;
  if (state === "off") return null;
  const failure = state in FAILURES ? FAILURES[state as keyof typeof FAILURES] : "";
  const summary = state === "ready" ? windowSentence(payload) : "";
  // Switches and a half-typed symbol outlast a save and the reading after it.
  const hasToggles = payload && state !== "denied" && state !== "failed";
  return (
    <section aria-label="Market calendar" className={styles.panel}>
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
      {hasToggles && <MarketFeedToggles market={market} />}
      <p role="status" className={styles.note}>
        {state === "loading" ? "LOADING MARKET EVENTS…" : summary}
      </p>
    </section>
  );
}
