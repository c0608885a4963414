/*
 * Pins the text for each kind of value, with the default dash as fallback.
 */
import { expect, test } from "vitest";
import { displayListingValue } from "./displayListingValue";

// A label that is itself an object turns the whole record into JSON.
test.each([
  [undefined, "—"],
  [0, "0"],
  [true, "Yes"],
  [[null, "a", 2], "a, 2"],
  [[null], "—"],
  [{ name: "Vacant", note: "x" }, "Vacant"],
  [{ label: "", title: "x" }, "x"],
  [{ label: { en: "x" }, name: "y" }, '{"label":{"en":"x"},"name":"y"}'],
  [{}, "{}"],
])("%j reads as %s", (value, text) => {
  expect(displayListingValue(value)).toBe(text);
});
