import { logChatExchange } from "../../../chat/memory/chatTurns";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import type { ConciergeThread } from "../../state/terminalRecords";
import type { TerminalStore } from "../../state/terminalStore";
import { keepMissedReply } from "./missedReplies";

interface PressedExchange {
  /** What the button says, as the member's own words. */
  pressed: string;
  text: string;
  cards?: readonly InlineCard[];
}

/** Adds what the member has pressed and the House's answer to a conversation, where both are again after a reload. */
export function addPressedExchange(
  store: TerminalStore,
  { id, surface, convId }: ConciergeThread,
  { pressed, text, cards = [] }: PressedExchange,
): void {
  const messages = store.messagesOf(id);
  messages.append({ who: "client", text: pressed });
  messages.append({ who: "agent", text, ...(cards.length > 0 && { inlineCards: cards }) });
  const context = cards.length > 0 ? { inline_cards: [...cards] } : undefined;
  const log = (isAgain = false) =>
    logChatExchange(API_BASE_URL, getStoredToken(), surface, pressed, text, convId, false, context, isAgain);
  void log().then((isStored) => {
    if (!isStored) keepMissedReply(() => log(true));
  });
}
