/*
 * Draws a table with a row for each month, followed by notes on what the figures leave out: months
 * not held, a month loaded in part, sales without a plan status and months taken from a mirror.
 * The notes are worked out from coverage, provenance and the months themselves before rendering,
 * and each appears only when it has something to say. The marks * and ◦ in the first column refer
 * to the notes below the table.
 */
import { asList, asNumber, asRecord, asText } from "../../session/requests/replyFields";
import { Card, CardSource } from "../../ui/panels/Card";
import { FigureTable } from "../../ui/tables/FigureTable";
import type { MarketPayload } from "../data/marketRecords";
import styles from "./MarketCards.module.css";
import { formatAedSuffixed, formatCompactAed, formatWholeNumber, inCapitals, scopeLabel } from "./marketFigures";
import { PubliclyReportedBlock } from "./PubliclyReported";

/**
 * Must keep the order and number of the cells in each row below, since the two are matched by
 * position alone.
 */
const HEADINGS = ["MONTH", "SALES", "OFF-PLAN", "READY", "GROSS AED", "MEDIAN", "ALL REG."];

/** What was registered month by month, and what the House's register lacks of it. */
export function MonthlyActivityTable({ data }: { data: MarketPayload }) {
  const months = asList(data.months).map(asRecord);
  const coverage = asRecord(data.coverage);
  // An empty text here means that no month is missing, which hides the note altogether.
  const missing = asList(coverage.missing_months).map(asText).join(", ");
  // Compared as it stands with each month's own text to place the *, so both must be written
  // alike, as "2026-11" is.
  const partial = asText(coverage.partial_month);
  // These sales are why OFF-PLAN and READY may add up to less than SALES: with 120 sales, 5 of
  // them without a status, the two make 115. A month that doesn't give the number counts as 0 and
  // isn't listed.
  const unplanned = months.filter((month) => (asNumber(month.unknown_plan_sales) ?? 0) > 0);
  // The words that complete the note on ◦, such as "a mirror". The mark itself depends on each
  // month's sources, not on this text.
  const mirror = asText(asRecord(data.provenance).mirror);
  // Ends the sentence on missing months. With a known start it adds the span that the House does
  // hold; without one it is just the full stop.
  const held = coverage.available_from
    ? ` — registered records run ${asText(coverage.available_from)} to ${asText(coverage.available_to)}.`
    : ".";
  return (
    <Card wide title="REGISTERED ACTIVITY BY MONTH — DLD TRANSACTIONS" subtitle={scopeLabel(data)}>
      {months.length > 0 ? (
        <FigureTable
          label="Registered activity by month"
          amounts
          headings={HEADINGS}
          rows={months.map((month) => [
            <>
              {asText(month.month)}
              <span className={styles.dim}>
                {month.month === partial ? " *" : ""}
                {asList(month.sources).includes("mirror") ? " ◦" : ""}
              </span>
            </>,
            <span key="sales" className={styles.leading}>
              {formatWholeNumber(month.registered_sales)}
            </span>,
            formatWholeNumber(month.offplan_sales),
            formatWholeNumber(month.ready_sales),
            formatCompactAed(month.gross_sales_value_aed),
            formatAedSuffixed(month.median_sale_price),
            <span key="all" className={styles.dim}>
              {formatWholeNumber(month.transactions)}
            </span>,
          ])}
        />
      ) : (
        <p className={styles.note}>The House holds no registered records for the requested months.</p>
      )}
      {missing ? (
        <p className={styles.note}>
          NOT HELD BY THE HOUSE: {missing}
          {held}
        </p>
      ) : null}
      {partial ? (
        <p className={styles.note}>
          * {partial} is loaded only to {asText(coverage.available_to)} (last refresh).
        </p>
      ) : null}
      {unplanned.length > 0 ? (
        <p className={styles.note}>
          Sales with no registered plan status are counted in SALES but in neither OFF-PLAN nor READY:{" "}
          {unplanned.map((month) => `${asText(month.month)} ${formatWholeNumber(month.unknown_plan_sales)}`).join(", ")}
          .
        </p>
      ) : null}
      <PubliclyReportedBlock record={data.public} />
      {mirror ? (
        <p className={styles.note}>Months marked ◦ come from {mirror}; ALL REG. is not available for them.</p>
      ) : null}
      <CardSource>
        SOURCE: {inCapitals(data.source) || "DLD OPEN DATA"} · ALL REG. = SALES + MORTGAGES + GIFTS
      </CardSource>
    </Card>
  );
}
