import { asRecord, firstGiven, isGiven } from "../../session/requests/replyFields";

/** The members that hold a record's own words, the most telling first. */
const WORDS = ["label", "value", "title", "name", "text", "summary", "note"];

/** Whatever kind a value of the House's records has, as text that can be read. */
export function displayListingValue(value: unknown, fallback = "—"): string {
  if (!isGiven(value)) return fallback;
  if (typeof value === "boolean") return value ? "Yes" : "No";
  if (Array.isArray(value)) {
    const items = value.map((item) => displayListingValue(item, "")).filter(Boolean);
    return items.join(", ") || fallback;
  }
  if (typeof value !== "object") return String(value);
  const words = firstGiven(asRecord(value), ...WORDS);
  return isGiven(words) && typeof words !== "object" ? displayListingValue(words, fallback) : JSON.stringify(value);
}
