import { asNumber } from "../../session/replyFields";
import { dateWriter, writtenTime } from "../../ui/houseTime";

/** An amount of dirhams as the member's device groups it: "AED 15,000,000"; "" for none. */
export function formatAedFigure(value: unknown): string {
  const amount = asNumber(value);
  return amount === undefined ? "" : `AED ${amount.toLocaleString()}`;
}

const ownMonth = dateWriter(undefined, { month: "short" });

/**
 * A record's date in the member's time zone: "05 Mar 2026", "—" for none. A day that comes without a time is that day
 * everywhere.
 */
export function formatRecordDate(value: string | number | null | undefined): string {
  const time = typeof value === "string" && /^\d{4}-\d{2}-\d{2}$/.test(value) ? `${value}T12:00` : value;
  return writtenTime(time || null, (date) => {
    const day = String(date.getDate()).padStart(2, "0");
    return `${day} ${ownMonth(date).replace("Sept", "Sep")} ${date.getFullYear()}`;
  });
}

/** A state that has no label of its own: "mortgage_required" reads "MORTGAGE REQUIRED". */
export const humanizeStatus = (status: unknown): string =>
  String(status || "—")
    .replaceAll("_", " ")
    .toUpperCase();
