import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import type { BlueprintRecord } from "../../corporate/drafts/blueprintStore";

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
  /** What it is about at the Private Office, since it was first shown. */
  project?: BlueprintRecord["draft"];
  /** No reply has gone on with that yet, so that the next one to be shown takes its place. */
  isOnlyShown?: boolean;
  createdTs?: number;
  dealRef?: string;
}
