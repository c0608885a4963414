import { figureWithUnit } from "../../ui/charts/abbreviateNumber";
import type { ChartSpec } from "../../ui/charts/chartSpec";
import { formatMonth } from "../../ui/formats/houseTime";

/** How far the figures of a chart can be trusted. */
export function dataBadge({ estimate, source }: ChartSpec): { text: string; tone: "amber" | "green" } {
  if (estimate) return { text: "ESTIMATE", tone: "amber" };
  const registered = /land department|registered/i.test(source);
  return { text: registered ? "REGISTERED DATA" : "SUPPLIED FIGURES", tone: "green" };
}

/** Where the figures come from, and what they leave out. */
export function sourceLine({ source, windowRange, estimate, partialMonth, missingMonths }: ChartSpec): string {
  return [
    source ? `Source: ${source}` : "Source not stated",
    windowRange && `Window ${windowRange}`,
    estimate && "figures are estimates, not House-registered data",
    partialMonth && `${partialMonth} is a partial month`,
    missingMonths?.length && `no House data for ${missingMonths.join(", ")}`,
  ]
    .filter(Boolean)
    .join(" · ");
}

/** A chart for those who can't see it: how far each series reaches. Its table has every figure. */
export function chartInWords({ title, x, series, unit }: ChartSpec): string {
  const reaches = series.map(({ name, data }) => {
    const points = data
      .flatMap((value, index) => (typeof value === "number" ? [{ value, label: formatMonth(x[index] ?? "") }] : []))
      .sort((one, other) => one.value - other.value);
    const [lowest, highest] = [points[0], points.at(-1)];
    if (!lowest || !highest) return `${name}: no figures`;
    const reach = [lowest, highest].map(({ value, label }) => `${figureWithUnit(value, unit)} (${label})`);
    return `${name}: ${reach.join(" to ")}`;
  });
  return `${title || "Chart"}. ${reaches.join("; ")}.`;
}
