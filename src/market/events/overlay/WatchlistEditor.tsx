import { type SubmitEvent, useState } from "react";
import { TextField } from "../../../ui/Field";
import { WordButton } from "../../../ui/primitives/WordButton";
import { WATCHLIST_EMPTY } from "../feedWording";
import { isCompanyFeed, MARKET_FEEDS, parseWatchlist } from "../marketEvents";
import type { MarketCalendar } from "../useMarketCalendar";
import styles from "./market.module.css";

/** Whose results, dividends, splits and offerings are shown. */
export function WatchlistEditor({ market }: { market: MarketCalendar }) {
  const { payload, saving, savePrefs } = market;
  const { watchlist = [], feeds = [] } = payload?.prefs ?? {};
  const [typed, setTyped] = useState("");
  const add = async (event: SubmitEvent) => {
    event.preventDefault();
    const symbols = parseWatchlist(typed);
    if (saving || symbols.length === 0) return;
    const isSaved = await savePrefs((now) => ({ watchlist: [...new Set([...now.watchlist, ...symbols])] }));
    // What was typed meanwhile stays.
    if (isSaved) setTyped((now) => (now === typed ? "" : now));
  };
  const empty = MARKET_FEEDS.filter(({ name }) => isCompanyFeed(name) && feeds.includes(name)).map(({ label }) =>
    label.toLowerCase(),
  );
  return (
    <div className={styles.settings}>
      <p className={styles.note}>
        WATCHLIST — EARNINGS, DIVIDENDS, SPLITS AND PUBLIC OFFERINGS ARE SHOWN FOR THESE SYMBOLS ONLY. THE ECONOMIC FEED
        IS NOT AFFECTED BY IT.
      </p>
      <form className={styles.row} onSubmit={add}>
        <TextField
          label="Add a symbol to your watchlist"
          labelHidden
          placeholder="Add a symbol — EMAAR.AE, AAPL, 0700.HK"
          autoComplete="off"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <WordButton type="submit" disabled={saving || !payload?.prefs}>
          Add
        </WordButton>
      </form>
      {watchlist.length > 0 ? (
        <div className={styles.row}>
          {watchlist.map((symbol) => (
            <WordButton
              key={symbol}
              className={styles.market}
              aria-pressed="true"
              title={`Remove ${symbol} from your watchlist`}
              disabled={saving}
              onClick={() => savePrefs((now) => ({ watchlist: now.watchlist.filter((each) => each !== symbol) }))}
            >
              {symbol} ×
            </WordButton>
          ))}
        </div>
      ) : (
        <p className={styles.empty}>
          {WATCHLIST_EMPTY}. Nothing has failed and nothing is hidden from you
          {empty.length > 0 ? ` — ${empty.join(", ")} simply have no symbols to show yet.` : "."}
        </p>
      )}
    </div>
  );
}
