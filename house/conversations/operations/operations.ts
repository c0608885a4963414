import { asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { findSeat, type Seat } from "../../accounts";
import type { Capability, OperationWork } from "../../domain";
import { jsonRecords, type Kept } from "../../jsonRecords";
import { movesOf } from "../../moves";
import { tell } from "../../notifications/notifications";
import { Refusal } from "../../refusal";
import type { House } from "../../sessions";
import type { Store } from "../../store";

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

type Domains = Pick<House, "domains" | "store">;

/** What a seat can ask for. */
export const capabilitiesFor = ({ domains, store }: Domains, seat: Seat): Capability[] =>
  domains.flatMap(({ capabilities = [] }) => capabilities).filter(({ isFor }) => isFor?.(seat, store) ?? true);

/** What a seat may have done under that name. */
export const findWork = (house: Domains, seat: Seat, id: string): OperationWork | undefined =>
  capabilitiesFor(house, seat).find((capability) => capability.id === id)?.operation;

/** Where its member finds what it writes. */
const panelOf = ({ domains }: Domains, { capability_id }: Operation): string | undefined =>
  domains.flatMap(({ capabilities = [] }) => capabilities).find(({ id }) => id === capability_id)?.panel_id;

/** What a proposed operation does. */
function workOf(house: House, { account_id, capability_id }: Kept<Operation>): OperationWork {
  const seat = findSeat(house.store, account_id);
  const work = seat && findWork(house, seat, capability_id);
  if (!work) throw new Refusal(410, "The House no longer has that workflow.");
  return work;
}

export function proposeOperation(
  house: House,
  seat: Seat,
  proposal: Pick<Operation, "capability_id" | "conversation_id" | "request_id" | "arguments">,
): Kept<Operation> {
  const { store } = house;
  const work = findWork(house, seat, proposal.capability_id);
  if (!work) throw new Refusal(404, "That workflow is not open to your account.");
  const known = operations.of(store, seat).find((each) => each.request_id === proposal.request_id);
  if (known) return known;
  work.check(proposal.arguments);
  return operations.create(store, { ...proposal, account_id: seat.account_id, status: "approval_required" });
}

/** An operation as the page verifies it. Only one that succeeded has a record. */
export function receiptOf(house: House, operation: Kept<Operation>): object {
  const { store } = house;
  const { id, account_id, request_id, capability_id, status, detail } = operation;
  const { summary, entity_type, find } = workOf(house, operation);
  const receipt = { id, capability_id, status, summary, arguments: operation.arguments };
  const record = status === "succeeded" && find(store, { account_id }, request_id);
  if (!record) return { ...receipt, ...(detail && { detail }) };
  return { ...receipt, record: { entity_type, ...record } };
}

/** How an operation ends other than well, and what its member reads. */
export const endings = {
  refused: (noun: string) => `The Desk cannot take on this ${noun}. Nothing was recorded.`,
  failed: (noun: string) => `The ${noun} could not be recorded. Please send the request again.`,
  running: () => "",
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
export function takeOrderedEnding(
  store: Store,
  { noun }: Pick<OperationWork, "noun">,
): { status: Ending; detail: string } | undefined {
  const ending = orderedEnding(store);
  store.writeSetting(ORDERED, "");
  return isEnding(ending) ? { status: ending, detail: endings[ending](noun) } : undefined;
}

/** Carries out what the member has confirmed. */
export function confirmOperation(house: House, operation: Kept<Operation>): Kept<Operation> {
  const { store } = house;
  const work = workOf(house, operation);
  const ordered = takeOrderedEnding(store, work);
  if (ordered) return operations.change(store, operation.id, ordered);
  work.carryOut(store, operation, operation.request_id, operation.arguments);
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
        const { noun, entity_type, carryOut } = workOf(house, operation);
        const { id } = carryOut(house.store, operation, operation.request_id, operation.arguments);
        tell(house, operation.account_id, {
          title: `Your ${noun} is recorded`,
          body: `The Desk has recorded it as ${id}.`,
          event_type: `${noun}.recorded`,
          category: "offers_transactions",
          target_panel_id: panelOf(house, operation),
          entity_type,
          entity_id: id,
        });
      },
    },
    fail: {
      from: ["running"],
      to: "failed",
      effect: (house, operation) => {
        const { noun } = workOf(house, operation);
        const detail = endings.failed(noun);
        operations.change(house.store, operation.id, { detail });
        tell(house, operation.account_id, {
          title: `Your ${noun} is not recorded`,
          body: detail,
          event_type: `${noun}.failed`,
          category: "offers_transactions",
          target_panel_id: panelOf(house, operation),
        });
      },
    },
  },
});
