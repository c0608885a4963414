import { expect, test } from "vitest";
import type { Seat } from "./accounts";
import { jsonRecords, jsonRecordTables } from "./jsonRecords";
import { openStore } from "./store";

interface Key {
  id: string;
  account_id: string;
  opens: string;
  lent?: { to: string };
}

test("a record comes back as it was kept, to its own seat and its own kind alone", () => {
  const store = openStore(":memory:");
  jsonRecordTables(store);
  const keys = jsonRecords<Key>("key");
  const [hers, his] = ["seat_1", "seat_2"].map((account_id) => ({ account_id }) as Seat);
  const door = keys.create(store, { account_id: "seat_1", opens: "the door" });
  const safe = keys.create(store, { id: "K-1", account_id: "seat_1", opens: "the safe" });
  expect(keys.of(store, { account_id: "seat_1" })).toEqual([door, safe]);

  const lent = keys.change(store, "K-1", { lent: { to: "Omar" } });
  expect(lent).toEqual({ ...safe, lent: { to: "Omar" } });
  expect(keys.require(store, "K-1", hers)).toEqual(lent);
  expect(() => keys.require(store, "K-1", his)).toThrow("That key is no longer there.");
  expect(jsonRecords("lock").find(store, "K-1")).toBeUndefined();
  expect(() => keys.create(store, { id: "K-1", account_id: "seat_2", opens: "nothing" })).toThrow();
});
