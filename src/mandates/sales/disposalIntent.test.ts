/*
 * The tests run tables of free texts through the two readers of a sale and compare the fields that
 * come back, with near misses beside the texts that should match. parseDisposalIntent lowers the
 * case and puts names where a listing needs them; disposalFacts keeps the member's spelling and
 * leaves "" for what isn't named. Both go through the same patterns, so a change made for one
 * reader can break the other's rows. deedNumber then brings a deed's spellings down to one form
 * for comparison. No test depends on another.
 */
import { expect, test } from "vitest";
import { deedNumber, disposalFacts, parseDisposalIntent } from "./disposalIntent";

test("an asset to sell is read from free text", () => {
  // A row lists only the fields that it is about, and null stands for a text that tells of no
  // sale. "Marina Gate, 100 sqm" is read without a selling word because a place and a size
  // describe an asset; with "a lovely view" in place of the size it is null.
  const cases: [text: string, read: object | null][] = [
    ["  ", null],
    ["looking for a villa to sell", null],
    ["My flat in JLT is for rent, 900,000", null],
    ["What’s available in Marina, 2 bed?", null],
    ["selling soon", null],
    ["sell", { asset_class: "residential", community: "Dubai", building: "Property", expectation_aed: "" }],
    [
      "sell my 3 bed villa in Dubai Hills, asking: 4,200,000",
      {
        beds: "3",
        community: "Dubai Hills",
        building: "Dubai Hills",
        expectation_aed: "4200000",
        asset_class: "residential",
      },
    ],
    ["sell my 3-bedroom villa for 4,5m", { beds: "3", expectation_aed: "4500000" }],
    ["sell it for AED 4.2 million", { expectation_aed: "4200000" }],
    ["sell it, price: aed 950,000", { expectation_aed: "950000" }],
    ["sell my flat for 950k", { expectation_aed: "950000" }],
    ["sell my flat, asking 1.250.000", { expectation_aed: "1250000" }],
    ["sell my flat for 85 lakhs, plot 6721045", { expectation_aed: "8500000" }],
    ["sell my plot for 5.9 million", { expectation_aed: "5900000" }],
    ["sell it, lowered from 1.2 million to 1.1 million", { expectation_aed: "1100000" }],
    ["sell plot 6721045, title deed 1234567", { expectation_aed: "" }],
    ["sell my villa in Meydan for $1.2 million", { expectation_aed: "" }],
    ["sell it for 1.2m euros", { expectation_aed: "" }],
    ["sell it, asking: 1,200,000 USD", { expectation_aed: "" }],
    ["sell my apartment 12B in Marina Gate", { unit_no: "12b", expectation_aed: "" }],
    ["sell my flat for 2 bn", { expectation_aed: "2000000000" }],
    ["sell my villa, rented at 120,000 a year", { expectation_aed: "" }],
    ["sell my flat rented at 90k for 1.3m", { expectation_aed: "1300000" }],
    ["sell my villa, rented for AED 250k per year, asking 4m", { expectation_aed: "4000000" }],
    ["studio in jlt for sale", { beds: "0", community: "Jlt", building: "Jlt" }],
    [
      "office unit 1204 in business bay for sale, vacant",
      { asset_class: "commercial", unit_no: "1204", community: "Business Bay", tenancy: "vacant" },
    ],
    ["sell, community: Al Barsha South", { community: "al barsha south", building: "Al Barsha" }],
    [
      "sell my plot, tower: None\narea: 1,200 sqft",
      { asset_class: "land", building: "none", size_sqft: "1200", community: "Dubai" },
    ],
    ["sell 450 m² with 2.5 baths and 1 balcony, tenanted", { expectation_aed: "", baths: "2.5", tenancy: "tenanted" }],
    ["3bed2bath in Meydan", { beds: "3", baths: "2", community: "Meydan" }],
    ["Marina Gate, 100 sqm", { size_sqft: "1076", community: "Marina Gate" }],
    ["Marina Gate, a lovely view", null],
    ["title deed no. 12345/2024", { title_deed_ref: "12345/2024", community: "Dubai" }],
    ["It is 12345/2024", { title_deed_ref: "12345/2024" }],
    // Words behind "apartment" and "deed" are no numbers, and neither is a size or a price a unit.
    ["sell my apartment in Marina, title deed attached", { unit_no: "", title_deed_ref: "" }],
    ["sell my apartment 2 br, apt no 7b", { unit_no: "7b", beds: "2" }],
    ["sell my apartment 2,500,000 aed", { unit_no: "" }],
    ["sell unit 1204 marina", { unit_no: "1204" }],
    ["sell my flat 1204 in burj vista", { unit_no: "1204" }],
    ["please list apt. no. 1204 in burj vista for sale", { unit_no: "1204" }],
    ["please sell. unit: 1204, size: 900 sqft", { unit_no: "1204" }],
    ["please sell number 1204 for 2.4m", { unit_no: "1204" }],
    ["sell my flat 2bhk in jvc", { unit_no: "", beds: "2" }],
    ["sell my villa 5 years after we bought it", { unit_no: "" }],
    ["sell my flat 14th floor", { unit_no: "" }],
    ["sell my 2015 villa in meydan", { unit_no: "" }],
    ["sell my flat 50% now, the rest later", { unit_no: "" }],
    ["sell my flat 1200 sf in jvc", { unit_no: "" }],
    ["i own flat 807 and flat 1204. sell flat 1204", { unit_no: "1204" }],
    ["i own flat 807 and flat 1204. sell one of them", { unit_no: "" }],
  ];
  for (const [text, read] of cases) {
    const intent = parseDisposalIntent(text);
    // Fields that a row leaves out are filled from the result itself, so they aren't checked. A
    // result of null still fails a row that expects an object, as spreading null adds nothing and
    // the row's own fields remain.
    expect(intent, text).toEqual(read && { ...intent, ...read });
  }
});

