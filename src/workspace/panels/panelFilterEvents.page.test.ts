/*
 * Checks what listeners hear when listing filters are sent, cleared or asked for by the
 * conversation. Each event is recorded with its name, its detail and the zero-match flag as it
 * stood at that moment, which shows that the flag is settled before anybody is told. A dispatch
 * leaves two records, the panels' and then the listings', and the tests pick theirs by position or
 * name.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { hear } from "../../shell/houseEvents";
import { forgetFoundListings, setListingsChatFilter } from "./listingsChatFilter";
import { dispatchPanelFilter } from "./panelFilterEvents";

let heard: unknown[][] = [];
let stops: (() => void)[] = [];

beforeEach(() => {
  heard = [];
  forgetFoundListings();
  stops = (["zq:panel-filter", "zq:listings-chat-filter"] as const).map((name) =>
    hear(name, (detail) => heard.push([name, detail, globalThis.__zqZeroMatchTurn])),
  );
});
// Listeners left over would write into the next test's `heard` as well and double its records.
afterEach(() => {
  for (const stop of stops) stop();
});

test("a filter reaches the panels and then the listings, in the listings' words", () => {
  dispatchPanelFilter("zqlistings", {
    bedrooms: 0,
    purpose: "purchase",
    community: "",
    max_price_aed: 5,
    budget_max: 4,
  });
  // "purchase" becomes the transaction type "sale", and 0 bedrooms counts as a real wish. The
  // empty community stays but yields no `location`, unlike "Marina" in the next test.
  const filters = {
    bedrooms: 0,
    beds: 0,
    beds_min: 0,
    purpose: "purchase",
    transaction_type: "sale",
    community: "",
    max_price_aed: 5,
    budget_max: 4,
  };
  expect(heard).toStrictEqual([
    ["zq:panel-filter", { panelId: "zqlistings", clear: false, filters }, false],
    ["zq:listings-chat-filter", filters, false],
  ]);
});

test("a request without filters is one itself", () => {
  dispatchPanelFilter({ community: "Marina" });
  expect(heard[1]?.[1]).toStrictEqual({ community: "Marina", location: "Marina" });
});

test("clearing drops the request's own filters, and what the page remembers", () => {
  // This sets the zero-match flag, so the `false` expected below proves that clearing resets it
  // before the events go out.
  dispatchPanelFilter({ filters: { match_count: 0 } });
  dispatchPanelFilter({ clear: true, replace: true, filters: { community: "Marina" } });
  expect(heard.slice(2)).toStrictEqual([
    ["zq:panel-filter", { clear: true, replace: true, filters: {} }, false],
    ["zq:listings-chat-filter", { clear: true, filters: {} }, false],
  ]);
  expect(globalThis.__zqLastPanelFilter).toBeNull();
});

test("a turn has no matches from the first empty result to the next one with any", () => {
  // A count of 3 gives false and an empty id list true. The third turn says nothing about matches
  // and keeps true, until one id ends it.
  const turns = [{ match_count: 3 }, { matched_listing_ids: [] }, { community: "JVC" }, { matched_listing_ids: ["A"] }];
  for (const filters of turns) dispatchPanelFilter({ filters });
  expect(heard.filter(([name]) => name === "zq:panel-filter").map(([, , isEmpty]) => isEmpty)).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

test("the conversation's filter carries what the House found for it", () => {
  dispatchPanelFilter({ filters: { community: "JVC", match_count: 1, matched_listing_ids: ["A"] } });
  setListingsChatFilter({ community: "JVC" });
  expect(heard.at(-1)?.[1]).toEqual({ community: "JVC", match_count: 1, matched_listing_ids: ["A"] });

  // An empty result outweighs the numbers that the conversation brings: 7 matches and "B" become 0
  // and an empty list.
  dispatchPanelFilter({ filters: { match_count: 0 } });
  setListingsChatFilter({ community: "JVC", match_count: 7, matched_listing_ids: ["B"] });
  expect(heard.at(-1)?.[1]).toEqual({ community: "JVC", match_count: 0, matched_listing_ids: [] });

  setListingsChatFilter({});
  expect(heard.at(-1)).toEqual(["zq:listings-chat-filter", null, false]);
});
