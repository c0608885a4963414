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
      light: {
        from: ["dark"],
        to: "lit",
        effect: ({ store }, _lamp, { fuse }) => {
          lamps.create(store, { status: "lit" });
          if (fuse === "blown") throw new Error("The fuse has blown.");
        },
      },
    },
  });
  const { id } = lamps.create(house.store, { status: "dark" });
  expect(() => moves.make(house, id, "light", { fuse: "blown" })).toThrow("The fuse has blown.");
  expect(moves.list(house.store)).toMatchObject([{ record: { id, status: "dark" }, open: ["light"] }]);
  moves.make(house, id, "light");
  expect(moves.list(house.store)).toMatchObject([{ open: [] }, { record: { id, status: "lit" }, open: [] }]);
  await close();
});
