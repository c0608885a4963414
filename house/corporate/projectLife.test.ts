/*
 * Follows projects of the Private Office through the whole house, with the member's calls on one
 * side and the desk's moves on the other. Most tests start from the same submitted project and
 * check what the member can then list: milestones, quotations, payments, proposals and news. They
 * also pin down what may be repeated, what is refused and what must survive a change of plan.
 * Where the routes can't produce a case, the test writes the record into the store itself.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../src/session/requests/replyFields";
import { openTestHouse, type TestHouse } from "../testHouse";
import { projects } from "./projects";
import { proposals } from "./proposals";
import { type Quote, quotes } from "./quotes";

let house: TestHouse;
/**
 * The helpers below read this at each call, so the last test can switch to another member by
 * assigning it.
 */
let member: string;
beforeEach(async () => {
  house = await openTestHouse();
  member = await house.signIn("ZQ-DANIEL-CREEK");
});
afterEach(() => house.close());

const list = async (name: string) => asList((await house.get(`/corporate/${name}`, member)).body.items).map(asRecord);
const send = async (path: string, body = {}) => (await house.post(`/corporate/${path}`, body, member)).status;
const atDesk = async (path: string, body = {}) => (await house.atDesk(path, body)).status;
const news = async () => asList((await house.get("/notifications/unified", member)).body.notifications).map(asRecord);

/**
 * Leaves a submitted project with two milestones, one with a date and one with a duration.
 * Submitting twice must succeed both times, so a client may repeat the call.
 */
async function submitted(): Promise<string> {
  const milestones = [
    { title: "Design", timeline: "March" },
    { title: "Launch", timeline: "8 weeks" },
  ];
  const blueprint = { title: "Fleet ERP", scope: "Vans", workflow_stage: "submitted", milestones };
  const id = asText((await house.post("/corporate/project-draft", { blueprint }, member)).body.id);
  // The first reply may have been lost.
  expect([await send(`project-draft/${id}/submit`), await send(`project-draft/${id}/submit`)]).toEqual([200, 200]);
  return id;
}

test("a project keeps its id from submission to last payment, and each payment waits for its milestone", async () => {
  const id = await submitted();
  // An exact match: the list shows these three fields and no others.
  expect(await list("projects")).toEqual([{ id, title: "Fleet ERP", status: "submitted" }]);
  // The member sees no milestones until the House has accepted the project.
  expect(await list(`projects/${id}/milestones`)).toEqual([]);
  expect(await atDesk(`/projects/${id}/accept`)).toBe(200);
  expect(await list(`projects/${id}/milestones`)).toMatchObject([
    { title: "Design", due: "March", status: "pending" },
    { title: "Launch" },
  ]);
  // How long it takes isn't the day by which it is due.
  expect((await list(`projects/${id}/milestones`))[1]).not.toHaveProperty("due");

  // 1,000 AED is 100,000 in minor units; 5% tax makes the total 105,000.
  expect(await atDesk(`/projects/${id}/quote`, { price: 1000 })).toBe(200);
  const [quote] = await list("quotes");
  expect(quote).toMatchObject({ status: "sent", total_minor: 105_000, terms: "milestone" });
  // A quotation that is merely sent creates no payments.
  expect(await list("payments")).toEqual([]);
  // The same answer may be given twice, but a different one is refused once the first stands. The
  // repeat must not create payments again: exactly three are expected below.
  const accept = () => send(`quotes/${quote?.id}/respond`, { status: "accepted" });
  expect([await accept(), await accept()]).toEqual([200, 200]);
  expect(await send(`quotes/${quote?.id}/respond`, { status: "declined" })).toBe(409);

  const payments = await list("payments");
  // 105,000 in three equal parts: one on acceptance, due at once, and one for each milestone,
  // scheduled until it is done.
  expect(payments.map(({ status, amount_minor }) => [status, amount_minor])).toEqual([
    ["due", 35_000],
    ["scheduled", 35_000],
    ["scheduled", 35_000],
  ]);
  const [first, second] = payments.map((each) => asText(each.id));
  // Claiming a transfer may be repeated as well.
  expect([await send(`payments/${first}/claim-transfer`), await send(`payments/${first}/claim-transfer`)]).toEqual([
    200, 200,
  ]);
  // A scheduled payment can't be claimed before it falls due.
  expect(await send(`payments/${second}/claim-transfer`)).toBe(409);
  // Only 350.00 is open, so booking 351 is refused and changes nothing.
  expect(await atDesk(`/corporate-payments/${first}/book`, { amount: 351 })).toBe(400);
  // The figure may come as text; “100.50” is booked as 10,050.
  expect(await atDesk(`/corporate-payments/${first}/book`, { amount: "100.50" })).toBe(200);
  expect((await list("payments"))[0]).toMatchObject({ status: "partially_paid", paid_minor: 10_050 });
  // Without an amount all that is open is booked, here 35,000 less 10,050, which is 24,950.
  expect(await atDesk(`/corporate-payments/${first}/book`)).toBe(200);
  // Without a name the next milestone, Design, is completed. Its payment falls due, while the one
  // for Launch stays scheduled.
  expect(await atDesk(`/projects/${id}/complete_milestone`)).toBe(200);
  expect((await list("payments")).map(({ status }) => status)).toEqual(["paid", "due", "scheduled"]);
  expect((await list("projects"))[0]).toMatchObject({ id, status: "accepted" });

  // The news comes latest first and is reversed to read in order of events. The match is exact, so
  // the member's own steps, such as accepting or claiming, must add no entries.
  const panels = (await news()).map(({ event_type, target_panel_id }) => [event_type, target_panel_id]);
  expect(panels.reverse()).toEqual([
    ["corporate_project.accepted", "corporate_services"],
    ["corporate_quote.sent", "corporate_quotes"],
    ["corporate_payment.partially_paid", "corporate_quotes"],
    ["corporate_payment.paid", "corporate_quotes"],
    ["corporate_milestone.done", "corporate_services"],
    ["corporate_payment.due", "corporate_quotes"],
  ]);
});

