/*
 * Drives the wrapped `window.fetch` as callers use it, with a mock in the network's place that
 * sees the headers as they leave. The status that the mock returns decides which session events
 * follow, and two listeners gather those in `raised`. Mock, list and stored token are shared, so
 * they are set anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { hear } from "../../shell/houseEvents";
import { clearStoredSession, storeToken } from "../sessionStore";
import { installPortalFetch, withPortalHeaders } from "./portalFetch";

/** The House, as the browser would reach it: it sees each request as it leaves, and answers with one status. */
const house = vi.fn<(request: Request) => number>();
// Must be in place before the install, which keeps the `window.fetch` it finds as its way out.
window.fetch = async (...call) => new Response(null, { status: house(new Request(...call)) });
installPortalFetch();
// The second call must do nothing: a wrapper around the wrapper would raise each event twice.
installPortalFetch();

const raised: string[] = [];
hear("zq:session-expired", () => raised.push("expired"));
hear("zq:terms-required", () => raised.push("terms"));

beforeEach(() => {
  house.mockReset().mockReturnValue(200);
  // Emptied in place, since the listeners hold on to this one array.
  raised.length = 0;
  storeToken("stored");
});

afterEach(clearStoredSession);

async function sentHeaders(address: RequestInfo | URL, options?: RequestInit) {
  await fetch(address, options);
  const headers = house.mock.lastCall?.[0].headers;
  return [headers?.get("Authorization"), headers?.get("X-Zorv-Portal")];
}

// The lookalike host starts with the whole base too; it fails because a "." follows where only
// "/", "?", "#" or the end may.
test.each([
  ["a path", `${API_BASE_URL}/auth/me`, true],
  ["the base itself", API_BASE_URL, true],
  ["a query", `${API_BASE_URL}?x=1`, true],
  ["an address object", new URL(`${API_BASE_URL}/auth/me`), true],
  ["a host or path that only begins alike", `${API_BASE_URL}.other.example/auth/me`, false],
  ["another host", "https://maps.example/api/auth/me", false],
  ["the page's own files", "/brand/icon.png", false],
])("the session goes to the House alone: %s", async (_what, address, toTheHouse) => {
  expect(await sentHeaders(address)).toEqual(toTheHouse ? ["Bearer stored", "1"] : [null, null]);
});

test("a caller's own headers stay, whatever form they have", async () => {
  // The small "a" matters: a lookup by exact case would add a second Authorization, and the two
  // would be joined into one value.
  const own = { authorization: "Bearer other", "Content-Type": "text/plain" };
  for (const headers of [own, Object.entries(own) as [string, string][], new Headers(own)]) {
    expect(await sentHeaders(`${API_BASE_URL}/x`, { headers })).toEqual(["Bearer other", "1"]);
    expect(house.mock.lastCall?.[0].headers.get("Content-Type")).toBe("text/plain");
  }
  // Headers in the options replace those of a `Request`, so the wrapper has to carry the request's
  // own over.
  expect(await sentHeaders(new Request(`${API_BASE_URL}/x`, { headers: own }))).toEqual(["Bearer other", "1"]);
});

test("only a header collection gives up its own portal mark", () => {
  // The empty token adds no Authorization, which leaves the mark alone to compare.
  expect(withPortalHeaders([["x-zorv-portal", "0"]], "")).toEqual([["x-zorv-portal", "0"]]);
  expect(new Headers(withPortalHeaders(new Headers({ "X-Zorv-Portal": "0" }), "")).get("X-Zorv-Portal")).toBe("1");
  expect(withPortalHeaders(undefined, "")).toEqual({ "X-Zorv-Portal": "1" });
});

test.each([
  ["/workspace/briefing", 401, ["expired"]],
  ["/workspace/briefing", 428, ["terms"]],
  ["/workspace/briefing", 500, []],
  ["/auth/login", 401, []],
  ["/auth/recovery/complete", 428, []],
])("%s answered with %i raises %j and reaches the caller", async (route, status, events) => {
  house.mockReturnValue(status);
  expect((await fetch(API_BASE_URL + route)).status).toBe(status);
  expect(raised).toEqual(events);
});

test("a refusal meant for a session that was replaced meanwhile raises nothing", async () => {
  house.mockReturnValue(401);
  const request = fetch(`${API_BASE_URL}/workspace/briefing`);
  // The wrapper has read "stored" by now, as it runs up to its first await within the call; the
  // 401 then finds another token in the store.
  storeToken("renewed");
  await request;
  expect(raised).toEqual([]);

  await fetch(`${API_BASE_URL}/workspace/briefing`, { headers: { Authorization: "Bearer captured earlier" } });
  expect(raised).toEqual([]);

  // With no token sent there is nothing to compare, and a 401 counts as expired.
  clearStoredSession();
  await fetch(`${API_BASE_URL}/workspace/briefing`);
  expect(raised).toEqual(["expired"]);
});

test("a refusal from another host says nothing about the session", async () => {
  house.mockReturnValue(401);
  await fetch("https://maps.example/tiles");
  expect(raised).toEqual([]);
});
