/*
 * Loads the House's market view and draws it in sections, with a button to fetch it again. Each
 * fetch ends as one of three states, ready, off or error, and the panel shows the view, a plain
 * line or a strip with a retry accordingly. During a refresh a ready view stays on screen until
 * the next answer replaces it. The sections get their rows from the helpers in marketIntelligence
 * and leave themselves out when there are none.
 */
import { type ReactNode, useId } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { asNumber, asRecord, asText, isGiven } from "../../session/requests/replyFields";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { formatOwnMinute } from "../../ui/formats/houseTime";
import { DiamondList } from "../../ui/lists/DiamondList";
import { PanelHead } from "../../ui/panels/PanelHead";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { FigureTable } from "../../ui/tables/FigureTable";
import { ForecastDisclaimer, SourceLinks } from "../forecast/ForecastNotes";
import { signedPercent } from "../forecast/forecastRecords";
import styles from "./intelligence.module.css";
import { MarketTable } from "./MarketTable";
import {
  areasAhead,
  fetchMarketIntelligence,
  type MarketIntelligence,
  nearTermPoints,
  quoteRows,
  registeredActivity,
} from "./marketIntelligence";

interface MarketSectionProps {
  title: string;
  /** What its figures are, beside the title. */
  note?: string;
  children: ReactNode;
}

/**
 * The heading's id names the section, which makes it a region that assistive technology can find
 * by its title. useId keeps the ids apart when several sections are on the page.
 */
export function MarketSection({ title, note, children }: MarketSectionProps) {
  const heading = useId();
  return (
    <section aria-labelledby={heading} className={styles.section}>
      <header>
        <h3 id={heading}>{title}</h3>
        {note ? <p>{note}</p> : null}
      </header>
      {children}
    </section>
  );
}

/**
 * The section needs a rate or a trend. The trend only keeps it in place and isn't printed: without
 * a rate a dash is shown above the note.
 */
function Rates({ view }: { view: MarketIntelligence }) {
  const { us10y_latest, us10y_delta_1y_pp, trend_1y } = asRecord(view.rates);
  const latest = asNumber(us10y_latest);
  // The change is in percentage points. Zero gets a plus here, "+0.00 pts", unlike in
  // signedPercent, and a fall brings its own minus from toFixed.
  const change = asNumber(us10y_delta_1y_pp);
  if (latest === undefined && !isGiven(trend_1y)) return null;
  return (
    <MarketSection title="RATES" note="US 10Y — THE AED-PEG RATE DRIVER">
      <p className={styles.rate}>
        <strong>{latest === undefined ? "—" : `${latest.toFixed(2)}%`}</strong>
        {change === undefined ? null : (
          <span>
            {change >= 0 ? "+" : ""}
            {change.toFixed(2)} pts over 1Y
          </span>
        )}
      </p>
      <p className={styles.note}>The dirham is pegged to the dollar, so US yields drive AED mortgage pricing.</p>
    </MarketSection>
  );
}

/**
 * Each section depends on its own rows alone, so a view with only some of its parts still draws
 * those. An empty view comes down to the footer.
 */
function HouseView({ view }: { view: MarketIntelligence }) {
  const rows = quoteRows(view);
  const activity = registeredActivity(view);
  const points = nearTermPoints(view);
  const areas = areasAhead(view);
  const generated = asText(view.generated_at);
  return (
    <>
      {rows.length > 0 ? (
        <MarketSection title="SECTOR TAPE" note="RE & CONSTRUCTION EQUITIES / INDEXES">
          <MarketTable rows={rows} />
        </MarketSection>
      ) : null}
      <Rates view={view} />
      {activity.length > 0 ? (
        <MarketSection title="DLD VELOCITY" note="REGISTERED DUBAI ACTIVITY">
          <Facts>
            {activity.map(([label, value]) => (
              <Fact key={label} label={label} figure>
                {value}
              </Fact>
            ))}
          </Facts>
        </MarketSection>
      ) : null}
      {points.length > 0 ? (
        <MarketSection title="NEAR TERM">
          <DiamondList items={points} />
        </MarketSection>
      ) : null}
      {areas.length > 0 ? (
        <MarketSection title="LONG TERM" note="5Y BASE CAGR BY AREA">
          <FigureTable
            label="Growth by area"
            amounts
            headings={["AREA", "LOW", "BASE", "HIGH"]}
            rows={areas.map(({ area, low, base, high }) => [
              area || "—",
              signedPercent(low),
              <span key="base" className={styles.base}>
                {signedPercent(base)}
              </span>,
              signedPercent(high),
            ])}
          />
        </MarketSection>
      ) : null}
      <footer className={styles.footer}>
        {generated ? <p>GENERATED {formatOwnMinute(generated)}</p> : null}
        <SourceLinks sources={view.sources} longest={60} />
        <ForecastDisclaimer text={view.disclaimer} />
      </footer>
    </>
  );
}

/**
 * The view exists only in the ready state, so the status must be checked before it can be read.
 */
type Shown = { status: "ready"; view: MarketIntelligence } | { status: "off" | "error" };

/** What is shown once the House has answered: a view that can't be refreshed isn't its view any more. */
async function readShown(signal: AbortSignal): Promise<Shown> {
  // No view without an error means the service is off, while a thrown error becomes a state to
  // show, so callers needn't catch failed requests.
  try {
    const view = await fetchMarketIntelligence(signal);
    return view ? { status: "ready", view } : { status: "off" };
  } catch {
    // A request that was given up must not look like a failure of the market desk. This throws the
    // signal's reason on, and only real failures reach the next line.
    signal.throwIfAborted();
    return { status: "error" };
  }
}

/** The House's view of the property market. */
export function MarketIntelPanel() {
  // readShown stands outside the component and so stays the same function from one drawing to the
  // next.
  const { answer, loading, reload } = useLoaded("market intelligence", readShown);
  // The refresh button is disabled while loading and can't be used from the keyboard then. The
  // panel's tabIndex of -1 lets a script focus it without adding a stop for the Tab key.
  const panel = useFocusKept<HTMLElement>(loading);
  // Serves both REFRESH and RETRY. The promise is dropped on purpose, as the outcome arrives
  // through answer.
  const refresh = () => void reload();
  // Loading is told only when there is no view to keep. A refresh after "ready" stays "ready" with
  // the old view, while one after "error" or "off" becomes "loading" and takes that message away.
  // Once loading ends, the answer's own status counts.
  const status = loading && answer?.status !== "ready" ? "loading" : answer?.status;
  return (
    <section ref={panel} tabIndex={-1} aria-label="Market intelligence" className={styles.panel}>
      <PanelHead title="MARKET INTELLIGENCE" note="UAE REAL ESTATE SCENARIO">
        <PortalButton small disabled={loading} onClick={refresh}>
          {loading ? "LOADING…" : "REFRESH"}
        </PortalButton>
      </PanelHead>
      {status === "loading" ? (
        <p role="status" className={styles.told}>
          FETCHING THE HOUSE VIEW…
        </p>
      ) : null}
      {status === "off" ? (
        <p className={styles.told}>Market intelligence is not switched on for this House yet.</p>
      ) : null}
      {status === "error" ? (
        <ErrorStrip retryLabel="RETRY" onRetry={refresh}>
          The market desk could not be reached.
        </ErrorStrip>
      ) : null}
      {answer?.status === "ready" ? <HouseView view={answer.view} /> : null}
    </section>
  );
}
