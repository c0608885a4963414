import { describe, expect, it } from "vitest";
import { parseAedAmount } from "./aedAmounts";
import { accumulateConversationFilters, extractClientMandateIntake, extractPanelFilters } from "./listingFilters";

const marina = { community: "Dubai Marina", location: "Dubai Marina" };
const downtown = { community: "Downtown Dubai", location: "Downtown Dubai" };
const jvc = { community: "JVC", location: "JVC" };
const buying = { purpose: "purchase", transaction_type: "sale" } as const;
const renting = { purpose: "rent", transaction_type: "rent" } as const;
const ready = { readiness: "ready", completion_status: "ready", status: "ready" } as const;
const offPlan = { readiness: "off_plan", completion_status: "off_plan", status: "off-plan" } as const;
const prices = (min_price_aed?: number, max_price_aed?: number) => ({
  ...(min_price_aed && { min_price_aed }),
  ...(max_price_aed && { max_price_aed }),
});

it.each([
  ["2.5", "", "", 2_500_000],
  ["499", null, null, 499_000_000],
  ["750", undefined, undefined, 750],
  ["1,200", "k", "", 1_200_000],
  ["1.1", " Million ", "k", 1_100_000],
  ["2", "", "bn", 2_000_000_000],
  ["80", "thousand", "", 80_000],
  ["900,000", "", "m", 900_000],
  ["60.000", "", "", 60_000],
  ["12.500", "million", "", 12_500_000],
  ["0", "m", "", null],
  ["-2", "m", "", null],
  ["two", "m", "", null],
  [" , ", "m", "", null],
  [undefined, "m", "", null],
])("reads %j with the unit %j, else %j, as %j AED", (number, unit, fallback, amount) => {
  expect(parseAedAmount(number, unit, fallback)).toBe(amount);
});

