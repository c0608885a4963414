/*
 * Serves what a member can ask for and carries it out on their word. The longer way stores a
 * proposal, which waits as "approval_required" until it is confirmed or rejected; the replies are
 * receipts built from the stored operation. An action card skips the proposal and does the work in
 * one request. Both need an explicit confirmation, and lookups are made for the seat that asks.
 */
import { asRecord, asText, firstText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { searchListings } from "../../homes/listings";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { workingConversation } from "../conversations";
import {
  capabilitiesFor,
  confirmOperation,
  findWork,
  operations,
  proposeOperation,
  receiptOf,
  takeOrderedEnding,
} from "./operations";

const MOST_MEANT = 8;

/** What a card is executed with; it comes under two names. */
const argumentsOf = (given: ReplyRecord) => ({ ...asRecord(given.args), ...asRecord(given.arguments) });

/** What a member can ask for, what they were proposed, and how it ended. */
export const capabilityRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  members.get("/ai/capabilities", ({ seat }) => ({
    version: 1,
    actor: { role: seat.role, sub: seat.account_id, account_id: seat.account_id, id: seat.ref },
    capabilities: capabilitiesFor(house, seat).map(({ id, label, panel_id, house_modes, operation }) => ({
      id,
      label,
      panel_id,
      mode: operation ? "confirm" : "panel",
      house_modes,
    })),
  }));

  // Which home a member means by a name, which may say "unit 302" as the listings do. Clients know no other clients.
  members.get("/ai/capabilities/resolve-entity", ({ given }) => {
    // The lookahead leaves the digits in place: "Heron Tower, unit 302" becomes "Heron Tower,
    // 302". A "unit" without a number after it stays.
    const name = asText(given.q).replace(/\bunit (?=\d)/i, "");
    const found = given.kind === "property" ? searchListings(store, name, MOST_MEANT) : [];
    const matches = found.map(({ ref, title }) => ({ id: ref, ref, title }));
    // A match is named only when there is exactly one; with several, the caller gets the list and
    // has to choose.
    const status = matches.length > 1 ? "multiple" : matches.length === 1 ? "single" : "none";
    return { status, match: status === "single" ? matches[0] : undefined, matches };
  });

  members.get("/ai/capabilities/proposals", ({ given, seat }) => {
    const id = workingConversation(store, seat, asText(given.conversation_id));
    const ofConversation = operations.of(store, seat).filter(({ conversation_id }) => conversation_id === id);
    return { proposals: ofConversation.map((operation) => receiptOf(house, operation)) };
  });

  members.post("/ai/capabilities/proposals", ({ given, seat }) => {
    // The id lets a request that is sent twice lead to the same proposal.
    const request_id = asText(given.request_id);
    if (!request_id) throw new Refusal(400, "A proposal needs the id of its request.");
    const proposal = {
      capability_id: asText(given.capability_id),
      request_id,
      conversation_id: workingConversation(store, seat, asText(given.conversation_id)),
      arguments: asRecord(given.arguments),
    };
    return receiptOf(house, proposeOperation(house, seat, proposal));
  });

  members.get("/ai/capabilities/proposals/:id", ({ id, seat }) =>
    receiptOf(house, operations.require(store, id, seat)),
  );

  for (const verdict of ["confirm", "reject"] as const) {
    members.post(`/ai/capabilities/proposals/:id/${verdict}`, ({ id, given, seat, reply }) => {
      const operation = operations.require(store, id, seat);
      // A decision is taken once. Whoever asks again, perhaps because the first reply was lost,
      // gets a 409 that still carries the current receipt.
      if (operation.status !== "approval_required") {
        const receipt = receiptOf(house, operation);
        return reply.status(409).send({ detail: "That was decided before.", ...receipt });
      }
      // Rejecting comes before the check of `confirm`, so it needs no such field.
      if (verdict === "reject") return receiptOf(house, operations.change(store, id, { status: "rejected" }));
      if (given.confirm !== true) throw new Refusal(400, "Only the member can confirm this.");
      // The confirmation runs inside one transaction, and the receipt is made from the operation
      // it returns.
      return receiptOf(
        house,
        store.inTransaction(() => confirmOperation(house, operation)),
      );
    });
  }

  // An action card carries out what it proposes at once; the page asks one after the other.
  for (const path of ["/ai/tools/execute", "/ai/capabilities/execute"]) {
    members.post(path, ({ given, seat }) => {
      const work = findWork(house, seat, firstText(given, "operation_id", "capability_id", "tool_name"));
      if (!work) throw new Refusal(404, "The House has no such workflow for your account.");
      if (given.confirmed !== true) throw new Refusal(400, "Only the member can confirm this.");
      // An ending that the Desk ordered is looked for after the checks and before the work, so a
      // card that ends this way records nothing.
      const ending = takeOrderedEnding(store, work);
      if (ending)
        throw new Refusal(409, ending.detail || "The Desk is still working on this. Confirm it again shortly.");
      // Where both names give the same field, the one in `arguments` wins.
      const args = argumentsOf(given);
      // The same key gives the same record. Without one a random key is used, so sending such a
      // card twice counts as two wishes.
      const key = firstText(given, "dedup_key") || firstText(args, "dedup_key") || crypto.randomUUID();
      const record = work.carryOut(store, seat, key, args);
      // The record's id is returned as entity_id; its other fields stand beside it and again
      // inside `record`.
      const { id, ...names } = record;
      return { ok: true, entity_id: id, ...names, record };
    });
  }
};
