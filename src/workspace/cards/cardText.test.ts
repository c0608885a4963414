/*
 * Pins down how raw card values become text for the member: marker blocks are cut first, then
 * values are formatted by name and type, and last the fields worth showing are picked.
 */
import { expect, test } from "vitest";
import { formatCardFieldValue, isLongCardField, shownCardFields, stripCardMarkers } from "./cardText";

// An unclosed §CMD§ swallows the rest of the text. Cutting the block after "Villa" leaves three
// spaces, which shrink to one; line breaks survive.
test.each([
  [undefined, ""],
  [0, "0"],
  ["Villa §ASK§{}§/ASK§  in JVC", "Villa in JVC"],
  ["§ASK§{}§/ASK§", ""],
  ["Review this §CMD§open it", "Review this"],
  ["One\n two§/ANSWER§", "One\n two"],
])("%j is shown as %j", (value, text) => {
  expect(stripCardMarkers(value)).toBe(text);
});

// The name decides as much as the value: "permit_no" stays ungrouped, and 2026 is below the 10,000
// where grouping starts. A time ending in Z moves four hours on, one without a zone stays.
test.each<[string, unknown, string]>([
  ["budget_max_aed", 5_200_000, "AED 5,200,000"],
  ["price", "2790000", "AED 2,790,000"],
  ["size_sqft", 12_500, "12,500"],
  ["year", 2026, "2026"],
  ["permit_no", 7123456, "7123456"],
  ["ts", "2026-12-23T21:03Z", "24 Dec 2026, 01:03"],
  ["reminder_at", "2026-12-23T21:03", "23 Dec 2026, 21:03"],
  ["closing", "2026-09-05", "05 Sep 2026"],
  ["unit", "2026-13-45", "2026-13-45"],
  ["beds", 5, "5"],
  ["areas", ["JVC", "", null, "Marina"], "JVC, Marina"],
  ["areas", ["§ASK§"], ""],
  [
    "units",
    [
      { unit_no: 1204, beds: 2 },
      { unit_no: 1301, price: 900_000 },
      { type: "Villa", ask_price: "on request" },
    ],
    "1204 (2BR), 1301 (AED 900,000), Villa (on request)",
  ],
  ["units", [{ floor: 3 }, { floor: 4 }], "2 item(s)"],
  ["seller", { full_name: "A. Osei", phone: "" }, "full name: A. Osei"],
  ["seller", { phone: "" }, "1 item(s)"],
])("%s %j reads %j", (name, value, text) => {
  expect(formatCardFieldValue(name, value)).toBe(text);
});

test("a card shows what it is about, at most twenty fields of it", () => {
  // Zero counts as given, so `beds` stays.
  const about = { location: "JVC", beds: 0, areas: [], note: "", thread_id: "C-1", _seen: true };
  expect(shownCardFields(about)).toEqual([
    ["location", "JVC"],
    ["beds", "0"],
  ]);
  expect(shownCardFields(Object.fromEntries(Array.from({ length: 30 }, (_, at) => [`f${at}`, at])))).toHaveLength(20);
  // "Brief" is long by name, whatever its case; 49 characters just pass the limit of 48.
  expect([
    isLongCardField("Brief", "A"),
    isLongCardField("beds", "2"),
    isLongCardField("view", "x".repeat(49)),
  ]).toEqual([true, false, true]);
});
