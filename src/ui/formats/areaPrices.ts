import { SQFT_PER_SQM } from "./areaUnits";
import { groupedFigure } from "./moneyText";
import { positiveNumber } from "./propertyText";

/** A home's size in square feet, from whichever unit it is told in. */
function squareFeet(sqft: unknown, sqm: unknown): number | undefined {
  const metres = positiveNumber(sqm);
  return positiveNumber(sqft) ?? (metres && metres * SQFT_PER_SQM);
}

function ratePer(price: unknown, area: number | undefined, unit: string): string {
  const amount = positiveNumber(price);
  return amount && area ? `AED ${groupedFigure(Math.round(amount / area))} / ${unit}` : "";
}

/** What a square foot costs; "" without a price or a size. */
export const formatPsfPrice = (price: unknown, sqft: unknown, sqm?: unknown) =>
  ratePer(price, squareFeet(sqft, sqm), "sqft");

/** What a square metre costs; "" without a price or a size. */
export function formatPerSqmPrice(price: unknown, sqft: unknown, sqm?: unknown): string {
  const area = squareFeet(sqft, sqm);
  return ratePer(price, area && area / SQFT_PER_SQM, "m²");
}

/** The unit that a member reads areas in. */
export type AreaUnit = "sqft" | "sqm";

/** A size in square feet in both units, the chosen one first; "" without a size. */
export function formatDualArea(sqft: unknown, unit: AreaUnit): string {
  const size = positiveNumber(sqft);
  if (!size) return "";
  const feet = `${groupedFigure(Math.round(size))} sq.ft`;
  const metres = `${groupedFigure(Math.round(size / SQFT_PER_SQM))} m²`;
  return unit === "sqm" ? `${metres} (${feet})` : `${feet} (${metres})`;
}
