import { afterEach, expect, test, vi } from "vitest";
import { refused, type SentRequest, standInHouse } from "../../../session/standInHouse";
import { unblockCalendarDay } from "../itemActions";
import type { CalendarItem } from "../records/calendarItem";
import { addOnce } from "./addOnce";
import { type BookingEntry, entryOf, newEntry } from "./bookingEntry";
import { bookForHouse, bookingRefused, cancelForHouse, moveForHouse, removeOwn, saveOwn } from "./bookingRequests";
import { movedSpan } from "./bookingTimes";
import { askedForm, type KeptForm, type OpenForm } from "./openForm";

// Puts back the globals that a test has stubbed, so that its answers don't reach the next one.
afterEach(() => vi.unstubAllGlobals());

/**
 * The dates in the expected bodies and in the calendar's routes are written out to match this day:
 * 21 days before it is 2026-10-25. Whoever changes it must change those as well.
 */
const DAY = "2026-11-15";
/**
 * A new entry of the member's own: without an item, saveOwn adds instead of changing. What is
 * typed goes into the entry and not into what it began with, so the two differ by just that.
 */
const added = (modality: string, typed: Partial<BookingEntry> = {}): OpenForm => {
  const begun = newEntry(DAY, modality, false);
  return { isHouse: false, begun, entry: { ...begun, ...typed } };
};
/**
 * An entry that is there, opened as the item stood at that time. Pass nothing typed for a time and
 * ownSpan takes the times from the item itself.
 */
const edited = (item: CalendarItem, typed: Partial<BookingEntry> = {}): OpenForm => {
  const begun = entryOf(item);
  return { isHouse: false, item, begun, entry: { ...begun, ...typed } };
};

const houseEntry = (typed: Partial<BookingEntry>): BookingEntry => ({ ...newEntry(DAY, "", true), ...typed });

// A row holds its name, the entry, whether there are appointments alone, the route and the body.
// The hours cross midnight on purpose in the second row: 01:30 in the House is 21:30 UTC on the
// day before, and 45 minutes later it is 22:15. In the first, "nobody" has no @ and drops out of
// the attendees, and the blank location isn't sent.
test.each<[string, BookingEntry, boolean, string, object]>([
  [
    "an appointment",
    houseEntry({ title: " Deeds ", invitees: "a@b.example, nobody, c@d.example" }),
    false,
    "POST /calendar/events",
    {
      title: "Deeds",
      start: "2026-11-15T06:00:00.000Z",
      end: "2026-11-15T07:00:00.000Z",
      kind: "viewing",
      modality: "in_person",
      attendees: ["a@b.example", "c@d.example"],
    },
  ],
  [
    "an appointment where there is no more than appointments",
    houseEntry({ title: "Deeds", time: "01:30", minutes: "45" }),
    true,
    "POST /calendar/appointments",
    expect.objectContaining({ start: "2026-11-14T21:30:00.000Z", end: "2026-11-14T22:15:00.000Z", attendees: [] }),
  ],
  [
    "a block of whole days",
    { ...newEntry(DAY, "block", true), endDate: "2026-11-17", memberRef: "ZQ-1" },
    false,
    "POST /calendar/appointments/block",
    {
      title: "Out of Office",
      date: DAY,
      end_date: "2026-11-17",
      start: "2026-11-15T00:00:00+04:00",
      end: "2026-11-17T23:59:59+04:00",
      all_day: true,
      reason: "Out of Office",
      member_ref: "ZQ-1",
    },
  ],
  [
    "a call",
    { ...newEntry(DAY, "video_call", true), title: "Terms", dealRoom: "DR-1" },
    false,
    "POST /calendar/appointments/video-call",
    expect.objectContaining({
      duration_minutes: 60,
      location: "Zorv Qent Video Room",
      ref: "DR-1",
      deal_room_id: "DR-1",
      modality: "video_call",
    }),
  ],
])("the House books %s", async (_what, entry, appointmentsOnly, route, body) => {
  const sent = standInHouse();
  // The kind doesn't show in the block's body, because bookForHouse returns from that branch
  // before it uses it.
  await bookForHouse(entry, "viewing", appointmentsOnly);
  // Comparing the whole record also proves that a booking sends one request and no second.
  expect(sent).toEqual([{ route, body }]);
});

