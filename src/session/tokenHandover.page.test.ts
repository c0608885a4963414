import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { GATE_URL } from "../shell/apiAddresses";
import { clearStoredSession, getStoredToken, readStoredMember, storeMember, storeToken } from "./sessionStore";
import { adoptTokenFromUrlFragment, offeredToken, settleOffer } from "./tokenHandover";

const address = location.href;

beforeEach(() => {
  storeToken("before");
  storeMember({ ref: "CL-7" });
});

afterEach(() => {
  vi.restoreAllMocks();
  clearStoredSession();
  history.replaceState(null, "", address);
  settleOffer(false);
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

const tokenOf = (sub: string, signature = "s") => `h.${btoa(JSON.stringify({ sub }))}.${signature}`;
const layla = tokenOf("layla");

test.each([
  ["the same person's", layla, tokenOf("layla", "renewed"), "", true],
  ["somebody else's", layla, tokenOf("omar"), "", false],
  ["somebody else's from a stranger's page", layla, tokenOf("omar"), "https://stranger.example/", false],
  ["somebody else's from the gate", layla, tokenOf("omar"), GATE_URL, true],
  ["somebody else's that was mailed to the gate", layla, tokenOf("omar"), GATE_URL, false, "&mailed=1"],
  ["an unreadable one", layla, "dead", "", false],
  ["an unreadable one after another", "dead", "dead too", "", false],
  ["somebody's for nobody", "", tokenOf("omar"), "", true],
])("a link with a token, %s", async (_whose, stored, token, referrer, adopted, query = "") => {
  storeToken(stored);
  vi.spyOn(document, "referrer", "get").mockReturnValue(referrer);
  history.replaceState(null, "", `/?install=1${query}#token=${token}`);
  adoptTokenFromUrlFragment();
  expect([getStoredToken(), offeredToken()]).toEqual(adopted ? [token, ""] : [stored, token]);
  expect(readStoredMember()).toEqual(adopted ? null : { ref: "CL-7" });
  expect(location.href).toBe(`${location.origin}/?install=1`);
});
