/*
 * Builds the one-line description of a listing from whichever fields it carries. The kind always
 * yields some text, so the line is never empty, while blank parts drop out before joining and
 * leave no stray separator.
 */
import { groupedFigure } from "../../ui/formats/moneyText";
import { formatHandoverLabel } from "../../ui/formats/propertyText";
import type { ListingRecord } from "../listingRecord";

const NOT_LIVED_IN = /office|retail|warehouse|commercial|showroom|land|plot/i;

function kindOf({ asset_class = "", unit_type, property_type, commercial_subtype, beds }: ListingRecord): string {
  const isCommercial = /commercial|permitted_land/i.test(asset_class);
  // A unit_type of "Office" with 2 beds and no property_type gives "OFFICE", not "2 BR".
  if (isCommercial || NOT_LIVED_IN.test(unit_type || property_type || "")) {
    return (property_type || unit_type || commercial_subtype || "PROPERTY").toUpperCase();
  }
  // Zero is a known count and reads "0 BR".
  return beds === undefined ? "RESIDENCE" : `${beds} BR`;
}

/** What a listing is, on one line: its kind, size, tenure, handover, layout and view. */
export function listingSpecLine(listing: ListingRecord): string {
  const { size_sqft, tenure, handover, layout, fitout_condition, view } = listing;
  return [
    kindOf(listing),
    size_sqft ? `${groupedFigure(size_sqft)} SQFT` : "",
    tenure?.toUpperCase(),
    formatHandoverLabel(handover),
    (layout || fitout_condition)?.toUpperCase(),
    view?.toUpperCase(),
  ]
    .filter(Boolean)
    .join(" · ");
}
