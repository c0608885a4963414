/*
 * Checks how viewing times are built, split and worded on Dubai's clock, with the present held at
 * a moment when Dubai and UTC are on different days.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { buildViewingWindow, formatViewingWindow, splitDubaiDateTime } from "./viewingTimes";

// This is 01:00 on 1 January 2027 in Dubai, so tomorrow there is 2 January; reckoned in UTC it
// would be the 1st.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-12-31T21:00:00Z") }));
afterEach(() => void vi.useRealTimers());

// The third day fails the pattern and its 5 minutes are raised to 15. The fourth fits the pattern
// but is no real date, so its 23:30 is dropped too, and 0 minutes means the usual 60.
test.each([
  ["", "Private Evening Viewing", undefined, "2027-01-02T18:30", "2027-01-02T19:30"],
  ["2026-12-31", "23:30", undefined, "2026-12-31T23:30", "2027-01-01T00:30"],
  ["2026-02-30x", "noon", 5, "2027-01-02T10:00", "2027-01-02T10:15"],
  ["2026-13-40", "23:30", 0, "2027-01-02T10:00", "2027-01-02T11:00"],
])("%j at %s lasts on the House's clock", (day, slot, minutes, start, end) => {
  expect(buildViewingWindow(day, slot, minutes)).toEqual({ start: `${start}:00+04:00`, end: `${end}:00+04:00` });
});

test("a time is read and told as the House has it", () => {
  expect(splitDubaiDateTime("2027-01-05T21:15:00Z")).toEqual({ day: "2027-01-06", time: "01:15" });
  expect(splitDubaiDateTime("soon")).toEqual({ day: "2027-01-02", time: "10:00" });
  expect(formatViewingWindow("2026-09-05T06:00:00Z")).toBe("Sat, 05 Sep 2026, 10:00 GST");
  expect(formatViewingWindow(undefined, "2026-09-05T06:00:00Z")).toBe("Pending schedule");
});
