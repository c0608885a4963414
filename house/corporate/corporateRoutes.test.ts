/*
 * Plays the member's side of the Private Office over HTTP against a house that is opened before
 * each test and closed after it. Signed in as `daniel`, the tests write drafts through `save`,
 * read the current one back through `current`, and compare that with what `mandates` lists. Where
 * the House has to act, they go through `atDesk`: once to take a project on, and once to close the
 * office.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

const DRAFT = "/corporate/project-draft";
let house: TestHouse;
let daniel: string;
beforeEach(async () => {
  house = await openTestHouse();
  daniel = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

const save = async (body: object) => (await house.post(DRAFT, body, daniel)).body;
const current = async () => (await house.get(DRAFT, daniel)).body;
const mandates = async () => asList((await house.get("/corporate/mandates", daniel)).body.items);

test("a project is saved, changed, submitted and taken on", async () => {
  expect(await current()).toEqual({});
  const { id, status } = await save({ blueprint: { title: "Fleet ERP", budget: "AED 1m" } });
  expect(status).toBe("draft");
  expect(
    await save({ draft_id: id, blueprint: { title: "Fleet" }, messages: [{ who: "member", text: "Vans" }] }),
  ).toEqual({ id, status });
  // The patch names two fields, and the title from the save before has to outlive it: the budget
  // becomes "AED 2m", the completeness is added, and "Fleet" and the message stay.
  await house.call("PATCH", `${DRAFT}/${id}`, { budget: "AED 2m", completeness: 20 }, daniel);
  const blueprint = { title: "Fleet", budget: "AED 2m", completeness: 20 };
  expect(await current()).toMatchObject({ id, title: "Fleet", blueprint, messages: [{ text: "Vans" }] });

  expect((await house.post(`${DRAFT}/${id}/submit`, {}, daniel)).body).toEqual({ id, status: "submitted" });
  // Submission takes the project out of the drafts, so the answer is empty again, as before the
  // first save.
  expect(await current()).toEqual({});
  // It isn't overwritten any more.
  expect(await save({ draft_id: id, blueprint: { title: "Cattle" } })).toEqual({ id, status: "submitted" });
  // A late save is answered with the status that stands, while a late patch is refused. The title
  // "Fleet" among the mandates below shows that neither took effect.
  expect((await house.call("PATCH", `${DRAFT}/${id}`, { title: "Cattle" }, daniel)).status).toBe(409);
  await house.atDesk(`/projects/${id}/accept`, {});
  expect(await mandates()).toMatchObject([{ id, title: "Fleet", status: "accepted", fields: { blueprint } }]);
});

test("a discarded draft makes way for the one that was saved before it", async () => {
  const first = await save({ blueprint: { title: "First" } });
  // `create_new` outweighs the `draft_id` sent beside it, so a second draft is made and the first
  // is kept.
  const second = await save({ blueprint: { title: "Second" }, create_new: true, draft_id: first.id });
  expect(second.id).not.toBe(first.id);
  const { body } = await house.call("DELETE", `${DRAFT}/${second.id}`, undefined, daniel);
  expect(body).toMatchObject({ ok: true, discarded_id: second.id, next_draft: { id: first.id } });
  // An unsubmitted draft counts among the member's own mandates, and a discarded one doesn't.
  expect(await mandates()).toHaveLength(1);
  const last = await house.call("DELETE", `${DRAFT}/${first.id}`, undefined, daniel);
  expect(last.body.next_draft).toBeNull();
});

test("a member's projects are theirs alone, and a refusal is one plain sentence", async () => {
  const layla = await house.signIn("ZQ-LAYLA-FAMILY");
  const { id } = (await house.get(DRAFT, layla)).body;
  const headers = { authorization: `Bearer ${daniel}` };
  // Another member's id and an id that nobody has get the same answer, so the reply doesn't tell
  // whether a project exists.
  for (const url of [`/api${DRAFT}?draft_id=${id}`, `/api${DRAFT}?draft_id=none`]) {
    const { statusCode, body } = await house.app.inject({ url, headers });
    expect([statusCode, body]).toEqual([404, "That project is no longer there."]);
  }
  expect((await save({ draft_id: id, blueprint: {} })).id).not.toBe(id);
  for (const name of ["mandates", "proposals", "quotes", "payments", "projects"]) {
    const { body } = await house.get(`/corporate/${name}`, layla);
    // The name is compared along with the rest so that a failure shows which list it came from.
    expect([name, asList(body[name]).length > 0, body.items]).toEqual([name, true, body[name]]);
    expect(asText(JSON.stringify(body))).not.toContain("account_id");
  }
  expect((await house.post("/corporate/locale", { country: "Swiss" }, daniel)).status).toBe(422);
  expect((await house.post("/corporate/locale", { country: "CH" }, daniel)).status).toBe(200);
});

test("the Private Office's panels can be asked for by name there alone, while it is open", async () => {
  const offered = async () =>
    asList((await house.get("/ai/capabilities", daniel)).body.capabilities)
      .map(asRecord)
      .filter(({ panel_id }) => asText(panel_id).startsWith("corporate_"));
  expect((await offered()).map(({ id, house_modes }) => [id, house_modes])).toEqual([
    ["corporate.services.open", ["corporate"]],
    ["corporate.investments.open", ["corporate"]],
  ]);
  // The same sign-in is used before and after, so closing the office takes effect without a new
  // one.
  await house.atDesk("/private-office", { on: false });
  expect(await offered()).toEqual([]);
});
