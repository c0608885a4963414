import { expect, test } from "vitest";
import { formatAedPrice, formatHandoverLabel, formatUnitSpecs, joinUniqueSegments } from "./propertyText";

test.each([
  [1_000_000, "AED 1M"],
  [1_250_000, "AED 1.25M"],
  [1_125_000, "AED 1.13M"],
  [1_045_000, "AED 1.04M"],
  [1_999_999, "AED 2M"],
  [999_999, "AED 999,999"],
  ["1234567.5", "AED 1.23M"],
  [0, "POA"],
  ["abc", "POA"],
  ["", "POA"],
])("the price %j reads %j", (price, text) => {
  expect(formatAedPrice(price, { compact: true })).toBe(text);
});

test("a price in full is rounded, and a missing one says what its view wants", () => {
  expect(formatAedPrice(1_234_567.5)).toBe("AED 1,234,568");
  expect(formatAedPrice(-5, { fallback: "—" })).toBe("—");
});

test.each([
  ["2027-11-30", "Q4 2027"],
  ["2026-03-31T00:00:00Z", "Q1 2026"],
  ["2026-13-01", "2026-13-01"],
  [" Ready ", "Ready"],
  [null, ""],
])("the handover %j reads %j", (value, text) => {
  expect(formatHandoverLabel(value)).toBe(text);
});

test("a property is described without saying anything twice", () => {
  expect(joinUniqueSegments(["Unit Unit 1203", null, "unit 1203 · Marina"])).toBe("Unit 1203 · Marina");
  expect(formatUnitSpecs("apartment", 2, { sqft: 1250.4, floor: 12 })).toBe("apartment · 2 BR · 1,250 sqft · Floor 12");
  expect(formatUnitSpecs({ unit_type: "2BR Apartment", beds: 2, floor: "Level 3" })).toBe("2BR Apartment · Level 3");
  expect(formatUnitSpecs("12BR Palace", 2)).toBe("12BR Palace · 2 BR");
  expect([formatUnitSpecs("Studio", 0), formatUnitSpecs("", 0), formatUnitSpecs({}, { uppercase: true })]).toEqual([
    "Studio",
    "Studio",
    "",
  ]);
});
