/*
 * Exercises the business mailbox as one of the House's own people, and once as a client who has
 * none. The tests send letters through the real route and then look for them with the search, so
 * sending, storing and finding are checked together. The example domains matter: the mailbox
 * answers differently for those it treats as slow or nowhere.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let nadia: string;
beforeEach(async () => {
  house = await openTestHouse();
  nadia = await house.signIn("ZQ-NADIA-DESK");
});
afterEach(() => house.close());

const INBOX = "/member-mail/business";
/**
 * The words go into the address as they are, so a "+" stands for a space between two words.
 */
const search = async (words: string, folder = "inbox") =>
  asList((await house.get(`${INBOX}/search?folder=${folder}&q=${words}`, nadia)).body.messages).map(asRecord);
const letter = {
  kind: "new",
  requestKey: "k-1",
  to: ["ana@x.example"],
  cc: [],
  bcc: [],
  subject: "Plans",
  body: "Here.",
};

test("a letter goes out once for its key; one that isn't confirmed yet says so", async () => {
  // The repeat also answers 200, so a sender who tries again sees no error; the search below shows
  // that one letter was kept.
  for (const _time of [1, 2]) expect((await house.post(`${INBOX}/send`, letter, nadia)).status).toBe(200);
  expect(await search("plans", "sent")).toHaveLength(1);
  const slow = { ...letter, requestKey: "k-2", to: ["ben@slow.example"] };
  expect((await house.post(`${INBOX}/send`, slow, nadia)).status).toBe(202);
  const lost = { ...letter, requestKey: "k-3", to: ["ana@x.example", "who@nowhere.example"] };
  // One of two addresses is refused, and the letter still goes out to the other.
  expect((await house.post(`${INBOX}/send`, lost, nadia)).body.refusedRecipients).toBe(1);
});

test("a forwarded letter takes its files along, also into the vault", async () => {
  const [found] = await search("viewings+weekend");
  const forward = { ...letter, kind: "forward", messageId: found?.id, subject: "Fwd: Viewings" };
  await house.post(`${INBOX}/send`, forward, nadia);
  const [sent] = await search("fwd", "sent");
  const { attachments } = (await house.get(`${INBOX}/messages/${sent?.id}`, nadia)).body;
  const [file, film] = asList(attachments).map(asRecord);
  // The film can only be had from the mailbox itself, and forwarding doesn't change that.
  expect([file?.downloadable, film?.downloadable]).toEqual([true, false]);
  const path = `${INBOX}/messages/${sent?.id}/attachments/${file?.id}/save-to-vault`;
  expect((await house.post(path, {}, nadia)).status).toBe(200);
  const { files } = (await house.get(`${INBOX}/vault-files`, nadia)).body;
  expect(asList(files).map((each) => asText(asRecord(each).name))).toContain("viewings.csv");
});

test("clients have no business inbox, and read nobody's", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const [found] = await search("lifts");
  for (const path of ["folders", "messages", `messages/${found?.id}`, "vault-files"]) {
    // The refusal comes before any letter is looked up, so a real id answers like the rest.
    expect((await house.get(`${INBOX}/${path}`, layla)).status).toBe(404);
  }
});
