/*
 * Sets web listings beside each other, one row for each, with price, area, price per area and
 * source. The table hands every row its record, its number counted from one and the block's
 * citations. The row works out its figures and source from these alone, and puts words or a dash
 * where something is unknown. Nothing is kept between renders.
 */
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { SideScroll } from "../../ui/tables/SideScroll";
import { hostLabel } from "../media/publicWebAddress";
import { SiteLink } from "../media/SiteLink";
import { resolveCardSourceUrl } from "../webResults/citations";
import { computePropertyMetrics } from "../webResults/propertyMetrics";
import { fieldPriceLabel, fieldText, roomCount } from "../webResults/webFields";
import type { WebResultsBlock } from "../webResults/webResultsPayload";
import { AreaText } from "./CardMetrics";
import styles from "./ComparisonTable.module.css";

interface ComparisonTableProps {
  properties: readonly ReplyRecord[];
  /** Holds the citations that the properties refer to. */
  block: WebResultsBlock;
}

/** Listings of the public web side by side. */
export function ComparisonTable({ properties, block }: ComparisonTableProps) {
  // A single listing has nothing to be compared with, so neither the table nor its scrolling frame
  // appears.
  if (properties.length < 2) return null;
  return (
    <SideScroll aria-label="Comparison">
      <table className={styles.table}>
        <thead>
          <tr>
            {["Property", "Asking Price", "Area (sq ft & m²)", "Price / sq ft & m²", "Source"].map((heading) => (
              <th key={heading} scope="col">
                {heading}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {properties.map((p, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes its order
            <ComparisonRow key={row} p={p} number={row + 1} citations={block.citations} />
          ))}
        </tbody>
      </table>
    </SideScroll>
  );
}

function ComparisonRow({ p, number, citations }: { p: ReplyRecord; number: number; citations: unknown }) {
  const metrics = computePropertyMetrics(p);
  // The empty list stands where a listing's card passes its pictures, so here the source is sought
  // without them.
  const source = resolveCardSourceUrl(p, [], citations);
  // A location among the fields goes before the record's own. Parts that are empty drop out below,
  // so no separator is left hanging.
  const details = [
    fieldText(p.fields, "location") || asText(p.location),
    roomCount(p.fields, "beds", "BR"),
    roomCount(p.fields, "baths", "BA"),
  ];
  // The price falls back in steps: the computed figure, a label from the fields, the listing's
  // note, then "On request". The last two are joined by || because an empty note must also give
  // way.
  return (
    <tr>
      <th scope="row">
        {asText(p.title) || `Listing ${number}`}
        <small>{details.filter(Boolean).join(" · ")}</small>
      </th>
      <td>{metrics.priceDisplay ?? fieldPriceLabel(p.fields) ?? (asText(p.price_note) || "On request")}</td>
      <td>{metrics.areaDisplay ? <AreaText metrics={metrics} /> : "—"}</td>
      <td>
        {metrics.pricePerSqftDisplay ?? "—"}
        <small>{metrics.pricePerSqmDisplay}</small>
      </td>
      <td>{source ? <SiteLink address={source}>{asText(p.source_domain) || hostLabel(source)}</SiteLink> : "—"}</td>
    </tr>
  );
}
