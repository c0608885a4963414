import type { ChatMessage } from "../../chat/memory/chatMessage";
import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import type { LedgerEvent } from "./ledger";

/** How far a conversation's stored messages have come; one that grows has its newest already. */
export type ThreadHistory = "reading" | "growing" | "read" | "failed";

/** One conversation of the terminal, on whichever line it is held. */
export interface ConciergeThread {
  id: string;
  clientId: string;
  /** The concierge's own are "general"; the others are lines to the Desk. */
  kind: "general" | "support" | "deal";
  /** Where the House keeps it. */
  surface: AiSurface;
  unread: number;
  title: string | null;
  /** The House's conversation, once it is known. */
  convId?: string;
  /** A new one is being opened there. */
  convPending?: boolean;
  convError?: boolean;
  /** Absent until the conversation is first shown. */
  history?: ThreadHistory;
  createdTs?: number;
  dealRef?: string;
}

export interface DemoClient {
  id: string;
  name: string;
  tier: string | null;
  ceiling: number;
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
  state: "requested" | "quoting" | "quote_confirmed" | "accepted" | "in_execution" | "settled";
  structure: string;
  basisCost?: number;
  agreedAmount?: number;
  offers?: readonly { dir: "out" | "in"; amount: number; note: string }[];
  quote: { lines: readonly [label: string, aed: number][]; total: number; status: "confirmed" | "accepted" } | null;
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

/** Everything that the terminal keeps while its page lives. */
export interface TerminalState {
  clients: readonly DemoClient[];
  threads: readonly ConciergeThread[];
  messages: readonly ChatMessage[];
  mandates: readonly LocalMandate[];
  deals: readonly DeskDeal[];
  mail: {
    inbox: readonly (DeskMail & { from: string; read: boolean })[];
    outbox: readonly (DeskMail & { to: string })[];
  };
  notes: readonly { id: string; title: string; body: string; ts: number; dealRef: string | null }[];
  tasks: readonly { id: string; text: string; done: boolean; pri: "high" | "med" | "low" }[];
  inventory: readonly InventoryItem[];
  events: readonly LedgerEvent[];
  /** What was offered to each client. */
  pushedFeed: Readonly<Record<string, readonly string[]>>;
  /** Where the House sources for each client, as a scope's key. */
  market?: Readonly<Record<string, string>>;
  /** How freely the Desk may act for each client. */
  autonomy?: Readonly<Record<string, string>>;
}
