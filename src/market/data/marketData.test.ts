import { afterEach, expect, test, vi } from "vitest";
import type { MarketItem } from "../../chat/directives/marketDirectives";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { refused, standInHouse } from "../../session/standInHouse";
import { fetchMarketApi } from "./marketRequests";
import { fetchDirectMarketPublic, fetchMarketPublic, lastCompleteMonths } from "./publicMarket";
import { buildMarketPayloadFromToolResults } from "./toolResultPayload";

afterEach(() => vi.unstubAllGlobals());

const marina = { kind: "comps_and_rents", area: "Dubai Marina", rooms: "", emirate: "Dubai" } as const;
/**
 * Empty fields never reach the query, so `rooms: ""` gives this shorter scope and `rooms: "2"` the
 * one below.
 */
const SCOPE = "area=Dubai+Marina&emirate=Dubai";
const WITH_ROOMS = "area=Dubai+Marina&rooms=2&emirate=Dubai";
/**
 * The yields below rest on this median price: 120,000 / 2,000,000 is 6 %, 110,000 / 2,000,000 is
 * 5.5 %, and 100,000 / 2,000,000 is 5 %.
 */
const sales = { summary: { registered_sales: 9, median_price: 2_000_000 } };
const everywhere = { contracts: 300, median_annual_rent: 110_000 };

// With leases for the rooms asked, the yield is exact. Without them the area-wide rents are
// reported, but no yield is drawn from homes of other sizes. Only a question without rooms may
// fall back on an area-wide estimate, under a name of its own.
test.each<[rooms: string, rents: ReplyRecord, summary: ReplyRecord]>([
  [
    "2",
    { filters: { rooms: "2" }, summary: { contracts: 40, median_annual_rent: 120_000 } },
    { gross_yield_pct: 6, contracts: 40 },
  ],
  [
    "2",
    { summary: { contracts: 0 }, area_wide_summary: everywhere },
    { gross_yield_pct: null, contracts: 300, median_annual_rent: 110_000 },
  ],
  [
    "",
    { summary: { contracts: 0 }, area_wide_summary: everywhere },
    { gross_yield_pct: null, estimated_area_gross_yield_pct: 5.5 },
  ],
])("rooms %j with leases %j yield %j", async (rooms, rents, summary) => {
  const query = rooms ? WITH_ROOMS : SCOPE;
  standInHouse({ [`GET /market/comps?${query}`]: sales, [`GET /market/rents?${query}`]: rents });
  const answer = await fetchMarketApi({ ...marina, rooms });
  expect(answer).toMatchObject({ kind: "comps_and_rents", summary, source: "DLD Open Data + Ejari Open Data" });
  // toMatchObject overlooks additional fields, so the estimate's absence needs a check of its own.
  expect("estimated_area_gross_yield_pct" in (answer.summary as object)).toBe(
    "estimated_area_gross_yield_pct" in summary,
  );
});

test("a register that fails leaves the other one standing, and both together fail", async () => {
  const answers: Record<string, object> = {
    [`GET /market/comps?${SCOPE}`]: sales,
    [`GET /market/rents?${SCOPE}`]: refused(503, ""),
  };
  const sent = standInHouse(answers);
  // The blank in the reference shows that it is encoded as one path segment, `ZQ%201`.
  const answer = await fetchMarketApi({ ...marina, listing_ref: "ZQ 1" });
  expect(answer).toMatchObject({ comps_error: null, rents_error: "HTTP 503", summary: { gross_yield_pct: null } });
  // Nobody awaits this request, yet it is already the last one sent when the answer arrives.
  expect(sent.at(-1)).toMatchObject({
    route: "POST /zorv-listings/ZQ%201/intelligence/chat-sync",
    body: { kind: "comps_and_rents" },
  });
  // A failed register isn't one that holds nothing.
  expect(await fetchMarketPublic(answer, marina)).toBeNull();
  // Now both registers refuse, with 500 for sales and 503 for rents; the error carries the status
  // of the sales.
  answers[`GET /market/comps?${SCOPE}`] = refused(500, "");
  await expect(fetchMarketApi(marina)).rejects.toThrow("market 500");
});

test("the listing that a question names keeps the registers' answer, a sample or a refusal it doesn't", async () => {
  // The listing is named by `ref` here, which counts when `listing_ref` is missing. The empty area
  // and rooms drop out of the query.
  const about = { kind: "rents", area: "", rooms: "", emirate: "Abu Dhabi", ref: "ZQ-1" } as const;
  const route = "GET /market/rents?emirate=Abu+Dhabi";
  const answers: Record<string, object> = { [route]: { provider: "ADREC_PUBLIC" } };
  const sent = standInHouse(answers);
  expect((await fetchMarketApi(about)).kind).toBe("rents");
  answers[route] = refused(404, "No such area");
  await expect(fetchMarketApi(about)).rejects.toThrow("market 404");
  // Two reads and no POST: the sample is not kept with the listing, and the refusal throws before
  // anything could be.
  expect(sent.map((request) => request.route)).toEqual([route, route]);
});

