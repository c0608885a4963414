/*
 * Tests messaging through the requests of a running test House: who may reach a conversation, what
 * counts as unread, when the assistant or people answer, how groups, brokers and files behave, and
 * what the Desk can do. Each test starts from a newly opened House with four people signed in, and
 * tells them apart by their tokens. The helpers read replies through the same record readers that
 * the client's code under src uses, so the tests also cover the shape of what is sent. Most steps
 * build on those before them in their test, and their order matters.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { conversationTitle } from "../../src/messaging/conversations/conversationLabels";
import { readConversation, readMessage } from "../../src/messaging/conversations/conversationRecords";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { notifications } from "../notifications/notifications";
import { enquiries } from "../requests/enquiries";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let layla: string;
let daniel: string;
let yusuf: string;
let nadia: string;
// Tests write freely and count what they find, so each gets a House of its own, closed again
// afterwards.
beforeEach(async () => {
  house = await openTestHouse();
  [layla, daniel, yusuf, nadia] = [
    await house.signIn("ZQ-LAYLA-FAMILY"),
    await house.signIn("ZQ-DANIEL-CREEK"),
    await house.signIn("ZQ-YUSUF-FAMILY"),
    await house.signIn("ZQ-NADIA-DESK"),
  ];
});
afterEach(() => house.close());

/**
 * For replies that are a list at the top, where house.get is used for those read by field. The
 * status isn't looked at here; tests of a refusal use house.get, house.post or house.call.
 */
async function readList(path: string, token: string): Promise<unknown[]> {
  const reply = await house.app.inject({ url: `/api${path}`, headers: { authorization: `Bearer ${token}` } });
  return asList(reply.json());
}
const conversations = async (token: string) =>
  (await readList("/messaging/conversations", token)).map(readConversation);
/**
 * Titles depend on who looks: the room that Daniel sees as "ZORV QENT" is "Daniel Okafor" to
 * Nadia. A missing title throws, so that a test stops there and not later at an undefined id.
 */
const titled = async (title: string, token: string) => {
  const found = (await conversations(token)).find((each) => conversationTitle(each) === title);
  if (!found) throw new Error(`There is no conversation ${title}`);
  return found;
};
const messages = async (id: string, token: string, query = "") =>
  (await readList(`/messaging/conversations/${id}/messages${query}`, token)).map(readMessage);
/**
 * Returns the reply without checking it, so a test that relies on the message should look at the
 * status or read the messages.
 */
const write = (id: string, body: string, token: string) =>
  house.post(`/messaging/conversations/${id}/messages`, { body }, token);
const accountOf = async (token: string) => asText((await house.get("/messaging/profile", token)).body.account_id);

test("nobody reaches a conversation that isn't theirs, by any request", async () => {
  const { id } = await titled("Haddad Family Office", layla);
  const [file] = (await messages(id, layla)).filter(({ kind }) => kind === "image");
  const own = `/messaging/conversations/${id}`;
  const attached = `${own}/attachments/${file?.id}`;
  const strangers = await accountOf(daniel);
  // Shows first that the attachment is there for a member. Without this, a wrong path would also
  // give the 404 expected below.
  expect((await house.get(attached, layla)).status).toBe(200);
  // The bodies are filled in so that the refusal comes from who asks and not from what is missing.
  // The member requests name Daniel's own account: he tries to let himself in, to raise himself
  // and to remove himself.
  const requests = [
    ["GET", own],
    ["PATCH", own, { title: "Ours" }],
    ["GET", `${own}/messages`],
    ["POST", `${own}/messages`, { body: "Hello" }],
    ["POST", `${own}/read`],
    ["POST", `${own}/attach`, { name: "a.txt", mime: "text/plain", data: "data:text/plain;base64,QQ==" }],
    ["POST", `${own}/share-card`, { ctype: "property", ref_id: "ZQ-2101" }],
    ["POST", "/messaging/share-chat", { item_kind: "property", item_id: "ZQ-2101", conversation_ids: [id] }],
    ["GET", attached],
    ["POST", `${attached}/save-to-vault`],
    ["GET", `${own}/deal`],
    ["GET", `${own}/context`],
    ["POST", `${own}/ai`, { mode: "summary" }],
    ["POST", `${own}/intel`],
    ["GET", `${own}/handoff`],
    ["POST", `${own}/handoff`],
    ["POST", `${own}/with-house`],
    ["POST", `${own}/members`, { members: [strangers] }],
    ["PATCH", `${own}/members/${strangers}`, { role: "admin" }],
    ["DELETE", `${own}/members/${strangers}`],
  ] as const;
  for (const [method, path, body] of requests) {
    // Method and path stand on both sides so that a failure names its request. The status is 404
    // and not 403, which would tell an outsider that the conversation exists.
    expect([method, path, (await house.call(method, path, body, daniel)).status]).toEqual([method, path, 404]);
  }
  expect(await readList("/messaging/search?q=gardener", daniel)).toEqual([]);
  // Yusuf's search finds something, so Daniel's empty result is due to who he is and not to the
  // word.
  expect((await readList("/messaging/search?q=gardener", yusuf)).length).toBeGreaterThan(0);
});

