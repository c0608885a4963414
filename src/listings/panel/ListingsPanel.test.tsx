import { Activity } from "react";
import { flushSync } from "react-dom";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { storeToken } from "../../session/sessionStore";
import { refused, type SentRequest, standInHouse } from "../../session/standInHouse";
import { type HouseEvents, hear, raise } from "../../shell/houseEvents";
import { listingsFilterInForce, setListingsChatFilter } from "../../workspace/panels/listingsChatFilter";
import { dispatchOpenedPanelFilter, dispatchPanelFilter } from "../../workspace/panels/panelFilterEvents";
import { compareListingsKey, readStoredList, savedListingsKey, writeStoredList } from "../memberLists";
import { ListingsPanel } from "./ListingsPanel";

const base = "/client/zorv-listings";
/**
 * Odd references are in Dubai Marina and even ones in JVC, so homes(50) holds 25 of each and "Home
 * 2" is a JVC home. Every one has 2 beds.
 */
const homes = (count: number) =>
  Array.from({ length: count }, (_, at) => ({
    ref: `ZQ-${at + 1}`,
    title: `Home ${at + 1}`,
    community: at % 2 ? "JVC" : "Dubai Marina",
    beds: 2,
    price: 1_000_000 + at,
  }));
const seat = { role: "client" };
/**
 * The query is part of the route's text, so the order of its parts matters where routes are
 * compared as strings.
 */
const pageOf = (query: string) => `GET ${base}?${query}`;
const FIRST = pageOf("page=1&page_size=20");
/**
 * The wide reading, answered in the tests where a wish or the shortlist is applied to the homes
 * within the panel.
 */
const BULK = pageOf("page=1&page_size=500");
/**
 * Exact, since a string would otherwise match as part of a longer name too, as "Page 2" does in
 * "Page 20".
 */
const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
/**
 * The inner callback runs one frame after the outer one, so a whole frame has gone by. It is used
 * before checking that something has not happened, which polling can't show.
 */
const drawn = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
/**
 * Leaves out other requests, such as the one for the member's interests, so that a test can
 * compare the readings of the list alone.
 */
const lists = (sent: SentRequest[]) =>
  sent.map(({ route }) => route).filter((route) => route.startsWith(`GET ${base}?`));

// Without this, a wish, a shortlist or a page number left by one test would narrow the list of the
// next.
beforeEach(() => {
  storeToken("a.b.c");
  setListingsChatFilter(null);
  localStorage.clear();
  window.history.replaceState(null, "", "/");
});
afterEach(() => vi.unstubAllGlobals());

test("a reload comes back to the same page of the same search, and a new search begins on its first", async () => {
  // Page 3 at 50 a page begins at 2 * 50 + 1 = 101. The parameter other isn't the panel's own and
  // has to survive its changes to the address.
  window.history.replaceState(null, "", "/?zql_page=3&zql_ps=50&other=1");
  const reply = { items: homes(50), total: 620 };
  const sent = standInHouse({ [pageOf("page=3&page_size=50")]: reply, [pageOf("page=1&page_size=50&beds=2")]: reply });
  await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByText("SHOWING 101–150 OF 620 LISTINGS")).toBeVisible();
  expect(location.search).toBe("?zql_page=3&zql_ps=50&other=1");

  // A new choice drops the page from the address but keeps the page size. The total is the same,
  // so the first row, 1 instead of 101, tells that the page has changed.
  await page.getByLabelText("Bedrooms").selectOptions("2 BR");
  await expect.element(page.getByText("SHOWING 1–50 OF 620 LISTINGS")).toBeVisible();
  expect(location.search).toBe("?zql_ps=50&other=1&zql_beds=2");
  // Exactly two readings: neither the default first page nor page 3 of the new search may be asked
  // for on the way.
  expect(lists(sent)).toEqual([pageOf("page=3&page_size=50"), pageOf("page=1&page_size=50&beds=2")]);
});

