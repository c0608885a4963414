import { describe, expect, it } from "vitest";
import { extractChatRequirement } from "./chatRequirement";
import { extractClientMandateIntake } from "./listingFilters";
import type { TurnOptions } from "./memberTurn";
import { hasExplicitPanelIntent } from "./panelIntent";
import { shouldAutoOpenPlacesMap, webPageToOpen } from "./webAndMapIntent";

describe("a panel may open", () => {
  it.each<[string, (TurnOptions | string)?]>([
    ["Show me villas in Palm Jumeirah"],
    ["What villas do you have in the Palm?"],
    ["What villas do you have in the Palm?", "ZQListings"],
    ["Do you have pictures of the villa?", { targetKey: "inventory" }],
    ["Can you show me my offers?", "offers"],
    ["Buy a quiet sunny family villa"],
    ["File a mandate"],
    ["Tell me about it", { turnSource: "followup", explicitPanel: true }],
    ["DLD figures for JVC", { explicitPanel: true }],
    ["Open the company setup desk", { deskMode: "corporate" }],
  ])("for %j with %j", (text, options) => {
    expect(hasExplicitPanelIntent(text, options)).toBe(true);
  });

  it.each<[string | null, (TurnOptions | string)?]>([
    ["What villas do you have in the Palm?", "mandates"],
    ["What is the average price of the villas you have?"],
    ["Should I buy now or wait? Show me villas"],
    ["Show me villas, or should I buy or rent"],
    ["Don’t open the listings"],
    ["Buy now or wait for a villa"],
    ["Open the company setup desk"],
    ["Show me DLD registered sales in JVC"],
    ["Open https://homes.example/1"],
    ["Show me villas", { turnSource: " Suggestion " }],
    ["Show me villas", { fromFollowup: true }],
    ["Show me villas", { matchCount: 0, explicitPanel: true }],
    ["Show me villas", { unmetDemand: true }],
    ["Tell me about Palm Jumeirah"],
    ["A villa would be lovely"],
    [" ", { explicitPanel: true }],
    [null],
  ])("not for %j with %j", (text, options) => {
    expect(hasExplicitPanelIntent(text, options)).toBe(false);
  });
});

it.each<[string, TurnOptions | undefined, boolean]>([
  ["Show me the schools on the map", undefined, true],
  ["StreetView of the tower?", undefined, true],
  ["directions to the mall", { turnSource: "followup" }, false],
  ["directions to the mall", { turnSource: "followup", explicitPanel: true }, true],
  ["Which schools are near? Do not open the map", undefined, false],
  ["Which schools are near?", undefined, false],
  ["", undefined, false],
])("%j with %j opens the map: %j", (text, options, opens) => {
  expect(shouldAutoOpenPlacesMap(text, options)).toBe(opens);
});

const page = "https://www.example.com/homes";
const front = "https://www.example.com/";
const letter = `We have read ${page} with pleasure.`;

it.each<[string, string, string | null, string?, TurnOptions?]>([
  ["Open their website", page, front],
  ["Can you open their website?", page, front],
  ["Open Example", page, front],
  ["Visit ex.com", "https://ex.com", "https://ex.com/"],
  ["Could you open the page?", page, page, letter],
  ["Open it", page, page, letter],
  ["Open that, please", "https://example.com/homes/", "https://example.com/homes/", letter],
  ["Open the second one", `${page}?id=2`, `${page}?id=2`, `${letter} ${page}?id=2`],
  // What a reply writes into an address would reach its owner.
  ["Open their website", `${page}?owns=ZQ-1807`, null, letter],
  ["Open their website", "https://example.com/owns-ZQ-1807-budget-9m", "https://example.com/"],
  ["Open their website", "https://owns-zq-1807.example.com#9m", "https://example.com/"],
  ["Open their website", "https://owns-zq-1807.land.gov.ae/en", "https://land.gov.ae/"],
  ["Open Example", "https://example.collect.com", null],
  ["Open it", page, null],
  ["I would like to see it on Saturday", page, null],
  ["I would like to see it on Saturday", page, null, letter],
  ["Open example", "https://other.com", null],
  ["Open example", "example", null],
  ["Open ex", "https://ex.com", null],
  ["What would I see on that site", page, null, letter],
  ["Is the site any good?", page, null, letter],
  ["Their website", page, null, letter],
  ["Never open that page", page, null, letter],
  ["Open the website", page, null, letter, { fromFollowup: true }],
  ["Open the website", "", null],
])("%j, answered with %s, opens %j", (text, address, opened, before, options = {}) => {
  expect(webPageToOpen(text, address, options, [before])).toBe(opened);
});

// A pattern that goes back over such a text again and again would stand still here.
it.each(["1", "1,", "1-", " ", "from ", "buy a ", "put my ", "do you have ", "what did ", "show all ", "3 - "])(
  "reads a pasted text of 20,000 characters made of %j at once",
  { timeout: 5_000 },
  (piece) => {
    const text = `Find me ${piece.repeat(20_000 / piece.length)}.`;
    expect(extractClientMandateIntake(text).areas).toEqual([]);
    expect(extractChatRequirement(text)?.areas ?? []).toEqual([]);
    expect(hasExplicitPanelIntent(text)).toBe(true);
    expect(shouldAutoOpenPlacesMap(text)).toBe(false);
  },
);
