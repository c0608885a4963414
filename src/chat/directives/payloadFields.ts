import { asNumber, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { writtenFigure } from "../../ui/formats/writtenAmounts";

/** The payload as a record, or null for anything else. */
export function recordOrNull(value: unknown): ReplyRecord | null {
  return isRecord(value) ? value : null;
}

function wordOf(value: unknown): string {
  return value === null || value === undefined || typeof value === "object" ? "" : String(value);
}

/** What the model wrote, as text. A record has no words of its own: "[object Object]" must never reach the member. */
export function plainText(value: unknown): string {
  return Array.isArray(value) ? value.map(wordOf).join(",") : wordOf(value);
}

export function clippedText(value: unknown, length: number): string {
  return plainText(value).trim().slice(0, length);
}

/** A number, also one that is written as people do: "AED 4,500,000". */
export function toFiniteNumber(value: unknown): number | null {
  return asNumber(value) ?? writtenFigure(asText(value), 2) ?? null;
}

/** The one of `choices` that the value names exactly. */
export function exactChoice<Choice extends string>(choices: readonly Choice[], value: unknown): Choice | undefined {
  return choices.find((choice) => choice === value);
}
