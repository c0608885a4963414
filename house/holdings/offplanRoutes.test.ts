/*
 * Drives the off-plan routes over a test house, signed in as clients of that house. The first test
 * compares the portfolio's contracts and totals with fixed figures, so a changed price, valuation
 * or order in the seeded homes breaks it. The second follows one unvalued home from a refused
 * valuation, through verification at the desk, to a figure that the portfolio and the summary both
 * count.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
// Each test opens a house of its own, because the second one verifies and values a home, which
// would upset the counts and totals of the first.
beforeEach(async () => {
  house = await openTestHouse();
});
afterEach(() => house.close());

test("a client reads what is being built for them, valued or not, and nobody else's", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const { contracts, totals } = (await house.get("/offplan/portfolio", layla)).body;
  // Gains are measured on the price paid: 330,000 on 3,850,000 is 8.6%, and a loss of 50,000 on
  // 1,690,000 is -3%.
  expect(contracts).toMatchObject([
    { project_name: "Creek Lanterns", valuation_state: "available", capital_gain_pct: 8.6 },
    { project_name: "Acacia Rise", valuation_state: "available", capital_gain_pct: -3 },
    { project_name: "Circle Nine", valuation_state: "insufficient_evidence" },
  ]);
  expect(contracts).toMatchObject([
    { next_milestone: { milestone_name: "Structure complete", amount_aed: 385_000 } },
    {},
    { next_milestone: { milestone_name: "Foundations complete" } },
  ]);
  // Of the two homes that are valued.
  expect(totals).toEqual({
    contract_count: 3,
    total_valuation_aed: 5_820_000,
    total_capital_gain_aed: 280_000,
    total_capital_gain_pct: 5.1,
  });
  // A client may name their own id, and the limit shortens the list to one contract.
  expect(
    (await house.get("/offplan/portfolio?customer_id=CL-1001&summary=1&limit=1", layla)).body.contracts,
  ).toHaveLength(1);

  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  expect((await house.get("/offplan/portfolio", daniel)).body.contracts).toEqual([]);
  expect((await house.get("/offplan/portfolio?customer_id=CL-1001", daniel)).status).toBe(403);
});

test("a home is valued once the House has verified how far it is built; until then it counts at its price", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  // Reads the portfolio afresh at every call, so later checks see the changes. It picks the home
  // by its place, third in the list.
  const circleNine = async () => asRecord(asList((await house.get("/offplan/portfolio", layla)).body.contracts)[2]);
  const { id } = await circleNine();
  const path = `/client/re/properties/${id}`;
  const worthOfAll = async () => Number((await house.get("/client/re/summary", layla)).body.total_gav_aed);
  // Must be read before the valuation, while the home still counts at its price of 1,480,000.
  const before = await worthOfAll();
  expect((await house.get(path, layla)).body).not.toHaveProperty("current_valuation_aed");
  expect((await house.post(`${path}/refresh-valuation`, {}, layla)).body.detail).toMatch(/Nobody has verified/);
  expect((await house.atDesk(`/holdings/${id}/verify`, { construction_progress_pct: "20" })).status).toBe(200);
  const { current_valuation_aed } = (await house.post(`${path}/refresh-valuation`, {}, layla)).body;
  expect(await circleNine()).toMatchObject({
    ...{ valuation_state: "available", construction_progress_pct: 20 },
    current_valuation_aed,
  });
  // The total grows only by what the valuation adds to the price, since the price was already in
  // it.
  expect((await worthOfAll()) - before).toBe(Number(current_valuation_aed) - 1_480_000);
});
