/*
 * Takes one deal through its actions on a fresh book and checks the deal, the client's line and
 * the ledger after them. Before each test a client requests the first item of supply, and the
 * helpers read the book anew on each call because changes replace its records. Timers are fake,
 * since a seller's answer comes 1200 ms after an offer.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeskBook, type DeskBook, requestInventory } from "../deskBook";
import { acceptQuote, acceptTerms, clearGate, confirmQuote, sendOffer } from "./dealActions";
import { settlementCostLines } from "./deskDeals";

let book: DeskBook;
let id: string;
const deal = () => book.get().deals.find((each) => each.id === id);
const line = () => book.messagesOf(`TH-${id}`).all();
const told = () =>
  book
    .get()
    .events.filter(({ detail }) => detail.startsWith(id))
    .map(({ type, actor }) => `${type} ${actor}`);

beforeEach(() => {
  vi.useFakeTimers();
  book = createDeskBook();
  const [item] = book.get().inventory;
  if (!item) throw new Error("The book has no supply.");
  // The request answers with the line's id, which is the deal's id behind "TH-".
  id = requestInventory(book, "CL-002", item).replace("TH-", "");
});
afterEach(() => void vi.useRealTimers());

test("a request becomes a settled deal, step by step, and its client reads each step once", () => {
  const lines = settlementCostLines("property", 8_500_000);
  confirmQuote(book, id, lines, 8_875_500);
  // The basis is 90% of the first cost line: 8_500_000 × 0.9 = 7_650_000.
  expect(deal()).toMatchObject({ state: "quote_confirmed", basisCost: 7_650_000, quote: { status: "confirmed" } });
  expect(line().at(-1)).toMatchObject({ card: { type: "quote", dealId: id } });

  acceptQuote(book, id);
  expect(deal()?.gates).toHaveLength(5);
  for (const at of [0, 1, 2, 3, 4]) clearGate(book, id, at);
  // Repeating a cleared gate or an acceptance must change nothing; the counts below would
  // otherwise be higher.
  clearGate(book, id, 4);
  acceptQuote(book, id);
  expect(deal()).toMatchObject({ state: "settled", settledTs: expect.any(Number) });
  expect(line()).toHaveLength(4);
  // Of the four messages only the quote and the settlement count as unread; the request and the
  // acceptance are told silently.
  expect(book.get().threads.find((thread) => thread.id === `TH-${id}`)?.unread).toBe(2);
  expect(told().slice(-3)).toEqual([
    expect.stringContaining("gate.cleared Desk"),
    expect.stringContaining("gate.cleared Desk"),
    "deal.settled SYSTEM",
  ]);
  expect(book.get().events.some(({ type }) => type === "message.sent")).toBe(false);
});

test("a seller answers an offer, unless terms are locked by then", () => {
  sendOffer(book, id, 7_600_000, "Position supported by valuation");
  vi.advanceTimersByTime(1200);
  // The counter is 4.5% above the offer: 7_600_000 × 1.045 = 7_942_000.
  expect(deal()?.offers).toMatchObject([{ dir: "out" }, { dir: "in", amount: 7_942_000 }]);

  sendOffer(book, id, 7_900_000, "Final");
  // Terms are locked before the 1200 ms pass, so the pending answer finds an agreed amount and
  // adds no fourth offer.
  acceptTerms(book, id, 7_900_000);
  vi.advanceTimersByTime(1200);
  expect(deal()).toMatchObject({ offers: { length: 3 }, basisCost: 7_900_000 });
  confirmQuote(book, id, settlementCostLines("property", 8_500_000), 8_875_500);
  // A basis that is already set outlasts the quote, which would have made it 7_650_000.
  expect(deal()?.basisCost).toBe(7_900_000);
});
