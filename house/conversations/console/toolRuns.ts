import { isHouseRole } from "../../../src/session/houseRoles";
import type { Seat } from "../../accounts";
import { homeMoves } from "../../homes/homeMoves";
import { findListing, standingOf } from "../../homes/listings";
import { jsonRecords, type Kept } from "../../jsonRecords";
import { movesOf } from "../../moves";
import { Refusal } from "../../refusal";
import type { House } from "../../sessions";
import { takeOrderedEnding } from "../operations/operations";

/** A change to a home that one of the House's own people has asked for, and may approve once. */
interface ToolRun {
  conversation_id: string;
  status: "approval_required" | "running" | "succeeded" | "rejected" | "refused" | "failed";
  summary: string;
  ref: string;
  move: string;
}

export const toolRuns = jsonRecords<ToolRun>("run", "TR-1001");

/** The Desk's own move that leads to each standing. */
const MOVES = new Map([
  ["reserved", "reserve"],
  ["sold", "sell"],
  ["available", "release"],
]);
const INSTRUCTION = /\bmark (?:home )?zq[- ]?(\d+)(?: as)? (reserved|sold|available)\b/i;

const work = { noun: "change" };

/** Understands "mark ZQ-2101 reserved" and proposes it; undefined for all other words, and for all but the House's people. */
export function proposeRun(
  { store }: House,
  seat: Seat,
  conversation_id: string,
  words: string,
): { text: string; run?: Kept<ToolRun> } | undefined {
  const [, number, wanted = ""] = INSTRUCTION.exec(words) ?? [];
  if (!number || !isHouseRole(seat.role)) return undefined;
  const home = findListing(store, `ZQ-${number}`);
  if (!home) return { text: `The House has no home ZQ-${number}.` };
  const { ref, title } = home;
  const status = wanted.toLowerCase();
  if (standingOf(store, ref).status === status) return { text: `${ref} is ${status} already.` };
  const run = toolRuns.create(store, {
    account_id: seat.account_id,
    conversation_id,
    status: "approval_required",
    summary: `Mark ${ref}, ${title}, as ${status}`,
    ref,
    move: MOVES.get(status) ?? "",
  });
  return { text: `That ${ref} is ${status} waits for your approval. Nothing has changed yet.`, run };
}

/** What waits for approval, as a reply and a live talk tell of it. */
export const approvalOf = ({ id, status, summary }: Kept<ToolRun>) => ({ run_id: id, status, summary });

/** Carries out or drops what waits for the word of the seat that asked for it. */
export function decideRun(house: House, seat: Seat, id: string, isApproved: boolean): Kept<ToolRun> {
  const { store } = house;
  const { status, ref, move } = toolRuns.require(store, id, seat);
  if (status !== "approval_required") throw new Refusal(409, "That was decided before.");
  if (!isApproved) return toolRuns.change(store, id, { status: "rejected" });
  const ordered = takeOrderedEnding(store, work);
  if (ordered) {
    const run = toolRuns.change(store, id, { status: ordered.status });
    if (ordered.status === "running") return run;
    throw new Refusal(409, ordered.detail);
  }
  homeMoves.make(house, ref, move);
  return toolRuns.change(store, id, { status: "succeeded" });
}

/** The Desk ends what is still running. */
export const toolRunMoves = movesOf({
  path: "runs",
  title: "Changes asked of the console",
  records: toolRuns,
  entry: ({ id, summary }) => ({ title: id, line: summary }),
  moves: {
    complete: {
      from: ["running"],
      to: "succeeded",
      effect: (house, { ref, move }) => homeMoves.make(house, ref, move),
    },
    fail: { from: ["running"], to: "failed" },
  },
});
