/*
 * Describes the records that the desk's screens share: clients, deals, mail, notes, tasks and
 * inventory, held together in one `BookRecord`. Records point at each other by id, as a deal does
 * with `clientId`, so a screen that needs both looks one up in the other's list. The lists are
 * readonly, so a change puts a new list in place of the old one.
 */
import type { LedgerEvent } from "../state/ledger";
import type { ConciergeThread } from "../state/terminalRecords";

export interface DemoClient {
  id: string;
  name: string;
  tier: string | null;
  ceiling: number;
  /**
   * "REVIEW" puts the client in the compliance queue; null or another text keeps the client out of
   * it.
   */
  kyc: string | null;
  interests: readonly string[];
  budget: string;
  joined: string;
}

export interface LocalMandate {
  id: string;
  clientId: string;
  brief: string;
  cls: string;
  budget: number | null;
  state: string;
  created: string;
  shortlist?: readonly { id: string; title: string }[];
}

export interface DeskDeal {
  id: string;
  clientId: string;
  cls: string;
  asset: Record<"id" | "title" | "spec" | "ref" | "verdict" | "conf" | "prov" | "note" | "loc", string>;
  state: "requested" | "quoting" | "quote_confirmed" | "accepted" | "in_execution" | "settled" | "declined";
  structure: string;
  basisCost?: number;
  /**
   * Once this is set, the negotiation shows its terms as locked and takes no further offers.
   */
  agreedAmount?: number;
  /**
   * Kept oldest first: the last entry is the position at which terms can be locked. "out" is the
   * House's offer, "in" the seller's.
   */
  offers?: readonly { dir: "out" | "in"; amount: number; note: string }[];
  quote: {
    lines: readonly (readonly [label: string, aed: number])[];
    total: number;
    status: "confirmed" | "accepted";
  } | null;
  /**
   * The order matters: the first gate that is not cleared is the one to work on, and later ones
   * are held. Null means that the deal has no rail yet.
   */
  gates: readonly { name: string; cleared: boolean; by: string | null }[] | null;
  opened: string;
  openedTs: number;
  settledTs?: number;
}

export interface InventoryItem {
  id: string;
  kind: "PROJECT ALLOCATION" | "SINGLE ASSET";
  title: string;
  cls: string;
  basis: string;
  units: number;
  status: string;
  /** The clients that it was offered to. */
  pushed: readonly string[];
}

interface DeskMail {
  id: string;
  subject: string;
  body: string;
  ts: number;
  dealRef: string | null;
}

/** What the House's own people work on, but for the messages of its lines. A reload begins it anew. */
export interface BookRecord {
  clients: readonly DemoClient[];
  threads: readonly ConciergeThread[];
  mandates: readonly LocalMandate[];
  deals: readonly DeskDeal[];
  mail: {
    inbox: readonly (DeskMail & { from: string; read: boolean })[];
    outbox: readonly (DeskMail & { to: string })[];
  };
  notes: readonly { id: string; title: string; body: string; ts: number; dealRef: string | null }[];
  tasks: readonly { id: string; text: string; done: boolean; pri: "high" | "med" | "low" }[];
  inventory: readonly InventoryItem[];
  /** The clients whose case lies with the House's reporting officer. */
  escalated: readonly string[];
  /**
   * The desk's section wrapper watches this list to keep keyboard focus in place after an action.
   */
  events: readonly LedgerEvent[];
  /** What was offered to each client. */
  pushedFeed: Readonly<Record<string, readonly string[]>>;
}
