/*
 * Gives written calendar orders to runCalendarConcierge against a House listening on a local port,
 * and compares what the member reads with what the store then holds. The stubbed fetch passes
 * requests on with the member's token, notes in sent the changes that the calendar itself asks
 * for, and can turn removals away or lose the concierge's answer. A subscription to instructionRun
 * plays the member, noting questions in named and answering them with agrees. Tests set these
 * shared variables before an order, as the stub and the subscription read them while it runs.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CalendarOnScreen } from "../../src/market/calendar/calendarOnScreen";
import {
  clearInstructionReply,
  followCalendar,
  instructionRun,
  runCalendarConcierge,
} from "../../src/market/calendar/instruction/calendarConcierge";
import { API_BASE_URL } from "../../src/shell/apiAddresses";
import { addDays, toDateKey } from "../../src/ui/formats/houseTime";
import { findSeatByCode } from "../accounts";
import { openTestHouse, type TestHouse } from "../testHouse";
import { entries, standing } from "./entries";

const CODE = "ZQ-DANIEL-CREEK";
/** What the member's calendar holds before each order. */
const HELD = ["Dentist", "Dinner", "Site call", "Trip", "Quiet day"];
/**
 * Counted from today, so the days below lie ahead whenever the tests run.
 */
const after = (days: number) => addDays(toDateKey(new Date()), days);
/**
 * Holds three entries: the site call at 10:00, the dentist at 16:00 and dinner at 19:00.
 */
const full = after(20);
const quiet = after(22);
/**
 * The first day of a block that lasts until after(33), so that after(26) lies inside it.
 */
const trip = after(24);
/**
 * Nothing of HELD touches this day or the next, which is two days later and closes the ranges that
 * begin here.
 */
const free = after(40);
const kept = after(42);

let house: TestHouse;
/** The calendar's own requests that change something. */
let sent: string[];
/** What was asked of the member, or named to them, and what they say to it. */
let named: string[];
/**
 * Undefined leaves a question standing, for tests that answer it in words, by another order or by
 * hand.
 */
let agrees: boolean | undefined;
let shownDay: string;
/**
 * Writable, because tests choose selectedDay on the same object that followCalendar has been
 * given.
 */
let calendar: { -readonly [Key in keyof CalendarOnScreen]: CalendarOnScreen[Key] };
/** What comes in place of the concierge's answer, once it is complete. */
let lostAnswer: (() => Response) | undefined;
/** The only list that gives entries up, where the House keeps several; "" for none. */
let keptIn: string | undefined;
/** What the others answer. */
let refusal: number;
/**
 * Takes the calendar and the answering member away. One test calls it early and afterEach calls it
 * again, so both parts must bear a second call.
 */
let leave: () => void;

