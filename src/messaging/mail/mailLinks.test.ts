/*
 * Checks that a link comes back unchanged if it may be offered, and as undefined if not.
 */
import { expect, test } from "vitest";
import { safeComposeLink, safeMailLink } from "./mailLinks";

// Refused are spaces and quotes, a host that only begins like the right one, another path, and
// another scheme.
test.each([
  ["https://mail.google.com/mail/?view=cm&to=desk@zorvqent.example", true],
  ["https://outlook.live.com/mail/0/deeplink/compose?subject=Deed", true],
  ["https://mail.google.com/mail/?view=cm&to=a b", false],
  ['https://mail.google.com/mail/?view=cm&to="><script>', false],
  ["https://mail.google.com.example/mail/?view=cm&to=a", false],
  ["https://mail.google.com/mail/u/0", false],
  ["javascript:alert(1)//https://mail.google.com/mail/?view=cm&", false],
])("%j is offered for writing: %j", (link, isOffered) => {
  expect(safeComposeLink(link)).toBe(isOffered ? link : undefined);
});

// Any path will do here, but the host must match exactly, without a user name, over https.
test.each([
  ["https://mail.google.com/mail/u/0/#inbox/1", true],
  ["https://outlook.office365.com/mail/inbox/id/1", true],
  ["http://mail.google.com/mail/u/0", false],
  ["https://mail.google.com.example/mail/u/0", false],
  ["https://nadia@mail.google.com/mail/u/0", false],
  ["https://mail.google.com/mail/u/0?a='b", false],
  ["/mail/u/0", false],
])("%j is offered for reading: %j", (link, isOffered) => {
  expect(safeMailLink(link)).toBe(isOffered ? link : undefined);
});
