/*
 * Checks the record store on an empty database in memory: what is created can be listed, changed
 * and fetched by its seat, and ids are kept apart by kind.
 */
import { expect, test } from "vitest";
import { jsonRecords, jsonRecordTables } from "./jsonRecords";
import { openStore } from "./store";

interface Key {
  opens: string;
  lent?: { to: string };
}

test("a record comes back as it was kept, to its own seat and its own kind alone", () => {
  const store = openStore(":memory:");
  jsonRecordTables(store);
  const keys = jsonRecords<Key>("key");
  const [hers, his] = [{ account_id: "seat_1" }, { account_id: "seat_2" }];
  const door = keys.create(store, { ...hers, opens: "the door" });
  const safe = keys.create(store, { id: "K-1", ...hers, opens: "the safe" });
  // The order is that of creation, whether the id was made up or given.
  expect(keys.of(store, hers)).toEqual([door, safe]);

  const lent = keys.change(store, "K-1", { lent: { to: "Omar" } });
  expect(lent).toEqual({ ...safe, lent: { to: "Omar" } });
  expect(keys.require(store, "K-1", hers)).toEqual(lent);
  expect(() => keys.require(store, "K-1", his)).toThrow("That key is no longer there.");
  // The id exists, but under another kind.
  expect(jsonRecords("lock").find(store, "K-1")).toBeUndefined();
  // An id is unique within its kind, even across seats.
  expect(() => keys.create(store, { id: "K-1", ...his, opens: "nothing" })).toThrow();
});
