import { expect, test } from "vitest";
import { decodeTokenPayload } from "./sessionStore";

const segment = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");

test.each([
  [
    "claims with letters outside ASCII",
    `x.${segment({ sub: "زايد", role: "client" })}.y`,
    { sub: "زايد", role: "client" },
  ],
  ["no token", "", {}],
  ["one segment", "abc", {}],
  ["a segment that is no JSON", "a.b$.c", {}],
  ["a list instead of claims", `a.${segment([1])}.c`, {}],
])("reads the claims of a token: %s", (_what, token, claims) => {
  expect(decodeTokenPayload(token)).toEqual(claims);
});
