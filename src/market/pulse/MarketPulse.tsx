import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse } from "../../session/requests/askHouse";
import { asList, asRecord, asText } from "../../session/requests/replyFields";
import { listOf, record } from "../../session/requests/replyRecords";
import { lastingStorage } from "../../shell/browserStorage";
import { formatOwnMinute } from "../../ui/formats/houseTime";
import { toPlainHouseText } from "../../ui/formats/plainHouseText";
import { DiamondList } from "../../ui/lists/DiamondList";
import { SourceList } from "../../ui/lists/SourceList";
import { briefLines } from "./houseBrief";
import styles from "./pulse.module.css";
import { ensurePulseTapeStyle, passTime } from "./pulseTapeStyle";
import { type PulseQuote, QuoteChip, readQuote } from "./QuoteChip";

/** "1" while the strip is expanded. */
const PULSE_OPEN_KEY = "zorv_pulse_open";
/** How high the expanded strip was: what stands below it stays where it is while the next one is read. */
const PULSE_HEIGHT_KEY = "zorv_pulse_height";

const readBrief = record({ body: asText, ts: asText, sources: listOf(record({ url: asText, title: asText })) });
type PulseBrief = ReturnType<typeof readBrief>;

const loadQuotes = async (signal: AbortSignal) =>
  asList(asRecord(await askHouse("/pulse/quotes", { signal })).quotes).map(readQuote);
const loadBrief = async (signal: AbortSignal) => readBrief(await askHouse("/pulse/brief", { signal }));

/** The quotes pass by without end: a second copy follows the first one. */
function Tape({ quotes }: { quotes: readonly PulseQuote[] }) {
  const tape = useRef<HTMLSpanElement>(null);
  // It rests out of sight.
  useEffect(() => {
    const { current } = tape;
    if (!current?.parentElement) return;
    const observer = new IntersectionObserver(([seen]) => {
      current.style.animationPlayState = seen?.isIntersecting ? "" : "paused";
    });
    observer.observe(current.parentElement);
    return () => observer.disconnect();
  }, []);
  const chips = quotes.map((quote) => <QuoteChip key={quote.symbol} quote={quote} compact />);
  return (
    <span className={`zq-pulse-tapewrap ${styles.tapewrap}`}>
      <span ref={tape} className="zq-pulse-tape" style={{ "--zq-tape-s": passTime(quotes.length) } as CSSProperties}>
        <span className={styles.copy}>{chips}</span>
        <span className={styles.copy} aria-hidden="true">
          {chips}
        </span>
      </span>
    </span>
  );
}

const MOST_SOURCES = 6;
const LONGEST_SOURCE = 48;

function HouseBrief({ brief: { body, ts, sources } }: { brief: PulseBrief }) {
  const links = sources
    .filter(({ url }) => url)
    .slice(0, MOST_SOURCES)
    .map(({ url, title }) => ({ url, label: toPlainHouseText(title || url).slice(0, LONGEST_SOURCE) }));
  return (
    <section aria-label="The House brief" className={styles.brief}>
      <h3>THE HOUSE BRIEF {ts ? <time dateTime={ts}>{formatOwnMinute(ts)}</time> : null}</h3>
      <DiamondList items={briefLines(body)} color="var(--title)" />
      <SourceList sources={links} />
    </section>
  );
}

/** How the markets stand: quotes that pass by or, opened, all of them with the House's brief. Without either it isn't there. */
export function MarketPulse() {
  const { answer: quotes = [], loading: awaitsQuotes } = useLoaded("pulse quotes", loadQuotes);
  const { answer: brief, loading: awaitsBrief } = useLoaded("pulse brief", loadBrief);
  const isRead = !awaitsQuotes && !awaitsBrief;
  const [isOpen, setOpen] = useState(() => lastingStorage.read(PULSE_OPEN_KEY) === "1");
  useLayoutEffect(ensurePulseTapeStyle, []);
  const strip = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isRead && isOpen && strip.current) {
      lastingStorage.write(PULSE_HEIGHT_KEY, String(strip.current.offsetHeight));
    }
  }, [isRead, isOpen]);
  const room = isOpen && !isRead ? { minHeight: Number(lastingStorage.read(PULSE_HEIGHT_KEY)) } : undefined;
  if (quotes.length === 0 && !brief?.body) return isRead ? null : <div className={styles.pulse} style={room} />;
  const toggle = () => {
    lastingStorage.write(PULSE_OPEN_KEY, isOpen ? "0" : "1");
    setOpen(!isOpen);
  };
  return (
    <section ref={strip} aria-label="Market pulse" className={styles.pulse} style={room}>
      <button
        type="button"
        aria-expanded={isOpen}
        title={isOpen ? "Collapse Market Pulse" : "Expand Market Pulse"}
        className={styles.head}
        onClick={(click) => {
          toggle();
          // A tape that is scrolled by hand may have had the focus, and goes.
          click.currentTarget.focus();
        }}
      >
        <span className={styles.title}>MARKET PULSE</span>
        {!isOpen && quotes.length > 0 ? <Tape quotes={quotes} /> : null}
        <span className={styles.way}>{isOpen ? "▴ COLLAPSE" : "▾ EXPAND"}</span>
      </button>
      {isOpen ? (
        <div className={styles.body}>
          {quotes.length > 0 ? (
            <div className={styles.quotes}>
              {quotes.map((quote) => (
                <QuoteChip key={quote.symbol} quote={quote} />
              ))}
            </div>
          ) : null}
          {brief?.body ? <HouseBrief brief={brief} /> : null}
        </div>
      ) : null}
    </section>
  );
}
