/*
 * Checks that a client key follows one member across tabs and changes with whoever uses the
 * browser next.
 */
import { afterEach, expect, test } from "vitest";
import { clearStoredSession, storeToken } from "../../../session/sessionStore";
import { getMeetingClientKey } from "./meetingClientKey";

const tokenOf = (sub: string) => `h.${btoa(JSON.stringify({ sub }))}.s`;

afterEach(() => {
  clearStoredSession();
  localStorage.clear();
  sessionStorage.clear();
});

test("a room knows the member again in every tab, and nobody who comes after them, whatever the tab still has", () => {
  storeToken(tokenOf("layla"));
  const laylas = getMeetingClientKey("r1");
  expect(laylas).toMatch(/^ck_[0-9a-f]{24}$/);
  sessionStorage.clear();
  expect(getMeetingClientKey("r1")).toBe(laylas);

  // Neither step empties storage first; the second ignores the token it is handed and leaves
  // nobody signed in.
  const later = [storeToken, () => clearStoredSession()].map((change) => {
    change(tokenOf("yusuf"));
    return getMeetingClientKey("r1");
  });
  // Three distinct keys: Layla's, Yusuf's and the signed-out one.
  expect(new Set([laylas, ...later]).size).toBe(3);
});
