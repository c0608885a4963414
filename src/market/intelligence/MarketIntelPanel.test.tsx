import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { heldAnswer, refused, standInHouse } from "../../session/standInHouse";
import { MarketIntelPanel } from "./MarketIntelPanel";

afterEach(() => vi.unstubAllGlobals());

const ROUTE = "GET /market/intelligence";
const text = (words: string | RegExp) => page.getByText(words);
/**
 * Gives each row as a list of its cells' texts, with the heading row first.
 */
const rowsOf = (name: string) =>
  page
    .getByRole("region", { name })
    .getByRole("row")
    .elements()
    .map((row) => [...row.children].map((cell) => cell.textContent));

/**
 * Mixes zeros, nulls, empty texts and numbers written as text, since each must be told apart: a
 * change of 0 is a figure, while null and "" are not.
 */
const view = {
  tape: [{ symbol: "ostr", name: "Ostara", price: "7.42", change_1d_pct: 0, chg_1m: "-2.5", change_3m_pct: null }],
  indexes: [{ symbol: "DXRE", label: "Real estate", price: 12_345 }],
  rates: { trend_1y: "falling" },
  dld: { registered_sales: 12_400, off_plan: "", month: "November", by_area: {} },
  near_term: { bullets: ["", ...Array.from({ length: 10 }, (_, at) => `Point ${at + 1}`)] },
  long_term: { areas: [{ area: "Marina", low_pct: 0, base_cagr_pct: 6, high_cagr_pct: null, high_pct: -1.25 }, {}] },
  sources: [
    "",
    "Register",
    { title: "t".repeat(80), url: "https://papers.example" },
    { name: "Odd", url: "javascript:1" },
  ],
  disclaimer: "No advice.",
};

test("the House's view is told section by section", async () => {
  standInHouse({ [ROUTE]: view });
  await render(<MarketIntelPanel />);
  await expect.element(text("No advice.")).toBeVisible();
  // Indexes come before shares although the view lists the tape first, and symbols are put in
  // capitals.
  expect(rowsOf("Shares and indexes")).toEqual([
    ["", "LAST", "1D", "1M", "3M"],
    ["DXRE Real estate", "12.3K", "—", "—", "—"],
    ["OSTR Ostara", "7.42", "▲0.00%", "▼2.50%", "—"],
  ]);
  // The null high_cagr_pct gives way to high_pct, and -1.25 is rounded to "-1.3%". An empty area
  // still gets a row, of dashes.
  expect(rowsOf("Growth by area").slice(1)).toEqual([
    ["Marina", "0.0%", "+6.0%", "-1.3%"],
    ["—", "—", "—", "—"],
  ]);
  // Only the trend is given, so the section stays with a dash for the rate and no change over the
  // year.
  await expect.element(page.getByRole("region", { name: "RATES" })).toHaveTextContent(/DRIVER—The dirham/);
  const activity = page.getByRole("region", { name: "DLD VELOCITY" });
  // The end of the pattern proves that the empty off_plan and by_area add no facts after the
  // month.
  await expect.element(activity).toHaveTextContent(/REGISTERED SALES12.4KMONTHNovember$/);
  expect(text(/^Point/).elements()).toHaveLength(8);
  expect(
    page
      .getByRole("link")
      .elements()
      .map((link) => link.textContent),
  ).toEqual(["t".repeat(60)]);
  await expect.element(text("Odd")).toBeVisible();
});

test("the last view stays while it is refreshed, and goes when that fails", async () => {
  const next = heldAnswer();
  // Taken one by one, a request each: the first load, the failed refresh, the retry, and the last
  // refresh.
  const answers = [view, refused(500, "Not now."), refused(404, "No such thing."), {}];
  standInHouse({
    [ROUTE]: async () => {
      const answer = answers.shift() ?? {};
      // Two answers remain once the second has been taken, so just the refresh is held open, long
      // enough to see the old view beside the disabled button.
      if (answers.length === 2) await next.answer();
      return answer;
    },
  });
  await render(<MarketIntelPanel />);
  await page.getByRole("button", { name: "REFRESH" }).click();
  await expect.element(page.getByRole("button", { name: "LOADING…" })).toBeDisabled();
  await expect.element(text("No advice.")).toBeVisible();
  // Only releases the held request; what the panel receives is the 500 taken from the list.
  next.give({});
  await expect.element(page.getByRole("alert")).toHaveTextContent("The market desk could not be reached.");
  await expect.element(text("No advice.")).not.toBeInTheDocument();
  await page.getByRole("button", { name: "RETRY" }).click();
  // A 404 means the service is off, and is told without the alert that a 500 brings.
  await expect.element(text("Market intelligence is not switched on for this House yet.")).toBeVisible();
  await page.getByRole("button", { name: "REFRESH" }).click();
  await expect.element(text(/not switched on/)).not.toBeInTheDocument();
});
