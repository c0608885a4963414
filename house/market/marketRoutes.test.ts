import { afterAll, beforeAll, expect, test } from "vitest";
import { asList, asRecord } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";
import { latestMonths } from "./marketFigures";

let house: TestHouse;
let layla: string;
beforeAll(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterAll(() => house.close());

const ask = async (path: string) => (await house.get(`/market/${path}`, layla)).body;

test("the months of a year add up to what was sold in it", async () => {
  const { summary, recent } = await ask("comps?area=JVC&rooms=2%20bed");
  const sold = asRecord(summary);
  const [from, to] = [String(sold.window_from).slice(0, 7), String(sold.window_to).slice(0, 7)];
  const { months } = await ask(`monthly?area=Jumeirah%20Village%20Circle&rooms=2&from_month=${from}&to_month=${to}`);
  const registered = asList(months).map((month) => Number(asRecord(month).registered_sales));
  expect(registered).toHaveLength(12);
  expect(registered.reduce((total, count) => total + count)).toBe(sold.registered_sales);
  expect(new Set(asList(recent).map((sale) => asRecord(sale).rooms_en))).toEqual(new Set(["2 B/R"]));
});

test("what the register doesn't hold is named, never made up", async () => {
  const now = new Date().toISOString().slice(0, 7);
  const early = await ask(`monthly?from_month=2022-11&to_month=${now}`);
  expect(early.coverage).toMatchObject({ missing_months: ["2022-11", "2022-12"], partial_month: now });
  expect(early.fallback).toEqual({ months: ["2022-11", "2022-12"] });
  expect(await ask("comps?area=Atlantis")).toMatchObject({
    summary: { registered_sales: 0, empty: true },
    public_fallback: { needed: true, area: "Atlantis" },
  });
  expect(await ask("rents?emirate=Abu%20Dhabi")).toMatchObject({ provider: "ADREC_PUBLIC" });
  expect(await ask("forecast?area=Emirates%20Hills&beds=1")).toMatchObject({ insufficient: true });
  for (const wrong of ["monthly?from_month=2026-13&to_month=2027-01", "public?emirate=Paris", "forecast"]) {
    expect((await house.get(`/market/${wrong}`, layla)).status).toBe(400);
  }
});

test("a forecast begins at the price that was named", async () => {
  const forecast = await ask("forecast?area=Dubai%20Marina&beds=2&price=3000000");
  expect(asList(forecast.history).at(-1)).toMatchObject({ value: 3_000_000 });
  const [first] = asList(forecast.projection_10y).map(asRecord);
  const path = [first?.value_downside, first?.value_low, first?.value_base, first?.value_high].map(Number);
  expect(path).toEqual([...path].sort((one, other) => one - other));
  expect(forecast.horizons).toMatchObject({ "1y": { base_value_aed: first?.value_base } });
});

test("the House's view of the market is drawn from the register", async () => {
  const { dld, long_term, top_districts, disclaimer } = await ask("intelligence");
  const month = latestMonths(2)[0];
  const [counted] = asList((await ask(`monthly?from_month=${month}&to_month=${month}`)).months).map(asRecord);
  expect(asRecord(dld)).toMatchObject({
    registered_sales: counted?.registered_sales,
    median_price_aed: counted?.median_sale_price,
  });
  const [ahead] = asList(asRecord(long_term).areas).map(asRecord);
  const { growth } = await ask(`forecast?area=${encodeURIComponent(String(ahead?.area))}`);
  expect(ahead?.base_cagr_pct).toBe(asRecord(growth).base_pct);
  expect(asList(top_districts)).toHaveLength(5);
  const [top] = asList(top_districts).map(asRecord);
  const { summary } = await ask(`comps?usage=Residential&area=${encodeURIComponent(String(top?.name))}`);
  expect(top?.avg_psf).toBe(asRecord(summary).avg_price_per_sqft);
  expect(disclaimer).toMatch(/invented/);
});
