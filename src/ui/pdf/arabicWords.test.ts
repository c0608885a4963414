/*
 * Checks how pieces of text, given with their places on a line, are joined into Arabic words in
 * reading order. `laid` makes such pieces, and the tests compare the strings, and once the joined
 * piece's place and width.
 */
import { expect, test } from "vitest";
import { joinArabicWords } from "./arabicWords";

/** Pieces of a line, each as wide as its letters; `step` 1: from left to right. */
const laid = (texts: string[], step = 1, y = 700) => {
  let x = 100;
  return texts.map((str) => {
    // Five units a letter from x = 100: two single letters stand at 100 and 105, and joined they
    // start at 100 and are 10 wide.
    const width = 5 * str.length;
    const piece = { str, width, dir: "ltr", height: 10, transform: [10, 0, 0, 10, x, y], fontName: "f", hasEOL: false };
    x += step * width;
    return piece;
  });
};

test.each([
  ["letters in the order of their places", ["1", " ", "ﻢ", "ﻗ", "ر"], ["رقم 1"]],
  ["figures and brackets", ["(", "8,1", "00", ")", " ", "ﻎ", "ﻠ", "ﺒ", "ﻣ"], ["مبلغ (8,100)"]],
  ["a vowel sign before its letter", [" ً", "ﺎ", "ﻣ"], ["ماً"]],
  ["Latin words keep their place", ["The Buyer ", "ﻊ", "ﺋ", "ﺎ", " pays"], ["The Buyer ", "ائع", " pays"]],
  ["a line without Arabic", ["AED", " ", "12"], ["AED", " ", "12"]],
])("%s", (_case, texts, read) => {
  expect(joinArabicWords(laid(texts)).map(({ str }) => str)).toEqual(read);
});

test("what is written in its reading order, or in another line, stays apart, and a line covers its letters", () => {
  // With a step of -1 the letters stand at 100, 95 and 90, so they already follow each other from
  // right to left.
  expect(joinArabicWords(laid(["ر", "ق", "م"], -1))).toHaveLength(3);
  expect(joinArabicWords([...laid(["م", "ق"]), ...laid(["ر"], 1, 680)])).toMatchObject([
    { str: "قم", dir: "rtl", width: 10, transform: [10, 0, 0, 10, 100, 700] },
    { str: "ر" },
  ]);
});
