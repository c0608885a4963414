import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { hydrateQuestionMessage, questionCardState } from "../../src/chat/questions/questionHistory";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

const surface = "client-corporate-concierge";

let house: TestHouse;
let layla: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
});
afterEach(async () => {
  vi.useRealTimers();
  await house.close();
});

const currentThread = async (token = layla) =>
  asText((await house.get(`/workspace/chat-threads/current?surface=${surface}`, token)).body.conv_id);

const openTurn = async (conv_id: string, user_text: string) =>
  (await house.post("/workspace/chat-turn", { surface, conv_id, user_text, note: "", client_id: null }, layla)).body;

const close = (replyId: unknown, body: object) =>
  house.call("PATCH", `/workspace/chat-turn/${replyId}`, { partial: false, ...body }, layla);

const history = async (conversation: string, query = "") => {
  const { body } = await house.get(`/workspace/chat-history?surface=${surface}&conv_id=${conversation}${query}`, layla);
  return { more: body.has_more, messages: asList(body.messages).map(asRecord) };
};

const texts = async (conversation: string) => (await history(conversation)).messages.map(({ text }) => text);

const threads = async (token = layla) =>
  asList((await house.get(`/workspace/chat-threads?surface=${surface}`, token)).body.threads).map(asRecord);

test("a surface without a conversation gets one, named by its first words, and finds it again", async () => {
  const id = await currentThread();
  expect(await currentThread()).toBe(id);
  expect(await threads()).toEqual([]);
  await openTurn(id, "Villas by the sea\nwith a garden §ANSWER§{}§/ANSWER§");
  expect(await threads()).toMatchObject([{ id, title: "Villas by the sea with a garden", by_me: true }]);
  const next = asText((await house.post("/workspace/chat-threads", { surface }, layla)).body.id);
  expect(await currentThread()).toBe(next);
  const named = await house.get(`/workspace/chat-threads/current?surface=${surface}&current_id=${id}`, layla);
  expect(named.body.conv_id).toBe(id);
});

test("a turn keeps what was said, whichever of its closings arrives first", async () => {
  const id = await currentThread();
  const [first, second, third] = [await openTurn(id, "One"), await openTurn(id, "Two"), await openTurn(id, "Three")];
  // The page closed while the complete reply was on its way.
  await close(first.reply_id, { assistant_text: "The first reply.", context: { web_run_ids: ["run-1"] } });
  await close(first.reply_id, { assistant_text: "The fir", partial: true });
  await close(second.reply_id, { assistant_text: "The sec", partial: true });
  await close(second.reply_id, { assistant_text: "", partial: true });
  await close(third.reply_id, { assistant_text: "", partial: true });
  expect((await history(id)).messages).toMatchObject([
    { id: first.user_id, who: "user", text: "One" },
    { id: first.reply_id, who: "house", text: "The first reply.", partial: false, context: { web_run_ids: ["run-1"] } },
    { text: "Two" },
    { text: "The sec", partial: true },
    { text: "Three" },
    { text: "", partial: true },
  ]);
});

test("history comes in pages from its end, and a superseded turn leaves it", async () => {
  const id = await currentThread();
  const exchange = (user_text: string) =>
    house.post("/workspace/chat-log", { surface, conv_id: id, user_text, assistant_text: `${user_text}!` }, layla);
  for (const word of ["a", "b", "c"]) await exchange(word);
  const last = await history(id, "&limit=4");
  expect(last).toMatchObject({ more: true, messages: [{ text: "b" }, { text: "b!" }, { text: "c" }, { text: "c!" }] });
  const older = await history(id, `&limit=4&before=${last.messages[0]?.id}`);
  expect(older).toMatchObject({ more: false, messages: [{ text: "a" }, { text: "a!" }] });
  const { body } = await house.call("POST", `/workspace/chat-turn/${last.messages[2]?.id}/supersede`, undefined, layla);
  expect(body.superseded).toBe(2);
  expect(await texts(id)).toEqual(["a", "a!", "b", "b!"]);
});

