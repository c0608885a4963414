import { expect, test } from "vitest";
import { commandKey } from "./commandKey";

const press = (key: string, code: string, held: object = { ctrlKey: true }) =>
  commandKey({ key, code, ctrlKey: false, metaKey: false, altKey: false, ...held });

test.each([
  ["English", "K", "KeyK", "k"],
  ["Arabic", "ن", "KeyK", "k"],
  ["Russian", "Л", "KeyK", "k"],
  ["Persian", "۰", "Digit0", "0"],
  ["Dvorak, where K stands elsewhere", "k", "KeyV", "k"],
  ["Dvorak, where another letter stands in its place", "t", "KeyK", "t"],
  ["French", "à", "Digit0", "à"],
  ["German", "+", "BracketRight", "+"],
])("%s", (_keyboard, key, code, meant) => {
  expect(press(key, code)).toBe(meant);
  expect(press(key, code, { metaKey: true })).toBe(meant);
  expect(press(key, code, { ctrlKey: true, altKey: true })).toBeUndefined();
  expect(press(key, code, {})).toBeUndefined();
});
