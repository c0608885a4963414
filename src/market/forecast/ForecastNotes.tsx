import { asList, asRecord, asText, isRecord } from "../../session/requests/replyFields";
import { SourceList } from "../../ui/lists/SourceList";
import styles from "./ForecastCard.module.css";
import { confidenceLevel } from "./forecastRecords";

const TONES = new Map([
  ["HIGH", "gold"],
  ["MEDIUM", "dim"],
] as const);

/** How sure the House is of a forecast, for its card's header. */
export function confidenceState(level: unknown) {
  const word = confidenceLevel(level).toUpperCase();
  const stateTone = TONES.get(word as "HIGH") ?? "red";
  return { state: word && `CONFIDENCE · ${word}`, stateTone } as const;
}

const MOST_SOURCES = 8;

interface SourceLinksProps {
  sources: unknown;
  /** How many letters of a source's name are shown. */
  longest?: number;
}

/** What a view of the market rests on. */
export function SourceLinks({ sources, longest = 68 }: SourceLinksProps) {
  const shown = asList(sources)
    .filter(Boolean)
    .slice(0, MOST_SOURCES)
    .map((source) => {
      const { title, name, url } = asRecord(source);
      const label = isRecord(source) ? asText(title) || asText(name) || asText(url) : asText(source);
      return { label: label.slice(0, longest), url: asText(url) };
    })
    .filter(({ label }) => label);
  return <SourceList sources={shown} />;
}

/** What a forecast is not. */
export function ForecastDisclaimer({ text }: { text: unknown }) {
  const said = asText(text);
  return said ? (
    <div className={styles.disclaimer}>
      <strong>DISCLAIMER</strong>
      <p>{said}</p>
    </div>
  ) : null;
}
