/*
 * Tries the bell from outside, through requests of members and of the Desk against a seeded House,
 * and follows the live stream alongside. One test goes past the requests and tries the domains'
 * moves directly on the store. The viewing VW-1001 and its seeded proposal serve most of the tests
 * on answers, so they rely on a House opened anew for each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { asList, asRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";
import { notifications } from "./notifications";

let house: TestHouse;
let layla: string;

// The tests confirm, cancel and move the same viewing, so none may inherit what another has left.
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(() => house.close());

/**
 * The default is read at each call, after beforeEach has signed Layla in.
 */
const bell = async (token = layla) => {
  const { notifications, unread_count } = (await house.get("/notifications/unified?limit=50", token)).body;
  return { items: asList(notifications).map(asRecord), unread: unread_count };
};

/** Reads a member's stream until `enough`; answers each event's name with its record. */
async function listen(token: string) {
  // As a stream, the reply is there as soon as it begins; otherwise inject would wait for an end
  // that an open bell doesn't reach.
  const reply = await house.app.inject({
    url: "/api/notifications/stream",
    headers: { authorization: `Bearer ${token}` },
    payloadAsStream: true,
  });
  const heard: [string, ReplyRecord][] = [];
  const stream = reply.stream().setEncoding("utf8");
  stream.on("data", (chunk: string) => {
    // JSON escapes line breaks, so a record takes a single data line and the pattern can stop at
    // the blank line after it.
    for (const [, name = "", data = ""] of chunk.matchAll(/event: (\w+)\ndata: (.*)\n\n/g)) {
      heard.push([name, JSON.parse(data)]);
    }
  });
  const over = new Promise((resolve) => stream.once("end", resolve));
  return { heard, over };
}

test("what the Desk decides comes on its member's stream alone, and is read there, too", async () => {
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  // Both streams must be open before the Desk acts, as earlier news isn't sent again.
  const [hers, his] = [await listen(layla), await listen(daniel)];
  const { unread } = await bell();
  // This decision must show on neither stream: hers may hold just the one entry below, and his
  // stays empty to the end.
  await house.atDesk("/signatures/ES-1001/void");
  await house.atDesk("/notifications", {
    client: "CL-1001",
    title: "Come by",
    target_panel_id: "deals",
    entity_id: "7",
  });
  const told = { title: "Come by", target_panel_id: "deals", entity_id: "7" };
  // News leaves a moment after the record is written, so the test has to wait for it.
  await vi.waitFor(() => expect(hers.heard).toMatchObject([["notification", told]]));
  expect((await bell()).unread).toBe(Number(unread) + 1);

  const [, news = {}] = hers.heard[0] ?? [];
  // To another member the notification doesn't exist, and the try must not mark it as read.
  expect((await house.post(`/notifications/${news.id}/read`, undefined, daniel)).status).toBe(404);
  await house.post(`/notifications/${news.id}/read`, undefined, layla);
  const read = ["notification_updated", { id: news.id, unread: false }];
  await vi.waitFor(() => expect(hers.heard[1]).toMatchObject(read));
  await house.post("/notifications/mark-all-read", undefined, layla);
  expect((await bell()).unread).toBe(0);
  // Checked last, when her news has long arrived and his would have, too.
  expect(his.heard).toEqual([]);
});

test("whatever the Desk decides about something of a member's rings their bell", async () => {
  const { store, domains } = house.house;
  const silent = new Set<string>();
  // Thrown at the end of each attempt to roll the transaction back, so that every move starts from
  // the seeded state.
  const undo = new Error("Only tried.");
  for (const moves of domains.flatMap(({ moves = [] }) => moves)) {
    for (const { record, open } of moves.list(store)) {
      for (const { name, asks = {} } of open) {
        // Every text that a move asks for gets the same filler; the times are laid over it, since
        // a filler is no date.
        const words = Object.fromEntries(Object.keys(asks).map((member) => [member, "II"]));
        const given = { ...words, proposed_start_at: "2030-03-01T10:00", confirmed_start_at: "2030-03-01T10:00" };
        const before = notifications.all(store).length;
        const attempt = () =>
          store.inTransaction(() => {
            moves.make(house.house, record.id, name, given);
            // Counted inside the transaction, before the new notification is undone. Records
            // without an account have no bell to ring.
            if (record.account_id && notifications.all(store).length === before) silent.add(`${moves.path} ${name}`);
            throw undo;
          });
        expect(attempt).toThrow();
      }
    }
  }
  // There the Desk's page plays the member.
  expect([...silent]).toEqual(["signatures sign_for_client"]);
});

