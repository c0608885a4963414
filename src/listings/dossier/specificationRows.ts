/*
 * Turns a listing into labelled rows for display. Every candidate row is built first, in reading
 * order, with its value formatted or taken from a second field where the first is empty. One
 * filter at the end then drops the rows whose value isn't given, so a new fact needs only an entry
 * at its place in the list.
 */
import { asRecord, isGiven } from "../../session/requests/replyFields";
import { groupedFigure } from "../../ui/formats/moneyText";
import { formatHandoverLabel } from "../../ui/formats/propertyText";
import { availabilityText } from "../listingAvailability";
import { formatAedAmount, formatListingPsf } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";

interface SpecificationRow {
  /**
   * Must be unique among the rows, since ListingSpecifications uses it as the React key. That
   * component also finds the row to style by the exact label "Price".
   */
  label: string;
  value: unknown;
  /** The value is a number, an amount or a code. */
  figure?: boolean;
}

/** What is known of a home, in the order in which it is read; what isn't known has no row. */
export function specificationRows(listing: ListingRecord): SpecificationRow[] {
  // Size is used twice, for its own row and as the divisor of the rate: 2,469,000 over 1,234.5
  // sqft gives "AED 2,000/sqft".
  const { price, size_sqft: size } = listing;
  // The size is tested before its unit is added, because "0 sqft" would be a given text and pass
  // the filter. Beds go in as they are, so a studio's 0 stays.
  const rows: SpecificationRow[] = [
    { label: "Reference", value: listing.ref, figure: true },
    { label: "Project", value: listing.project },
    { label: "Building", value: listing.building },
    { label: "Community", value: listing.community },
    { label: "Sub-community", value: listing.subcommunity },
    { label: "Emirate", value: listing.emirate },
    { label: "Unit", value: listing.unit_no, figure: true },
    { label: "Type", value: listing.unit_type || listing.property_type },
    { label: "Layout / Fit-out", value: listing.layout || listing.fitout_condition },
    { label: "View", value: listing.view },
    { label: "Beds", value: listing.beds, figure: true },
    { label: "Baths", value: listing.baths, figure: true },
    { label: "Size", value: size ? `${groupedFigure(size, 3)} sqft` : undefined, figure: true },
    { label: "Price / Sqft", value: formatListingPsf(price, size), figure: true },
    { label: "Floor", value: listing.floor, figure: true },
    { label: "Price", value: formatAedAmount(price), figure: true },
    { label: "Tenure", value: listing.tenure },
    { label: "Handover", value: formatHandoverLabel(listing.handover) },
    { label: "Payment plan", value: listing.payment_plan },
    {
      label: "Permit",
      value: listing.advertising_permit_no || asRecord(listing.institutional_intel).advertising_permit_no,
      figure: true,
    },
    { label: "Tenancy", value: listing.tenancy },
    { label: "Availability", value: availabilityText(listing) },
  ];
  return rows.filter(({ value }) => isGiven(value));
}
