/*
 * Runs the mail routes from end to end against a test house, as members and as the Desk. Before
 * each test a new house is opened and Layla signed in, and afterwards that house is closed. The
 * tests follow a terminal answer and its reply, who may read a correspondence, and how a mailbox
 * is linked by consent or by password.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord } from "../../src/session/requests/replyFields";
import { findSeatByCode } from "../accounts";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let layla: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(() => house.close());

const KEYS = "/member-mail/house/threads/thread_keys";
/**
 * Reads the page without `before`, which holds the latest letters, the oldest of them first.
 */
const bodies = async () =>
  asList((await house.get(`${KEYS}/messages`, layla)).body.messages).map((each) => asRecord(each).body);

test("an answer goes out once for its key, and the Desk's own answer comes back with a ring", async () => {
  const before = (await bodies()).length;
  const reply = { body: "I'll be there.", requestKey: "k-1" };
  // The same request twice: both replies say that it was sent, yet the count below grows by one.
  for (const _time of [1, 2]) {
    expect((await house.post(`${KEYS}/reply`, reply, layla)).body).toMatchObject({ sent: true });
  }
  expect(await bodies()).toHaveLength(before + 1);

  const [mail] = asList((await house.atDesk("/mail")).body.mail).map(asRecord);
  expect(mail).toMatchObject({ body: "I'll be there." });
  await house.atDesk(`/mail/${mail?.id}/answer`, { reply: "Until then." });
  // The Desk's answer joins the same thread, so it is now the last letter.
  expect((await bodies()).at(-1)).toBe("Until then.");
  const { notifications } = (await house.get("/notifications/unified?limit=5", layla)).body;
  expect(asList(notifications)[0]).toMatchObject({ target_panel_id: "email", entity_id: "thread_keys" });
});

test("nobody reads another member's mail, nor mail before their address is confirmed", async () => {
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  expect((await house.get("/member-mail/house/threads", daniel)).body.threads).toEqual([]);
  // Before confirmation the list is merely empty, while a thread asked for by its id is refused
  // with 403. Once the address is confirmed the same request gives 404, since the thread isn't
  // among Daniel's own.
  expect((await house.get(`${KEYS}/messages`, daniel)).status).toBe(403);
  const { ref } = findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK") ?? {};
  await house.atDesk("/mail-addresses", { client: ref });
  expect((await house.get(`${KEYS}/messages`, daniel)).status).toBe(404);
});

test("a mailbox is linked by consent, which counts once, or by password, which is kept nowhere", async () => {
  const connect = async () =>
    new URL(String((await house.post("/member-mail/connect/google", {}, layla)).body.url)).pathname;
  const mailbox = async () => (await house.get("/member-mail/status", layla)).body.mailbox;
  const follow = async (url: string) => (await house.app.inject({ url })).headers.location;
  // Refusing spends a token too, so the next step calls connect() again for a new one.
  expect(await follow(`${await connect()}/refuse`)).toMatch(/mailbox=refused/);
  expect(await mailbox()).toBeNull();
  const consent = await connect();
  expect(await follow(`${consent}/agree`)).toBe("/?mailbox=connected");
  expect(await mailbox()).toMatchObject({ provider: "google", status: "connected" });
  await house.post("/member-mail/disconnect", {}, layla);
  // The token was spent by the first agreement, so following the link again can't link the mailbox
  // anew after it was disconnected.
  expect(await follow(`${consent}/agree`)).toMatch(/mailbox=refused/);

  const server = { host: "mail.family.example", port: 993 };
  const settings = { address: "layla@family.example", username: "layla", imap: server, smtp: { ...server, port: 465 } };
  const signIn = (password: string) => house.post("/member-mail/imap/connect", { ...settings, password }, layla);
  // Five characters are below the least length of eight.
  expect((await signIn("short")).status).toBe(400);
  expect((await signIn("a long secret")).status).toBe(200);
  // Searches every stored record, not just the mailbox, for the password.
  expect(JSON.stringify(house.house.store.all("select * from records"))).not.toContain("a long secret");

  const letter = { ref: "room_1", body: "When do we sign?" };
  expect((await house.post("/member-mail/send", letter, layla)).status).toBe(200);
  expect((await house.call("GET", "/member-mail/threads?refs=room_1,room_2", undefined, layla)).status).toBe(200);
});
