import {
  asNumber,
  asRecord,
  firstPresent,
  isRecord,
  parsedJson,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { groupedFigure } from "../../ui/formats/moneyText";

/*
 * A plot's assessment is written by people and models alike: any record or list in it may arrive as its JSON text, any
 * figure as a text, and any text as a record that holds it.
 */

/** A record, also from its JSON text. */
export function coerceRecord(value: unknown): ReplyRecord | undefined {
  const record = typeof value === "string" ? parsedJson(value) : value;
  return isRecord(record) ? record : undefined;
}

/** A list without gaps, also from its JSON text; any other text is its only item. */
export function coerceList(value: unknown): unknown[] {
  const list = typeof value === "string" ? parsedJson(value) : value;
  if (Array.isArray(list)) return list.filter((item) => item !== undefined && item !== null);
  return typeof value === "string" && value.trim() ? [value] : [];
}

/** The members that hold a record's own words, the most telling first. */
const WORDS = ["label", "value", "text", "message", "detail", "name"];

function recordText(record: ReplyRecord, fallback: string): string {
  const words = firstPresent(record, ...WORDS);
  if (words !== undefined && typeof words !== "object") return String(words);
  try {
    return JSON.stringify(record);
  } catch {
    return fallback;
  }
}

/** Any value as text. */
export function displayValue(value: unknown, fallback = "—"): string {
  if (value === undefined || value === null || value === "") return fallback;
  if (Array.isArray(value)) {
    const items = value.map((item) => displayValue(item, "")).filter(Boolean);
    return items.join(", ") || fallback;
  }
  return typeof value === "object" ? recordText(asRecord(value), fallback) : String(value);
}

/** "AED 85,000,000". A zero counts when it is a number: as a text it is a field that nobody filled in. */
export function formatLandAed(value: unknown): string {
  const amount = asNumber(value);
  if (amount === undefined || (amount === 0 && typeof value === "string")) return "—";
  // What rounds to nothing from below would read "-0".
  return `AED ${groupedFigure(Math.round(amount) || 0)}`;
}

/** "45,000 sqft". */
export function formatLandNumber(value: unknown, unit = ""): string {
  const number = asNumber(value);
  return number === undefined ? "—" : [groupedFigure(number, 3), unit].filter(Boolean).join(" ");
}

/** "12.5%". */
export function formatLandPercent(value: unknown): string {
  const percent = asNumber(value);
  return percent === undefined ? "—" : `${percent.toFixed(1).replace(/^-(?=0\.0$)/, "")}%`;
}
