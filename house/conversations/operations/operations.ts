import { asText, type ReplyRecord } from "../../../src/session/replyFields";
import { findSeat } from "../../accounts";
import { jsonRecords, type Kept } from "../../jsonRecords";
import { mandatesOf, readMandateWish, recordMandateWish } from "../../mandates/mandates";
import { movesOf } from "../../moves";
import { tell } from "../../notifications";
import { Refusal } from "../../refusal";
import type { Store } from "../../store";

export const CREATE_MANDATE = "client.mandate.create";

/** What a member was proposed to have done, and how that ended. */
export interface Operation {
  capability_id: string;
  conversation_id: string;
  /** The page's own id of the request; the same one again is the same operation. */
  request_id: string;
  arguments: ReplyRecord;
  status: "approval_required" | "running" | "succeeded" | "failed" | "refused" | "rejected";
  /** Why it failed or was refused. */
  detail?: string;
}

export const operations = jsonRecords<Operation>("operation", "OP-5001");

export function proposeOperation(
  store: Store,
  accountId: string,
  proposal: Pick<Operation, "capability_id" | "conversation_id" | "request_id" | "arguments">,
): Kept<Operation> {
  const known = operations.of(store, { account_id: accountId }).find((each) => each.request_id === proposal.request_id);
  if (known) return known;
  readMandateWish(proposal.arguments);
  return operations.create(store, { ...proposal, account_id: accountId, status: "approval_required" });
}

/** An operation as the page verifies it. Only one that succeeded has a record. */
export function receiptOf(store: Store, { id, account_id, request_id, ...operation }: Kept<Operation>): object {
  const { capability_id, status, detail } = operation;
  const mandate = mandatesOf(store, { account_id }).find(({ key }) => key === request_id);
  const receipt = { id, capability_id, status, summary: "Create a property mandate", arguments: operation.arguments };
  if (status !== "succeeded" || !mandate) return { ...receipt, ...(detail && { detail }) };
  const { brief, cls, budget_max, created_at } = mandate;
  const client = findSeat(store, account_id)?.ref;
  const record = {
    id: mandate.id,
    status: mandate.status,
    brief,
    cls,
    budget_max,
    ts: `${created_at.slice(0, 16)}Z`,
    client_ref: client,
  };
  return { ...receipt, record: { entity_type: "client_mandate", ...record } };
}

/** How an operation ends other than well, and what its member reads. */
export const endings = {
  refused: "The Desk cannot take on this mandate. Nothing was recorded.",
  failed: "The mandate could not be recorded. Please send the request again.",
  running: "",
};
type Ending = keyof typeof endings;
const isEnding = (text: string): text is Ending => Object.hasOwn(endings, text);

const ORDERED = "next operation";

/** How the next confirmed operation or card ends; "" leaves it to succeed. */
export const orderedEnding = (store: Store) => store.readSetting(ORDERED);

export function orderEnding(store: Store, given: unknown): void {
  const ending = asText(given);
  if (ending && !isEnding(ending)) throw new Refusal(400, `An operation ends ${Object.keys(endings).join(", ")}.`);
  store.writeSetting(ORDERED, ending);
}

/** What the Desk has ordered for the operation that ends now; undefined when it may succeed. */
export function takeOrderedEnding(store: Store): { status: Ending; detail: string } | undefined {
  const ending = orderedEnding(store);
  store.writeSetting(ORDERED, "");
  return isEnding(ending) ? { status: ending, detail: endings[ending] } : undefined;
}

/** Carries out what the member has confirmed. */
export function confirmOperation(store: Store, operation: Kept<Operation>): Kept<Operation> {
  const ordered = takeOrderedEnding(store);
  if (ordered) return operations.change(store, operation.id, ordered);
  recordMandateWish(store, operation, operation.request_id, operation.arguments);
  return operations.change(store, operation.id, { status: "succeeded" });
}

/** The Desk ends what is still running. */
export const operationMoves = movesOf({
  path: "operations",
  title: "Operations",
  records: operations,
  entry: ({ id, capability_id, arguments: given }) => ({
    title: id,
    line: capability_id,
    facts: { brief: asText(given.brief) },
  }),
  moves: {
    complete: {
      from: ["running"],
      to: "succeeded",
      effect: (house, operation) => {
        const { id } = recordMandateWish(house.store, operation, operation.request_id, operation.arguments);
        tell(house, operation.account_id, {
          title: "Your mandate is recorded",
          body: `The Desk has recorded it as ${id}.`,
          event_type: "mandate.recorded",
          category: "offers_transactions",
          entity_type: "client_mandate",
          entity_id: id,
        });
      },
    },
    fail: {
      from: ["running"],
      to: "failed",
      effect: ({ store }, { id }) => void operations.change(store, id, { detail: endings.failed }),
    },
  },
});
