import type { MandateCard } from "../../../mandates/drafts/mandateCard";
import { type MandateOffer, offerMandateCard } from "../../../mandates/drafts/offerMandateCard";
import type { MandateType } from "../../../mandates/records/mandateRecords";
import { readRecordedMandates } from "../../../mandates/records/recordedMandates";
import { changeConcierge, currentThread, type TerminalStore } from "../../state/terminalStore";
import type { ThreadMessages } from "../../state/threadMessages";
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

/** Whether the conversation has this card already, confirmed or waiting. */
export const hasMandateCard = (messages: ThreadMessages, { dedup_key }: MandateCard): boolean =>
  messages.all().some(({ inlineCards }) => inlineCards?.some((card) => card.dedup_key === dedup_key));

const READY = {
  purchase:
    "Purchase Mandate workspace ready. Specify the asset class, preferred communities, capital budget, handover timeline, financing preferences, and sourcing conditions below — you may submit directly here in chat or refine in the synchronized Mandate Panel.",
  disposal:
    "Disposal Mandate workspace ready. Specify the asset you hold, ownership and Title Deed details, asking price or valuation expectations, preferred disposal timeline, and marketing instructions below — you may submit directly here in chat or refine in the synchronized Mandate Panel.",
};

/** Brings a card into view, once the conversation shows it. */
export function lookAtCard({ dedup_key }: MandateCard): void {
  const look = () =>
    document
      .querySelector(`[data-dedup-key="${CSS.escape(dedup_key)}"]`)
      ?.scrollIntoView({ block: "start", behavior: "instant" });
  // The home board may still stand in its place, and the card's own part may still be loading.
  for (const delay of [0, 150, 500]) setTimeout(look, delay);
}

let offering = false;

/** A button or a command asks for a mandate: the conversation shows its card, or the one that waits already. */
export async function showMandateCard(store: TerminalStore, type: MandateType, prefill?: object): Promise<void> {
  const record = store.get();
  const thread = currentThread(record);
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
    if (!hasMandateCard(messages, card)) messages.append({ who: "agent", text: READY[type], inlineCards: [card] });
    lookAtCard(card);
  } finally {
    offering = false;
  }
}