beforeEach(async () => {
  house = await openTestHouse();
  // Port 0 lets the system pick a free one.
  const address = await house.app.listen({ port: 0, host: "127.0.0.1" });
  const token = await house.signIn(CODE);
  sent = [];
  // Kept before the stub takes its place, or the stub would call itself.
  const send = fetch;
  lostAnswer = undefined;
  keptIn = undefined;
  refusal = 404;
  vi.stubGlobal("fetch", async (url: string, { headers, ...request }: RequestInit = {}) => {
    const path = url.replace(API_BASE_URL, "");
    // Noted before a removal may be turned away, so vain attempts count too. Requests to /ai/ are
    // left out: an empty list beside a changed calendar means that the concierge did the work.
    if ((request.method ?? "GET") !== "GET" && !path.startsWith("/ai/")) sent.push(`${request.method} ${path}`);
    const isRemoval = request.method === "DELETE" || path.endsWith("/unblock-date");
    // Without its last part, /calendar/events/7 becomes /calendar/events, which is compared with
    // keptIn. A removal from another list is answered here and doesn't reach the House.
    if (isRemoval && keptIn !== undefined && path.replace(/\/[^/]+$/, "") !== keptIn) {
      return Response.json({ detail: "Not here." }, { status: refusal });
    }
    // The token comes last, so that it wins over a header of the same name.
    const all = { ...request, headers: { ...headers, authorization: `Bearer ${token}` } };
    const reply = await send(`${address}/api${path}`, all);
    if (!path.startsWith("/ai/") || !lostAnswer) return reply;
    // Read to its end first, so that the concierge's work is done and only the answer is lost.
    await reply.text();
    return lostAnswer();
  });
  // Without times an entry runs from 16:00 to 16:45, as the dentist does.
  const add = async (title: string, day: string, times = ["16:00", "16:45"]) => {
    const [start, end] = times.map((time) => `${day}T${time}:00+04:00`);
    await house.post("/calendar/personal", { title, start, end }, token);
  };
  // These five are made in the order of HELD, because many tests compare titles with it unsorted.
  await add("Dentist", full);
  await add("Dinner", full, ["19:00", "22:00"]);
  const call = { title: "Site call", start: `${full}T10:00:00+04:00`, end: `${full}T10:30:00+04:00` };
  await house.post("/calendar/appointments/video-call", call, token);
  await house.post("/calendar/blocks", { title: "Trip", start_date: trip, end_date: after(33) }, token);
  await house.post("/calendar/blocks", { title: "Quiet day", start_date: quiet, end_date: quiet }, token);

  named = [];
  // By default the member says yes to whatever is asked.
  agrees = true;
  const stop = instructionRun.subscribe(() => {
    const { question } = instructionRun.get();
    if (!question) return;
    // An addition is put as one whole sentence, a removal as the titles of the entries that would
    // go.
    named.push(...(question.addition ? [question.addition] : question.entries.map(({ title }) => title ?? "")));
    if (agrees !== undefined) question.answer(agrees);
  });
  calendar = {
    selectedDay: "",
    anchor: new Date(),
    view: "both",
    chooseView: () => {},
    showDay: (day) => {
      shownDay = day;
    },
    onJoinVideoCall: () => {},
  };
  const close = followCalendar({ current: calendar });
  leave = () => {
    close();
    stop();
  };
});
afterEach(async () => {
  leave();
  // The state of instructionRun outlives a test, so its reply is cleared before the next one.
  clearInstructionReply();
  vi.unstubAllGlobals();
  await house.close();
});

/**
 * Reads the store and not the screen: what the member's seat has made and what isn't cancelled, in
 * the order it was made.
 */
const titles = () => {
  const seat = findSeatByCode(house.house.store, CODE);
  return standing(house.house.store)
    .filter(({ account_id }) => account_id === seat?.account_id)
    .map(({ title }) => title);
};

/** How the concierge meets an order. */
const CONCIERGES = {
  // Nothing is prepared, so the House's concierge meets the order by itself.
  acting: async () => {},
  // An empty answer does nothing, which leaves the order to the calendar's own requests.
  silent: () => house.atDesk("/concierge/next", { text: "", pace_ms: 0 }),
  "saying no": () => house.atDesk("/concierge/next", { text: "I **can’t** do that.", pace_ms: 0 }),
  refusing: () => house.atDesk("/refuse-next", { path: "/ai/stream", status: 503, detail: "Not now." }),
  "broken off": () => house.atDesk("/concierge/next", { text: "I have done all of it.", break_after: 11, pace_ms: 0 }),
};
type Concierge = keyof typeof CONCIERGES;

