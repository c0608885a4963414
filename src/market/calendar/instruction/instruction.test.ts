/*
 * Checks two readers of plain English calendar instructions, parseCalendarInstruction and
 * readCalendarOrder, and two helpers for what the concierge answers: one gathers a streamed reply,
 * the other turns a join link into a call. Most tests are tables in which a row holds the member's
 * words and the fields they must yield. Each reader is given its own fixed reference day, so the
 * expected dates don't move with the clock. For readCalendarOrder, `isGuessed` and `unreadable`
 * matter as much as the day and hour: they separate orders that are done at once from those that
 * are asked about or left alone.
 */
import { expect, test } from "vitest";
import { readCalendarOrder } from "./calendarOrder";
import { callOf, conciergeAnswer } from "./conciergeReceipts";
import { parseCalendarInstruction } from "./parseCalendarInstruction";

/**
 * 11 March 2026 is a Wednesday, and the weekday rows count from it: “Block friday” is two days on,
 * the 13th, while “wednesday” is a full week on, the 18th, because a weekday never means today
 * itself. Months of a Date start at 0, so the anchor is 1 March, and it gives days without a year
 * the year 2026.
 */
const march = { today: "2026-03-11", tomorrowIso: "2026-03-12", selectedDay: "", anchor: new Date(2026, 2, 1) };
/**
 * What parseCalendarInstruction answers where the words say nothing else: 15:00 for half an hour.
 * `hasExplicitTime` stays false then, which tells this hour from one that was written.
 */
const unsaid = {
  intent: "schedule",
  scheduledTime: "15:00",
  hasExplicitTime: false,
  durationMinutes: 30,
  isViewing: false,
  isPhoneCall: false,
  isAllDay: false,
};
/**
 * A single day ends on itself, so the end is never left out.
 */
const on = (targetDate: string, targetEndDate = targetDate) => ({ targetDate, targetEndDate, explicitDate: true });
const at = (scheduledTime: string) => ({ scheduledTime, hasExplicitTime: true });
/**
 * With `selectedDay` empty, words without a day fall to tomorrow, the 12th. `explicitDate` has to
 * come after the spread, or the true from `on` would win.
 */
const unnamedDay = { ...on("2026-03-12"), explicitDate: false };

// Some rows rest on fine points of readInstructionDays. “05/06/2026” is 5 June, day first;
// “06/13/2026” is 13 June, as 13 can be no month. In “Dinner 5 March 10:30” the 10 belongs to the
// hour, so the day is the 5th. “Dec 30 to Jan 2” puts both days in the anchor's year; 2 January
// 2026 lies before 30 December 2026, so the end is pulled up to the first day.
test.each([
  [
    "Book a viewing tomorrow at 4pm for 90 minutes",
    { ...on("2026-03-12"), ...at("16:00"), durationMinutes: 90, title: "Viewing", isViewing: true },
  ],
  [
    "Block 2026-03-20 to 2026-03-22 — Family trip",
    { ...on("2026-03-20", "2026-03-22"), intent: "block", isAllDay: true, title: "Family trip" },
  ],
  ["Block friday", { ...on("2026-03-13"), intent: "block", isAllDay: true, title: "Executive Hold (Chat Console)" }],
  [
    "Block 5 March for team attendance",
    { ...on("2026-03-05"), intent: "block", isAllDay: true, title: "Executive Hold — team" },
  ],
  ["next wednesday", { ...on("2026-03-18"), title: "Scheduled Appointment" }],
  ["wednesday", { ...on("2026-03-18"), title: "Wednesday" }],
  ["05/06/2026", { ...on("2026-06-05"), title: "05/06/2026" }],
  ["13/06/2026", { ...on("2026-06-13"), title: "13/06/2026" }],
  ["06/13/2026", { ...on("2026-06-13"), title: "06/13/2026" }],
  ["Workshop March 3 to 5", { ...on("2026-03-03", "2026-03-05"), title: "Workshop to 5" }],
  ["Away Dec 30 to Jan 2", { ...on("2026-12-30"), title: "Away to" }],
  ["Lunch on the 3rd of April, 2027 at noon", { ...on("2027-04-03"), ...at("12:00"), title: "Lunch on the" }],
  ["Dinner 5 March 10:30", { ...on("2026-03-05"), ...at("10:30"), title: "Dinner" }],
  [
    "video call with Legal Desk at 11:30",
    { ...unnamedDay, ...at("11:30"), intent: "video_call", title: "Video Consultation — Legal Desk" },
  ],
  ["cancel block on friday", { ...on("2026-03-13"), intent: "unblock", title: "Cancel block" }],
  ["cancel the video call", { ...unnamedDay, intent: "video_call", title: "Zorv Qent Video Consultation" }],
  ["call at 2:30 p.m. tomorrow", { ...on("2026-03-12"), ...at("14:30"), title: "Call" }],
  ["lunch at Omar's with Layla's team", { ...unnamedDay, title: "Lunch at Omar's with Layla's team" }],
  ["Put 'The Hadid files' on Friday", { ...on("2026-03-13"), title: "The Hadid files" }],
  ["", { ...unnamedDay, title: "Scheduled Appointment" }],
])("%j", (text, read) => {
  // Compares the whole answer, so a row must name its day and title, which `unsaid` lacks, and a
  // new field in the answer fails every row until `unsaid` has it. `read` is the row's second
  // column here, not the function further down.
  expect(parseCalendarInstruction(text, march)).toEqual({ ...unsaid, ...read });
});

