/*
 * Pins down how dates and times are written and read on the House's clock, four hours ahead of
 * UTC, whatever zone the value or the device has.
 */
import { expect, test } from "vitest";
import {
  dateWriter,
  formatDubaiDate,
  formatIsoMinute,
  formatMonth,
  formatUtcMinute,
  houseDayAndTime,
  houseInstant,
  houseTimeText,
} from "./houseTime";

// 22:30 UTC is 02:30 on the next day there. Text that is no date is cut to ten characters.
test.each([
  ["2026-07-04T22:30:00Z", "05 Jul 2026"],
  [Date.UTC(2026, 8, 9), "09 Sep 2026"],
  ["to be agreed with the seller", "to be agre"],
  ["", ""],
  [null, ""],
])("the House writes %j as %j", (value, expected) => {
  expect(formatDubaiDate(value)).toBe(expected);
});

// A time without a zone is already the House's and stays; one with a zone is moved. A bare date
// gets no time.
test.each([
  ["2026-12-23T21:03:59Z", "2026-12-24 01:03"],
  ["2026-12-24T10:00", "2026-12-24 10:00"],
  ["2026-12-24T10:00:00+04:00", "2026-12-24 10:00"],
  ["2026-12-23T21:03:59.123456+00:00", "2026-12-24 01:03"],
  ["2026-12-24", "2026-12-24"],
  ["soonZ", "soonZ"],
])("to the minute %j is %j on the House's clock", (value, expected) => {
  expect(formatIsoMinute(value)).toBe(expected);
});

// By default these languages would count years in their own calendars, in Thai 2569 for 2026.
test.each([
  ["fa-IR", "\u2068دسامبر ۲۰۲۶\u2069"],
  ["th-TH", "ธันวาคม 2026"],
])("a device in %s names the months and years that the House means", (language, written) => {
  const write = dateWriter(language, { month: "long", year: "numeric" });
  expect(write(new Date("2026-12-02T08:00:00Z")).replace("ค.ศ. ", "")).toBe(written);
});

// Here a time without a zone is taken as UTC, unlike in `formatIsoMinute`.
test.each(["2026-12-23T21:03:59Z", "2026-12-24T01:03:59+04:00", "2026-12-23T21:03"])(
  "labelled UTC, %j is in UTC",
  (value) => {
    expect(formatUtcMinute(value)).toBe("2026-12-23 21:03 UTC");
  },
);

test("a register's month reads as a person writes it, and any other label stands", () => {
  expect(["2026-09", "2025-12", "2026-13", "Dubai Marina"].map(formatMonth)).toEqual([
    "Sep 2026",
    "Dec 2025",
    "2026-13",
    "Dubai Marina",
  ]);
});

// Half past midnight lies on the day before in UTC, so the way back must restore the day, too.
test.each([
  ["2026-12-24", "00:30", "2026-12-23T20:30:00.000Z"],
  ["2026-07-04", "18:00", "2026-07-04T14:00:00.000Z"],
])("%s at %s on the House's clock is one instant, wherever the member is", (day, time, iso) => {
  const instant = houseInstant(day, time);
  expect(instant.toISOString()).toBe(iso);
  expect(houseTimeText(instant)).toBe(`${day}T${time}:00+04:00`);
  expect(houseDayAndTime(instant)).toEqual({ day, time });
});
