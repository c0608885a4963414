/*
 * Checks that answers about proposed operations are accepted only as receipts that fit the
 * operation in question. The first tests call verifyOperationReceipt directly; the later ones
 * replace the global fetch with answering and go through creating, deciding and listing proposals.
 * The shared fixtures are one proposal and the same proposal after it succeeded, which the cases
 * spoil one field at a time.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  createCapabilityProposal,
  decideCapabilityProposal,
  listCapabilityProposals,
  verifyOperationReceipt,
} from "./operationReceipts";

afterEach(() => vi.unstubAllGlobals());

const session = { apiBase: "https://house.example", token: "t" };
/**
 * The slash in the id is deliberate: it must reach the address as op%2F1 and not split the path.
 */
const proposed = { id: "op/1", capability_id: "client.mandate.create", status: "approval_required" };
/**
 * Zero is a valid record id although it is falsy, so a plain truthiness check would wrongly reject
 * this record. A blank string is not valid.
 */
const made = { entity_type: "client_mandate", id: 0, status: "submitted" };
const recorded = { ...proposed, status: "succeeded", record: made };

test.each<[string, object | undefined, string]>([
  ["none", undefined, "did not match"],
  ["one of another operation", { ...proposed, id: "op/2" }, "did not match"],
  ["one of another capability", { ...proposed, capability_id: "lp.ticket.create" }, "did not match"],
  ["one with a status of its own", { ...proposed, status: "done" }, "did not match"],
  ["a success without a record", { ...recorded, record: undefined }, "no verified record"],
  ["a record without an id", { ...recorded, record: { ...made, id: "  " } }, "no verified record"],
  ["another kind of record", { ...recorded, record: { ...made, entity_type: "lp_ticket" } }, "no verified record"],
  ["a record of what isn't done", { ...proposed, record: made }, "unexpectedly contains"],
])("a receipt isn't believed when it is %s", (_, receipt, reason) => {
  expect(() => verifyOperationReceipt(receipt, { id: "op/1", capability_id: "client.mandate.create" })).toThrow(reason);
});

test("only operations that a member confirms have receipts", () => {
  // The last two names exist on every plain object by inheritance, so a careless lookup by key
  // would find something for them.
  for (const capability_id of ["client.vault.open", "constructor", "__proto__"]) {
    expect(() => verifyOperationReceipt({ ...proposed, capability_id })).toThrow("did not match");
  }
  expect(verifyOperationReceipt(recorded)).toEqual(recorded);
});

/**
 * Builds a new Response for each call, because a body can be read only once.
 */
const answering = (body: object, status = 200) => vi.fn<typeof fetch>(async () => Response.json(body, { status }));

test("an operation that was decided before answers with how it ended", async () => {
  const house = answering(recorded, 409);
  vi.stubGlobal("fetch", house);
  const operation = verifyOperationReceipt(proposed);
  expect(await decideCapabilityProposal(operation, "confirm", session)).toEqual(recorded);
  expect(house.mock.lastCall).toEqual([
    "https://house.example/ai/capabilities/proposals/op%2F1/confirm",
    expect.objectContaining({ method: "POST", body: '{"confirm":true}' }),
  ]);

  // A 409 without a receipt is an ordinary failure and its detail becomes the error. A 409 with a
  // receipt is still checked against the operation, so the one for op/2 below is refused.
  vi.stubGlobal("fetch", answering({ detail: "Another decision is under way." }, 409));
  await expect(decideCapabilityProposal(operation, "reject", session)).rejects.toThrow(
    "Another decision is under way.",
  );
  vi.stubGlobal("fetch", answering({ ...recorded, id: "op/2" }, 409));
  await expect(decideCapabilityProposal(operation, "reject", session)).rejects.toThrow("did not match");
});

const proposal = { capabilityId: "client.mandate.create", arguments: {}, conversationId: "C", requestId: "R" };

// Entries of a detail list are joined with "; ", and one without a msg reads "Invalid action
// input". A 409 that carries a receipt fails here, unlike when deciding, where it counts as the
// answer.
test.each([
  [{ detail: [{ msg: "Budget is missing" }, { loc: ["body"] }] }, 422, "Budget is missing; Invalid action input"],
  [{ detail: { message: "Not in this mode." } }, 403, "Not in this mode."],
  [{}, 500, "The action could not be confirmed (500)."],
  [recorded, 409, "The action could not be confirmed (409)."],
  [{ ...proposed, capability_id: "lp.ticket.create" }, 200, "The server operation receipt did not match this action."],
])("a proposal answered with %j and %i fails", async (reply, status, message) => {
  vi.stubGlobal("fetch", answering(reply, status));
  await expect(createCapabilityProposal(proposal, session)).rejects.toThrow(message);
});

test("one receipt that can't be verified leaves the whole history out", async () => {
  vi.stubGlobal("fetch", answering({ proposals: [recorded, proposed] }));
  expect(await listCapabilityProposals("C&1", session)).toEqual([recorded, proposed]);
  // A reply without proposals must fail too, and not pass for an empty history.
  for (const reply of [{}, { proposals: [recorded, { ...proposed, id: "" }] }]) {
    vi.stubGlobal("fetch", answering(reply));
    await expect(listCapabilityProposals("C", session)).rejects.toThrow();
  }
});
