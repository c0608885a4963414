/*
 * Exercises the calendar from outside, through its HTTP routes and the Desk's requests, and checks
 * the results in lists, notifications, mail and call rooms. Before each test a house is opened and
 * three people sign in; the token sent with a request decides what it may see or change. Most
 * tests book something, read it back as different people, then move, answer or remove it and read
 * again. Entries are placed relative to today in House time, so the tests don't depend on a fixed
 * date.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { addDays, houseTimeText } from "../../src/ui/formats/houseTime";
import { findSeatByCode } from "../accounts";
import { notifications } from "../notifications/notifications";
import { openTestHouse, type TestHouse } from "../testHouse";

/**
 * Set anew before each test. The helpers below read the house when they are called, not when they
 * are defined, so they reach the current one.
 */
let house: TestHouse;
let layla: string;
let daniel: string;
let nadia: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
  nadia = await house.signIn("ZQ-NADIA-DESK");
});
afterEach(() => house.close());

/**
 * The House is four hours ahead of UTC, so from 20:00 UTC its date is already the next day. Taking
 * the date from UTC would put entries a day off during those hours.
 */
const today = houseTimeText(new Date()).slice(0, 10);
/**
 * Gives times in the form the lists answer with, so the same object serves for booking and for
 * comparing. A negative count lies in the past: at(-3, "10:00", "11:00") ended three days ago.
 */
const at = (days: number, from: string, to: string) => {
  const day = addDays(today, days);
  return { start: `${day}T${from}:00+04:00`, end: `${day}T${to}:00+04:00` };
};
/**
 * Asks for 45 days unless told otherwise, which reaches past the bookings made 30 days ahead.
 * Naming no start matters too: the list then begins with what hasn't ended.
 */
const list = async (source: string, token: string, query = "days=45"): Promise<ReplyRecord[]> =>
  asList((await house.get(`/calendar/${source}?${query}`, token)).body.events).map(asRecord);
const idsIn = async (source: string, token: string) => (await list(source, token)).map(({ id }) => id);
/**
 * Gives back the status whatever it is, so it serves for requests that should succeed with 200 as
 * well as for those refused with 403, 404 or 409.
 */
const refuses = async (method: "POST" | "PATCH" | "DELETE", path: string, token: string, body?: object) =>
  (await house.call(method, path, body, token)).status;

test("the House books for several members; each answers for themselves and reads nobody else's address", async () => {
  // Two members and one address from elsewhere: the members find the booking in their lists, while
  // the guest is checked through the mail.
  const attendees = ["layla@haddad.example", "daniel@okafor.example", "guest@elsewhere.example"];
  const booked = { title: "Both sides", ...at(10, "14:00", "15:00"), attendees };
  expect(await refuses("POST", "/calendar/appointments", layla, booked)).toBe(403);
  const id = asText((await house.post("/calendar/appointments", booked, nadia)).body.id);
  expect(id).toMatch(/^AP-/);
  // Fetches the list again at each call, so every expectation below sees the state after the
  // latest change.
  const own = async (token: string) => (await list("appointments", token)).find((item) => item.id === id);
  // Arrays are compared whole here, so this fails if either of the other two addresses shows up
  // beside Daniel's own.
  expect(await own(daniel)).toMatchObject({ attendees: ["daniel@okafor.example"] });
  expect((await own(daniel))?.rsvp_status).toBeUndefined();
  expect(house.latestMail("guest@elsewhere.example").subject).toContain("Both sides");

  // Goes to the app directly because the content type and the raw text are what is checked. The
  // pattern's s flag lets it run across the file's line breaks.
  const headers = { authorization: `Bearer ${daniel}` };
  const file = await house.app.inject({ url: `/api/calendar/appointments/${id}/invite.ics`, headers });
  expect([file.headers["content-type"], file.body]).toEqual([
    "text/calendar; charset=utf-8",
    expect.stringMatching(/^BEGIN:VCALENDAR.*SUMMARY:Both sides/s),
  ]);

  await house.call("PATCH", `/calendar/appointments/${id}/rsvp`, { status: "accepted" }, daniel);
  // Read from both sides: Daniel's answer appears in his list, while Layla's entry still has no
  // status at all.
  expect([(await own(daniel))?.rsvp_status, (await own(layla))?.rsvp_status]).toEqual(["accepted", undefined]);
  // Being invited gives the right to answer, not to move the appointment for everybody.
  expect(await refuses("PATCH", `/calendar/appointments/${id}`, daniel, at(11, "14:00", "15:00"))).toBe(403);
  await house.call("PATCH", `/calendar/appointments/${id}/rsvp`, { status: "declined" }, daniel);
  expect((await own(daniel))?.rsvp_status).toBe("declined");
  // Declining left the entry in Daniel's list with its status. Deleting takes it out of his list
  // alone: Layla still has it.
  await house.call("DELETE", `/calendar/appointments/${id}`, undefined, daniel);
  expect([await own(daniel), (await own(layla))?.id]).toEqual([undefined, id]);
  const { store } = house.house;
  const seat = findSeatByCode(store, "ZQ-LAYLA-FAMILY") ?? { account_id: "" };
  const told = notifications.of(store, seat).map(({ event_type }) => event_type);
  expect(told).toContain("appointment.invited");
  // The Desk's side of the same story: Daniel's deletion reaches it as a cancellation, though the
  // appointment stands for the others. Further notices, in whatever order, don't disturb the
  // check.
  const atDesk = notifications.of(store, findSeatByCode(store, "ZQ-NADIA-DESK") ?? { account_id: "" });
  expect(atDesk.map(({ title }) => title)).toEqual(
    expect.arrayContaining(["Daniel Okafor has accepted an appointment", "Daniel Okafor has cancelled an appointment"]),
  );
});

