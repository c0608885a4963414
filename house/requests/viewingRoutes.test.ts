/*
 * Plays a member and the Desk against a test house over its routes, and checks statuses, times and
 * notices. Each test opens a house of its own and signs Daniel in, so the helpers below work on
 * whichever house is open at the time. The tests cover the agreeing and moving of a time, repeated
 * requests, and what is refused.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { formatViewingWindow } from "../../src/listings/viewings/viewingTimes";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

/** Four in the afternoon on the House's clock, so many days from now. */
function slot(days: number) {
  // The day is taken in UTC, and 16:00+04:00 is noon there, so slot(-1) is past and slot(3) ahead
  // at whatever hour the tests run. The strings have the very form the House keeps, so they can be
  // compared as they are.
  const day = new Date(Date.now() + days * 24 * 3_600_000).toISOString().slice(0, 10);
  return { start: `${day}T16:00:00+04:00`, end: `${day}T17:00:00+04:00` };
}

/**
 * The key stays "vw-1" unless another is given, so asking twice is the same request repeated.
 */
const ask = ({ start, end } = slot(3), idempotency_key = "vw-1") =>
  house.post(
    "/client/zorv-listings/ZQ-2101/viewings",
    { requested_start_at: start, requested_end_at: end, viewing_format: "in_person", idempotency_key },
    daniel,
  );
const idOf = async (answer: ReturnType<typeof ask>) => asText(asRecord((await answer).body.viewing).id);

/**
 * Acts as Daniel, while atDesk acts for the House; both give only the HTTP status.
 */
const step = async (id: string, name: string, body: object = {}) =>
  (await house.post(`/client/viewings/${id}/${name}`, body, daniel)).status;
const atDesk = async (id: string, move: string, body: object = {}) =>
  (await house.atDesk(`/viewings/${id}/${move}`, body)).status;
const shown = async () => {
  const { body } = await house.get("/client/viewings?ref=ZQ-2101", daniel);
  return Array.isArray(body.viewings) ? body.viewings.at(-1) : undefined;
};

test("the House proposes a time, the member confirms it, and the appointment stays when the viewing is moved", async () => {
  const id = await idOf(ask());
  const [proposed, moved] = [slot(4), slot(6)];
  // Nothing has been proposed yet, and "received" is no status to confirm a slot from.
  expect(await step(id, "confirm-slot")).toBe(409);
  // The Desk's page sends the time as its field gives it.
  expect(await atDesk(id, "propose", { proposed_start_at: proposed.start.slice(0, 16), note: "At four?" })).toBe(200);
  // The Desk sent 16:00 with neither offset nor end; it is kept as 16:00+04:00 to 17:00+04:00.
  expect(await shown()).toMatchObject({
    status: "pending_confirmation",
    proposed_by_role: "house",
    proposed_start_at: proposed.start,
    proposed_end_at: proposed.end,
    house_note: "At four?",
  });
  const { notifications } = (await house.get("/notifications/unified", daniel)).body;
  // The bell offers to confirm it there and then.
  expect(asList(notifications)[0]).toMatchObject({
    body: `${formatViewingWindow(proposed.start, proposed.end)} · At four?`,
  });
  // The House can't confirm the time it proposed itself.
  expect(await atDesk(id, "confirm")).toBe(409);
  expect(await step(id, "confirm-slot")).toBe(200);
  const accepted = await shown();
  expect(accepted).toMatchObject({
    status: "accepted",
    confirmed_start_at: proposed.start,
    location: "Saffron Quay, Dubai Marina",
    appointment_id: expect.stringMatching(/^AP-/),
  });
  const later = { confirmed_start_at: moved.start, confirmed_end_at: moved.end, note: "With my mother." };
  expect(await step(id, "reschedule", later)).toBe(200);
  // Moving the viewing keeps the appointment it got when it was accepted.
  expect(await shown()).toMatchObject({
    status: "rescheduled",
    confirmed_start_at: moved.start,
    moving_note: "With my mother.",
    appointment_id: accepted.appointment_id,
  });
  expect(await atDesk(id, "complete")).toBe(200);
  // A completed viewing is no longer open, so it can't be cancelled.
  expect(await step(id, "cancel")).toBe(409);
});

test("a request that comes twice makes one viewing, until it was cancelled", async () => {
  const id = await idOf(ask());
  expect(await idOf(ask())).toBe(id);
  expect(await step(id, "cancel", { reason: "We travel." })).toBe(200);
  expect(await shown()).toMatchObject({ status: "cancelled", cancel_reason: "We travel." });
  // The same key makes a new viewing, as the cancelled one no longer counts as known.
  expect(await idOf(ask())).not.toBe(id);
});

test("a viewing lies ahead and belongs to its member", async () => {
  expect((await ask(slot(-1))).status).toBe(400);
  const id = await idOf(ask());
  expect(await atDesk(id, "propose", { proposed_start_at: slot(-2).start })).toBe(400);
  // The refused proposal has left the status as it was.
  expect((await shown()).status).toBe("received");
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  // Another member's viewing is answered as if it didn't exist.
  expect((await house.post(`/client/viewings/${id}/cancel`, {}, layla)).status).toBe(404);
});
