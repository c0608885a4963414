import { expect, test } from "vitest";
import { readCalendarOrder } from "./calendarOrder";
import { callOf, conciergeAnswer } from "./conciergeReceipts";
import { parseCalendarInstruction } from "./parseCalendarInstruction";

const march = { today: "2026-03-11", tomorrowIso: "2026-03-12", selectedDay: "", anchor: new Date(2026, 2, 1) };
const unsaid = {
  intent: "schedule",
  scheduledTime: "15:00",
  hasExplicitTime: false,
  durationMinutes: 30,
  isViewing: false,
  isPhoneCall: false,
  isAllDay: false,
};
const on = (targetDate: string, targetEndDate = targetDate) => ({ targetDate, targetEndDate, explicitDate: true });
const at = (scheduledTime: string) => ({ scheduledTime, hasExplicitTime: true });
const unnamedDay = { ...on("2026-03-12"), explicitDate: false };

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
  expect(parseCalendarInstruction(text, march)).toEqual({ ...unsaid, ...read });
});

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

const december = { today: "2026-12-15", anchor: new Date(2026, 11, 1) };
const tomorrow = "2026-12-16";

test.each([
  ["Am I busy tomorrow?", { intent: "question" }],
  ["Do I have a video call on Friday?", { intent: "question" }],
  ["Please, am I busy tomorrow", { intent: "question" }],
  ["Could you tell me if I am busy on 31 February", { intent: "question", unreadable: "" }],
  ["Can you book a viewing tomorrow at 10:00?", { intent: "schedule", targetDate: tomorrow }],
  ["Please do not book Friday", { intent: "block", targetDate: "2026-12-18" }],
  ["Cancel the video call", { intent: "cancel", named: ["video", "call"] }],
  ["delete the out of office on Friday", { intent: "unblock", targetDate: "2026-12-18" }],
  ["please cancel my viewing", { intent: "cancel", named: ["viewing"] }],
  ["forget about the dentist", { intent: "cancel", named: ["dentist"] }],
  ["clear my calendar on Friday", { intent: "cancel", named: [], unreadable: "" }],
  ["call the viewing off", { intent: "cancel", named: ["viewing"] }],
  ["Block 5 January", { targetDate: "2027-01-05" }],
  ["Block 5 January 2026", { targetDate: "2026-01-05" }],
  ["Block Dec 30 to Jan 2", { targetDate: "2026-12-30", targetEndDate: "2027-01-02" }],
  ["Block 1 December", { targetDate: "2026-12-01" }],
  ["Lunch tomorrow at 4", { isGuessed: true }],
  ["Dinner tonight at 8", { isGuessed: true }],
  ["Friday dinner 8", { isGuessed: true }],
  ["Meeting 9 tomorrow", { isGuessed: true }],
  ["Dentist tomorrow at 4pm, remind me an hour before", { isGuessed: true }],
  ["I can't do Friday", { intent: "change" }],
  ["Move-in on Friday", { intent: "schedule", unreadable: "" }],
  ["Block 24.12.2026", { isGuessed: true }],
  ["Unblock next week", { isGuessed: true }],
  ["Cancel the lunch at 4 tomorrow", { intent: "cancel", unreadable: "" }],
  ["Lunch at 4 Palm Street tomorrow", { unreadable: "", scheduledTime: "15:00" }],
  ["Call Omar at 13:75 pm", { unreadable: "13:75" }],
  ["Block 31 February", { unreadable: "2027-02-31" }],
])("%j in December", (words, order) => {
  expect(readCalendarOrder(words, december)).toMatchObject(order);
});

const christmasEve = { today: "2026-12-24", anchor: new Date(2026, 11, 1), now: "2026-12-24T13:00:00+04:00" };
const HOLD = "Executive Hold (Chat Console)";
/** What an order puts into the calendar: its name, its days, and its hour with how long it lasts. */
const entry = (title: string, days: string, hour = "", durationMinutes = 30) => {
  const [targetDate, targetEndDate = targetDate] = days.split(" to ");
  const when = hour ? { scheduledTime: hour, durationMinutes, isAllDay: false } : { isAllDay: true };
  return { intent: title === HOLD ? "block" : "schedule", title, targetDate, targetEndDate, ...when, unreadable: "" };
};

