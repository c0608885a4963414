import { ChatMarkdown } from "../../chat/markdown/ChatMarkdown";
import { asList, asRecord, asText, isRecord } from "../../session/requests/replyFields";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import styles from "./MarketCards.module.css";

/** A site's name where its page has none. */
function siteOf(address: string): string {
  try {
    return new URL(address).hostname.replace(/^www\./, "");
  } catch {
    return address;
  }
}

/** Figures that the press or a portal reports, set apart from what is registered. */
export function PubliclyReportedBlock({ record }: { record: unknown }) {
  if (!isRecord(record)) return null;
  const months = asList(record.months).map(asText).join(", ");
  const text = asText(record.answer) || asText(record.summary);
  const sources = asList(record.sources ?? record.citations)
    .map(asRecord)
    .map(({ url, title }) => ({ url: asText(url), name: asText(title) || siteOf(asText(url)) }))
    .filter(({ name }) => name);
  const label = asText(record.label) || "PUBLICLY REPORTED (WEB) — NOT REGISTERED RECORDS";
  return (
    <div className={styles.reported}>
      <h3 className={styles.label}>
        {label.toUpperCase()}
        {months ? ` · ${months}` : ""}
      </h3>
      {text ? (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll only what has the focus
        <section aria-label="Publicly reported" tabIndex={0} className={styles.answer}>
          <ChatMarkdown text={text} />
        </section>
      ) : null}
      {sources.length > 0 ? (
        <p className={styles.note}>
          {sources.map(({ url, name }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a page may be named twice, and none moves
            <span key={at}>
              {at > 0 ? " · " : ""}
              <ExternalLink href={url}>{name}</ExternalLink>
            </span>
          ))}
        </p>
      ) : null}
    </div>
  );
}
