import { afterEach, expect, test, vi } from "vitest";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { standInHouse } from "../../session/standInHouse";
import { cacheCapabilityCatalog, fetchCapabilityCatalog, readCachedCapabilityCatalog } from "./capabilityCatalog";

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const vault = { id: "client.vault.open", label: "Vault", panel_id: "documents", mode: "panel" };
const catalog = { version: 1 as const, actor: { role: "client" }, capabilities: [] };

const read = (reply: object) => {
  standInHouse({ "GET /ai/capabilities": reply });
  return fetchCapabilityCatalog({ apiBase: "https://house.example", token: "t" });
};

test("a catalog counts whole or not at all", async () => {
  // Optional fields are mended and don't cause a refusal: `house_modes` that is no list becomes
  // undefined, and `available` is false only for a literal false, so null reads as true.
  expect(await read({ ...catalog, capabilities: [{ ...vault, house_modes: 5, available: null }] })).toMatchObject({
    capabilities: [{ ...vault, house_modes: undefined, available: true }],
  });
  expect(await read(catalog)).toEqual(catalog);
  // Each entry spoils one required part. The mode "Panel" fails on its capital letter alone and
  // takes the valid capability beside it down too.
  for (const wrong of [
    { version: "1" },
    { actor: {} },
    { capabilities: undefined },
    { capabilities: [vault, { ...vault, mode: "Panel" }] },
    { capabilities: [{ ...vault, label: "" }] },
  ]) {
    await expect(read({ ...catalog, ...wrong })).rejects.toThrow("could not be verified");
  }
});

/**
 * Shaped like a JWT, with the claims as base64 JSON in the middle part.
 */
const tokenOf = (claims: object) => `h.${btoa(JSON.stringify(claims))}.s`;

test("a catalog is kept for five minutes, for one member in one house mode, until sign-out", () => {
  vi.useFakeTimers();
  const owner = { apiBase: "/api", token: tokenOf({ sub: "layla", role: "client" }), houseMode: "real_estate" };
  cacheCapabilityCatalog(owner, catalog);
  vi.advanceTimersByTime(299_999);
  expect(readCachedCapabilityCatalog(owner)).toBe(catalog);
  expect(readCachedCapabilityCatalog({ ...owner, token: tokenOf({ sub: "daniel", role: "client" }) })).toBeUndefined();
  expect(readCachedCapabilityCatalog({ ...owner, houseMode: "corporate" })).toBeUndefined();
  // At 299,999 ms the age was still below the limit of 300,000; this last millisecond reaches it,
  // and an entry of exactly that age no longer counts.
  vi.advanceTimersByTime(1);
  expect(readCachedCapabilityCatalog(owner)).toBeUndefined();

  // No claims can be read from this token, so without a stored member the cache key rests on the
  // token's own last characters.
  const unknown = { ...owner, token: "not a token" };
  cacheCapabilityCatalog(unknown, catalog);
  expect(readCachedCapabilityCatalog(unknown)).toBe(catalog);
  clearAllClientSessionCaches();
  expect(readCachedCapabilityCatalog(unknown)).toBeUndefined();
});
