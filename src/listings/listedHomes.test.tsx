import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { clearAllClientSessionCaches } from "../session/sessionCaches";
import { storeToken } from "../session/sessionStore";
import { standInHouse } from "../session/standInHouse";
import { setListingsChatFilter } from "../workspace/panels/listingsChatFilter";
import { listedHomes } from "./listedHomes";
import { ListingsPanel } from "./panel/ListingsPanel";

/**
 * Only the middle part carries data: the member's id as JSON in base64.
 */
const tokenOf = (sub: string) => `a.${btoa(JSON.stringify({ sub }))}.c`;
const seat = { role: "client" };
const places = ["Dubai Marina", "JVC"];
/**
 * Places alternate, so each has 25 homes, and only the first ten have one bed. That makes the
 * filtered answers below easy to foresee.
 */
const homes = Array.from({ length: 50 }, (_, at) => ({
  ref: `ZQ-${at}`,
  title: `Home ${at}`,
  community: places[at % 2],
  beds: at < 10 ? 1 : 2,
}));
/**
 * The default is worked out anew at each call, so polling sees the present homes. A null answer
 * gives "".
 */
const refs = (from: readonly { ref: string }[] = listedHomes()?.homes ?? []) => from.map(({ ref }) => ref).join();
/**
 * Cut to 20, the size of a page.
 */
const inPlace = (place: string) => refs(homes.filter(({ community }) => community === place).slice(0, 20));

beforeEach(() => {
  storeToken(tokenOf("layla"));
  setListingsChatFilter(null);
  window.history.replaceState(null, "", "/");
  standInHouse({
    "GET /client/zorv-listings?page=1&page_size=20": { items: homes.slice(0, 20), total: 50 },
    "GET /client/zorv-listings?page=1&page_size=500": homes,
  });
  // Vitest runs a function returned from beforeEach after each test.
  return () => vi.unstubAllGlobals();
});

test("the homes that a message asks for are known before the list shows them, and once it is closed", async () => {
  const view = await render(<ListingsPanel {...seat} />);
  await expect.poll(() => refs()).toBe(refs(homes.slice(0, 20)));
  expect(listedHomes()?.all).toEqual([]);

  // The page that the list has read doesn't hold all of them.
  setListingsChatFilter({ community: "JVC" });
  // Null, not an empty list: the homes for this filter are still to be read.
  expect(listedHomes()).toBeNull();
  await expect.poll(() => refs()).toBe(inPlace("JVC"));
  expect(listedHomes()?.count).toBe(25);
  expect(listedHomes()?.all).toHaveLength(25);

  setListingsChatFilter({ community: "Dubai Marina" });
  // No polling here: all 50 homes have been read by now, so the new filter is answered at once.
  expect(refs()).toBe(inPlace("Dubai Marina"));
  await expect.element(page.getByText("FILTERED BY LINE SEARCH · DUBAI MARINA")).toBeVisible();
  expect(refs()).toBe(inPlace("Dubai Marina"));

  await view.unmount();
  setListingsChatFilter({ community: "JVC", beds: 1 });
  // JVC has the odd numbers, and one bed means below ten.
  expect(refs()).toBe("ZQ-1,ZQ-3,ZQ-5,ZQ-7,ZQ-9");
  setListingsChatFilter(null);
  expect(refs()).toBe(refs(homes.slice(0, 20)));
});

test("homes that the House has more of aren't taken for all", async () => {
  // The total of 600 is more than the 500 sent, so all must stay empty.
  standInHouse({ "GET /client/zorv-listings?page=1&page_size=500": { items: homes, total: 600 } });
  setListingsChatFilter({ community: "JVC" });
  await render(<ListingsPanel {...seat} />);
  await expect.poll(() => refs()).toBe(inPlace("JVC"));
  expect(listedHomes()?.all).toEqual([]);
  setListingsChatFilter({ community: "Dubai Marina" });
  expect(listedHomes()?.all).toEqual([]);
});

test("what one member has seen ends with their session, also where the list is still drawn after it", async () => {
  const view = await render(<ListingsPanel {...seat} />);
  await expect.poll(() => refs()).not.toBe("");
  clearAllClientSessionCaches();
  expect(listedHomes()).toBeNull();
  await view.rerender(<ListingsPanel {...seat} buyerPathsClosed />);
  // Another member's token changes the session, so the list told for the first must not answer.
  storeToken(tokenOf("omar"));
  expect(listedHomes()).toBeNull();
});