test("of many questions six are asked, and one answer is enough", async () => {
  // One question more than are asked. Only A2 will get an answer, so the payload has to find it
  // behind two failures.
  const items = Array.from(
    { length: 7 },
    (_, at): MarketItem => ({ kind: "comps", area: `A${at}`, rooms: "", emirate: "" }),
  );
  const answers: Record<string, object> = Object.fromEntries(
    items.map(({ area }) => [`GET /market/comps?area=${area}`, refused(500, "")]),
  );
  answers["GET /market/comps?area=A2"] = { ...sales, emirate: "Dubai" };
  const sent = standInHouse(answers);
  const [first] = items as [MarketItem];
  const answer = await fetchMarketApi({ ...first, items });
  // The emirate comes from the A2 reply, since the first answered item lends its fields to the
  // whole.
  expect(answer).toMatchObject({ kind: "multi", emirate: "Dubai" });
  // Items keep the order of the questions, with a failed one holding its place as "error".
  expect((answer.items as ReplyRecord[]).map(({ kind }) => kind)).toEqual([
    "error",
    "error",
    "comps",
    "error",
    "error",
    "error",
  ]);
  expect(sent).toHaveLength(6);
  answers["GET /market/comps?area=A2"] = refused(500, "");
  await expect(fetchMarketApi({ ...first, items })).rejects.toThrow("market multi");
});

// Four registered sales call for public figures and five don't. A trend asks for the months of its
// fallback, at most twelve of the fifteen given; missing months without a fallback send nothing,
// and neither does a sample.
test.each<[payload: ReplyRecord, query: string]>([
  [{ kind: "comps", summary: { registered_sales: 4 } }, "emirate=Dubai&focus=comps"],
  [{ kind: "comps", summary: { registered_sales: 5 } }, ""],
  [{ kind: "rents", summary: { filtered_contracts: null, contracts: 9 } }, "emirate=Dubai&focus=rents"],
  [{ kind: "trend", coverage: { missing_months: ["2026-01"] } }, ""],
  [{ kind: "comps", provider: "ADREC_PUBLIC" }, ""],
  [
    { kind: "trend", coverage: { missing_months: ["x"] }, fallback: { months: Array(15).fill("2026-01") } },
    `months=${Array(12).fill("2026-01").join("%2C")}`,
  ],
])("%j is completed by asking %j", async (payload, query) => {
  const sent = standInHouse();
  await fetchMarketPublic({ kind: "", ...payload }, {});
  expect(sent.map(({ route }) => route)).toEqual(query ? [`GET /market/public?${query}`] : []);
});

test("the other emirates are asked for by any of their names, in whole months of the House", async () => {
  // 21:00 UTC on 31 December is already 01:00 on 1 January in Dubai, so December counts as
  // complete.
  expect(lastCompleteMonths(3, new Date("2026-12-31T21:00:00Z"))).toEqual(["2026-10", "2026-11", "2026-12"]);
  const sent = standInHouse();
  // "rak" is resolved to the full name before asking, and "soon" is dropped because it is no
  // month. The focus returns in the answer but isn't sent.
  const answer = await fetchDirectMarketPublic({ emirate: "rak", months: ["2026-11", "soon"], focus: "prices" });
  expect(answer).toMatchObject({ kind: "public", emirate: "Ras Al Khaimah", focus: "prices" });
  expect(sent.map(({ route }) => route)).toEqual(["GET /market/public?emirate=Ras+Al+Khaimah&months=2026-11"]);
  expect(await fetchDirectMarketPublic({ emirate: "Oman" })).toBeNull();
});

test("a reply's own research becomes one answer where it speaks of the same homes", () => {
  // "Marina" here and "Marsa  Dubai" below, double blank included, both stand for Dubai Marina, so
  // the two results can be joined.
  const sold = (usage?: string) => ({ tool: "market_comps", data: { ...sales, filters: { area: "Marina", usage } } });
  const leased = {
    tool: "market_rents",
    data: { filters: { area: "Marsa  Dubai" }, summary: { contracts: 4, median_annual_rent: 100_000 } },
  };
  expect(buildMarketPayloadFromToolResults([sold(), leased]).market).toMatchObject({
    kind: "comps_and_rents",
    summary: { gross_yield_pct: 5 },
  });
  // Commercial sales and leases that name no usage aren't taken for the same homes, so the sales
  // stand alone.
  expect(buildMarketPayloadFromToolResults([sold("Commercial"), leased]).market?.kind).toBe("comps");
  expect(buildMarketPayloadFromToolResults([])).toEqual({ market: null, chart: null });
});

test.each([
  ["price per sq ft in JVC", "Avg sale price / sq.ft — JVC"],
  ["how many sales were there?", "Registered sales — JVC"],
  ["the off-plan share", "Off-plan vs ready — JVC"],
  ["total transaction value", "Gross sales value — JVC"],
])("%s draws %s", (text, title) => {
  // The price of 900 is needed for the first case, as an average-price chart without a single
  // price is not drawn. Figures that the month lacks count as 0 in the other charts.
  const months = [{ month: "2026-01", registered_sales: 3, avg_price_per_sqft: 900 }];
  const data = { months, filters: { area: "JVC" } };
  expect(buildMarketPayloadFromToolResults([{ tool: "market_trend", data }], text).chart?.title).toBe(title);
});