test("an appointment keeps its length when it is moved, and its id says where it lies", async () => {
  const sent = standInHouse({ "DELETE /calendar/events/g-1": refused(404, "Gone") });
  // It lasts 90 minutes. movedSpan takes the length from this item and the new day and hour from
  // the form, so 16:00 becomes 12:00 to 13:30 UTC.
  const item = { id: "AP-7", start: "2026-11-15T10:00:00+04:00", end: "2026-11-15T11:30:00+04:00" };
  await moveForHouse(edited(item, { date: "2026-11-20", time: "16:00" }), item, false);
  // A 404 makes sendIfThere answer false instead of throwing, so this goes through although the
  // entry is gone.
  await cancelForHouse({ id: "g-1" }, false);
  expect(sent).toEqual([
    {
      route: "PATCH /calendar/appointments/AP-7",
      body: { start: "2026-11-20T12:00:00.000Z", end: "2026-11-20T13:30:00.000Z" },
    },
    { route: "DELETE /calendar/events/g-1", body: {} },
  ]);
  // Midnight is no hour that anybody chose.
  expect(movedSpan(edited(item, { time: "" }))).toBeUndefined();
  const whole = { start: "2026-11-15T00:00:00+04:00", end: "2026-11-15T23:59:59+04:00", all_day: true };
  // An entry of whole days moves from 00:00, and midnight on the 20th in the House is 20:00 UTC on
  // the 19th.
  expect(movedSpan(edited(whole, { date: "2026-11-20" }))?.start).toBe("2026-11-19T20:00:00.000Z");
});

// The words are looked for in this order: the message within the detail, the detail as text, then
// the fixed sentence, here for a reply that isn't JSON.
test.each([
  [{ detail: { message: "Taken by Omar" } }, "Taken by Omar"],
  [{ detail: "Taken" }, "Taken"],
  [new Response("<p>?</p>", { status: 409 }), "Time slot conflicts with an existing appointment."],
])("a clash says with what: %j", async (reply, words) => {
  // A ready Response has its status already; the plain replies are given theirs here. It must be
  // 409, since bookingRefused answers any other status with its general sentence.
  standInHouse({ "POST /calendar/events": reply instanceof Response ? reply : { ...reply, status: 409 } });
  // If the booking went through, this would be undefined and the comparison below would fail.
  const failure = await bookForHouse(houseEntry({ title: "x" }), "meeting", false).catch(bookingRefused);
  expect(failure).toBe(words);
});

/** The calendar around an entry of that day, as another window has left it. */
const calendar = (...events: CalendarItem[]) => ({
  "GET /calendar/personal?start=2026-10-25&days=45": { events },
  "GET /calendar/events?start=2026-10-25&days=45": { events: [] },
});
/**
 * Saving reads the calendar before it writes, so the reads are left out where the changes alone
 * matter.
 */
const changes = (sent: SentRequest[]) => sent.filter(({ route }) => !route.startsWith("GET"));

