/*
 * Stores three homes under construction and one followed launch for a single client. The homes
 * come from laylasHomes as drafts, with tenths laying out their instalments, and
 * seedManagedProperties adds the fields that all of them share or that follow from the draft. They
 * are written straight to the store without passing through readHolding, so a draft must be
 * complete and consistent in itself. The off-plan tests and seedManagedBook rely on these names
 * and figures.
 */
import { findSeatByCode } from "../accounts";
import { isoIn, type Store } from "../store";
import {
  type ManagedProperty,
  type Milestone,
  managedProperties,
  trackedLaunches,
  unleveraged,
} from "./managedProperties";

/**
 * Days go to isoIn as minutes, 24 days as 34,560, and negative ones lie in the past. The first ten
 * characters keep the date without the time.
 */
const dayIn = (days: number) => isoIn(days * 24 * 60).slice(0, 10);

/** The House values what it keeps at the end of each quarter. */
function lastQuarterEnd(): string {
  const now = new Date();
  // Day 0 of a month is the last day of the month before. In May the quarter's first month is
  // April, which gives 31 March; in January it gives 31 December of the previous year. Using UTC
  // throughout keeps a local time zone from shifting the day.
  return new Date(Date.UTC(now.getUTCFullYear(), Math.floor(now.getUTCMonth() / 3) * 3, 0)).toISOString().slice(0, 10);
}

/** A tenth of the price each. */
const tenths = (price: number, ...steps: [name: string, day: string, status?: Milestone["status"]][]): Milestone[] =>
  steps.map(([milestone_name, due_date, status = "upcoming"], at) => ({
    id: `step-${at + 1}`,
    milestone_name,
    percentage_of_spa: 10,
    amount_aed: price / 10,
    due_date,
    status,
  }));

/**
 * The omitted fields are set when the home is stored. A field newly required in ManagedProperty
 * must be added to every draft or to that call.
 */
type Draft = Omit<
  ManagedProperty,
  "title" | "category" | "archived" | "valuation_date" | "developer_name" | "spv_entity" | "financing" | "cashflows"
>;

/**
 * A function rather than a constant, so the dates are reckoned at seeding and not on import. The
 * homes cover a gain, a loss and no valuation; the last also has a step without a due date.
 */
const laylasHomes = (): Draft[] => [
  {
    project_name: "Creek Lanterns",
    area: "Dubai Creek Harbour",
    unit_number: "1804",
    size_sqft: 1790,
    bedrooms: 3,
    acquisition_price_aed: 3_850_000,
    acquisition_date: dayIn(-260),
    current_valuation_aed: 4_180_000,
    construction_progress_pct: 38,
    escrow_bank: "First Dune Bank",
    escrow_account: "204-88",
    anticipated_handover_date: "2028-06-30",
    milestones: tenths(
      3_850_000,
      ["Signing", dayIn(-260), "paid"],
      ["Structure complete", dayIn(24)],
      ["Handover", "2028-06-30"],
    ),
  },
  {
    project_name: "Acacia Rise",
    area: "Dubai Hills Estate",
    unit_number: "907",
    size_sqft: 690,
    bedrooms: 1,
    acquisition_price_aed: 1_690_000,
    acquisition_date: dayIn(-410),
    current_valuation_aed: 1_640_000,
    construction_progress_pct: 71,
    escrow_bank: "First Dune Bank",
    escrow_account: "311-02",
    anticipated_handover_date: "2027-12-31",
    milestones: tenths(
      1_690_000,
      ["Signing", dayIn(-410), "paid"],
      ["Façade closed", dayIn(61)],
      ["Handover", "2027-12-31"],
    ),
  },
  {
    project_name: "Circle Nine",
    area: "Jumeirah Village Circle",
    unit_number: "412",
    size_sqft: 1180,
    bedrooms: 2,
    acquisition_price_aed: 1_480_000,
    acquisition_date: dayIn(-130),
    current_valuation_aed: null,
    construction_progress_pct: null,
    escrow_bank: "Gulf Crescent Bank",
    escrow_account: "0142-7781",
    anticipated_handover_date: "2028-03-31",
    milestones: tenths(1_480_000, ["Signing", dayIn(-130), "paid"], ["Foundations complete", ""]),
  },
];

/** What is being built for the first client, and what she keeps an eye on. */
export function seedManagedProperties(store: Store): void {
  const account_id = findSeatByCode(store, "ZQ-LAYLA-FAMILY")?.account_id;
  if (!account_id) return;
  for (const home of laylasHomes()) {
    // A home without a valuation gets an empty valuation date, so no date stands beside a missing
    // figure.
    managedProperties.create(store, {
      ...home,
      account_id,
      title: `${home.project_name} ${home.unit_number}`,
      category: "off_plan",
      archived: false,
      valuation_date: home.current_valuation_aed === null ? "" : lastQuarterEnd(),
      developer_name: `${home.project_name} Developments`,
      spv_entity: "",
      financing: unleveraged,
      cashflows: [],
    });
  }
  trackedLaunches.create(store, {
    account_id,
    project_name: "The Lantern",
    community: "Dubai Marina",
    developer_name: "The Lantern Developments",
    notes: "The penthouses come last; the House asks for the first choice.",
  });
}
