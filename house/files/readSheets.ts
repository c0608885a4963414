/*
 * Turns the bytes of a zipped workbook into sheets of plain text cells. Shared strings, cell
 * formats and the targets of relationships are read first, since cells and sheets refer to them by
 * index or id. Each sheet listed in the workbook is then followed to its part, whose cells are
 * placed by their references and shown by type and format. The XML is matched with regular
 * expressions, not parsed, and a part that is absent reads as empty.
 */
import { strFromU8, unzipSync } from "fflate";
import { unescapeMarkup } from "./readWords";

const MOST_ROWS = 200;
const MOST_COLUMNS = 40;
const LARGEST_PART = 60 * 1024 * 1024;
const DAY = 24 * 60 * 60_000;

export interface Sheet {
  name: string;
  rows: string[][];
  /**
   * Set when a row past the 200th or a cell past the 40th column was left out.
   */
  truncated: boolean;
}

/**
 * The leading space keeps "Id" from matching the end of a longer name such as "numFmtId". A
 * missing attribute gives "".
 */
const attribute = (tag: string, name: string) =>
  unescapeMarkup(new RegExp(`\\s${name}="([^"]*)"`).exec(tag)?.[1] ?? "");

/** The text of a cell or a shared string, without the readings that stand beside Eastern scripts. */
const textOf = (xml: string) =>
  Array.from(xml.replace(/<rPh\b[\s\S]*?<\/rPh>/g, "").matchAll(/<t\b[^>]*>([^<]*)<\/t>/g), ([, text = ""]) =>
    unescapeMarkup(text),
  ).join("");

/** One by one, for a sheet may have more rows than anybody reads. */
function* elements(xml: string, name: string): Generator<string> {
  // The self-closing form is tried first; otherwise an empty element would swallow everything up
  // to the next closing tag of its name.
  for (const [element] of xml.matchAll(new RegExp(`<${name}\\b(?:[^>]*/>|[^>]*>[\\s\\S]*?</${name}>)`, "g")))
    yield element;
}

/** The formats that a workbook names by number alone, as far as they change how a number reads. */
const standingFormats: Record<string, string> = {
  ...Object.fromEntries([3, 37, 38].map((id) => [id, "#,##0"])),
  ...Object.fromEntries([4, 39, 40].map((id) => [id, "#,##0.00"])),
  9: "0%",
  10: "0.00%",
  ...Object.fromEntries([14, 15, 16, 17].map((id) => [id, "yyyy-mm-dd"])),
  22: "yyyy-mm-dd hh:mm",
};

/** The format of each cell style, in the order in which cells name them. */
function formatsIn(styles: string): string[] {
  const own = new Map(
    Array.from(elements(styles, "numFmt"), (tag) => [attribute(tag, "numFmtId"), attribute(tag, "formatCode")]),
  );
  const cellStyles = /<cellXfs\b[\s\S]*?<\/cellXfs>/.exec(styles)?.[0] ?? "";
  return Array.from(cellStyles.matchAll(/<xf\b[^>]*>/g), ([tag]) => {
    const id = attribute(tag, "numFmtId");
    // A workbook's own format goes before a standing one; "" leaves the number plain.
    return own.get(id) ?? standingFormats[id] ?? "";
  });
}

function shownNumber(value: number, format: string): string {
  // Quoted words, bracketed parts and escaped characters go first, or the "d" of "[Red]" would
  // make a number a date.
  const code = format.replace(/"[^"]*"|\[[^\]]*\]|\\./g, "");
  if (/[ymdhs]/i.test(code)) {
    // Workbooks count days from the end of 1899.
    const time = new Date(Math.round(value * DAY) + Date.UTC(1899, 11, 30)).toISOString().replace("T", " ");
    // The text is "1899-12-31 12:00:00.000Z" for 1.5: the date ends at 10, the time starts at 11
    // and its minutes end at 16.
    return time.slice(/[yd]/i.test(code) ? 0 : 11, /h/i.test(code) ? 16 : 10);
  }
  const digits = /\.(0+)/.exec(code)?.[1]?.length ?? 0;
  const fixed = { minimumFractionDigits: digits, maximumFractionDigits: digits };
  if (code.includes("%")) return value.toLocaleString("en-US", { ...fixed, style: "percent" });
  if (code.includes(",")) return value.toLocaleString("en-US", fixed);
  // Fifteen digits drop the tail of binary fractions, so 0.30000000000000004 reads "0.3".
  return String(Number(value.toPrecision(15)));
}

/** "A1" stands in column 0, "AA1" in column 26. */
const columnOf = (cell: string) =>
  Array.from(/^[A-Z]+/.exec(cell)?.[0] ?? "A").reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0) - 1;

/** The sheets of a workbook, their cells as the workbook shows them. */
export function readSheets(bytes: Uint8Array): Sheet[] {
  const parts = unzipSync(bytes, {
    filter: ({ name, originalSize }) => name.startsWith("xl/") && originalSize < LARGEST_PART,
  });
  const part = (path: string) => strFromU8(parts[`xl/${path}`] ?? new Uint8Array());
  const strings = Array.from(elements(part("sharedStrings.xml"), "si"), textOf);
  const formats = formatsIn(part("styles.xml"));
  const targets = new Map(
    Array.from(elements(part("_rels/workbook.xml.rels"), "Relationship"), (tag) => [
      attribute(tag, "Id"),
      attribute(tag, "Target"),
    ]),
  );

  const shownCell = (cell: string) => {
    const [tag = ""] = /^<c\b[^>]*>/.exec(cell) ?? [];
    const value = unescapeMarkup(/<v\b[^>]*>([^<]*)<\/v>/.exec(cell)?.[1] ?? "");
    const type = attribute(tag, "t");
    if (type === "s") return strings[Number(value)] ?? "";
    if (type === "inlineStr") return textOf(cell);
    if (type === "b") return value === "1" ? "TRUE" : "FALSE";
    // An empty value must leave here, as Number("") would show it as 0.
    if (type === "str" || type === "e" || !value) return value;
    return shownNumber(Number(value), formats[Number(attribute(tag, "s"))] ?? "");
  };

  return Array.from(elements(part("workbook.xml"), "sheet"), (sheet) => {
    // Targets may be relative to xl/ or start at the root; both become a path that part() can
    // complete.
    const path = (targets.get(attribute(sheet, "r:id")) ?? "").replace(/^\/xl\//, "");
    const rows: string[][] = [];
    let truncated = false;
    for (const row of elements(part(path), "row")) {
      // A row without a number follows the last one read.
      const at = Number(attribute(row, "r") || rows.length + 1) - 1;
      if (at >= MOST_ROWS) {
        truncated = true;
        // Leaving the loop also ends the search for further rows, as they are matched one by one.
        break;
      }
      // Fills skipped rows, so that rows[at] exists below.
      while (rows.length <= at) rows.push([]);
      for (const cell of elements(row, "c")) {
        const cells = rows[at] ?? [];
        const name = attribute(cell, "r");
        const column = name ? columnOf(name) : cells.length;
        if (column < MOST_COLUMNS) cells[column] = shownCell(cell);
        else truncated = true;
      }
    }
    // Rows are padded to the widest one, which also turns the holes left by skipped cells into "".
    const width = Math.max(0, ...rows.map((row) => row.length));
    return {
      name: attribute(sheet, "name"),
      rows: rows.map((row) => Array.from({ length: width }, (_, column) => row[column] ?? "")),
      truncated,
    };
  });
}