test("an entry that was moved and named elsewhere stays there when its place is written here", async () => {
  const item = { id: "p1", title: "Lunch", kind: "personal", start: "2026-11-15T10:00:00+04:00" };
  const moved = {
    ...item,
    title: "Lunch with Omar",
    start: "2026-11-20T17:30:00+04:00",
    end: "2026-11-20T18:00:00+04:00",
  };
  const sent = standInHouse(calendar(moved));
  // The form still has the old title and hour, but only the place differs from what it began with.
  // So overEntry lays the place over the entry as it is by now, and the title and times of the
  // other window are kept.
  await saveOwn(edited(item, { location: "Zuma" }), false);
  const span = { start: "2026-11-20T13:30:00.000Z", end: "2026-11-20T14:00:00.000Z" };
  expect(changes(sent)).toMatchObject([{ body: { title: "Lunch with Omar", location: "Zuma", ...span } }]);
  // The typed hour meets the day and length found in the calendar: 12:00 on the 20th, for 30
  // minutes, is 08:00 to 08:30 UTC.
  await saveOwn(edited(item, { time: "12:00" }), false);
  expect(sent.at(-1)?.body).toMatchObject({ start: "2026-11-20T08:00:00.000Z", end: "2026-11-20T08:30:00.000Z" });

  // What can't be read may have been changed.
  standInHouse();
  // The entry is read before any step that said wraps, so this failure keeps its own words instead
  // of becoming NOT_SAVED.
  await expect(saveOwn(edited(item, { title: "Brunch" }), false)).rejects.toThrow("The House did not answer.");
});

test("what nobody touched stays as it is when a title is corrected", async () => {
  // The calendar is empty, so entryNow finds nothing and saveOwn works with the form as it was
  // opened.
  const sent = standInHouse(calendar());
  const long = {
    start: "2026-11-15T17:30:00+04:00",
    end: "2026-11-15T19:00:00+04:00",
    kind: "viewing",
    location: "Dubai",
  };
  // The location held "Dubai" before, so emptying it is sent as an empty text. A field that was
  // blank from the start would be left out.
  await saveOwn(edited({ id: "p1", title: "Paly", ...long }, { title: "Play", location: "" }), false);
  const whole = { start: "2026-11-15T00:00:00+04:00", end: "2026-11-16T23:59:59+04:00", all_day: true };
  // With no time touched, ownSpan turns the item's own start and end into UTC and keeps all_day,
  // though this entry is no block.
  await saveOwn(edited({ id: "p2", title: "Fair", kind: "personal", ...whole }, { title: "Book fair" }), false);
  await saveOwn(
    edited({ id: "p2", kind: "personal", ...whole }, { title: "Fair", time: "09:00", minutes: "30" }),
    true,
  );
  expect(changes(sent)).toMatchObject([
    {
      route: "PATCH /calendar/personal/p1",
      body: {
        title: "Play",
        kind: "viewing",
        start: "2026-11-15T13:30:00.000Z",
        end: "2026-11-15T15:00:00.000Z",
        all_day: false,
        location: "",
      },
    },
    {
      route: "PATCH /calendar/personal/p2",
      body: { start: "2026-11-14T20:00:00.000Z", end: "2026-11-16T19:59:59.000Z", all_day: true },
    },
    {
      route: "PATCH /calendar/appointments/personal/p2",
      body: { start: "2026-11-15T05:00:00.000Z", end: "2026-11-15T05:30:00.000Z", all_day: false },
    },
  ]);
});

test("a block or a call of one's own is filed as an entry where the House has no such thing, and refused where it says no", async () => {
  const block = "POST /calendar/appointments/block";
  const call = "POST /calendar/appointments/video-call";
  // The two refusals part ways: after a 404 saveOwn goes on to the member's own list, while a 500
  // ends it with the sentence of that step.
  const sent = standInHouse({ [block]: refused(404, "No"), [call]: refused(500, "No") });
  // A title of blanks counts as none, so nameOf falls back to the reason.
  await saveOwn(added("block", { title: " ", endDate: "2026-11-17" }), false);
  expect(sent.at(-1)).toMatchObject({
    route: "POST /calendar/personal",
    body: { title: "Out of Office", kind: "block", modality: "block", end: "2026-11-17T19:59:59.000Z", all_day: true },
  });
  await expect(saveOwn(added("video_call", { title: "Terms" }), false)).rejects.toThrow(
    "The calendar could not schedule that video call.",
  );
});

