import { asRecord, asText } from "../../session/requests/replyFields";
import { readWebField, strictPositiveNumber } from "./webFields";

const RANGE = /\d[,.]*\s*(?:(?:million|m|k)\s*)?(?:[-–—]|to)\s*(?:[a-z]{3}\s*)?\d/i;
// Begins only where a number does: what the web calls a price may be a very long one.
const SCALED_AMOUNT = /(?<!\d,*)(\d[\d,]*(?:\.\d+)?)\s*(million|m|k)\b/i;
const PLAIN_AMOUNT = /\d[\d,]*(?:\.\d+)?/;
const CURRENCY = /\b(?:AED|USD|EUR|GBP|SAR|QAR|CHF)\b/i;

/** The first that finds its words decides. Rent without a period is yearly. */
const RENTAL_PERIODS: readonly (readonly [words: RegExp, suffix: string])[] = [
  [/\bmonth(?:ly)?\b|\/\s*mo\b/i, " / mo"],
  [/\bweek(?:ly)?\b|\/\s*wk\b/i, " / wk"],
  [/\b(?:day|daily|night)\b/i, " / night"],
  [/\b(?:rent|rental|lease|yearly|annual|annually|per\s+annum|p\.?a)\b|\/\s*(?:yr|year)\b/i, " / yr"],
];

/** The amount that a price or size names: "AED 1.2m" is 1,200,000. A range names none. */
export function parsePriceAmount(value: unknown): number | null {
  if (typeof value !== "string") return strictPositiveNumber(value);
  if (RANGE.test(value)) return null;
  const [, scaled, scale] = SCALED_AMOUNT.exec(value) ?? [];
  const digits = scaled ?? PLAIN_AMOUNT.exec(value)?.[0] ?? "";
  const amount = strictPositiveNumber(Number(digits.replaceAll(",", "")));
  if (amount === null || !scale) return amount;
  return amount * (scale.toLowerCase() === "k" ? 1_000 : 1_000_000);
}

/** The currency that a price names, else the given one. */
export function detectPriceCurrency(price: string, otherwise: string): string {
  return CURRENCY.exec(price)?.[0].toUpperCase() ?? otherwise;
}

/** What follows the price of a property to let, by its period; nothing for one on sale. */
export function rentalSuffix(card: unknown, fields: unknown): string {
  const { purpose, rent_frequency, listing_type, price_period, price, price_note } = asRecord(card);
  const field = asRecord(readWebField(fields, "price"));
  const terms = [purpose, rent_frequency, listing_type, price_period, field.period, field.rent_frequency];
  const words = [...terms, price, price_note].map(asText).join(" ");
  return RENTAL_PERIODS.find(([period]) => period.test(words))?.[1] ?? "";
}