test("the House's people answer where they are invited, and read whose appointment it is elsewhere", async () => {
  const book = async (hour: number, ...attendees: string[]) => {
    const booked = { title: "Keys", ...at(12, `${hour}:00`, `${hour}:30`), attendees };
    return asText((await house.post("/calendar/appointments", booked, nadia)).body.id);
  };
  // Awaited one after the other, so the first id is the appointment without Nadia and the second
  // the one with her. The expectations below rely on that order.
  const ids = [
    await book(10, "daniel@okafor.example"),
    await book(11, "daniel@okafor.example", "nadia@zorvqent.example"),
  ];
  const seen = (await list("appointments", nadia)).filter(({ id }) => ids.includes(asText(id)));
  // Where Nadia isn't invited, the entry names the member it belongs to; where she is, it stands
  // as her own and carries no reference.
  expect(seen.map(({ member_ref }) => member_ref)).toEqual(["CL-1003", undefined]);
  // Both answers are sent at once, but their results keep the order of the ids: 404 where she has
  // no invitation, 200 where she has one.
  const answers = ids.map((id) => refuses("PATCH", `/calendar/appointments/${id}/rsvp`, nadia, { status: "declined" }));
  expect(await Promise.all(answers)).toEqual([404, 200]);
});

test("the Desk books a call for several and moves it as long as it was; a guest's mail leads into it", async () => {
  const call = { client: findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK")?.ref, title: "Terms", video: true };
  // One string, as a single form field sends it; the Desk's request splits it into addresses.
  const attendees = "layla@haddad.example, guest@elsewhere.example";
  const day = addDays(today, 30);
  const times = { start_at: `${day}T10:00`, end_at: `${day}T11:30` };
  const { id } = (await house.atDesk("/calendar", { ...call, ...times, attendees })).body;
  // Sends no end, so the length must come from the entry: 10:00 to 11:30 is 90 minutes, and from
  // 15:00 that ends at 16:30.
  await house.atDesk(`/calendar/${id}/move`, { start_at: `${day}T15:00` });
  const own = (await list("appointments", daniel)).find((item) => item.id === id);
  expect(own).toMatchObject(at(30, "15:00", "16:30"));
  expect((await idsIn("appointments", layla)).includes(id)).toBe(true);
  // The mail must lead into the room that the client's own entry names, with the token found
  // there, so the two are compared rather than matched by pattern.
  expect(house.latestMail("guest@elsewhere.example")).toMatchObject({
    subject: "An appointment was moved: Terms",
    link: expect.stringContaining(`/meet/${own?.meeting_room_id}?t=${own?.meeting_join_token}`),
  });
});

test("what somebody keeps free can't be booked, and personal entries clash with nothing", async () => {
  // One block over two days. Freeing its second day below removes it whole, which is why the
  // second attempt gets 404 and the call on the first day then succeeds.
  await house.post("/calendar/appointments/block", { date: addDays(today, 20), end_date: addDays(today, 21) }, daniel);
  const call = { title: "Call", ...at(20, "10:00", "10:30"), attendees: ["daniel@okafor.example"] };
  const refused = await house.post("/calendar/appointments/video-call", call, nadia);
  // Why somebody isn't free is their own business.
  expect(refused).toMatchObject({ status: 409, body: { detail: expect.not.stringContaining("Blocked") } });
  // Overlaps the blocked day on purpose: a member's own entry goes in where a call was just
  // refused.
  expect(await refuses("POST", "/calendar/personal", daniel, { title: "Dentist", ...at(20, "10:00", "11:00") })).toBe(
    200,
  );
  expect(await refuses("POST", "/calendar/appointments/unblock-date", daniel, { date: addDays(today, 21) })).toBe(200);
  expect(await refuses("POST", "/calendar/appointments/unblock-date", daniel, { date: addDays(today, 21) })).toBe(404);
  const granted = (await house.post("/calendar/appointments/video-call", call, nadia)).body;
  const [shown] = await list("appointments", daniel);
  expect(shown).toMatchObject({ meeting_room_id: granted.meeting_room_id, meeting_join_token: expect.any(String) });
});

test("a client's days that the House keeps free stand in their calendar, to its last day", async () => {
  const clientRef = findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK")?.ref;
  // From day 5 to day 94 is 90 days counting both ends, longer than one list can show. The
  // reference says whose days they are, since Nadia writes them.
  const days = { date: addDays(today, 5), end_date: addDays(today, 94), title: "Court", member_ref: clientRef };
  const id = (await house.post("/calendar/appointments/block", days, nadia)).body.id;
  // Looks at two days near the end of the block. It must be found although it began 85 days before
  // the first of them.
  expect(await list("appointments", nadia, `start=${addDays(today, 90)}&days=2`)).toMatchObject([
    { id, member_ref: clientRef },
  ]);
  expect(await idsIn("appointments", daniel)).toEqual([id]);
  const call = { title: "Call", ...at(90, "10:00", "10:30") };
  expect(await refuses("POST", "/calendar/appointments/video-call", daniel, call)).toBe(409);
  // The member can't shift what the House entered, even by way of the personal path, but the next
  // request shows that they may free the days.
  expect(await refuses("PATCH", `/calendar/personal/${id}`, daniel, at(6, "10:00", "11:00"))).toBe(403);
  expect(await refuses("POST", "/calendar/appointments/unblock-date", daniel, { date: addDays(today, 90) })).toBe(200);
  expect(await refuses("POST", "/calendar/appointments/video-call", daniel, call)).toBe(200);
});

test("a member's own entries come from the personal lists, changed only where they were changed", async () => {
  const long = { title: "Work", ...at(5, "09:00", "10:30"), notes: "Quietly" };
  const id = asText((await house.post("/calendar/personal", long, daniel)).body.id);
  expect(id).not.toMatch(/^AP-/);
  // Written through one personal path and read through the other, as both reach the same entries.
  // Times and notes weren't sent and must survive the change.
  await house.call("PATCH", `/calendar/appointments/personal/${id}`, { title: "Deep work" }, daniel);
  expect(await list("personal", daniel)).toMatchObject([{ ...long, title: "Deep work" }]);
  expect(await idsIn("appointments", daniel)).toEqual([]);
  // Somebody else's entry is answered like one that doesn't exist, with 404 rather than 403, so
  // its existence isn't given away.
  expect(await refuses("DELETE", `/calendar/personal/${id}`, layla)).toBe(404);
  expect(await refuses("DELETE", `/calendar/personal/${id}`, daniel)).toBe(200);
  expect(await refuses("DELETE", `/calendar/personal/${id}`, daniel)).toBe(404);
});

/** What whoever comes to an entry's call is told of it. */
const doorOf = async ({ meeting_room_id, meeting_join_token }: ReplyRecord) =>
  (await house.get(`/meetings/join/${meeting_room_id}?t=${meeting_join_token}`)).body;
/**
 * Undefined when the room names no home, which several expectations below count on.
 */
const homeOf = async (entry: ReplyRecord) => asRecord((await doorOf(entry)).property_context).ref;

test("a call's room knows from its entry what it is called and which home it is about, and follows a change", async () => {
  // The reference is written in small letters and must still come back as ZQ-2101. With nobody
  // else invited, the call lies in Layla's personal list.
  const call = { title: "The loft", ...at(9, "10:00", "10:30"), deal_room_id: "zq-2101" };
  await house.post("/calendar/appointments/video-call", call, layla);
  const own = async () => (await list("personal", layla)).find(({ title }) => title === "The loft") ?? {};
  expect(await homeOf(await own())).toBe("ZQ-2101");
  const { id } = await own();
  // A home's reference leads to that home, a deal's to the home it concerns, and free words to
  // none. The last case also shows that an earlier home doesn't linger.
  for (const [deal_room_id, home] of [
    ["ZQ-2103", "ZQ-2103"],
    ["DR-1001", "ZQ-2125"],
    ["Marina Gate", undefined],
  ]) {
    await house.call("PATCH", `/calendar/personal/${id}`, { deal_room_id }, layla);
    expect(await homeOf(await own())).toBe(home);
  }
  await house.call("PATCH", `/calendar/personal/${id}`, { title: "The villa" }, layla);
  // Found by id, because the title it was looked up by until now has just changed.
  const renamed = (await list("personal", layla)).find((entry) => entry.id === id) ?? {};
  expect((await doorOf(renamed)).title).toBe("The villa");

  // Whose deal it is, nobody else learns of; the House's people may speak of it.
  const deal = { title: "The deal", ref: "DR-1001", deal_room_id: "DR-1001" };
  await house.post("/calendar/appointments/video-call", { ...deal, ...at(9, "12:00", "12:30") }, daniel);
  const attendees = ["layla@haddad.example"];
  await house.post("/calendar/appointments/video-call", { ...deal, ...at(9, "14:00", "14:30"), attendees }, nadia);
  // Daniel's call comes first and Layla's second, matching the expected order: the deal's home is
  // withheld when a member names the deal, and told when the House does.
  const called = [...(await list("personal", daniel)), ...(await list("appointments", layla))];
  const homes = called.filter(({ title }) => title === "The deal").map(homeOf);
  expect(await Promise.all(homes)).toEqual([undefined, "ZQ-2125"]);
});

test("a confirmed viewing is an appointment, and cancelled there it is cancelled with its home", async () => {
  const wish = { ...at(7, "16:00", "17:00") };
  const asked = {
    requested_start_at: wish.start,
    requested_end_at: wish.end,
    viewing_format: "video",
    idempotency_key: "v1",
  };
  const { viewing } = (await house.post("/client/zorv-listings/ZQ-2101/viewings", asked, daniel)).body;
  // Asking for a viewing puts nothing among the appointments; the Desk's confirmation does.
  expect(await idsIn("appointments", daniel)).toEqual([]);
  await house.atDesk(`/viewings/${asRecord(viewing).id}/confirm`, {});
  const [item] = await list("appointments", daniel);
  expect(item).toMatchObject({ id: expect.stringMatching(/^AP-/), kind: "viewing", modality: "video_call", ...wish });
  expect(await homeOf(item ?? {})).toBe("ZQ-2101");
  const answer = `/calendar/appointments/${item?.id}/rsvp`;
  expect(await refuses("PATCH", answer, nadia, { status: "declined" })).toBe(404);
  // The viewing counts as accepted though Daniel never answered it, and Nadia's refused attempt
  // has not altered that.
  expect((await list("appointments", daniel))[0]?.rsvp_status).toBe("accepted");
  expect(await refuses("PATCH", `/calendar/appointments/${item?.id}`, nadia, at(8, "16:00", "17:00"))).toBe(200);
  const [moved] = await list("appointments", daniel);
  // Moving it clears the acceptance, since that was given for the earlier time. The status is now
  // empty text, not absent as on a fresh invitation.
  expect(moved).toMatchObject({ ...at(8, "16:00", "17:00"), rsvp_status: "" });
  const seat = findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK") ?? { account_id: "" };
  const told = notifications.of(house.house.store, seat).filter(({ title }) => title.includes("has been moved"));
  expect(told).toMatchObject([{ target_panel_id: "zqlistings" }]);
  // Deleted in the calendar, then read from the viewings, to show that the two are kept in step.
  await house.call("DELETE", `/calendar/appointments/${item?.id}`, undefined, daniel);
  const { viewings } = (await house.get("/client/viewings", daniel)).body;
  expect(viewings).toMatchObject([{ status: "cancelled" }]);
});

test("without a day a list begins with what hasn't ended", async () => {
  const titles = (await list("appointments", layla, "days=14")).map(({ title }) => title);
  expect(titles).toContain("Terms of the villa");
  const { start } = at(-3, "10:00", "11:00");
  await house.post("/calendar/personal", { title: "Past", start, end: at(-3, "10:00", "11:00").end }, layla);
  expect((await list("personal", layla, "days=14")).map(({ title }) => title)).not.toContain("Past");
  // Fourteen days from five days ago take in the entry of three days ago, so it was left out above
  // for having ended, not lost.
  expect((await list("personal", layla, `start=${addDays(today, -5)}&days=14`)).map(({ title }) => title)).toContain(
    "Past",
  );
});
