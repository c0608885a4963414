/*
 * Checks the line under the greeting by running small lists through briefingOf and briefingLine,
 * then the name a client is greeted by.
 */
import { expect, test } from "vitest";
import { briefingLine, briefingOf, greetingName } from "./briefingLists";

/**
 * Each status becomes one room whose id is its position: rooms("signed", "completed") has the ids
 * 0 and 1.
 */
const rooms = (...statuses: string[]) => ({ rooms: statuses.map((status, id) => ({ id, status })) });
const sale = (status: string, deed_verification_status: string) => ({
  disposals: [{ active: true, status, deed_verification_status }],
});
/**
 * The lists count as read here, so a bare "Your briefing" in the table can come only from
 * isUncertain.
 */
const lineOf = (lists: Parameters<typeof briefingOf>[0]) => briefingLine(briefingOf(lists), true);

test.each([
  [rooms("signing"), "Your briefing · 1 item awaiting you"],
  [
    { invitations: [{ status: "sent" }, { status: "viewed" }, { status: "passed" }] },
    "Your briefing · 2 items awaiting you",
  ],
  [{ disposals: [{ active: true, signable: true }, { signable: true }] }, "Your briefing · 1 item awaiting you"],
  // However many messages are unread, they are one thing to see to.
  [
    { invitations: [{ status: "sent" }], conversations: [{ unread: 2 }, { unread: 1 }, { unread: 0 }] },
    "Your briefing · 2 items awaiting you",
  ],
  [rooms("signed", "completed", "closing"), "Your briefing · nothing requires you today"],
  // A deposit may be due, an offer may wait.
  [rooms("deposit_pending"), "Your briefing"],
  [rooms("pending_house_acceptance"), "Your briefing"],
  [sale("listed", "verified"), "Your briefing"],
  [sale("submitted", "reupload_requested"), "Your briefing"],
  [sale("submitted", "pending_verification"), "Your briefing · nothing requires you today"],
])("%o", (lists, line) => {
  expect(lineOf(lists)).toBe(line);
});

test("a list that couldn't be read isn't an empty one, and a purchase that is complete is no longer in motion", () => {
  // With no lists there are 0 items and nothing is uncertain; only isRead being false keeps the
  // line from saying that nothing is required.
  expect(briefingLine(briefingOf({}), false)).toBe("Your briefing");
  // Of the three, only "signing" isn't an ended status.
  expect(briefingOf(rooms("completed", "signing", "declined")).moving).toHaveLength(1);
});

test.each([
  ["J. Haddad", "J. Haddad"],
  ["Layla Haddad", "Layla"],
])("%s is greeted as %s", (name, greeted) => {
  // "J." has two characters, too few to stand alone, so the whole name is used.
  expect(greetingName(name)).toBe(greeted);
});
