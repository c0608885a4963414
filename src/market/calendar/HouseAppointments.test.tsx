import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { closeCall, openCall } from "../../meetings/launch/openCall";
import { clearAllClientSessionCaches } from "../../session/sessionCaches";
import { forgetStoredMember, storeMember } from "../../session/sessionStore";
import { refused, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { Part } from "../../ui/panels/Part";
import { HouseAppointments } from "./HouseAppointments";

// Without this, entries read in one test could still be remembered in the next.
beforeEach(clearAllClientSessionCaches);
// Undoes what single tests leave behind: an open call, a stored member, a spied clock and a
// replaced fetch.
afterEach(() => {
  closeCall();
  forgetStoredMember();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const SOURCES = ["events", "appointments", "personal", "appointments/personal"];
/** What each of the four sources answers, in this order. */
const calendar = (...answers: (object | (() => object))[]) =>
  standInHouse(
    Object.fromEntries(SOURCES.map((source, at) => [`GET /calendar/${source}?days=14`, answers[at] ?? none])),
  );
/**
 * Stands in for each source that a test gives no answer for. It may be declared after its use
 * above because it is read only when calendar is called.
 */
const none = refused(404, "No such thing.");
/**
 * The title serves as the id too, unless more brings another. The day needs two digits to make a
 * valid date.
 */
const on = (day: number, title: string, more: object = {}) => ({
  id: title,
  title,
  start: `2026-12-${day}T15:00:00+04:00`,
  ...more,
});
/**
 * Texts in the order in which they stand on the page, so that sorting can be checked as well.
 */
const shown = () =>
  page
    .getByRole("listitem")
    .elements()
    .map(({ textContent }) => textContent);

test("the next five entries are shown, each once, and a call can be joined", async () => {
  const call = on(24, "Terms", { id: "AP-12", modality: "video_call", location: "Video call" });
  // Given out of order on purpose. With the call and its linked copy there are seven entries: the
  // copy falls away as AP-12 is already there, the rest are sorted by day, and the limit of five
  // cuts off "Own 29".
  const own = [28, 27, 26, 25, 29].map((day) => on(day, `Own ${day}`, { kind: "personal" }));
  calendar(
    { events: [] },
    { events: [call] },
    { events: [...own, on(24, "Copy", { linked_appointment_id: "AP-12" })] },
  );
  storeMember({ name: "Layla Haddad" });
  await render(<HouseAppointments frame={Part} />);
  await expect.element(page.getByText("Terms")).toBeVisible();
  expect(shown().map((entry) => entry?.match(/Terms|Own \d+/)?.[0])).toEqual([
    "Terms",
    "Own 25",
    "Own 26",
    "Own 27",
    "Own 28",
  ]);
  await page.getByTestId("calendar-join-video-btn").click();
  // The room's name is built from the appointment's id, and the member's name comes from the
  // stored session.
  expect(openCall.get()?.room).toMatchObject({ roomName: "zq-appt-AP-12", title: "Terms", userName: "Layla Haddad" });
});

test("a part that can't be read is told, never as a free fortnight; a booking elsewhere shows at once", async () => {
  // The answers are functions that read this variable, so each refresh below gets whatever it
  // holds by then.
  let house: object = refused(500, "Not now.");
  calendar(
    () => house,
    () => house,
  );
  const { container } = await render(<HouseAppointments frame={Part} onOpenCalendar={() => {}} />);
  // Both House sources refuse here, yet a single alert is expected: a locator that matched two
  // elements would fail.
  await expect
    .element(page.getByRole("alert"))
    .toHaveTextContent(
      "House appointments could not be loaded (returned 500). Open the calendar to retry; this is not a statement that nothing is booked.",
    );
  expect(container.textContent).not.toContain("Nothing ahead");
  house = { events: [on(24, "Review")] };
  raise("zq:calendar-refresh");
  await expect.element(page.getByText("Review")).toBeVisible();
  house = { events: [] };
  raise("zq:calendar-refresh");
  await expect.element(page.getByText("Nothing ahead — open the calendar to add personal items.")).toBeVisible();
  // After a successful reading, a 404 from all sources must not make the card vanish.
  house = none;
  raise("zq:calendar-refresh");
  // The sentence is already on the page from the step before, so the check would pass at once; the
  // pause gives the new answers time to arrive.
  await new Promise((done) => setTimeout(done, 50));
  await expect.element(page.getByText("Nothing ahead", { exact: false })).toBeVisible();
});

// The offset is in minutes and negative east of UTC: -240 is UTC+4, the zone the entries are
// written in, and 0 is UTC. Two entries are shown, so a note repeated for each would be counted as
// 2.
test.each([
  ["on the House's clock", -240, 0],
  ["on another clock", 0, 1],
])("a device %s is told once whose times it shows, where that is in doubt", async (_clock, offset, times) => {
  vi.spyOn(Date.prototype, "getTimezoneOffset").mockReturnValue(offset);
  calendar({ events: [on(24, "Terms"), on(25, "Review")] });
  await render(<HouseAppointments frame={Part} />);
  await expect.element(page.getByText("Review")).toBeVisible();
  expect(page.getByText("your time").elements()).toHaveLength(times);
});

test("while the calendar is read that is said, and what stands below doesn't move, however little it holds", async () => {
  let answer = (_: Response) => {};
  // Holds back the answers until the test lets them go, which keeps the card in its reading state
  // long enough to be measured.
  const events = new Promise<Response>((done) => {
    answer = done;
  });
  // All requests share one response. A body can be read only once, so each gets its own clone.
  vi.stubGlobal("fetch", async () => (await events).clone());
  await render(
    <>
      <HouseAppointments keepsRoom frame={Part} />
      <p>Below</p>
    </>,
  );
  const place = () => page.getByText("Below").element().getBoundingClientRect().top;
  await expect.element(page.getByText("Reading your calendar…")).toBeVisible();
  const before = place();
  answer(Response.json({ events: [on(24, "Terms")] }));
  await expect.element(page.getByText("Terms")).toBeVisible();
  expect(place()).toBe(before);
});

test("a House without a calendar leaves no trace of one", async () => {
  const sent = calendar();
  const { container } = await render(<HouseAppointments frame={Part} />);
  // The card is empty before anything has been read, so an early check would prove nothing. The
  // test waits for all four requests, then a little longer for their answers to be dealt with.
  await vi.waitFor(() => expect(sent).toHaveLength(4));
  await new Promise((done) => setTimeout(done, 50));
  expect(container.textContent).toBe("");
});