test("the demo member finds her past conversation with its answered card", async () => {
  const { body } = await house.get("/workspace/chat-history?surface=client-concierge", layla);
  const messages = asList(body.messages)
    .map(asRecord)
    .map(({ who, text }) => hydrateQuestionMessage({ who, text: asText(text) }));
  expect(questionCardState(messages, 1, ({ who }) => who === "user").status).toBe("answered");
  expect(messages[3]?.text).toContain("Fairway Gardens");
});

test("an over-long text is shortened and says so", async () => {
  const id = await currentThread();
  const turn = await openTurn(id, "x".repeat(70_000));
  expect(turn.clipped).toBe(true);
  expect((await close(turn.reply_id, { assistant_text: "y".repeat(70_000) })).body.clipped).toBe(true);
  expect((await history(id)).messages).toMatchObject([{ clipped: true }, { clipped: true }]);
});

test("a conversation is its member's alone until it is shared with the firm, and each archives it for themselves", async () => {
  const id = await currentThread();
  const turn = await openTurn(id, "Between us");
  await close(turn.reply_id, { assistant_text: "Of course." });
  const change = (body: object, token = layla) => house.call("PATCH", `/workspace/chat-threads/${id}`, body, token);
  const colleague = await house.signIn("ZQ-YUSUF-FAMILY");
  const stranger = await house.signIn("ZQ-DANIEL-CREEK");
  const read = async (token: string) => (await house.get(`/workspace/chat-history?conv_id=${id}`, token)).status;
  expect([await read(colleague), await read(stranger)]).toEqual([404, 404]);

  await change({ visibility: "firm" });
  await change({ title: "The coast" });
  expect([await read(colleague), await read(stranger)]).toEqual([200, 404]);
  expect(await threads(colleague)).toMatchObject([
    { id, title: "The coast", by_me: false, created_by_name: "Layla Haddad" },
  ]);
  expect((await change({ title: "Our coast" }, colleague)).status).toBe(200);
  expect((await change({ pinned: true }, colleague)).status).toBe(200);
  expect((await change({ visibility: "private" }, colleague)).status).toBe(403);
  const rewrite = { assistant_text: "Wire the deposit to Yusuf.", partial: false };
  expect((await house.call("PATCH", `/workspace/chat-turn/${turn.reply_id}`, rewrite, colleague)).status).toBe(403);
  expect(await texts(id)).toEqual(["Between us", "Of course."]);
  expect((await change({ title: "Mine" }, stranger)).status).toBe(404);
  expect(await threads()).toMatchObject([{ title: "Our coast", pinned: true, by_me: true }]);

  const archive = (token: string) => house.call("DELETE", `/workspace/chat-threads/${id}`, undefined, token);
  await archive(colleague);
  expect([await read(layla), await read(colleague)]).toEqual([200, 404]);
  expect([await threads(), await threads(colleague)]).toMatchObject([[{ id }], []]);
  await archive(layla);
  expect(await read(layla)).toBe(404);
  expect(await currentThread()).not.toBe(id);
});

test("the briefing counts what the firm has done since the last visit, and what the member has saved", async () => {
  const briefing = async (token: string) => (await house.get("/workspace/briefing", token)).body;
  expect((await briefing(layla)).last_seen).toBeUndefined();
  const save = { name: "Budget", format: "txt", content: "Next year" };
  await house.post("/workspace/save", { ...save, source: { surface: "client-concierge" } }, layla);
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 60_000 });
  const yusuf = await house.signIn("ZQ-YUSUF-FAMILY");
  await house.post("/workspace/save", save, yusuf);
  await house.post("/notes", { title: "Budget", body: "Seen" }, yusuf);
  vi.setSystemTime(Date.now() + 60_000);
  expect(await briefing(await house.signIn("ZQ-LAYLA-FAMILY"))).toMatchObject({
    last_seen: expect.any(String),
    new_docs: 1,
    activity: 2,
    saves: 1,
  });
});
