import { afterEach, beforeEach, expect, test } from "vitest";
import { clearStoredSession, getStoredToken, readStoredMember, storeMember, storeToken } from "./sessionStore";
import { adoptTokenFromUrlFragment } from "./tokenHandover";

const address = location.href;

beforeEach(() => {
  storeToken("before");
  storeMember({ ref: "CL-7" });
});

afterEach(() => {
  clearStoredSession();
  history.replaceState(null, "", address);
});

test.each([
  ["the gate's fragment", "#token=a%2Bb%2F%3D%26c", "a+b/=&c", ""],
  ["a token after other content", "#view=home&token=abc&x=1", "abc", ""],
  ["a token that doesn't decode", "#token=%E0%A4%A", "before", ""],
  ["no token", "#token", "before", "#token"],
  ["another parameter that ends alike", "#sso_token=abc", "before", "#sso_token=abc"],
  ["an empty token", "#token=", "before", "#token="],
])("%s", (_what, fragment, token, left) => {
  history.replaceState({ kept: true }, "", `/terminal?install=1${fragment}`);
  const entries = history.length;
  adoptTokenFromUrlFragment();
  expect(getStoredToken()).toBe(token);
  expect(readStoredMember()).toEqual(token === "before" ? { ref: "CL-7" } : null);
  expect(location.href).toBe(`${location.origin}/terminal?install=1${left}`);
  expect(history.length).toBe(entries);
});