describe("a listing filter", () => {
  it.each([
    ["2 to 3 bedrooms", { bedrooms: 3 }],
    ["AED 2-3m", prices(2_000_000, 3_000_000)],
    ["between 800.000 and 1.2 million", prices(800_000, 1_200_000)],
    ["budget 2 to 5", prices(2_000_000, 5_000_000)],
    ["our budget is about 8 million", { max_price_aed: 8_000_000 }],
    ["prices went up to 3 million", {}],
    ["we could go up to 6m", { max_price_aed: 6_000_000 }],
    ["between 2 and 5", {}],
    ["between 5m and 800k", prices(800_000, 5_000_000)],
    ["AED 900,000 to 2m", prices(900_000, 2_000_000)],
    ["2 to 3 b/r, 4 – 5 million", { bedrooms: 3, ...prices(4_000_000, 5_000_000) }],
    ["1,200 to 1,500 sq ft or over 1,400 square feet", {}],
    ["from 3 bedrooms", { bedrooms: 3 }],
    ["at least 3 bedrooms, max 7m", { bedrooms: 3, ...prices(undefined, 7_000_000) }],
    ["within 2 years and within 10 minutes", {}],
    ["max 10 min from the metro, min 15th floor", {}],
    ["for up to 8 people, at least 3 parking spaces, within 300 metres of the sea, max 30 m to the beach", {}],
    ["up to 8 in total for max 10 guests", prices(undefined, 8_000_000)],
    ["up to 7,5 million", prices(undefined, 7_500_000)],
    ["between 1,5 and 2 crore", prices(15_000_000, 20_000_000)],
    ["from 1 500 000 up, max 80 lakhs", prices(1_500_000, 8_000_000)],
    ["up to 1 million dollars or 2 to 3m euros", {}],
    ["up to 2 million US dollars, over 300 million roubles", {}],
    ["over 450 m²", {}],
    ["up to 110k a year, max 9,000 AED per month", {}],
    ["over 3", prices(3_000_000)],
    ["from 2 upwards", {}],
    ["from AED 2 up to 1.5 billion", prices(2_000_000, 1_500_000_000)],
    ["Budget: $750,000", prices(undefined, 750_000)],
    ["call +971501234567 or 050-1234567", {}],
    ["a studio or three bedrooms", { bedrooms: 0 }],
    ["Four-bed duplex", { bedrooms: 4, property_type: "duplex" }],
    ["Villas and penthouses to buy", { property_type: "penthouse, villa", ...buying }],
    ["a 4 bed villa with a garden or a townhouse", { bedrooms: 4, property_type: "villa, townhouse" }],
    ["villas in JVC and townhouses", { ...jvc, property_type: "villa, townhouse" }],
    ["a villa with a pool and an office", { property_type: "villa" }],
    ["a penthouse apartment", { property_type: "penthouse" }],
    ["a flat to rent", { property_type: "apartment", ...renting }],
    ["land with good rental returns", { property_type: "plot" }],
    ["Purpose: sale", buying],
    ["purpose - rental", renting],
    ["Should I buy or wait", {}],
    ["Sell my villa", { property_type: "villa", purpose: "sell", transaction_type: "sale", intent: "disposal" }],
    [
      "dubai marina or downtown dubai",
      { community: "Downtown Dubai, Dubai Marina", location: "Downtown Dubai, Dubai Marina" },
    ],
    ["JVC or the marina", { community: "JVC, Dubai Marina", location: "JVC, Dubai Marina" }],
    ["with a marina view in JVC", jvc],
    ["Something in dwntown", downtown],
    ["pre-handover, ready soon", offPlan],
    ["Move-in ready", ready],
    ["Already seen", {}],
    ["ready and reserved", { ...ready, status: "reserved" }],
    ["Unavailable units", { status: "available", availability: "available" }],
    ["7.5 % yield", { yield_min_pct: 7.5 }],
    ["A video of 3 bedroom villas", {}],
    ["https://homes.example/3-bedroom-villa", {}],
    ["Set up a holding company in DIFC", {}],
    ["", {}],
    [null, {}],
  ])("of %j is %j", (text, filter) => {
    expect(extractPanelFilters(text)).toEqual(filter);
  });

  it.each([
    ["and two bedrooms", { ...marina, bedrooms: 2 }],
    ["in any area", {}],
    ["never mind, show me everything", {}],
    ["show me a video", marina],
  ])("for the marina followed by %j is %j", (text, filter) => {
    expect(extractPanelFilters(text, marina)).toEqual(filter);
  });

  it("forgets downtown when asked to", () => {
    expect(extractPanelFilters("Forget Downtown", downtown)).toEqual({});
    expect(extractPanelFilters("forget downtown dubai, what about JVC", downtown)).toEqual(jvc);
  });
});

describe("the filter of a conversation", () => {
  it("gathers what the member said and answered, not what the House said", () => {
    const turns = [
      "I want to buy a villa",
      { role: "assistant", text: "We have penthouses in JVC" },
      { who: "client", content: "in Dubai Marina" },
      { role: "assistant", answers: { bedrooms: ["2 bedrooms", "3 bedrooms"], budget: "5m", purpose: "Purchase" } },
      null,
    ];
    expect(accumulateConversationFilters(turns, "ready, please")).toEqual({
      ...buying,
      ...marina,
      ...ready,
      ...prices(undefined, 5_000_000),
      property_type: "villa",
      bedrooms: 2,
    });
  });

  it("starts again when the purpose changes", () => {
    const turns = [{ sender: "user", text: "Villas for sale in Dubai Marina under 5m" }];
    expect(accumulateConversationFilters(turns, "actually I want to rent in JVC")).toEqual({ ...renting, ...jvc });
  });
});

it.each([
  ["A villa in Dubai Marina or Downtown Dubai under 5m", 5_000_000, ["Downtown Dubai", "Dubai Marina"]],
  ["over 3m", 3_000_000, []],
  ["We hold 40m for this", 40_000_000, []],
  ["AED 750,000 in hand", 750_000, []],
  ["1,200 sq ft, I can pay 2,750,000", 2_750_000, []],
  ["Call 0501234567 at 10", null, []],
  ["I have €2m, or 2,100,000 USD", null, []],
  ["", null, []],
  [undefined, null, []],
])("a mandate from %j has the budget %j and the areas %j", (text, budget_max, areas) => {
  expect(extractClientMandateIntake(text)).toEqual({ budget_max, areas });
});