/** An order, what it takes away or adds, what was named before, and what the member reads. */
const ORDERS: readonly {
  /**
   * The orders run one after another on the same House, so a row builds on those before it:
   * “everything” on the full day is only the dentist and dinner, since the row above has removed
   * the site call.
   */
  order: string;
  gone?: string[];
  added?: string[];
  /**
   * Left out where the order must be carried out without a question, as when the one day of a
   * block is named.
   */
  asked?: string[];
  /**
   * The patterns are tied to the end of the text alone, because a refusal by the concierge may
   * stand before the result.
   */
  reply: RegExp;
  type?: string;
}[] = [
  {
    order: `Block ${kept} all day — Reading`,
    added: ["Reading"],
    reply: new RegExp(`Blocked ${kept} \\(All Day — Reading\\)\\.$`),
    type: "calendar_block_receipt",
  },
  {
    order: `Arrange a video call with the Legal Desk on ${free} at 11:30`,
    added: ["Video Consultation — the Legal Desk"],
    reply: new RegExp(`Scheduled Video Consultation — the Legal Desk on ${free} at 11:30\\.$`),
    type: "video_call_scheduled_receipt",
  },
  {
    order: `Unblock ${quiet}`,
    gone: ["Quiet day"],
    reply: new RegExp(`Unblocked ${quiet} on your calendar\\.$`),
    type: "calendar_unblock_receipt",
  },
  {
    order: `Please delete the out of office on ${after(26)}`,
    gone: ["Trip"],
    asked: ["Trip"],
    reply: new RegExp(`Unblocked ${trip} to ${after(33)} on your calendar\\.$`),
    type: "calendar_unblock_receipt",
  },
  {
    order: `Cancel the video call on ${full}`,
    gone: ["Site call"],
    asked: ["Site call"],
    reply: new RegExp(`Removed scheduled items on ${full}\\.$`),
    type: "calendar_cancel_receipt",
  },
  {
    order: `Could you cancel everything on ${full}?`,
    gone: ["Dentist", "Dinner"],
    asked: ["Dentist", "Dinner"],
    reply: new RegExp(`Removed scheduled items on ${full}\\.$`),
    type: "calendar_cancel_receipt",
  },
  {
    order: `Lunch with Omar on ${free} at 13:00`,
    added: ["Lunch with Omar"],
    reply: new RegExp(`Scheduled "Lunch with Omar" on ${free} at 13:00\\.$`),
    type: "calendar_event_scheduled_receipt",
  },
];

for (const concierge of Object.keys(CONCIERGES) as Concierge[]) {
  test(`with the concierge ${concierge} every order is done once, and told as it is`, async () => {
    let held = HELD;
    for (const { order, gone = [], added = [], asked = [], reply, type } of ORDERS) {
      await CONCIERGES[concierge]();
      named = [];
      await runCalendarConcierge(order);
      const { busy, text, receipt } = instructionRun.get();
      // The order is compared with itself only so that a failure shows which row it was.
      expect({ order, text, busy, type: receipt?.type }).toEqual({
        order,
        text: expect.stringMatching(reply),
        busy: false,
        type,
      });
      // The concierge's refusal is shown without its asterisks, on a line above what was done all
      // the same.
      expect(text.startsWith("I can’t do that.\n")).toBe(concierge === "saying no");
      expect(named).toEqual(asked);
      held = [...held.filter((title) => !gone.includes(title)), ...added];
      // Checked after each order, so that one carried out by both the concierge and the calendar
      // shows up as a doubled title.
      expect([...titles()].sort()).toEqual([...held].sort());
    }
  });

  test(`with the concierge ${concierge} a question changes nothing`, async () => {
    await CONCIERGES[concierge]();
    await runCalendarConcierge(`Am I busy on ${full}?`);
    // The acting concierge names the entries by their hour, with the site call at 10:00 first,
    // although it was made third. The three concierges that aren't listed here fall back to the
    // unconfirmed text.
    const answers = { acting: /“Site call” .*“Dentist” .*“Dinner”/, "saying no": /^I can’t do that\.$/ };
    const unsaid = new RegExp(`^The calendar did not confirm this\\. Check ${full} below before trying again\\.$`);
    expect(instructionRun.get().text).toMatch({ ...answers }[concierge as keyof typeof answers] ?? unsaid);
    // Even a question brings its day onto the screen.
    expect([sent, titles(), shownDay]).toEqual([[], HELD, full]);
  });
}

test("who asks about tomorrow reads of that day alone", async () => {
  await runCalendarConcierge("What’s on tomorrow?");
  // A single date must be followed by a full stop or a colon, so an answer about a range of days
  // doesn't match.
  expect(instructionRun.get().text).toMatch(/ your calendar on \d\d \w+ \d{4}[.:]/);
});