test("facts hold only what the text names, as the member writes it", () => {
  // The class is what the text names first, so the office doesn't count; parseDisposalIntent would
  // say "commercial" here, as it looks for such a word anywhere.
  expect(disposalFacts("Sell my villa with an office in Dubai Hills, deed TD-123/A")).toMatchObject({
    asset_class: "villa",
    community: "Dubai Hills",
    building: "",
    title_deed_ref: "TD-123/A",
  });
  // The area is found as "Jlt" and then put in capitals, which parseDisposalIntent doesn't do.
  expect(disposalFacts("sell it, it's in jlt")).toMatchObject({ asset_class: "", community: "JLT" });
  expect(disposalFacts("Sell my flat")).toMatchObject({ asset_class: "residential", community: "" });
  // "palm" is tried before "marina", so the refused place has to be gone before areas are looked
  // up.
  expect(disposalFacts("Sell my flat in the Marina, not the villa on the Palm")).toMatchObject({ community: "Marina" });
  // The clause that sells decides the area. Over the whole text "business bay" would be found
  // first, as it stands before "jvc" in the list.
  expect(
    disposalFacts("I own Opera Court 2406, one in Business Bay and one in JVC. Sell the one in JVC"),
  ).toMatchObject({
    ...{ community: "JVC", building: "" },
  });
  // Refusing "rented" must not take the villa and its place along.
  expect(disposalFacts("My villa in JVC isn't rented, sell it")).toMatchObject({
    community: "JVC",
    asset_class: "villa",
  });
  // DISPOSAL_AREA_NAMES has no Mudon, so this name has to come from the imported place patterns,
  // whatever the colon and the capitals.
  for (const text of ["Sell: It's in Mudon", "Sell: it's in Mudon", "Sell: Villa in Mudon", "Sell my villa in Mudon"]) {
    expect(disposalFacts(text), text).toMatchObject({ community: "Mudon" });
  }
  // A month or somebody's name behind "in" looks just like a place.
  for (const text of ["Sell: It's in March", "Sell: It's in Fatima's name"]) {
    expect(disposalFacts(text), text).toMatchObject({ community: "" });
  }
  expect(disposalFacts("Sell my apartment in Marina Gate, Dubai for 2 million")).toMatchObject({
    community: "Marina Gate",
    expectation_aed: "2000000",
  });
  // Known communities and emirates are taken out of a clause before it is judged to name only a
  // home and its price.
  expect(disposalFacts("Sell my villa in Maple, Dubai Hills for 9m")).toMatchObject({ expectation_aed: "9000000" });
  const tower = { building: "Heron Tower", unit_no: "1204", expectation_aed: "2400000" };
  // No digit follows "apartment" directly, so the unit pattern finds no door, and ADDRESS reads
  // building and number together.
  expect(disposalFacts("I want to sell my apartment Heron Tower 1204 for 2.4 million")).toMatchObject(tower);
  expect(disposalFacts("Sell my apartment in Business Bay, Heron Tower 1204, but only after May")).toMatchObject({
    ...{ community: "Business Bay", building: "Heron Tower", unit_no: "1204" },
  });
  // Each text fails ADDRESS in its own way: 2027 is ruled out as a year, "bought" has no capital
  // behind its comma, and "1200 SQFT", "900K" and "900 000" are removed as measures beforehand.
  for (const other of [
    "in March 2027",
    "in JVC, AED 1200",
    "in JVC, bought in March 2015",
    "Heron Tower 1200 SQFT",
    "AED 1.2m",
    "in JVC 900K",
    "in JVC 900 000",
  ]) {
    expect(disposalFacts(`Sell my flat ${other}`), other).toMatchObject({ building: "", unit_no: "" });
  }
  // A buying word ends the reading before any field is filled, even beside "sell".
  expect(disposalFacts("Sell my flat and buy a villa up to 15 million")).toBeNull();
});

