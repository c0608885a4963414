/*
 * Turns a forecast payload of unknown shape into a card. `ForecastCard` picks the form: a table
 * for a comparison, a short card where the data is too thin, and the full card otherwise. The
 * helpers between read the loose record into rows, tiles and texts, trying several field names or
 * places for the same figure, and leave out what isn't there. Nothing is kept between renders, and
 * no forecast is worked out here: the figures come from the payload and are only chosen, ordered
 * and formatted.
 */
import { asList, asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { abbreviateNumber } from "../../ui/charts/abbreviateNumber";
import { Card, CardPart } from "../../ui/panels/Card";
import { FigureTable } from "../../ui/tables/FigureTable";
import styles from "./ForecastCard.module.css";
import { ForecastComparisonTable } from "./ForecastComparisonTable";
import { confidenceState, ForecastDisclaimer, SourceLinks } from "./ForecastNotes";
import {
  confidenceLevel,
  type ForecastHorizon,
  horizonOf,
  isForecastLimited,
  longPath,
  type MarketForecast,
  numberIn,
  shortAmount,
  shortPath,
  signedPercent,
  upperLabel,
} from "./forecastRecords";

/**
 * Gives both the keys looked up in the payload and the order of rows and columns. The "1Y" to
 * "10Y" headings of the scenario table are written out by hand and must follow it.
 */
const HORIZONS = ["1y", "3y", "5y", "10y"];
/**
 * Sets the order of the rows when scenarios come as a record by name, whatever order the record
 * has.
 */
const CASES = ["downside", "conservative", "base", "optimistic"];
/**
 * A type guard, so that `filter` also takes `undefined` out of the item type.
 */
const present = <Item,>(item: Item | undefined): item is Item => item !== undefined;

interface FormProps {
  payload: MarketForecast;
  currency: string;
}

/** What a home would be worth at given rates, where registered sales are too few to foresee one. */
function illustrativeRows(given: ReplyRecord): string[][] {
  const cases = asRecord(given.cases);
  const listed = asList(given.scenarios);
  // A list of scenarios wins and keeps its own order. Only when it is empty are the named cases
  // brought into the same shape, and names without a record are skipped.
  const scenarios = listed.length
    ? listed.map(asRecord)
    : CASES.filter((name) => isRecord(cases[name])).map((name) => {
        const each = asRecord(cases[name]);
        const after = asRecord(each.horizons);
        // A value on the case itself goes before the nested one: for "5y", `5y_aed` is read first,
        // then "5y" under `horizons`.
        return {
          label: asText(each.label) || name,
          annual_rate_pct: numberIn(each, "annual_rate_pct", "annual_pct"),
          horizons: Object.fromEntries(HORIZONS.map((key) => [key, each[`${key}_aed`] ?? after[key]])),
        };
      });
  // Six cells to a row, to match the six headings in `LimitedForm`. A second scenario without a
  // label or a name is called "Scenario 2".
  return scenarios.map((scenario: ReplyRecord, at) => [
    asText(scenario.label) || asText(scenario.scenario) || `Scenario ${at + 1}`,
    signedPercent(numberIn(scenario, "annual_rate_pct")),
    ...HORIZONS.map((key) => shortAmount(numberIn(asRecord(scenario.horizons), key))),
  ]);
}

function LimitedForm({ payload, currency }: FormProps) {
  const scenarios = asRecord(payload.illustrative_scenarios);
  // With no rows the whole scenario part is left out, its note and basis too; reason, sources and
  // disclaimer remain.
  const rows = illustrativeRows(scenarios);
  const basis = asNumber(scenarios.basis_amount_aed);
  const reason = asText(payload.reason);
  const note = asText(scenarios.note);
  return (
    <Card
      wide
      title="INDICATIVE FORECAST · DATA LIMITATION"
      {...confidenceState(confidenceLevel(payload.confidence) || "Illustrative")}
    >
      <p className={styles.text}>
        Registered cohort data is insufficient for a statistically grounded historical forecast
        {reason ? `: ${reason}` : "."}
      </p>
      {rows.length > 0 ? (
        <CardPart
          label={`ILLUSTRATIVE SENSITIVITY SCENARIOS (NOT HISTORICAL COHORT FORECAST)${basis === undefined ? "" : ` · BASIS ${shortAmount(basis, currency)}`}`}
        >
          <FigureTable
            label="Illustrative scenarios"
            amounts
            headings={["SCENARIO", "RATE P.A.", "1Y", "3Y", "5Y", "10Y"]}
            rows={rows}
          />
          {note ? <p className={styles.note}>{note}</p> : null}
        </CardPart>
      ) : null}
      <SourceLinks sources={payload.sources} />
      <ForecastDisclaimer text={payload.disclaimer} />
    </Card>
  );
}

interface Tile {
  name: string;
  rate: number | undefined;
  value: number | undefined;
}

/** The rates of each path and what they come to. Without a downside the others are simply low and high. */
function tilesOf(payload: MarketForecast): Tile[] {
  // The rates may come under either name; `growth_pct` is read only if `growth` is null or
  // missing.
  const growth = asRecord(payload.growth ?? payload.growth_pct);
  const after10 = horizonOf(payload, "10y");
  // The last entry of a path is its furthest year. An empty path gives `undefined`, and the next
  // source is tried.
  const long = longPath(payload).at(-1);
  const short = shortPath(payload).at(-1);
  const downside = numberIn(growth, "downside_pct", "depreciation_pct", "downside");
  const after5 = horizonOf(payload, "5y");
  // Each value is looked up on its own: the 10-year horizon first, then the end of the long path,
  // then the end of the short one. One tile can therefore draw on another source than its
  // neighbour.
  const tiles: Tile[] = [
    {
      name: downside === undefined ? "LOW" : "CONSERVATIVE",
      rate: numberIn(growth, "conservative_pct", "low_pct", "low"),
      value: after10?.conservative ?? long?.low ?? short?.low,
    },
    {
      name: "BASE",
      rate: numberIn(growth, "base_pct", "base"),
      value: after10?.base ?? long?.base ?? short?.base,
    },
    {
      name: downside === undefined ? "HIGH" : "OPTIMISTIC",
      rate: numberIn(growth, "optimistic_pct", "high_pct", "high"),
      value: after10?.optimistic ?? long?.high ?? short?.high,
    },
  ];
  // Three tiles without a downside rate: LOW, BASE, HIGH. With one there are four: DOWNSIDE,
  // CONSERVATIVE, BASE, OPTIMISTIC.
  if (downside === undefined) return tiles;
  // Unlike the other tiles, this one also tries the 5-year horizon before the end of the short
  // path.
  const value = after10?.downside ?? long?.downside ?? after5?.downside ?? short?.downside;
  return [{ name: "DOWNSIDE", rate: downside, value }, ...tiles];
}

/**
 * Only these classifications bring up the realism check in the full card; another one, or none,
 * shows nothing.
 */
const UNREAL_RATES = [
  "unrealistic_above_historical_bounds",
  "unrealistic_above_historical_and_cap",
  "severe_stress_below_model_floor",
];

/** How prices have moved so far, for the building and what lies around it. */
function performanceRows(payload: MarketForecast): [string, string][] {
  const performance = asRecord(payload.historical_performance);
  // `flatMap` lets a scope drop out by returning an empty list, so the rows keep this order
  // without gaps.
  return ["building", "community", "location"].flatMap((scope): [string, string][] => {
    const given = asRecord(performance[scope]);
    const rates = ["5", "3", "1"].map((years) => [years, numberIn(given, `cagr_${years}y_pct`)] as const);
    // Only an explicit `false` counts as unavailable; a missing flag doesn't. One known rate out
    // of three is enough to keep the row.
    if (given.available === false || rates.every(([, rate]) => rate === undefined)) return [];
    const told = rates.map(([years, rate]) => `${years}Y ${signedPercent(rate)}`);
    return [[upperLabel(scope), [asText(given.name), ...told].filter(Boolean).join(" · ")]];
  });
}

function costsOf(roi: ReplyRecord): string[] {
  // A `costs` record is taken whole, in its own order. Without one, the two entry-cost fields are
  // read from `roi` itself, and those without a number are dropped.
  const costs = isRecord(roi.costs)
    ? Object.entries(roi.costs)
    : ["entry_costs_pct", "entry_costs_aed"]
        .map((name) => [name, asNumber(roi[name])] as const)
        .filter(([, value]) => value !== undefined);
  return costs.slice(0, 10).map(([name, value]) => {
    // What isn't a number is written as text, and null or missing becomes "—". At most ten entries
    // get here.
    const figure = asNumber(value);
    return `${upperLabel(name)} ${figure === undefined ? String(value ?? "—") : abbreviateNumber(figure)}`;
  });
}

/**
 * The order must match the headings in `PathTable`. The arrow function matters: given directly to
 * `map`, `shortAmount` would take the index as its currency.
 */
const horizonCells = ({ key, downside, conservative, base, optimistic, rent }: ForecastHorizon) => [
  key.toUpperCase(),
  ...[downside, conservative, base, optimistic, rent].map((value) => shortAmount(value)),
];

function PathTable({ payload }: { payload: MarketForecast }) {
  // Horizons the payload lacks leave no empty row: with only "1y" and "5y" there are two rows, in
  // that order.
  const horizons = HORIZONS.map((key) => horizonOf(payload, key)).filter(present);
  if (horizons.length > 0) {
    return (
      <FigureTable
        label="Values after some years"
        amounts
        headings={["HORIZON", "DOWNSIDE", "CONSERVATIVE", "BASE", "OPTIMISTIC", "CUM RENT"]}
        rows={horizons.map(horizonCells)}
      />
    );
  }
  // The yearly path is used only if there is no horizon at all. A year that is 0 or missing is
  // numbered by its place, so the first row is Y1.
  const path = shortPath(payload);
  if (path.length === 0) return null;
  return (
    <FigureTable
      label="Values by year"
      amounts
      headings={["YEAR", "VALUE (BASE)", "CUM RENT"]}
      rows={path.map(({ year, base, rent }, at) => [`Y${year || at + 1}`, shortAmount(base), shortAmount(rent)])}
    />
  );
}

function returnsOf(payload: MarketForecast): [string, number | undefined][] {
  const roi = asRecord(payload.roi);
  // A separate 10-year record goes before `roi`, but only for the two 10-year figures; the others
  // are still read from `roi`.
  const later = isRecord(payload.roi_10y) ? payload.roi_10y : roi;
  const gross10 = asNumber(later.gross_10y_pct);
  // The 10-year pair hangs on the gross figure: without it the net one isn't shown either. The
  // other entries stay in the list even without a value.
  return [
    ["GROSS 5Y", asNumber(roi.gross_5y_pct)],
    ["NET 5Y", asNumber(roi.net_5y_pct)],
    ...(gross10 === undefined
      ? []
      : ([
          ["GROSS 10Y", gross10],
          ["NET 10Y", asNumber(later.net_10y_pct)],
        ] as [string, number | undefined][])),
    ["ANNUALIZED (BASE)", asNumber(roi.annualized_base_pct)],
    ["GROSS YIELD", asNumber(asRecord(payload.yield).gross_pct)],
  ];
}

function Points({ label, points }: { label: string; points: unknown }) {
  // Blank points are dropped before the cut, so they don't use up one of the four places.
  const shown = asList(points).map(asText).filter(Boolean).slice(0, 4);
  if (shown.length === 0) return null;
  return (
    <CardPart label={label}>
      <ul className={styles.points}>
        {shown.map((point) => (
          <li key={point}>{point}</li>
        ))}
      </ul>
    </CardPart>
  );
}

function FullForm({ payload, currency }: FormProps) {
  // Without a cohort record only the beds are carried over; `place` then finds the names on the
  // payload itself.
  const cohort = isRecord(payload.cohort) ? payload.cohort : { beds: payload.beds };
  const place = (name: string) => asText(cohort[name]) || asText(payload[name]);
  const estimate = asRecord(payload.current_estimated_value);
  // The estimate goes first, then the cohort's price, then the entry price on the payload. The
  // result stands in the subtitle and in the line on the current value.
  const value =
    numberIn(estimate, "amount_aed", "value_aed") ??
    numberIn(cohort, "price", "entry_price_aed") ??
    numberIn(payload, "entry_price_aed");
  const beds = asNumber(cohort.beds);
  const subtitle = [
    place("building"),
    place("community"),
    place("area"),
    beds === undefined ? "" : `${beds} BED`,
    value === undefined ? "" : shortAmount(value, currency),
  ];
  // The line on the current value needs a basis to be shown; without one the amount is seen only
  // in the subtitle.
  const basis = asText(estimate.basis_detail) || asText(estimate.basis_label);
  const assessment = asRecord(payload.requested_rate_assessment);
  // One term is written on all the tiles: 10Y as soon as the long projection has an entry or there
  // is a 10-year horizon, otherwise 5Y.
  const isLong = asList(payload.projection_10y).length > 0 || horizonOf(payload, "10y") !== undefined;
  const costs = costsOf(asRecord(payload.roi));
  return (
    <Card
      wide
      title="INDICATIVE CAPITAL APPRECIATION FORECAST"
      subtitle={subtitle.filter(Boolean).join(" · ").toUpperCase()}
      {...confidenceState(payload.confidence)}
    >
      {basis ? (
        <p className={styles.note}>
          CURRENT VALUE {shortAmount(value, currency)} · {basis}
        </p>
      ) : null}
      {UNREAL_RATES.includes(asText(assessment.classification)) ? (
        <div className={styles.check}>
          <strong>REALISM CHECK · REQUESTED {signedPercent(asNumber(assessment.requested_annual_pct))} P.A.</strong>
          <p>{asText(assessment.explanation)}</p>
        </div>
      ) : null}
      {performanceRows(payload).map(([scope, told]) => (
        <p key={scope} className={styles.note}>
          {scope} · {told}
        </p>
      ))}
      <dl className={styles.tiles}>
        {tilesOf(payload).map((tile) => (
          <div key={tile.name} data-path={tile.name}>
            <dt>
              {tile.name} · {isLong ? "10Y" : "5Y"}
            </dt>
            <dd>
              {signedPercent(tile.rate)} p.a.<small>{shortAmount(tile.value, currency)}</small>
            </dd>
          </div>
        ))}
      </dl>
      <PathTable payload={payload} />
      <dl className={styles.returns}>
        {returnsOf(payload).map(([label, rate]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>{signedPercent(rate)}</dd>
          </div>
        ))}
      </dl>
      {asRecord(payload.yield).rent_basis === "area_wide" ? (
        <p className={styles.amber}>◆ area-wide Ejari basis — no bedroom-tagged evidence</p>
      ) : null}
      <div className={styles.sides}>
        <Points label="KEY DRIVERS" points={payload.key_drivers} />
        <Points label="DOWNSIDE RISKS" points={payload.downside_risks} />
      </div>
      {costs.length > 0 ? (
        <CardPart label="ASSUMED COSTS">
          <p className={styles.note}>{costs.join(" · ")}</p>
        </CardPart>
      ) : null}
      <SourceLinks sources={payload.sources} />
      <ForecastDisclaimer text={payload.disclaimer} />
    </Card>
  );
}

/** A forecast of the House, several compared, or why there is none. */
export function ForecastCard({ payload, currencyLabel = "AED" }: { payload: unknown; currencyLabel?: string }) {
  if (!isRecord(payload)) return null;
  // A nested comparison goes first. Failing that, an `items` list makes the payload itself the
  // comparison, even when the list is empty.
  const comparison = isRecord(payload.comparison) ? payload.comparison : Array.isArray(payload.items) ? payload : null;
  if (comparison) return <ForecastComparisonTable comparison={comparison} currencyLabel={currencyLabel} />;
  // Both forms take the same props, so the choice is between components and the payload is passed
  // on unchanged.
  const Form = isForecastLimited(payload) ? LimitedForm : FullForm;
  return <Form payload={payload} currency={currencyLabel} />;
}
