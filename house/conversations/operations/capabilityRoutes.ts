import { asRecord, asText, firstText, type ReplyRecord } from "../../../src/session/replyFields";
import type { Seat } from "../../accounts";
import { searchListings } from "../../homes/listings";
import { recordMandateWish } from "../../mandates/mandates";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import { requireConversation } from "../conversations";
import {
  CREATE_MANDATE,
  confirmOperation,
  operations,
  orderEnding,
  proposeOperation,
  receiptOf,
  takeOrderedEnding,
} from "./operations";

const panel = (id: string, label: string, panel_id: string) => ({ id, label, panel_id, mode: "panel" });

/** What members can ask for by name: nothing that their terminal couldn't show. A new domain adds its own. */
const capabilities = [
  panel("client.vault.open", "Vault", "documents"),
  panel("documents.search", "Documents", "documents"),
  panel("client.zorv_listings.open", "Zorv Qent Listings", "zqlistings"),
  panel("client.purchase_mandate.open", "Purchase an Asset", "purchase_mandate"),
  panel("client.disposal_mandate.open", "Sell / Dispose of an Asset", "disposal_mandate"),
  panel("client.account.open", "Account", "account"),
  panel("client.notices.open", "Notices", "notices"),
  panel("notes.open", "Notes", "notes"),
  panel("legal.open", "Legal", "legal"),
  panel("shared.files.open", "Shared Files", "shared_files"),
  panel("shared.chat_files.open", "Chat Files", "shared_chat_files"),
  panel("chat.operations.open", "Actions", "chat_operations"),
];
/** Shown among the actions until mandates have a panel of their own. */
const createMandate = {
  id: CREATE_MANDATE,
  label: "Create a Property Mandate",
  panel_id: "chat_operations",
  mode: "confirm",
  house_modes: ["real_estate"],
};

const MOST_MEANT = 8;

const mayCreateMandates = ({ role }: Seat) => role === "client";

/** What a card is executed with; it comes under two names. */
const argumentsOf = (given: ReplyRecord) => ({ ...asRecord(given.args), ...asRecord(given.arguments) });

/** What a member can ask for, what they were proposed, and how it ended. */
export const capabilityRoutes: Routes = ({ members }, { store }) => {
  members.get("/ai/capabilities", ({ seat }) => ({
    version: 1,
    actor: { role: seat.role, sub: seat.account_id, account_id: seat.account_id, id: seat.ref },
    capabilities: mayCreateMandates(seat) ? [...capabilities, createMandate] : capabilities,
  }));

  // Which home a member means by a name. Clients know no other clients.
  members.get("/ai/capabilities/resolve-entity", ({ given }) => {
    const found = given.kind === "property" ? searchListings(store, asText(given.q), MOST_MEANT) : [];
    const matches = found.map(({ ref, title }) => ({ id: ref, ref, title }));
    const status = matches.length > 1 ? "multiple" : matches.length === 1 ? "single" : "none";
    return { status, match: status === "single" ? matches[0] : undefined, matches };
  });

  members.get("/ai/capabilities/proposals", ({ given, seat }) => {
    const { id } = requireConversation(store, seat, asText(given.conversation_id));
    const ofConversation = operations.of(store, seat).filter(({ conversation_id }) => conversation_id === id);
    return { proposals: ofConversation.map((operation) => receiptOf(store, operation)) };
  });

  members.post("/ai/capabilities/proposals", ({ given, seat }) => {
    const { capability_id, request_id } = given;
    if (capability_id !== CREATE_MANDATE || !mayCreateMandates(seat)) {
      throw new Refusal(404, "That workflow is not open to your account.");
    }
    if (!asText(request_id)) throw new Refusal(400, "A proposal needs the id of its request.");
    const proposal = {
      capability_id,
      request_id: asText(request_id),
      conversation_id: requireConversation(store, seat, asText(given.conversation_id)).id,
      arguments: asRecord(given.arguments),
    };
    return receiptOf(store, proposeOperation(store, seat.account_id, proposal));
  });

  members.get("/ai/capabilities/proposals/:id", ({ id, seat }) =>
    receiptOf(store, operations.require(store, id, seat)),
  );

  for (const verdict of ["confirm", "reject"] as const) {
    members.post(`/ai/capabilities/proposals/:id/${verdict}`, ({ id, given, seat, reply }) => {
      const operation = operations.require(store, id, seat);
      if (operation.status !== "approval_required") {
        const receipt = receiptOf(store, operation);
        return reply.status(409).send({ detail: "That was decided before.", ...receipt });
      }
      if (verdict === "reject") return receiptOf(store, operations.change(store, id, { status: "rejected" }));
      if (given.confirm !== true) throw new Refusal(400, "Only the member can confirm this.");
      return receiptOf(
        store,
        store.inTransaction(() => confirmOperation(store, operation)),
      );
    });
  }

  // An action card carries out what it proposes at once; the page asks one after the other.
  for (const path of ["/ai/tools/execute", "/ai/capabilities/execute"]) {
    members.post(path, ({ given, seat }) => {
      const operation = firstText(given, "operation_id", "capability_id", "tool_name");
      if (operation !== CREATE_MANDATE || !mayCreateMandates(seat)) {
        throw new Refusal(404, "The House has no such workflow for your account.");
      }
      if (given.confirmed !== true) throw new Refusal(400, "Only the member can confirm this.");
      const ending = takeOrderedEnding(store);
      if (ending)
        throw new Refusal(409, ending.detail || "The Desk is still working on this. Confirm it again shortly.");
      const key = asText(given.dedup_key) || crypto.randomUUID();
      const { id } = recordMandateWish(store, seat, key, argumentsOf(given));
      const target_desk = "real_estate_desk";
      return { ok: true, mandate_ref: id, entity_id: id, target_desk, record: { id, mandate_ref: id, target_desk } };
    });
  }
};

/** Lets the Desk say how the next operation ends. */
export const operationDeskRoutes: Routes = ({ anyone }, { store }) => {
  anyone.post("/operations/next", ({ given }) => {
    orderEnding(store, given.status);
    return {};
  });
};
