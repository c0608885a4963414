/*
 * Fills one client's book with homes that are finished, let, archived or mere plots, and gives one
 * of her off-plan homes an overdue instalment. Each draft passes through readHolding and
 * enterHolding, while leaseOf turns day counts into dates. The last step looks for Acacia Rise
 * among her off-plan homes, so seedManagedProperties has to run first; otherwise that step is
 * silently skipped. Lease dates and the overdue date are reckoned from today, so the leases are
 * running whenever the book is seeded.
 */
import type { ReplyRecord } from "../../src/session/requests/replyFields";
import { addDays } from "../../src/ui/formats/houseTime";
import { findSeatByCode } from "../accounts";
import type { Store } from "../store";
import { enterHolding } from "./book";
import { blankLease, readHolding } from "./holdingTerms";
import { type Lease, managedProperties, offplanOf, today } from "./managedProperties";

const office = "Haddad Family Office";
const gulf = "Haddad Gulf Properties Ltd";

interface Draft {
  /**
   * Loosely typed, as it is input for readHolding, which makes the holding's terms of it. A
   * misspelt field here is not caught by the compiler.
   */
  home: ReplyRecord;
  /** Since how many days it has been let, and for how long. */
  lease?: Partial<Lease> & { since: number; days: number };
}

/** Homes without a valuation of their own get the register's. */
const laylasBook: readonly Draft[] = [
  {
    home: {
      title: "Villa 7, Lakeside Sector",
      project_name: "Lakeside Sector",
      area: "Emirates Hills",
      unit_number: "7",
      size_sqft: 4100,
      bedrooms: 4,
      acquisition_price_aed: 11_200_000,
      acquisition_date: "2019-04-14",
      occupancy_status: "owner_occupied",
    },
  },
  {
    home: {
      title: "Opera Court 2406",
      project_name: "Opera Court",
      area: "Downtown Dubai",
      unit_number: "2406",
      size_sqft: 1480,
      bedrooms: 2,
      acquisition_price_aed: 3_150_000,
      acquisition_date: "2021-09-02",
      spv_entity: gulf,
      financing: {
        mortgaged: true,
        debt_outstanding_aed: 1_640_000,
        lender_name: "Gulf Crescent Bank",
        interest_rate_pct: 4.65,
      },
    },
    lease: {
      ...{ tenant_name: "Amara Lindqvist", annual_rent_aed: 215_000, ejari_number: "0120-778-4431" },
      ...{ since: 313, days: 365, cheques_count: 4 },
    },
  },
  {
    home: {
      title: "Coral Terraces 703",
      project_name: "Coral Terraces",
      area: "Palm Jumeirah",
      unit_number: "703",
      size_sqft: 2480,
      bedrooms: 3,
      acquisition_price_aed: 7_200_000,
      acquisition_date: "2022-02-17",
      spv_entity: office,
    },
    lease: {
      ...{ tenant_name: "North Pier Shipping", annual_rent_aed: 420_000, ejari_number: "0120-911-2087" },
      ...{ since: 75, days: 730, cheques_count: 4 },
    },
  },
  {
    home: {
      title: "Frond House 12",
      project_name: "Frond House",
      area: "Palm Jumeirah",
      unit_number: "12",
      size_sqft: 5600,
      bedrooms: 4,
      acquisition_price_aed: 15_400_000,
      acquisition_date: "2020-10-28",
      spv_entity: office,
    },
    lease: {
      ...{ tenant_name: "The Varga family", annual_rent_aed: 1_050_000, ejari_number: "0120-640-1195" },
      ...{ since: 140, days: 365, cheques_count: 1 },
    },
  },
  {
    home: {
      title: "Ironwood Court 1108",
      project_name: "Ironwood Court",
      area: "Business Bay",
      unit_number: "1108",
      size_sqft: 1460,
      acquisition_price_aed: 2_180_000,
      acquisition_date: "2021-03-09",
      current_valuation_aed: 2_950_000,
      spv_entity: office,
    },
  },
  {
    home: {
      title: "Plot 41, Montgomery Rise",
      project_name: "Montgomery Rise",
      area: "Emirates Hills",
      unit_number: "41",
      category: "land",
      size_sqft: 6800,
      acquisition_price_aed: 7_600_000,
      acquisition_date: "2023-06-21",
      current_valuation_aed: 9_400_000,
      spv_entity: gulf,
    },
  },
  {
    home: {
      title: "Sky Quarter 1502",
      project_name: "Sky Quarter",
      area: "Al Reem Island",
      unit_number: "1502",
      size_sqft: 980,
      bedrooms: 1,
      acquisition_price_aed: 1_050_000,
      acquisition_date: "2018-11-05",
      current_valuation_aed: 1_240_000,
      spv_entity: office,
      archived: true,
    },
  },
];

/** All else that the first client owns, and an instalment of hers that is overdue. */
export function seedManagedBook(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  // A store without this client's seat is left as it is.
  if (!layla) return;
  for (const { home, lease } of laylasBook) {
    // Stays undefined for a home that isn't let, and enterHolding then gets no lease at all.
    const lease_info = lease && leaseOf(lease);
    // The default category stands before the spread, so a draft's own one wins: the plot stays
    // "land", and the other homes become "completed".
    enterHolding(store, layla, readHolding({ category: "completed", ...home }), lease_info && { lease_info });
  }
  const late = offplanOf(store, layla).find(({ project_name }) => project_name === "Acacia Rise");
  // A missing home yields an empty list, so signing is undefined and the next line returns.
  const [signing, ...later] = late?.milestones ?? [];
  if (!late || !signing) return;
  const due_date = addDays(today(), -9);
  // Copying the signing step carries over its share and amount, 10% and 169,000 for a price of
  // 1,690,000. Only the name, date and status differ.
  const overdue = { ...signing, milestone_name: "Podium complete", due_date, status: "overdue" as const };
  // The list is replaced whole, so the existing steps are written back too. The overdue one goes
  // second, which keeps the dates rising: signing 410 days ago, this one 9 days ago, the next in
  // 61 days.
  managedProperties.change(store, late.id, { milestones: [signing, overdue, ...later] });
}

/**
 * A lease let since 313 days for 365 began 313 days ago and ends 52 days from now. To be still
 * running, a draft needs more days than since.
 */
function leaseOf({ since, days, ...lease }: NonNullable<Draft["lease"]>): Lease {
  const lease_start = addDays(today(), -since);
  // Later spreads win: the draft's fields replace the blank ones, and the computed dates replace
  // both. The day counts were taken out above, so they never reach the stored lease.
  return { ...blankLease(0), ...lease, lease_start, lease_expiry: addDays(lease_start, days) };
}
