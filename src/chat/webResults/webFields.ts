import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { groupedFigure } from "../../ui/formats/moneyText";

const CURRENCY_CODE = /^[A-Z]{3}$/;

export function currencyCode(value: unknown): string | null {
  return typeof value === "string" && CURRENCY_CODE.test(value) ? value : null;
}

export function strictPositiveNumber(value: unknown): number | null {
  return typeof value === "number" && Number.isFinite(value) && value > 0 ? value : null;
}

/** An extracted field of a listing card. It counts only when it has a value and says how that was established. */
export function readWebField(fields: unknown, name: string): ReplyRecord | null {
  const field = asRecord(asRecord(fields)[name]);
  const hasValue = field.value !== undefined && field.value !== null && field.value !== "";
  return hasValue && asText(field.rung) ? field : null;
}

function fieldNumber(fields: unknown, name: string): number | null {
  const value = readWebField(fields, name)?.value;
  return typeof value === "number" && Number.isFinite(value) ? value : null;
}

export function fieldText(fields: unknown, name: string): string {
  return asText(readWebField(fields, name)?.value);
}

/** The number of a field that means nothing at or below zero: a price, an area. */
export function positiveField(fields: unknown, name: string): number | null {
  return strictPositiveNumber(fieldNumber(fields, name));
}

/** How many bedrooms or bathrooms, followed by the given words; no bedrooms make a studio. */
export function roomCount(fields: unknown, name: "beds" | "baths", words: string): string | null {
  const count = fieldNumber(fields, name);
  if (count === null) return null;
  return name === "beds" && count === 0 ? "Studio" : `${count}${words}`;
}

/** What a listing card says in a word or two each: rooms, size and type, by name. */
export function listingFactChips(fields: unknown): [key: string, label: string][] {
  const size = fieldNumber(fields, "size_sqft");
  const type = fieldText(fields, "unit_type");
  const chips: [string, string | null][] = [
    ["beds", roomCount(fields, "beds", " bed")],
    ["baths", roomCount(fields, "baths", " bath")],
    ["size", size === null ? null : `${groupedFigure(size)} sq ft`],
    ["type", type === "" ? null : type.charAt(0).toUpperCase() + type.slice(1).toLowerCase()],
  ];
  return chips.flatMap(([key, label]) => (label === null ? [] : [[key, label]]));
}

/** The price field as it is shown, without a rental period. */
export function fieldPriceLabel(fields: unknown): string | null {
  const price = fieldNumber(fields, "price");
  if (price === null) return null;
  const currency = currencyCode(readWebField(fields, "price")?.currency);
  return currency ? `${currency} ${groupedFigure(price)}` : groupedFigure(price);
}
