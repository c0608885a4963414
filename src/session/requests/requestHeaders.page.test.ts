/*
 * Checks which header wins in `portalAuthHeaders`, first with no session stored and then with one.
 */
import { afterEach, expect, test } from "vitest";
import { clearStoredSession, storeToken } from "../sessionStore";
import { portalAuthHeaders } from "./requestHeaders";

afterEach(clearStoredSession);

test("a caller's headers hold, except that the stored session replaces theirs", () => {
  const own = { authorization: "Bearer own", "X-Zorv-Portal": "2", Accept: "application/pdf" };
  expect(portalAuthHeaders(own)).toEqual(own);
  storeToken("a.b.c");
  // The lower-case `authorization` has to be gone, for `toEqual` admits no further key.
  expect(portalAuthHeaders(own)).toEqual({
    "X-Zorv-Portal": "2",
    Accept: "application/pdf",
    Authorization: "Bearer a.b.c",
  });
});
