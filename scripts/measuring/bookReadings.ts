import type { Page } from "@playwright/test";
import { typeText } from "./hands";
import { slowestAnswer } from "./pageTimings";
import { type Reading, terminal } from "./reading";
import { TERMINAL, type Visit } from "./visits";

const properties = Array.from({ length: 500 }, (_, at) => ({
  id: `cprop-${at + 1}`,
  title: `Harbour Gate ${at + 1}`,
  project_name: "Harbour Gate",
  area: ["Dubai Marina", "Dubai Hills Estate", "Business Bay"][at % 3],
  unit_number: String(at + 1),
  category: ["completed", "off_plan", "land"][at % 3],
  spv_entity: `Holding ${at % 9} Ltd`,
  size_sqft: 900 + at,
  current_valuation_aed: 2_000_000 + at,
  occupancy_status: "tenanted",
  lease_info: { tenant_name: "The Varga family", annual_rent_aed: 120_000 },
}));

const simulation = {
  current_valuation_aed: 2_000_000,
  hold_scenario: { terminal_property_valuation_aed: 2_700_000, total_projected_wealth_aed: 3_100_000 },
  disposal_scenario: { gross_sale_price_aed: 2_000_000, net_disposal_proceeds_aed: 1_900_000 },
  comparison: { recommendation: "HOLD", rationale: "Kept for 5 years, it comes to more." },
};

const book: Visit = {
  ...terminal,
  address: `${TERMINAL}?panel=re_intelligence`,
  answers: { "/api/client/re/properties": { properties }, "/api/client/re/analytics/simulate": simulation },
};

/** Looking for a card by its role would make the browser lay out all of them. */
const cards = (page: Page) => page.locator('[aria-label="Harbour Gate 1"]');

/** A client's book of five hundred holdings. */
export const bookReadings: Reading[] = [
  {
    what: "500 holdings: slowest key in the search",
    budget: "≤ 100 ms",
    from: book,
    take: async (page) => {
      await cards(page).waitFor();
      await page.getByPlaceholder("Search assets...").focus();
      return slowestAnswer(page, async () => {
        await typeText(page, "marina");
        for (let at = 0; at < 6; at += 1) await page.keyboard.press("Backspace");
        await typeText(page, "gate 49");
      });
    },
  },
  {
    what: "500 holdings: slowest step of a slider",
    budget: "≤ 100 ms",
    from: book,
    take: async (page) => {
      await cards(page).waitFor();
      await page.getByRole("tab", { name: "Market & Investment Lab" }).click();
      await page.getByText("RECOMMENDATION").waitFor();
      await page.getByRole("slider", { name: "EIBOR RATE SHOCK" }).focus();
      return slowestAnswer(page, async () => {
        for (let at = 0; at < 10; at += 1) await page.keyboard.press("ArrowRight");
      });
    },
  },
];