test("a stream ends with its session", async () => {
  const { heard, over } = await listen(layla);
  await house.post("/auth/logout", undefined, layla);
  // The stream looks at the session only when news comes, so it takes this notification to end it.
  await house.atDesk("/notifications", { client: "CL-1001", title: "Too late" });
  await over;
  // It ends in place of the write, so not even the last news gets through.
  expect(heard).toEqual([]);
});

test("the bell's answer is carried out, once", async () => {
  const proposal = (await bell()).items.find(({ event_type }) => event_type === "viewing.proposed");
  const answer = (action: string) =>
    house.post(`/notifications/${proposal?.id}/action`, { action, payload: {} }, layla);
  // The refusal must leave the proposal open, or the confirmation after it would fail.
  expect((await answer("sell_everything")).status).toBe(400);
  expect((await answer("confirm")).body).toMatchObject({ notification: { action_taken: "confirm", unread: false } });
  // Shows that the answer has moved the viewing itself, not just the notification.
  const { viewings } = (await house.get("/client/viewings", layla)).body;
  expect(asList(viewings)).toContainEqual(expect.objectContaining({ id: "VW-1001", status: "accepted" }));
  expect((await answer("confirm")).body.detail).toBe("You have answered this already.");
});

const proposeOwnTime = () =>
  house.post(
    "/client/viewings/VW-1001/propose-slot",
    { proposed_start_at: "2030-03-01T10:00:00+04:00", proposed_end_at: "2030-03-01T11:00:00+04:00" },
    layla,
  );

test.each([
  ["by its member, on the home's page", async () => house.post("/client/viewings/VW-1001/confirm-slot", {}, layla)],
  [
    "by the Desk, at the member's own time",
    async () => {
      // The member's own time must stand before the Desk has one to confirm.
      await proposeOwnTime();
      return house.atDesk("/viewings/VW-1001/confirm", {});
    },
  ],
])("a viewing that is confirmed %s no longer waits in the bell", async (_how, confirm) => {
  const proposal = async () => (await bell()).items.find(({ event_type }) => event_type === "viewing.proposed");
  // Makes sure that the proposal waits beforehand, so that the change below comes from the
  // confirmation.
  expect(await proposal()).toMatchObject({ unread: true });
  expect((await confirm()).status).toBe(200);
  expect(await proposal()).toMatchObject({ unread: false, action_taken: "confirm" });
});

test("of two times that the House has proposed only the later one can be confirmed in the bell", async () => {
  const proposals = async () => (await bell()).items.filter(({ event_type }) => event_type === "viewing.proposed");
  const [earlier] = await proposals();
  await house.atDesk("/viewings/VW-1001/propose", { proposed_start_at: "2030-01-05T20:00" });
  // The newest stands first: the new proposal asks for an answer, the earlier one no longer does.
  expect((await proposals()).map(({ action_required }) => action_required)).toEqual([true, false]);
  const answer = await house.post(`/notifications/${earlier?.id}/action`, { action: "confirm" }, layla);
  expect(answer.status).toBe(400);
});

test.each([
  ["the Desk", () => house.atDesk("/viewings/VW-1001/cancel", { note: "The owner travels." })],
  ["its member", () => house.post("/client/viewings/VW-1001/cancel", {}, layla)],
])("a viewing that %s has cancelled leaves nothing to confirm in the bell", async (_who, cancel) => {
  expect((await cancel()).status).toBe(200);
  const proposal = (await bell()).items.find(({ event_type }) => event_type === "viewing.proposed");
  expect(proposal).toMatchObject({ unread: false, action_required: false });
  // The card has to go as well: while it is there its actions are offered, whatever
  // action_required says.
  expect(proposal).not.toHaveProperty("action_card");
});

test("an answer that can't be carried out isn't taken", async () => {
  const proposal = (await bell()).items.find(({ event_type }) => event_type === "viewing.proposed");
  // Her own time takes the place of the House's, so the old proposal's "confirm" has nothing left
  // to accept.
  await proposeOwnTime();
  const refused = await house.post(`/notifications/${proposal?.id}/action`, { action: "confirm" }, layla);
  expect(refused).toMatchObject({ status: 409, body: { detail: "The House has yet to confirm that time." } });
  // The refusal came from the viewing's domain, and the rollback has kept the notification unread.
  expect((await bell()).items.find(({ id }) => id === proposal?.id)).toMatchObject({ unread: true });
});

test("channels are kept for each seat", async () => {
  const channels = { in_app: true, chat: true, push: false, email: false };
  await house.call("PATCH", "/notifications/preferences", { channels }, layla);
  expect((await house.get("/notifications/preferences", layla)).body).toMatchObject({ channels });
  // The same member in another seat, which hasn't chosen and so still has push switched on.
  const coast = await house.signIn("ZQ-LAYLA-COAST");
  expect((await house.get("/notifications/preferences", coast)).body).toMatchObject({ channels: { push: true } });
});
