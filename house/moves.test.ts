/*
 * Checks with a small table of lamps that a move and its effect succeed or fail as one. The same
 * records are listed after a failed move, after a successful one and after a move without an
 * effect.
 */
import { expect, test } from "vitest";
import { jsonRecords } from "./jsonRecords";
import { movesOf } from "./moves";
import { openTestHouse } from "./testHouse";

test("a move whose effect fails leaves its record and everything else as they were", async () => {
  const { house, close } = await openTestHouse();
  const lamps = jsonRecords<{ status: "dark" | "lit" }>("lamp");
  const moves = movesOf({
    path: "lamps",
    title: "Lamps",
    records: lamps,
    entry: () => ({ title: "A lamp", line: "" }),
    moves: {
      dim: { from: ["lit"], to: "dark" },
      light: {
        from: ["dark"],
        to: "lit",
        // The effect adds a lamp before it throws, so the test also covers undoing a write, not
        // just the status.
        effect: ({ store }, _lamp, { fuse }) => {
          lamps.create(store, { status: "lit" });
          if (fuse === "blown") throw new Error("The fuse has blown.");
        },
      },
    },
  });
  const { id } = lamps.create(house.store, { status: "dark" });
  expect(() => moves.make(house, id, "light", { fuse: "blown" })).toThrow("The fuse has blown.");
  // An array must match in length too, so the lamp from the failed effect can't be there.
  expect(moves.list(house.store)).toMatchObject([
    { record: { id, status: "dark" }, open: [{ name: "light", to: "lit" }] },
  ]);
  moves.make(house, id, "light");
  // The newest comes first: the lamp that the effect made, then the one that was moved.
  expect(moves.list(house.store)).toMatchObject([
    { open: [{ name: "dim", to: "dark" }] },
    { record: { id, status: "lit" } },
  ]);

  // Without an effect a move changes the status alone.
  moves.make(house, id, "dim");
  expect(lamps.find(house.store, id)?.status).toBe("dark");
  await close();
});
