/*
 * Tests sharing over HTTP against a house opened afresh for each test: directly, in a conversation
 * and by mail, and what each account may then find, open or take back. Two members sign in before
 * each test, and most tests file a letter of their own, so that shares seeded with the house don't
 * blur the result. Share and document replies pass through the readers of the client in src, so
 * both sides must agree on their shape.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord } from "../../../src/session/requests/replyFields";
import { readDocumentMeta, readShareRecords, readShareTargets } from "../../../src/vault/documents/documentRecords";
import { findSeatByCode } from "../../accounts";
import { sharePapersOfChats } from "../../messaging/cards";
import { notifications } from "../../notifications/notifications";
import { openTestHouse, type TestHouse } from "../../testHouse";

let house: TestHouse;
let layla: string;
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

/**
 * Sends a GET and keeps the status, so that refusals can be tested as well. The body is parsed as
 * JSON, so it suits only replies in that format.
 */
const ask = async (path: string, token: string) => {
  const reply = await house.app.inject({
    url: `/api/documents/${path}`,
    headers: { authorization: `Bearer ${token}` },
  });
  return { status: reply.statusCode, body: reply.json() };
};
const listed = async (path: string, token: string) => readShareRecords((await ask(path, token)).body);
/**
 * The default token is read at each call, not when the file loads, so it belongs to the sign-in of
 * the current test.
 */
const targets = async (query: string, token = layla) =>
  readShareTargets((await ask(`share-targets?q=${query}`, token)).body);
/**
 * The query is the title of the letter from fileLetter, so an empty list means that this member
 * can't see it.
 */
const found = async (token: string) =>
  (await ask("search?q=lighthouse", token)).body.map(({ title }: { title: string }) => title);

/**
 * Files the letter as private, so that another member's access to it has to come from a share.
 */
async function fileLetter(owner = layla): Promise<string> {
  const letter = { name: "Lighthouse", format: "txt", content: "For sale", visibility: "private" };
  return String((await house.post("/workspace/save", letter, owner)).body.id);
}

test("whoever a document is shared with finds and reads it until the share is withdrawn", async () => {
  const id = await fileLetter();
  // Shows that the door is shut beforehand; otherwise the later success could have another cause
  // than the share.
  expect((await ask(id, daniel)).status).toBe(403);
  const [{ account_id } = { account_id: "" }] = await targets("daniel");
  const share = (note: string) => house.post(`/documents/${id}/share`, { to: [account_id], note }, layla);
  // A note of blanks alone is refused.
  expect((await share("  ")).status).toBe(400);
  const { body } = await share("Look at this");
  expect(readShareRecords(body.shares)).toMatchObject([
    { node_id: id, to_name: "Daniel Okafor", note: "Look at this" },
  ]);

  expect(await found(daniel)).toEqual(["Lighthouse"]);
  expect(readDocumentMeta((await ask(id, daniel)).body)).toMatchObject({ share: {}, permitted: { download: true } });
  // The owner reads the same document without a share in its record; only the recipient gets one.
  expect(readDocumentMeta((await ask(id, layla)).body).share).toBeUndefined();
  // Being allowed to read a document doesn't include passing it on.
  expect((await house.post(`/documents/${id}/share`, { to: [account_id], note: "On" }, daniel)).status).toBe(403);
  const seat = findSeatByCode(house.house.store, "ZQ-DANIEL-CREEK");
  expect(seat && notifications.of(house.house.store, seat)).toMatchObject([{ target_panel_id: "shared_files" }]);

  // Shared twice, withdrawn once.
  await share("Look again");
  // The first entry has to be this share, although the house is seeded with older ones from the
  // same account. The second call changed the note of the standing share and added none.
  const [latest] = await listed("shared-by-me", layla);
  expect(latest).toMatchObject({ node_id: id, note: "Look again", revoked_ts: "" });
  const revoke = (token: string) => house.post(`/documents/shares/${latest?.share_id}/revoke`, {}, token);
  // Even the recipient can't withdraw it: for anyone but the sharer it counts as not found.
  expect((await revoke(daniel)).status).toBe(404);
  expect((await revoke(layla)).status).toBe(200);
  expect((await ask(id, daniel)).status).toBe(403);
  expect(await found(daniel)).toEqual([]);
  expect((await listed("shared-with-me", daniel)).map(({ node_id }) => node_id)).not.toContain(id);
  // A withdrawn share stays in the sender's list, now with the time of its end.
  expect((await listed("shared-by-me", layla))[0]?.revoked_ts).toMatch(/^20/);
});