test("what the House answers to a question stands alone, however the question is written", async () => {
  const text = "You have the dentist at 16:00 on Friday, nothing else.";
  await house.atDesk("/concierge/next", { text, pace_ms: 0 });
  await runCalendarConcierge("whats on friday");
  // Compared as a whole, so a receipt or a question left standing would fail as well.
  expect(instructionRun.get()).toEqual({ busy: false, text, targetDate: expect.any(String) });
  expect([sent, titles()]).toEqual([[], HELD]);
});

/** What stands on a day, as the House keeps it: its name and when it begins and ends. */
const entriesOn = (day: string) =>
  standing(house.house.store)
    .filter(({ start }) => start.startsWith(day))
    .map(({ title, start, end }) => [title, start.slice(11, 16), end.slice(0, 16)]);

test("an order stands in the calendar on all its days and at its hours, and goes again", async () => {
  for (const concierge of ["acting", "silent"] as const) {
    for (const [order, entry, undo] of [
      [`Lunch on ${free} 1pm to 3pm`, ["Lunch", "13:00", `${free}T15:00`], "Cancel the lunch"],
      [`Trip ${free} to ${kept}`, ["Trip", "00:00", `${kept}T23:59`], `Cancel the trip on ${free}`],
      [`Block ${free} 2-4pm — Reading`, ["Reading", "14:00", `${free}T16:00`], `Unblock ${free} 2pm to 4pm`],
      [`Block ${free} to ${kept} — Away`, ["Away", "00:00", `${kept}T23:59`], `Unblock ${free} to ${kept}`],
    ] as const) {
      // Written hours are read in full: “2-4pm” gives 14:00 to 16:00, the pm holding for both.
      // Whole days run from 00:00 on the first to 23:59 on the last.
      await CONCIERGES[concierge]();
      await runCalendarConcierge(order);
      // Exactly one entry may stand there, which is why each order is undone before the next: all
      // of them begin on this day.
      expect([order, entriesOn(free)]).toEqual([order, [entry]]);
      await CONCIERGES[concierge]();
      await runCalendarConcierge(undo);
      expect([undo, entriesOn(free), titles()]).toEqual([undo, [], HELD]);
    }
  }
});

test("a longer block isn't told as done because a shorter one begins with it", async () => {
  for (const [shorter, longer, ends] of [
    [`Block ${free}`, `Block ${free} to ${kept}`, `${kept}T23:59`],
    [`Block ${full} 2pm to 4pm`, `Block ${full} 2pm to 6pm`, `${full}T18:00`],
  ] as const) {
    await runCalendarConcierge(shorter);
    // The shorter block is in place by now, and with the concierge refusing, the longer one has to
    // be made by the calendar itself.
    await CONCIERGES.refusing();
    await runCalendarConcierge(longer);
    expect(instructionRun.get().text).toMatch(/^Blocked/);
    // The newest entry stands last. Had the shorter block been taken for the longer, the end would
    // be 16:00 instead of 18:00 in the second case.
    expect(standing(house.house.store).at(-1)?.end).toMatch(ends);
  }
});

