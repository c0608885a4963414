import { afterEach, expect, test, vi } from "vitest";
import {
  clearStoredSession,
  getSessionCacheKey,
  getStoredToken,
  MEMBER_PROFILE_KEY,
  readStoredMember,
  SESSION_TOKEN_KEY,
  storeMember,
  storeToken,
} from "./sessionStore";

afterEach(() => localStorage.clear());

const token = (claims: unknown) => `h.${btoa(JSON.stringify(claims))}.s`;
const both = { sub: "s", role: "client", ref: "T-1", org_id: "T-O" };

test.each([
  ["nobody", "", null, "anon:unknown::"],
  ["a member with a reference", token({ sub: "s", role: "client" }), { ref: "CL-7" }, "s:client:CL-7:"],
  ["a member without a token", "", { id: "i", account_id: "a", ref: "r", role: "client" }, "a:client:r:"],
  ["an unreadable token", "a.b$.c", { ref: "r" }, "r:unknown:r:"],
  [
    "token and member at odds",
    token(both),
    { sub: "m", role: "broker", ref: "M-1", org_id: "M-O" },
    "s:client:M-1:M-O",
  ],
  ["a token alone", token(both), null, "s:client:T-1:T-O"],
  ["a member with numbers for ids", token({ sub: 7, role: "client", org_id: 3 }), { ref: 12 }, "7:client:12:3"],
])("names the seat of %s", (_who, stored, member, key) => {
  storeToken(stored);
  localStorage.setItem(MEMBER_PROFILE_KEY, member ? JSON.stringify(member) : "{broken");
  expect(getSessionCacheKey()).toBe(key);
});

test("a session that the storage doesn't take lasts as long as the page, and nobody else's comes back after it", () => {
  storeToken("before");
  const full = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  expect(storeToken("now")).toBe(false);
  storeMember({ name: "Layla" });
  expect([getStoredToken(), readStoredMember()]).toEqual(["now", { name: "Layla" }]);
  expect(localStorage.getItem(SESSION_TOKEN_KEY)).toBeNull();
  clearStoredSession();
  expect([getStoredToken(), readStoredMember()]).toEqual(["", null]);
  full.mockRestore();
});
