/*
 * Draws the compared listings as a table with one column per home and one row per specification.
 * The references are looked up in the map of seen listings, and those without a record are left
 * out, so the heading counts the homes shown rather than the references given. Each entry of the
 * specification list turns a listing into the content of its cell. The component keeps no state:
 * removing, clearing and opening are callbacks to the caller.
 */
import type { ReactNode } from "react";
import { groupedFigure } from "../../ui/formats/moneyText";
import { formatHandoverLabel } from "../../ui/formats/propertyText";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import { SideBySideTable } from "../../ui/tables/SideBySideTable";
import { ListingBlock } from "../ListingBlock";
import { formatAedAmount, formatListingPsf } from "../listingFormats";
import type { ListingRecord } from "../listingRecord";
import { COMPARED_HERE_TEXT } from "../listingTexts";
import styles from "./ListingComparisonMatrix.module.css";

interface ListingComparisonMatrixProps {
  /** Every listing that the panel has seen, by reference. */
  rows: ReadonlyMap<string, ListingRecord>;
  /**
   * Its order is the order of the columns. A reference may be missing from rows and is then passed
   * over.
   */
  compareRefs: readonly string[];
  onRemove: (ref: string) => void;
  onClear: () => void;
  onOpenRef: (ref: string) => void;
}

/**
 * A plain truthiness test would also drop a unit number of 0. Left in, undefined or "" would give
 * a stray " · " in the joined text.
 */
const isPresent = (value: unknown) => value !== undefined && value !== "";

/** What the homes are compared by; an unknown value reads "—". */
const SPECIFICATIONS: readonly { label: string; value: (listing: ListingRecord) => ReactNode; figure?: boolean }[] = [
  { label: "Reference", value: ({ ref }) => ref, figure: true },
  { label: "Community", value: ({ community }) => community },
  { label: "Building / Project", value: ({ building, project }) => building || project },
  { label: "Unit & Type", value: ({ unit_no, unit_type }) => [unit_no, unit_type].filter(isPresent).join(" · ") },
  { label: "Bedrooms", value: ({ beds }) => (beds === undefined ? "" : `${beds} BR`), figure: true },
  {
    label: "Size (Sqft)",
    // A size of 0 counts as unknown, unlike 0 beds, which reads "0 BR".
    value: ({ size_sqft: size }) => (size ? `${groupedFigure(size, 3)} sqft` : ""),
    figure: true,
  },
  { label: "Ask Price", value: ({ price }) => <b>{formatAedAmount(price)}</b>, figure: true },
  { label: "Price / Sqft", value: ({ price, size_sqft }) => formatListingPsf(price, size_sqft), figure: true },
  { label: "Tenure", value: ({ tenure }) => tenure },
  { label: "Handover", value: ({ handover }) => formatHandoverLabel(handover) },
  { label: "Payment Plan", value: ({ payment_plan }) => payment_plan },
];

/** The homes that the member compares, side by side. */
export function ListingComparisonMatrix({
  rows,
  compareRefs,
  onRemove,
  onClear,
  onOpenRef,
}: ListingComparisonMatrixProps) {
  // An unknown reference yields [], which flatMap removes: with A and B known, ["B", "C", "A"]
  // gives the records of B and A.
  const compared = compareRefs.flatMap((ref) => rows.get(ref) ?? []);
  if (!compared.length) return null;
  return (
    <ListingBlock
      heading={`SIDE-BY-SIDE PROPERTY COMPARISON MATRIX (${compared.length})`}
      right={<WordButton onClick={onClear}>Clear Comparison</WordButton>}
    >
      <SideBySideTable
        label="Property comparison"
        corner="Specification"
        compared={compared}
        idOf={({ ref }) => ref}
        head={({ ref, title, building }) => (
          <span className={styles.name}>
            {title || building || ref}
            <SignButton
              sign="close"
              size={10}
              label="Remove from comparison"
              aria-label={`Remove ${title || building || ref} from comparison`}
              className={styles.remove}
              onClick={() => onRemove(ref)}
            />
          </span>
        )}
        rows={[
          ...SPECIFICATIONS,
          {
            label: "Direct Action",
            // This row is built here rather than in SPECIFICATIONS because its cell needs
            // onOpenRef from the props.
            value: ({ ref }) => <WordButton onClick={() => onOpenRef(ref)}>Open Full Listing</WordButton>,
          },
        ]}
      />
      <p className={styles.note}>{COMPARED_HERE_TEXT}</p>
    </ListingBlock>
  );
}
