import { afterEach, expect, test, vi } from "vitest";
import { readHomeWish } from "../../chat/intents/homeWish";
import { holdsAll } from "../../session/requests/sameFields";
import { standInHouse } from "../../session/standInHouse";
import { fileListingRequirement, requirementOf } from "./requirementFiling";

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// An area or an upper budget is enough for a seeker; bedrooms alone are not.
test.each([
  ["client", { community: "JVC" }, true],
  ["client", { beds: 2, budget_max: 2_000_000 }, true],
  ["investor", { community: "JVC", purpose: "purchase" }, true],
  ["client", { beds: 2 }, false],
  ["agent", { community: "JVC" }, false],
  // It would order a purchase.
  ["client", { community: "JVC", purpose: "rent" }, false],
  ["capital", { community: "JVC", transaction_type: "rent" }, false],
])("whether a %s can leave the search for %j to the House: %j", (role, wish, can) => {
  expect(requirementOf(readHomeWish(wish), role) !== null).toBe(can);
});

test("a wish without words of its own is the purchase that its member has confirmed already", () => {
  const asked = { areas: ["JBR"], beds_min: 2, budget_max: 3_000_000 };
  // requirementOf leaves out beds_max and draft_source where the wish doesn't state them, so these
  // two don't count against a match.
  const confirmed = { ...asked, beds_max: null, draft_source: "I want to buy a 2 bedroom apartment in JBR" };
  const isConfirmed = (wish: object) => holdsAll(confirmed, Object(requirementOf(readHomeWish(wish), "client")));
  expect(isConfirmed(asked)).toBe(true);
  expect(isConfirmed({ ...asked, beds_min: 3 })).toBe(false);
  expect(isConfirmed({ ...asked, draft_source: "With a sea view" })).toBe(false);
});

test("a wish whose answer was lost is filed again under its own key, a later one under another", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  // One entry goes with each request, so the first two fail and later ones are answered.
  const lost = [1, 2];
  const sent = standInHouse({
    "POST /client/requirements": () => {
      if (lost.pop()) throw new TypeError("Failed to fetch");
      return { id: "CM-1" };
    },
  });
  const press = (community: string) => fileListingRequirement(readHomeWish({ community }), "client");
  expect([await press("JVC"), await press("Palm"), await press("JVC"), await press("Palm")]).toEqual([
    ...[false, false, true, true],
  ]);
  vi.setSystemTime(Date.now() + 60_000);
  expect(await press("JVC")).toBe(true);
  const [jvc, palm, ...later] = sent.map(({ body }) => body.dedup_key);
  // The third press for JVC follows one that was answered, so it needs a fresh key.
  expect(later).toEqual([jvc, palm, expect.any(String)]);
  expect(new Set([jvc, palm, ...later]).size).toBe(3);
});