test.each([
  { ends: "11:00", additions: 0 },
  // Another lunch, which was there before.
  { ends: "10:30", additions: 1 },
])("where the answer to a new entry was lost, one until $ends means $additions more", async ({ ends, additions }) => {
  const form = added("", { title: "Lunch" });
  // This is 10:00 to 11:00 in the House. An entry found until 11:00 is taken for the one whose
  // answer was lost; one until 10:30 ends at another time and doesn't count.
  const span = { start: "2026-11-15T06:00:00.000Z", end: "2026-11-15T07:00:00.000Z" };
  const add = () => addOnce(form, span, () => saveOwn(form, false));
  const lost = () => {
    throw new TypeError("Failed to fetch");
  };
  standInHouse({ "POST /calendar/personal": lost });
  await expect(add()).rejects.toThrow(/did not answer/);
  const events = [{ id: "p9", title: "Lunch", start: `${DAY}T10:00:00+04:00`, end: `${DAY}T${ends}:00+04:00` }];
  const lists = ["events", "appointments", "personal", "appointments/personal"];
  const sent = standInHouse(
    Object.fromEntries(lists.map((list) => [`GET /calendar/${list}?start=${DAY}&days=1`, { events }])),
  );
  const sentOnes = () => sent.filter(({ route }) => route === "POST /calendar/personal").length;
  await add();
  expect(sentOnes()).toBe(additions);
  // The search settles one lost answer. After that the same form is sent as a new entry, so both
  // rows gain one here.
  await add();
  expect(sentOnes()).toBe(additions + 1);
});

test("an entry of one's own is changed and taken out where it lies, if the House keeps two lists", async () => {
  const item = { id: "7", title: "Lunch", kind: "personal", start: `${DAY}T13:00:00+04:00` };
  const other = { ...item, title: "Dentist", id: "8" };
  const lists = {
    ...calendar(other),
    "GET /calendar/appointments/personal?start=2026-10-25&days=45": { events: [item] },
  };
  // Its own list is known from the calendar; one that was opened before that is asked for.
  for (const [given, routes] of [
    [{ ...item, list: "/calendar/appointments/personal" }, ["DELETE /calendar/appointments/personal/7"]],
    [item, ["DELETE /calendar/personal/7", "DELETE /calendar/appointments/personal/7"]],
  ] as const) {
    const sent = standInHouse({ ...lists, "DELETE /calendar/personal/7": refused(404, "Not here.") });
    // saveOwn reads the entry afresh and goes by the list it was found in, so one PATCH is enough
    // in both rounds. removeOwn takes the item as given; without a list it tries the first one,
    // gets a 404 and goes on to the second.
    await saveOwn(edited(given, { title: "Brunch" }), false);
    await removeOwn(given, false);
    expect(changes(sent).map(({ route }) => route)).toEqual(["PATCH /calendar/appointments/personal/7", ...routes]);
  }
});

test("a call that stands among the House's appointments is moved and deleted there, and no other entry of its number", async () => {
  const span = { start: `${DAY}T13:00:00+04:00`, end: `${DAY}T13:30:00+04:00` };
  const call = { id: "7", title: "Terms", kind: "personal", modality: "video_call", ...span };
  const gone = refused(404, "Not here.");
  // Two entries share the number 7. hasAnother finds the dentist in the personal list at another
  // start and passes that list over. The second list is empty, so it is tried, answers 404, and
  // the list that the call was shown in comes last.
  const sent = standInHouse({
    ...calendar({ id: "7", title: "Dentist", start: "2026-11-20T09:00:00+04:00" }),
    "GET /calendar/appointments?start=2026-10-25&days=45": { events: [call] },
    "GET /calendar/appointments/personal?start=2026-10-25&days=45": { events: [] },
    "PATCH /calendar/appointments/personal/7": gone,
    "DELETE /calendar/appointments/personal/7": gone,
  });
  await saveOwn(edited(call, { time: "16:00" }), false);
  // The list has to be given here, because removeOwn doesn't look the item up before it sends.
  await removeOwn({ ...call, list: "/calendar/appointments" }, false);
  expect(changes(sent)).toMatchObject([
    { route: "PATCH /calendar/appointments/personal/7" },
    { route: "PATCH /calendar/appointments/7", body: { start: "2026-11-15T12:00:00.000Z" } },
    { route: "DELETE /calendar/appointments/personal/7" },
    { route: "DELETE /calendar/appointments/7" },
  ]);
});

