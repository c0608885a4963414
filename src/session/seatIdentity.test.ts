/*
 * Checks which changes of a stored token mean another seat, a sign-out or nothing, using tokens
 * put together from plain claims.
 */
import { expect, test } from "vitest";
import { seatChangeKind, seatIdentity, tokenRole } from "./seatIdentity";

/**
 * Only the middle part is read for the seat, so another signature with the same claims makes a
 * renewed token.
 */
const token = (claims: unknown, signature = "s") =>
  `h.${Buffer.from(JSON.stringify(claims)).toString("base64url")}.${signature}`;

const client = token({ sub: "acc-1", role: "client" });

test.each([
  ["nobody was signed in", "", client, undefined],
  ["nothing is stored at all", null, null, undefined],
  ["the seat's token was renewed", client, token({ sub: "acc-1", role: "client" }, "newer"), undefined],
  ["the same person took another seat", client, token({ sub: "acc-1", role: "broker" }), "switched"],
  ["another person took a seat of the same role", client, token({ sub: "acc-2", role: "client" }), "switched"],
  [
    "another person took it whose id is a number",
    token({ sub: 7, role: "client" }),
    token({ sub: 8, role: "client" }),
    "switched",
  ],
  ["the seat signed out", client, null, "signed_out"],
  ["an unreadable token stayed", "opaque", "opaque", undefined],
  ["an unreadable token changed", "opaque", "opaque-2", "switched"],
  ["a token without a name changed", token({ org_id: "a" }), token({ org_id: "b" }), "switched"],
])("%s", (_what, before, after, kind) => {
  // Without a person and a role the identity is `raw:` and the whole token, so any change of such
  // a token is a switch. An empty identity before means that there was no seat to lose.
  expect(seatChangeKind(before, after)).toBe(kind);
});

test("a seat is its person and role", () => {
  // The bar stays when the person is missing, while a value that isn't a text gives no seat.
  expect([seatIdentity(client), seatIdentity(token({ role: "client" })), seatIdentity(7)]).toEqual([
    "acc-1|client",
    "|client",
    "",
  ]);
  expect([tokenRole(client), tokenRole("opaque"), tokenRole(null)]).toEqual(["client", "", ""]);
});
