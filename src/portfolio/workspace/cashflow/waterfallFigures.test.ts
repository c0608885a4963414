/*
 * Checks the order and arithmetic of the waterfall's nine amounts, and the letting figures'
 * fallbacks.
 */
import { expect, test } from "vitest";
import { lettingFigures, waterfallLines } from "./waterfallFigures";

const amounts = (record: object) => waterfallLines(record as Record<string, unknown>).map(({ amount }) => amount);

// A net of 0 that is given stands, though 100 - 5 would be 95. A null doesn't, so operating income
// becomes 90 - 10 - 5 - 5 = 70, and 80 of debt leaves -10.
test.each([
  [{ gross_rent: 100, voids: 5 }, [100, -5, 95, 0, 0, 0, 95, 0, 95]],
  [{ gross_rental_income_aed: 100, voids: 5, net_rental_income_aed: 0 }, [100, -5, 0, 0, 0, 0, 0, 0, 0]],
  [
    { nri: 90, service_charges: 10, management: 5, maintenance: 5, net_operating_income_aed: null, debt_service: 80 },
    [0, 0, 90, -10, -5, -5, 70, -80, -10],
  ],
  [{}, [0, 0, 0, 0, 0, 0, 0, 0, 0]],
])("%j", (record, lines) => {
  expect(amounts(record)).toEqual(lines);
});

test("occupancy may lie deeper, and nothing let is none, not less", () => {
  expect(lettingFigures({ wault_years: -1, waterfall: { occupancy_rate_pct: 75 } })).toEqual({
    wault: "0.0 Yrs",
    occupancy: "75.0%",
  });
});
