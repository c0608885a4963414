/*
 * Edits the list of symbols that the company feeds are shown for. Typed text is split into symbols
 * and saved on top of the current list, and each listed symbol is a switch that removes itself.
 * The list is drawn from the payload, so a change shows once the calendar has been read again.
 */
import { type SubmitEvent, useState } from "react";
import { TextField } from "../../../ui/fields/Field";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { WordButton } from "../../../ui/primitives/WordButton";
import { WATCHLIST_EMPTY } from "../feedWording";
import { isCompanyFeed, MARKET_FEEDS, parseWatchlist } from "../marketEvents";
import type { MarketCalendar } from "../useMarketCalendar";
import { FollowSwitch } from "./FollowSwitch";
import styles from "./market.module.css";

/** Whose results, dividends, splits and offerings are shown. */
export function WatchlistEditor({ market }: { market: MarketCalendar }) {
  const { payload, saving, savePrefs } = market;
  const prefs = payload?.prefs;
  const [typed, setTyped] = useState("");
  const isClosed = saving || !prefs;
  // Removing a symbol takes away the very button that had the focus. The length changes with it,
  // and the wrapper can take focus through its `tabIndex`.
  const editor = useFocusKept<HTMLDivElement>(prefs?.watchlist.length);
  const add = async (event: SubmitEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const symbols = parseWatchlist(typed);
    if (isClosed || symbols.length === 0) return;
    // Joined with the list as it is when the save starts. The set drops repeats and keeps the
    // first place: ["AAPL"] with "AAPL" and "MSFT" gives ["AAPL", "MSFT"]. After a refusal the
    // text stays in the field.
    const isSaved = await savePrefs((now) => ({ watchlist: [...new Set([...now.watchlist, ...symbols])] }));
    // What was typed meanwhile stays.
    if (isSaved) setTyped((now) => (now === typed ? "" : now));
  };
  // Names the company feeds that are on but have nothing to show without symbols. With only
  // "economic" and "earnings" on it is "earnings"; with no company feed on it is empty, and the
  // sentence below ends sooner.
  const idle = MARKET_FEEDS.filter(({ name }) => isCompanyFeed(name) && prefs?.feeds.includes(name))
    .map(({ label }) => label.toLowerCase())
    .join(", ");
  return (
    <div ref={editor} tabIndex={-1} className={styles.settings}>
      <p className={styles.note}>
        WATCHLIST — EARNINGS, DIVIDENDS, SPLITS AND PUBLIC OFFERINGS ARE SHOWN FOR THESE SYMBOLS ONLY. THE ECONOMIC FEED
        IS NOT AFFECTED BY IT.
      </p>
      <form className={styles.row} onSubmit={add}>
        <TextField
          label="Add a symbol to your watchlist"
          labelHidden
          wordy
          placeholder="Add a symbol — EMAAR.AE, AAPL, 0700.HK"
          autoComplete="off"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <WordButton type="submit" disabled={isClosed}>
          Add
        </WordButton>
      </form>
      {prefs && prefs.watchlist.length > 0 && (
        <div className={styles.switches}>
          {prefs.watchlist.map((symbol) => (
            <FollowSwitch
              key={symbol}
              market={market}
              className={styles.market}
              title={`Remove ${symbol} from your watchlist`}
              isOn
              change={({ watchlist }) => ({ watchlist: watchlist.filter((each) => each !== symbol) })}
            >
              {symbol} ×
            </FollowSwitch>
          ))}
        </div>
      )}
      {prefs?.watchlist.length === 0 && (
        <p className={styles.empty}>
          {WATCHLIST_EMPTY}. Nothing has failed and nothing is hidden from you
          {idle ? ` — ${idle} simply have no symbols to show yet.` : "."}
        </p>
      )}
    </div>
  );
}