test("the newest 200 messages come first to last, and what others wrote is unread until it is read", async () => {
  const { id } = await titled("Haddad Family Office", layla);
  await write(id, "One", yusuf);
  await write(id, "Two", yusuf);
  const newest = await messages(id, layla, "?limit=200");
  // The limit counts from the newest end, while the reply runs oldest first: the two new messages
  // stand last of 200.
  expect([newest.length, ...newest.slice(-2).map(({ body }) => body)]).toEqual([200, "One", "Two"]);
  const times = newest.map(({ created }) => created);
  // The set drops equal times and the sort puts them in order, so equality holds only if each time
  // is later than the one before. Two messages written in the same millisecond pass because
  // nextTime adds one to the last time.
  expect(times).toEqual([...new Set(times)].sort((one, other) => one - other));

  expect((await conversations(layla))[0]).toMatchObject({ id, unread: 2, preview: "Two" });
  // One's own messages are never unread, so the writer stays at 0 while Layla has 2.
  expect((await titled("Haddad Family Office", yusuf)).unread).toBe(0);
  // Two messages make one notice: it carries the newest body and counts both.
  const notice = { entity_id: id, title: "Yusuf Haddad · Haddad Family Office", body: "Two", group_count: 2 };
  const account_id = await accountOf(layla);
  const told = () => notifications.of(house.house.store, { account_id }).filter(({ entity_id }) => entity_id === id);
  expect(told()).toMatchObject([{ ...notice, unread: true }]);

  // Reading clears the count and marks the notice as read, but the notice stays, with its count of
  // 2.
  await house.post(`/messaging/conversations/${id}/read`, undefined, layla);
  expect((await titled("Haddad Family Office", layla)).unread).toBe(0);
  expect(told()).toMatchObject([{ ...notice, unread: false }]);
});

test("the assistant answers for the House until one of its people writes", async () => {
  const { body } = await house.post("/messaging/house", undefined, daniel);
  const id = asText(body.id);
  // Asking again gives the same room and says that it was there already.
  expect((await house.post("/messaging/house", undefined, daniel)).body).toEqual({ id, existing: true });
  await write(id, "What do two-bedroom homes in Dubai Marina cost?", daniel);
  // The question is the first message and the answer the second, so the room began empty. The
  // answer is stored by the time the write has been replied to.
  const [, answer] = await messages(id, daniel);
  expect(answer).toMatchObject({ sender_id: "AC-QENT", body: expect.stringContaining("AED") });
  // The assistant's answer doesn't count as unread, since isUnread leaves its sender out.
  expect(await titled("ZORV QENT", daniel)).toMatchObject({ unread: 0 });

  await house.post(`/messaging/conversations/${id}/handoff`, undefined, daniel);
  const handoff = async () => (await house.get(`/messaging/conversations/${id}/handoff`, daniel)).body;
  expect(await handoff()).toMatchObject({ house_room: true, state: "requested", handoff_available: false });
  // Nadia claims the room simply by writing in it; no separate request is needed.
  await write((await titled("Daniel Okafor", nadia)).id, "Good morning, Daniel.", nadia);
  expect(await handoff()).toMatchObject({ state: "human", claimed_by_name: "Nadia Farouk", assistant_active: false });
  await write(id, "Good morning!", daniel);
  // Daniel's greeting stays the last message, which shows that the assistant kept silent.
  expect((await messages(id, daniel)).at(-1)?.body).toBe("Good morning!");
});

