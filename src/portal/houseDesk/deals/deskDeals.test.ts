/*
 * Checks the pure rules on deals: the cost stack by class, how urgent a deal is, and whether it
 * may close by itself. The latter two start from a seeded deal that has a quote, and each case
 * overrides only the fields it is about.
 */
import { expect, test } from "vitest";
import { createDeskBook } from "../deskBook";
import { attentionFor, settlementCostLines, tierOf } from "./deskDeals";

const { deals, clients } = createDeskBook().get();
const [villa] = deals;
if (!villa?.quote) throw new Error("The book has no deal with a figure.");
const { quote } = villa;

// For offplan, 495_000 + 19_800 + 8_500 + 5_200 + 2_600 = 531_100.
test.each([
  ["property", 8_500_000, 8_875_500, 5],
  ["offplan", 495_000, 531_100, 5],
  ["development", 495_000, 531_100, 5],
  ["land", 276_500, 310_060, 6],
])("what a deal costs in all: %s", (cls, base, total, count) => {
  const lines = settlementCostLines(cls, base);
  expect([lines.reduce((sum, [, aed]) => sum + aed, 0), lines.length]).toEqual([total, count]);
});

const gates = ["KYC / MLRO sign-off", "Funds escrowed"].map((name) => ({ name, cleared: false, by: null }));

test.each([
  [{ state: "requested" }, 3, 1],
  [{ state: "requested" }, 4, 2],
  [{ state: "quote_confirmed" }, 47, 0],
  [{ state: "quote_confirmed" }, 48, 2],
  [{ state: "in_execution", gates }, 90, 1],
  [{ state: "in_execution", gates: gates.slice(1) }, 90, 0],
  [{ state: "in_execution", gates: [] }, 90, undefined],
  [{ state: "settled", gates }, 90, undefined],
  [{ state: "declined", gates: null }, 90, undefined],
] as const)("how soon a deal needs somebody: %j, open for %i hours", (changes, hours, severity) => {
  // Undefined stands for no attention at all, which differs from severity 0. The thresholds are
  // inclusive: 4 hours is late, 3 is not.
  expect(attentionFor({ ...villa, ...changes }, hours)?.severity).toBe(severity);
});

test("a deal within its client's ceiling may be closed by itself", () => {
  const tier = (total: number, clientId = "CL-002") =>
    tierOf({ ...villa, clientId, quote: { ...quote, total } }, clients);
  // The ceiling itself still passes, one dirham more doesn't. An unknown client has a ceiling of
  // 0, so even 1 exceeds it.
  expect([tier(25_000_000), tier(25_000_001), tier(1, "CL-000")]).toEqual(["A", "B", "B"]);
});
