import { init, use } from "echarts/core";
import { SVGRenderer } from "echarts/renderers";
import { expect, test } from "vitest";
import "./chartEngine";
import { chartOption } from "./chartOption";
import type { ChartSpec } from "./chartSpec";

function specWith(labels: number, names = ["Sales"]): ChartSpec {
  const x = Array.from({ length: labels }, (_, index) => `M${index + 1}`);
  const series = names.map((name) => ({ name, data: x.map((_label, index) => index) }));
  return { type: "bar", title: "", x, series, unit: "AED", source: "", estimate: false };
}

test.each([
  { labels: 12, names: ["Sales"], top: 12, bottom: 8, zooms: 0 },
  { labels: 13, names: ["Sales"], top: 12, bottom: 46, zooms: 2 },
  { labels: 12, names: ["Off-plan", "Ready"], top: 30, bottom: 8, zooms: 0 },
])("$labels labels and $names leave room for what is shown beside them", ({ labels, names, top, bottom, zooms }) => {
  const { grid, dataZoom, legend } = chartOption(specWith(labels, names), "bar");
  expect(grid).toMatchObject({ top, bottom });
  expect([dataZoom ?? []].flat()).toHaveLength(zooms);
  expect(legend === undefined).toBe(names.length === 1);
});

test("a line shows its points until they would run into each other", () => {
  const [few, many] = [24, 25].map((labels) => chartOption(specWith(labels), "line").series);
  expect(few).toMatchObject([{ showSymbol: true, connectNulls: true }]);
  expect(many).toMatchObject([{ showSymbol: false }]);
});

test("a line begins near its figures, bars and areas at nothing", () => {
  const begins = (["line", "area", "bar"] as const).map((type) => chartOption(specWith(2), type).yAxis);
  expect(begins).toMatchObject([{ scale: true }, { scale: false }, { scale: false }]);
});

test("the same figures stand beside each other, on one stack, or as slices", () => {
  const spec = specWith(2, ["Off-plan", "Ready"]);
  const stacks = (type: "bar" | "stacked_bar") =>
    [chartOption(spec, type).series ?? []].flat().map((series) => "stack" in series && series.stack);
  expect(stacks("bar")).toEqual([undefined, undefined]);
  expect(stacks("stacked_bar")).toEqual(["total", "total"]);

  const pie = chartOption(spec, "pie");
  expect(pie).toMatchObject({ tooltip: { trigger: "item" }, legend: { type: "scroll" } });
  expect(pie.series).toMatchObject([
    {
      data: [
        { name: "M1", value: 0 },
        { name: "M2", value: 1 },
      ],
    },
  ]);
});

test.each(["bar", "pie"] as const)("a %s chart's labels change nothing but the chart", (type) => {
  use(SVGRenderer);
  const spec = { ...specWith(1, ["__proto__", "Ready"]), x: ["__proto__", "The __proto__ tower"] };
  const chart = init(null, null, { renderer: "svg", ssr: true, width: 400, height: 300 });
  const before = Reflect.ownKeys(Object.prototype);
  try {
    chart.setOption({ animation: false, ...chartOption(spec, type) });
    chart.renderToSVGString();
    expect(Reflect.ownKeys(Object.prototype)).toEqual(before);
  } finally {
    for (const key of Reflect.ownKeys(Object.prototype)) {
      if (!before.includes(key)) Reflect.deleteProperty(Object.prototype, key);
    }
    chart.dispose();
  }
});
