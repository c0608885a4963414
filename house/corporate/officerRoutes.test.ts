/*
 * Follows a project from the member to the officer and back over HTTP, with `daniel` as the member
 * and `nadia` as one of the House's people. Each test gets a house of its own and has `submitted`
 * save and submit the fleet project. `read` takes the token as an argument, so that one path can
 * be compared for both of them.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";

let house: TestHouse;
let daniel: string;
let nadia: string;
beforeEach(async () => {
  house = await openTestHouse();
  [daniel, nadia] = [await house.signIn("ZQ-DANIEL-CREEK"), await house.signIn("ZQ-NADIA-DESK")];
});
afterEach(() => house.close());

const FLEET = { title: "Fleet ERP", scope: "Vans", milestones: [{ title: "Design" }, { title: "Launch" }] };
const read = async (name: string, token: string) =>
  asList((await house.get(`/corporate/${name}`, token)).body.items).map(asRecord);

async function submitted(): Promise<string> {
  const { id } = (await house.post("/corporate/project-draft", { blueprint: FLEET }, daniel)).body;
  await house.post(`/corporate/project-draft/${id}/submit`, {}, daniel);
  return asText(id);
}

test("the House's own people read what every member has submitted, and nobody's drafts", async () => {
  await house.post("/corporate/project-draft", { blueprint: { title: "Half told" } }, daniel);
  const id = await submitted();
  for (const list of [await read("mandates", nadia), await read("projects", nadia)]) {
    expect(list.map(({ title }) => title)).not.toContain("Half told");
    // Sets leave out repeats and order, so it doesn't matter how many projects each member has
    // submitted.
    expect(new Set(list.map(({ member_name }) => member_name))).toEqual(new Set(["Layla Haddad", "Daniel Okafor"]));
    expect(list.at(-1)).toMatchObject({ id, title: "Fleet ERP", fields: { blueprint: FLEET } });
  }
  // The officer needs the milestones to set a price on them, while the member's list stays empty
  // until the project is accepted.
  expect(await read(`projects/${id}/milestones`, nadia)).toMatchObject([{ title: "Design" }, { title: "Launch" }]);
  expect(await read(`projects/${id}/milestones`, daniel)).toEqual([]);
});

test("an officer's proposal and quotation reach the member once they are sent, and only officers write them", async () => {
  const id = await submitted();
  const proposal = { title: "Proposed changes", body: "For your approval.", blueprint: { ...FLEET, scope: "Boats" } };
  // The id is taken from what the officer reads, since a tranche may only name a milestone that
  // the project has.
  const [first] = await read(`projects/${id}/milestones`, nadia);
  // The sums have to agree: 100,000 for the line and 5,000 of tax make 105,000, and so do the
  // tranches of 5,000 and 100,000.
  const quote = {
    currency: "CHF",
    title: "Fleet ERP",
    line_items: [{ description: "All of it", amount_minor: 100_000 }],
    tax_minor: 5000,
    terms: "milestone",
    schedule: [
      { label: "Deposit", amount_minor: 5000 },
      { label: "Design", amount_minor: 100_000, milestone_id: first?.id },
    ],
  };
  // The proposal goes first, and its acceptance puts the amended blueprint in place. The quotation
  // then names a milestone id read before that, so the id has to survive the amendment.
  for (const [path, body, list] of [
    [`mandates/${id}/proposals`, proposal, "proposals"],
    [`projects/${id}/quotes`, quote, "quotes"],
  ] as const) {
    expect((await house.post(`/corporate/${path}`, body, daniel)).status).toBe(403);
    const written = asText((await house.post(`/corporate/${path}`, body, nadia)).body.id);
    expect(await read(list, daniel)).toEqual([]);
    const send = async (token: string) => (await house.post(`/corporate/${list}/${written}/send`, {}, token)).status;
    // The calls run from left to right: the member is refused, the officer sends, and sending once
    // more is answered with 200 as well.
    expect([await send(daniel), await send(nadia), await send(nadia)]).toEqual([403, 200, 200]);
    expect(await read(list, daniel)).toMatchObject([{ id: written, status: "sent" }]);
    expect((await house.post(`/corporate/${list}/${written}/respond`, { status: "accepted" }, daniel)).status).toBe(
      200,
    );
  }
  // Two papers were sent twice each, yet the member has two notifications: a repeated sending
  // tells them nothing new.
  expect(asList((await house.get("/notifications/unified", daniel)).body.notifications)).toHaveLength(2);
  expect((await read("mandates", daniel))[0]).toMatchObject({
    status: "accepted",
    fields: { blueprint: { scope: "Boats" } },
  });
  // Once the quotation is accepted, the deposit is due at once, while the tranche tied to a
  // milestone waits as scheduled.
  expect((await read("payments", daniel)).map(({ status, currency }) => [status, currency])).toEqual([
    ["due", "CHF"],
    ["scheduled", "CHF"],
  ]);

  // Each change spoils one thing in a quotation that otherwise holds. Without the deposit, for
  // instance, the tranches come to 100,000 against a total of 105,000.
  const wrong = [{ schedule: quote.schedule.slice(1) }, { line_items: [] }, { tax_minor: 0.5 }, { currency: "XXX" }];
  for (const change of wrong) {
    expect((await house.post(`/corporate/projects/${id}/quotes`, { ...quote, ...change }, nadia)).status).toBe(422);
  }
});

test("a quotation begins in the currency of where the member is", async () => {
  const id = await submitted();
  const currency = async () => (await house.get(`/corporate/projects/${id}/quote-currency`, nadia)).body.currency;
  // Asked before any country has been kept, so the first answer is the fallback.
  const found = [await currency()];
  // "JP" comes after "DE" to show that a country without a currency here leads back to AED and
  // doesn't leave EUR standing.
  for (const country of ["CH", "DE", "JP"]) {
    await house.post("/corporate/locale", { country }, daniel);
    found.push(await currency());
  }
  expect(found).toEqual(["AED", "CHF", "EUR", "AED"]);
});