// A length given as “for …” is held between 15 minutes and 8 hours: 5 minutes become 15, and 10
// hours become 480 minutes. “12am” is 00:00 and “12 p.m.” is 12:00. Words with a length but no
// hour keep 15:00.
test.each([
  ["12am", "00:00", 30],
  ["12 p.m.", "12:00", 30],
  ["tonight for 2 hours", "18:00", 120],
  ["in the morning for 10 hours", "09:00", 480],
  ["9:05 for 5 min", "09:05", 15],
  ["for 1.5 hrs", "15:00", 90],
])("%j begins and lasts", (text, scheduledTime, durationMinutes) => {
  expect(parseCalendarInstruction(text, march)).toMatchObject({ scheduledTime, durationMinutes });
});

/** Thursday, 24 December 2026, at 13:00. */
const christmasEve = { today: "2026-12-24", anchor: new Date(2026, 11, 1), now: "2026-12-24T13:00:00+04:00" };
/**
 * Reads against Christmas Eve at 13:00, close to the year's end on purpose of the tables below: “3
 * January” must land in 2027, though the anchor lies in 2026, and “gym today 6am” names an hour
 * that is over.
 */
const read = (words: string) => readCalendarOrder(words, christmasEve);

/**
 * Many of these names hold something that could be taken for a time or for another kind of order:
 * “1204” has the shape of “1600”, “afternoon” and “evening” are parts of a day, and “call the
 * bank” must remain an ordinary entry. None of it may be cut from the title.
 */
const NAMES = [
  "dentist",
  "lunch with Omar",
  "call the bank",
  "Sara's birthday",
  "check whether the AC works",
  "visit unit 1204",
  "IT training",
  "afternoon tea with Mona",
  "parents evening",
];
/**
 * “…” stands for the name and “#” for the time. The polite question with its question mark is
 * still an order to schedule, not a question.
 */
const OPENINGS = [
  "… #",
  "Add … # to my calendar",
  "please book a … #",
  "book me a … #",
  "Can you put … # please?",
  "I have a … #",
  "remind me of … #",
];
/** When an entry is, and when it begins; "?" where the hour is a guess. */
const TIMES: readonly (readonly [written: string, begins: string, minutes?: number])[] = [
  ["Friday 4pm", "2026-12-25 16:00"],
  ["tomorrow at 1pm", "2026-12-25 13:00"],
  ["on 28 December at 16:30", "2026-12-28 16:30"],
  ["Monday 28 December at 4.30 p.m", "2026-12-28 16:30"],
  ["28 Dec 1600", "2026-12-28 16:00"],
  ["January 5th, 16.30", "2027-01-05 16:30"],
  ["at noon on Saturday", "2026-12-26 12:00"],
  ["on the 4th at 9.30am", "2027-01-04 09:30"],
  ["Monday the 4th at 4pm", "2027-01-04 16:00"],
  ["at 4pm on Monday for an hour", "2026-12-28 16:00", 60],
  ["tomorrow 4-5pm", "2026-12-25 16:00", 60],
  ["tomorrow 1pm til 3", "2026-12-25 13:00", 120],
  ["on Monday from 9 to 5 pm", "2026-12-28 09:00", 480],
  ["tonight 9pm", "2026-12-24 21:00"],
  ["tomorrow evening 10:30", "2026-12-25 22:30"],
  ["Saturday 8pm till 12", "2026-12-26 20:00", 240],
  ["next Tuesday at 11", "2026-12-29 11:00?"],
  ["tomorrow at 4", "2026-12-25 16:00?"],
  ["on Friday 25 at 1", "2026-12-25 13:00?"],
  ["tonight at 8", "2026-12-24 20:00?"],
  ["this afternoon 4.30", "2026-12-24 16:30?"],
  ["tomorrow morning at 5", "2026-12-25 05:00?"],
  ["on Saturday evening from 8 to 2", "2026-12-26 20:00?", 360],
  ["from 9 till 12 on Monday", "2026-12-28 09:00?", 180],
];

