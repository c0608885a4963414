import { asNumber, asText, isRecord } from "../../session/replyFields";
import { asCount, asId, listOf, record } from "../../session/replyRecords";

/** A figure as the House wrote it, such as "-2.5"; "" for what is none. */
const asWritten = (value: unknown) => (asNumber(value) === undefined ? "" : String(value).trim());

const readMilestone = record({ milestone_name: asText, due_date: asText, amount_aed: asCount });

const readContract = record({
  id: asId,
  project_name: asText,
  unit_number: asId,
  community: asText,
  developer_name: asText,
  purchase_price_aed: asCount,
  valuation_state: asText,
  current_valuation_aed: asNumber,
  capital_gain_pct: asWritten,
  last_valuation_date: asText,
  construction_progress_pct: asWritten,
  next_milestone: (value) => (isRecord(value) ? readMilestone(value) : undefined),
  escrow_bank: asText,
  escrow_account: asId,
});
export type OffplanContract = ReturnType<typeof readContract>;

const readTotals = record({
  total_valuation_aed: asNumber,
  total_capital_gain_aed: asNumber,
  total_capital_gain_pct: asWritten,
});

/** The homes that a client has bought before they are built. */
export const readPortfolio = record({ contracts: listOf(readContract), totals: readTotals });
export type OffplanPortfolio = ReturnType<typeof readPortfolio>;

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