test("a removal is done when nothing is there any more, and never when it was refused", async () => {
  const start = `${DAY}T00:00:00+04:00`;
  const block: CalendarItem = { id: "b1", kind: "block", start, list: "/calendar/appointments" };
  const gone = refused(404, "Gone");
  const refusals = {
    "DELETE /calendar/appointments/block/b1": gone,
    "DELETE /calendar/blocks/b1": gone,
    "DELETE /calendar/personal/b1": gone,
    "DELETE /calendar/appointments/personal/b1": gone,
    "DELETE /calendar/personal/p1": refused(500, "No"),
  };
  const sent = standInHouse({ ...refusals, ...calendar() });
  await removeOwn(block, false);
  // The block's own route, the two personal lists and the route for blocks are tried in turn. As
  // the calendar doesn't show the entry either, the removal counts as done.
  expect(changes(sent)).toHaveLength(4);
  // A 500 is thrown on at once, so it can't be mistaken for an entry that is gone.
  await expect(removeOwn({ id: "p1", kind: "personal" }, false)).rejects.toThrow();
  // The same four refusals, but the calendar still shows the block, so removeOwn throws.
  standInHouse({ ...refusals, ...calendar(block) });
  await expect(removeOwn(block, false)).rejects.toThrow();
});

test("of two blocks on one day the other one stays", async () => {
  let blocks = ["dentist", "holidays"];
  const free = (isFreed: (id: string) => boolean) => () => {
    blocks = blocks.filter((id) => !isFreed(id));
    return {};
  };
  // Both routes really change the blocks, and the one for the date would free the two of them.
  // What is left therefore shows which one was used.
  standInHouse({
    "POST /calendar/appointments/unblock-date": free(() => true),
    "DELETE /calendar/appointments/block/dentist": free((id) => id === "dentist"),
  });
  await unblockCalendarDay({ id: "dentist", kind: "block", start: `${DAY}T09:00:00+04:00` }, false);
  expect(blocks).toEqual(["holidays"]);
});

test("another day takes a new entry along with all that is typed; another entry asks first", () => {
  const open = (wish: Parameters<typeof askedForm>[1], now: KeptForm = {}) => askedForm(now, wish);
  // Changes the entry and leaves what it began with, which is what makes isWritten see it as
  // typed.
  const typed = (now: KeptForm, entry: Partial<BookingEntry>): KeptForm =>
    now.form ? { ...now, form: { ...now.form, entry: { ...now.form.entry, ...entry } } } : now;
  const item = { id: "p1", kind: "personal", start: "2026-11-01T10:00:00+04:00" };
  const trip = typed(open({ day: DAY, isHouse: false, modality: "block" }), { title: "Lisbon", endDate: "2026-11-18" });

  // No mode is named, so the block stays a block. The end moves along with the day: from the 15th
  // to the 18th are three days, hence the 30th to December 3rd.
  const moved = open({ day: "2026-11-30", isHouse: false }, trip);
  expect(moved.form?.entry).toMatchObject({ title: "Lisbon", date: "2026-11-30", endDate: "2026-12-03", allDay: true });
  // Typed words would be lost, so the form stays as it is and the wish waits in next.
  const asked = open({ item }, moved);
  expect([asked.form, asked.next]).toEqual([moved.form, { item }]);
  const call = open({ day: DAY, isHouse: false, modality: "video_call" }, trip);
  expect(call.form?.entry).toMatchObject({ title: "Lisbon", modality: "video_call", allDay: false });

  // Nothing was typed, so the new form gives way at once.
  const untouched = open({ item }, open({ day: DAY, isHouse: false }));
  expect(untouched.form?.item).toBe(item);
});