test("ordinary entries stand under their name at their day and hour, and only an hour that is a guess is asked about", () => {
  // Every opening meets every name and every time: 7 × 9 × 24 makes 1512 sentences. A new row in
  // one of the lists therefore has to hold with all rows of the other two.
  const entries = OPENINGS.flatMap((opening) =>
    NAMES.flatMap((name) =>
      TIMES.map(([time, begins, minutes = 30]) => {
        const words = opening.replace("…", name).replace("#", time);
        const { intent, title, targetDate, scheduledTime, durationMinutes, isGuessed, unreadable } = read(words);
        // Joins day, hour and doubt in the notation of TIMES: “tomorrow at 4” gives “2026-12-25
        // 16:00?”, since 4 could be either half of the day, and “tomorrow at 1pm” has no question
        // mark.
        const stands = `${targetDate} ${scheduledTime}${isGuessed ? "?" : ""}`;
        return {
          read: [words, intent, title.toLowerCase(), stands, durationMinutes, unreadable].join(" | "),
          ordered: [words, "schedule", name.toLowerCase(), begins, minutes, ""].join(" | "),
        };
      }),
    ),
  );
  // Comparing only what differs against an empty list shows all failing sentences in one run, each
  // with what was read beside what was ordered.
  expect(entries.filter((entry) => entry.read !== entry.ordered)).toEqual([]);
});

// Without a written hour, morning begins at 09:00, afternoon at 14:00 and evening at 18:00. A
// written hour wins, as in “4pm afternoon tea tomorrow”, where “afternoon” stays in the title.
test.each([
  ["dinner this evening", "Dinner", "18:00"],
  ["coffee with Omar Friday afternoon", "Coffee with Omar", "14:00"],
  ["tomorrow morning gym", "Gym", "09:00"],
  ["dentist tomorrow, morning", "Dentist", "09:00"],
  ["lunch in the afternoon", "Lunch", "14:00"],
  ["4pm afternoon tea tomorrow", "Afternoon tea", "16:00"],
  ["padel Monday 8pm evening", "Padel", "20:00"],
  ["afternoon", "Scheduled Appointment", "14:00"],
])(
  "%j is called %j: a part of the day says when behind a day, and what anywhere else",
  (words, title, scheduledTime) => {
    expect(read(words)).toMatchObject({ title, scheduledTime });
    // Both readers must agree on the hour. Their titles aren't compared.
    expect(parseCalendarInstruction(words, christmasEve)).toMatchObject({ scheduledTime });
  },
);

const HOLD = "Executive Hold (Chat Console)";
// Days without a year are the next ones: 20 July 2026 lies more than 31 days before 24 December,
// so 2027 is meant. “Friday and Saturday” are neighbours and become one span, unlike the “Monday
// and Friday” that is refused further down.
test.each([
  ["Block Friday", "2026-12-25"],
  ["Please do not book Friday", "2026-12-25"],
  ["block my calendar on Monday", "2026-12-28"],
  ["I'm unavailable on Monday", "2026-12-28"],
  ["I'm out on 3 January", "2027-01-03"],
  ["I'm not available on Monday", "2026-12-28"],
  ["keep 3 to 6 January free", "2027-01-03", "2027-01-06"],
  ["we're on vacation 3 to 6 January", "2027-01-03", "2027-01-06"],
  ["block 1-7 Feb", "2027-02-01", "2027-02-07"],
  ["block the 30th to the 2nd", "2026-12-30", "2027-01-02"],
  ["Block Dec 30 to Jan 2", "2026-12-30", "2027-01-02"],
  ["block Friday and Saturday", "2026-12-25", "2026-12-26"],
  ["block Monday to Friday", "2026-12-28", "2027-01-01"],
  ["Block 20 July", "2027-07-20"],
])("%j keeps whole days free at once", (words, targetDate, targetEndDate = targetDate) => {
  // A row without a third column covers one day: the missing argument takes the default, which is
  // the first day.
  const days = { targetDate, targetEndDate, isAllDay: true };
  expect(read(words)).toMatchObject({ intent: "block", title: HOLD, ...days, isGuessed: false, unreadable: "" });
});

