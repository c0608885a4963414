/*
 * Runs the calendar page in a real browser against the answers handed to standInHouse, and checks
 * what a member sees, presses and types. Each test sets its answers before it renders, because the
 * page starts reading as soon as it is there. What standInHouse returns is the list of requests,
 * so a test can also prove that something was not sent. Dates are counted from the first day of
 * the current month's grid, so the entries lie on screen in whatever month the tests run.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import { raise } from "../../shell/houseEvents";
import { addDays, toDateKey } from "../../ui/formats/houseTime";
import { dropForm } from "./forms/openForm";
import { HouseCalendarPage } from "./HouseCalendarPage";
import { monthGrid } from "./records/calendarDays";

/**
 * The grid's first day is also the start that the page asks for, so it has to match the routes
 * below. The fallback is there for the type, as an array may be empty.
 */
const start = toDateKey(monthGrid(new Date())[0] ?? new Date());
/**
 * Counted from the grid's Monday, 15 days on is a Tuesday in the third week, and 17 days on the
 * Thursday after it.
 */
const day = addDays(start, 15);
const other = addDays(start, 17);
/**
 * The hour goes into the text without padding, so it needs two digits and must stay below 23: 10
 * gives 10:00 to 11:00. The offset is that of Asia/Dubai, the zone the config answers with.
 */
const at = (of: string, hour: number, more: object) => ({
  start: `${of}T${hour}:00:00+04:00`,
  end: `${of}T${hour + 1}:00:00+04:00`,
  ...more,
});
/**
 * Three market rows on the same day as the five entries below, so that this one day has more than
 * its cell can draw.
 */
const market = {
  feeds: {},
  events: [1, 2, 3].map((id) => ({ id: `m${id}`, day, feed: "economic", title: `Rates ${id}` })),
  prefs: { feeds: [], countries: [], watchlist: [], impact_floor: "none", view: "both" },
};
/**
 * Each key is the method and the whole path with its query. The 45 has to equal the length of the
 * window that the calendar loads, or the request finds no answer here.
 */
const answers = {
  "GET /calendar/config": { house: false, kinds: [], tz: "Asia/Dubai" },
  [`GET /calendar/events?start=${start}&days=45`]: { events: [] },
  [`GET /calendar/appointments?start=${start}&days=45`]: {
    events: [10, 11, 12].map((hour) => at(day, hour, { id: `AP-${hour}`, title: `Deeds ${hour}`, kind: "meeting" })),
  },
  [`GET /calendar/personal?start=${start}&days=45`]: {
    events: [
      at(day, 13, { id: "p1", title: "Dentist", kind: "personal" }),
      at(day, 14, { id: "p2", title: "School", kind: "viewing" }),
      at(other, 15, { id: "p3", title: "Concert", kind: "personal" }),
    ],
  },
  [`GET /calendar/appointments/personal?start=${start}&days=45`]: { events: [] },
  [`GET /calendar/market?start=${start}&days=45`]: market,
  "PUT /calendar/market/prefs": market.prefs,
};

// Set before each test, so the narrow screen of the phone test doesn't carry over to the next one.
beforeEach(() => page.viewport(1280, 900));
// An open form outlives the page that drew it, as a test below relies on. Without dropForm, what
// one test typed would turn up in the next.
afterEach(() => {
  dropForm();
  vi.unstubAllGlobals();
});

/**
 * The cell is looked up at the moment of the call, so the page must be rendered by then. Calling
 * it again finds the cell anew.
 */
const cell = (of: string) => page.elementLocator(document.querySelector(`[data-day="${of}"]`) as Element);
/**
 * This locator searches only when it is used, so it can be made before there is a page. It doubles
 * as the sign of an open form.
 */
const title = page.getByLabelText("What is it?");

