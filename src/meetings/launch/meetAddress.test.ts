/*
 * Checks how a meeting's link is read and where its way back may lead. Return addresses are judged
 * after the browser's own URL parsing, so that odd spellings count as what they resolve to.
 */
import { expect, test } from "vitest";
import { meetReturnTarget, readMeetAddress } from "./meetAddress";

const site = { origin: "https://client.house.example", hostname: "client.house.example" };

// A backslash counts as a slash and a tab is dropped, so both spellings name another host.
// "/x/../meet/other" resolves to another meeting, and "/.//evil.example" to a path with two
// leading slashes.
test.each([
  ["/desk/rooms?id=1", "/desk/rooms?id=1"],
  ["//evil.example/x", "/"],
  ["/\\evil.example", "/"],
  ["/\t/evil.example", "/"],
  ["https://evil.example", "/"],
  ["/meet/other?t=1", "/"],
  ["/x/../meet/other", "/"],
  ["/.//evil.example", "/"],
  ["/#token=a.b.c", "/"],
  ["/?view=calendar&sso=c1#part&zq_pkce=v1", "/?view=calendar#part"],
])("the way back to %j leads to %j", (returnTo, address) => {
  expect(meetReturnTarget(returnTo, true, site).address).toBe(address);
});

test("without a session the way back is the House's public site", () => {
  expect(meetReturnTarget("", false, site).label).toBe("← ZORV QENT PRIVATE CONCIERGE");
  expect(meetReturnTarget("", true, { ...site, hostname: "desk.house.example" }).label).toBe("← RETURN TO QENT DESK");
});

test("a link names its room, its token and perhaps a name", () => {
  const read = (path: string) => readMeetAddress(new URL(path, site.origin));
  expect(read("/meet/a%20b/x?t=k%2B1&name=%20Omar%20")).toEqual({
    roomId: "a b",
    token: "k+1",
    name: "Omar",
    returnTo: "",
  });
  expect(read("/meet/?t=1").roomId).toBe("");
});