// The second case deletes all share records after the sending and has sharePapersOfChats make them
// again from what the store still holds. The expectations are the same for both.
test.each(["", " by a House of before"])(
  "a paper sent in a conversation%s is one share, and taken back like any other",
  async (before) => {
    const { conversations } = (await house.get("/messaging/share-targets?q=heron", layla)).body;
    const group = asRecord(asList(conversations)[0]).conversation_id;
    const [person] = await targets("daniel");
    // Either way of sending lets the member open the letter, but only a share with the account
    // itself is listed as shared with them. sharesWith compares the account alone, while findShare
    // also accepts a conversation that the seat belongs to.
    for (const [sentTo, isInVault] of [
      [{ account_ids: [person?.account_id] }, true],
      [{ conversation_ids: [group] }, false],
    ] as const) {
      const id = await fileLetter();
      const card = { item_kind: "document", item_id: id, ...sentTo };
      // Sent twice on purpose. toMatchObject compares the length of an array too, so the list with
      // one entry below proves that no second share arose.
      for (const note of ["", "Again"]) await house.post("/messaging/share-chat", { ...card, note }, layla);
      if (before) {
        house.house.store.run("delete from records where kind = 'share'");
        sharePapersOfChats(house.house.store);
      }
      expect((await ask(id, daniel)).status).toBe(200);
      expect((await listed("shared-with-me", daniel)).some(({ node_id }) => node_id === id)).toBe(isInVault);
      const sent = (await listed("shared-by-me", layla)).filter(({ node_id }) => node_id === id);
      expect(sent).toMatchObject([{ to_name: isInVault ? "Daniel Okafor" : "Heron Tower 1204" }]);
      await house.post(`/documents/shares/${sent[0]?.share_id}/revoke`, {}, layla);
      expect((await ask(id, daniel)).status).toBe(403);
    }
  },
);

test("a document reaches nobody whom its owner may not write with", async () => {
  // The id comes from a member who does find the broker. The sender below doesn't, and has to be
  // refused even when the id is known.
  const [broker] = await targets("omar");
  expect(await targets("omar", daniel)).toEqual([]);
  const id = await fileLetter(daniel);
  const shared = await house.post(`/documents/${id}/share`, { to: [broker?.account_id], note: "Have a look" }, daniel);
  expect(shared.status).toBe(403);
  expect(await found(await house.signIn("ZQ-OMAR-BROKER"))).toEqual([]);
});

test("without a letter only those are named whom one writes with, one's own firm and the House; others can be shared with all the same", async () => {
  // An empty query lists a narrower circle than a typed name does, which is why the next lookup
  // finds somebody whom this list leaves out.
  const named = async () => (await targets("")).map(({ name }) => name);
  expect(await named()).toEqual(expect.arrayContaining(["Yusuf Haddad", "Nadia Farouk"]));
  expect(await named()).not.toContain("Mei Tanaka");
  const [mei = { account_id: "" }] = await targets("mei");
  const id = await fileLetter();
  const share = { to: [mei.account_id], note: "Have a look" };
  expect((await house.post(`/documents/${id}/share`, share, layla)).status).toBe(200);
  const card = { item_kind: "property", item_id: "ZQ-2101", conversation_ids: [], account_ids: share.to, note: "" };
  expect((await house.post("/messaging/share-chat", card, layla)).status).toBe(200);
  // After the document and the card have been sent, the empty query names the account that it left
  // out before.
  expect(await named()).toContain("Mei Tanaka");
});

