/*
 * Translates a forecast record into the option object the chart library draws: a solid past, a
 * dashed base path, a shaded band from low to high and, if any year has one, a dotted downside.
 * Past and future share one category axis, so every series holds one entry for each label, with
 * null where it has nothing to show. The past is settled first, since its length decides where the
 * years ahead begin, and the tooltip counts from the same length.
 */
import { asList, asRecord, isRecord } from "../../session/requests/replyFields";
import { abbreviateNumber } from "../../ui/charts/abbreviateNumber";
import type { ChartOption } from "../../ui/charts/chartOption";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";
import { type MarketForecast, numberIn, type ProjectionPoint, pathAhead } from "./forecastRecords";

const LONGEST_LABEL = 12;
/** Points would run into each other with more of them. */
const MOST_POINTS = 24;
/** The band lies between two lines, drawn one on the other. */
const BAND = "zq-forecast-band";

interface HistoryPoint {
  label: string;
  value: number;
}

/**
 * Points without a label or a number are dropped, while a value of 0 stays. When no point is left,
 * the first price found stands in as a single point named "NOW"; without a price the past is
 * empty.
 */
function historyOf(forecast: MarketForecast): HistoryPoint[] {
  const cohort = asRecord(forecast.cohort);
  // Only a missing history sends the search on to the cohort. An empty list on the forecast itself
  // counts as given.
  const points = asList(forecast.history ?? cohort.history).map(asRecord);
  const history = points.flatMap((point) => {
    // The first name that isn't null or undefined wins, even an empty text, and an empty text then
    // drops the point.
    const name = [point.period, point.label, point.month, point.year].find(
      (each) => each !== undefined && each !== null,
    );
    const label = String(name ?? "").slice(0, LONGEST_LABEL);
    const value = numberIn(point, "value", "psm", "price");
    return label && value !== undefined ? [{ label, value }] : [];
  });
  if (history.length > 0) return history;
  const now =
    numberIn(forecast, "entry_price_aed") ??
    numberIn(asRecord(forecast.current_estimated_value), "amount_aed") ??
    numberIn(cohort, "entry_price_aed");
  return now === undefined ? [] : [{ label: "NOW", value: now }];
}

/**
 * The tooltip's text is read as HTML and labels come from the reply. The ampersand must go first,
 * or the "&" of a fresh "&lt;" would be escaped again.
 */
const escaped = (text: string) => text.replaceAll("&", "&amp;").replaceAll("<", "&lt;");

