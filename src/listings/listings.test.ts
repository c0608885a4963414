/*
 * Checks the listing helpers that need no rendering: paging, reading a record, the wording of
 * place, availability and amounts, seat paths, and how a refused request is told. Most cases are
 * inputs at the edge of a rule, so a failure here usually means that a rule was loosened. Only the
 * last test reaches for the network, through a stubbed `fetch`.
 */
import { afterEach, expect, test, vi } from "vitest";
import { isBuyerPathsClosedError } from "./buyerPaths";
import { availabilityText, isListingAvailable } from "./listingAvailability";
import { formatAedAmount, formatListingPsf, listingLocationLine } from "./listingFormats";
import { readListing } from "./listingRecord";
import { getListingJson, listingsBaseForRole, zqlPageWindow } from "./listingRoutes";
import { propertyMonogram } from "./media/propertyMonogram";

// Puts the real `fetch` back, so that a stub can't reach the next test.
afterEach(() => vi.unstubAllGlobals());

// For page 5 of 10 the pages kept are 1, 4, 5, 6 and 10, and each gap wider than one becomes "…".
// With one page, first and last coincide and the repeat is dropped; with none, nothing passes the
// range check. The huge count shows that the work depends on the neighbours, not on the number of
// pages.
test.each([
  [5, 10, [1, "…", 4, 5, 6, "…", 10]],
  [4, 4, [1, "…", 3, 4]],
  [1, 3, [1, 2, 3]],
  [1, 1, [1]],
  [1, 0, []],
  [2, 5e306, [1, 2, 3, "…", 5e306]],
])("the pager on page %i of %i", (current, count, pages) => {
  expect(zqlPageWindow(current, count)).toEqual(pages);
});

// Numbers in text are converted, an object as price or a string as media becomes undefined, and
// unknown members such as `owner_note` are kept. Without a ref there is no record at all.
test("a listing travels whole, and a member of the wrong kind reads as missing", () => {
  const listing = readListing({ ref: "ZQ-1", beds: "2", price: {}, media: "none", owner_note: "x", parking: 2 });
  expect(listing).toMatchObject({ ref: "ZQ-1", beds: 2, owner_note: "x", parking: 2 });
  expect([listing?.price, listing?.media]).toEqual([undefined, undefined]);
  expect(readListing({ ref: "ZQ-1", media: [{}, {}] })?.media_count).toBe(2);
  expect(readListing({ title: "Nameless" })).toBeNull();
  // Half of a surrogate pair makes `encodeURIComponent` throw, so such a ref could never become a
  // listing's path.
  expect(readListing({ ref: "No address can hold \ud83c" })).toBeNull();
});

// The building is left out when it equals the second argument but for case, and a unit number that
// already says "Unit" doesn't get the word again.
test("a home is placed in one line that says nothing twice", () => {
  const at = (given: object) => listingLocationLine(readListing({ ref: "1", ...given }), "Marina Gate");
  expect(at({ community: "Dubai Marina", building: "marina gate", unit_no: 1204 })).toBe("Dubai Marina · Unit 1204");
  expect(at({ unit_no: "101", title: "Marina Gate", unit_type: "Villa" })).toBe("Villa");
  expect(at({ unit_no: "Unit 4B" })).toBe("Unit 4B");
});

// Availability goes before status, which counts only when availability is missing. "Unreserved"
// guards against searching for "reserved" inside a longer word.
test.each([
  [{ availability: "under_offer" }, "under offer", false],
  [{ availability: null, status: "Sold" }, "Sold", false],
  [{ availability: "off_market", status: "published" }, "off market", false],
  [{ availability: "Unreserved" }, "Unreserved", true],
  [{ status: "published" }, "Available", true],
])("a home with %j reads %j, and can be bought: %j", (given, text, isFree) => {
  const home = readListing({ ref: "1", ...given });
  expect(home && [availabilityText(home), isListingAvailable(home)]).toEqual([text, isFree]);
});

// Zero is a real amount, while empty or unreadable text becomes a dash; a price per square foot
// needs an area above zero.
test("amounts, codes, seats and closed paths are told as the House has them", () => {
  expect([0, "", "x", 1234.6].map(formatAedAmount)).toEqual(["AED 0", "—", "—", "AED 1,235"]);
  expect([formatListingPsf(2_150_000, 1000), formatListingPsf(5, 0)]).toEqual(["AED 2,150/sqft", undefined]);
  // The order of the rules decides here: PEN is tried before APT, and VIL before TH.
  expect(["Penthouse Apartment", "3 BR", "Townhouse Villa", ""].map(propertyMonogram)).toEqual([
    "PEN",
    "APT",
    "VIL",
    "RES",
  ]);
  // "constructor" exists on every plain object, so it would find a wrong path if the lookup didn't
  // ask for own keys only.
  expect(["mlro", "developer", "Client", "constructor"].map(listingsBaseForRole)).toEqual([
    "/book/zorv-listings",
    ...Array(3).fill("/partner/zorv-listings"),
  ]);
  expect([isBuyerPathsClosedError("403"), isBuyerPathsClosedError(500, "HTTP 403 from upstream")]).toEqual([
    true,
    true,
  ]);
  expect(isBuyerPathsClosedError(404, "http4030")).toBe(false);
});

// A validation error carries a list as its detail, and its `msg` is what gets told. A body that
// isn't JSON falls back to the sentence for reading, since this request has no body.
test("a refusal is told in its own words, whatever kind its detail has", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ detail: [{ msg: "bad page" }] }, { status: 422 }));
  await expect(getListingJson("/x")).rejects.toThrow("bad page");
  vi.stubGlobal("fetch", async () => new Response("<html>", { status: 502 }));
  await expect(getListingJson("/x")).rejects.toThrow("The listings could not be read (HTTP 502).");
});