test("a document may be shared for reading only", async () => {
  // This share comes from seedShares, whose draft for the market view sets download to false.
  // Without that draft there is no document to open here.
  const [view] = (await listed("shared-with-me", layla)).filter(({ from_name }) => from_name === "Nadia Farouk");
  expect(readDocumentMeta((await ask(`${view?.node_id}`, layla)).body).permitted).toEqual({ download: false });
  // Reading is permitted, yet the download route refuses by itself, so the rule doesn't hang on
  // the client hiding a button.
  expect((await ask(`${view?.node_id}/download`, layla)).status).toBe(403);
});

test("only the House reaches all agents, and members don't find themselves", async () => {
  const id = await fileLetter();
  // all_agents is refused to a member even though the list of recipients is empty.
  expect((await house.post(`/documents/${id}/share`, { to: [], note: "x", all_agents: true }, layla)).status).toBe(403);
  expect(await targets("layla")).toEqual([]);
});

test("what is mailed to a member lies in their Vault too, at each of their desks, until the sender withdraws it", async () => {
  const mail = (item_id: string, to_email: string, token: string) =>
    house.post("/messaging/share-email", { item_kind: "document", item_id, to_email, subject: "", note: "" }, token);
  const coast = await house.signIn("ZQ-LAYLA-COAST");
  const id = await fileLetter(daniel);
  // An outside address, the member's own in other capitals, and the sender's. Two shares come of
  // it, one for each of the member's two desks.
  const to = "ada@x.example, Layla@Haddad.example, daniel@okafor.example";
  expect((await mail(id, to, daniel)).status).toBe(200);
  const statuses = async () => [(await ask(id, layla)).status, (await ask(id, coast)).status];
  expect(await statuses()).toEqual([200, 200]);
  const seat = findSeatByCode(house.house.store, "ZQ-LAYLA-FAMILY");
  expect(seat && notifications.of(house.house.store, seat).at(-1)).toMatchObject({ body: "Lighthouse", entity_id: id });
  const sent = await listed("shared-by-me", daniel);
  expect(sent.filter(({ node_id }) => node_id === id)).toHaveLength(2);

  // What others let them read they can't mail on, nor what they own to somebody whom they may not write with.
  expect((await mail(id, "mei@tanaka.example", layla)).status).toBe(403);
  // One address that is not permitted stops the whole mail. The other one gets nothing either,
  // which the throwing latestMail below confirms.
  expect((await mail(id, "mei@tanaka.example, omar@saffrongate.example", daniel)).status).toBe(403);
  expect(await found(await house.signIn("ZQ-OMAR-BROKER"))).toEqual([]);
  expect(() => house.latestMail("mei@tanaka.example")).toThrow();

  // Each desk has a share of its own, so both have to be withdrawn before both are shut out.
  for (const { share_id } of sent) await house.post(`/documents/shares/${share_id}/revoke`, {}, daniel);
  expect(await statuses()).toEqual([403, 403]);
});

test("what is shared by mail lands in the outbox with a link into the terminal", async () => {
  const id = await fileLetter();
  // The given fields are spread last and so replace the empty note and subject.
  const mail = (fields: object, token = layla) =>
    house.post(
      "/messaging/share-email",
      { item_kind: "document", item_id: id, subject: "", note: "", ...fields },
      token,
    );
  expect((await mail({ to_email: "ada@x.example, Ben@x.example" })).status).toBe(200);
  // Mailed to an address with a capital and looked up in small letters, so case must make no
  // difference.
  expect(house.latestMail("ben@x.example")).toMatchObject({
    subject: "Zorv Qent · Lighthouse",
    link: `http://localhost:5190/?vault_doc=${id}`,
  });
  // One malformed address is enough to refuse the list.
  expect((await mail({ to_email: "ada@x.example, ben" })).status).toBe(400);
  expect((await mail({ to_email: "ada@x.example" }, daniel)).status).toBe(403);
  const home = { item_kind: "property", item_id: "ZQ-2101", to_email: "ada@x.example" };
  const broker = await house.signIn("ZQ-OMAR-BROKER");
  // The two mails of the broker differ only in the note: the one with a telephone number is
  // refused, the plain one goes out.
  expect((await mail({ ...home, note: "Call me: +971 50 123 4567" }, broker)).status).toBe(403);
  expect((await mail({ ...home, note: "A quiet flat" }, broker)).status).toBe(200);
});
