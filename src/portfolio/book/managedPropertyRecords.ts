import { asNumber, asText, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asId, asTrue, listOf, maybeId, maybeText, record } from "../../session/requests/replyRecords";

const readLease = record({
  id: asId,
  tenant_name: asText,
  annual_rent_aed: asCount,
  ejari_number: asId,
  lease_start: asText,
  lease_expiry: asText,
});
export type LeaseInfo = ReturnType<typeof readLease>;

/** A tenancy as it is recorded. */
export interface PropertyLease {
  tenant_name: string;
  annual_rent_aed: number;
  ejari_number: string;
  lease_start: string;
  lease_expiry: string;
  cheques_count: number;
  generate_cheques: boolean;
}

/** An instalment of a home that is being built. */
const readMilestone = record({
  id: asId,
  milestone_name: asText,
  percentage_of_spa: asCount,
  amount_aed: asCount,
  due_date: asText,
  construction_trigger: maybeText,
  status: asText,
  paid_at: maybeText,
});
export type SpaMilestone = ReturnType<typeof readMilestone>;

const readFinancing = record({
  mortgaged: asTrue,
  debt_outstanding_aed: asCount,
  lender_name: asText,
  interest_rate_pct: asCount,
});

/** One of a member's holdings. What the House doesn't say stays undefined, for a change says only what has changed. */
const readers = {
  title: asText,
  project_name: asText,
  area: asText,
  unit_number: asId,
  category: asText,
  archived: asTrue,
  spv_entity: asText,
  size_sqft: asCount,
  bedrooms: asCount,
  acquisition_price_aed: asCount,
  acquisition_date: asText,
  current_valuation_aed: asNumber,
  valuation_aed: asNumber,
  stage_adjusted_valuation_aed: asNumber,
  market_rent_aed: asNumber,
  construction_progress_pct: asNumber,
  developer_name: asText,
  escrow_bank: asText,
  escrow_account: asId,
  anticipated_handover_date: asText,
  occupancy_status: asText,
  lease_info: (value: unknown) => (isRecord(value) ? readLease(value) : undefined),
  /** Takes the place of `lease_info`, which counts today. */
  next_lease: (value: unknown) => (isRecord(value) ? readLease(value) : undefined),
  financing: (value: unknown) => (isRecord(value) ? readFinancing(value) : undefined),
  milestones: listOf(readMilestone),
  deed_doc_id: maybeId,
  /** The transaction room that it was taken in from. */
  room_id: maybeId,
} as const;

const readWhole = record({ id: asId, ...readers });
export type ManagedProperty = ReturnType<typeof readWhole>;

export const readManagedProperty = (value: unknown): ManagedProperty => {
  const property = readWhole(value);
  return { ...property, id: property.id || firstId(isRecord(value) ? value : {}, "property_id") };
};

/** A holding with what a reply says of it: an answer to a change names only what has changed. */
export function withChanges(property: ManagedProperty, changes: ReplyRecord): ManagedProperty {
  const changed = readManagedProperty(changes);
  const told = Object.keys(readers).filter((name) => name in changes) as (keyof typeof readers)[];
  return { ...property, ...Object.fromEntries(told.map((name) => [name, changed[name]])) };
}

/** These ids name holdings; others name rooms, disposals and signatures. */
export const isManagedPropertyId = (id: string) => /^(cprop|prp)-/i.test(id);

const readObligation = record({ due_date: asText, kind: asText, title: asText, amount_aed: asCount });

/** The whole book in figures. What isn't known is no zero. */
export const readPortfolioSummary = record({
  total_gav_aed: asNumber,
  unrealized_gain_aed: asNumber,
  unrealized_gain_pct: asNumber,
  net_equity_aed: asNumber,
  blended_ltv_pct: asNumber,
  weighted_net_yield_pct: asNumber,
  weighted_gross_yield_pct: asNumber,
  /** What falls due within ninety days. */
  upcoming_90d: listOf(readObligation),
});
export type PortfolioSummary = ReturnType<typeof readPortfolioSummary>;