// Behind the member's own price anything may stand: "within 90 days via off-market placement" is
// cut off before the clause is judged. 21,500 is over the minimum of 10,000, so it is "per square"
// behind it that rules it out.
test.each([
  ["asking AED 6.8M within 90 days via off-market placement", "6800000"],
  ["I'm asking 2.4 million including the furniture", "2400000"],
  ["We’re asking just over 2m, vacant on transfer", "2000000"],
  ["My asking price is 9m and I want discretion", "9000000"],
  ["I bought it for 3m, asking 5m as soon as possible", "5000000"],
  ["Asking price: 3,200,000 with the tenant in place", "3200000"],
  ["The asking price is 9m and it's vacant", "9000000"],
  // What others ask, what is asked of others, and what is no price.
  ["My tenant is asking 90k to leave early", ""],
  ["My neighbour's asking price is 3m with a sea view", ""],
  ["A buyer asking 2m came last week", ""],
  ["Asking for a friend who has 2m to spend", ""],
  ["Asking rent is 120k with the current tenant", ""],
  ["The asking rent: 120k with the current tenant", ""],
  ["Asking 120k rent from the current tenant", ""],
  ["Asking AED 21,500 per square metre in this tower", ""],
  ["Asking 200k below the market for a quick sale", ""],
  ["Asking 10% above the valuation of 2m", ""],
  ["I'm asking if 2.4 million is realistic", ""],
  ["I'm asking what 2.4m would cost in fees", ""],
])("of a flat to sell, %j asks the price %j", (told, price) => {
  // A result of null gives undefined here, so even the rows with "" require that the sale was
  // recognised.
  expect(disposalFacts(`Sell my flat. ${told}`)?.expectation_aed).toBe(price);
});

// A pattern that starts anew at each of 50,000 digits and runs to the end takes some 1.25 billion
// steps. Only the time is checked, in milliseconds, and not what was read.
test("a text of nothing but digits is read in time that grows with its length", () => {
  const begun = performance.now();
  disposalFacts("7".repeat(50_000));
  expect(performance.now() - begun).toBeLessThan(2_000);
});

// Blanks are closed only before a year: "19 - 3380 / 2022" becomes "19-3380/2022", while
// "4456/2015 - 11 million" stays as it is. Without the word "deed" directly before it, a number
// needs three to six digits, a slash and a year of two or four digits, which leaves out 1204/1205
// and 12/03/2021.
test.each([
  ["The title deed number is 19-3380/2022", "19-3380/2022"],
  ["My deed is AD-50917/2018", "AD-50917/2018"],
  ["It's 19-3380/2022.", "19-3380/2022"],
  ["The number on the deed is 109 / 2023", "109/2023"],
  ["title deed number: 19 - 3380 / 2022", "19-3380/2022"],
  ["The title deed number is 1234567", "1234567"],
  ["sell my villa, deed 4456/2015 - 11 million", "4456/2015"],
  ["Call me on +971/50/1234567", ""],
  ["We can meet 2026/12/10", ""],
  ["My tenancy contract 2024/2025 ends in May", ""],
  ["It is 1204/1205, two flats joined", ""],
  ["Sell my flat, the deed was issued on 12/03/2021", ""],
])("“%s” names the deed “%s”", (text, deed) => {
  // Null counts as no deed here, since a text with neither a sale nor a deed gives no facts at
  // all.
  expect(disposalFacts(text)?.title_deed_ref ?? "").toBe(deed);
});

test("one deed may be written in many ways, and what only announces a number is none", () => {
  const ways = ["109/2023", " 109 / 2023", "No. 109/2023", "Title deed no. 109 /2023"];
  expect(ways.map(deedNumber)).toEqual(ways.map(() => "109/2023"));
  // The first has digits and is ruled out by its prefix, "Will follow" by having none.
  expect(["PENDING:DP-1001", "Will follow", "", null].map(deedNumber)).toEqual(["", "", "", ""]);
  // The prefix "19-" and the last letter belong to the number: dropping either would make two
  // deeds one.
  expect(new Set(["19-3380/2022", "3380/2022", "TD-123/A", "TD-123/B"].map(deedNumber)).size).toBe(4);
});
