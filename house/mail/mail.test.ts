import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord } from "../../src/session/replyFields";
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
const bodies = async () =>
  asList((await house.get(`${KEYS}/messages`, layla)).body.messages).map((each) => asRecord(each).body);

test("an answer goes out once for its key, and the Desk's own answer comes back with a ring", async () => {
  const before = (await bodies()).length;
  const reply = { body: "I'll be there.", requestKey: "k-1" };
  for (const _time of [1, 2]) {
    expect((await house.post(`${KEYS}/reply`, reply, layla)).body).toMatchObject({ sent: true });
  }
  expect(await bodies()).toHaveLength(before + 1);

  const [mail] = asList((await house.atDesk("/mail")).body.mail).map(asRecord);
  expect(mail).toMatchObject({ body: "I'll be there." });
  await house.atDesk(`/mail/${mail?.id}/answer`, { reply: "Until then." });
  expect((await bodies()).at(-1)).toBe("Until then.");
  const { notifications } = (await house.get("/notifications/unified?limit=5", layla)).body;
  expect(asList(notifications)[0]).toMatchObject({ target_panel_id: "email", entity_id: "thread_keys" });
});

test("nobody reads another member's mail, nor mail before their address is confirmed", async () => {
  const daniel = await house.signIn("ZQ-DANIEL-CREEK");
  expect((await house.get("/member-mail/house/threads", daniel)).body.threads).toEqual([]);
  expect((await house.get(`${KEYS}/messages`, daniel)).status).toBe(403);
  const { ref } = findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK") ?? {};
  await house.atDesk("/mail-addresses", { client: ref });
  expect((await house.get(`${KEYS}/messages`, daniel)).status).toBe(404);
});
