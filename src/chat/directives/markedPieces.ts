import { jsonrepair } from "jsonrepair";
import { parsedJson } from "../../session/requests/replyFields";
import { skipMatch } from "../markdown/skipMatch";
import { MARK_NAMES, type MarkName } from "./directiveMarkers";

/** A mark in a text, with the object behind it. */
export interface MarkedPiece {
  /** "/ASK" closes "ASK"; a name that nobody knows is the model's own. */
  name: MarkName | `/${MarkName}`;
  start: number;
  end: number;
  /** The object; "" where there is none, or only a part of one. */
  json: string;
  /** The text ends before the piece does. */
  isArriving: boolean;
}

/** Models write a mark in small letters, with blanks in it, or with its "_" escaped as in markdown. */
const MARK = new RegExp(
  `§\\s*/?\\s*(?:${MARK_NAMES.join("|").replaceAll("_", "\\\\?[_\\s-]")})\\s*§|§/?[A-Z_]{3,}§`,
  "gi",
);
const BEFORE_OBJECT = /(?:[\s*_:=]|`+[a-z]*)*/iy;
/** The first brace may be missing. */
const OBJECT = /\{|\[\s*(?:["{]|$)|"[^"\n]*(?:"\s*:|"?\s*$)/y;
const BRACKETS_TOO_MANY = /(?:\s*[,;\]}])*/y;
/** A quotation mark ends a text only where JSON can go on: models forget to escape those within one. */
const AFTER_TEXT = /[ \t]*(?:[\n:}\]]|\/[/*]|,\s*(?:["{[\]}\d/.-]|true|false|null|\w+\s*:|$)|$)/y;
const WHOLE_TEXT = new RegExp(`"((?:[^"\\\\]|\\\\[\\s\\S]|"(?!${AFTER_TEXT.source}))*)"`, "g");
/** 4,500,000 is one figure. */
const GROUPED_FIGURE = /(?<="\s*:\s*)\d{1,3}(?:,\d{3})+\b/g;
/** A bracket too many closes an object in its middle. */
const OBJECT_GOES_ON = /[\s\]}]*,\s*(?:\{|"[^"\n]*(?:"\s*:|"?$))/y;

const matchesAt = (expression: RegExp, text: string, position: number) => {
  expression.lastIndex = position;
  return expression.test(text);
};

const nameIn = (mark: string) =>
  mark
    .replace(/[§\s]+/g, " ")
    .trim()
    .replace(/^\/ /, "/")
    .replace(/\\_?|[ -]/g, "_")
    .toUpperCase() as MarkedPiece["name"];

/** Just past the JSON object that begins at `start`, or -1 when it doesn't close before `stop`. */
export function jsonObjectEnd(text: string, start: number, stop = text.length): number {
  const [open, close] = text[start] === "[" ? "[]" : "{}";
  let depth = text[start] === '"' ? 1 : 0;
  let isInText = false;
  for (let at = start; at < stop; at++) {
    const sign = text[at];
    if (sign === "\\") at++;
    else if (sign === '"') isInText = !isInText || !matchesAt(AFTER_TEXT, text, at + 1);
    else if (isInText) continue;
    else if (sign === open) depth++;
    else if (sign === close && --depth === 0) {
      if (!matchesAt(OBJECT_GOES_ON, text, at + 1)) return at + 1;
      depth = 1;
    }
  }
  return -1;
}

/** The marked pieces of a text, also of one that is still arriving. An object ends before the next mark at the latest. */
export function markedPieces(text: string): MarkedPiece[] {
  const marks = [...text.matchAll(MARK)];
  return marks.map((mark, index) => {
    const name = nameIn(mark[0]);
    const next = marks[index + 1];
    const stop = next?.index ?? text.length;
    const start = mark.index;
    const markEnd = start + mark[0].length;
    const bare = { name, start, end: markEnd, json: "", isArriving: false };
    if (name.startsWith("/")) return bare;
    if (name === "MANDATE") return { ...bare, end: text.length };

    const objectStart = skipMatch(BEFORE_OBJECT, text, markEnd);
    if (objectStart >= text.length) return { ...bare, end: text.length, isArriving: true };
    if (objectStart >= stop || !matchesAt(OBJECT, text, objectStart)) return bare;
    const closes = jsonObjectEnd(text, objectStart, stop);
    // A mark that is closed tells as well that nothing more comes.
    const objectEnd = closes < 0 && next && nameIn(next[0]) === `/${name}` ? stop : closes;
    if (objectEnd < 0) return { ...bare, end: stop, isArriving: !next };
    const json = text.slice(objectStart, objectEnd);
    const end = Math.min(stop, skipMatch(BRACKETS_TOO_MANY, text, objectEnd));
    return { ...bare, end, json: json.startsWith('"') ? `{${json}` : json };
  });
}

/** What a piece carries: as it is written, or else as it was plainly meant. */
export function readPayload({ json }: MarkedPiece): unknown {
  const strict = parsedJson(json);
  if (strict !== undefined || !json) return strict;
  const escaped = json.replace(
    WHOLE_TEXT,
    (_, text: string) => `"${text.replace(/\\[\s\S]|"/g, (sign) => (sign === '"' ? '\\"' : sign))}"`,
  );
  try {
    return parsedJson(jsonrepair(escaped.replace(GROUPED_FIGURE, (figure) => figure.replaceAll(",", ""))));
  } catch {
    return undefined;
  }
}

