import { ExternalLink } from "../primitives/ExternalLink";
import styles from "./SourceList.module.css";

/** What a source is called and, where it can be read, its address. */
export interface Source {
  label: string;
  url: string;
}

/** What something rests on, in a quiet line. */
export function SourceList({ sources }: { sources: readonly Source[] }) {
  if (sources.length === 0) return null;
  return (
    <ul className={styles.sources} aria-label="Sources">
      {sources.map(({ label, url }) => (
        <li key={`${label} ${url}`}>{url ? <ExternalLink href={url}>{label}</ExternalLink> : label}</li>
      ))}
    </ul>
  );
}
