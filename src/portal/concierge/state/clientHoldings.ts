import { askHouse } from "../../../session/askHouse";
import { asNumber, asRecord, asText } from "../../../session/replyFields";
import { asCount, asId, listOf, maybeText, record } from "../../../session/replyRecords";

const readContract = record({
  project_name: maybeText,
  community: maybeText,
  emirate: maybeText,
  unit_type: maybeText,
  unit_number: asId,
  size_sqft: asCount,
  purchase_price_aed: asCount,
  construction_progress_pct: asNumber,
  verified_progress_pct: asNumber,
  stage_adjusted_valuation_aed: asNumber,
  ready_equivalent_value_aed: asNumber,
  current_valuation_aed: asNumber,
  escrow_bank: maybeText,
  escrow_account: asId,
  next_milestone: record({ milestone_name: maybeText, status: maybeText }),
});
export type OffplanContract = ReturnType<typeof readContract>;

export const readOffplan = record({
  contracts: listOf(readContract),
  /** All that the client has; the list may hold fewer. */
  total: (_value, { totals }) => asNumber(asRecord(totals).contract_count),
});

const readRoom = record({ id: asId, status: asText, project: maybeText, community: maybeText });
export type HeldRoom = ReturnType<typeof readRoom>;

const readDisposal = record({
  id: asId,
  status: asText,
  building: maybeText,
  unit_no: asId,
  community: maybeText,
  beds: asId,
  size_sqft: asCount,
});
export type HeldDisposal = ReturnType<typeof readDisposal>;

export type Held<Value> = Value | "loading" | "unreadable";

/** What the client owns, buys and sells, as far as the House has answered. */
export interface ClientHoldings {
  offplan: Held<ReturnType<typeof readOffplan>>;
  /** Where purchases take their course; a signed one is a holding. */
  rooms: Held<readonly HeldRoom[]>;
  disposals: Held<readonly HeldDisposal[]>;
}

export const HOLDINGS_LOADING: ClientHoldings = { offplan: "loading", rooms: "loading", disposals: "loading" };

/** Asks for the client's holdings, all at once. `change` gets each as it arrives, until the signal ends it. */
export async function loadClientHoldings(
  clientId: string,
  change: (holdings: Partial<ClientHoldings>) => void,
  signal: AbortSignal,
): Promise<void> {
  const client = encodeURIComponent(clientId);
  async function load<Name extends keyof ClientHoldings>(
    name: Name,
    path: string,
    read: (reply: unknown) => ClientHoldings[Name],
  ): Promise<void> {
    const value = await askHouse(path, { signal }).then(read, () => "unreadable" as const);
    if (!signal.aborted) change({ [name]: value });
  }
  const entriesOf =
    <Entry>(readEntry: (value: unknown) => Entry) =>
    (reply: unknown) =>
      Array.isArray(reply) ? reply.map(readEntry) : "unreadable";
  await Promise.all([
    load("offplan", `/offplan/portfolio?customer_id=${client}&summary=1&limit=12`, (reply) =>
      Array.isArray(asRecord(reply).contracts) ? readOffplan(reply) : "unreadable",
    ),
    load("rooms", `/client/rooms/${client}`, entriesOf(readRoom)),
    load("disposals", `/client/disposals/${client}`, entriesOf(readDisposal)),
  ]);
}