test("another wish is read from its beginning, but not the same homes in other words, nor what the member types", async () => {
  standInHouse({ [FIRST]: { items: homes(20), total: 50 }, [BULK]: homes(50) });
  // The page of what was looked for before a reload.
  window.history.replaceState(null, "", "/?zql_page=2");
  setListingsChatFilter({ community: "Dubai Marina" });
  // The fixed height makes the list scroll, without which scrollTop would stay 0.
  await render(
    <div style={{ height: 400 }}>
      <ListingsPanel {...seat} />
    </div>,
  );
  await expect.element(page.getByText("SHOWING 1–20 OF 25 LISTINGS")).toBeInTheDocument();
  await button("Next ›").click();
  const list = document.querySelector("[data-list]") as HTMLElement;
  list.scrollTop = 40;
  // Since every home has 2 beds, this wish in other words finds the same 25 homes. Page 2 with
  // rows 21–25 and the scroll position must both stay.
  setListingsChatFilter({ areas: ["Dubai Marina"], beds: 2 });
  await expect.element(page.getByText("SHOWING 21–25 OF 25 LISTINGS")).toBeInTheDocument();
  await drawn();
  expect(list.scrollTop).toBe(40);

  // JVC has 25 homes as well, so the total can't tell the two wishes apart; the return to row 1
  // and to the top of the list does.
  setListingsChatFilter({ community: "JVC" });
  await expect.element(page.getByText("SHOWING 1–20 OF 25 LISTINGS")).toBeInTheDocument();
  await expect.poll(() => list.scrollTop).toBe(0);

  list.scrollTop = 40;
  // Of the JVC homes, which have even numbers up to 50, "Home 2" is found in 2, 20, 22, 24, 26 and
  // 28: six. Typing narrows the list without moving it.
  await page.getByLabelText("Search ZORV QENT listings").fill("Home 2");
  await expect.element(page.getByText("ZORV QENT LISTINGS · 6")).toBeVisible();
  await drawn();
  expect(list.scrollTop).toBe(40);
});

test("the keyboard stays in the pager while the pages turn", async () => {
  const reply = { items: homes(20), total: 620 };
  standInHouse({ [FIRST]: reply, [pageOf("page=2&page_size=20")]: reply });
  await render(<ListingsPanel {...seat} />);
  // The pressed button goes away with the pager while page 2 loads, so the focus has to be put
  // back on purpose, onto the button of the page that has come.
  await button("Next ›").click();
  await expect.element(page.getByText("SHOWING 21–40 OF 620 LISTINGS")).toBeVisible();
  await expect.element(button("Page 2")).toHaveFocus();
});

test("the first cards of a long page are there at once, and the last one without anybody going there", async () => {
  standInHouse({ [pageOf("page=1&page_size=100")]: { items: homes(100), total: 620 } });
  window.history.replaceState(null, "", "/?zql_ps=100");
  await render(<ListingsPanel {...seat} />);
  // Waits until the last row has been drawn, so that what follows measures the cards alone.
  await expect.element(page.getByText("Home 100", { exact: true })).toBeInTheDocument();
  const cards = button("Cards").element() as HTMLElement;
  // flushSync draws the cards before the next statement, so the count below is taken before the
  // later ones can follow. An ordinary awaited click could let them in.
  flushSync(() => cards.click());
  const drawn = button("View Property").elements().length;
  expect(drawn).toBeGreaterThan(5);
  // The bounds leave room around the first ten: more than 5 cards are there at once, but far from
  // all 100.
  expect(drawn).toBeLessThan(30);
  await expect.poll(() => button("View Property").elements().length).toBe(100);
});

test("words that no home on this page has are no verdict before the House has looked for them", async () => {
  const found = { ref: "ZQ-600", title: "Al Barari villa" };
  // The page holds 20 of 620 homes, so finding nothing in it proves nothing. The home is in the
  // reply to the search with q=barari alone.
  standInHouse({ [FIRST]: { items: homes(20), total: 620 }, [`${FIRST}&q=barari`]: { items: [found], total: 1 } });
  await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByText("Home 2", { exact: true })).toBeVisible();
  await page.getByLabelText("Search ZORV QENT listings").fill("barari");
  // The loading text has to stand between the typing and the answer; the check after it makes sure
  // that no empty result is claimed meanwhile.
  await expect.element(page.getByText("LOADING ZORV QENT LISTINGS…")).toBeVisible();
  expect(page.getByText("No listing matches these filters.").elements()).toEqual([]);
  await expect.element(page.getByText("Al Barari villa", { exact: true })).toBeVisible();
});

// No row here has a tenure or the word "pool". In the first case the reply gives a total of 396,
// and its 2 rows are drawn as found. In the second a bare array of 45 comes without a total, so
// the panel applies the search itself and 0 are left.
test.each([
  ["what the House has found stands, whatever its rows say", { items: homes(2), total: 396 }, "396", 2],
  ["a list that may be all that the House has is narrowed", homes(45), "0", 0],
])("%s", async (_, reply, count, shown) => {
  window.history.replaceState(null, "", "/?zql_tenure=ready&zql_q=pool");
  standInHouse({ [`${FIRST}&q=pool&tenure=ready`]: reply });
  await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByText(`ZORV QENT LISTINGS · ${count}`)).toBeVisible();
  expect(button("View Details").elements()).toHaveLength(shown);
});

