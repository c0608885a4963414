/*
 * Checks how itemsByDay spreads entries over days, with a trip across New Year that is listed
 * twice.
 */
import { expect, test } from "vitest";
import { itemsByDay } from "./calendarWindow";

test("an entry stands on each of its days once, the earliest first", () => {
  const trip = { id: "b1", start: "2026-12-30T00:00:00+04:00", end: "2027-01-01T23:59:59+04:00", all_day: true };
  const late = { id: "AP-1", start: "2026-12-31T18:00:00+04:00", end: "2026-12-31T19:00:00+04:00" };
  const early = { ...late, id: "AP-2", start: "2026-12-31T09:00:00+04:00" };
  const days = itemsByDay([late, early, trip, trip]);
  // Days come in the order they were first met. The trip began the day before, so it leads on the
  // 31st.
  expect([...days].map(([day, items]) => [day, items.map(({ id }) => id)])).toEqual([
    ["2026-12-31", ["b1", "AP-2", "AP-1"]],
    ["2026-12-30", ["b1"]],
    ["2027-01-01", ["b1"]],
  ]);
});