// The day holds 3 appointments, 2 personal entries and 3 market rows, 8 in all. The cell draws 5
// of them, which leaves the 3 in its last line.
test("a day shows what it has room for, its sheet everything, and a view without the rest says so", async () => {
  standInHouse(answers);
  await render(<HouseCalendarPage />);
  await expect.element(cell(day).getByText("+3 more")).toBeVisible();
  await cell(day).getByText("+3 more").click();
  const sheet = page.getByRole("group", { name: /^\w+,? \d+ / });
  await expect.element(sheet.getByText("School")).toBeVisible();
  await expect.element(sheet.getByText("Rates 3")).toBeVisible();

  // What the House has booked opens nothing; what came from the member's own lists does, whatever its kind.
  await sheet.getByText("Deeds 12").click();
  // Asked once and without waiting. The next press shows that the same query does find a form when
  // one opens.
  expect(title.query()).toBeNull();
  await sheet.getByText("School").click();
  await expect.element(title).toHaveValue("School");

  // The market view leaves out the 3 appointments and the 2 personal entries, which are the 5 that
  // the sheet owns up to.
  await page.getByRole("button", { name: "Market", exact: false }).first().click();
  await expect.element(sheet.getByText(/not drawing 5 of your own entries on this day/)).toBeVisible();
});

// Both entries share title, day and hour, so only the location can tell the member which is which.
test("of two entries with one name and hour, the question before they go tells each by its place", async () => {
  const lunches = ["Zuma", "Nobu"].map((location) =>
    at(day, 13, { id: location, title: "Lunch", kind: "personal", location }),
  );
  standInHouse({ ...answers, [`GET /calendar/personal?start=${start}&days=45`]: { events: lunches } });
  await render(<HouseCalendarPage />);
  await page.getByLabelText(/^CALENDAR CONCIERGE/).fill(`Cancel lunch on ${day}`);
  await userEvent.keyboard("{Enter}");
  for (const place of ["Zuma", "Nobu"]) await expect.element(page.getByText(`13:00 Lunch · ${place}`)).toBeVisible();
  await page.getByRole("button", { name: "Keep" }).click();
});

// An object as a React child throws and would take the whole page down. These entries put one in
// every field of words, and the second has one for an id and no title at all.
test("an entry with records where its words belong stands in its day without them, and opens", async () => {
  const odd = { text: "Tea" };
  const words = { title: odd, location: [odd], kind: odd, modality: odd, status: odd, agenda: odd, attendees: [odd] };
  const personal = `GET /calendar/personal?start=${start}&days=45`;
  standInHouse({
    ...answers,
    [personal]: { events: [at(other, 15, { id: 7, ...words }), at(other, 16, { id: odd })] },
  });
  await render(<HouseCalendarPage />);
  await expect.element(cell(other).getByText("16:00")).toBeVisible();
  await cell(other).getByText("15:00").click();
  // The title was an object, so the form starts with an empty field instead of a text made from
  // it.
  await expect.element(title).toHaveValue("");
});

// Three heights in one cell: near its number, and twice further down where the small lines are.
// Each press has to open the day, since the button that closes it is pressed right after.
test("on a phone a finger opens the day, on whichever of its small lines it lands", async () => {
  await page.viewport(390, 800);
  standInHouse(answers);
  await render(<HouseCalendarPage />);
  // Waits for the entries, as a press on a cell that is still empty would prove nothing about its
  // lines.
  await expect.element(cell(other).getByText("15:00")).toBeVisible();
  for (const y of [12, 30, 54]) {
    await cell(other).click({ position: { x: 20, y } });
    await page.getByRole("button", { name: "Close day" }).click();
  }
  // At this width a press on the cell may not open the form for a new entry, as it does on a wide
  // screen.
  expect(title.query()).toBeNull();
});

