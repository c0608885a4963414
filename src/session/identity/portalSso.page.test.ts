import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  authorizePortalSso,
  completePortalSsoFromLocation,
  generatePkcePair,
  SSO_PKCE_KEY_PREFIX,
  storePendingSsoVerifier,
} from "./portalSso";

const house = "https://house.example";
const testPage = location.href;
let sent: Record<string, unknown>[];

beforeEach(() => {
  sent = [];
  vi.stubGlobal("fetch", async (_address: string, request: RequestInit) => {
    sent.push(JSON.parse(String(request.body)));
    return Response.json({ token: "a.b.c", sso_code: "code/1" });
  });
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  sessionStorage.clear();
  history.replaceState(null, "", testPage);
});

test("the verifier's digest is the challenge", async () => {
  const { codeVerifier, codeChallenge } = await generatePkcePair();
  expect(codeVerifier).toMatch(/^[\w-]{43}$/);
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(codeVerifier));
  expect(atob(codeChallenge.replaceAll("-", "+").replaceAll("_", "/"))).toBe(
    String.fromCharCode(...new Uint8Array(digest)),
  );
  await expect(generatePkcePair({} as Crypto)).rejects.toThrow("Web Crypto S256 is required");
});

test("the way to another desk carries code and verifier, and only to a portal of the House", async () => {
  const handoff = await authorizePortalSso(house, "t", { targetPortal: "desk", targetAccountId: "acc-2" });
  expect(sent[0]).toMatchObject({ target_portal: "desk", target_account_id: "acc-2", code_challenge_method: "S256" });
  expect(handoff.redirectUrl).toBe(`http://localhost:5173/?sso=code%2F1#zq_pkce=${handoff.codeVerifier}`);

  await expect(authorizePortalSso(house, "t", { targetPortal: "staff" })).rejects.toThrow(
    "Refusing Single Sign-On redirect to an unauthorised origin",
  );
  vi.stubGlobal("fetch", async () => Response.json({}));
  await expect(authorizePortalSso(house, "t", { targetPortal: "desk" })).rejects.toThrow("refused");
});

test.each([
  ["?tab=2&sso=c1&sso_code=other#part&zq_pkce=v1", "c1", "v1", "?tab=2#part"],
  ["?sso_code=c1#zq_pkce=v1", "c1", "v1", ""],
  ["?sso=c1&magic=m", "c1", "stored", "?magic=m"],
])("arriving with %s exchanges the code and cleans the address", async (address, code, verifier, left) => {
  storePendingSsoVerifier("c1", "stored");
  history.replaceState(null, "", `/${address}`);
  const steps = history.length;
  expect(await completePortalSsoFromLocation(house, "client")).toMatchObject({ token: "a.b.c" });
  expect(sent).toEqual([expect.objectContaining({ sso_code: code, code_verifier: verifier, target_portal: "client" })]);
  expect(location.href).toBe(`${location.origin}/${left}`);
  expect(history.length).toBe(steps);
  expect(sessionStorage.getItem(`${SSO_PKCE_KEY_PREFIX}c1`)).toBeNull();
});

test("a verifier older than two minutes is gone, and the address is clean all the same", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  storePendingSsoVerifier("c1", "stored");
  vi.advanceTimersByTime(121_000);
  history.replaceState(null, "", "/?sso=c1");
  await expect(completePortalSsoFromLocation(house, "client")).rejects.toThrow("Missing PKCE verifier");
  expect([location.search, sessionStorage.length, sent.length]).toEqual(["", 0, 0]);
});

test("an address without a code sends nothing", async () => {
  history.replaceState(null, "", "/?tab=2#zq_pkce=v1");
  expect(await completePortalSsoFromLocation(house, "client")).toBeUndefined();
  expect(sent).toEqual([]);
});
