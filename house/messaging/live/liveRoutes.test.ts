/*
 * Tests the live socket end to end: who is told of messages, reads, typing and presence, and when
 * that stops. Each test opens its own house with three signed-in accounts, acts through the HTTP
 * routes or merge frames, and checks the frames that arrive. follow collects them in one queue per
 * socket, and next takes them out by listener id, so a test can wait for one listener and later
 * check that nothing else came.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../../testHouse";

let house: TestHouse;
let layla: string;
let daniel: string;
let yusuf: string;
beforeEach(async () => {
  house = await openTestHouse();
  [layla, daniel, yusuf] = [
    await house.signIn("ZQ-LAYLA-FAMILY"),
    await house.signIn("ZQ-DANIEL-CREEK"),
    await house.signIn("ZQ-YUSUF-FAMILY"),
  ];
});
afterEach(() => house.close());

/** A page that follows the database, with its account. */
async function follow(token: string) {
  const frames: ReplyRecord[] = [];
  // The handler is attached in onInit, before the socket is open, so no early frame is missed.
  const socket = await house.app.injectWS(
    "/api/messaging/live",
    {},
    { onInit: (opened) => opened.on("message", (data) => frames.push(asRecord(JSON.parse(String(data))))) },
  );
  // Made at the start, so the close code is caught whenever the socket closes, even before a test
  // waits for it.
  const closed = new Promise<number>((resolve) => socket.on("close", resolve));
  const say = (frame: object) => socket.send(JSON.stringify(frame));
  const { body } = await house.get("/messaging/live-token", token);
  say({ type: "sign-in", token: body.token });
  // Each try takes a frame off the queue, and an empty queue gives undefined and another try. The
  // greeting is gone afterwards, so tests can expect frames to be empty.
  await expect.poll(() => frames.shift()).toEqual({ type: "signed-in", account_id: body.account_id });
  /** What comes next for a listener. */
  const next = async (id: number): Promise<ReplyRecord> => {
    await expect.poll(() => frames.some((frame) => frame.id === id)).toBe(true);
    // Takes out only the first frame with this id; those for other listeners stay in the queue for
    // their own next.
    const [frame] = frames.splice(
      frames.findIndex((each) => each.id === id),
      1,
    );
    return asRecord(frame);
  };
  const listen = (id: number, collection: string) => {
    say({ type: "listen", id, collection });
    // The first frame under the id is the answer to listening: the documents as they stand, or a
    // refusal.
    return next(id);
  };
  return { account: asText(body.account_id), frames, closed, say, next, listen };
}

const bodies = (frame: ReplyRecord) =>
  asList(frame.documents).map((document) => asRecord(asRecord(document).data).body);

/**
 * People are given as session tokens and turned into account ids through their profiles. The group
 * is made with layla's token, so she is its administrator.
 */
async function createGroup(...people: string[]): Promise<string> {
  const members = await Promise.all(people.map(async (token) => (await house.get("/messaging/profile", token)).body));
  const ids = members.map(({ account_id }) => account_id);
  const given = { kind: "group", new_group: true, org_scope: false, title: "Creek flat", members: ids };
  return asText((await house.post("/messaging/conversations", given, layla)).body.id);
}

test("whoever follows a conversation is told what is new in it, until they leave it", async () => {
  const id = await createGroup(daniel);
  const [ours, theirs, strangers] = [await follow(layla), await follow(daniel), await follow(yusuf)];
  const messages = `conversations/${id}/messages`;
  await house.post(`/messaging/conversations/${id}/messages`, { body: "Good morning" }, layla);
  expect(bodies(await theirs.listen(1, messages))).toEqual(["Good morning"]);
  // The positions 0 to 2 serve as listener ids. Each of the three collections has to be refused to
  // somebody outside the conversation.
  for (const [at, part] of ["messages", "reads", "typing"].entries()) {
    expect(await strangers.listen(at, `conversations/${id}/${part}`)).toEqual({ type: "refused", id: at });
  }
  // A listen without a collection is refused under its own id, and listener 1 goes on regardless,
  // as the next message shows.
  theirs.say({ type: "listen", id: 0 });
  expect(await theirs.next(0)).toEqual({ type: "refused", id: 0 });

  await house.post(`/messaging/conversations/${id}/messages`, { body: "Shall we see it?" }, layla);
  // A later frame carries only what changed: whole is false and "Good morning" isn't sent again.
  const told = await theirs.next(1);
  expect([told.whole, bodies(told)]).toEqual([false, ["Shall we see it?"]]);

  expect((await ours.listen(2, `conversations/${id}/typing`)).documents).toEqual([]);
  // The first two writes must leave no mark, since mergeDocument wants a member who writes under
  // their own id: one sender is no member, the other names somebody else. Only the third
  // qualifies, so a single document is expected.
  strangers.say({ type: "merge", path: `conversations/${id}/typing/${strangers.account}`, members: {} });
  theirs.say({ type: "merge", path: `conversations/${id}/typing/${ours.account}`, members: {} });
  theirs.say({ type: "merge", path: `conversations/${id}/typing/${theirs.account}`, members: {} });
  expect(await ours.next(2)).toMatchObject({
    documents: [{ id: theirs.account, data: { at: expect.stringMatching(/^20/) } }],
  });

  // The path names daniel's own account, so this is leaving the group and needs no administrator's
  // role.
  await house.call("DELETE", `/messaging/conversations/${id}/members/${theirs.account}`, undefined, daniel);
  await house.post(`/messaging/conversations/${id}/messages`, { body: "He has gone" }, layla);
  expect(await theirs.next(1)).toEqual({ type: "refused", id: 1 });
  // A round trip on the same socket: once listener 4 has its answer, anything sent earlier has
  // arrived too, so the check below doesn't run too soon.
  await theirs.listen(4, messages);
  expect(JSON.stringify(theirs.frames)).not.toContain("He has gone");
});

test("only people who share a conversation see each other come online", async () => {
  await createGroup(daniel);
  const [ours, theirs, strangers] = [await follow(layla), await follow(daniel), await follow(yusuf)];
  await ours.listen(3, "presence");
  await strangers.listen(3, "presence");
  // This path isn't the sender's own, so it is passed over, and only the second write reaches a
  // listener.
  theirs.say({ type: "merge", path: "presence/somebody", members: { online: true } });
  theirs.say({ type: "merge", path: `presence/${theirs.account}`, members: { online: true } });
  expect(await ours.next(3)).toMatchObject({ documents: [{ id: theirs.account, data: { online: true } }] });
  // yusuf shares no conversation with daniel yet, so his listener has heard nothing since its
  // first answer.
  expect(strangers.frames).toEqual([]);

  // A new conversation brings those who are here already.
  const given = { kind: "group", title: "Three", members: [theirs.account, strangers.account] };
  await house.post("/messaging/conversations", given, layla);
  expect(await strangers.next(3)).toMatchObject({ documents: [{ id: theirs.account }] });
});

test("a session that has ended is told nothing more", async () => {
  const id = await createGroup(daniel);
  const theirs = await follow(daniel);
  await theirs.listen(1, `conversations/${id}/messages`);
  await house.post("/auth/logout", {}, daniel);
  await house.post(`/messaging/conversations/${id}/messages`, { body: "Secret" }, layla);
  // Waiting for the close makes the last check final, as no frame can follow it. The code lies in
  // the range that WebSocket leaves to applications.
  expect(await theirs.closed).toBe(4401);
  expect(theirs.frames).toEqual([]);
});