test("by keyboard alone a day is reached, opened and added to", async () => {
  const sent = standInHouse(answers);
  await render(<HouseCalendarPage />);
  await expect.element(cell(other).getByText("Concert")).toBeVisible();
  // One day alone takes the Tab key. With nothing reached or open yet, that is today.
  const stops = document.querySelectorAll<HTMLElement>("[data-day] button[tabindex='0']");
  expect(stops).toHaveLength(1);
  stops[0]?.focus();
  // Home goes to Monday and the right arrow to Tuesday. Up and down then end on a Tuesday wherever
  // today lies: in the first week the up arrow finds no day and does nothing, and the down arrow
  // goes a week on.
  await userEvent.keyboard("{Home}{ArrowRight}{ArrowUp}{ArrowDown}{Enter}");
  await expect.element(page.getByRole("group", { name: /TUESDAY/ })).toBeVisible();
  await userEvent.keyboard("{Tab}{Tab}");
  await page.getByRole("button", { name: "Add a personal item" }).element().focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(title).toHaveFocus();
  // Enter in the field sends the form, so no button is needed. The form has to be gone before the
  // request is looked up.
  await userEvent.keyboard("Lunch{Enter}");
  await expect.element(title).not.toBeInTheDocument();
  expect(sent.find(({ route }) => route === "POST /calendar/personal")?.body).toMatchObject({ title: "Lunch" });
  // Focus goes back to the button that opened the form, so that a member without a mouse doesn't
  // start again from the top.
  await expect.element(page.getByRole("button", { name: "Add a personal item" })).toHaveFocus();
  await page.getByRole("button", { name: "Close day" }).element().focus();
  // The first Enter closes the day. The arrow works only if focus is back in Tuesday's cell,
  // because the grid counts from the cell that holds it.
  await userEvent.keyboard("{Enter}{ArrowRight}{Enter}");
  await expect.element(page.getByRole("group", { name: /WEDNESDAY/ })).toBeVisible();
});

test("a block at an hour lies on one day; typing a later last one makes whole days of it, in sight", async () => {
  const sent = standInHouse(answers);
  await render(<HouseCalendarPage />);
  await page.getByText("+ BLOCK DATE / OOO").click();
  const [first, last] = [page.getByLabelText("Start Date"), page.getByLabelText("End Date")];
  const allDay = page.getByLabelText("ALL DAY");
  await allDay.click();
  await first.fill(day);
  // While the block has hours, its last day follows the first without being filled in.
  await expect.element(last).toHaveValue(day);
  // Twelve days on is day 27 of the grid, still within its six weeks.
  const later = addDays(day, 12);
  const [year, month, date] = later.split("-");
  // Typed key by key and not filled in at once, so the field passes through the unfinished dates
  // that a member's typing makes. The order of month, day and year is the one an English (US)
  // browser expects.
  (last.element() as HTMLElement).focus();
  await userEvent.keyboard(`${month}${date}${year}`);
  // Nobody pressed the box again: a last day after the first turns the block into whole days by
  // itself.
  await expect.element(allDay).toBeChecked();
  // Going back to hours puts the last day on the first again, and whole days bring the later date
  // back, so it wasn't lost meanwhile.
  await allDay.click();
  await expect.element(last).toHaveValue(day);
  await allDay.click();
  await expect.element(last).toHaveValue(later);
  await page.getByRole("button", { name: "Block Date", exact: true }).click();
  await expect.element(last).not.toBeInTheDocument();
  expect(sent.find(({ route }) => route === "POST /calendar/appointments/block")?.body).toMatchObject({
    date: day,
    end_date: later,
    all_day: true,
  });
});

