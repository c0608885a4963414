/*
 * Sets compared homes or areas side by side, one table row for each item of the comparison. The
 * horizon in years is settled first, because it picks both the column headings and the fields each
 * row is read from. Every figure may sit under several names, so a cell takes the first one that
 * holds a number and shows a dash when none does.
 */
import { asList, asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { Card } from "../../ui/panels/Card";
import { FigureTable } from "../../ui/tables/FigureTable";
import { ForecastDisclaimer, SourceLinks } from "./ForecastNotes";
import { confidenceLevel, horizonOf, numberIn, shortAmount, signedPercent, upperLabel } from "./forecastRecords";

/**
 * Horizons other than 5 and 10 years have no names here; their net return comes from the horizon's
 * own record or from net_return_horizon_pct.
 */
const NET_RETURNS: Readonly<Record<number, readonly string[]>> = {
  5: ["net_5y_total_return_pct", "net_5y_roi_pct"],
  10: ["net_10y_total_return_pct", "net_total_return_10y_pct"],
};

function cellsOf(item: ReplyRecord, at: number, years: number, middle: number, currency: string): string[] {
  // The horizons may lie in a nested forecast or on the item itself; the nested record is used
  // only when it has them.
  const holder = asRecord(item.forecast).horizons ? asRecord(item.forecast) : item;
  // base_cagr is a fraction while the other two are percentages, so 0.041 becomes 4.1 and is shown
  // as "+4.1%". It counts only when neither percentage is there.
  const fraction = asNumber(item.base_cagr);
  const rate =
    numberIn(item, "expected_annual_appreciation_base_pct", "expected_annual_base_pct") ??
    (fraction === undefined ? undefined : fraction * 100);
  const valueAfter = (span: number) => numberIn(item, `value_${span}y_base_aed`) ?? horizonOf(holder, `${span}y`)?.base;
  const net =
    numberIn(item, ...(NET_RETURNS[years] ?? [])) ??
    numberIn(asRecord(asRecord(holder.horizons)[`${years}y`]), "total_net_return_pct") ??
    numberIn(item, "net_return_horizon_pct");
  // The order must match the headings in the table below. An insufficient item loses only its
  // rate: its amounts are still shown, and its confidence reads ILLUSTRATIVE when it names none.
  return [
    asText(item.label) || asText(item.area) || `Option ${at + 1}`,
    shortAmount(numberIn(item, "current_value_aed", "entry_price_aed"), currency),
    item.insufficient ? "INSUFFICIENT" : signedPercent(rate),
    shortAmount(valueAfter(middle)),
    shortAmount(valueAfter(years) ?? numberIn(item, "horizon_base_value_aed")),
    signedPercent(net),
    (confidenceLevel(item.confidence) || (item.insufficient ? "Illustrative" : "—")).toUpperCase(),
  ];
}

interface ForecastComparisonTableProps {
  comparison: ReplyRecord;
  currencyLabel?: string;
}

/** Several homes or areas and what is foreseen of each. */
export function ForecastComparisonTable({ comparison, currencyLabel = "AED" }: ForecastComparisonTableProps) {
  // A horizon of 0 counts as missing too, and both give 10 years.
  const years = asNumber(comparison.horizon_years) || 10;
  // The middle column must come before the last one: 3 and 5 years, or 5 and 10.
  const middle = years === 5 ? 3 : 5;
  const items = asList(comparison.items).map(asRecord);
  const ranked = upperLabel(comparison.ranked_by);
  return (
    <Card
      wide
      title={`CAPITAL APPRECIATION COMPARISON · ${years}Y HORIZON`}
      state={ranked ? `RANKED BY ${ranked}` : undefined}
    >
      {items.length > 0 ? (
        <FigureTable
          label="Comparison"
          amounts
          headings={[
            "OPTION",
            "CURRENT VALUE",
            "BASE P.A.",
            `${middle}Y BASE`,
            `${years}Y BASE`,
            `NET ${years}Y`,
            "CONFIDENCE",
          ]}
          rows={items.map((item, at) => cellsOf(item, at, years, middle, currencyLabel))}
        />
      ) : null}
      <SourceLinks sources={comparison.sources} />
      <ForecastDisclaimer text={comparison.disclaimer} />
    </Card>
  );
}