test("a refused list says so, keeps the page asked for, and can be read again", async () => {
  window.history.replaceState(null, "", "/?zql_page=2");
  let isOpen = false;
  standInHouse({
    // A function is given here so that the reply depends on isOpen at the time of the request:
    // refused at first, then answered after Retry.
    [pageOf("page=2&page_size=20")]: () =>
      isOpen ? { items: homes(20), total: 40 } : refused(503, "The book is closed."),
  });
  await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("The book is closed.");
  // The refusal must not reset the page, or Retry would read the first one instead of rows 21–40.
  expect(location.search).toBe("?zql_page=2");
  isOpen = true;
  await button("Retry").click();
  await expect.element(page.getByText("SHOWING 21–40 OF 40 LISTINGS")).toBeVisible();
});

test("the conversation narrows the list until the member shows all again", async () => {
  // All are for sale, so that the later wish to rent matches none of them.
  const forSale = homes(4).map((home) => ({ ...home, for_sale: true }));
  standInHouse({ [FIRST]: { items: forSale, total: 4 }, [BULK]: forSale });
  const view = await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByText("Home 2")).toBeVisible();
  raise("zq:listings-chat-filter", { community: "Dubai Marina", beds: 2 });
  await expect.element(page.getByText("FILTERED BY LINE SEARCH · DUBAI MARINA")).toBeVisible();
  // Home 2 is in JVC, so it has to go when the wish names Dubai Marina.
  await expect.poll(() => page.getByText("Home 2").elements()).toEqual([]);

  // Showing all again also has to tell the rest of the application, once, that the context is
  // dropped.
  const told = vi.fn();
  const stop = hear("zq:clear-active-context", told);
  await button("Clear search lock / Show all").click();
  await expect.element(page.getByText("Home 2")).toBeVisible();
  expect(told).toHaveBeenCalledOnce();
  stop();

  // Nothing matches: the filter still shows as one, and can be cleared.
  raise("zq:listings-chat-filter", { purpose: "rent" });
  await button("CLEAR FILTERS").click();
  await expect.element(page.getByText("Home 2")).toBeVisible();
  // The wish itself reports no matches, with an empty list of references, and the panel has to say
  // so.
  raise("zq:listings-chat-filter", { query: "castle", match_count: 0, matched_listing_ids: [] });
  await expect.element(page.getByText("No listing matches these filters.")).toBeVisible();
  await view.unmount();

  // Opened again, the panel begins with the newest wish, whoever told it.
  setListingsChatFilter({ community: "JVC" });
  await render(<ListingsPanel {...seat} />).then(async (again) => {
    // Told while the panel is open, this wish takes the place of JVC. The next mounting has to
    // begin with it although JVC was set through the other function.
    dispatchPanelFilter({ filters: { community: "Dubai Marina" } });
    await expect.element(page.getByText("FILTERED BY LINE SEARCH · DUBAI MARINA")).toBeVisible();
    await again.unmount();
  });
  await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByText("FILTERED BY LINE SEARCH · DUBAI MARINA")).toBeVisible();
});

test("what was asked for is in force again when the way back leads to the listings, unless it was dropped", async () => {
  standInHouse({ [FIRST]: { items: homes(4), total: 4 }, [BULK]: homes(4) });
  // A hidden Activity keeps the state of its children but cleans up their effects, as when the
  // member goes to another panel and comes back.
  const panel = (mode: "visible" | "hidden") => (
    <Activity mode={mode}>
      <ListingsPanel {...seat} />
    </Activity>
  );
  dispatchPanelFilter({ filters: { community: "JVC" } });
  const view = await render(panel("visible"));
  const lock = page.getByText("FILTERED BY LINE SEARCH · JVC");
  await expect.element(lock).toBeVisible();

  // Opening another panel without a filter empties the filter in force. The listings panel
  // remembers its own wish and puts it in force again when it is shown.
  dispatchOpenedPanelFilter("notes", {}, "");
  expect(listingsFilterInForce()).toBeNull();
  await view.rerender(panel("hidden"));
  await view.rerender(panel("visible"));
  await expect.element(lock).toBeVisible();
  expect(listingsFilterInForce()).toMatchObject({ community: "JVC" });

  dispatchOpenedPanelFilter("notes", {}, "");
  await view.rerender(panel("hidden"));
  // Here the wish is dropped outright while the panel is hidden, so coming back must show all 4
  // homes and not restore JVC.
  setListingsChatFilter(null);
  await view.rerender(panel("visible"));
  await expect.element(page.getByText("ZORV QENT LISTINGS · 4")).toBeVisible();
  expect(lock.query()).toBeNull();
});

test("words that one wish has put into the search don't stand in the way of the next", async () => {
  standInHouse({ [BULK]: homes(4) });
  // The same word comes as a wish and as text in the search. Left there, "JVC" would hide every
  // Dubai Marina home that the next wish asks for.
  await render(<ListingsPanel {...seat} initialFilter={{ community: "JVC" }} initialQuery="JVC" />);
  const search = page.getByRole("searchbox", { name: "Search ZORV QENT listings" });
  await expect.element(search).toHaveValue("JVC");
  raise("zq:listings-chat-filter", { community: "Dubai Marina" });
  await expect.element(page.getByText("Home 1")).toBeVisible();
  // These words are the member's own, and the next wish keeps them, since Home 3 is in Dubai
  // Marina and has 2 beds.
  await search.fill("Home 3");
  raise("zq:listings-chat-filter", { community: "Dubai Marina", beds: 2 });
  await expect.element(search).toHaveValue("Home 3");
});

