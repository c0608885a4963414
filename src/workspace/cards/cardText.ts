import { firstGiven, isGiven, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { formatHouseTime } from "../../ui/formats/houseTime";
import { groupedFigure } from "../../ui/formats/moneyText";
import { valueText } from "../splitView/panelContext";

const MARKERS = ["ANSWER", "ASK", "CMD", "ACTION_CARD"];
/** A whole block, or the rest of the text when nothing closes it; what is left of a marker goes too. */
const BLOCKS = MARKERS.map((name) => new RegExp(`§${name}§[\\s\\S]*?(?:§/${name}§|$)`, "g"));
const LEFT_OVER = new RegExp(`§/?(?:${MARKERS.join("|")})§`, "g");

/** A value's text for the member, without the blocks that the House writes for its own machinery. */
export function stripCardMarkers(value: unknown): string {
  const text = BLOCKS.reduce((rest, block) => rest.replace(block, ""), valueText(value));
  return text
    .replace(LEFT_OVER, "")
    .replace(/[ \t]{2,}/g, " ")
    .trim();
}

const amount = (value: number) => `AED ${groupedFigure(value, 2)}`;
const itemCount = (count: number) => `${count} item(s)`;

/** The text of the first of these members that there is. */
const textOf = (record: ReplyRecord, ...names: string[]) => stripCardMarkers(firstGiven(record, ...names));

/** A home of a list: "1204 (2BR)", or with its price where its kind isn't known. */
function unitText(unit: ReplyRecord): string {
  const name = textOf(unit, "unit_no", "unit", "ref", "code", "name", "title", "id");
  const kind = textOf(unit, "unit_type", "type") || (isGiven(unit.beds) ? `${unit.beds}BR` : "");
  const asked = [unit.price_aed, unit.price, unit.ask_price].find(isGiven);
  const price = typeof asked === "number" ? amount(asked) : stripCardMarkers(asked);
  if (!name) return kind && price ? `${kind} (${price})` : kind;
  const more = kind || price;
  return more ? `${name} (${more})` : name;
}

function listText(list: readonly unknown[]): string {
  const given = list.filter(isGiven);
  if (given.length === 0) return "";
  const texts = given.map((entry) => (isRecord(entry) ? unitText(entry) : stripCardMarkers(entry))).filter(Boolean);
  return texts.join(", ") || (given.some(isRecord) ? itemCount(given.length) : "");
}

const isMoney = (name: string) => /aed|price|budget/i.test(name);
/** Figures by which a thing is called, not counted. */
const isReference = (name: string) => /(?:^|_)(?:id|ref|no|code|number|phone)$/i.test(name);

function figureText(name: string, value: number): string {
  if (isMoney(name)) return amount(value);
  // A smaller one may be a year.
  return Math.abs(value) < 10_000 || isReference(name) ? String(value) : groupedFigure(value, 2);
}

function writtenText(name: string, value: unknown): string {
  const text = stripCardMarkers(value);
  return isMoney(name) && /^\d+(?:\.\d+)?$/.test(text) ? amount(Number(text)) : formatHouseTime(text);
}

/** A field's value as a member reads it, on a card or in a table; "" for one that isn't shown. */
export function formatCardFieldValue(name: string, value: unknown): string {
  if (Array.isArray(value)) return listText(value);
  if (typeof value === "number") return figureText(name, value);
  if (!isRecord(value)) return writtenText(name, value);
  const given = Object.entries(value).filter(([, each]) => isGiven(each));
  const lines = given.map(([key, each]) => `${fieldLabel(key)}: ${stripCardMarkers(each)}`);
  return lines.join(" · ") || itemCount(Object.keys(value).length);
}

export const fieldLabel = (name: string) => name.replaceAll("_", " ");

/** What a card is carried out with, but not about, and the desk, which it names by itself. */
const HIDDEN_FIELDS = [
  "target_desk",
  "dedup_key",
  "thread_id",
  "conversation_id",
  "operation_id",
  "clear_beds",
  "is_land",
  "mode",
  "source",
  "stage",
];
const MOST_FIELDS = 20;

/** The fields that a card shows, each with its text. */
export function shownCardFields(fields: ReplyRecord): [name: string, text: string][] {
  const isShown = ([name, value]: [string, unknown]) =>
    isGiven(value) &&
    !(Array.isArray(value) && value.length === 0) &&
    !name.startsWith("_") &&
    !HIDDEN_FIELDS.includes(name);
  return Object.entries(fields)
    .filter(isShown)
    .slice(0, MOST_FIELDS)
    .map(([name, value]): [string, string] => [name, formatCardFieldValue(name, value)])
    .filter(([, text]) => text);
}

const LONG_CARD_FIELDS = [
  "requirement",
  "brief",
  "notes",
  "description",
  "units_summary",
  "summary",
  "message",
  "payment_plan_summary",
];

/** Whether a field takes the whole width of its card. */
export function isLongCardField(name: string, text: string): boolean {
  return LONG_CARD_FIELDS.includes(name.toLowerCase()) || text.length > 48;
}