// An end before its beginning runs past midnight if that makes sense: 8pm to 2am is 360 minutes.
// Hours from a range aren't held to 480, as 8am to 9pm gives 780. Numbers that belong to the name,
// like “12A”, “4th floor” or “2.5m”, must not become a day or an hour.
test.each([
  ["Block Monday 8am to 9pm", { intent: "block", scheduledTime: "08:00", durationMinutes: 780, isAllDay: false }],
  ["party on Saturday 8pm to 2am", { title: "Party", scheduledTime: "20:00", durationMinutes: 360 }],
  ["block tomorrow 2pm to 4pm", { intent: "block", title: HOLD, scheduledTime: "14:00", durationMinutes: 120 }],
  ["trip March 3 to 5", { title: "Trip", targetDate: "2027-03-03", targetEndDate: "2027-03-05", isAllDay: true }],
  ["Arrange a video call with Khalid at 4pm on Friday", { title: "Video Consultation — Khalid" }],
  ["Visit unit 12A on the 4th floor tomorrow at 10:00", { title: "Visit unit 12A on the 4th floor" }],
  ["send the offer of 2.5m on Monday at 4pm", { title: "Send the offer of 2.5m", scheduledTime: "16:00" }],
  ["Call May tomorrow at 4 pm", { title: "Call May", targetDate: "2026-12-25" }],
  ["Pay the rent 3 days in advance on 28 December at 10am", { title: "Pay the rent 3 days in advance" }],
  ['"What the week holds" Monday 10am', { title: "What the week holds", targetDate: "2026-12-28" }],
])("%j is done at once", (words, order) => {
  expect(read(words)).toMatchObject({ ...order, isGuessed: false, unreadable: "" });
});

// The first column is the reason and the rest are orders that share it. The test's title shows
// only the first of them.
test.each([
  ["a day or an hour is missing", "dentist on Friday", "lunch at noon", "stuck in traffic", "dinner this evening"],
  ["nobody can tell it", "dentist on thrusday 4pm", "dentist 28th 4pm", "dentist 10.12", "dentist 2027/01/05 4pm"],
  ["nobody can tell it", "Block 24.12.2026", "Meeting 9 tomorrow", "Lunch at 4 Palm Street tomorrow"],
  ["another time is meant", "call Omar tomorrow before 4pm", "tea Monday 4pm London time"],
  ["another time is meant", "call Omar by 4pm on Monday"],
  [
    "another week is meant",
    "padel Friday next week 8pm",
    "padel next week Friday 8pm",
    "dentist Monday in two weeks 4pm",
    "tea a week from Friday 4pm",
  ],
  [
    "it is no plain day",
    "block February",
    "block until Friday",
    "block tomorrow afternoon",
    "block Monday except lunch",
  ],
  ["it is no plain day", "block 1 hour tomorrow", "unblock next week", "busy day tomorrow"],
  ["the hours of a block are a guess", "block tomorrow from 2 to 4 for the bank", "block Monday at 3"],
  ["something is told", "Omar can't come Monday 4pm", "that’s for Omar, Monday 4pm", "Nadia called Monday 9am"],
  ["something is told", "Monday 4pm suits Omar", "the shop closes tomorrow at 9pm", "Omar is on vacation on Monday"],
  ["somebody is answered", "Agreed, Monday 9am", "ugh Monday 9am again", "keep Monday 9am empty"],
  ["the hour is over", "the kids ate at 7am today", "gym today 6am", "block 20 December"],
  ["something is refused", "Shan't need the driver on Monday at 10am", "no driver on Monday at 10am"],
])("where %s, the member is asked: %j", (_, ...orders) => {
  // Being asked takes a guess, nothing unreadable, and an intent to schedule, block or unblock. An
  // order read as a question or a change doesn't count, even if it is guessed.
  const isAsked = (words: string) => {
    const { isGuessed, unreadable, intent } = read(words);
    return isGuessed && !unreadable && ["schedule", "block", "unblock"].includes(intent);
  };
  // Lists the orders that nobody would be asked about, so a failure names them.
  expect(orders.filter((words) => !isAsked(words))).toEqual([]);
});

