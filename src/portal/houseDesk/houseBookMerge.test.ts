/*
 * Merges stubbed customer and product lists into a fresh book and checks which side wins for each
 * field. The helper sets up both answers before merging and returns the record afterwards, so
 * every call starts from the seed.
 */
import { expect, test } from "vitest";
import { refused, standInHouse } from "../../session/standInHouse";
import { createDeskBook } from "./deskBook";
import { mergeHouseBook } from "./houseBookMerge";

const mergedWith = async (customers: object, products: object) => {
  standInHouse({ "GET /customers": customers, "GET /products": products });
  const book = createDeskBook();
  await mergeHouseBook(book, new AbortController().signal);
  return book.get();
};

test("the House's clients and homes join the book, and keep what only the book knows of them", async () => {
  const home = { title: "Frond House", cls: "property", basis: "Listed", status: "MATCHING" };
  // The empty customer has no id and must not become a client.
  const { clients, inventory } = await mergedWith(
    [{ id: "CL-9", name: "Layla Haddad", kyc: "VERIFIED" }, { id: "CL-001", tier: "III", interests: ["land"] }, {}],
    [
      { id: "INV-91", cls: "land", specs: "{broken", customerIds: ["CL-9"] },
      { id: "ZQ-1", ...home, specs: '{"units":"12"}', customerIds: ["CL-9"] },
    ],
  );
  expect(clients.map(({ id }) => id)).toEqual(["CL-001", "CL-002", "CL-003", "CL-9"]);
  // The House's tier and interests replace the book's, while name and joining date, which it
  // didn't send, stay.
  expect(clients[0]).toMatchObject({ name: "N. Rahimi", tier: "III", interests: ["land"], joined: "2026-03" });
  expect(clients[3]).toMatchObject({ name: "Layla Haddad", kyc: "VERIFIED", ceiling: 0, interests: [] });
  // Specs that aren't valid JSON don't stop the merge, and the book's own list of pushed clients
  // outlasts the House's "CL-9".
  expect(inventory[1]).toMatchObject({ status: "LIVE", units: 1, kind: "SINGLE ASSET", pushed: ["CL-001"] });
  // A new home takes its units from the specs, where the text "12" becomes the number 12.
  expect(inventory[2]).toMatchObject({ ...home, units: 12, kind: "PROJECT ALLOCATION", pushed: ["CL-9"] });
});

test("one list that can't be had doesn't keep the other away", async () => {
  const { clients, inventory } = await mergedWith(refused(500, "Not now."), [{ id: "ZQ-1" }]);
  expect([clients.length, inventory.length]).toEqual([3, 3]);
  // An answer that is an object and not a list adds no clients.
  expect((await mergedWith({ customers: [] }, [])).clients).toHaveLength(3);
});
