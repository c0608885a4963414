import type { ReplyRecord } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import { type HoldingTerms, readHolding, rentOf } from "./holdingTerms";

/** Where a comma begins the decimals of a figure, spreadsheets part the cells with semicolons. */
const separatorOf = (text: string) => (/^.*;/.test(text) ? ";" : ",");

/** The rows of a CSV file with their cells; cells in quotation marks may hold separators, line ends and doubled marks. */
function csvRows(text: string, separator: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  const cell = new RegExp(
    `(?:"([^"]*(?:""[^"]*)*)"[ \\t]*|([^"${separator}\\r\\n]*))(${separator}|\\r?\\n|\\r|$)`,
    "y",
  );
  while (cell.lastIndex < text.length) {
    const found = cell.exec(text);
    if (!found)
      throw new Refusal(422, `A quotation mark in row ${rows.length + 1} is not closed. Nothing was imported.`);
    const [, quoted, bare = "", end] = found;
    row.push((quoted?.replaceAll('""', '"') ?? bare).trim());
    if (end === separator) continue;
    rows.push(row);
    row = [];
  }
  return row.length > 0 ? [...rows, row] : rows;
}

const needed = ["title", "project_name", "area", "category"];

const isFigure = (column: string) => /_(aed|sqft)$|^bedrooms$/.test(column);

/**
 * A figure as spreadsheets group it: "1,250,000.50", "1 250 000" or "1.250.000,50". Beside commas, "1.250" may be a size
 * with three decimals, but no price has those.
 */
function plainFigure(column: string, written: string, separator: string): string {
  const value = written.replace(/\s(?=\d{3}(?!\d))/g, "");
  if (/^\d{1,3}(,\d{3})+(\.\d+)?$/.test(value)) return value.replaceAll(",", "");
  const hasSemicolons = separator === ";";
  const isGrouped = (hasSemicolons || column.endsWith("_aed")) && /^[1-9]\d{0,2}(\.\d{3})+(,\d+)?$/.test(value);
  const hasDecimalComma = hasSemicolons && /^\d+,\d+$/.test(value);
  return isGrouped || hasDecimalComma ? value.replaceAll(".", "").replace(",", ".") : value;
}

function readRow(row: ReplyRecord): { terms: HoldingTerms; rent: number } {
  const rent = rentOf({ lease_info: row });
  const debt = row.debt_outstanding_aed;
  const terms = readHolding({
    ...row,
    category: String(row.category)
      .toLowerCase()
      .replace(/[\s-]+/g, "_"),
    occupancy_status: rent > 0 ? "tenanted" : "vacant",
    financing: { mortgaged: Number(debt) > 0, debt_outstanding_aed: debt },
  });
  return { terms, rent };
}

/** The properties of a CSV file. One row that can't be read refuses them all, and says which. */
export function readPropertySheet(bytes: Uint8Array): { terms: HoldingTerms; rent: number }[] {
  const text = new TextDecoder().decode(bytes);
  const separator = separatorOf(text);
  const [header = [], ...rows] = csvRows(text, separator);
  const columns = header.map((name) => name.toLowerCase());
  const missing = needed.filter((name) => !columns.includes(name));
  if (missing.length > 0) {
    throw new Refusal(422, `The file’s first line doesn’t name the column ${missing[0]}. Begin with the template.`);
  }
  const properties = rows.flatMap((cells, at) => {
    if (cells.every((cell) => !cell)) return [];
    try {
      if (cells.length > columns.length) throw new Refusal(422, "It has more cells than there are columns.");
      const read = (name: string, cell = "") => (isFigure(name) ? plainFigure(name, cell, separator) : cell);
      return readRow(Object.fromEntries(columns.map((name, column) => [name, read(name, cells[column])])));
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      const name = cells[columns.indexOf("title")];
      // As a spreadsheet counts them: the first row holds the columns' names.
      throw new Refusal(422, `Row ${at + 2}${name ? ` (${name})` : ""}: ${failure.detail} Nothing was imported.`);
    }
  });
  if (properties.length === 0)
    throw new Refusal(422, "The file names no property. Fill in the template, a row for each.");
  return properties;
}
