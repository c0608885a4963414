import type { BarSeriesOption, LineSeriesOption, PieSeriesOption } from "echarts/charts";
import type {
  DataZoomComponentOption,
  GridComponentOption,
  LegendComponentOption,
  TooltipComponentOption,
} from "echarts/components";
import type { ComposeOption } from "echarts/core";
import { formatMonth } from "../formats/houseTime";
import { type ZorvTheme, zorvTheme } from "../styles/zorvTheme";
import { abbreviateNumber, figureWithUnit } from "./abbreviateNumber";
import { CHART_PALETTE, type ChartSeries, type ChartSpec, type ChartType } from "./chartSpec";

export type ChartOption = ComposeOption<
  | BarSeriesOption
  | LineSeriesOption
  | PieSeriesOption
  | DataZoomComponentOption
  | GridComponentOption
  | LegendComponentOption
  | TooltipComponentOption
>;

/** From more labels than this on, a part of them is shown at a time. */
const MOST_LABELS_AT_ONCE = 12;
/** Points would run into each other with more labels. */
const MOST_POINTS = 24;

const axisText = (theme: ZorvTheme) => ({ color: theme.mut, fontFamily: theme.fontMono, fontSize: 10 });

function tooltip(theme: ZorvTheme, unit: string, trigger: "item" | "axis"): TooltipComponentOption {
  return {
    trigger,
    confine: true,
    backgroundColor: theme.panel,
    borderColor: theme.goldDim,
    textStyle: { color: theme.bone, fontFamily: theme.fontUI, fontSize: 12 },
    axisPointer: { lineStyle: { color: theme.goldDim } },
    valueFormatter: (value) => figureWithUnit(value, unit),
  };
}

/** Names that don't fit beside each other are turned over, for a second line would lie on the drawing. */
const legend = (theme: ZorvTheme): LegendComponentOption => ({
  type: "scroll",
  top: 0,
  icon: "roundRect",
  itemWidth: 10,
  itemHeight: 8,
  itemGap: 14,
  textStyle: axisText(theme),
  pageTextStyle: axisText(theme),
  pageIconColor: theme.gold,
  pageIconInactiveColor: theme.goldDim,
});

/** Names of several words stand in two lines, so that more of them find room. */
function axisLabel(label: string): string {
  const month = formatMonth(label);
  if (month !== label) return month;
  const middle = label.length / 2;
  const spaces = Array.from(label.matchAll(/ /g), ({ index }) => index);
  const [nearest] = spaces.sort((one, other) => Math.abs(one - middle) - Math.abs(other - middle));
  return nearest === undefined ? label : `${label.slice(0, nearest)}\n${label.slice(nearest + 1)}`;
}

function zooms(theme: ZorvTheme): DataZoomComponentOption[] {
  const outline = (color: string, area: string) => ({ lineStyle: { color }, areaStyle: { color: area, opacity: 1 } });
  return [
    // A finger that moves up or down over the chart must still scroll the page.
    { type: "inside", preventDefaultMouseMove: false },
    {
      type: "slider",
      height: 18,
      bottom: 6,
      borderColor: theme.line,
      fillerColor: "rgba(201,169,97,0.12)",
      textStyle: axisText(theme),
      handleStyle: { color: theme.gold, borderColor: theme.goldDim },
      moveHandleStyle: { color: theme.goldDim },
      dataBackground: outline(theme.goldDim, "rgba(201,169,97,0.10)"),
      selectedDataBackground: outline(theme.gold, "rgba(201,169,97,0.22)"),
    },
  ];
}

function drawnSeries({ name, data }: ChartSeries, type: ChartType, labels: number): BarSeriesOption | LineSeriesOption {
  const emphasis = { focus: "series" } as const;
  if (type === "line" || type === "area") {
    return {
      type: "line",
      name,
      data,
      smooth: true,
      smoothMonotone: "x",
      connectNulls: true,
      symbol: "circle",
      symbolSize: 5,
      showSymbol: labels <= MOST_POINTS,
      emphasis,
      ...(type === "area" ? { areaStyle: { opacity: 0.18 } } : {}),
    };
  }
  const stack = type === "stacked_bar" ? "total" : undefined;
  return { type: "bar", name, data, barMaxWidth: 28, emphasis, stack };
}

function pieOption({ x, series, unit }: ChartSpec, theme: ZorvTheme): ChartOption {
  const values = series[0]?.data ?? [];
  return {
    color: CHART_PALETTE,
    tooltip: tooltip(theme, unit, "item"),
    legend: legend(theme),
    series: [
      {
        type: "pie",
        radius: ["38%", "68%"],
        top: 24,
        itemStyle: { borderColor: theme.panel, borderWidth: 2 },
        // On a phone only some fifty pixels are left beside the ring.
        label: {
          color: theme.bone,
          fontFamily: theme.fontUI,
          fontSize: 11,
          lineHeight: 14,
          overflow: "break",
          bleedMargin: 0,
          distanceToLabelLine: 3,
        },
        labelLine: { length: 6, length2: 5 },
        data: x.map((name, index) => ({ name, value: values[index] ?? undefined })),
      },
    ],
  };
}

/**
 * The chart library keeps the widths of texts under the texts themselves, in a plain object: "__proto__" there would
 * change every object of the page. A joiner without width makes another text of it that looks the same.
 */
const drawnText = (text: string) => text.replaceAll("__proto__", "__proto\u2060__");

/** What the chart library needs to draw a chart as the given type, in the House's palette. */
export function chartOption(spec: ChartSpec, type: ChartType, theme: ZorvTheme = zorvTheme): ChartOption {
  const x = spec.x.map(drawnText);
  const series = spec.series.map((one) => ({ ...one, name: drawnText(one.name) }));
  if (type === "pie") return pieOption({ ...spec, x, series }, theme);
  const { unit } = spec;
  const long = x.length > MOST_LABELS_AT_ONCE;
  const named = series.length > 1;
  const months = x.some((label) => formatMonth(label) !== label);
  return {
    color: CHART_PALETTE,
    tooltip: tooltip(theme, unit, "axis"),
    legend: named ? legend(theme) : undefined,
    // The labels of the axes lie within these edges.
    grid: {
      left: 8,
      right: 16,
      top: named ? 30 : 12,
      bottom: long ? 46 : 8,
      outerBoundsMode: "same",
      outerBoundsContain: "axisLabel",
    },
    xAxis: {
      type: "category",
      data: x,
      axisLine: { lineStyle: { color: theme.line } },
      axisLabel: {
        ...axisText(theme),
        lineHeight: 13,
        hideOverlap: true,
        // Months can be counted on; of a few names each is wanted.
        interval: months || long ? "auto" : 0,
        formatter: axisLabel,
      },
      // Heads the tooltip too.
      axisPointer: { label: { formatter: ({ value }) => formatMonth(String(value)) } },
    },
    yAxis: {
      type: "value",
      // Bars and areas are measured from zero; a line shows how figures move, and begins near them.
      scale: type === "line",
      splitLine: { lineStyle: { color: theme.lineSoft } },
      axisLabel: { ...axisText(theme), formatter: abbreviateNumber },
    },
    dataZoom: long ? zooms(theme) : undefined,
    series: series.map((one) => drawnSeries(one, type, x.length)),
  };
}