test("the member's own search gives way to a wish that it would hide, and to the wish for everything", async () => {
  standInHouse({ [FIRST]: homes(4), [`${FIRST}&q=creek&beds=3`]: [], [BULK]: homes(4) });
  window.history.replaceState(null, "", "/?zql_q=creek&zql_beds=3");
  const panel = (mode: "visible" | "hidden") => (
    <Activity mode={mode}>
      <ListingsPanel {...seat} />
    </Activity>
  );
  const view = await render(panel("visible"));
  const nothing = page.getByText("No listing matches these filters.");
  await expect.element(nothing).toBeVisible();
  // Adds a third narrowing of the member's own: the shortlist is empty, so this alone would hide
  // whatever the wish finds.
  await button(/^Saved/).click();
  setListingsChatFilter({ community: "Dubai Marina" });
  await expect.element(page.getByText("Home 3")).toBeVisible();
  // The words and the bedrooms have left the address as well, so a reload wouldn't bring them
  // back.
  expect(location.search).toBe("");

  // What they look for afterwards is another search, within the wish.
  const search = page.getByRole("searchbox", { name: "Search ZORV QENT listings" });
  await search.fill("creek");
  await expect.element(nothing).toBeVisible();
  await view.rerender(panel("hidden"));
  // Opening the listings with neither filter nor words is the wish for everything. Home 2 below is
  // a JVC home, which shows that the wish for Dubai Marina has gone along with the typed word.
  dispatchOpenedPanelFilter("zqlistings", {}, "");
  await view.rerender(panel("visible"));
  await expect.element(search).toHaveValue("");
  await expect.element(page.getByText("Home 2")).toBeVisible();
});

test("what the member chooses takes the place of what the conversation asked for, until that asks for another", async () => {
  const home = { community: "Dubai Marina", price: 2_000_000 };
  // Homes 1 and 3 are off-plan, 2 and 4 ready, and the number of beds equals the number of the
  // home, so each list of titles below shows which choices are in force.
  const found = ["off-plan", "ready", "off-plan", "ready"].map((tenure, at) => ({
    ...home,
    ...{ tenure, ref: `ZQ-${at + 1}`, title: `Home ${at + 1}`, beds: at + 1 },
  }));
  standInHouse({ [BULK]: found, [`GET ${base}/ZQ-4?include_intel=false`]: found[3] ?? {} });
  const wish = { community: "Dubai Marina", beds: 2, maxPrice: 3_000_000, readiness: "ready" };
  // The references narrow the wish to Home 2. They must give way with the beds, or a choice of 4
  // BR would find nothing.
  const asked = { ...wish, matched_listing_ids: ["ZQ-2"] };
  const view = await render(<ListingsPanel {...seat} initialFilter={asked} seq={1} />);
  const [bedrooms, tenure] = [page.getByLabelText("Bedrooms"), page.getByLabelText("Tenure")];
  const titles = page.getByText(/^Home \d$/);
  const shown = (homes: string[]) =>
    expect.poll(() => titles.elements().map(({ textContent }) => textContent)).toEqual(homes);
  const lock = (criteria: string) =>
    page.getByText(`FILTERED BY LINE SEARCH · DUBAI MARINA · ${criteria}`, { exact: true });
  await shown(["Home 2"]);
  await expect.element(lock("2 BR · ≤ AED 3,000,000 · READY")).toBeVisible();
  await expect.element(bedrooms).toHaveValue("2");

  // The member's 4 BR replaces the 2 BR of the wish, which leaves the filter line too; price and
  // readiness go on.
  await bedrooms.selectOptions("4 BR");
  await shown(["Home 4"]);
  await expect.element(lock("≤ AED 3,000,000 · READY")).toBeVisible();
  // One of the homes is opened from the conversation, which asks for nothing else by that.
  await view.rerender(<ListingsPanel {...seat} initialFilter={{ ...asked }} initialEntityId="ZQ-4" seq={2} />);
  await button("Back").click();
  await shown(["Home 4"]);
  // ANY BEDS is a choice of its own and doesn't fall back to the 2 beds of the wish, so both ready
  // homes appear.
  await bedrooms.selectOptions("ANY BEDS");
  await shown(["Home 2", "Home 4"]);
  await tenure.selectOptions("OFF-PLAN");
  await shown(["Home 1", "Home 3"]);

  // The same search goes on at another price, then with other bedrooms.
  raise("zq:listings-chat-filter", { ...wish, maxPrice: 2_500_000 });
  await expect.element(lock("≤ AED 2,500,000")).toBeVisible();
  await shown(["Home 1", "Home 3"]);
  // The number of beds differs from the one asked for before, so it overrides ANY BEDS. OFF-PLAN
  // stays chosen, which leaves Home 3.
  raise("zq:listings-chat-filter", { ...wish, beds: 3 });
  await shown(["Home 3"]);
  // Another search that names no tenure leaves the one that was chosen.
  await bedrooms.selectOptions("1 BR");
  await shown(["Home 1"]);
  raise("zq:listings-chat-filter", { community: "Dubai Marina", beds: 3, draft_source: "3 bedrooms in the Marina" });
  await shown(["Home 3"]);
  await expect.element(tenure).toHaveValue("offplan");

  // The choices normally end at 5 BR, so the select has to grow an option for 7 to be able to show
  // it.
  raise("zq:listings-chat-filter", { community: "Dubai Marina", beds: 7 });
  await expect.element(bedrooms).toHaveValue("7");
});

