import { extractChatRequirement, requirementNamedIn } from "../../../chat/intents/chatRequirement";
import { isInventoryAvailabilityQuestion } from "../../../chat/intents/inventoryQuestions";
import { isFollowUpTurn, isQuestion } from "../../../chat/intents/memberTurn";
import { hasExplicitPanelIntent } from "../../../chat/intents/panelIntent";
import { BUY, searchWordsIn } from "../../../chat/intents/searchWords";
import { tradeWishIn } from "../../../chat/intents/tradeWish";
import { wholeWords } from "../../../chat/intents/wholeWords";
import { isAnswerTurn } from "../../../chat/questions/questionAnswers";
import { mandateTypeIn, namesStandingMandate } from "../../../mandates/drafts/mandateIntent";
import type { MandateType } from "../../../mandates/records/mandateRecords";
import { hasSaleWording, parseDisposalIntent } from "../../../mandates/sales/disposalIntent";
import { callsHome, TURNS_AWAY, tellsOfHome, tellsOfOther } from "../../../mandates/sales/toldOfSale";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import { filingIntent } from "../../../vault/filing/filingIntent";
import { type TurnInput, toTurnInput, turnOptions } from "./turnInput";

/** What a message is, as far as its words and its way here tell. */
export interface TurnFlags {
  /** It answers a question card. */
  isAnswer: boolean;
  /** The House wrote its words: a suggestion, or a question that a reply offered. */
  isFollowUp: boolean;
  asksForPanel: boolean;
  /** An instruction to buy or sell, which the conversation answers with a card. Only the real-estate desk takes them. */
  mandate: MandateType | null;
  /** It speaks of selling something, or tells of the home whose sale has its card above. */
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

/** Whether the conversation answers a message with the mandate of a sale, whatever stands above it. */
export const ordersSale = (text: string): boolean => readTurnFlags(toTurnInput(text), false).sells;

/** "My purchase mandate: a villa in …", "… is for a villa in …" */
const WRITES_MANDATE = /(?:^|\bis|[.,!\n])\s*(?:my|our) [\w ]+ mandate\s*(?:[:\n–-]|is for an?\b)/i;

/** Whether a message speaks of a mandate that stands: "pause my disposal mandate" asks for one only by its name. */
export function speaksOfOwnMandate(text: string): boolean {
  const asksForOne = (words: string) => {
    const { mandate, sells } = readTurnFlags(toTurnInput(words), false);
    return sells || mandate !== null;
  };
  const unnamed = text.replace(/\b(my|our) (?:\w+ ){1,3}(?=mandate\b)/gi, "my ");
  return !WRITES_MANDATE.test(text) && asksForOne(text) && !asksForOne(unnamed);
}

/** "What can I buy?" */
export const BUYS = wholeWords`${BUY}`;
const MEANS_SALE = wholeWords`its? | my | our | asking | price (to | at)`;
/** "Is there anything else you need?", "any similar flats sold recently?" */
const ASKS_OF_SALE = wholeWords`(any | some)thing( else)? (you | i | we) | sold`;

/**
 * Whether the newest of a member's words may mean a sale that they ordered: since then they have only told of it, asked
 * and thanked. Where they asked about other homes, "2 beds" means those, and only "make it 2m" the sale; where they
 * would let it instead, "110k" is the rent. `sales` are the conversation's homes for sale, as their cards have them.
 */
export function speaksOfSale(told: readonly string[], sales: readonly ReplyRecord[]): boolean {
  const ordered = told.slice(0, -1).findLastIndex(ordersSale);
  const since = told.slice(ordered + 1);
  const looksForOthers = (words: string) =>
    (isInventoryAvailabilityQuestion(words) && !ASKS_OF_SALE.test(words)) || requirementNamedIn(words);
  const looksFor = MEANS_SALE.test(since.at(-1) ?? "") ? extractChatRequirement : looksForOthers;
  const isAside = (text: string) =>
    tellsOfHome(text) ||
    (!looksFor(searchWordsIn(text)) && ((isQuestion(text.trim()) && !BUYS.test(text)) || !TURNS_AWAY.test(text)));
  const isOfOther = (text: string) => sales.every((sale) => tellsOfOther(sale, text));
  // Who names a home means no other that was spoken of before.
  const isNamed = callsHome(since.at(-1));
  return ordered >= 0 && since.slice(0, -1).every(isAside) && !since.slice(isNamed ? -1 : 0).some(isOfOther);
}
