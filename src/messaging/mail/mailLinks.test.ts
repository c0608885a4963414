import { expect, test } from "vitest";
import { safeComposeLink } from "./mailLinks";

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
