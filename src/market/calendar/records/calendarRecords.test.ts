/*
 * Pins down how entries are put on the House's clock, laid on days and merged from several lists.
 * Plain objects go in and no request is made. The merging functions normalize what they get, so
 * raw entries will do there, and daysSpanned reads raw times itself.
 */
import { expect, test } from "vitest";
import { toHouseTime } from "../../../ui/formats/houseTime";
import { daysSpanned, dayTitle, monthGrid } from "./calendarDays";
import { mergeHouseEvents, normalizeCalendarItem, splitHouseAndPersonal } from "./calendarItem";

test.each([
  ["2026-11-15", "2026-11-15T00:00:00+04:00"],
  ["2026-11-15 09:30", "2026-11-15T09:30:00+04:00"],
  ["2026-11-15T09:30:00.000+04:00", "2026-11-15T09:30:00+04:00"],
  ["2026-11-15T09:30:20+0400", "2026-11-15T09:30:20+04:00"],
  ["2026-11-15T22:00:00Z", "2026-11-16T02:00:00+04:00"],
  ["2026-11-15T10:00:00-04:00", "2026-11-15T18:00:00+04:00"],
  ["later", "later"],
  ["", ""],
])("%j is %j on the House's clock", (given, written) => {
  const { isoNormalized } = toHouseTime(given);
  expect(isoNormalized).toBe(written);
  // Entries that were merged are normalized again by splitHouseAndPersonal, so a second pass must
  // change nothing.
  expect(toHouseTime(isoNormalized).isoNormalized).toBe(written);
});

test.each([
  ["to midnight", { start: "2026-12-24T22:00", end: "2026-12-25T00:00" }, ["2026-12-24"]],
  ["all day", { start: "2026-12-24T22:00", end: "2026-12-25T00:00", all_day: true }, ["2026-12-24", "2026-12-25"]],
  [
    "over two nights",
    { start: "2026-12-30T09:00", end: "2027-01-01T09:00" },
    ["2026-12-30", "2026-12-31", "2027-01-01"],
  ],
  ["backwards", { start: "2026-12-24T09:00", end: "2026-12-20T09:00" }, ["2026-12-24"]],
  ["without a day", { title: "?" }, []],
])("an entry %s lies on its days", (_how, item, days) => {
  // An end at 00:00 takes the last day off, except with all_day, where the end's date counts in
  // full.
  expect(daysSpanned(item)).toEqual(days);
});

test("a block of ninety days is drawn on 62", () => {
  expect(daysSpanned({ start: "2026-01-01", end: "2026-03-31" })).toHaveLength(62);
});

test("an appointment never stands beside its copies, but a copy outlives its cancelled appointment", () => {
  const copy = { id: "g1", title: "Copy", start: "2026-12-24T10:00:00Z" };
  const appointment = { id: "AP-1", google_event_id: "g1", start: "2026-12-24T14:00" };
  const titles = (status: string) => mergeHouseEvents([copy], [{ ...appointment, status }]).map(({ id }) => id);
  // A cancelled appointment is dropped before its google_event_id is collected, so nothing holds
  // g1 back.
  expect([titles("confirmed"), titles("Cancelled")]).toEqual([["AP-1"], ["g1"]]);
  const personal = [{ id: "p1", linked_appointment_id: "AP-1" }, { id: "AP-1" }, { id: "p2" }];
  // Here p1 goes by its linked_appointment_id, the second AP-1 by its own id.
  expect(splitHouseAndPersonal([appointment], personal).allEvents.map(({ id }) => id)).toEqual(["AP-1", "p2"]);
});

test("a month's grid begins on the Monday before it", () => {
  // For a Sunday getDay() is 0, and (0 + 6) % 7 = 6 days back from 1 March is 23 February.
  const first = (month: string) => monthGrid(new Date(`${month}-15T12:00:00`))[0]?.getDate();
  // March and November 2026 begin on a Sunday, June on a Monday.
  expect([first("2026-03"), first("2026-11"), first("2026-06")]).toEqual([23, 26, 1]);
  expect(dayTitle("2026-12-24")).toMatch(/^THURSDAY,? 24 DECEMBER 2026$/);
});

test("of thousands of accents in an entry's title thirty stay", () => {
  const { title } = normalizeCalendarItem({ title: `a${"\u0301".repeat(1500)}` });
  // The letter counts, too: one "a" and thirty accents.
  expect(title).toHaveLength(31);
});
