import { createContext } from "react";
import type { QuestionAnswer, QuestionCardAsk } from "../../../chat/questions/questionRequest";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import type { PanelWish } from "../../../workspace/splitView/panelCommand";

export interface MessageActions {
  /** The conversation that the messages belong to, as the House knows it. */
  convId: string;
  /** A reply is on its way; question cards wait. */
  busy: boolean;
  onAnswer: (ask: QuestionCardAsk, answers: QuestionAnswer[]) => Promise<void>;
  onFollowUp: (question: string) => void;
  /** A card was carried out, so that the next one like it is another. */
  onConfirmCard: (card: InlineCard) => void;
  /** The member has cancelled a card, which is gone by now. */
  onDismissCard: (seq: number) => void;
  /** Shows something beside the conversation. */
  openPanel: (wish: PanelWish) => void;
}

/** Reaches only the parts that act, so that a turn's start and end don't redraw the whole thread. */
export const ThreadActions = createContext<MessageActions>({
  convId: "",
  busy: true,
  onAnswer: async () => {},
  onFollowUp: () => {},
  onConfirmCard: () => {},
  onDismissCard: () => {},
  openPanel: () => {},
});