test("in messages the House speaks of no card, and what isn't asked of its records is heard by people as it was written", async () => {
  const id = asText((await house.post("/messaging/house", undefined, daniel)).body.id);
  // Anchored at both ends, so that the answer may hold nothing besides this sentence.
  const toPeople = /^The Desk reads what you write here, and answers you here\.$/;
  // The rows are one running conversation and must keep their order: "2 million" follows the wish
  // to sell, and "what else is there?" is answered with the JLT of the row before. Rows without a
  // state expect "assistant"; from the opening hours on, people have been asked for and the state
  // stays "requested".
  for (const [said, answer, state = "assistant"] of [
    ["I want to sell my flat", /^The concierge drafts the mandate for it: write the same there\.$/],
    ["2 million", /^The concierge drafts the mandate for it/],
    ["Open a purchase mandate", /^Gladly\. The concierge drafts/],
    ["Show me apartments in JLT", /^The House has no homes in JLT\. The concierge drafts/],
    ["what else is there?", /^The House has no homes in JLT\. The concierge drafts/],
    ["Show Downtown Dubai on the map", /^“Map” below the concierge’s field opens it\./],
    ["What's on today?", /“Show my calendar” in the concierge opens it\.$/],
    ["What are your opening hours?", toPeople, "requested"],
    ["Good morning", /^Good to hear from you/, "requested"],
    ["find me a tenant", toPeople, "requested"],
  ] as const) {
    await write(id, said, daniel);
    expect((await messages(id, daniel)).at(-1)?.body).toMatch(answer);
    expect((await house.get(`/messaging/conversations/${id}/handoff`, daniel)).body.state).toBe(state);
  }
  // Each pair puts a question or a thank-you before the news, so that the news is tried in the
  // middle of a talk. The last one reads like an order to the House, yet it too must go to people.
  for (const [asked, news] of [
    ["Which papers do you need?", "I cannot make it to the notary on Thursday, can we have another day please?"],
    ["What's on today?", "Hi, I am away next week, back on the 11th."],
    ["thanks", "can we move the notary to friday"],
    ["thanks", "I have paid the deposit, did you get it?"],
    ["thanks", "The water in Heron Tower is off again"],
    ["thanks", "Hello Nadia, did my passport arrive?"],
    ["thanks", "Lower the asking price of Heron Tower to 2 million"],
  ] as const) {
    await write(id, asked, daniel);
    await write(id, news, daniel);
    expect([news, (await messages(id, daniel)).at(-1)?.body]).toEqual([news, expect.stringMatching(toPeople)]);
    // What is added or called off goes the same way, without another word.
    await write(id, "no wait, don't", daniel);
    // The last message is still Daniel's own, so no second notice followed it; reading as Nadia
    // shows that it reached the Desk.
    expect((await messages(id, nadia)).at(-1)?.body).toBe("no wait, don't");
  }
  expect((await titled("Daniel Okafor", nadia)).unread).toBeGreaterThan(0);
  // None of this talk, not even the sale or the search for a tenant, has left an enquiry in his
  // name.
  expect(enquiries.of(house.house.store, { account_id: await accountOf(daniel) })).toEqual([]);
});

