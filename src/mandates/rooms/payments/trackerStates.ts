import type { StepState } from "../../../ui/records/Steps";
import type { DealRoomRecord } from "../roomRecords";
import { ON_HOLD_ROOM_STATUSES, PRE_ACCEPTANCE_ROOM_STATUSES, TERMINAL_ROOM_STATUSES } from "../roomStatuses";

export const TRACKER_STEPS = [
  "KYC Readiness",
  "Buy Request",
  "House Acceptance",
  "Contract & E-Sign",
  "Deposit & Escrow",
  "Closing & Completion",
] as const;

const CONTRACTED = new Set(["signed", "deposit_pending", "deposit_confirmed", "closing", "completed"]);
const PAID = new Set(["deposit_confirmed", "closing", "completed"]);

type TrackedRoom = Pick<DealRoomRecord, "status" | "terms" | "escrow_instructions" | "offers">;

/** How far a purchase is in each of the steps. `isReady` says whether the client's papers suffice, if that is known. */
export function computeTrackerStates(room: TrackedRoom, isReady: boolean | undefined): StepState[] {
  const { status, terms, escrow_instructions, offers } = room;
  // A purchase that ended early may never have been accepted.
  const endedEarly = ON_HOLD_ROOM_STATUSES.has(status) && TERMINAL_ROOM_STATUSES.has(status);
  const isPastAcceptance = !PRE_ACCEPTANCE_ROOM_STATUSES.has(status) && !endedEarly;
  const done = [
    isReady === true,
    true,
    // Terms are issued on what was accepted, which no longer stands in a room that has ended.
    isPastAcceptance || terms.length > 0 || offers.some((offer) => offer.status === "accepted"),
    CONTRACTED.has(status) || terms.some((term) => term.status === "signed" || term.sign_status?.all_signed),
    PAID.has(status) || escrow_instructions.some((instruction) => instruction.status === "confirmed"),
    status === "completed",
  ];
  const current = done.indexOf(false);
  return done.map((isDone, at) => (isDone ? "done" : at === current ? "current" : "upcoming"));
}