// Unlike a guess, these contradict themselves or can't be met: 28 December 2026 is a Monday, not a
// Friday, and January has no 32nd. The second column is the piece to be named to the member; “the
// 4th” is already resolved to its date there.
test.each([
  ["dentist Friday 28 December", "Friday 28 December"],
  ["yoga Monday and Friday 9am", "Friday"],
  ["dentist Tuesday the 4th at 4pm", "Tuesday 2027-01-04"],
  ["dentist 32 january 4pm", "32 january"],
  ["Block 31 February", "31 February"],
  ["trip 28 Dec to 32 January", "32 January"],
  ["lunch tomorrow 4pm to 3pm", "4pm to 3pm"],
  ["Call Omar at 13:75 pm", "13:75 pm"],
  ["dentist tuesday 9am, remind me an hour before", "remind me an hour before"],
  ["dentist tuesday 9am and remind me the evening before", "remind me the evening before"],
  ["call Omar 30 min before lunch Friday at 12:00", "30 min before"],
])("%j is left alone, and names %j", (words, unreadable) => {
  expect(read(words)).toMatchObject({ unreadable });
});

// Only words that make an entry recur count. “Weekly” in a name, “every document” and anything in
// quotes leave `repeated` empty.
test.each([
  ["Remind me every monday to look for plots", "every monday"],
  ["yoga every Monday 9am", "every Monday"],
  ["team call every other friday at 10", "every other friday"],
  ["block Mondays in January", "Mondays"],
  ["Gym daily at 7am", "daily"],
  ["Weekly review on Friday at 4pm", ""],
  ["Take every document to the notary on Friday at 10:00", ""],
  ['"Every Monday" on Friday at 8pm', ""],
])("%j would stand there %j", (words, repeated) => {
  expect(read(words)).toMatchObject({ repeated });
});

// The intent decides what carryOut does, and it adds an appointment for any intent without a case
// of its own, so changes and questions must be told apart here. An empty `named` on a given day
// matches all its entries, while names without a day mean the next match. “Dinner tonight” must
// not count as a written hour, or isMeant would demand that exact start and miss a dinner at
// 20:00.
test.each([
  ["Am I busy tomorrow?", { intent: "question" }],
  ["Do I have a video call on Friday?", { intent: "question" }],
  ["Could you tell me if I am busy on 31 February", { intent: "question", unreadable: "" }],
  ["show Friday", { intent: "question" }],
  ["so whats on friday", { intent: "question" }],
  ["got anything friday", { intent: "question" }],
  ["will omar come on friday", { intent: "question" }],
  ["today's meetings", { intent: "question" }],
  // What is shown, moved or taken at an hour is an entry.
  ["show my villa to Omar Monday 4pm", { intent: "schedule", title: "Show my villa to Omar" }],
  ["move house on 3 January at 9am", { intent: "schedule", title: "Move house" }],
  ["take the kids to 12 Palm Street Monday 9am", { intent: "schedule", scheduledTime: "09:00" }],
  ["Viewing tomorrow at 4 at 12 Palm Street", { title: "Viewing at 12 Palm Street", scheduledTime: "16:00" }],
  ["Viewing tomorrow 4 at 12 Palm Street", { title: "Viewing at 12 Palm Street", scheduledTime: "16:00" }],
  ["move the dentist to 5pm", { intent: "change" }],
  ["move the dentist to Friday morning", { intent: "change" }],
  ["take the dentist off friday", { intent: "change" }],
  ["decline the viewing Monday 11am", { intent: "change" }],
  ["undo", { intent: "change" }],
  ["can u move the notary thing to friday same time", { intent: "change" }],
  ["can we move the signing to Friday?", { intent: "change" }],
  ["move the notary to next week", { intent: "change" }],
  ["Change my viewing on Monday to 11am", { intent: "change" }],
  ["Change my viewing to Tuesday at 11", { intent: "change" }],
  ["Can I change the viewing on Monday?", { intent: "change" }],
  ["Move the call tomorrow to 4pm", { intent: "change" }],
  ["Move the call tomorrow by an hour", { intent: "change" }],
  ["Move the viewing on Friday to next week", { intent: "change" }],
  ["Move the Monday viewing to Tuesday", { intent: "change" }],
  ["Move the notary to Friday", { intent: "change" }],
  ["Put the viewing on Monday to 11am", { intent: "change" }],
  ["Push back the call on Monday", { intent: "change" }],
  ["put the dentist on friday instead", { intent: "change" }],
  ["I can't make it to the notary on Friday", { intent: "change" }],
  ["put the trip from 5 to 8 January", { intent: "schedule", targetDate: "2027-01-05", targetEndDate: "2027-01-08" }],
  [
    "Put lunch on Friday from 12 to 2 at the club",
    { intent: "schedule", title: "Lunch at the club", scheduledTime: "12:00", durationMinutes: 120 },
  ],
  ["change the tyres on Friday at 10:00", { intent: "schedule", title: "Change the tyres" }],
  ["Change the locks on Saturday", { intent: "schedule", title: "Change the locks", isGuessed: true }],
  ["Change the viewing on Monday", { intent: "schedule", title: "Change the viewing", isGuessed: true }],
  ["Move in on 1 February", { intent: "schedule", title: "Move in", isGuessed: true }],
  ["Move the sofa on Saturday to Mum's at 10am", { intent: "schedule", title: "Move the sofa to Mum's" }],
  ["Cancel the video call", { intent: "cancel", named: ["video", "call"] }],
  ["forget about the dentist", { intent: "cancel", named: ["dentist"] }],
  ["clear my calendar on Friday", { intent: "cancel", named: [] }],
  ["call the viewing off", { intent: "cancel", named: ["viewing"] }],
  // Dinner may stand at any hour of the evening.
  ["cancel dinner tonight", { intent: "cancel", named: ["dinner"], hasExplicitTime: false }],
  ["delete the out of office on Friday", { intent: "unblock", targetDate: "2026-12-25" }],
  ["make Friday available again", { intent: "unblock", targetDate: "2026-12-25", isGuessed: false }],
])("%j is understood as %j", (words, order) => {
  // Only the fields in the row are compared, but a list must match in full: `named: []` fails if
  // any word is left over.
  expect(read(words)).toMatchObject(order);
});

