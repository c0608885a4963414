import { asList, asRecord, asText, isRecord } from "../../session/replyFields";
import { ExternalLink } from "../../ui/ExternalLink";
import { StatusChip } from "../../ui/primitives/StatusChip";
import styles from "./ForecastCard.module.css";
import { confidenceLevel } from "./forecastRecords";

const TONES: Readonly<Record<string, string>> = { HIGH: "gold", MEDIUM: "dim" };

/** How sure the House is of a forecast. */
export function ConfidenceBadge({ level }: { level: unknown }) {
  const word = confidenceLevel(level).toUpperCase();
  return word ? <StatusChip tone={TONES[word] ?? "red"}>CONFIDENCE · {word}</StatusChip> : null;
}

const MOST_SOURCES = 8;
const LONGEST_SOURCE = 68;

/** What a forecast rests on. */
export function SourceLinks({ sources }: { sources: unknown }) {
  const shown = asList(sources)
    .filter(Boolean)
    .slice(0, MOST_SOURCES)
    .map((source) => {
      const { title, name, url } = asRecord(source);
      const label = isRecord(source) ? asText(title) || asText(name) || asText(url) : asText(source);
      return { label: label.slice(0, LONGEST_SOURCE), url: asText(url) };
    })
    .filter(({ label }) => label);
  if (shown.length === 0) return null;
  return (
    <ul className={styles.sources} aria-label="Sources">
      {shown.map(({ label, url }) => (
        <li key={`${label} ${url}`}>{url ? <ExternalLink href={url}>{label}</ExternalLink> : label}</li>
      ))}
    </ul>
  );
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
