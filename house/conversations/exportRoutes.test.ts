/*
 * Exports conversations through the real route and reads the files back, to see that the words,
 * tables, links and reading direction survive. The PDF is checked by the text and positions that a
 * PDF reader finds, the DOCX by the XML inside its zip, and the XLSX by its rows. The tests share
 * one helper, exported(), which signs a member in and posts the messages.
 */
import { strFromU8, unzipSync } from "fflate";
import { getDocumentProxy } from "unpdf";
import { afterEach, beforeEach, expect, test } from "vitest";
import { readSheets } from "../files/readSheets";
import { readWords } from "../files/readWords";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(() => house.close());

const exported = async (format: string, said: object[]) => {
  const headers = { authorization: `Bearer ${await house.signIn("ZQ-LAYLA-FAMILY")}` };
  // The title has a slash between spaces; that whole run becomes one hyphen in the file name,
  // "homes-by-the-sea-2026".
  const payload = { format, title: "Homes by the sea / 2026", messages: said };
  return house.app.inject({ method: "POST", url: "/api/export/chat", headers, payload });
};

/**
 * Texts that a writer could easily spoil: one that looks like a formula and holds markup
 * characters, an arrow, an unbroken hyphen, Polish letters, and an answer of some 11,600
 * characters with a last sentence to look for.
 */
const messages = [
  { who: "You", text: '=SUM(1+1) & <b>"bold"</b>' },
  { who: "You", text: "- Where? → By the sea" },
  {
    who: "The House",
    text: `# Two homes\n- **Heron Tower**, café, off‑plan, Łódź\n\n${"A long answer about the sea. ".repeat(400)}The end.`,
  },
];

test.each(["pdf", "docx", "xlsx"])("a transcript as %s holds every word that was said", async (format) => {
  const reply = await exported(format, messages);
  expect(reply.headers["content-disposition"]).toBe(`attachment; filename="homes-by-the-sea-2026.${format}"`);
  // Lines break wherever the layout puts them, so runs of white space are made one space before
  // the search.
  const words = (await readWords(format, reply.rawPayload)).replace(/\s+/g, " ");
  // No font of the PDF has the page's arrow and its unbroken hyphen.
  const [arrow, hyphen] = format === "pdf" ? ["–", "-"] : ["→", "‑"];
  for (const part of [
    '=SUM(1+1) & <b>"bold"</b>',
    "Two homes",
    "Heron Tower",
    `café, off${hyphen}plan, Łódź`,
    "The end.",
    `Where? ${arrow} By the sea`,
  ]) {
    expect(words).toContain(part);
  }
  // Splitting at 400 sentences leaves 401 pieces, so none of them was lost or written twice.
  expect(words.split("A long answer about the sea.")).toHaveLength(401);
});

/**
 * The address has brackets of its own, which must not end the Markdown link early, and an
 * ampersand, which XML has to escape.
 */
const table = "| Home | Price |\n|---|---|\n| برج الهيرون | [AED 5](https://house.example/a?b=1&c=(2)) |";

test("a table and its links are such in the office file, too", async () => {
  const { rawPayload } = await exported("docx", [{ who: "The House", text: table }]);
  const parts = unzipSync(rawPayload);
  const words = strFromU8(parts["word/document.xml"] ?? new Uint8Array());
  // The file's XML is cut into rows and cells, and the tags are taken out, so that what remains is
  // the text of each cell.
  const rows = Array.from(words.matchAll(/<w:tr>.*?<\/w:tr>/g), ([row]) =>
    Array.from(row.matchAll(/<w:tc>.*?<\/w:tc>/g), ([cell]) => cell.replace(/<[^>]*>/g, "")),
  );
  expect(rows).toEqual([
    ["Home", "Price"],
    ["برج الهيرون", "AED 5"],
  ]);
  // A DOCX link holds just an id in the document; its address stands under that id in the rels
  // part, so both must agree.
  const [, link] = /<w:hyperlink r:id="(\w+)">/.exec(words) ?? [];
  const links = strFromU8(parts["word/_rels/document.xml.rels"] ?? new Uint8Array());
  expect(links).toMatch(new RegExp(`Id="${link}"[^>]* Target="https://house\\.example/a\\?b=1&amp;c=\\(2\\)"`));
});

