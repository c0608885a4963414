/*
 * Lays out a home's facts, its source and its description in up to two blocks. specificationRows
 * decides which facts exist and in what order, and displayListingValue turns their values into
 * text. For the source, description and amenities the listing's own fields come before those in
 * institutional_intel. The second block appears only when a description or at least one readable
 * amenity is left.
 */
import { asList, asRecord, asText, firstText } from "../../session/requests/replyFields";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { Fact, Facts } from "../../ui/records/Facts";
import { classNames } from "../../ui/styles/classNames";
import { displayListingValue } from "../intel/displayListingValue";
import { ListingBlock } from "../ListingBlock";
import type { ListingRecord } from "../listingRecord";
import styles from "./ListingSpecifications.module.css";
import { specificationRows } from "./specificationRows";

/**
 * An amenity may be a record or a bare value. The empty fallback matters: the default dash would
 * survive the filter below and stand in the list as an amenity.
 */
const amenityText = (amenity: unknown) =>
  firstText(asRecord(amenity), "text", "name") || displayListingValue(amenity, "");

/** What a home is, where its record comes from, and how it is described. */
export function ListingSpecifications({ d }: { d: ListingRecord }) {
  const intel = asRecord(d.institutional_intel);
  const source = [d.source_url, asText(intel.source_url)].find(Boolean) ?? "";
  const description = d.description || intel.description || intel.ai_intelligence_summary;
  // The two lists are never merged: one entry in the listing's own list is enough to leave the
  // intel's unread. Blank texts go before the length is tested, so they can't open an empty block.
  // Equal texts are folded together at rendering, where the text is also the React key.
  const amenities = (d.amenities?.length ? d.amenities : asList(intel.amenities)).map(amenityText).filter(Boolean);
  return (
    <>
      <ListingBlock heading="PROPERTY SPECIFICATIONS, PRICING & AVAILABILITY">
        <Facts className={styles.facts}>
          {specificationRows(d).map(({ label, value, figure }) => (
            <Fact key={label} label={label} figure={figure}>
              <span className={classNames(label === "Price" && styles.price)}>{displayListingValue(value)}</span>
            </Fact>
          ))}
        </Facts>
        {/^https?:\/\//i.test(source) ? (
          <p className={styles.source}>
            <span>SOURCE: {source}</span>
            <ExternalLink href={source}>OPEN SOURCE LISTING ↗</ExternalLink>
          </p>
        ) : null}
      </ListingBlock>
      {description || amenities.length ? (
        <ListingBlock heading="DESCRIPTION">
          {description ? <p className={styles.description}>{displayListingValue(description)}</p> : null}
          {amenities.length ? (
            <ul className={styles.amenities}>
              {[...new Set(amenities)].map((amenity) => (
                <li key={amenity}>{amenity}</li>
              ))}
            </ul>
          ) : null}
        </ListingBlock>
      ) : null}
    </>
  );
}
