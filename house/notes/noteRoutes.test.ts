/*
 * Runs the notes' routes against a test house: writing and changing, versions, who may read what,
 * search, links, the assistant and reminders. Each test gets its own house with Layla and Yusuf
 * signed in, two members of one firm. The small helpers below send the requests as Layla unless
 * given another token. Several expectations count on notes that the house is seeded with.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { asList, asRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let layla: string;
let yusuf: string;
beforeEach(async () => {
  house = await openTestHouse();
  layla = await house.signIn("ZQ-LAYLA-FAMILY");
  yusuf = await house.signIn("ZQ-YUSUF-FAMILY");
});
// One test sets a false date, and this puts the clock right even when that test fails.
afterEach(async () => {
  vi.useRealTimers();
  await house.close();
});

/**
 * For routes that answer with a list; it reads the JSON itself and makes a record of each item.
 */
const list = async (path: string, token = layla): Promise<ReplyRecord[]> => {
  const headers = { authorization: `Bearer ${token}` };
  return asList((await house.app.inject({ url: `/api/notes${path}`, headers })).json()).map(asRecord);
};
const titles = async (query: string, token = layla) => (await list(query, token)).map(({ title }) => title);
const write = async (note: object, token = layla) => (await house.post("/notes", note, token)).body;
/**
 * Gives the whole answer, unlike `write`, because many tests look at its status.
 */
const change = (id: unknown, note: object, token = layla) => house.call("PATCH", `/notes/${id}`, note, token);

test("a note keeps what its change leaves out, and a reminder goes when it is emptied", async () => {
  const sent = {
    title: " Keys ",
    body: "With **the** porter",
    tags: ["marina"],
    follow_up: true,
    reminder_at: "2026-12-24 10:00",
  };
  // Eleven documents are one more than a note keeps.
  const note = await write({ ...sent, document_ids: Array.from({ length: 11 }, (_, index) => `doc_${index}`) });
  expect(note).toMatchObject({
    ...sent,
    ok: true,
    title: "Keys",
    reminder_at: "2026-12-24T10:00",
    visibility: "firm",
    by_me: true,
  });
  expect(note.document_ids).toHaveLength(10);
  // An empty value counts as given and replaces the old one, while title and body, left out, stay.
  const { body } = await change(note.id, { reminder_at: "", tags: [] });
  expect(body).toMatchObject({ title: "Keys", body: "With **the** porter", tags: [], reminder_at: "" });
  expect((await change(note.id, { reminder_at: "soon" })).status).toBe(400);
});

test("every changed text is a version, and an older one comes back as the newest", async () => {
  const { id } = await write({ title: "Offer", body: "Ten" });
  await change(id, { body: "Eleven" }, yusuf);
  // Completing a note leaves its words alone, so the list below still has two versions.
  await change(id, { completed: true });
  expect(await list(`/${id}/versions`)).toMatchObject([
    { version_no: 2, body: "Eleven", edited_by: "Yusuf Haddad" },
    { version_no: 1, body: "Ten", edited_by: "Layla Haddad" },
  ]);
  // The older text is saved as a third version and nothing is taken away. `completed` was set
  // after that version and survives, as only the words come back.
  const restored = await house.post(`/notes/${id}/restore/1`, undefined, layla);
  expect(restored.body).toMatchObject({ id, body: "Ten", completed: true });
  expect(await list(`/${id}/versions`)).toHaveLength(3);
  expect((await house.post(`/notes/${id}/restore/9`, undefined, layla)).status).toBe(404);
});

test("a firm reads and edits each other's notes, but not private ones; nobody else sees either", async () => {
  const { id } = await write({ title: "Lighthouse", body: "x" });
  expect((await change(id, { body: "y" }, yusuf)).body).toMatchObject({
    by_me: false,
    created_by_name: "Layla Haddad",
  });
  // Yusuf may read the note, so he is told that he can't do this; whoever may not read it gets
  // 404, as if there were no such note.
  expect((await change(id, { visibility: "private" }, yusuf)).status).toBe(403);
  expect((await change(id, { body: "z" }, await house.signIn("ZQ-DANIEL-CREEK"))).status).toBe(404);
  // Once it is private, even a reader who edited it before no longer finds it.
  await change(id, { visibility: "private" });
  expect((await change(id, { body: "z" }, yusuf)).status).toBe(404);
  expect(await titles("?q=lighthouse", yusuf)).toEqual([]);

  const coast = await house.signIn("ZQ-LAYLA-COAST");
  // This seat's firm doesn't allow private notes, which refuses the note before anything is
  // stored.
  const refused = await house.post("/notes", { title: "Mine", body: "", visibility: "private" }, coast);
  expect(refused).toMatchObject({ status: 403, body: { detail: expect.stringContaining("off for your firm") } });
});

