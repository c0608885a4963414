/*
 * Fetches grouped market figures and shows them as three tables: by community, by building and by
 * unit type. The reply passes through the record readers first, so the rendering works on typed
 * rows instead of raw JSON. One table component serves all three groupings, and the reply's single
 * threshold is handed to each for the wording of withheld prices.
 */
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { asNumber, asText, isRecord } from "../../session/requests/replyFields";
import { listOf, record } from "../../session/requests/replyRecords";
import { groupedFigure } from "../../ui/formats/moneyText";
import { FigureTable } from "../../ui/tables/FigureTable";
import { ListingSection } from "../ListingSection";
import { getListingJson } from "../listingRoutes";
import { MARKET_VIEW_NOTE } from "../listingTexts";
import styles from "./ListingsPanel.module.css";

const readPriceBand = record({ min: asNumber, max: asNumber, median: asNumber });
/**
 * One row shape serves all three groupings; the keys given to the table decide which of the naming
 * fields are shown.
 */
const readAggregate = record({
  community: asText,
  building: asText,
  unit_type: asText,
  units_available: asNumber,
  /** Null where it would give single prices away. */
  ppsf: (value) => (isRecord(value) ? readPriceBand(value) : null),
  typical_payment_plan: asText,
  handover: listOf(asText),
});
type Aggregate = ReturnType<typeof readAggregate>;

const readMarketView = record({
  basis: asText,
  // The fallback keeps this a plain number, as the table's props require.
  threshold: (value) => asNumber(value) ?? 0,
  by_community: listOf(readAggregate),
  by_building: listOf(readAggregate),
  by_unit_type: listOf(readAggregate),
});

/**
 * Tests for undefined rather than falsiness, so a count of 0 is still formatted as a figure and
 * only a missing one becomes a dash.
 */
const figure = (value: number | undefined) => (value === undefined ? "—" : groupedFigure(value));

interface AggregateTableProps {
  label: string;
  rows: readonly Aggregate[];
  /**
   * Pairs of row field and column heading, in column order. Headings and cells are both built from
   * this list, which keeps them aligned: community plus unit_type gives two leading columns before
   * the four fixed ones.
   */
  keys: readonly (readonly [name: "community" | "building" | "unit_type", heading: string])[];
  threshold: number;
}

/**
 * A null price band turns the whole price cell into the withheld text: with a threshold of 5 it
 * reads "fewer than 5 units". A band that lacks only its median still shows, with a dash in that
 * place.
 */
const AggregateTable = ({ label, rows, keys, threshold }: AggregateTableProps) => (
  <FigureTable
    label={label}
    headings={[...keys.map(([, heading]) => heading), "Units", "Price / sqft", "Typical plan", "Handover"]}
    rows={rows.map((row) => [
      ...keys.map(([name]) => row[name] || "—"),
      figure(row.units_available),
      row.ppsf
        ? `AED ${figure(row.ppsf.min)}–${figure(row.ppsf.max)} (median ${figure(row.ppsf.median)})`
        : `withheld — fewer than ${threshold} units`,
      row.typical_payment_plan || "—",
      row.handover.filter(Boolean).join(", ") || "—",
    ])}
  />
);

/** What other developers have on the market, as a developer may see it: never single units. */
export function MarketViewTable() {
  // Reading inside the loader means the answer is already in its typed form wherever it is used
  // below.
  const market = useLoaded("market view", async (signal) =>
    readMarketView(await getListingJson("/partner/zorv-listings/market-view", signal)),
  );
  return (
    <div className={styles.list}>
      <p className={styles.note}>{[MARKET_VIEW_NOTE, market.answer?.basis].filter(Boolean).join(" ")}</p>
      <LoadedView loaded={market} loadingText="LOADING THE MARKET VIEW…">
        {({ by_community, by_building, by_unit_type, threshold }) => (
          <>
            <ListingSection label="BY COMMUNITY">
              {by_community.length > 0 ? (
                <AggregateTable
                  label="By community"
                  rows={by_community}
                  keys={[["community", "Community"]]}
                  threshold={threshold}
                />
              ) : (
                <p className={styles.note}>No other developer stock on the market.</p>
              )}
            </ListingSection>
            <ListingSection label="BY BUILDING / PROJECT">
              <AggregateTable
                label="By building or project"
                rows={by_building}
                keys={[
                  ["community", "Community"],
                  ["building", "Building / project"],
                ]}
                threshold={threshold}
              />
            </ListingSection>
            <ListingSection label="BY UNIT TYPE">
              <AggregateTable
                label="By unit type"
                rows={by_unit_type}
                keys={[
                  ["community", "Community"],
                  ["unit_type", "Unit type"],
                ]}
                threshold={threshold}
              />
            </ListingSection>
          </>
        )}
      </LoadedView>
    </div>
  );
}
