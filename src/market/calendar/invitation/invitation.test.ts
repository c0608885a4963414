/*
 * Reads the text of invitationText back, first line by line for an entry full of line breaks and
 * separators, then only its two times.
 */
import { expect, test } from "vitest";
import { invitationText } from "./invitationText";

test("an invitation holds one event, and nothing that a title writes into it", () => {
  const text = invitationText({
    id: "AP-12",
    title: "Deeds\r\nEND:VEVENT",
    location: "Dubai\nMarina, C:\\2; left",
    start: "2026-03-12T15:00:00+04:00",
    end: "2026-03-12T16:00:00+04:00",
  });
  const lines = text.split("\r\n");
  // Eleven fixed lines and one for the place; an unescaped break in the title would make a
  // thirteenth.
  expect(lines).toHaveLength(12);
  expect(lines.slice(4, 11)).toEqual([
    expect.stringMatching(/^UID:AP-12@\S+$/),
    expect.stringMatching(/^DTSTAMP:\d{8}T\d{6}Z$/),
    "DTSTART:20260312T110000Z",
    "DTEND:20260312T120000Z",
    "SUMMARY:Deeds\\nEND:VEVENT",
    "LOCATION:Dubai\\nMarina\\, C:\\\\2\\; left",
    "END:VEVENT",
  ]);
});

test("without a readable time it has one all the same", () => {
  const times = (item: object) => invitationText({ id: "AP-1", ...item }).match(/(?<=DT(?:START|END):)\S+/g);
  expect(times({ start: "later" })).toEqual(["20260101T100000Z", "20260101T100000Z"]);
  // Without an end the start serves for both, and midnight at +04:00 is 20:00 UTC the day before.
  expect(times({ start: "2026-03-12T00:00:00+04:00" })).toEqual(["20260311T200000Z", "20260311T200000Z"]);
});
