import styles from "./terms.module.css";
import type { PlatformTerms } from "./termsRecords";

/** The agreement itself, in a sheet that scrolls on its own. */
export function AgreementText({ terms }: { terms: PlatformTerms }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll the text once it has the focus
    <section className={styles.sheet} aria-label="Platform Agreement Text" tabIndex={0}>
      {terms.preamble ? <p>{terms.preamble}</p> : null}
      {terms.parties_note ? (
        <p>
          <strong>Contracting Parties: </strong>
          {terms.parties_note}
        </p>
      ) : null}
      {terms.clauses.map((clause, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: clauses never move, and nothing else tells two apart for certain
        <section key={position} className={styles.clause}>
          <h2>
            <span className={styles.number}>{clause.number}. </span>
            {clause.heading}
          </h2>
          <p>{clause.body}</p>
        </section>
      ))}
      <footer className={styles.pinned}>
        Document ID: {terms.terms_id} · Pinned SHA-256: {terms.content_hash}
      </footer>
    </section>
  );
}
