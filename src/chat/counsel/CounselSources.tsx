/*
 * Lists below a counsel answer what it rests on: a summary line, then the numbered sources, then
 * the web pages. `CounselSources` hands its whole `meta` to `sourcesSummary`, which returns plain
 * text and keeps no state.
 */
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import styles from "./CounselSources.module.css";
import type { CounselMeta } from "./counselStream";

/**
 * Every count but 1 takes the "S", so none reads "0 PRIMARY SOURCES".
 */
const counted = (count: number, thing: string) => `${count} ${thing}${count === 1 ? "" : "S"}`;

/**
 * For "dubai", one source and 2 stripped it gives "DUBAI · 1 PRIMARY SOURCE · 2 UNVERIFIED
 * CITATIONS REMOVED". An empty jurisdiction becomes GENERAL, and with nothing stripped the last
 * part is left out.
 */
export function sourcesSummary({ jurisdiction, sources, stripped }: CounselMeta): string {
  return [
    jurisdiction.toUpperCase() || "GENERAL",
    counted(sources.length, "PRIMARY SOURCE"),
    ...(stripped > 0 ? [`${counted(stripped, "UNVERIFIED CITATION")} REMOVED`] : []),
  ].join(" · ");
}

/** What an answer of the counsel line rests on. */
export function CounselSources({ meta }: { meta: CounselMeta }) {
  // Sources are keyed by their own number, which must therefore be unique within an answer.
  return (
    <div className={styles.sources}>
      <SpacedLabel>{sourcesSummary(meta)}</SpacedLabel>
      {meta.sources.map(({ number, title, citation, url }) => (
        <p key={number} className={styles.source}>
          [{number}] {title}
          {citation ? ` — ${citation}` : null}
          {url ? (
            <>
              {" "}
              <ExternalLink href={url} aria-label={`Source ${number}: ${title}`} className={styles.link}>
                SOURCE <SignGlyph sign="arrowOut" size={9} />
              </ExternalLink>
            </>
          ) : null}
        </p>
      ))}
      {meta.web_citations.map(({ title, url }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same page may be cited twice
        <p key={index} className={styles.source}>
          web · {title}{" "}
          <ExternalLink href={url} aria-label={`Web page: ${title}`} className={styles.link}>
            <SignGlyph sign="arrowOut" size={9} />
          </ExternalLink>
        </p>
      ))}
    </div>
  );
}