test("a home asked for by name is all that the panel searches for, whether it was open before or not", async () => {
  const named = (name: string) => `${FIRST}&q=${name}`;
  standInHouse({ [FIRST]: homes(4), [named("Heron")]: homes(1), [named("Opera")]: homes(2) });
  // The address holds an earlier search. Left in place, its word or its 3 beds would narrow the
  // search for the name.
  window.history.replaceState(null, "", "/?zql_q=creek&zql_beds=3");
  const panel = (name: string, seq: number, mode: "visible" | "hidden") => (
    <Activity mode={mode}>
      <ListingsPanel {...seat} initialQuery={name} seq={seq} />
    </Activity>
  );
  dispatchOpenedPanelFilter("zqlistings", {}, "Heron");
  const view = await render(panel("Heron", 1, "visible"));
  const search = page.getByRole("searchbox", { name: "Search ZORV QENT listings" });
  await expect.element(search).toHaveValue("Heron");
  await expect.poll(() => location.search).toBe("?zql_q=Heron");

  await search.fill("creek");
  await page.getByRole("combobox", { name: "Bedrooms" }).selectOptions("3 BR");
  await view.rerender(panel("Heron", 1, "hidden"));
  // Told while the panel is hidden, as when another name is asked for from elsewhere; the search
  // typed in between must be gone when it shows again.
  dispatchOpenedPanelFilter("zqlistings", {}, "Opera");
  await view.rerender(panel("Opera", 2, "visible"));
  await expect.element(search).toHaveValue("Opera");
  await expect.poll(() => location.search).toBe("?zql_q=Opera");
});

test("of several homes none is guessed for a request, while any shows its floor plans", async () => {
  // The default makes second an object for the type checker too, as a destructured element may be
  // undefined.
  const [, second = {}] = homes(3);
  standInHouse({
    [FIRST]: homes(3),
    [`${FIRST}&q=Home+3`]: homes(3).slice(2),
    [`GET ${base}/ZQ-1?include_intel=false`]: homes(1)[0] ?? {},
    [`GET ${base}/ZQ-2?include_intel=false`]: second,
    [`GET ${base}/ZQ-3?include_intel=false`]: homes(3)[2] ?? {},
  });
  await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByText("Home 3")).toBeVisible();
  const open = page.getByText(/ACTIVE IN CHAT CONTEXT/);
  const ask = (command: HouseEvents["zq:listings-detail-command"]) => raise("zq:listings-detail-command", command);
  // Going back at the end returns to the list, so that the next command doesn't meet an open home.
  const openedBy = async (command: HouseEvents["zq:listings-detail-command"], ref: string) => {
    ask(command);
    await expect.element(open).toHaveTextContent(ref);
    await button("Back").click();
  };
  // With three homes and no reference this must open none. The floor plans asked for next open the
  // first home instead.
  ask({ section: "make_offer" });
  await openedBy({ section: "floor_plans" }, "ZQ-1");
  await openedBy({ action: "make_offer", ref: "ZQ-2" }, "ZQ-2");
  await page.getByRole("searchbox", { name: "Search ZORV QENT listings" }).fill("Home 3");
  await expect.element(page.getByText("ZORV QENT LISTINGS · 1")).toBeVisible();
  // The search has left one home, so the request can mean no other and opens it without a
  // reference.
  await openedBy({ section: "book_viewing" }, "ZQ-3");
});