// The form meets five things in turn: news, a press on another day, a press on an entry, the page
// going away, and an emptied time. The typed words have to outlast them all.
test("news leave an open form alone; a pressed entry asks before what is typed is lost", async () => {
  const sent = standInHouse(answers);
  const view = await render(<HouseCalendarPage />);
  await expect.element(cell(day).getByText("Deeds 10")).toBeVisible();
  // Low in a cell without entries, where a press lands on the day itself and opens the form for
  // it.
  await cell(addDays(start, 16)).click({ position: { x: 20, y: 80 } });
  await title.fill("Half a wor");
  raise("zorv:house-news");
  // Another empty day moves the form there and keeps its words. An entry would replace them, which
  // is why the next press asks first.
  await cell(addDays(start, 18)).click({ position: { x: 20, y: 80 } });
  await expect.element(page.getByText(`PERSONAL ITEM — ${addDays(start, 18)}`)).toBeVisible();
  await cell(other).getByText("Concert").click();
  await page.getByRole("button", { name: "Keep writing" }).click();
  await expect.element(title).toHaveValue("Half a wor");

  // A new page finds the form as it was left, so the draft isn't held in the state of the page
  // that went away.
  await view.unmount();
  await render(<HouseCalendarPage />);
  await expect.element(title).toHaveValue("Half a wor");
  await page.getByTitle("Time, on the House's clock").fill("");
  await expect.element(page.getByLabelText(/^PERSONAL ITEM/).getByRole("button", { name: "Add" })).toBeDisabled();
  // Nothing was saved on the way, neither by moving the form nor by leaving the page.
  expect(sent.filter(({ route }) => route.startsWith("POST"))).toEqual([]);
});

// The answer is held back, so the first reading is still running when the four refreshes arrive.
// They must add one more reading between them, and only once the first has ended.
test("however often the calendar is told of a change, one reading runs and one waits; no day reads as free meanwhile", async () => {
  const slow = heldAnswer();
  const route = `GET /calendar/appointments?start=${start}&days=45`;
  const sent = standInHouse({ ...answers, [route]: slow.answer });
  await render(<HouseCalendarPage />);
  const count = () => sent.filter((each) => each.route === route).length;
  await expect.poll(count).toBe(1);
  for (let times = 0; times < 4; times += 1) raise("zq:calendar-refresh");
  await cell(day).getByRole("button").first().click();
  await expect.element(page.getByText("This day is still loading…")).toBeVisible();
  // An empty list during loading must not pass for a free day, or the member might book over
  // something.
  expect(page.getByText("Nothing on this day in this view.").query()).toBeNull();
  // Ending the first reading lets the waiting one start, which makes the count 2.
  slow.give({ events: [] });
  await expect.poll(count).toBe(2);
  // Time for a third request to show itself, if the refreshes had queued up one by one.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(count()).toBe(2);
});

