import { describe, expect, it } from "vitest";
import { extractChatRequirement } from "./chatRequirement";
import { extractClientMandateIntake } from "./listingFilters";
import type { TurnOptions } from "./memberTurn";
import { hasExplicitPanelIntent } from "./panelIntent";
import { shouldAutoOpenPlacesMap, shouldOpenWebPanel } from "./webAndMapIntent";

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

const site = "https://www.example.com/homes";

it.each<[string, Parameters<typeof shouldOpenWebPanel>[1], TurnOptions | undefined, boolean]>([
  ["Open their website", { url: site }, undefined, true],
  ["Go to it", site, undefined, true],
  ["Open Example", site, undefined, true],
  ["Open example", "https://other.com", undefined, false],
  ["Open example", "example", undefined, false],
  ["Open ex", "https://ex.com", undefined, false],
  ["Visit ex.com", "https://ex.com", undefined, true],
  ["Could you open the page?", site, undefined, true],
  ["What would I see on that site", site, undefined, false],
  ["Is the site any good?", site, undefined, false],
  ["Their website", site, undefined, false],
  ["Never open that page", site, undefined, false],
  ["Open the website", site, { fromFollowup: true }, false],
  ["Open the website", { url: "" }, undefined, false],
  ["Open the website", null, undefined, false],
])("%j opens %j with %j: %j", (text, web, options, opens) => {
  expect(shouldOpenWebPanel(text, web, options)).toBe(opens);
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
