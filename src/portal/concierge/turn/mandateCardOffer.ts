import { logChatExchange } from "../../../chat/memory/chatTurns";
import type { MandateCard } from "../../../mandates/drafts/mandateCard";
import { type MandateOffer, offerMandateCard } from "../../../mandates/drafts/offerMandateCard";
import type { MandateType } from "../../../mandates/records/mandateRecords";
import { readRecordedMandates } from "../../../mandates/records/recordedMandates";
import { getStoredToken } from "../../../session/sessionStore";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import {
  changeConcierge,
  currentThread,
  setThreadTitle,
  surfaceOf,
  type TerminalStore,
} from "../../state/terminalStore";
import type { ThreadMessages } from "../../state/threadMessages";
import { conversationOpened } from "../state/threadHistory";
import { isMember } from "./modelTurns";
import { lastFiling } from "./threadFilings";

interface OfferedTo {
  thread: { id: string; convId?: string };
  messages: ThreadMessages;
  clientId: string;
}

/** The card for what the member says or presses now, once it is known what the House has recorded already. */
export async function prepareMandateCard(
  { thread, messages, clientId }: OfferedTo,
  offer: Pick<MandateOffer, "type" | "text" | "pressed" | "earlierText" | "prefill">,
): Promise<MandateCard> {
  const recorded = await readRecordedMandates(offer.type, clientId).catch(() => null);
  return offerMandateCard({ ...offer, thread, clientId, docs: lastFiling(messages)?.docs, recorded });
}

const selectorOf = (dedupKey: string) => `[data-dedup-key="${CSS.escape(dedupKey)}"]`;

/** Whether the conversation has this card already, confirmed or waiting. */
export const hasMandateCard = (messages: ThreadMessages, { dedup_key }: MandateCard): boolean =>
  messages.all().some(({ inlineCards }) => inlineCards?.some((card) => card.dedup_key === dedup_key));

/**
 * Makes room for a card below a newer reply: it stands in the conversation once. False where the member is at it, who
 * would lose their place.
 */
export function liftMandateCard(messages: ThreadMessages, { dedup_key }: MandateCard): boolean {
  if (document.activeElement?.closest(selectorOf(dedup_key))) return false;
  for (const { localId, inlineCards = [] } of messages.all()) {
    const others = inlineCards.filter((card) => card.dedup_key !== dedup_key);
    if (others.length < inlineCards.length) messages.patch(localId, { inlineCards: others });
  }
  return true;
}

/** What the button or the command says, as the member's own words. */
const ASKED = { purchase: "Purchase an Asset", disposal: "Sell / Dispose of an Asset" };
const READY = {
  purchase:
    "Purchase Mandate workspace ready. Specify the asset class, preferred communities, capital budget, handover timeline, financing preferences, and sourcing conditions below — you may submit directly here in chat or refine in the synchronized Mandate Panel.",
  disposal:
    "Disposal Mandate workspace ready. Specify the asset you hold, ownership and Title Deed details, asking price or valuation expectations, preferred disposal timeline, and marketing instructions below — you may submit directly here in chat or refine in the synchronized Mandate Panel.",
};

const findThread = () => document.querySelector('[role="log"]');

/** The member has the newest message in view. */
export function isFollowingThread(): boolean {
  const thread = findThread();
  return thread !== null && thread.scrollHeight - thread.scrollTop - thread.clientHeight < 80;
}

export const lookAtCard = ({ dedup_key }: MandateCard) => lookAt(selectorOf(dedup_key));
/** Only the newest question waits for its answer. */
export const lookAtQuestion = () => lookAt('[data-question-card="open"]');

/** Brings a card into view from its top, with the words above it where there is room, once the conversation shows it. */
function lookAt(selector: string): void {
  const look = () => {
    const card = document.querySelector(selector);
    const row = card?.closest("[data-message]");
    if (!card || !row) return;
    const words = card.getBoundingClientRect().top - row.getBoundingClientRect().top;
    const hasRoom = words < (findThread()?.clientHeight ?? 0) / 2;
    (hasRoom ? row : card).scrollIntoView({ block: "start", behavior: "instant" });
  };
  // The home board may still stand in its place, and the card's own part may still be loading.
  for (const delay of [0, 150, 500]) setTimeout(look, delay);
}

let offering = false;

/** A button or a command asks for a mandate: the conversation shows its card, or the one that waits already. */
export async function showMandateCard(store: TerminalStore, type: MandateType, prefill?: object): Promise<void> {
  // Only then it is known which card waits in it.
  await conversationOpened(store);
  const thread = currentThread(store.get());
  if (!thread || offering) return;
  offering = true;
  changeConcierge(store, { home: false });
  const messages = store.messagesOf(thread.id);
  const earlierText = messages
    .all()
    .filter(isMember)
    .map(({ text }) => text)
    .join("\n");
  try {
    const asked = { type, pressed: true, earlierText, prefill };
    const card = await prepareMandateCard({ thread, messages, clientId: thread.clientId }, asked);
    if (!hasMandateCard(messages, card)) {
      messages.append({ who: "client", text: ASKED[type] });
      setThreadTitle(store, thread.id, ASKED[type]);
      messages.append({ who: "agent", text: READY[type], inlineCards: [card] });
      // So that the card, and the reference that it gets, are there again after a reload.
      const exchange = [surfaceOf(store.get()), ASKED[type], READY[type], thread.convId] as const;
      void logChatExchange(API_BASE_URL, getStoredToken(), ...exchange, false, { inline_cards: [card] });
    }
    lookAtCard(card);
  } finally {
    offering = false;
  }
}