const FENCE = "```";
/** After an odd number of fences a block of code is open. */
const isInFence = (text: string) => text.split(FENCE).length % 2 === 0;

/**
 * What opens something and holds nothing yet: a list item, emphasis, a quotation, a dash, a rule, a fence. "Date: ____"
 * is to be filled in, and "JVC: –" says that there is none.
 */
const OPENED = /^[\s>*_#•"'`\p{Pd}\p{Pi}\p{Pf}]+(?<!____)$|[ \t][*_`]+(?<!___)$|(?<!:)[ \t]\p{Pd}+$|`{3}\w*$/u;
const OPENED_NUMBER = /^[ \t*_]*\d+[.)][*_]*[ \t][ \t*_"'`]*$/;
/** What closes it again, behind words and in a line without any. */
const CLOSED = /^[*_`]+(?=\s|$)/;
const CLOSED_ALONE = /^(?:[*_`]+|[ \t]*[*_"'\p{Pd}\p{Pi}\p{Pf}]+)(?=\s|$)/u;

/** The text without the mark-up that is opened at its end. */
function withoutOpened(text: string): string {
  const last = text.slice(text.lastIndexOf("\n") + 1);
  for (let kept = OPENED_NUMBER.test(last) ? text.slice(0, -last.length) : text; ; ) {
    const end = kept.trimEnd();
    const line = end.slice(end.lastIndexOf("\n") + 1);
    const [opened = ""] = OPENED.exec(line) ?? [];
    const before = end.slice(0, end.length - opened.length);
    if (!opened || (opened.includes(FENCE) && isInFence(before))) return kept;
    kept = before;
  }
}

/** Joins what stood on both sides of a piece. A rule between a directive and the words behind it separates nothing. */
function joined(before: string, after: string): string {
  const left = before.trimEnd();
  const right = after.trimStart().replace(/^[-*_]{3,}[ \t]*\n\s*/, "");
  if (!left || !right) return right || before + after;
  const between = before.slice(left.length) + after.slice(0, -right.length);
  return left + (between.includes("\n") ? "\n\n" : " ") + right;
}

/** Cuts off an ending that can still become a mark. */
export function withoutArrivingMark(text: string): string {
  const start = text.lastIndexOf("§");
  const begun = start < 0 ? "?" : nameIn(text.slice(start)).replace("/", "");
  return MARK_NAMES.some((name) => name.startsWith(begun)) ? withoutOpened(text.slice(0, start)).trimEnd() : text;
}

/** The words of a text without some pieces of it, and without the mark-up that the model put around them. */
export function withoutPieces(text: string, pieces: readonly { start: number; end: number }[]): string {
  let shown = "";
  let from = 0;
  /** Opened for a piece, and not closed yet. */
  let fences = 0;
  for (const { start, end } of [...pieces, { start: text.length, end: text.length }]) {
    if (start < from) continue;
    let words = text.slice(from, start);
    for (; fences > 0 && words.includes(FENCE); fences--) words = words.replace(FENCE, "");
    const ending = shown.slice(shown.trimEnd().length);
    const closed = ending === shown || ending.includes("\n") ? CLOSED_ALONE : CLOSED;
    const all = from > 0 ? joined(shown, words.replace(closed, "")) : words;
    shown = withoutOpened(all);
    fences += [all.slice(shown.length), text.slice(start, end)].filter(isInFence).length;
    from = end;
  }
  return withoutArrivingMark(shown);
}
