import type { ChartSpec } from "../../ui/charts/chartSpec";
import type { OffplanValuation } from "../directives/offplanValuation";
import type { QuestionCardAnswer, QuestionCardAsk } from "../questions/questionRequest";

/** One stored conversation of a chat surface. */
export interface ChatThread {
  id: string;
  title: string;
  pinned: boolean;
  /** "private": only its creator sees it; "firm": everyone of the member's firm. */
  visibility: "private" | "firm";
  /** When it was last active, as an ISO text. */
  last_ts: string;
  by_me: boolean;
  created_by_name: string;
}

/**
 * Parts of an answer that arrive after its text. The domain that makes a part adds it:
 *
 *     declare module "../../chat/memory/chatMessage" {
 *       interface ChatAnswerParts { market?: MarketPayload }
 *     }
 */
export interface ChatAnswerParts {
  chart?: ChartSpec | null;
  /** Its figures are the House's, and not the reply's own. */
  isHouseChart?: boolean;
  offplanValuation?: OffplanValuation | null;
}

/** The cards that a message can carry, by their `type`; whoever shows a card adds it in the same way. */
export interface ChatMessageCards {
  /** What the member sent along; `dataUrl` only for pictures. */
  attachments: { items: { kind: string; name: string; file?: File; dataUrl: string | null }[] };
}

export type ChatMessageCard = {
  [Type in keyof ChatMessageCards]: { type: Type } & ChatMessageCards[Type];
}[keyof ChatMessageCards];

/** A message as chat views show it. */
export interface ChatMessage extends ChatAnswerParts {
  /** The server's id once known. */
  id?: string;
  /** The id it was created under in the page. */
  localId?: string;
  /** The terminal's thread, not the server's conversation. */
  threadId?: string;
  /** "client" or "member" wrote it; "agent" and "desk" are the House's AI, "staff" its people. */
  who?: "client" | "member" | "agent" | "desk" | "staff";
  /** On surfaces that keep the model's roles. */
  role?: "user" | "assistant";
  /** What is shown, without the blocks of cards and answers. */
  text: string;
  /** When it was created, in milliseconds. */
  ts?: number;
  ask?: QuestionCardAsk | null;
  answer?: QuestionCardAnswer | null;
  card?: ChatMessageCard | null;
  staffName?: string | null;
  by_name?: string;
  /** The reply was cut short. */
  partial?: boolean;
  /** The House shortened the stored text. */
  clipped?: boolean;
  /** Its words speak of a card that the member has dismissed. */
  cardDismissed?: boolean;
  /** The project that the conversation was about by then, as `StoredTurnContext` has it. */
  project?: string | null;
  /** It could not be sent. */
  failed?: boolean;
  /** The web searches whose results belong to the reply. */
  webRunIds?: string[];
  /** Questions offered as the member's next message. */
  followups?: string[];
  /** Said in a live voice conversation. */
  liveVoice?: boolean;
}
