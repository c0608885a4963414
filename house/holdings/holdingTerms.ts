/*
 * Turns what a request says of a property, lease, instalment or cashflow into checked terms, or
 * refuses it. Each `record` names a reader for every field; a reader gets the field's value and,
 * where it needs them, the other fields given. The exported functions then check what a single
 * field can't show, such as the order of two dates. Nothing is stored here, and the ids of leases
 * and milestones are left to others, except in `blankLease`.
 */
import { asRecord, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { asId, asTrue, record } from "../../src/session/requests/replyRecords";
import { askedDay } from "../askedDay";
import { Refusal } from "../refusal";
import { givenFigure } from "../requests/offerTerms";
import { newId } from "../store";
import type { CashflowEntry, Lease, ManagedProperty, Milestone } from "./managedProperties";

const words = (value: unknown) => asId(value).trim();
const day = (value: unknown) => askedDay(value) ?? "";

/** A figure that can't be below nothing; 0 for one that isn't given. */
const figure =
  (what: string, most = Number.POSITIVE_INFINITY) =>
  (value: unknown): number => {
    const given = givenFigure(value, what) ?? 0;
    // Both limits are allowed themselves: with a `most` of 100, 0 and 100 pass and 101 is refused.
    if (given < 0 || given > most) throw new Refusal(400, `The House can’t take ${given} for ${what}.`);
    return given;
  };

/** In whole dirhams. */
const aed = (what: string) => (value: unknown) => Math.round(figure(what)(value));

const categories = ["completed", "off_plan", "land"] as const;
const occupancies = ["tenanted", "vacant", "owner_occupied"] as const;

function category(value: unknown): ManagedProperty["category"] {
  const known = categories.find((each) => each === value);
  if (!known) throw new Refusal(400, "Say whether it is completed, off-plan or land.");
  return known;
}

const readFinancing = record({
  mortgaged: asTrue,
  debt_outstanding_aed: aed("the debt"),
  lender_name: words,
  interest_rate_pct: figure("the interest rate", 100),
});

/** What a client says of a property that they own. */
const readTerms = record({
  title: (value, { project_name, unit_number }) =>
    words(value) || `${words(project_name)} ${words(unit_number)}`.trim(),
  project_name: words,
  area: words,
  unit_number: words,
  category,
  archived: asTrue,
  spv_entity: words,
  size_sqft: figure("the size"),
  bedrooms: figure("the number of bedrooms", 100),
  acquisition_price_aed: aed("the price"),
  acquisition_date: day,
  // A valuation of 0 becomes null, so that `worthOf` falls back to the price paid instead of
  // counting the home as worthless.
  current_valuation_aed: (value): number | null => aed("the valuation")(value) || null,
  construction_progress_pct: (value): number | null =>
    value === null || value === undefined ? null : figure("the construction’s progress", 100)(value),
  developer_name: words,
  escrow_bank: words,
  escrow_account: words,
  anticipated_handover_date: day,
  // An unknown occupancy is dropped without a refusal, unlike an unknown category.
  occupancy_status: (value) => occupancies.find((each) => each === value),
  financing: readFinancing,
  deed_doc_id: (value) => asText(value) || undefined,
});

export type HoldingTerms = ReturnType<typeof readTerms>;

export function readHolding(given: ReplyRecord): HoldingTerms {
  const terms = readTerms(given);
  if (!terms.title) throw new Refusal(400, "Give the property a title or the name of its project.");
  return terms;
}

/**
 * Stands for a let home of which only the rent is known; the client can fill in the rest later
 * through the lease's own route.
 */
export const blankLease = (annual_rent_aed: number): Lease => ({
  id: newId("lease"),
  tenant_name: "",
  annual_rent_aed,
  ejari_number: "",
  lease_start: "",
  lease_expiry: "",
  cheques_count: 0,
});

const readLeaseTerms = record({
  tenant_name: words,
  annual_rent_aed: aed("the rent"),
  ejari_number: words,
  lease_start: day,
  lease_expiry: day,
  // An explicit `false` for `generate_cheques` outweighs any number sent with it; otherwise up to
  // 12 are taken.
  cheques_count: (value, { generate_cheques }) =>
    generate_cheques === false ? 0 : Math.round(figure("the number of cheques", 12)(value)),
});

/** A lease without a rent is none, and none ends before it begins. */
export function readLease(given: ReplyRecord): Omit<Lease, "id"> {
  const lease = readLeaseTerms(given);
  if (!lease.annual_rent_aed) throw new Refusal(400, "A lease needs its yearly rent.");
  // Days are compared as text, and only if both are given. A lease that ends on the day it starts
  // is refused too.
  if (lease.lease_start && lease.lease_expiry && lease.lease_expiry <= lease.lease_start) {
    throw new Refusal(400, "A lease ends after its first day: check the two dates.");
  }
  return lease;
}

const readMilestoneTerms = record({
  milestone_name: words,
  percentage_of_spa: figure("the part of the price", 100),
  amount_aed: aed("the amount"),
  due_date: day,
  construction_trigger: words,
});

export function readMilestone(given: ReplyRecord): Omit<Milestone, "id"> {
  const milestone = readMilestoneTerms(given);
  if (!milestone.milestone_name) throw new Refusal(400, "Give the instalment a name.");
  // A new instalment starts as upcoming whatever the request says; `whole` makes it overdue once
  // its day has passed.
  return { ...milestone, status: "upcoming" };
}

const readEntry = record({
  kind: words,
  // The first text that isn't empty wins. With only a kind, "service_charge" becomes the title
  // "service charge".
  title: (value, { label, description, kind }) =>
    words(value) || words(label) || words(description) || words(kind).replaceAll("_", " "),
  amount_aed: aed("the amount"),
  due_date: day,
  status: (value) => words(value) || "pending",
});

export function readCashflow(given: ReplyRecord): CashflowEntry {
  const entry = readEntry(given);
  // The amount is rounded before this check, so 0.4 dirhams counts as nothing and is refused.
  if (!entry.kind || !entry.amount_aed) throw new Refusal(400, "Say what is paid, and how much.");
  return entry;
}

export const rentOf = (given: ReplyRecord) => aed("the rent")(asRecord(given.lease_info).annual_rent_aed);
