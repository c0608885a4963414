import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { GATE_URL } from "../shell/apiAddresses";
import { deployment } from "../shell/deploymentSettings";
import { postToGate } from "./gateMessages";
import { clearStoredSession, getStoredToken, readStoredMember, storeMember, storeToken } from "./sessionStore";
import { adoptTokenFromUrlFragment, KEPT_SINCE, offeredToken, settleOffer } from "./tokenHandover";

const address = location.href;

beforeEach(() => {
  vi.spyOn(document, "referrer", "get").mockReturnValue(GATE_URL);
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
const omar = tokenOf("omar");
const ownPage = `${location.origin}/meet/x`;
const { portalDomain, portalUrls, hostedAppPrefix, hostedAppDomains } = deployment;

test.each([
  ["from the gate", layla, omar, GATE_URL, true],
  ["from another portal", layla, omar, portalUrls.broker, true],
  [
    "from a portal at the hosting service",
    layla,
    omar,
    `https://${hostedAppPrefix}-desk.${hostedAppDomains[0]}/`,
    true,
  ],
  ["for nobody", "", omar, "", true],
  ["written by anybody", layla, omar, "", false],
  ["from a stranger's page", layla, omar, "https://stranger.example/", false],
  ["from the House's public site", layla, omar, `https://www.${portalDomain}/`, false],
  [
    "from the public site at the hosting service",
    layla,
    omar,
    `https://${hostedAppPrefix}-www.${hostedAppDomains[0]}/`,
    false,
  ],
  ["from a page of the terminal itself", layla, omar, ownPage, false],
  ["from the gate, which somebody mailed a link to", layla, omar, GATE_URL, false, "&mailed=1"],
  ["with a reload of what the gate opened", layla, omar, GATE_URL, false, "", "reload"],
  ["written by anybody in the member's own name", layla, tokenOf("layla", "forged"), "", false],
])("a session %s", async (_whence, stored, token, referrer, adopted, query = "", arrival = "navigate") => {
  storeToken(stored);
  vi.spyOn(document, "referrer", "get").mockReturnValue(referrer);
  vi.spyOn(performance, "getEntriesByType").mockReturnValue([{ type: arrival } as PerformanceNavigationTiming]);
  history.replaceState(null, "", `/?install=1${query}#token=${token}`);
  adoptTokenFromUrlFragment();
  expect([getStoredToken(), offeredToken()]).toEqual(adopted ? [token, ""] : [stored, token]);
  expect(readStoredMember()).toEqual(adopted ? null : { ref: "CL-7" });
  expect(location.href).toBe(`${location.origin}/?install=1`);
});

test("what the installed gate has kept since its last time opens until its own member has signed out, wherever that was", () => {
  const startApp = () => {
    history.replaceState(null, "", `/?standalone=1&mailed=${KEPT_SINCE}#token=${layla}`);
    adoptTokenFromUrlFragment();
    return [getStoredToken(), offeredToken()];
  };
  postToGate({ type: "zq:standalone-token-refresh", portal: "client", token: layla });
  storeToken(omar);
  expect(startApp()).toEqual([omar, layla]);
  settleOffer(false);
  clearStoredSession();
  expect(startApp()).toEqual([layla, ""]);

  storeToken(tokenOf("layla", "anew"));
  clearStoredSession();
  expect(startApp()).toEqual(["", ""]);
  storeToken(omar);
  expect(startApp()).toEqual([omar, ""]);
});

test("a session that is put into an open page's address goes at once, and the next start doesn't find it", async () => {
  adoptTokenFromUrlFragment();
  location.hash = `#token=${omar}`;
  await vi.waitFor(() => expect(location.hash).toBe(""));
  adoptTokenFromUrlFragment();
  expect([getStoredToken(), offeredToken()]).toEqual(["before", ""]);
});