test("a project that is priced before the House takes it on is paid with its milestones, too", async () => {
  const id = await submitted();
  expect(await atDesk(`/projects/${id}/quote`, { price: 1000 })).toBe(200);
  const [quote] = await list("quotes");
  // The first entry is the part due on acceptance; the others already carry the milestones'
  // titles, though the House hasn't accepted the project.
  expect(quote).toMatchObject({ terms: "milestone", schedule: [{}, { label: "Design" }, { label: "Launch" }] });
  expect(await send(`quotes/${quote?.id}/respond`, { status: "accepted" })).toBe(200);
  expect((await list("payments")).map(({ status }) => status)).toEqual(["due", "scheduled", "scheduled"]);
  // This move is open only to an accepted project, and the desk never accepted this one: the
  // member's acceptance of the quotation must have done so.
  expect(await atDesk(`/projects/${id}/complete_milestone`)).toBe(200);
  // The first payment is still unpaid, which doesn't keep the second from falling due.
  expect((await list("payments")).map(({ status }) => status)).toEqual(["due", "due", "scheduled"]);
});

test("an accepted proposal changes the blueprint, a declined one doesn't, and neither is another member's", async () => {
  const id = await submitted();
  // Read from the member's mandates, so the test sees the blueprint as the member gets it.
  const blueprint = async () => asRecord(asRecord((await list("mandates"))[0]?.fields).blueprint);
  const answer = async (scope: string, status: string) => {
    expect(await atDesk(`/projects/${id}/propose`, { body: "More of it", scope })).toBe(200);
    // The latest proposal stands last in the list.
    const proposal = (await list("proposals")).at(-1);
    expect(proposal).toMatchObject({ status: "sent", fields: { blueprint_amendment: { scope } } });
    const path = `/corporate/proposals/${proposal?.id}/respond`;
    // The other member answers first; the 200 that follows shows that her attempt left the
    // proposal open.
    expect((await house.post(path, { status }, await house.signIn("ZQ-LAYLA-FAMILY"))).status).toBe(404);
    expect((await house.post(path, { status }, member)).status).toBe(200);
  };
  // Declining comes first, while the scope is still “Vans”, so a change made by mistake would
  // show.
  await answer("Ships", "declined");
  expect(await blueprint()).toMatchObject({ title: "Fleet ERP", scope: "Vans" });
  await answer("Vans and boats", "accepted");
  // Title and stage weren't part of the proposal and have to be kept.
  expect(await blueprint()).toMatchObject({ title: "Fleet ERP", scope: "Vans and boats", workflow_stage: "submitted" });
});