/** What the chart library draws of a forecast; null when there is nothing to draw. */
export function forecastChartOption(forecast: unknown, theme: ZorvTheme = zorvTheme): ChartOption | null {
  // The insufficient flag rules out a chart even when a projection is there.
  if (!isRecord(forecast) || forecast.insufficient) return null;
  // A year needs a base value, because the low and downside lines fall back on it. The type guard
  // lets the code below use base as a number.
  const points = pathAhead(forecast).filter(
    (point): point is ProjectionPoint & { base: number } => point.year !== "" && point.base !== undefined,
  );
  if (points.length === 0) return null;

  const history = historyOf(forecast);
  // With two past points and two years ahead there are four labels, and each series below must
  // have four entries, or its values would slide to other labels.
  const labels = [...history.map(({ label }) => label), ...points.map(({ year }) => `Y${year}`)];
  // Null draws no point. For past values 1 and 2 the anchor below is [null, 2]: one gap fewer than
  // there are points, then the last value. Without a past it is empty.
  const gap = <Item>(items: readonly Item[]) => items.map(() => null);
  // The lines ahead begin where the past ends.
  const anchor = [...gap(history.slice(1)), ...history.slice(-1).map(({ value }) => value)];
  const line = { type: "line" as const, smooth: true };
  // LOW and RANGE share a stack, so RANGE is drawn on top of LOW: 2,000,000 plus 200,000 puts the
  // upper edge at the high of 2,200,000. Both lines are invisible, and only RANGE fills its area,
  // so nothing is shaded below the low.
  const unseen = { ...line, symbol: "none", silent: true, stack: BAND, lineStyle: { opacity: 0 } };
  // Undefined without a past, which leaves out the TODAY line further down.
  const today = history.at(-1)?.label;
  const text = { color: theme.mut, fontFamily: theme.fontMono, fontSize: 10 };

  // Reads the forecast's points instead of the drawn series, so a low that was filled in from the
  // base for drawing isn't told as a figure of its own.
  const atPosition = (at: number): string => {
    // In the past this index is negative and gives undefined. With two past points, position 2 is
    // the first year ahead.
    const point = points[at - history.length];
    const rows: [string, number | undefined][] = [
      ["HISTORY", history[at]?.value],
      ["BASE", point?.base ?? anchor[at] ?? undefined],
      ["CONSERVATIVE", point?.low],
      ["OPTIMISTIC", point?.high],
      ["DOWNSIDE", point?.downside],
    ];
    // Compares with undefined, so that an amount of 0 is still told.
    const told = rows
      .filter(([, value]) => value !== undefined)
      .map(([name, value]) => `${name} ${abbreviateNumber(value)}`);
    return [escaped(labels[at] ?? ""), ...told].join("<br>");
  };

  return {
    color: [theme.gold],
    grid: { left: 8, right: 16, top: 16, bottom: 8, containLabel: true },
    legend: { show: false },
    tooltip: {
      trigger: "axis",
      confine: true,
      backgroundColor: theme.panel,
      borderColor: theme.goldDim,
      textStyle: { color: theme.bone, fontFamily: theme.fontUI, fontSize: 12 },
      // The library passes one item or a list with one for each series. They share a position on
      // the axis, so the first is enough.
      formatter: (hovered) => atPosition([hovered].flat()[0]?.dataIndex ?? 0),
    },
    xAxis: {
      type: "category",
      boundaryGap: false,
      data: labels,
      axisLabel: { ...text, hideOverlap: true },
      axisLine: { lineStyle: { color: theme.line } },
    },
    yAxis: {
      type: "value",
      scale: true,
      axisLabel: { ...text, formatter: abbreviateNumber },
      splitLine: { lineStyle: { color: theme.lineSoft } },
    },
    series: [
      {
        ...line,
        name: "HISTORY",
        data: [...history.map(({ value }) => value), ...gap(points)],
        lineStyle: { color: "#7FA6C4", width: 1.5 },
        itemStyle: { color: "#7FA6C4" },
        symbolSize: 4,
        showSymbol: history.length <= MOST_POINTS,
      },
      { ...unseen, name: "LOW", data: [...anchor, ...points.map(({ low, base }) => low ?? base)] },
      {
        ...unseen,
        name: "RANGE",
        data: [
          ...gap(history),
          ...points.map(({ low, high }) => (low === undefined || high === undefined ? null : high - low)),
        ],
        areaStyle: { color: "rgba(201,169,97,0.14)", opacity: 1 },
      },
      {
        ...line,
        name: "BASE",
        data: [...anchor, ...points.map(({ base }) => base)],
        lineStyle: { color: theme.gold, width: 2, type: "dashed" },
        symbolSize: 4,
        ...(today !== undefined && {
          markLine: {
            silent: true,
            symbol: "none",
            lineStyle: { color: theme.mut, type: "dashed" },
            label: { ...text, formatter: "TODAY" },
            data: [{ xAxis: today }],
          },
        }),
      },
      ...(points.some(({ downside }) => downside !== undefined)
        ? [
            {
              ...line,
              name: "DOWNSIDE",
              data: [...anchor, ...points.map(({ downside, low, base }) => downside ?? low ?? base)],
              lineStyle: { color: "#C47A6A", width: 1.25, type: "dotted" as const },
              symbol: "none",
            },
          ]
        : []),
    ],
  };
}
