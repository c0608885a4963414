import { createContext } from "react";
import type { StreamContextPatch } from "../../chat/composer/contextChips";
import type { QuestionAnswer, QuestionCardAsk } from "../../chat/questions/questionRequest";
import type { ClientProfile } from "../../session/clientProfile";
import type { InlineCard } from "../cards/inlineCard";
import type { PanelWish } from "../splitView/panelCommand";

export interface ThreadActions {
  /** Whose conversation it is. */
  client: Pick<ClientProfile, "id" | "name">;
  /** The conversation that the messages belong to, as the House knows it; until then, as the page does. */
  convId: string;
  /** A reply is on its way; question cards wait. */
  busy: boolean;
  /** Question cards may be answered with "not sure". */
  allowUnsure: boolean;
  /** What the newest reply opened beside the conversation, which some follow-up questions belong to. */
  panelKind: string;
  onAnswer: (ask: QuestionCardAsk, answers: QuestionAnswer[]) => Promise<void>;
  onFollowUp: (question: string) => void;
  /** Puts words into the composer, for the member to go on with, and what an earlier message of theirs referred to. */
  onWrite: (words: string, references?: StreamContextPatch | null) => void;
  /** Sends an earlier message of the member's again. */
  onAskAgain: (question: string, references?: StreamContextPatch | null) => void;
  /** A card was carried out, so that the next one like it is another. */
  onConfirmCard: (card: InlineCard) => void;
  /** The member has cancelled a card, which is gone by now. */
  onDismissCard: (card: InlineCard) => void;
  /** Goes on with a home's sale in the full form, where the page has one. */
  openSellDraft?: (draft: Readonly<Record<string, unknown>>) => void;
  /** Shows the client's book on one of its tabs, where the page has that as a view. */
  openBook?: (tab: string, home?: string) => void;
  /** Shows something beside the conversation. */
  openPanel: (wish: PanelWish) => void;
}

/** Reaches only the parts that act, so that a turn's start and end don't redraw the whole thread. */
export const ThreadActionsContext = createContext<ThreadActions>({
  client: { id: "", name: "" },
  convId: "",
  busy: true,
  allowUnsure: false,
  panelKind: "",
  onAnswer: async () => {},
  onFollowUp: () => {},
  onWrite: () => {},
  onAskAgain: () => {},
  onConfirmCard: () => {},
  onDismissCard: () => {},
  openPanel: () => {},
});