test("a wish for one home opens it once, and the way back stays open", async () => {
  standInHouse({ [BULK]: homes(3), [`GET ${base}/ZQ-2?include_intel=false`]: homes(3)[1] ?? {} });
  // The reference is in lower case and must still find ZQ-2, which is a JVC home as the wish
  // demands.
  await render(<ListingsPanel {...seat} initialFilter={{ refs: ["zq-2"], community: "JVC" }} />);
  await expect.element(page.getByText("PRIMARY ACTIONS:")).toBeVisible();
  await button("Back").click();
  await expect.element(button("View Details")).toBeVisible();
  // The wish is still in force after the way back, but it must not open the home a second time.
  expect(page.getByText("PRIMARY ACTIONS:").elements()).toEqual([]);
});

test.each([
  ["the search in force", { community: "Dubai Marina", ref: "ZQ-2" }],
  ["a search for another one", undefined],
])("a panel that is opened for a home shows it, whatever %s finds", async (_what, initialFilter) => {
  standInHouse({ [BULK]: homes(3), [`GET ${base}/ZQ-2?include_intel=false`]: homes(3)[1] ?? {} });
  // Another home is already wished for when the panel opens. Whether the panel's own filter names
  // ZQ-2 or is missing, ZQ-1 must not take its place.
  setListingsChatFilter({ refs: ["ZQ-1"] });
  await render(<ListingsPanel {...seat} initialFilter={initialFilter} initialEntityId="ZQ-2" />);
  await expect.element(page.getByText("PRIMARY ACTIONS:")).toBeVisible();
  // Gives the wish time to open its home, if it wrongly would, before the heading is checked.
  await drawn();
  await expect.element(page.getByRole("heading", { name: /^HOME 2/i })).toBeVisible();
});

test("a home that can't be bought says so, in the list and on its card", async () => {
  const [free, taken] = homes(2);
  standInHouse({ [FIRST]: [free, { ...taken, availability: "under_offer" }] });
  await render(<ListingsPanel {...seat} />);
  const told = () =>
    page
      .getByRole("listitem")
      .elements()
      .map(({ textContent }) => /UNDER OFFER/.test(textContent));
  await expect.poll(told).toEqual([false, true]);
  await button("Cards").click();
  await expect.poll(told).toEqual([false, true]);
});

test("a home that the House doesn't have is said to be missing, until something else is asked for", async () => {
  standInHouse({ [FIRST]: homes(3), [BULK]: homes(3) });
  const missing = { status: "none", query: "Marina Gate" };
  const told = page.getByText("No authorised listing matches 'Marina Gate' in Qent Inventory.");
  const view = await render(<ListingsPanel {...seat} seq={1} />);
  // Three ways to make the notice go: dismissing it, another wish, and a newer opening that names
  // no missing home. The rising seq makes each pass count as a new opening.
  for (const [seq, goOn] of [
    [2, () => button("Dismiss").click()],
    [3, () => dispatchPanelFilter({ filters: { community: "JVC" } })],
    [4, () => view.rerender(<ListingsPanel {...seat} seq={5} />)],
  ] as const) {
    await view.rerender(<ListingsPanel {...seat} seq={seq} resolvedEntity={missing} />);
    await expect.element(told).toBeVisible();
    await goOn();
    await expect.element(told).not.toBeInTheDocument();
  }
});

test("the same card opens its home again after the way back", async () => {
  standInHouse({ [FIRST]: homes(3), [`GET ${base}/ZQ-2?include_intel=false`]: homes(3)[1] ?? {} });
  const view = await render(<ListingsPanel {...seat} seq={1} initialEntityId="ZQ-2" />);
  await expect.element(page.getByText("PRIMARY ACTIONS:")).toBeVisible();
  await button("Back").click();
  // No row opened it, so the keys go on in the list itself.
  await userEvent.keyboard("{Tab}");
  await expect.element(button("Refresh")).toHaveFocus();
  // The entity is the same as before, so the higher seq alone tells that it was asked for again.
  await view.rerender(<ListingsPanel {...seat} seq={2} initialEntityId="ZQ-2" />);
  await expect.element(page.getByText("PRIMARY ACTIONS:")).toBeVisible();
});

test("whoever asks to compare the open home sees the comparison, however far they have scrolled", async () => {
  standInHouse({ [FIRST]: homes(3), [`GET ${base}/ZQ-2?include_intel=false`]: homes(3)[1] ?? {} });
  await render(
    <div style={{ height: 400 }}>
      <ListingsPanel {...seat} initialEntityId="ZQ-2" />
    </div>,
  );
  const end = page.getByText(/^Contact:/);
  const comparison = page.getByText("SIDE-BY-SIDE PROPERTY COMPARISON MATRIX (1)");
  await expect.element(end).toBeVisible();
  const compareFromEnd = async () => {
    end.element().scrollIntoView();
    raise("zq:listings-detail-command", { section: "compare" });
    // The comparison must be within the visible part, not merely in the document; the short
    // timeout leaves waitFor room for further attempts.
    await expect.element(comparison, { timeout: 500 }).toBeInViewport();
  };
  // The home hears nothing before its effects have run.
  await vi.waitFor(compareFromEnd, { timeout: 10_000 });
  // The second time the comparison is already drawn, and the member has scrolled to the end again,
  // so it has to be brought into view once more.
  await compareFromEnd();
});

