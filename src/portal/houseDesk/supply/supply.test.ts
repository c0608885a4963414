/*
 * Checks the path of supply from a drafted description to a numbered, pushed item, and the margin
 * figures of a deal. Replies are given as fixed strings and books are made afresh in each test, so
 * no test depends on another. Several expected values come from the seeded book, and change with
 * its first deal or the number of its items.
 */
import { expect, test } from "vitest";
import { createDeskBook } from "../deskBook";
import { dealMargin, shareText } from "../registers/dealMargin";
import { basisIn, filledIn, readStructured } from "./structureSupply";
import { feedInventory, pushTo } from "./supplyActions";
import { matchingClients } from "./supplyMatching";

const client = (id: string, interests: string[], kyc: string) => ({
  ...{ id, name: id, tier: "I", ceiling: 0, budget: "", joined: "" },
  ...{ interests, kyc },
});

test("supply is offered to whom it suits, verified clients first", () => {
  const clients = [
    client("A", ["development"], "REVIEW"),
    client("B", ["land"], "VERIFIED"),
    client("C", ["offplan"], "VERIFIED"),
  ];
  const found = matchingClients({ cls: "offplan" }, clients).map(({ client: { id }, score }) => [id, score]);
  // A is listed first but comes second, being under review. Its "development" counts as a fit for
  // "offplan", while B's "land" does not.
  expect(found).toEqual([
    ["C", 0.94],
    ["A", 0.61],
  ]);
});

// The rows cover a renamed class, an unknown one, stray quotes and code fences, an item ahead of
// the words, a broken item and none at all.
test.each([
  [
    '"Launch −11%"\n§ITEM§{"title":"Marsa Tower","cls":"development"}',
    { basis: "Launch −11%", title: "Marsa Tower", cls: "offplan" },
  ],
  ['Frond plot\n§ITEM§{"title":"Frond","cls":"villa"}', { basis: "Frond plot", title: "Frond" }],
  [
    '```\n**Frond plot**\n```\n```json\n§ITEM§{"title":"The "Frond"","cls":"land",}\n```\nAnything else?',
    { basis: "Frond plot", title: 'The "Frond"', cls: "land" },
  ],
  ['§ITEM§{"title":"Frond","cls":"land"}\nFrond plot', { basis: "Frond plot", title: "Frond", cls: "land" }],
  ["Frond plot\n§ITEM§{broken", { basis: "Frond plot" }],
  ["Only words", { basis: "Only words" }],
])("reads what the House makes of a description: %s", (reply, structured) => {
  // A row names just the fields it expects; the others must come out undefined.
  expect(readStructured(reply)).toEqual({ title: undefined, cls: undefined, ...structured });
});

test("the mark is never seen, also half arrived", () => {
  for (const revealed of ["Launch", "Launch \n§", "Launch\n§ITE", "Launch\n§ITEM§{"]) {
    expect(basisIn(revealed)).toBe("Launch");
  }
});

test("the House fills in its own words anew, and none over an officer's", () => {
  const nothing = { title: "", basis: "" };
  const first = filledIn({ ...nothing, cls: "property", drafted: nothing }, { title: "Marsa", basis: "Launch −11%" });
  // The title was edited after the first draft and the basis was not, so only the basis gives way.
  const second = filledIn(
    { ...first, title: "Marsa, block B" },
    { title: "Marsa Tower", basis: "12 units", cls: "offplan" },
  );
  expect(second).toMatchObject({ title: "Marsa, block B", basis: "12 units", cls: "offplan" });
  // A draft that finds nothing must leave the form as it was.
  expect(filledIn(second, { basis: "" })).toEqual(second);
});

test("each item has a number of its own, and is offered to a client once", () => {
  const book = createDeskBook();
  // With two items the count gives 92 + 2 = 94, so renaming the first to INV-94 forces the step to
  // 95.
  book.change(({ inventory }) => ({ inventory: inventory.map((item, at) => (at ? item : { ...item, id: "INV-94" })) }));
  feedInventory(book, "Marsa Tower", "offplan", "Launch −11%");
  expect(book.get().inventory.at(-1)?.id).toBe("INV-95");
  // The second push to CL-002 moves it to the end of the list and adds no duplicate.
  for (const clientId of ["CL-002", "CL-003", "CL-002"]) pushTo(book, "INV-95", clientId);
  expect(book.get().inventory.at(-1)).toMatchObject({ status: "LIVE", pushed: ["CL-003", "CL-002"] });
  expect(book.get().pushedFeed["CL-002"]).toEqual(["INV-95"]);
});

test("what the House keeps of a deal", () => {
  const [deal] = createDeskBook().get().deals;
  if (!deal) throw new Error("The book has no deal.");
  const figures = dealMargin(deal);
  // 600,000 of 8,875,500 is 6.76%, shown as "6.8%".
  expect([figures?.margin, shareText(figures?.share ?? null)]).toEqual([600_000, "6.8%"]);
  // A total of 0 still gives figures, but no share, as there is nothing to divide by.
  expect(dealMargin({ ...deal, quote: { lines: [], total: 0, status: "confirmed" } })?.share).toBeNull();
});
