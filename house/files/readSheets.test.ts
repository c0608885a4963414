/*
 * Checks the reader of workbooks from two sides: a workbook made by a library shows how styled
 * values read as text, and one zipped by hand from bare XML shows the row limit, gaps and the
 * order of sheets.
 */
import { strToU8, zipSync } from "fflate";
import { expect, test } from "vitest";
import writeExcelFile from "write-excel-file/node";
import { readSheets } from "./readSheets";

test("a workbook reads as it looks, with its gaps, dates and figures", async () => {
  // The date is expected in ISO order although its format is dd/mm/yyyy, and the short last row is
  // expected filled up to five cells.
  const plan = [
    [{ value: "Due" }, { value: "Paid" }, { value: "Share" }, null, { value: "Note & more" }],
    [
      { value: new Date("2028-06-30T00:00:00Z"), type: Date, format: "dd/mm/yyyy" },
      { value: 385000, type: Number, format: "#,##0" },
      { value: 0.125, type: Number, format: "0.0%" },
      null,
      { value: true, type: Boolean },
    ],
    [null, { value: 2028, type: Number }],
  ];
  const bytes = await writeExcelFile([
    { data: plan, sheet: "Payment plan" },
    { data: [[{ value: "x" }]], sheet: "Other" },
  ]).toBuffer();
  expect(readSheets(bytes)).toEqual([
    {
      name: "Payment plan",
      truncated: false,
      rows: [
        ["Due", "Paid", "Share", "", "Note & more"],
        ["2028-06-30", "385,000", "12.5%", "", "TRUE"],
        ["", "2028", "", "", ""],
      ],
    },
    { name: "Other", truncated: false, rows: [["x"]] },
  ]);
});

test("a long sheet ends early and says so; sheets stand in the workbook's order, whatever their files are called", () => {
  // AB is column 27, counted from 0. The second cell has no reference and so belongs in column 28,
  // right after it.
  const row = (at: number) =>
    `<row r="${at}"><c r="AB${at}" t="inlineStr"><is><t>${at}</t></is></c><c><v>1.1</v></c></row>`;
  const rows = Array.from({ length: 900 }, (_, index) => row(index + 1)).join("");
  // The sheet listed first has the later file name, and one target is relative while the other
  // starts at the root.
  const workbook = zipSync(
    Object.fromEntries(
      Object.entries({
        "xl/workbook.xml": `<workbook><sheets><sheet name="Long" r:id="b"/><sheet name="Empty" r:id="a"/></sheets></workbook>`,
        "xl/_rels/workbook.xml.rels": `<Relationships><Relationship Id="a" Target="worksheets/sheet1.xml"/><Relationship Id="b" Target="/xl/worksheets/sheet2.xml"/></Relationships>`,
        "xl/worksheets/sheet1.xml": "<worksheet><sheetData/></worksheet>",
        "xl/worksheets/sheet2.xml": `<worksheet><sheetData>${rows}</sheetData></worksheet>`,
      }).map(([name, text]) => [name, strToU8(text)]),
    ),
  );
  const [long, empty] = readSheets(workbook);
  expect(long).toMatchObject({ name: "Long", truncated: true });
  // Row 200 is the last one kept; its final three cells are columns 26 to 28, the first of them a
  // gap.
  expect([long?.rows.length, long?.rows[199]?.slice(-3)]).toEqual([200, ["", "200", "1.1"]]);
  expect(empty).toEqual({ name: "Empty", rows: [], truncated: false });
});