test("the shortlist holds what another tab has saved, and a fifth home pushes out the first compared", async () => {
  standInHouse({ [FIRST]: homes(5), [BULK]: homes(5) });
  await render(<ListingsPanel {...seat} />);
  await expect.element(page.getByText("Home 5")).toBeVisible();
  // Written behind the panel's back, as another tab would do it. Saving must add to what is stored
  // now and not overwrite it with the panel's older list.
  writeStoredList(savedListingsKey(), ["ZQ-9"]);
  await button("Save property to shortlist").first().click();
  expect(readStoredList(savedListingsKey())).toEqual(["ZQ-9", "ZQ-1"]);
  // A button does what it reads here, whatever another tab has done with its home.
  writeStoredList(savedListingsKey(), ["ZQ-2", "ZQ-9"]);
  // Home 1 reads as saved here, so the first such button is that of ZQ-2. The store already holds
  // ZQ-2, and a toggle would take it out; asked for as wanted, it is kept and moves to the end.
  await button("Save property to shortlist").first().click();
  expect(readStoredList(savedListingsKey())).toEqual(["ZQ-9", "ZQ-2"]);
  // A button changes its name once pressed, so first() moves on from home to home. The comparison
  // holds four, and the fifth, ZQ-5, pushes out ZQ-1.
  for (let each = 0; each < 5; each++) {
    await button("Add property to side-by-side comparison").first().click();
  }
  expect(readStoredList(compareListingsKey())).toEqual(["ZQ-2", "ZQ-3", "ZQ-4", "ZQ-5"]);
  await expect.element(page.getByText("SIDE-BY-SIDE PROPERTY COMPARISON MATRIX (4)")).toBeVisible();
});

test("a wish is filed with the House once, however often the House refuses it", async () => {
  const sent = standInHouse({ [BULK]: homes(1), "POST /client/requirements": refused(500, "Later.") });
  const wish = { areas: ["JVC"], beds: 2, maxPrice: 2_000_000, autoFileRequirement: true };
  const view = await render(<ListingsPanel {...seat} initialFilter={wish} />);
  const filed = () => sent.filter(({ route }) => route === "POST /client/requirements");
  await expect.poll(() => filed().length).toBe(1);
  await view.unmount();
  // The copy is a new object with the same content, so the wish has to be recognised by what it
  // says, even after the panel was mounted anew.
  await render(<ListingsPanel {...seat} initialFilter={{ ...wish }} />);
  await expect.element(page.getByText(/FILTERED BY LINE SEARCH/)).toBeVisible();
  // One number of beds becomes both ends of the range, the price becomes the upper budget, and a
  // wish without readiness is filed as "either".
  expect(filed().map(({ body }) => body)).toEqual([
    {
      areas: ["JVC"],
      beds_min: 2,
      beds_max: 2,
      budget_min: null,
      budget_max: 2_000_000,
      property_type: null,
      tenure: "either",
      draft_source: "chat",
      auto_activate: true,
      dedup_key: expect.any(String),
    },
  ]);
});

test("a wish that was withdrawn since is free again, and goes out anew only with a press", async () => {
  let filed = 0;
  // Counts the filings and numbers them, so the first is CM-1 and a second one would be CM-2.
  standInHouse({ [BULK]: homes(1), "POST /client/requirements": () => ({ id: `CM-${++filed}` }) });
  const wish = { areas: ["Dubai Marina"], maxPrice: 9_000_000, refs: ["ZQ-1"], autoFileRequirement: true };
  const shown = (withdrawn = "") => (
    <ListingsPanel {...seat} initialFilter={wish} useWithdrawn={(reference) => reference === withdrawn} />
  );
  const view = await render(shown());
  const done = page.getByText("✓ REQUIREMENT FILED WITH ZORV QENT DESK");
  await expect.element(done).toBeVisible();
  await view.rerender(shown("CM-1"));
  await expect.element(done).not.toBeInTheDocument();
  await view.unmount();
  // The wish still asks to be filed by itself, but its filing was withdrawn. The count stays at 1
  // until the button is pressed.
  await render(shown("CM-1"));
  expect(filed).toBe(1);
  await button("Submit Requirement to House Desk").click();
  await expect.element(done).toBeVisible();
  expect(filed).toBe(2);
});

