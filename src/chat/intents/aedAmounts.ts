import { UNIT, unitFactor } from "../../ui/formats/writtenAmounts";
import { phrases } from "./wholeWords";

/** A written number, read from its first digit on. Phone numbers ("+971…", "050…") are none. */
export const NUMBER = String.raw`(?<!\+|\d,?)(?!0\d)\d+(?:,\d+)*(?:\.\d+)?`;
export const CURRENCY = String.raw`(?:aed|dhs|\$)\s*`;

const AMOUNT_RANGE = new RegExp(
  String.raw`(?:\b(?<lead>between|from|budget)\s*(?:[:=-]\s*)?)?` +
    `(?<lowCurrency>${CURRENCY})?(?<low>${NUMBER})(?<lowUnit>${UNIT})?` +
    String.raw`\s*(?:to|and|[-–—])\s*` +
    `(?<highCurrency>${CURRENCY})?(?<high>${NUMBER})(?<highUnit>${UNIT})?`,
  "gi",
);

const OTHER_MEASURE = new RegExp(
  String.raw`^[\s-]*(?:%|(?:${phrases`
    bed | beds | bedrooms? | br | b/r | bhk | years? | months? | days? | sq ft | sqft | sqm |
    sq | square | baths? | bathrooms? | minutes? | km
  `})\b)`,
  "i",
);

/** Whether the figure that ends here counts rooms, time or space instead of money. */
export function isOtherMeasure(text: string, end: number): boolean {
  return OTHER_MEASURE.test(text.slice(end, end + 18));
}

/** Two figures of a text with "to", "and" or a dash between them, as they were written. */
export interface AmountRange {
  lead: string;
  hasCurrency: boolean;
  low: string;
  lowUnit: string;
  high: string;
  highUnit: string;
}

/** The ranges that may be money, from left to right. */
export function amountRanges(text: string): AmountRange[] {
  return [...text.matchAll(AMOUNT_RANGE)]
    .filter((match) => !isOtherMeasure(text, match.index + match[0].length))
    .map(({ groups = {} }) => ({
      lead: (groups.lead ?? "").toLowerCase(),
      hasCurrency: Boolean(groups.lowCurrency || groups.highCurrency),
      low: groups.low ?? "",
      lowUnit: groups.lowUnit ?? "",
      high: groups.high ?? "",
      highUnit: groups.highUnit ?? "",
    }));
}

export function plainNumber(number: string): number {
  return Number(number.replaceAll(",", ""));
}

/** Whether a number reads as a price without further words: "1,200" or 100000. */
export function isWrittenOut(number: string): boolean {
  return number.includes(",") || plainNumber(number) >= 100_000;
}

/** The unit that a number takes over from its neighbour, as in "2 to 3m"; in "900,000 to 2m" the first needs none. */
export function borrowedUnit(number: string, unit: string): string {
  return plainNumber(number) < 10_000 ? unit : "";
}

/**
 * Whole AED, or null for no amount. A small number without a unit means millions here; the budget of a property
 * requirement (chatRequirement.ts) is stricter on purpose.
 */
export function parseAedAmount(
  number?: string | null,
  unit?: string | null,
  fallbackUnit?: string | null,
): number | null {
  const text = (number ?? "").replaceAll(",", "").trim();
  const value = Number(text);
  if (!text || !Number.isFinite(value) || value <= 0) return null;
  const factor = unitFactor(unit || borrowedUnit(text, fallbackUnit ?? "")) ?? (value < 500 ? 1_000_000 : 1);
  return Math.round(value * factor);
}
