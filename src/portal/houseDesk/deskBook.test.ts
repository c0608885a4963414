/*
 * Checks what requests and shortlisting write into a new book: deals, client lines, messages,
 * events and mandates. Every test builds its own book.
 */
import { expect, test } from "vitest";
import { createDeskBook, requestInventory, shortlistCandidate } from "./deskBook";

test("each request for something that was offered is a deal of its own, with a line to its client", () => {
  const book = createDeskBook();
  const [allocation, plot] = book.get().inventory;
  if (!allocation || !plot) throw new Error("The book has no supply.");
  const lines = [requestInventory(book, "CL-002", allocation), requestInventory(book, "CL-001", plot)];
  const { deals, threads, events } = book.get();
  // New ids are numbered from the count of deals, so this also guards against a clash with the
  // seeded ones.
  expect(new Set(deals.map(({ id }) => id)).size).toBe(deals.length);
  expect(deals.slice(-2)).toMatchObject([
    { clientId: "CL-002", state: "requested", structure: "PRINCIPAL · SIMULTANEOUS CLOSING" },
    { clientId: "CL-001", state: "requested", structure: "PRINCIPAL TRADE" },
  ]);
  // Index 0 pairs with the deal at -2 and index 1 with the one at -1.
  expect(threads.slice(-2).map(({ id, dealRef }) => [id, dealRef])).toEqual(
    lines.map((line, at) => [line, deals.at(at - 2)?.id]),
  );
  expect(book.messagesOf(lines[1] ?? "").all()).toMatchObject([{ text: expect.stringContaining(plot.title) }]);
  expect(events.filter(({ type }) => type === "candidate.requested")).toHaveLength(2);
  // A second book lacks both requests, which shows that changes never reach the shared seed.
  expect(createDeskBook().get().deals).toHaveLength(deals.length - 2);
});

test("a home is on a mandate's shortlist once", () => {
  const book = createDeskBook();
  for (const title of ["Frond plot", "Frond plot, again"]) {
    shortlistCandidate(book, "CL-001", "M-1041", { id: "INV-91", title });
  }
  // The second candidate has the same id, so the first title stays.
  expect(book.get().mandates).toMatchObject([{ id: "M-1041", shortlist: [{ id: "INV-91", title: "Frond plot" }] }]);
});
