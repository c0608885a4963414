import { plainText } from "../../chat/directives/payloadFields";
import { asList, isRecord } from "../../session/requests/replyFields";

/** What models and members write where they know nothing yet. */
const PLACEHOLDERS = new Set([
  "…",
  "...",
  "tbd",
  "tbc",
  "n/a",
  "na",
  "none",
  "unknown",
  "unspecified",
  "not specified",
  "not yet confirmed",
  "to be confirmed",
  "pending",
  "unconfirmed",
  "-",
  "—",
]);

/** Whether a value tells anything: it is there and no placeholder. */
export function isMeaningfulBriefValue(value: unknown): boolean {
  const text = plainText(value).trim().toLowerCase();
  return text !== "" && !PLACEHOLDERS.has(text);
}

export const isEllipsis = (text: string) => text === "…" || text === "...";

/** The catalog's internal name of the main service must never reach the member. */
export function withoutInternalNames(text: string): string {
  return text.replace(/\bflagship_core\b/gi, "AI Engineering & Consultancy");
}

export function cleanBriefText(value: unknown): string {
  const text = plainText(value).trim();
  return isEllipsis(text) ? "" : withoutInternalNames(text);
}

export function meaningfulBriefText(value: unknown): string {
  const text = cleanBriefText(value);
  return isMeaningfulBriefValue(text) ? text : "";
}

export function meaningfulBriefTexts(value: unknown): string[] {
  return asList(value).map(meaningfulBriefText).filter(Boolean);
}

/** A copy of a field's value that can be changed without changing the brief it comes from. */
export function cloneBriefValue(value: unknown): unknown {
  const copied = (entry: unknown) => (isRecord(entry) ? { ...entry } : entry);
  return Array.isArray(value) ? value.map(copied) : copied(value);
}
