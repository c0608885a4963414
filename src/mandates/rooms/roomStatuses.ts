/*
 * Holds the words, tones and groupings by which the rooms' views show states that arrive as plain
 * strings. The room statuses are kept in one table, and the sets of ended, held and not yet
 * accepted rooms, the label map and the tone lookup are all derived from it. The other tables
 * stand alone: some label terms, checklist entries and offers, others fill the choosers of the
 * offer form and the file buttons.
 */
import type { StatusLabels } from "../../ui/records/statusLabels";

/**
 * The flags are either `true` or left out, so a new status belongs to no group until it is given
 * one.
 */
interface RoomStatus {
  label: string;
  tone: string;
  /** It has ended: nothing can be done in it any more. */
  terminal?: true;
  /**
   * The room isn't moving forward. That covers the two pauses, which may end, and the three
   * endings without a purchase; "completed" is terminal but not on hold.
   */
  onHold?: true;
  /** The House hasn't accepted the purchase yet. */
  beforeAcceptance?: true;
}

/**
 * The sets below are built from these entries, so a status is added or regrouped here alone.
 * `beforeAcceptance` stops at "under_offer", the first status after the House has accepted.
 */
const statuses: Readonly<Record<string, RoomStatus>> = {
  interest_received: { label: "Interest received", tone: "gold", beforeAcceptance: true },
  pending_house_acceptance: { label: "Pending House Acceptance", tone: "amber", beforeAcceptance: true },
  qualification: { label: "Under review by the desk", tone: "gold", beforeAcceptance: true },
  information_required: { label: "Information required", tone: "amber", beforeAcceptance: true },
  compliance_review: { label: "Compliance review", tone: "gold", beforeAcceptance: true },
  funding_review: { label: "Funding review", tone: "gold", beforeAcceptance: true },
  under_offer: { label: "Accepted · Under Offer", tone: "gold" },
  terms_preparation: { label: "Terms in preparation", tone: "gold" },
  terms_issued: { label: "Terms issued", tone: "gold" },
  terms_acknowledged: { label: "Terms acknowledged", tone: "gold" },
  contract_issued: { label: "Contract Issued", tone: "gold" },
  execution_ready: { label: "Execution ready", tone: "gold" },
  signing: { label: "Signature requested", tone: "gold" },
  signed: { label: "Signed", tone: "green" },
  deposit_pending: { label: "Deposit & Escrow Pending", tone: "amber" },
  deposit_confirmed: { label: "Deposit Confirmed", tone: "green" },
  closing: { label: "Closing & Transfer", tone: "gold" },
  completed: { label: "Transaction Completed", tone: "green", terminal: true },
  paused: { label: "Paused by the desk", tone: "dim", onHold: true },
  on_hold: { label: "On Hold", tone: "dim", onHold: true },
  declined: { label: "Not proceeding", tone: "dim", terminal: true, onHold: true },
  expired: { label: "Expired", tone: "dim", terminal: true, onHold: true },
  cancelled: { label: "Cancelled", tone: "dim", terminal: true, onHold: true },
};

/**
 * Collects the statuses that carry one flag. It runs once for each set when the module loads.
 */
const named = (is: "terminal" | "onHold" | "beforeAcceptance"): ReadonlySet<string> =>
  new Set(Object.keys(statuses).filter((status) => statuses[status]?.[is]));

/**
 * Holds completed, declined, expired and cancelled.
 */
export const TERMINAL_ROOM_STATUSES = named("terminal");
/**
 * Overlaps with the terminal set in declined, expired and cancelled, so a view that treats the two
 * differently must choose which to ask first.
 */
export const ON_HOLD_ROOM_STATUSES = named("onHold");
/**
 * From "interest_received" up to "funding_review", six in all.
 */
export const PRE_ACCEPTANCE_ROOM_STATUSES = named("beforeAcceptance");

/** A status without a label is shown as each view has it. */
export const ROOM_STATUS_LABELS: ReadonlyMap<string, string> = new Map(
  Object.entries(statuses).map(([status, { label }]) => [status, label]),
);

