import { houseRecords } from "../../session/loading/houseRecords";
import { askHouse } from "../../session/requests/askHouse";
import { asNumber, asRecord, asText, isRecord } from "../../session/requests/replyFields";
import { asCount, asId, listOf, record } from "../../session/requests/replyRecords";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** Something of the member's book has changed, such as by an operation that they have confirmed. */
    "zq:re-portfolio-updated": undefined;
  }
}

/** A figure as the House wrote it, such as "-2.5"; "" for what is none. */
const asWritten = (value: unknown) => (asNumber(value) === undefined ? "" : String(value).trim());

const readMilestone = record({ milestone_name: asText, due_date: asText, amount_aed: asCount, status: asText });

const readContract = record({
  id: asId,
  project_name: asText,
  unit_number: asId,
  unit_type: asText,
  size_sqft: asCount,
  community: asText,
  emirate: asText,
  developer_name: asText,
  purchase_price_aed: asCount,
  valuation_state: asText,
  current_valuation_aed: asNumber,
  stage_adjusted_valuation_aed: asNumber,
  ready_equivalent_value_aed: asNumber,
  capital_gain_pct: asWritten,
  last_valuation_date: asText,
  construction_progress_pct: asWritten,
  verified_progress_pct: asWritten,
  next_milestone: (value) => (isRecord(value) ? readMilestone(value) : undefined),
  escrow_bank: asText,
  escrow_account: asId,
});
export type OffplanContract = ReturnType<typeof readContract>;

const readTotals = record({
  /** All that the client has; the list may hold fewer. */
  contract_count: asNumber,
  total_valuation_aed: asNumber,
  total_capital_gain_aed: asNumber,
  total_capital_gain_pct: asWritten,
});

/** The homes that a client has bought before they are built. */
export const readPortfolio = record({ contracts: listOf(readContract), totals: readTotals });
export type OffplanPortfolio = ReturnType<typeof readPortfolio>;

async function askForPortfolio(query: string, request: { signal: AbortSignal; apiBase?: string }) {
  const reply = await askHouse(`/offplan/portfolio${query}`, request);
  // What can't be read is not the same as none.
  if (!Array.isArray(asRecord(reply).contracts)) throw new Error();
  return readPortfolio(reply);
}

/** A client's first dozen, by the client's id. */
export const clientOffplan = houseRecords(
  (clientId, signal) => askForPortfolio(`?customer_id=${encodeURIComponent(clientId)}&summary=1&limit=12`, { signal }),
  ["zq:re-portfolio-updated"],
);

/** All that the signed-in seat has, by the address of the back end. */
export const ownOffplan = houseRecords(
  (apiBase, signal) => askForPortfolio("", { signal, apiBase }),
  ["zq:re-portfolio-updated"],
);

const readLaunch = record({
  id: asId,
  project_name: asText,
  community: asText,
  developer_name: asText,
  notes: asText,
});
export const readLaunches = listOf(readLaunch);

/** What the contract's home is worth, when the House could value it. */
export const valuationOf = ({ valuation_state, current_valuation_aed }: OffplanContract) =>
  valuation_state === "available" ? current_valuation_aed : undefined;

/** A gain as the member reads it: "+8.6%", "-2.5%". */
export const isGain = (percent: string) => Number(percent) >= 0;
export const percentText = (percent: string) => `${isGain(percent) ? "+" : ""}${percent}%`;
