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
  ["Cancel the video call", { intent: "cancel", callsOnly: true }],
  ["delete the out of office on Friday", { intent: "unblock", targetDate: "2026-12-18" }],
  ["please cancel my viewing", { intent: "cancel", callsOnly: false }],
  ["Block 5 January", { targetDate: "2027-01-05" }],
  ["Block 5 January 2026", { targetDate: "2026-01-05" }],
  ["Block Dec 30 to Jan 2", { targetDate: "2026-12-30", targetEndDate: "2027-01-02" }],
  ["Block 1 December", { targetDate: "2026-12-01" }],
  ["Lunch tomorrow at 4", { unreadable: "at 4" }],
  ["Dinner tonight at 8", { unreadable: "at 8" }],
  ["Block 24.12.2026", { unreadable: "24.12.2026" }],
  ["Unblock next week", { unreadable: "next week" }],
  ["Cancel the lunch at 4 tomorrow", { intent: "cancel", unreadable: "" }],
  ["Lunch at 4 Palm Street tomorrow", { unreadable: "", scheduledTime: "15:00" }],
  ["Call Omar at 13:75 pm", { unreadable: "13:75" }],
  ["Block 31 February", { unreadable: "2027-02-31" }],
])("%j in December", (words, order) => {
  expect(readCalendarOrder(words, december)).toMatchObject(order);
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
