import type { Seat } from "../accounts";
import { jsonRecords } from "../jsonRecords";
import type { Store } from "../store";

/** A part of an off-plan home's price, due when the building has come so far. */
export interface Milestone {
  id: string;
  milestone_name: string;
  percentage_of_spa: number;
  amount_aed: number;
  /** "" until the developer has announced the day. */
  due_date: string;
  status: "upcoming" | "paid" | "overdue";
}

/** A property that a client owns, or that is being built for them. */
export interface ManagedProperty {
  title: string;
  project_name: string;
  area: string;
  unit_number: string;
  category: "completed" | "off_plan" | "land";
  archived: boolean;
  size_sqft: number;
  bedrooms: number;
  acquisition_price_aed: number;
  acquisition_date: string;
  /** What the House holds it to be worth; null while there are too few sales to compare it with. */
  current_valuation_aed: number | null;
  valuation_date: string;
  /** Null while nobody has verified it. */
  construction_progress_pct: number | null;
  developer_name: string;
  escrow_bank: string;
  escrow_account: string;
  anticipated_handover_date: string;
  milestones: Milestone[];
}

export const managedProperties = jsonRecords<ManagedProperty>("property", "PRP-1001");

/** A new development that a client keeps an eye on. */
interface TrackedLaunch {
  project_name: string;
  community: string;
  developer_name: string;
  notes: string;
}

export const trackedLaunches = jsonRecords<TrackedLaunch>("launch");

/** What is being built for a client. */
export const offplanOf = (store: Store, seat: Pick<Seat, "account_id">) =>
  managedProperties.of(store, seat).filter(({ category, archived }) => category === "off_plan" && !archived);

/** What the client pays next; one that is overdue comes first, one without a day last. */
export const nextMilestone = ({ milestones }: Pick<ManagedProperty, "milestones">) =>
  milestones
    .filter(({ status }) => status !== "paid")
    .sort((one, other) => (one.due_date || "9").localeCompare(other.due_date || "9"))[0];

/** In per cent with one decimal. */
export const gainOn = (paid: number, worth: number) => Math.round(((worth - paid) / paid) * 1000) / 10;