test("a group belongs to those whom its administrators choose, and whoever leaves it reads no more", async () => {
  const [own, other, firm] = [await accountOf(layla), await accountOf(daniel), await accountOf(yusuf)];
  const given = { kind: "group", new_group: true, org_scope: false, title: "Creek flat", members: [other] };
  const id = asText((await house.post("/messaging/conversations", given, layla)).body.id);
  const path = `/messaging/conversations/${id}`;
  const people = async () => {
    const { participants } = (await house.get(`${path}/context`, layla)).body;
    return Object.fromEntries(asList(participants).map((each) => [asRecord(each).name, asRecord(each).member_role]));
  };
  // Whoever opens the group is its administrator. Nadia is in it although nobody named her, and
  // the exact match allows no one else.
  expect(await people()).toEqual({ "Layla Haddad": "admin", "Daniel Okafor": "member", "Nadia Farouk": "member" });
  // Daniel is a member, so he gets 403 for what only administrators may do, where an outsider
  // would get 404.
  expect((await house.post(`${path}/members`, { members: [firm] }, daniel)).status).toBe(403);
  expect((await house.post(`${path}/members`, { members: [firm] }, layla)).status).toBe(200);
  expect((await house.call("DELETE", `${path}/members/${own}`, undefined, daniel)).status).toBe(403);

  // The paper is private, so Daniel can read it below only because its card was shared in the
  // group.
  const letter = { name: "Plan", format: "txt", content: "The plan", visibility: "private" };
  const paper = asText((await house.post("/workspace/save", letter, layla)).body.id);
  const card = { ctype: "document", ref_id: paper };
  expect((await house.post(`${path}/share-card`, card, layla)).status).toBe(200);
  expect((await house.get(`/documents/${paper}/content`, daniel)).status).toBe(200);
  // Reading a paper is no leave to pass it on.
  expect((await house.post(`${path}/share-card`, card, daniel)).status).toBe(403);
  expect((await house.post(`/documents/${paper}/share`, { to: [firm], note: "See" }, daniel)).status).toBe(403);

  // The same request that was refused for Layla's account is allowed for his own: anybody may
  // leave.
  expect((await house.call("DELETE", `${path}/members/${other}`, undefined, daniel)).status).toBe(200);
  expect((await house.get(`${path}/messages`, daniel)).status).toBe(404);
  // The leave to read the paper came with the group and ends with it.
  expect((await house.get(`/documents/${paper}/content`, daniel)).status).toBe(403);
  expect((await conversations(daniel)).map((each) => each.id)).not.toContain(id);
  expect((await messages(id, yusuf)).at(-1)).toMatchObject({ kind: "system", body: "Daniel Okafor left the group." });

  // The last administrator hands over by leaving.
  await house.call("DELETE", `${path}/members/${own}`, undefined, layla);
  // Nadia was a plain member until now; that she can rename the group shows that it isn't left
  // without an administrator.
  expect((await house.call("PATCH", path, { title: "Ours now" }, nadia)).status).toBe(200);
});

test("members reach their own agent and broker, and those their approved clients alone", async () => {
  // Daniel has neither an agent nor a broker, so there is nobody to open a conversation with.
  expect((await house.post("/messaging/my-agent", undefined, daniel)).status).toBe(404);
  expect((await house.post("/messaging/my-broker", undefined, daniel)).status).toBe(404);
  const omar = await house.signIn("ZQ-OMAR-BROKER");
  const { id } = (await house.post("/messaging/my-broker", undefined, layla)).body;
  // Both sides arrive at the same conversation, whoever asks first.
  expect((await house.post("/messaging/broker-client/CL-1001", undefined, omar)).body).toEqual({ id });
  expect(await readList("/partner/clients", omar)).toMatchObject([
    { id: "CL-1001", status: "approved" },
    { id: "CL-1004", status: "pending" },
  ]);
  // CL-1003 isn't among Omar's clients and CL-1004 is still pending; both are refused alike.
  for (const client of ["CL-1003", "CL-1004"]) {
    expect((await house.post(`/messaging/broker-client/${client}`, undefined, omar)).status).toBe(403);
  }
  // A group is no way round that rule: Omar cannot bring Daniel into one either.
  const group = { kind: "group", title: "Daniel", members: [await accountOf(daniel)] };
  expect((await house.post("/messaging/conversations", group, omar)).status).toBe(403);
});