test.each([
  ["dentist 28 Dec 1600", entry("Dentist", "2026-12-28", "16:00")],
  ["dentist 28 Dec 16.30", entry("Dentist", "2026-12-28", "16:30")],
  ["dentist Monday 28 December at 4.30 p.m", entry("Dentist", "2026-12-28", "16:30")],
  ["call Omar tomorrow 4-5pm", entry("Call Omar", "2026-12-25", "16:00", 60)],
  ["add lunch to my calendar for tomorrow 1pm til 3", entry("Lunch", "2026-12-25", "13:00", 120)],
  ["workshop on Monday from 9 to 5 pm", entry("Workshop", "2026-12-28", "09:00", 480)],
  ["massage tomorrow at 4pm for an hour", entry("Massage", "2026-12-25", "16:00", 60)],
  ["dinner this evening", entry("Dinner", "2026-12-24", "18:00")],
  ["block tomorrow 2pm to 4pm", entry(HOLD, "2026-12-25", "14:00", 120)],
  ["block 20 to 25 January", entry(HOLD, "2027-01-20 to 2027-01-25")],
  ["block 1-7 Feb", entry(HOLD, "2027-02-01 to 2027-02-07")],
  ["block 28 Dec to 3 Jan", entry(HOLD, "2026-12-28 to 2027-01-03")],
  ["block Friday and Saturday", entry(HOLD, "2026-12-25 to 2026-12-26")],
  ["block Monday to Friday", entry(HOLD, "2026-12-28 to 2027-01-01")],
  ["trip March 3 to 5", entry("Trip", "2027-03-03 to 2027-03-05")],
  ["Block 20 July", entry(HOLD, "2027-07-20")],
  ["Call May tomorrow at 4 pm", entry("Call May", "2026-12-25", "16:00")],
  ["Visit unit 1204 tomorrow at 10:00", entry("Visit unit 1204", "2026-12-25", "10:00")],
  ["Check in on Friday, 3 p.m.", entry("Check in", "2026-12-25", "15:00")],
  ["Lunch with Frida", entry("Lunch with Frida", "2026-12-25", "15:00")],
  [
    "Visit unit 12A on the 4th floor tomorrow at 10:00",
    entry("Visit unit 12A on the 4th floor", "2026-12-25", "10:00"),
  ],
  ["send the offer of 2.5m on Monday at 4pm", entry("Send the offer of 2.5m", "2026-12-28", "16:00")],
  ["Handover of unit 12, 5 January 11:00", entry("Handover of unit 12", "2027-01-05", "11:00")],
  ["football match with Iñaki this Tuesday 11am", entry("Football match with Iñaki", "2026-12-29", "11:00")],
  ["renew Emirates ID with IT on Monday 10am", entry("Renew Emirates ID with IT", "2026-12-28", "10:00")],
  ['"What the week holds" Monday 10am', entry("What the week holds", "2026-12-28", "10:00")],
  ["do the taxes on Monday at 10am", entry("Do the taxes", "2026-12-28", "10:00")],
  ["I have a dentist appointment on Monday at 4pm", entry("Dentist appointment", "2026-12-28", "16:00")],
  ["ok, we need to see the villa Monday 4pm please", entry("See the villa", "2026-12-28", "16:00")],
  ["Layla and I are out of office on Monday", entry(HOLD, "2026-12-28")],
  ["Block Monday, it is a holiday", entry(HOLD, "2026-12-28")],
])("%j is carried out as it is written", (words, order) => {
  expect(readCalendarOrder(words, christmasEve)).toMatchObject(order);
});

test.each([
  ["dentist Friday 28 December", "Friday 28 December"],
  ["yoga Monday and Friday 9am", "Friday"],
  ["dentist 32 january 4pm", "32 january"],
  ["trip 28 Dec to 32 January", "28 Dec to 32 January"],
  ["lunch tomorrow 4pm to 3pm", "to 3pm"],
])("%j is left alone, and names %j", (words, unreadable) => {
  expect(readCalendarOrder(words, christmasEve)).toMatchObject({ unreadable });
});

test.each([
  [
    "haircut Saturday 11.30",
    "call Omar tomorrow 4-5pm",
    "massage tomorrow at 4pm for an hour",
    "block Monday to Friday",
  ],
  ["trip March 3 to 5", "lunch with Ahmed on Monday at 1pm", "Visit unit 12A on the 4th floor tomorrow at 10:00"],
  ["'What the week holds' Monday 10am", "I need to call the bank on Monday at 9am", "I'm unavailable on Monday"],
  [
    "my son's football match Saturday 10am",
    "send the signed contract to Omar on Monday at 9am",
    "quarterly review Monday 2pm",
  ],
  ["block my calendar on Monday", "we're on vacation 3 to 6 January", "no meetings on Monday", "lunch today at 2pm"],
])("%j and the like are done at once", (...orders) => {
  const isDone = (words: string) => {
    const { isGuessed, intent } = readCalendarOrder(words, christmasEve);
    return !isGuessed && (intent === "schedule" || intent === "block");
  };
  expect(orders.filter((words) => !isDone(words))).toEqual([]);
});