test("what is to go is taken out of whichever list keeps it, and what none gives up is never told as gone", async () => {
  let held = HELD;
  for (const [order, title, list] of [
    [`Cancel the dentist on ${full}`, "Dentist", "/calendar/events"],
    [`Cancel everything on ${quiet}`, "Quiet day", "/calendar/appointments/block"],
    [`Unblock ${trip} to ${after(33)}`, "Trip", "/calendar/events"],
  ] as const) {
    // The loop sets the shared variable itself: first no list gives the entry up, then a single
    // one does.
    for (keptIn of ["", list]) {
      await CONCIERGES.silent();
      await runCalendarConcierge(order);
      // The title leaves the expected calendar only in the second round, when a list has let it
      // go.
      held = held.filter((each) => each !== title || !keptIn);
      const told = keptIn ? /^(Removed|Unblocked)/ : /^The calendar did not confirm this\./;
      expect([order, instructionRun.get().text, titles()]).toEqual([order, expect.stringMatching(told), held]);
    }
  }
  // Another list may have another entry of the same number.
  [keptIn, sent] = [undefined, []];
  await CONCIERGES.silent();
  await runCalendarConcierge(`Cancel the site call on ${full}`);
  // The first list gave the entry up, so no further one is tried.
  expect(sent).toEqual([expect.stringMatching(/^DELETE /)]);
  await house.post("/calendar/blocks", { title: "Away", start_date: free, end_date: free }, await house.signIn(CODE));
  [keptIn, refusal, sent] = ["", 403, []];
  await CONCIERGES.silent();
  await runCalendarConcierge(`Cancel everything on ${free}`);
  // Only one entry stands on that day, so both requests are for it: a 403 from the first list
  // leads to one more attempt, and then it ends.
  expect(sent).toEqual(
    [/^DELETE .*\/block\//, /^DELETE \/calendar\/personal\//].map((each) => expect.stringMatching(each)),
  );
  expect(instructionRun.get().text).toMatch(/^The calendar did not confirm this\./);
  keptIn = undefined;
  // Taken out elsewhere while the question stood there.
  agrees = undefined;
  await CONCIERGES.silent();
  // Not awaited, because the order can't finish before its question is answered.
  const asked = runCalendarConcierge(`Cancel dinner on ${full}`);
  await vi.waitFor(() => expect(named).toContain("Dinner"));
  for (const { id, title } of standing(house.house.store)) {
    // Changed in the store directly, so the calendar isn't told of it before the member says yes.
    if (title === "Dinner") entries.change(house.house.store, id, { status: "cancelled" });
  }
  instructionRun.get().question?.answer(true);
  await asked;
  // What is gone counts as removed, whoever took it out.
  expect(instructionRun.get().text).toMatch(/^Removed/);
});

test("an order to cancel takes the next entry that it names, and nothing else", async () => {
  await runCalendarConcierge("Cancel the dentist");
  // The order named no day, so the one on which the entry was found is shown.
  expect([named, shownDay]).toEqual([["Dentist"], full]);
  expect(titles()).toEqual(HELD.filter((title) => title !== "Dentist"));
  // The dentist has just been removed and tea was never there; both are answered alike.
  for (const name of ["dentist", "tea"]) {
    await runCalendarConcierge(`Cancel the ${name}`);
    expect(instructionRun.get().text).toBe(`Nothing named “${name}” is scheduled, so nothing was removed.`);
  }
});

test("a day or an hour that nobody wrote is put to the member, and only “Yes” adds it", async () => {
  const held = [...HELD];
  // A missing day becomes tomorrow and a missing hour 15:00. Hours without am or pm are put to the
  // member too, and so is a sentence that may be no order, like the one about Omar.
  for (const [order, title, when, concierge] of [
    ["Stuck in traffic", "Stuck in traffic", `${after(1)} at 15:00`, "silent"],
    [`Yoga on ${free}`, "Yoga", `${free} at 15:00`, "silent"],
    [`Omar can’t come ${free} 4pm`, "Omar can’t come", `${free} at 16:00`, "silent"],
    [`Workshop on ${free} from 9 till 12`, "Workshop", `${free} at 09:00 until 12:00`, "silent"],
    ["Block — Away", "Away", `${after(1)} (All Day)`, "acting"],
  ] as const) {
    // First no, then yes to the same order, so an earlier refusal mustn't settle the later
    // question.
    for (const answer of [false, true]) {
      agrees = answer;
      named = [];
      await CONCIERGES[concierge]();
      await runCalendarConcierge(order);
      expect(named).toEqual([`Shall I add “${title}” on ${when}?`]);
      if (answer) held.push(title);
      else expect(instructionRun.get()).toEqual({ busy: false, text: "Nothing was added." });
      expect(titles()).toEqual(held);
    }
  }
});

test("another order declines what is being asked, and is carried out itself", async () => {
  agrees = undefined;
  const asked = runCalendarConcierge(`Yoga on ${free}`);
  // The second order may come only once the first question stands, or there would be nothing to
  // decline.
  await vi.waitFor(() => expect(named).toHaveLength(1));
  await runCalendarConcierge(`Block ${kept} all day — Executive Hold`);
  // The first order must have ended too, so that an entry it added late would still be seen below.
  await asked;
  expect([titles(), instructionRun.get().receipt?.type]).toEqual([
    [...HELD, "Executive Hold"],
    "calendar_block_receipt",
  ]);
});

test("what is being asked may be answered and completed in words", async () => {
  agrees = undefined;
  const added = (title: string, day: string, time: string) => `Scheduled "${title}" on ${day} at ${time}.`;
  // A yes that doesn't fit the question counts as a no: “yes, delete it” to an addition adds
  // nothing. An hour or a day in the answer completes or corrects the order: coffee “at 4” becomes
  // 16:45 with “no 4.45pm”, is asked about again, and is added on “ok”.
  for (const [order, answers, end] of [
    [`Yoga on ${free}`, ["No, thanks"], "Nothing was added."],
    [`Yoga on ${free}`, ["not now"], "Nothing was added."],
    [`Yoga on ${free}`, ["yes, delete it"], "Nothing was added."],
    ["Cancel the dentist", ["no, don't cancel it"], "Nothing was removed."],
    ["Cancel the dentist", ["No, keep it"], "Nothing was removed."],
    ["Cancel the dentist", ["ok leave it"], "Nothing was removed."],
    ["Cancel the dentist", ["yes cancel it"], `Removed scheduled items on ${full}.`],
    [`Yoga on ${free}`, ["yes add it"], added("Yoga", free, "15:00")],
    [`Lunch on ${free} for 2 hours`, ["12.30pm"], added("Lunch", free, "12:30")],
    [`Coffee on ${free} at 4`, ["no 4.45pm", "ok"], added("Coffee", free, "16:45")],
    ["Supper at 8.30pm", [`on ${kept}`], added("Supper", kept, "20:30")],
    ["Tennis", ["8am", `on ${kept}`], added("Tennis", kept, "08:00")],
  ] as const) {
    await CONCIERGES.silent();
    let last = runCalendarConcierge(order, true);
    for (const answer of answers) {
      await vi.waitFor(() => expect(instructionRun.get().question).toBeDefined());
      // Kept to be compared by identity: the answer has been taken in once this very question is
      // gone or another has replaced it.
      const asked = instructionRun.get().question;
      await CONCIERGES.silent();
      last = runCalendarConcierge(answer, true);
      await vi.waitFor(() => expect(instructionRun.get().question).not.toBe(asked));
    }
    await last;
    expect([order, instructionRun.get().text]).toEqual([order, end]);
  }
  // The dentist went with “yes cancel it”. Yoga was ordered four times and stands once, since
  // three of the answers declined it.
  expect(titles()).toEqual([...HELD.slice(1), "Yoga", "Lunch", "Coffee", "Supper", "Tennis"]);
  // The two hours of the order are kept when the answer supplies the start: 12:30 and two hours
  // make 14:30.
  expect(entriesOn(free)).toContainEqual(["Lunch", "12:30", `${free}T14:30`]);
});

test("“Cancel it” takes back what was added last; without that, a day must be named or selected", async () => {
  for (const [order, title] of [
    [`Dinner ${full} 1pm`, "Dinner"],
    [`Video call with Omar ${full} 2pm`, "Video Consultation — Omar"],
    [`Block ${free} — Rest`, "Rest"],
  ] as const) {
    named = [];
    await runCalendarConcierge(order);
    // Had the dinner of HELD gone instead, the new one would stand last and the titles would no
    // longer be in the order of HELD.
    await runCalendarConcierge("please cancel it");
    // Another dinner stands there in the evening.
    expect([named, titles()]).toEqual([[title], HELD]);
  }
  named = [];
  // What was added last has been taken back by now, and no day is selected, so these orders have
  // nothing to refer to.
  for (const order of ["Cancel it", "cancel", "Clear my calendar"]) {
    await runCalendarConcierge(order);
    expect(instructionRun.get().text).toMatch(/^What is to go\?/);
  }
  expect([named, titles()]).toEqual([[], HELD]);
  calendar.selectedDay = quiet;
  await runCalendarConcierge("Clear it");
  expect(named).toEqual(["Quiet day"]);
  await runCalendarConcierge(`Block ${free} — Rest`);
  calendar.selectedDay = full;
  agrees = false;
  named = [];
  // A selected day goes before what was added last: the block just made on another day isn't
  // named.
  await runCalendarConcierge("Clear this day");
  expect(named).toEqual(["Site call", "Dentist", "Dinner"]);
});

test("a day that nobody named is freed only once its blocks are named", async () => {
  await runCalendarConcierge(`Block ${after(1)} — Rest`);
  agrees = false;
  // Here the day comes from the block just added and not from the order, so the member is asked,
  // unlike with “Unblock” and a date.
  await runCalendarConcierge("Unblock it");
  expect([named, titles()]).toEqual([["Rest"], [...HELD, "Rest"]]);
});

test("a day that isn’t blocked is never told as freed", async () => {
  // The day has three entries, but none of them is a block.
  await runCalendarConcierge(`Unblock ${full}`);
  expect(instructionRun.get()).toEqual({ busy: false, text: `Nothing is blocked on ${full}, so nothing was removed.` });
});

test("what the concierge has added, though its answer is lost, isn’t added again", async () => {
  // Fails as fetch does when the connection is lost.
  const cut = () => {
    throw new TypeError("Failed to fetch");
  };
  // The index moves the days, so the second round meets 41 and 51 days ahead and not the entries
  // of the first.
  for (const [at, lost] of [cut, () => new Response("", { status: 504 })].entries()) {
    lostAnswer = lost;
    for (const order of [`Block ${after(40 + at)} — Reading`, `Arrange a video call on ${after(50 + at)} at 15:00`]) {
      await runCalendarConcierge(order);
      // An empty object asks only that there be a receipt, whatever it holds.
      expect(instructionRun.get()).toMatchObject({ text: expect.stringMatching(/^(Blocked|Scheduled)/), receipt: {} });
    }
  }
  // Two kinds of loss with two orders each make four entries, and the calendar sent no change of
  // its own.
  expect([sent, titles().length]).toEqual([[], HELD.length + 4]);
});

test("pressed again after its answer was lost, an order is carried out once, and asked about once, whatever was asked between", async () => {
  for (const [at, lost] of [{ break_off: true }, { status: 504 }].entries()) {
    for (const order of [`Dinner${at} on ${free} at 20:00`, `Dentist${at} on ${free}`]) {
      await CONCIERGES.silent();
      // With after_work the House makes the entry and then loses the answer, so the member is told
      // that nothing was confirmed although the entry stands.
      await house.atDesk("/refuse-next", { path: "/calendar", method: "POST", after_work: true, ...lost });
      await runCalendarConcierge(order);
      expect(instructionRun.get().text).toMatch(/^The calendar did not confirm this\./);
      await runCalendarConcierge(`Am I busy on ${free}?`);
      // The same words again must find the entry already made, even with a question in between.
      await runCalendarConcierge(order);
      expect(instructionRun.get().text).toMatch(/Scheduled/);
    }
    // This one never reached the House.
    await CONCIERGES.silent();
    // Without after_work the request fails before anything is made, so here the second attempt has
    // to add the entry.
    await house.atDesk("/refuse-next", { path: "/calendar", method: "POST", ...lost });
    await runCalendarConcierge(`Vet${at} on ${free}`);
    await CONCIERGES.silent();
    await runCalendarConcierge(`Vet${at} on ${free}`);
  }
  expect(titles().slice(HELD.length)).toEqual(["Dinner0", "Dentist0", "Vet0", "Dinner1", "Dentist1", "Vet1"]);
  // Dentist and Vet lack an hour and are asked about once in each round, which makes four. Dinner
  // has its hour and isn't asked about.
  expect(named).toHaveLength(4);
});

test("what the line can’t do the concierge may, and nothing is told as done without a receipt", async () => {
  for (const [order, said] of [
    ["Yoga Monday and Friday 9am", /^The calendar can’t read “Friday”\./],
    ["Move the dentist to 5pm", /^This line changes no entry\./],
    ["Yoga every Monday at 9am", /^This line writes an entry once, not “every Monday”\./],
  ] as const) {
    await house.atDesk("/concierge/next", { text: "All done.", pace_ms: 0 });
    await runCalendarConcierge(order);
    // Without a receipt the concierge's “All done.” isn't shown; the reason why the line can't do
    // it stands instead.
    expect(instructionRun.get()).toEqual({ busy: false, text: expect.stringMatching(said) });
    const inline_card = { card_type: "calendar_block_receipt", entity_id: "B-1", start_date: free };
    await house.atDesk("/concierge/next", { text: "All done.", events: [{ inline_card }], pace_ms: 0 });
    await runCalendarConcierge(order);
    // With a receipt its words are believed, and the day shown is the receipt's start_date.
    expect([instructionRun.get().text, shownDay]).toEqual(["All done.", free]);
    // Emptied so that the next round can't pass on the day left by this one.
    shownDay = "";
  }
  expect([sent, titles()]).toEqual([[], HELD]);
});

test("what the member declines stays, and so does what nobody is there to be asked about", async () => {
  agrees = false;
  await runCalendarConcierge(`Cancel the dentist on ${full}`);
  expect(instructionRun.get()).toEqual({ busy: false, text: "Nothing was removed." });
  // With the calendar gone nobody can be asked, and that counts as a no.
  leave();
  // Only the first of the block's ten days is named, so freeing it needs a yes.
  await runCalendarConcierge(`Unblock ${trip}`);
  expect(instructionRun.get()).toEqual({ busy: false, text: "Nothing was removed." });
  expect([sent, titles()]).toEqual([[], HELD]);
});

test("a call on a day that is kept free is booked by nobody", async () => {
  const order = `Arrange video call on ${quiet} at 10:00`;
  for (const concierge of ["acting", "silent"] as const) {
    await CONCIERGES[concierge]();
    await runCalendarConcierge(order);
    const { text, receipt } = instructionRun.get();
    expect([text, receipt?.type]).toEqual([expect.stringContaining("“Quiet day”"), "calendar_conflict_notice"]);
  }
  // The one request is from the round with the silent concierge, and the House turned it down.
  // With the acting one the calendar sends nothing after the conflict notice.
  expect([sent, titles()]).toEqual([["POST /calendar/appointments/video-call"], HELD]);
});

test("what the House refuses or leaves unanswered is never told as done", async () => {
  // The first failure is repeated twelve times, to outlast further attempts and other lists.
  for (const failure of [{ status: 503, times: 12 }, { break_off: true }]) {
    for (const order of [`Lunch on ${free}`, `Block ${free}`, `Unblock ${quiet}`, `Cancel all on ${full}`]) {
      await CONCIERGES["saying no"]();
      // Both are prepared because additions go by POST, while removals may use either.
      for (const method of ["POST", "DELETE"]) {
        await house.atDesk("/refuse-next", { path: "/calendar", method, detail: "No.", ...failure });
      }
      await runCalendarConcierge(order);
      expect(instructionRun.get()).toEqual({
        busy: false,
        text: expect.stringMatching(/^The calendar did not confirm this\. Check \S+ below before trying again\.$/),
      });
      // Failures that this order didn't use up would otherwise meet the next one.
      await house.atDesk("/refuse-next/withdraw", {});
    }
  }
  expect(titles()).toEqual(HELD);
  // This looks through cancelled entries as well, so lunch can't have been made and then taken
  // back.
  expect(entries.all(house.house.store).some(({ title }) => title === "Lunch")).toBe(false);
});

test("a day or an hour that there isn’t is named, and nothing is sent", async () => {
  // The unreadable part is quoted as it was written: February has no 31st day, and no hour has a
  // 75th minute.
  for (const [order, unread] of [
    ["Block 31 February", "31 February"],
    ["Call Omar at 13:75 pm", "13:75 pm"],
  ] as const) {
    await runCalendarConcierge(order);
    expect(instructionRun.get().text).toMatch(new RegExp(`can’t read “${unread}”`));
  }
  expect(sent).toEqual([]);
});
