/*
 * Turns the details of a calendar event into labelled lines of text. A table per feed fixes which
 * fields are shown, in which order and whether they are numbers. Each row is written out as text,
 * and an empty text drops the row, so missing details leave no blank line behind.
 */
import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { MarketEvent } from "./marketEvents";

export interface EventField {
  key: string;
  label: string;
  value: string;
}

/** Groups of three, but only from five digits on: 1234 stays as it is. */
export function groupThousands(number: number): string {
  // The number is split into sign, whole digits and the rest, so that decimals are never grouped:
  // -12345.5 becomes "-", "12345" and ".5", then "-12,345.5". Text that doesn't match, such as
  // NaN, leaves whole empty and is returned as it is.
  const [, sign = "", whole = "", rest = ""] = /^(-?)(\d+)(.*)$/.exec(String(number)) ?? [];
  if (whole.length < 5) return String(number);
  return `${sign}${whole.replace(/\B(?=(\d{3})+$)/g, ",")}${rest}`;
}

/** A field's name, label and kind, by its feed. */
type FieldRow = readonly [key: string, label: string, kind?: "number"];

/**
 * Shared by several feeds, and also the only row shown for a feed the table doesn't know.
 */
const SYMBOL: FieldRow = ["symbol", "Symbol"];
const FIELDS: Readonly<Record<string, readonly FieldRow[]>> = {
  economic: [
    ["country", "Country"],
    ["currency", "Currency"],
    ["previous", "Previous", "number"],
    ["estimate", "Forecast", "number"],
    ["actual", "Actual", "number"],
    ["change", "Change", "number"],
    ["change_percentage", "Change %", "number"],
    ["unit", "Unit"],
    ["impact", "Impact"],
  ],
  earnings: [
    SYMBOL,
    ["eps_estimated", "EPS estimate", "number"],
    ["eps_actual", "EPS actual", "number"],
    ["revenue_estimated", "Revenue estimate", "number"],
    ["revenue_actual", "Revenue actual", "number"],
  ],
  dividends: [
    SYMBOL,
    ["dividend", "Amount", "number"],
    ["yield", "Yield", "number"],
    ["frequency", "Frequency"],
    ["record_date", "Record date"],
    ["payment_date", "Payment date"],
  ],
  splits: [SYMBOL, ["ratio", "Ratio"], ["split_type", "Type"]],
  ipos: [
    SYMBOL,
    ["company", "Company"],
    ["exchange", "Exchange"],
    ["actions", "Action"],
    ["shares", "Shares", "number"],
    ["price_range", "Price range"],
    ["market_cap", "Market capitalisation", "number"],
  ],
};
/** These stand on the event itself, not among its details. */
const OWN_FIELDS = ["country", "impact", "symbol"];

/**
 * Numbers sent as text don't count, nor do NaN and infinity.
 */
const isNumber = (value: unknown): value is number => typeof value === "number" && Number.isFinite(value);

function writtenValue([key, , kind]: FieldRow, event: MarketEvent, detail: ReplyRecord): string {
  // Reading these from the details would miss them, since the event carries them at its top level.
  const value = OWN_FIELDS.includes(key) ? event[key] : detail[key];
  if (kind === "number") {
    if (isNumber(value)) return groupThousands(value);
    // A missing actual figure is only called pending if a forecast or an earlier figure shows that
    // one is due. Other missing numbers become an empty text.
    const isExpected = key === "actual" && (isNumber(detail.estimate) || isNumber(detail.previous));
    return isExpected ? "not reported yet" : "";
  }
  const text = typeof value === "string" ? value.trim() : "";
  // Impact is the one text that never comes out empty: a missing one and "none" both read "not
  // rated".
  return key === "impact" ? (text && text !== "none" ? text : "not rated") : text;
}

/** What a feed tells of an event beyond its line. */
export function marketDetailFields(event: MarketEvent): EventField[] {
  const detail = asRecord(event.detail);
  // Feed names come from outside, so only the table's own keys count. A feed called "constructor"
  // would otherwise find an inherited function instead of rows.
  const rows = (Object.hasOwn(FIELDS, event.feed) && FIELDS[event.feed]) || [SYMBOL];
  return rows.flatMap((row) => {
    const value = writtenValue(row, event, detail);
    // The check is on the text, so a figure of 0 stays, written as "0".
    return value ? [{ key: row[0], label: row[1], value }] : [];
  });
}
