import { groupedFigure } from "../formats/moneyText";

const scaled = (value: number, decimals: number) => String(Number(value.toFixed(decimals)));

/** A figure in few characters, such as 1.23M; "—" for anything that isn't one. */
export function abbreviateNumber(value: unknown): string {
  if (typeof value !== "number" || !Number.isFinite(value)) return "—";
  const magnitude = Math.abs(value);
  if (magnitude >= 1_000_000_000) return `${scaled(value / 1_000_000_000, 2)}B`;
  if (magnitude >= 1_000_000) return `${scaled(value / 1_000_000, 2)}M`;
  if (magnitude >= 10_000) return `${scaled(value / 1_000, 1)}K`;
  return groupedFigure(value, 2);
}

/** The same with its unit, when there is one. */
export function figureWithUnit(value: unknown, unit: string): string {
  return unit ? `${abbreviateNumber(value)} ${unit}` : abbreviateNumber(value);
}