/**
 * Only the table's own keys count, so a status like "constructor" isn't looked up on the object's
 * prototype. Any unknown status is gold.
 */
export const roomStatusTone = (status: string): string =>
  (Object.hasOwn(statuses, status) && statuses[status]?.tone) || "gold";

/**
 * The keys are statuses of a single version of the terms, not of the room: "signed" is in both
 * tables with its own label.
 */
export const TERM_STATUS_LABELS: StatusLabels = {
  issued: { label: "ISSUED", tone: "amber" },
  acknowledged: { label: "ACKNOWLEDGED", tone: "gold" },
  stale: { label: "BEING REISSUED", tone: "amber" },
  signed: { label: "SIGNED", tone: "green" },
  superseded: { label: "SUPERSEDED", tone: "dim" },
};

/**
 * "requested" has a meaning beyond its label: the documents tab offers an entry's upload only in
 * this state, and a resent paper counts as arrived once its entry has any other.
 */
export const CHECKLIST_STATE_LABELS: StatusLabels = {
  requested: { label: "REQUESTED", tone: "amber" },
  received: { label: "RECEIVED", tone: "dim" },
  under_review: { label: "UNDER REVIEW", tone: "dim" },
  accepted: { label: "ACCEPTED", tone: "green" },
  rejected: { label: "REJECTED", tone: "red" },
  not_applicable: { label: "NOT REQUIRED", tone: "dim" },
};

/**
 * Worded for offers that the client has made. The desk's own offers take these too, except for the
 * two labels replaced below.
 */
export const OFFER_STATUS_LABELS: StatusLabels = {
  proposed: { label: "WITH THE DESK", tone: "amber" },
  referred: { label: "UNDER REVIEW BY THE DESK", tone: "gold" },
  clarification_requested: { label: "CLARIFICATION REQUESTED", tone: "amber" },
  countered: { label: "COUNTERED BY THE DESK", tone: "gold" },
  accepted: { label: "ACCEPTED", tone: "green" },
  rejected: { label: "NOT ACCEPTED", tone: "red" },
  withdrawn: { label: "WITHDRAWN", tone: "dim" },
  expired: { label: "EXPIRED", tone: "dim" },
};

/** The desk's own offers, where they read otherwise: there the next word, or the last one, is the client's. */
export const DESK_OFFER_STATUS_LABELS: StatusLabels = {
  ...OFFER_STATUS_LABELS,
  proposed: { label: "AWAITING YOUR ANSWER", tone: "amber" },
  countered: { label: "COUNTERED BY YOU", tone: "gold" },
};

/** While a version of either side is in one of these, no new offer can be begun. */
export const OPEN_OFFER_STATUSES: ReadonlySet<string> = new Set(["proposed", "referred", "clarification_requested"]);

/**
 * Pairs of the value that is sent as `financing_type` and the words to choose it by. An offer with
 * no choice goes out as "cash", so that value has to stay in the list.
 */
export const OFFER_FUNDING_METHODS = [
  ["cash", "Cash"],
  ["mortgage_preapproved", "Pre-Approved Mortgage"],
  ["mortgage_required", "Mortgage Required"],
  ["installment_plan", "Installment Plan"],
  ["corporate_facility", "Corporate / SPV Facility"],
] as const;

/** How long an offer stands, in days. */
export const OFFER_EXPIRY_OPTIONS = [
  ["3", "3 days"],
  ["7", "7 days"],
  ["14", "14 days"],
  ["30", "30 days"],
] as const;

/**
 * A plain lookup without a fallback: a kind that isn't listed gives undefined, which the reader
 * has to handle.
 */
export const ESCROW_HOLDER_KINDS: Readonly<Record<string, string>> = {
  dld_escrow: "DLD Escrow Account",
  dld_trustee: "DLD Trustee Account",
  rera_escrow: "RERA Escrow Account",
  authorized_trust_account: "Authorized Trust Account",
};

/** What the choosers for a room's papers offer. */
export const CHECKLIST_ACCEPT_TYPES = ".pdf,.png,.jpg,.jpeg,.txt,.csv,.xlsx,.md";