test.each(["accepted", "declined"])("a proposal and a quotation ask for action until they are %s", async (status) => {
  const id = await submitted();
  await atDesk(`/projects/${id}/propose`, { body: "Vans first" });
  await atDesk(`/projects/${id}/quote`, { price: 1000 });
  const open = async () => (await news()).filter((each) => each.action_required).map((each) => each.event_type);
  // Latest first. Each answer below must clear its own entry and leave the other alone.
  expect(await open()).toEqual(["corporate_quote.sent", "corporate_proposal.sent"]);
  await send(`proposals/${(await list("proposals"))[0]?.id}/respond`, { status });
  expect(await open()).toEqual(["corporate_quote.sent"]);
  await send(`quotes/${(await list("quotes"))[0]?.id}/respond`, { status });
  expect(await open()).toEqual([]);
});

test("two proposals that wait at once both change the blueprint", async () => {
  const id = await submitted();
  await atDesk(`/projects/${id}/propose`, { body: "Boats, too", scope: "Vans and boats" });
  // Sent before the first is answered, so its amendment still holds the old scope, “Vans”.
  // Accepting it must apply the new timeline without undoing the scope accepted just before.
  await atDesk(`/projects/${id}/propose`, { body: "It takes longer", timeline: "May" });
  for (const proposal of await list("proposals"))
    await send(`proposals/${proposal.id}/respond`, { status: "accepted" });
  // Reads the stored project directly, not what a route makes of it.
  const { blueprint } = projects.require(house.house.store, id);
  expect(blueprint).toMatchObject({ scope: "Vans and boats", timeline: "May" });
});

test("a milestone that is done, or that a payment waits for, outlives a change of plan", async () => {
  const id = await submitted();
  await atDesk(`/projects/${id}/accept`);
  await atDesk(`/projects/${id}/quote`, { price: 1000 });
  await send(`quotes/${(await list("quotes"))[0]?.id}/respond`, { status: "accepted" });
  // Completes Design, which leaves Launch pending with a payment scheduled for it.
  await atDesk(`/projects/${id}/complete_milestone`);
  const { account_id } = projects.require(house.house.store, id);
  const blueprint_amendment = { milestones: [{ title: "Pilot" }] };
  // Written straight into the store, since the desk's move can propose a scope, a timeline and a
  // budget but no milestones.
  const proposal = proposals.create(house.house.store, {
    ...{ account_id, project_id: id, title: "Pilot", body: "", status: "sent" },
    fields: { blueprint_amendment },
  });
  await send(`proposals/${proposal.id}/respond`, { status: "accepted" });
  const milestones = await list(`projects/${id}/milestones`);
  // The new plan names only Pilot. Design stays because it is done and Launch because a payment
  // waits for it; Pilot is added after them.
  expect(milestones.map(({ title, status }) => [title, status])).toEqual([
    ["Design", "done"],
    ["Launch", "pending"],
    ["Pilot", "pending"],
  ]);
});

test("Layla's first day has a payment in every state; a quotation from an older House can still be accepted", async () => {
  member = await house.signIn("ZQ-LAYLA-FAMILY");
  const states = async () => (await list("payments")).map(({ status }) => status);
  // One payment in each state, in the order of the list.
  const before = ["paid", "partially_paid", "claimed", "due", "scheduled"];
  expect(await states()).toEqual(before);
  // Takes the project away from a quotation that is already sent and keeps the rest for the copy
  // below.
  const [{ project_id: _unknown, ...quote } = {}] = quotes
    .all(house.house.store)
    .filter(({ status }) => status === "sent");
  // The cast is needed because `project_id` is missing, which is the very case under test.
  const older = quotes.create(house.house.store, { ...quote, id: "CQ-0900" } as Quote);
  expect(await send(`quotes/${older.id}/respond`, { status: "accepted" })).toBe(200);
  // Both new payments are due at once; without a project neither waits for a milestone.
  expect(await states()).toEqual([...before, "due", "due"]);
});