test("files come as they were sent, up to 25 MB, and who may only read a channel is told so", async () => {
  const { id } = await titled("Omar Rahimi", layla);
  // Sends as Layla; what stands in `more` replaces the name or type, and the bytes always come
  // from the first argument.
  const attach = (bytes: Buffer, more: object = {}, chat = id) =>
    house.post(
      `/messaging/conversations/${chat}/attach`,
      { name: "../plan.txt", mime: "text/plain", data: `data:text/plain;base64,${bytes.toString("base64")}`, ...more },
      layla,
    );
  expect((await attach(Buffer.from("Two rooms"))).status).toBe(200);
  const [file] = (await messages(id, layla)).slice(-1);
  // The folder part of "../plan.txt" is gone from the name that is shown.
  expect(file).toMatchObject({ kind: "file", body: "plan.txt", meta: { ext: "txt", has_text: true } });
  // Goes past the helpers because the raw body and the header are wanted here.
  const reply = await house.app.inject({
    url: `/api${file?.meta?.path}?download=1`,
    headers: { authorization: `Bearer ${layla}` },
  });
  expect([reply.body, reply.headers["content-disposition"]]).toEqual([
    "Two rooms",
    expect.stringContaining("plan.txt"),
  ]);
  const { body: kept } = await house.post(`${asText(file?.meta?.path)}/save-to-vault`, {}, layla);
  expect((await house.get(`/documents/${kept.id}`, layla)).body).toMatchObject({ name: "plan.txt" });
  // The saved copy belongs to Layla alone.
  expect((await house.get(`/documents/${kept.id}`, yusuf)).status).toBe(403);
  // The words are found inside the file, in whatever case, and the hit says so.
  expect(await readList("/messaging/search?q=two%20rooms", layla)).toMatchObject([{ matched_in: "attachment" }]);

  // The limit is 26,214,400 bytes of the file itself, and one more is refused. As base64 that is
  // 34,952,536 characters, so whatever bounds a request's body must leave room for them.
  expect((await attach(Buffer.alloc(25 * 1024 * 1024), { name: "whole.bin" })).status).toBe(200);
  expect((await attach(Buffer.alloc(25 * 1024 * 1024 + 1), { name: "more.bin" })).status).toBe(413);
  const note = { name: "voice-12s.webm", mime: "audio/webm;codecs=opus", duration: 12 };
  await attach(Buffer.alloc(900), note);
  // An audio type with a duration makes a voice note and not a file.
  expect((await messages(id, layla)).at(-1)).toMatchObject({ kind: "voice", meta: { duration: 12 } });

  const channel = await titled("Family Office notices", layla);
  // Layla can see the channel, hence 403 and not 404, for words and files alike; Yusuf may write
  // there.
  expect((await write(channel.id, "May I?", layla)).status).toBe(403);
  expect((await attach(Buffer.from("Hm"), {}, channel.id)).status).toBe(403);
  expect((await write(channel.id, "We are closed.", yusuf)).status).toBe(200);
});

test("the Desk writes, types, reads and comes online as anybody, and moves a message on at WhatsApp", async () => {
  expect((await house.atDesk("/messaging/ST-4001/CL-1003/write", { body: "Good morning, Daniel." })).status).toBe(200);
  // The Desk named the conversation by the person, and it turns out to be Daniel's room with the
  // House.
  const { id } = await titled("ZORV QENT", daniel);
  expect(await messages(id, daniel)).toMatchObject([{ body: "Good morning, Daniel." }]);
  await house.atDesk("/messaging/ST-4001/CL-1003/whatsapp", { state: "delivered" });
  // Without a state the message moves on by one, from "delivered" to "read".
  await house.atDesk("/messaging/ST-4001/CL-1003/whatsapp", {});
  expect(await messages(id, nadia)).toMatchObject([{ wa_delivery: "read" }]);

  // Still unread, though Daniel's messages were fetched above and WhatsApp says "read": only the
  // read request moves his own mark.
  expect((await titled("ZORV QENT", daniel)).unread).toBe(1);
  await house.atDesk("/messaging/CL-1003/house/read", {});
  expect((await titled("ZORV QENT", daniel)).unread).toBe(0);
  // An id that isn't theirs is tried as an account next, and there is none of that name.
  expect((await house.atDesk("/messaging/CL-1003/chat_of_others/read", {})).status).toBe(404);
  expect((await house.atDesk("/messaging/ST-4001/house/type", {})).status).toBe(200);
  expect((await house.atDesk("/messaging/BR-2001/away", {})).status).toBe(200);
});
