import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import { storeToken } from "../../../session/sessionStore";
import { heldAnswer, refused, type SentRequest, standInHouse } from "../../../session/standInHouse";
import { effectiveView, marketBadge } from "../calendarViews";
import { useMarketCalendar } from "../useMarketCalendar";
import { CalendarViewToggle } from "./CalendarViewToggle";
import { MarketCalendarPanel } from "./MarketCalendarPanel";

const DAY = "2026-12-24";
const SAVE = "PUT /calendar/market/prefs";

/**
 * Both parts share one hook result, so a save from either goes through the same queue. A new
 * `start` makes the hook read another window without a fresh mount.
 */
function Calendar({ start = DAY }) {
  const market = useMarketCalendar({ start });
  const { state, payload, byDay, savePrefs } = market;
  return (
    <>
      <CalendarViewToggle
        view={effectiveView(undefined, payload?.prefs?.view, state)}
        badge={marketBadge(state, byDay, [DAY])}
        onChange={(view) => void savePrefs(() => ({ view }))}
      />
      <MarketCalendarPanel market={market} />
    </>
  );
}

/** What the House has kept. */
let prefs: ReplyRecord;
/**
 * Replaced by every `listen`, so `saved()` counts only the saves since the last one.
 */
let sent: SentRequest[];
const keep = (given: ReplyRecord) => {
  prefs = given;
  return given;
};
/**
 * Builds its answer at each call, so a reading after a save carries the new `prefs`. Earnings is
 * out of reach from the start, while economic has one event.
 */
const read = () => ({
  feeds: {
    economic: { selected: true, count: 1 },
    earnings: { status: "unavailable", selected: true, label: "Results" },
  },
  events: [{ id: "E", day: DAY, feed: "economic", title: "US inflation" }],
  count: 1,
  prefs,
});
const listen = (save: object | ((given: ReplyRecord) => object | Promise<object>) = keep) => {
  sent = standInHouse({
    [`GET /calendar/market?start=${DAY}&days=45`]: read,
    "GET /calendar/market?start=2027-01-25&days=45": read,
    "GET /calendar/market/prefs": () => prefs,
    [SAVE]: save,
  });
};
const saved = () => sent.filter(({ route }) => route === SAVE).map(({ body }) => body);

beforeEach(() => {
  storeToken("token");
  prefs = { feeds: ["economic", "earnings"], countries: ["US"], impact_floor: "high", watchlist: ["AAPL"], view: "my" };
  listen();
});
afterEach(() => vi.unstubAllGlobals());

test("saves go out one after the other, each on top of the last, and leave the open settings and the keyboard alone", async () => {
  const first = heldAnswer();
  // The first save hangs until the test lets it go; later ones are kept at once.
  listen((given: ReplyRecord) => (saved().length === 1 ? first.answer() : keep(given)));
  const screen = await render(<Calendar />);
  await screen.getByText("Settings").click();
  const field = screen.getByLabelText("Add a symbol to your watchlist");
  await field.fill("ms");
  const economic = screen.getByRole("button", { name: "Economic 1" });
  await expect.element(economic).toHaveAttribute("title", "rates, inflation, growth — 1 event");
  await economic.click();
  await expect.element(economic).toBeDisabled();
  await screen.getByText("Both").click();
  // "Both" has been clicked too, yet only one save is out: the second waits for the first to end.
  expect(saved()).toEqual([{ ...prefs, feeds: ["earnings"] }]);
  first.give(keep({ ...prefs, feeds: ["earnings"] }));
  await expect.element(screen.getByText("Both")).toHaveAttribute("aria-pressed", "true");
  // The second save holds the first one's feeds as well as its own view, so it was built after the
  // first was answered.
  expect(prefs).toMatchObject({ feeds: ["earnings"], view: "both" });
  await expect.element(economic).toHaveAttribute("aria-pressed", "false");

  await screen.getByText("GB").click();
  await vi.waitFor(() => expect(prefs.countries).toEqual(["US", "GB"]));
  // The button was disabled while its save ran, and the keyboard must be back on it afterwards.
  await expect.element(screen.getByText("GB")).toHaveFocus();
  await expect.element(field).toHaveValue("ms");
});

test("the watchlist takes each symbol once and says why an empty one shows nothing", async () => {
  const screen = await render(<Calendar />);
  const field = screen.getByLabelText("Add a symbol to your watchlist");
  // Holds no symbol, so nothing may be sent; the single save expected below proves it.
  await field.fill(" , ");
  await userEvent.keyboard("{Enter}");
  await field.fill("aapl, MSFT msft");
  await userEvent.keyboard("{Enter}");
  await expect.element(field).toHaveValue("");
  expect(saved().map(({ watchlist }) => watchlist)).toEqual([["AAPL", "MSFT"]]);
  // Another device has added one since.
  keep({ ...prefs, watchlist: ["AAPL", "MSFT", "DUNE.AE"] });
  // The page hasn't read DUNE.AE yet. Its button can be found only if the saves that remove the
  // other two leave it in the list.
  for (const symbol of ["AAPL", "MSFT", "DUNE.AE"])
    await screen.getByTitle(`Remove ${symbol} from your watchlist`).click();
  await expect
    .element(
      screen.getByText(
        "Nothing has failed and nothing is hidden from you — earnings simply have no symbols to show yet.",
      ),
    )
    .toBeVisible();
});

test("what nobody answered is read again when the network returns", async () => {
  // Kept in a variable so that the same route can fail first and answer later.
  let answer = (): object => Promise.reject(new TypeError("offline"));
  standInHouse({ [`GET /calendar/market?start=${DAY}&days=45`]: () => answer() });
  const screen = await render(<Calendar />);
  await expect.element(screen.getByRole("alert")).toHaveTextContent("COULD NOT BE REACHED");
  answer = read;
  window.dispatchEvent(new Event("online"));
  await expect.element(screen.getByRole("alert")).not.toBeInTheDocument();
});

test("a refused change is told until the calendar is read again, and costs nothing typed", async () => {
  listen(refused(403, "Not you."));
  const screen = await render(<Calendar />);
  const field = screen.getByLabelText("Add a symbol to your watchlist");
  await field.fill("msft");
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByText("the change could not be saved")).toBeVisible();
  await expect.element(screen.getByText("?", { exact: true })).toBeVisible();
  // The field is hidden but still mounted, which is why "msft" is there again after the retry.
  await expect.element(field).not.toBeVisible();
  await screen.getByRole("button", { name: "Retry" }).click();
  await expect.element(field).toHaveValue("msft");
  await expect.element(screen.getByText("1 event in this window")).toBeVisible();
  await expect
    .element(
      screen.getByText(
        "Results — this feed could not be reached, so its events are unknown. It is not a statement that there are none.",
      ),
    )
    .toBeVisible();

  await field.click();
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByText("the change could not be saved")).toBeVisible();
  // Another start means another reading, and that clears the refusal without a click on Retry.
  await screen.rerender(<Calendar start="2027-01-25" />);
  await expect.element(screen.getByText("1 event in this window")).toBeVisible();

  // A save refused with 404 takes the whole panel away, unlike the 403 above, which leaves it with
  // a message.
  listen(refused(404, ""));
  await field.click();
  await userEvent.keyboard("{Enter}");
  await expect.element(screen.getByRole("region", { name: "Market calendar" })).not.toBeInTheDocument();
});
