/*
 * Shows the property a meeting is about as a short list of facts, leaving out each one that has no
 * value.
 */
import { SpacedLabel } from "../../../ui/primitives/SpacedLabel";
import { Fact, Facts } from "../../../ui/records/Facts";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import type { PropertyContext } from "../callRecords";
import styles from "./MeetingTranscriptPanel.module.css";

/**
 * The locale is fixed, so 4500000 reads 4,500,000 in every browser.
 */
const grouped = (figure: number) => figure.toLocaleString("en-US");

/** The home that the meeting is about. */
export function PropertyTab({ property }: { property: PropertyContext }) {
  const { ref, title, community, ask_price, beds, size_sqft, status } = property;
  // Figures use a ternary with null because `0 && …` would make React print a bare 0. For texts
  // such as `community`, "" draws nothing.
  return (
    <div className={styles.property}>
      <SpacedLabel>CONSULTATION DOSSIER · {ref}</SpacedLabel>
      <h3>{title || ref}</h3>
      {community && <p>{community}</p>}
      <Facts>
        {ask_price ? (
          <Fact label="ASKING PRICE" figure>
            AED {grouped(ask_price)}
          </Fact>
        ) : null}
        {beds ? <Fact label="BEDROOMS">{beds} BR</Fact> : null}
        {size_sqft ? <Fact label="BUILT-UP AREA">{grouped(size_sqft)} sq.ft</Fact> : null}
        {status ? <Fact label="STATUS">{humanizeStatus(status)}</Fact> : null}
      </Facts>
    </div>
  );
}