test("the concierge's answer is understood in pieces, whatever surrounds its cards", () => {
  // `answer` is taken before anything is read and filled in place as the pieces arrive. This
  // `read` takes a piece of the stream and hides the outer one.
  const { answer, read } = conciergeAnswer();
  const card = { card_type: "calendar_block_receipt", start_date: "2026-12-24", data: { block_id: 7 } };
  // Mixes the forms a line may have: plain text, a token, a delta, a card, the end mark and blank
  // lines. The last line breaks off in the middle of its JSON, and its “and lost” must not reach
  // the text.
  const stream = [
    "event: token",
    "  data: One ",
    "",
    'data: {"token": "moment."}',
    "data: [DONE]",
    `data: ${JSON.stringify({ payload: { inline_card: { card_type: "video_call_scheduled_receipt" } } })}`,
    `data: ${JSON.stringify({ payload: { inline_card: card } })}`,
    'data: {"delta": {"text": " Done"}}',
    'data: {"delta": {"text": " and lost',
  ].join("\n");
  // Pieces of 11 characters cut through lines and JSON, so the reader has to keep an unfinished
  // line until the rest comes. `[\s\S]` is needed because a dot would skip the line breaks.
  for (const piece of stream.match(/[\s\S]{1,11}/g) ?? []) read(piece);
  // Plain text loses its outer spaces while text in JSON keeps them, hence “Onemoment. Done”.
  // `block_id` moves up from the card's `data` to stand beside `start_date`.
  expect(answer).toEqual({
    text: "Onemoment. Done",
    receipt: expect.objectContaining({ type: "calendar_block_receipt", start_date: "2026-12-24", block_id: 7 }),
  });
});

// A link to a meeting room on the portal's own origin gives a room to open, and another https
// address is kept as an address. “/\” looks like a path, but a URL parser reads the backslash as a
// second slash and so finds another host; it leads nowhere, as do http and javascript links.
test.each([
  ["/meet/room-1?t=abc", { call: { title: "", meeting_room_id: "room-1", meeting_join_token: "abc" } }],
  ["https://portal.example/meet/room-1", { call: { title: "", meeting_room_id: "room-1", meeting_join_token: "" } }],
  ["https://calls.example/room-1", { address: "https://calls.example/room-1" }],
  ["/\\calls.example/meet/room-1", {}],
  ["http://calls.example/room-1", {}],
  ["javascript:alert(1)", {}],
  [undefined, {}],
])("%j leads to its call, or nowhere", (join_url, way) => {
  // The exact comparison matters for the rows that lead nowhere: toMatchObject would accept any
  // answer for an empty object.
  expect(callOf({ type: "video_call_scheduled_receipt", join_url }, "https://portal.example")).toEqual(way);
});
