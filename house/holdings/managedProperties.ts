import { houseDayAndTime } from "../../src/ui/formats/houseTime";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Store } from "../store";

/** A part of an off-plan home's price, due when the building has come so far. */
export interface Milestone {
  /** Tells its home, too. */
  id: string;
  milestone_name: string;
  percentage_of_spa: number;
  amount_aed: number;
  /** "" until the developer has announced the day. */
  due_date: string;
  construction_trigger?: string;
  status: "upcoming" | "paid" | "overdue";
  paid_at?: string;
}

export interface Lease {
  id: string;
  tenant_name: string;
  annual_rent_aed: number;
  ejari_number: string;
  /** "" where nobody has said. */
  lease_start: string;
  lease_expiry: string;
  /** In how many cheques the rent is paid; 0 for none that the House draws up. */
  cheques_count: number;
}

interface Financing {
  mortgaged: boolean;
  debt_outstanding_aed: number;
  lender_name?: string;
  interest_rate_pct: number;
}

/** What a property costs or brings beside its rent and its price. */
export interface CashflowEntry {
  kind: string;
  title: string;
  amount_aed: number;
  due_date: string;
  status: string;
}

/** A property that a client owns, or that is being built for them. */
export interface ManagedProperty {
  title: string;
  project_name: string;
  area: string;
  unit_number: string;
  category: "completed" | "off_plan" | "land";
  archived: boolean;
  /** The company that holds it; "" for the client themselves. */
  spv_entity: string;
  size_sqft: number;
  bedrooms: number;
  acquisition_price_aed: number;
  acquisition_date: string;
  /** What the House holds it to be worth; null while it can't be valued. */
  current_valuation_aed: number | null;
  valuation_date: string;
  /** Null while nobody has verified it. */
  construction_progress_pct: number | null;
  developer_name: string;
  escrow_bank: string;
  escrow_account: string;
  anticipated_handover_date: string;
  milestones: Milestone[];
  /** Of a finished home. */
  occupancy_status?: "tenanted" | "vacant" | "owner_occupied";
  /** The last that was recorded; only of one that is let. Which one counts today, `leasesOf` tells. */
  lease_info?: Lease;
  /** The one that still runs where `lease_info` is the next. */
  running_lease?: Lease;
  financing: Financing;
  cashflows: CashflowEntry[];
  deed_doc_id?: string;
  /** The transaction room in which it was bought. */
  room_id?: string;
  /** Its client has struck it out. */
  deleted?: true;
}

type Holding = Kept<ManagedProperty>;

export const today = () => houseDayAndTime(new Date()).day;

/** The lease that counts today, and the one that takes its place. */
export const leasesOf = ({ lease_info: last, running_lease: running }: ManagedProperty): Lease[] => [
  ...(running && running.lease_expiry > today() ? [running] : []),
  ...(last ? [last] : []),
];

export const unleveraged: Financing = { mortgaged: false, debt_outstanding_aed: 0, interest_rate_pct: 0 };

/** Older Houses keep homes that are being built and nothing else, with milestones that are named alike in each. */
function whole(property: Holding): Holding {
  const day = today();
  const milestones = property.milestones.map((milestone, at): Milestone => {
    const isLate = milestone.due_date !== "" && milestone.due_date < day;
    const status = milestone.status === "paid" ? "paid" : isLate ? "overdue" : "upcoming";
    return { ...milestone, id: `${property.id}-M${at + 1}`, status };
  });
  const { spv_entity = "", financing = unleveraged, cashflows = [] } = property;
  return { ...property, spv_entity, financing, cashflows, milestones };
}

const records = jsonRecords("property", "PRP-1001", whole);

export const managedProperties = {
  ...records,
  of: (store: Store, seat: Pick<Seat, "account_id">) => records.of(store, seat).filter(({ deleted }) => !deleted),
  all: (store: Store) => records.all(store).filter(({ deleted }) => !deleted),

  /** The property, which must exist; with a seat it must be that seat's. */
  require(store: Store, id: string, seat?: Pick<Seat, "account_id">): Holding {
    const property = records.require(store, id, seat);
    if (property.deleted) throw new Refusal(404, "That property is no longer there.");
    return property;
  },
};

/** A new development that a client keeps an eye on. */
interface TrackedLaunch {
  project_name: string;
  community: string;
  developer_name: string;
  notes: string;
}

export const trackedLaunches = jsonRecords<TrackedLaunch>("launch");

export const isBeingBuilt = ({ category, archived }: ManagedProperty) => category === "off_plan" && !archived;

/** What is being built for a client. */
export const offplanOf = (store: Store, seat: Pick<Seat, "account_id">) =>
  managedProperties.of(store, seat).filter(isBeingBuilt);

/** What is still owed to the developer, also where that outlasts the handover. */
export const unpaidOf = ({ milestones }: Pick<ManagedProperty, "milestones">) =>
  milestones.filter(({ status }) => status !== "paid");

/** What the client pays next; one that is overdue comes first, one without a day last. */
export const nextMilestone = (property: Pick<ManagedProperty, "milestones">) =>
  unpaidOf(property).sort((one, other) => (one.due_date || "9").localeCompare(other.due_date || "9"))[0];

/** In per cent with one decimal; none on what was free, or of which nobody said the price. */
export const gainOn = (paid: number, worth: number) => (paid ? Math.round(((worth - paid) / paid) * 1000) / 10 : 0);

/** What it counts for in the book: a home that can't be valued stands there at the price paid. */
export const worthOf = ({ current_valuation_aed, acquisition_price_aed }: ManagedProperty) =>
  current_valuation_aed ?? acquisition_price_aed;

export const nameOf = ({ title, project_name }: Pick<ManagedProperty, "title" | "project_name">) =>
  title || project_name;