test("a table's cells stand beside each other in the PDF, and its links can be followed", async () => {
  const { rawPayload } = await exported("pdf", [{ who: "The House", text: table }]);
  const pdf = await getDocumentProxy(new Uint8Array(rawPayload), { verbosity: 0 });
  const page = await pdf.getPage(1);
  const { items } = await page.getTextContent();
  const [home, price, tower] = ["Home", "Price", "برج الهيرون"].map((words) => {
    const item = items.find((each) => "str" in each && each.str === words);
    // The last two numbers of a text item's transform are its x and y. In a PDF y grows upwards,
    // so the second row has the smaller y.
    const [x = 0, y = 0] = item && "transform" in item ? item.transform.slice(4) : [];
    return { x, y };
  });
  expect(price).toEqual({ x: expect.toSatisfy((x) => x > (home?.x ?? 0)), y: home?.y });
  expect(tower).toEqual({ x: home?.x, y: expect.toSatisfy((y) => y < (home?.y ?? 0)) });
  expect(await page.getAnnotations()).toMatchObject([{ url: "https://house.example/a?b=1&c=(2)" }]);
  await pdf.loadingTask.destroy();
});

test("letters from different fonts stand beside each other in the PDF", async () => {
  const { rawPayload } = await exported("pdf", [{ who: "You", text: "AVATAŁ" }]);
  const pdf = await getDocumentProxy(new Uint8Array(rawPayload), { verbosity: 0 });
  const { items } = await (await pdf.getPage(1)).getTextContent();
  const [western, polish] = ["AVATA", "Ł"].map((letters) => {
    const item = items.find((each) => "str" in each && each.str === letters);
    return item && "transform" in item ? { x: item.transform[4], width: item.width } : undefined;
  });
  // The Ł comes as an item of its own, and it must start where "AVATA" ends, within 0.05 of a
  // unit.
  expect(polish?.x).toBeCloseTo(western?.x + (western?.width ?? 0), 1);
  await pdf.loadingTask.destroy();
});

test("a table's prices stay in one piece beside long texts and addresses", async () => {
  const row = [
    "A home with a view of the open sea and of the marina",
    "12,850,000",
    "5.4%",
    `https://house.example/${"a".repeat(90)}`,
  ];
  const text = ["Home|Price|Yield|Address", "-|-|-|-", row.join("|")].map((cells) => `|${cells}|`).join("\n");
  const { rawPayload } = await exported("pdf", [{ who: "The House", text }]);
  // Only white space may stand between price and yield: had the long neighbours squeezed the
  // column, the price would be broken up.
  expect(await readWords("pdf", rawPayload)).toMatch(/12,850,000\s+5\.4%/);
});

test("an Arabic text keeps its order in the office file, with the English names and between the English texts in it", async () => {
  const text = [
    "السعر في Heron Tower هو AED 5.",
    "- Heron Tower: شقة\n- Palm Views",
    "See you at 5 p.m.",
    "| المنزل |\n|---|\n| AED 6 |",
  ].join("\n\n");
  const { rawPayload } = await exported("docx", [{ who: "You", text }]);
  const words = strFromU8(unzipSync(rawPayload)["word/document.xml"] ?? new Uint8Array());
  /** Each paragraph's pieces, those that are read from the right in brackets. */
  const paragraphs = Array.from(words.matchAll(/<w:p>.*?<\/w:p>/g), ([paragraph]) => {
    // A piece marked w:rtl gets brackets, and a paragraph marked w:bidi gets "←". Empty
    // right-to-left pieces leave "[]", which is removed.
    const pieces = Array.from(paragraph.matchAll(/<w:r>.*?<\/w:r>/g), ([piece]) => {
      const said = piece.replace(/<[^>]*>/g, "");
      return piece.includes("<w:rtl/>") ? `[${said}]` : said;
    });
    return `${paragraph.includes("<w:bidi/>") ? "←" : "→"} ${pieces.join("").replaceAll("[]", "")}`;
  });
  // The slice leaves out the paragraphs around the message. Direction belongs to a whole list or
  // table: "Palm Views" and "AED 6" run from the right because of the Arabic beside them, while
  // the English paragraph keeps its own.
  expect(paragraphs.slice(4, -2)).toEqual([
    "← [السعر في ]Heron Tower[ هو ]AED 5[.]",
    "← [•  ]Heron Tower[: شقة]",
    "← [•  ]Palm Views",
    "→ See you at 5 p.m.",
    "← [المنزل]",
    "← AED 6",
  ]);
});

test("what a cell can't hold goes on in the next row, no letter cut in two", async () => {
  // Each house takes two UTF-16 units, so the text is 40,001 long. The "a" and 16,383 houses fill
  // a cell's 32,767 exactly, and 7,234 go on in the next row, which has no name. The empty message
  // still gets a row.
  const text = `a${"🏡".repeat(20_000)}`;
  const { rawPayload } = await exported("xlsx", [
    { who: "You", text },
    { who: "The House", text: "" },
  ]);
  const rows = readSheets(rawPayload)[0]?.rows ?? [];
  expect(rows.map(([who, said]) => [who, said?.length])).toEqual([
    ["Who", 7],
    ["You", 32_767],
    ["", 7_234],
    ["The House", 0],
  ]);
  expect(`${rows[1]?.[1]}${rows[2]?.[1]}`).toBe(text);
});
