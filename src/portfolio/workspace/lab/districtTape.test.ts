import { expect, test } from "vitest";
import { districtTape } from "./districtTape";

const marina = { name: "Marina", avg_psf: 2100, growth_yoy: 4.2, yield_pct: 5 };

test.each([
  [{ top_districts: [marina], districts: [{ name: "Other" }] }, [marina]],
  [
    { districts: [{ district: "Marina", price_per_sqft: 2100, growth_yoy: 0, growth: 4.2, net_yield_pct: 5 }] },
    [marina],
  ],
  [{ districts: { Marina: { avg_psf: 2100, capital_growth_pct: 4.2, gross_yield_pct: 5 } } }, [marina]],
  [{ districts: [{}] }, [{ name: "Prime District", avg_psf: 0, growth_yoy: 0, yield_pct: 0 }]],
  [{ market_phase: "Calm" }, []],
])("%j", (reply, entries) => {
  expect(districtTape(reply)).toEqual(entries);
});