test("a requirement that stands isn't offered again after a reload, and a press at once doesn't file it twice", async () => {
  const wish = { areas: ["Dubai Hills"], maxPrice: 9_000_000, refs: ["ZQ-1"] };
  const sent = standInHouse({ [BULK]: [{ ...homes(1)[0], community: "Dubai Hills" }] });
  // Holds the answer of the search for an earlier filing back, so that the press falls into the
  // time in which it isn't known yet.
  let answers = (_reference: string): void => {};
  const findFiled = vi.fn(
    () =>
      new Promise<string>((resolve) => {
        answers = resolve;
      }),
  );
  await render(<ListingsPanel {...seat} initialFilter={wish} findFiled={findFiled} />);
  await button("Submit Requirement to House Desk").click();
  // The press asks again with true as the second argument and waits for the answer instead of
  // filing at once.
  await vi.waitFor(() => expect(findFiled).toHaveBeenLastCalledWith(expect.anything(), true));
  answers("CM-1");
  await expect.element(page.getByText("✓ REQUIREMENT FILED WITH ZORV QENT DESK")).toBeVisible();

  // For the next wish the answer comes without a press, and the panel shows it as filed straight
  // away.
  findFiled.mockResolvedValue("CM-2");
  raise("zq:listings-chat-filter", { ...wish, maxPrice: 8_000_000 });
  await expect.element(page.getByText("✓ REQUIREMENT FILED WITH ZORV QENT DESK")).toBeVisible();
  expect(sent.filter(({ route }) => route === "POST /client/requirements")).toEqual([]);
});

test.each([
  ["are too old for one reading", 620],
  ["the House no longer lists", 2],
])("the shortlist is whole, also with homes that %s", async (_, total) => {
  const old = `GET ${base}/ZQ-600?include_intel=false`;
  // ZQ-600 is in neither reading and has to be fetched by its own route, both when the total of
  // 620 exceeds the homes read and when the list is complete with 2.
  standInHouse({ [FIRST]: homes(2), [BULK]: { items: homes(2), total }, [old]: { ref: "ZQ-600", title: "Old" } });
  writeStoredList(savedListingsKey(), ["ZQ-600", "ZQ-2", "ZQ-GONE"]);
  await render(<ListingsPanel {...seat} />);
  // The button counts the 3 stored references, while the list shows 2, since ZQ-GONE gets no home
  // from anywhere.
  await button("Saved (3)").click();
  await expect.element(page.getByText("Old", { exact: true })).toBeVisible();
  await expect.element(page.getByText("ZORV QENT LISTINGS · 2")).toBeVisible();
});

test("a comparison is whole at the next visit, also with homes of other pages", async () => {
  const old = `GET ${base}/ZQ-600?include_intel=false`;
  standInHouse({ [FIRST]: { items: homes(2), total: 620 }, [old]: { ref: "ZQ-600", title: "Old" } });
  // ZQ-2 is on the page that is read; ZQ-600 isn't and has to be read by itself before the
  // comparison can count 2.
  writeStoredList(compareListingsKey(), ["ZQ-600", "ZQ-2"]);
  await render(<ListingsPanel {...seat} />);
  await button("Compare (2)").click();
  await expect.element(page.getByText("SIDE-BY-SIDE PROPERTY COMPARISON MATRIX (2)")).toBeVisible();
});

test("a browser that stores nothing still keeps the whole shortlist while the page is open", async () => {
  standInHouse({ [FIRST]: homes(2) });
  // Every write fails, so the second save has to build on the list kept in memory; read from the
  // store, it would be empty and the count would stay at 1.
  const store = vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("Full.");
  });
  await render(<ListingsPanel {...seat} />);
  await button("Save property to shortlist").first().click();
  await button("Save property to shortlist").first().click();
  await expect.element(button("Saved (2)")).toBeVisible();
  await button("Remove property from saved shortlist").first().click();
  await expect.element(button("Saved (1)")).toBeVisible();
  // Restored by hand, since the clean-up after each test takes back stubbed globals, not spies.
  store.mockRestore();
});

// Each role reads its listings under its own path. Staff can't add a listing and has no interests
// asked for, and the developer alone gets the Market view tab.
test.each([
  ["staff", "/book/zorv-listings", false, ["Refresh"]],
  ["agent", "/agent/zorv-listings", true, ["+ Add Listing", "Refresh"]],
  ["developer", "/partner/zorv-listings", true, ["+ Add Listing", "Refresh"]],
])("a seat of the role %s has its own list and ways", async (role, path, asksInterests, ways) => {
  const sent = standInHouse({ [`GET ${path}?page=1&page_size=20`]: homes(1) });
  await render(<ListingsPanel role={role} />);
  await expect.element(page.getByText("Home 1")).toBeVisible();
  for (const way of ways) await expect.element(button(way)).toBeVisible();
  expect(sent.some(({ route }) => route === `GET ${path}/interests/mine`)).toBe(asksInterests);
  expect(page.getByRole("tab", { name: "Market view" }).elements()).toHaveLength(role === "developer" ? 1 : 0);
});