test("an entry that is deleted by keys leaves the focus with its day", async () => {
  const own = `GET /calendar/personal?start=${start}&days=45`;
  // Reads a list that is declared on the next line. That works because it is called only when a
  // request is answered, after the assignment.
  const isDeleted = () => sent.some(({ route }) => route.startsWith("DELETE"));
  // The personal list is worked out at each request: full until something has been deleted, empty
  // from then on.
  const sent = standInHouse({ ...answers, [own]: () => (isDeleted() ? { events: [] } : answers[own]) as object });
  await render(<HouseCalendarPage />);
  await expect.element(cell(other).getByText("Concert")).toBeVisible();
  (cell(other).getByTitle("Concert").element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(title).toHaveFocus();
  (page.getByRole("button", { name: "Delete" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  // The entry's button held the focus before the form opened and is now gone. Without the grid's
  // care, the focus would fall to the body.
  await expect.poll(() => cell(other).getByTitle("Concert").query()).toBeNull();
  await expect.poll(() => document.activeElement?.closest("td")?.dataset.day).toBe(other);
});

/** What the House has booked, also when it is asked for one entry again. */
const booked = (appointments: () => object[]) =>
  Object.fromEntries(
    ["events", "appointments", "personal", "appointments/personal"].flatMap((list) =>
      [start, addDays(day, -21)].map((from) => [
        `GET /calendar/${list}?start=${from}&days=45`,
        () => ({ events: list === "appointments" ? appointments() : [] }),
      ]),
    ),
  );

// The hour changes after the page has read it, so the screen says 10:00 while the House says
// 18:00. The first press must bring the new time to light and the second one answers.
test("an invitation that the House has moved is answered only once the member has read its new time", async () => {
  let hour = 10;
  const sent = standInHouse({
    ...answers,
    ...booked(() => [at(day, hour, { id: "AP-1", title: "Deeds", kind: "meeting" })]),
  });
  // The status of each answer sent for this appointment, in order. An empty list means that none
  // has gone out.
  const answered = () => sent.flatMap(({ route, body }) => (route.endsWith("/AP-1/rsvp") ? body.status : []));
  await render(<HouseCalendarPage />);
  await cell(day)
    .getByRole("button", { name: /, 1 entry$/ })
    .click();
  const accept = page.getByRole("button", { name: "ACCEPT" });
  await expect.element(accept).toBeVisible();
  // The answers are built at each request, so this reaches the page only with its next reading.
  hour = 18;
  await accept.click();
  await expect.element(page.getByText(/Another time has been named since/)).toBeVisible();
  // The press at the old time sent nothing. The grid must show the new hour before the second
  // press counts as consent.
  expect(answered()).toEqual([]);
  await expect.element(cell(day).getByText("18:00")).toBeVisible();
  await accept.click();
  await expect.poll(answered).toEqual(["accepted"]);
});

// The new entry begins at 10, an hour before the first, and so takes its place at the top. A
// finger already on its way to the old button would land on the new one.
test("a press that was meant for one invitation accepts no other that the House has just booked above it", async () => {
  const events = [at(day, 11, { id: "AP-1", title: "Deeds", kind: "meeting" })];
  const sent = standInHouse({ ...answers, ...booked(() => events) });
  await render(<HouseCalendarPage />);
  await cell(day).getByTitle("Open this day").first().click();
  const accept = page.getByRole("button", { name: "ACCEPT" });
  await expect.element(accept).toBeVisible();
  // Presses the upper button in the moment a second one appears, faster than a test could by
  // waiting. It stops watching first, so there is just one such press.
  new MutationObserver((_, observer) => {
    const [first, second] = accept.elements();
    if (!second) return;
    observer.disconnect();
    first?.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, detail: 1 }));
  }).observe(document.body, { childList: true, subtree: true });
  // The same array is handed out at each request, so adding to it is enough for the next reading.
  events.push(at(day, 10, { id: "AP-2", title: "Keys", kind: "meeting" }));
  raise("zq:calendar-refresh");
  await expect.element(accept.nth(1)).toBeVisible();
  // The lower button belongs to the first invitation. It is pressed until an answer goes out, and
  // the first answer on record must be for that one: had the early press counted, AP-2 would stand
  // there.
  await vi.waitFor(async () => {
    await accept.last().click();
    const [answered] = sent.filter(({ route }) => route.endsWith("/rsvp"));
    expect(answered?.route).toBe("PATCH /calendar/appointments/AP-1/rsvp");
  });
});

// The two entries differ in member_ref: the one at 10 carries a client's and the one at 11 has
// none. Only the second may offer an answer.
test("at the House's own desk a colleague's invitation is answered, and a client's is left to them", async () => {
  const events = [{ member_ref: "CL-1" }, {}].map((more, index) =>
    at(day, 10 + index, { id: `AP-${index}`, title: `Deeds ${index}`, ...more }),
  );
  standInHouse({
    ...answers,
    "GET /calendar/config": { house: true, kinds: [], tz: "Asia/Dubai" },
    [`GET /calendar/appointments?start=${start}&days=45`]: { events },
  });
  await render(<HouseCalendarPage />);
  await cell(day).getByTitle("Open this day").first().click();
  const sheet = page.getByRole("group", { name: /^\w+,? \d+ / });
  await expect.element(sheet.getByText("Deeds 0")).toBeVisible();
  await expect.element(sheet.getByLabelText(/^Edit Deeds 1/).getByRole("button", { name: "DECLINE" })).toBeVisible();
  // Counted over the whole sheet, so a button on the client's entry would make it 2.
  expect(sheet.getByRole("button", { name: "DECLINE" }).elements()).toHaveLength(1);
});
