import type { ChartSpec } from "../../ui/charts/chartSpec";

/** The stem of a chart's file names. */
export function chartFileSlug(title: string): string {
  const slug = (title || "chart")
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "")
    .slice(0, 60);
  return slug || "chart";
}

/** A text of the figures must not run as a formula in a spreadsheet. */
function csvCell(value: string | number | null | undefined): string {
  if (typeof value === "number") return String(value);
  const text = value ?? "";
  const harmless = /^[=+\-@\t\r]/.test(text) ? `'${text}` : text;
  // Some spreadsheets begin a cell at a semicolon or a tab too, and what follows it could be a formula.
  return /[",;\t\r\n]/.test(harmless) ? `"${harmless.replaceAll('"', '""')}"` : harmless;
}

/** A chart's figures as its table shows them, but in full; the unit stands with the names. */
export function chartCsv({ x, series, unit }: ChartSpec): string {
  const names = series.map(({ name }) => (unit ? `${name} (${unit})` : name));
  const rows = x.map((label, index) => [label, ...series.map(({ data }) => data[index])]);
  // Without the mark in front, spreadsheets read the text in an old code page.
  return `\uFEFF${[["", ...names], ...rows].map((cells) => cells.map(csvCell).join(",")).join("\r\n")}\r\n`;
}
