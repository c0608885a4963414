import { expect, test } from "vitest";
import { resolveCardSourceUrl } from "./citations";
import { answerLines, citedSegments } from "./citedAnswer";

const citations = [
  null,
  { url: "https://news.example/a" },
  { n: 7, url: "https://news.example/b" },
  { url: "http://news.example/c" },
];

test("an answer is cut at its markers, whatever its supports say", () => {
  expect(citedSegments("Rents rose[1] and fell.[7][3]", [{ end: 5, citations: [1] }], citations)).toEqual([
    { text: "Rents rose" },
    { cite: 1, href: "https://news.example/a" },
    { text: " and fell." },
    { cite: 7, href: "https://news.example/b" },
    { cite: 3, href: null },
  ]);
});

test("without markers the citations stand where the supports end", () => {
  const supports = [
    { end: 18, citations: [7, 7] },
    { end: 10, citations: [1] },
    { end: 10, citations: ["2", 7, 1] },
    { end: 19, citations: [1] },
    { end: -1, citations: [1] },
    { end: 4.5, citations: [1] },
    { end: 4, citations: [] },
  ];
  const cites = citedSegments("Rents rose[a] twice", supports, citations).map((part) =>
    "text" in part ? part.text : part.cite,
  );
  expect(cites).toEqual(["Rents rose", 1, 7, "[a] twic", 7, "e", 1]);
});

test("an answer's lines lose the marks that say what they are", () => {
  const text = "## Rents[1]\n\n  ---  \n* **One** and **two\n- [7] tail\n#tag **b** -\n***";
  const lines = answerLines(citedSegments(text, [], citations)).map(({ kind, parts }) => [
    kind,
    parts.map((part) => ("text" in part ? (part.bold ? `<${part.text}>` : part.text) : part.cite)),
  ]);
  expect(lines).toEqual([
    ["heading", ["Rents", 1]],
    ["blank", []],
    ["rule", []],
    ["bullet", ["<One>", " and ", "<two>"]],
    ["bullet", [7, " tail"]],
    ["text", ["#tag ", "<b>", " -"]],
    ["rule", []],
  ]);
});

test.each([
  [
    { source_url: "http://a.example/", url: "https://b.example/", origin_url: "https://c.example/" },
    "https://b.example/",
  ],
  [{ url: "https://10.0.0.1/", citation_n: 7 }, "https://gallery.example/"],
])("%j came from %s", (card, source) => {
  const gallery = [{ source_url: "javascript:alert(1)" }, { origin_url: "", source_url: "https://gallery.example/" }];
  expect(resolveCardSourceUrl(card, gallery, citations)).toBe(source);
});

test.each([
  [{ citation_n: 7, index: 1 }, "https://news.example/b"],
  [{ citation_n: "7", index: 1 }, "https://news.example/a"],
  [{ citation_n: 3 }, null],
  [{}, null],
])("%j without an address of its own came from its citation's, %s", (card, source) => {
  expect(resolveCardSourceUrl(card, [], citations)).toBe(source);
});
