/*
 * Pins the points that requirementMatchScore gives and the listings that narrowListings keeps.
 * Both start from one base home, of which each case changes a few fields; the scored filters go
 * through readHomeWish, so their different spellings are covered as well.
 */
import { expect, test } from "vitest";
import { readHomeWish } from "../../chat/intents/homeWish";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { readListing } from "../listingRecord";
import { narrowListings } from "./narrowListings";
import { requirementMatchScore } from "./requirementMatchScore";

const home = (given: object = {}) => {
  const listing = readListing({
    ref: "ZQ-1",
    title: "Island Reach",
    community: "Dubai Marina",
    beds: 2,
    price: 2_100_000,
    tenure: "Off-Plan",
    ...given,
  });
  // Stops a home that can't be read here, before it could pass for a score of 0.
  if (!listing) throw new Error("no reference");
  return listing;
};

// The budget rows sit on the limits: 2,100,000 is exactly 105 percent of 2,000,000, and 850,000
// exactly 85 percent of 1,000,000. In the last row "by" and "2" are too short to count, which
// leaves two words at 6 points.
test.each<[given: object, filter: ReplyRecord, score: number, why: string]>([
  [{}, { refs: ["zq-1"], areas: ["JVC"] }, 0, "a wrong area, though it is named"],
  [{}, { ref: "ZQ-1", refs: ["zq-1"], areas: ["JVC"] }, 100, "the only one that is asked for"],
  [{}, { ref: "ZQ-1" }, 0, "nothing to rank by"],
  [{}, { areas: ["JVC", "marina"], beds_min: 2 }, 65, "area and bedrooms"],
  [{ beds: 3 }, { beds: 2 }, 10, "one bedroom more"],
  [{ beds: 4 }, { bedrooms: 2 }, 0, "two more"],
  [{ beds: null }, { beds_min: 2, tenure: "off_plan" }, 15, "unknown bedrooms"],
  [{}, { budget_max: 2_000_000 }, 25, "a twentieth above the budget"],
  [{ price: 2_500_001 }, { budget_max: 2_000_000, tenure: "offplan" }, 0, "more than a quarter above"],
  [{ price: 850_000 }, { budget_min: 1_000_000 }, 15, "a little below the least"],
  [{ tenure: "Freehold" }, { tenure: "ready", beds: 2 }, 25, "a tenure that doesn't say whether it is built"],
  [{ tenure: "secondary" }, { tenure: "ready" }, 15, "another word for a home that is built"],
  [{}, { tenure: "ready", beds: 2 }, 0, "not built yet"],
  [{}, { property_type: "Land" }, 35, "an island counts as land"],
  [{}, { query: "reach by 2 island" }, 12, "two long words"],
])("%j for %j scores %i: %s", (given, filter, score) => {
  expect(requirementMatchScore(home(given), readHomeWish(filter))).toBe(score);
});

test("a member's own choices narrow what is on the page", () => {
  const homes = [
    home(),
    home({ ref: "ZQ-2", beds: 0, tenure: "under construction" }),
    home({ ref: "ZQ-3", tenure: "secondary" }),
  ];
  const refs = (wanted: object) =>
    narrowListings(homes, { filter: null, text: "", beds: "", tenure: "", refs: null, ...wanted }).map(
      ({ ref }) => ref,
    );
  // "0" is a filled string, so it asks for studios, not for any home.
  expect(refs({ beds: "0" })).toEqual(["ZQ-2"]);
  expect(refs({ tenure: "offplan" })).toEqual(["ZQ-1", "ZQ-2"]);
  // All three titles contain "island"; the tenure leaves one.
  expect(refs({ tenure: "ready", text: " island " })).toEqual(["ZQ-3"]);
  expect(refs({ refs: ["ZQ-2"] })).toEqual(["ZQ-2"]);
  // A count of zero from the conversation empties the page by itself.
  expect(refs({ filter: { match_count: 0 } })).toEqual([]);
});
