/*
 * Follows a member's wish from proposal to mandate through the real routes: proposing, confirming,
 * rejecting, and the shorter way of an action card. The Desk steers how an operation ends or makes
 * a reply fail, and the tests then compare the receipts with the mandates on record. Receipts go
 * through verifyOperationReceipt, the check from the app's own source.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { asList, asRecord, asText } from "../../../src/session/requests/replyFields";
import { verifyOperationReceipt } from "../../../src/workspace/capabilities/operationReceipts";
import { openTestHouse, type TestHouse } from "../../testHouse";

let house: TestHouse;
let token: string;
let conversation: string;
beforeEach(async () => {
  house = await openTestHouse();
  token = await house.signIn("ZQ-DANIEL-CREEK");
  // Proposals belong to a conversation, so one is opened for the member first.
  conversation = asText((await house.post("/workspace/chat-threads", { surface: "client-concierge" }, token)).body.id);
});
afterEach(() => house.close());

const PROPOSALS = "/ai/capabilities/proposals";
const WISH = {
  brief: "Find me a villa on the Palm",
  cls: "property",
  budget_max: 40_000_000,
  areas: ["Palm Jumeirah"],
};
/**
 * The request id is what tells a repeated proposal from a new one. What is in `more` comes last
 * and so replaces the usual fields, as the empty arguments do in the last test.
 */
const propose = (request_id: string, more: object = {}) =>
  house.post(
    PROPOSALS,
    { capability_id: "client.mandate.create", arguments: WISH, conversation_id: conversation, request_id, ...more },
    token,
  );
/**
 * A confirmation must say so in its body; a rejection needs nothing there.
 */
const decide = (id: unknown, verdict = "confirm") =>
  house.post(`${PROPOSALS}/${id}/${verdict}`, verdict === "confirm" ? { confirm: true } : {}, token);
const mandates = async () => {
  const reply = await house.app.inject({
    url: "/api/client/mandates/CL-1003",
    headers: { authorization: `Bearer ${token}` },
  });
  return asList(reply.json()).map(asRecord);
};

// "unit " is dropped before a number, so "Heron Tower, unit 302" is searched as "Heron Tower,
// 302". Eight is the most that the route returns. Clients are not looked up, so that kind finds
// none.
test.each([
  ["property", "zq-2104", { status: "single", match: { id: "ZQ-2104", ref: "ZQ-2104" } }],
  ["property", "Saffron Quay", { status: "multiple", matches: { length: 8 } }],
  ["property", "Heron Tower, unit 302", { status: "single", match: { id: "ZQ-2102" } }],
  ["property", "Atlantis", { status: "none", matches: [] }],
  ["client", "Okafor", { status: "none", matches: [] }],
])("the %s that is called “%s” is found", async (kind, name, found) => {
  const query = new URLSearchParams({ kind, q: name });
  expect((await house.get(`/ai/capabilities/resolve-entity?${query}`, token)).body).toMatchObject(found);
});

test("one request makes one proposal, and one mandate however often it is confirmed", async () => {
  const { body: proposal } = await propose("r1");
  expect(verifyOperationReceipt(proposal).status).toBe("approval_required");
  expect((await propose("r1")).body.id).toBe(proposal.id);
  // A proposal alone records nothing.
  expect(await mandates()).toEqual([]);

  // The Desk lets the confirmation do its work and then spoils the reply. The second attempt gets
  // a 409 with the finished receipt, so the member learns the result and no second mandate is
  // made.
  await house.atDesk("/refuse-next", { path: `${PROPOSALS}/${proposal.id}/confirm`, after_work: true, status: 502 });
  expect((await decide(proposal.id)).status).toBe(502);
  const again = await decide(proposal.id);
  expect(again.status).toBe(409);
  expect(verifyOperationReceipt(again.body).record).toMatchObject({ id: "CM-1007", client_ref: "CL-1003" });
  expect(await mandates()).toMatchObject([{ id: "CM-1007", budget_max: 40_000_000, status: "submitted" }]);

  expect((await decide((await propose("r2")).body.id, "reject")).body.status).toBe("rejected");
  expect(await mandates()).toHaveLength(1);
});

test("a card records the same kind of mandate, one for its key, with what the member added", async () => {
  const card = {
    operation_id: "client.mandate.create",
    confirmed: true,
    dedup_key: "client.mandate.create::c1",
    args: { requirement: "A villa in JVC.", community: "JVC", budget_max_aed: "1.2 million", timeline: "by spring" },
  };
  expect((await house.post("/ai/tools/execute", card, token)).body).toMatchObject({ ok: true, entity_id: "CM-1007" });
  // The other path with the same dedup_key gives back the first mandate instead of making CM-1008.
  expect((await house.post("/ai/capabilities/execute", card, token)).body.entity_id).toBe("CM-1007");
  // "1.2 million" is read as 1,200,000, and the timeline is added to the brief.
  expect(await mandates()).toMatchObject([
    { brief: "A villa in JVC. Timeline: by spring", budget_max: 1_200_000, cls: "property" },
  ]);
  expect((await house.post("/ai/tools/execute", { ...card, operation_id: "agent.listing.submit" }, token)).status).toBe(
    404,
  );
});

test("the Desk says how the next operation ends, and ends what keeps running", async () => {
  for (const status of ["refused", "failed"]) {
    // The order has to come before the confirmation, which is where the ending is decided.
    await house.atDesk("/operations/next", { status });
    const { body } = await decide((await propose(status)).body.id);
    expect(verifyOperationReceipt(body)).toMatchObject({ status, detail: expect.stringMatching(/\w/) });
  }
  // A running operation has no mandate yet; it appears once the Desk completes the operation.
  await house.atDesk("/operations/next", { status: "running" });
  const { body: running } = await decide((await propose("r3")).body.id);
  expect(running.status).toBe("running");
  expect(await mandates()).toEqual([]);

  expect((await house.atDesk(`/operations/${running.id}/complete`, {})).status).toBe(200);
  expect(verifyOperationReceipt((await house.get(`${PROPOSALS}/${running.id}`, token)).body).status).toBe("succeeded");
  expect(await mandates()).toHaveLength(1);
  const { body } = await house.get(`${PROPOSALS}?conversation_id=${conversation}`, token);
  expect(asList(body.proposals).map((each) => asRecord(each).status)).toEqual(["refused", "failed", "succeeded"]);
});

test("nobody else sees or decides on a member's operations", async () => {
  const { body } = await propose("r1");
  const other = await house.signIn("ZQ-LAYLA-FAMILY");
  // For another member the operation and its conversation don't exist (404), while the mandates of
  // a client who isn't theirs are forbidden (403).
  expect((await house.get(`${PROPOSALS}/${body.id}`, other)).status).toBe(404);
  expect((await house.get(`${PROPOSALS}?conversation_id=${conversation}`, other)).status).toBe(404);
  expect((await house.post(`${PROPOSALS}/${body.id}/confirm`, { confirm: true }, other)).status).toBe(404);
  expect((await house.get("/client/mandates/CL-1003", other)).status).toBe(403);
  // This is the member's own request again: without arguments it fails when proposed, before there
  // is anything to confirm.
  expect((await propose("r2", { arguments: {} })).status).toBe(422);
});