test("notes are found by their words, their record and what is still to do", async () => {
  const home = { type: "listing", id: "ZQ-2115", label: "Fairway Gardens" };
  // The note has no title of its own and takes the link's label.
  await write({ body: "Measure the garden", link: home });
  // The new note comes first as the last changed; the other is one of the seeded notes.
  expect(await titles("?asset_id=ZQ-2115")).toEqual(["Fairway Gardens", "Viewing at Fairway Gardens"]);
  // Neither case nor the order of the words matters, but all of them must be there.
  expect(await titles("?q=GARDEN%20measure")).toEqual(["Fairway Gardens"]);
  const open = await list("?follow_up=true");
  // Makes sure that the next check doesn't pass on an empty list.
  expect(open.length).toBeGreaterThan(1);
  expect(open.filter(({ completed }) => completed)).toEqual([]);
  expect(await titles("?completed=true")).toContain("Tenant of Heron Tower 1204");
});

// The last row's single letter is too short to be searched, hence no links rather than an error.
test.each([
  ["client", "had", ["CL-1001", "CL-1005"]],
  ["asset", "zq-2115 fairway", ["ZQ-2115"]],
  ["project", "lanterns", ["creek-lanterns"]],
  ["asset", "f", []],
])("a note about a %s is linked by searching %s", async (kind, query, ids) => {
  expect((await list(`/link-search?kind=${kind}&q=${query}`)).map(({ id }) => id)).toEqual(ids);
});

/**
 * The first line is the title. The rest gives three sentences, one to a line, and only the second
 * asks for something to be done.
 */
const rough = "Marina\nplease don't forget: send the contract to Omar!\nthe view is good\nhe answers by Thursday";

test.each([
  ["rewrite", /^Please do not forget: send the contract to Omar\. The view is good\. He answers by Thursday\.$/],
  ["actions", /^- Please don't forget: send the contract to Omar!$/],
  ["followups", /^- He answers by Thursday\.$/],
  ["reminder_date", /^2026-12-24T10:00$/],
  ["structure", /^# Marina\n- Please/],
  ["suggest_tags", /^dubai marina\ncontract$/],
])("the assistant's %s follows the note's own words", async (action, suggestion) => {
  // Only `Date` is replaced, so real timers keep running for the server. The day is a Sunday,
  // which puts the note's Thursday four days on, at 2026-12-24.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-20T08:00:00Z") });
  // A token taken after the clock is set, in place of the one that `beforeEach` got under the real
  // time.
  const token = await house.signIn("ZQ-LAYLA-FAMILY");
  const { body } = await house.post("/notes/assist", { action, text: rough }, token);
  expect(body.suggestion).toMatch(suggestion);
  // A title with nothing below it is refused whatever the action.
  expect((await house.post("/notes/assist", { action, text: "Marina\n" }, token)).status).toBe(400);
});

test("follow-ups are told by when they are due, and one that gets a date moves on", async () => {
  const reminders = async () => (await house.get("/notes/reminders", layla)).body;
  const before = await reminders();
  // The seeded notes must fill each group, or the steps below would have nothing to work with.
  for (const group of Object.values(before)) expect(asList(group).length).toBeGreaterThan(0);
  const [suggested] = asList(before.suggested).map(asRecord);
  expect(suggested?.reminder_at).toBe("");
  // A day this far off sorts behind the other upcoming ones, so the note is looked for at the end.
  await change(suggested?.id, { reminder_at: "2099-01-01T10:00" });
  expect(
    asList((await reminders()).upcoming)
      .map(asRecord)
      .at(-1),
  ).toMatchObject({ id: suggested?.id });
});
