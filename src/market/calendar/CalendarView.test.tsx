import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { refused, standInHouse } from "../../session/standInHouse";
import { toDateKey } from "../../ui/formats/houseTime";
import "../../ui/styles/look.css";
import { HouseCalendarPage } from "./HouseCalendarPage";
import { monthGrid } from "./records/calendarDays";

// One test below narrows the window, so each starts from the wide one again.
beforeEach(() => page.viewport(1280, 900));
afterEach(() => vi.unstubAllGlobals());

const start = toDateKey(monthGrid(new Date())[0] ?? new Date());
const from = (source: string) => `GET /calendar/${source}?start=${start}&days=45`;
const sources = ["events", "appointments", "personal", "appointments/personal"];
/**
 * A market answer that read well but holds no events. Its stored view is "both", so that entries
 * of either sort are in play.
 */
const market = (more: object = {}) => ({
  feeds: { economic: { selected: true } },
  events: [],
  prefs: { feeds: ["economic"], countries: [], watchlist: [], view: "both" },
  ...more,
});
const lost = refused(503, "");
const FREE = "Nothing on this day in this view.";
const PARTLY = "Not all of this day could be read.";
const IN_DOUBT = /^The market calendar could not be read/;

// Each row names what is lost, the answers that replace the good ones, and the sentence expected
// on the opened day. A single lost feed leaves the day partly read; an answer without its events
// puts the whole market calendar in doubt.
test.each([
  ["nothing", {}, FREE],
  ["the House's appointments", { [from("events")]: lost, [from("appointments")]: lost }, PARTLY],
  ["the member's own entries", { [from("personal")]: lost, [from("appointments/personal")]: lost }, PARTLY],
  [
    "one market feed",
    { [from("market")]: market({ feeds: { ipos: { selected: true, status: "unavailable" } } }) },
    PARTLY,
  ],
  ["every market feed", { [from("market")]: { ...market(), events: undefined } }, IN_DOUBT],
])("with %s lost, an empty day and an empty agenda read as free only when they are", async (_what, answers, told) => {
  // Later entries win, so a row's own answers take the place of the empty ones set before them.
  standInHouse({
    "GET /calendar/config": { house: false, kinds: [], tz: "Asia/Dubai" },
    ...Object.fromEntries(sources.map((source) => [from(source), { events: [] }])),
    [from("market")]: market(),
    ...answers,
  });
  await render(<HouseCalendarPage />);
  // Waits for the stored view to take hold. Before that, a lost source might not yet bear on what
  // the opened day says.
  await expect.element(page.getByRole("button", { name: "Both" })).toHaveAttribute("aria-pressed", "true");
  await page.getByTitle("Open this day").first().click();
  await expect.element(page.getByText(told)).toBeVisible();
  await page.getByRole("button", { name: "AGENDA" }).click();
  await expect.element(page.getByRole("region", { name: "Agenda" })).toBeVisible();
  // The day stays open beside the agenda, so a free day shows its sentence once and the agenda its
  // own once. In all other rows neither may appear anywhere.
  const isFree = told === FREE;
  expect(page.getByText(FREE).elements()).toHaveLength(isFree ? 1 : 0);
  expect(page.getByText("Nothing scheduled in this window").elements()).toHaveLength(isFree ? 1 : 0);
});

test.each([1280, 390])("in a window %i wide the way on stays under the pointer for a year", async (width) => {
  await page.viewport(width, 900);
  standInHouse({ "GET /calendar/config": { house: false, kinds: [], tz: "Asia/Dubai" } });
  await render(<HouseCalendarPage />);
  const next = page.getByRole("button", { name: "Next month" });
  await expect.element(next).toBeVisible();
  // A set keeps equal positions once: twelve turns with two measurements each must leave a single
  // value, although the month's name changes in length.
  const places = new Set<number>();
  for (let month = 0; month < 12; month += 1) {
    places.add(next.element().getBoundingClientRect().left);
    await next.click();
    // The month's entries are still on their way.
    places.add(next.element().getBoundingClientRect().left);
  }
  expect([...places]).toHaveLength(1);
});

test("who turns the calendar hears where it has come to", async () => {
  standInHouse({ "GET /calendar/config": { house: false, kinds: [], tz: "Asia/Dubai" } });
  const heard: (string | null)[] = [];
  // Collects the text of nodes added inside a live region, which is what a screen reader would
  // announce.
  const observer = new MutationObserver((changes) => {
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes]);
    heard.push(...added.filter(({ parentElement }) => parentElement?.ariaLive).map(({ textContent }) => textContent));
  });
  // Observing starts before the page is drawn, so that no announcement is missed.
  observer.observe(document.body, { subtree: true, childList: true });
  await render(<HouseCalendarPage />);
  const grid = page.getByRole("grid");
  const firstDay = () => page.getByRole("gridcell").first().getByTitle("Open this day").element().ariaLabel;
  // In the month layout the grid's label is expected, in the week layout the label of its first
  // day. The comparison is made in capitals because the view writes the month's label that way.
  for (const [layout, way, shown] of [
    ["MONTH", "Next month", () => grid.element().ariaLabel],
    ["WEEK", "Previous week", firstDay],
  ] as const) {
    await page.getByRole("button", { name: layout, exact: true }).click();
    await page.getByRole("button", { name: way }).click();
    // The days follow a moment later.
    await vi.waitFor(() => expect(heard.at(-1)?.toUpperCase()).toBe(shown()?.toUpperCase()));
  }
  observer.disconnect();
});
