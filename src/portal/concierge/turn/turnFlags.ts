import { isFollowUpTurn } from "../../../chat/intents/memberTurn";
import { hasExplicitPanelIntent } from "../../../chat/intents/panelIntent";
import { tradeWishIn } from "../../../chat/intents/tradeWish";
import { isAnswerTurn } from "../../../chat/questions/questionAnswers";
import { hasSaleWording, parseDisposalIntent, tellsOfHome } from "../../../mandates/drafts/disposalIntent";
import { mandateTypeIn, namesStandingMandate } from "../../../mandates/drafts/mandateIntent";
import type { MandateType } from "../../../mandates/records/mandateRecords";
import { filingIntent } from "../../../vault/filing/filingIntent";
import { type TurnInput, turnOptions } from "./turnInput";

/** What a message is, as far as its words and its way here tell. */
export interface TurnFlags {
  /** It answers a question card. */
  isAnswer: boolean;
  /** The House wrote its words: a suggestion, or a question that a reply offered. */
  isFollowUp: boolean;
  asksForPanel: boolean;
  /** An instruction to buy or sell, which the conversation answers with a card. Only the real-estate desk takes them. */
  mandate: MandateType | null;
  /** It speaks of selling something, or tells of the home whose sale has its card right above. */
  sells: boolean;
}

export function readTurnFlags(input: TurnInput, isOffice: boolean, isBelowSale = false): TurnFlags {
  const { text } = input;
  const isAnswer = isAnswerTurn(text);
  const wish = isOffice || isAnswer || namesStandingMandate(text) ? "" : tradeWishIn(text);
  return {
    isAnswer,
    isFollowUp: isFollowUpTurn(turnOptions(input)),
    asksForPanel: hasExplicitPanelIntent(text, turnOptions(input)),
    mandate: mandateTypeIn(wish),
    sells:
      (isBelowSale && tellsOfHome(text)) ||
      hasSaleWording(wish) ||
      (Boolean(parseDisposalIntent(wish)?.title_deed_ref) && !filingIntent(text).keepsOnly),
  };
}
