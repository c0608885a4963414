/*
 * Pins down the helpers that fill in a reply, print a date and explain a closed inbox, calling
 * each directly with plain values and no network.
 */
import { expect, test } from "vitest";
import { HouseRefusal } from "../../../session/requests/askHouse";
import { buildReplyRecipients, formatInboxTime, whyClosed } from "./businessMail";

const letter = {
  subject: "Keys",
  from: { name: "A", address: "a@x.example" },
  to: ["Me@X.example", "b@x.example"],
  cc: ["me@x.example", "c@x.example", "b@x.example"],
};

test.each([
  ["reply", "Keys", { to: ["a@x.example"], cc: [], subject: "Re: Keys" }],
  ["reply_all", "RE: Keys", { to: ["a@x.example", "b@x.example"], cc: ["c@x.example"], subject: "RE: Keys" }],
  ["forward", "FW: Keys", { to: [], cc: [], subject: "FW: Keys" }],
  ["forward", "Re: Keys", { to: [], cc: [], subject: "Fwd: Re: Keys" }],
] as const)("%s to %j", (kind, subject, expected) => {
  expect(buildReplyRecipients(kind, { ...letter, subject }, "me@x.EXAMPLE")).toEqual(expected);
});

test("dates are told on the House's clock, however the mailbox writes them", () => {
  // 08:05 at +0000 is printed as 12:05, four hours on.
  expect(formatInboxTime("Tue, 1 Dec 2026 08:05:00 +0000")).toBe("2026-12-01 12:05");
  // Unreadable dates are cut to 16 characters.
  expect(formatInboxTime("some time in December")).toBe("some time in Dec");
});

test("a mailbox that isn't switched on says where to do so; one that isn't the member's says nothing", () => {
  expect(whyClosed(new HouseRefusal("turn on business inbox", 409))).toContain("on your mailbox card");
  expect(whyClosed(new HouseRefusal("Paused.", 409))).toBe("Paused.");
  expect(whyClosed(new HouseRefusal("No.", 403))).toBe("");
  expect(whyClosed(new HouseRefusal("Later.", 503))).toBeUndefined();
});
