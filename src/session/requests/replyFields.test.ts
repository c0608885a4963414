/*
 * Checks that `asText` shortens piles of combining signs and leaves ordinary long texts alone.
 */
import { expect, test } from "vitest";
import { asText } from "./replyFields";

const MANY = 1500;

test.each([
  ["accents", "\u0301"],
  ["Thai vowels", "\u0e33"],
  ["Lao vowels", "\u0eb3"],
  ["accents with signs without width between them", "\u0301\u200b\u00ad"],
  ["shades of skin", "🏽"],
])("of thousands of %s thirty signs stay on a letter", (_, signs) => {
  const signsOn = [...asText(`a${signs.repeat(MANY)}b`)].slice(1, -1);
  // Where a row's group has three signs, thirty repeats make ninety, so the slice brings them down
  // to thirty.
  expect(signsOn).toEqual([...signs.repeat(30)].slice(0, 30));
});

test("other texts stay as they are, however long", () => {
  const words = `Crème brûlée, ${"क्षत्रिय กำลัง 👩🏽‍💻 ".repeat(200)}`;
  expect(asText(words)).toBe(words);
});
