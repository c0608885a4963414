import { expect, test } from "vitest";
import { closeInline, parseInline } from "./inlineTokens";

const marks = { text: "", mono: "`", bold_italic: "***", bold: "**", italic: "/" };

/** The tokens as one text, each in bars, with its marker before it. */
const shown = (text: string) =>
  parseInline(text)
    .map((token) => `${marks[token.kind]}${token.text}`)
    .join("|");

test.each([
  ["", ""],
  ["see `x` and **y**", "see |`x| and |**y"],
  ["`**a**` ***b*** *c* _d_", "`**a**| |***b| |/c| |/d"],
  ["`two\nlines`", "`two\nlines`"],
  ["an empty `` pair", "an empty `` pair"],
  ["2 * 3 * 4, a * b", "2 * 3 * 4, a * b"],
  ["**bold *inner* text**", "**bold *inner* text"],
  ["a**b**c d*e*f", "a|**b|c d|/e|f"],
  ["**two\nlines** *two\nlines* _two\nlines_", "**two\nlines** *two\nlines* _two\nlines_"],
  ["*** *** and ****", "*** |* and ****"],
  ["*a * b*", "/a * b"],
  ["*a **b** c*", "/a **b** c"],
  ["file_name_here, a/_b_, v._c_", "file_name_here, a/_b_, v._c_"],
  ["(_word_) _snake_case_ _a _", "(|/word|) |/snake_case| _a _"],
  ["_see https://site.example/a_b now_", "_see https://site.example/a_b now_"],
  ["_see http://site.example now_ _x_", "_see http://site.example now_ |/x"],
  ["https://site.example/*a*/_b_ *c*", "https://site.example/*a*/_b_ |/c"],
  ["<https://site.example/*a*> *c*", "<https://site.example/*a*> |/c"],
  ["[the *new* deed](https://site.example/a**b) *c*", "[the *new* deed](https://site.example/a**b) |/c"],
])("the marked pieces of %j", (text, expected) => {
  expect(shown(text)).toBe(expected);
});

// The time limit of a test is far above what this takes, and far below what reading the rest at every marker would.
test.each(["*a ", "_a ", "**a\n", "[", "_a http://"])(
  "a reply full of %j is read at once",
  { timeout: 5_000 },
  (piece) => {
    expect(parseInline(piece.repeat(100_000))).toBeDefined();
    expect(closeInline(piece.repeat(100_000))).toBeDefined();
  },
);