test.each([
  ["a day or an hour is missing", "dentist on Friday", "lunch at noon", "stuck in traffic", "dinner this evening"],
  ["nobody can tell it", "dentist on thrusday 4pm", "dentist 28th 4pm", "dentist 10.12", "dentist 2027/01/05 4pm"],
  ["nobody can tell it", "dentist in 2 wks 4pm", "dentist tomorrow 4 o clock", "call Omar first thing Monday"],
  ["another time is meant", "yoga every Monday 9am", "call Omar tomorrow before 4pm", "weekly yoga on Monday 9am"],
  [
    "another time is meant",
    "dentist Monday the 4th at 4pm",
    "massage tomorrow 9am for 1h",
    "tea Monday 4pm London time",
  ],
  [
    "it is no plain day",
    "block February",
    "block until Friday",
    "block tomorrow afternoon",
    "block Monday except lunch",
  ],
  ["it is no plain day", "block Easter", "block 1 hour tomorrow", "block Mondays in January", "unblock next week"],
  [
    "another week is meant",
    "padel Friday next week 8pm",
    "dentist Monday in two weeks 4pm",
    "tea a week from Friday 4pm",
  ],
  [
    "nobody can tell the hours of a block",
    "block tomorrow from 2 to 4 for the bank",
    "block Monday at 3",
    "out of office tomorrow from 2",
    "unblock Monday 2 to 4",
    "free up Monday between 10 and 12",
  ],
  ["something is told", "Omar can't come Monday 4pm", "that’s for Omar, Monday 4pm", "the shop closes tomorrow at 9pm"],
  ["something is told", "Nadia called Monday 9am", "saw the flat on Friday at 4pm", "Monday 4pm suits Omar"],
  ["something is told", "busy day tomorrow", "block party on Saturday", "Omar flew home on Monday at 6am"],
  ["somebody is answered", "thanks for lunch tomorrow 1pm", "Agreed, Monday 9am", "ugh Monday 9am again"],
  ["somebody is answered", "keep Monday 9am empty", "petrol goes up Monday 9am"],
  ["somebody feels or thinks", "my wife wants dinner Monday 8pm", "Omar free on Monday 11am", "better Monday 10am"],
  ["the hour is over", "the kids ate at 7am today", "gym today 6am", "block 20 December"],
  ["something is refused", "Shan't need the driver on Monday at 10am", "no driver on Monday at 10am"],
])("where %s, the member is asked: %j", (_, ...orders) => {
  const isAsked = (words: string) => {
    const { isGuessed, unreadable, intent } = readCalendarOrder(words, christmasEve);
    return isGuessed && !unreadable && ["schedule", "block", "unblock"].includes(intent);
  };
  expect(orders.filter((words) => !isAsked(words))).toEqual([]);
});

test.each([
  ["move the dentist to 5pm", "change"],
  ["dentist is at 4:30, not 4", "change"],
  ["no", "change"],
  ["undo", "change"],
  ["decline the viewing Monday 11am", "change"],
  ["show Friday", "question"],
  ["so whats on friday", "question"],
  ["got anything friday", "question"],
  ["will omar come on friday", "question"],
  ["today's meetings", "question"],
  ["omar cant come monday", "change"],
  ["I have a question", "change"],
  ["take the dentist off friday", "change"],
  ["Omar is on vacation on Monday", "change"],
])("%j adds nothing", (words, intent) => {
  expect(readCalendarOrder(words, christmasEve)).toMatchObject({ intent, unreadable: "" });
});

test("the concierge's answer is understood in pieces, whatever surrounds its cards", () => {
  const { answer, read } = conciergeAnswer();
  const card = { card_type: "calendar_block_receipt", start_date: "2026-12-24", data: { block_id: 7 } };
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
  for (const piece of stream.match(/[\s\S]{1,11}/g) ?? []) read(piece);
  expect(answer).toEqual({
    text: "Onemoment. Done",
    receipt: expect.objectContaining({ type: "calendar_block_receipt", start_date: "2026-12-24", block_id: 7 }),
  });
});

test.each([
  ["/meet/room-1?t=abc", { call: { title: "", meeting_room_id: "room-1", meeting_join_token: "abc" } }],
  ["https://portal.example/meet/room-1", { call: { title: "", meeting_room_id: "room-1", meeting_join_token: "" } }],
  ["https://calls.example/room-1", { address: "https://calls.example/room-1" }],
  ["/\\calls.example/meet/room-1", {}],
  ["http://calls.example/room-1", {}],
  ["javascript:alert(1)", {}],
  [undefined, {}],
])("%j leads to its call, or nowhere", (join_url, way) => {
  expect(callOf({ type: "video_call_scheduled_receipt", join_url }, "https://portal.example")).toEqual(way);
});
