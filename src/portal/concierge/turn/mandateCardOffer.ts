import { ownWords } from "../../../chat/intents/ownWords";
import { LOOKS_FOR, OWNED_HOME, searchWordsIn } from "../../../chat/intents/searchWords";
import { wantsToSellAndBuy } from "../../../chat/intents/tradeWish";
import { asDecided } from "../../../chat/memory/cardDecisions";
import {
  homeOnCard,
  isListingIntake,
  type ListingIntakeCard,
  listingPapers,
} from "../../../mandates/drafts/listingIntake";
import { isMandateCard, type MandateCard, mandateCardType } from "../../../mandates/drafts/mandateCard";
import { getMandateDraft } from "../../../mandates/drafts/mandateDraftStore";
import {
  beginListing,
  isOnRecord,
  type MandateOffer,
  offerListingCard,
  offerMandateCard,
} from "../../../mandates/drafts/offerMandateCard";
import type { MandateType } from "../../../mandates/records/mandateRecords";
import { MANDATE_LISTS, recordedIn } from "../../../mandates/records/recordedMandates";
import { areOfOneHome, isSameHome, papersTelling, toldByPapers } from "../../../mandates/sales/homeNames";
import { papersOf } from "../../../mandates/sales/salesOnRecord";
import { homeSpokenOf, TURNS_AWAY } from "../../../mandates/sales/toldOfSale";
import type { InlineCard } from "../../../workspace/cards/inlineCard";
import { isCopyOf } from "../../../workspace/cards/repeatedCard";
import { isMember, type ThreadMessage, type ThreadMessages } from "../../../workspace/conversation/threadMessages";
import { changeConcierge, currentThread, setThreadTitle, type TerminalStore } from "../../state/terminalStore";
import { profileOf } from "../../state/useClientProfile";
import { changeCard } from "../state/inlineCardPlacing";
import { conversationOpened } from "../state/threadHistory";
import { isCardInUse, isReplyInSight, lookAtCard } from "./cardOnScreen";
import type { Turn } from "./conciergeTurn";
import type { Exchange } from "./exchange";
import { addPressedExchange } from "./pressedExchange";
import { lastFiling, withDoorsNamed } from "./threadFilings";
import { BUYS, speaksOfOwnMandate, speaksOfSale } from "./turnFlags";

type Asked = Omit<MandateOffer, "docs" | "newest" | "rows">;

/** What the member says or presses now, once it is known what the House has recorded already. */
const offerNow = async (messages: ThreadMessages, offer: Asked): Promise<MandateOffer> =>
  offerWith(messages, offer, await MANDATE_LISTS[offer.type].read(offer.clientId).catch(() => null));

function offerWith(messages: ThreadMessages, offer: Asked, rows: MandateOffer["rows"]): MandateOffer {
  // What goes with one sale doesn't go with another, unless it had the papers of several homes.
  const taken = new Set([
    ...cardsIn(messages).filter(isListingIntake).flatMap(listingPapers),
    ...recordedIn(rows ?? []).flatMap(({ record }) => papersOf(record)),
  ]);
  const named = offer.type === "disposal" ? homeSpokenOf(offer.text) : {};
  const docs = lastFiling(messages)?.docs.filter(({ id, home }) => !taken.has(id) || (home && isSameHome(named, home)));
  const newest = mandateCardsIn(messages, offer.type).at(-1)?.dedup_key;
  return { ...offer, docs, newest, rows };
}

const cardsIn = (messages: ThreadMessages) => messages.all().flatMap(({ inlineCards = [] }) => inlineCards);

/** Which mandate a card is for, if any. A home is offered for sale by its papers, too. */
function typeOf(card: InlineCard): MandateType | null {
  if (isListingIntake(card)) return "disposal";
  return isMandateCard(card) ? mandateCardType(card) : null;
}

const mandateCardsIn = (messages: ThreadMessages, type: MandateType) =>
  cardsIn(messages).filter((card) => typeOf(card) === type);

/** The cards of a type's mandates that the member hasn't confirmed yet. */
const cardsWaiting = (messages: ThreadMessages, type: MandateType): InlineCard[] =>
  mandateCardsIn(messages, type).filter(
    (card) => card.status !== "confirmed" && getMandateDraft(card.dedup_key ?? "")?.status !== "confirmed",
  );
const salesWaiting = (messages: ThreadMessages) => cardsWaiting(messages, "disposal");

/** What the member has said in a conversation so far, without what they have pasted. */
const toldIn = (store: TerminalStore, messages: ThreadMessages): string[] =>
  messages
    .all()
    .filter(isMember)
    .map(({ text }) => ownWords(text, profileOf(store.get()).name));

/** The home of a sale whose card waits, as it stands now. */
const homeWaiting = (card: InlineCard) => ({ ...homeOnCard(card), ...getMandateDraft(card.dedup_key ?? "")?.draft });

/** Whether what the member tells of a home now may belong to a sale whose card waits above. */
export function isBelowSale(store: TerminalStore, messages: ThreadMessages, text: string): boolean {
  const homes = mandateCardsIn(messages, "disposal").map(homeWaiting);
  return salesWaiting(messages).length > 0 && speaksOfSale([...toldIn(store, messages), text], homes);
}

/** The listing card that the member's words are about, brought up to date where it stands. */
function goOnWithListing(
  messages: ThreadMessages,
  offer: MandateOffer,
  filed: Parameters<typeof offerListingCard>[2] = { docs: [] },
): ListingIntakeCard | undefined {
  const listings = offer.type === "disposal" ? cardsIn(messages).filter(isListingIntake) : [];
  const card = listings.length > 0 ? offerListingCard(offer, listings, filed) : undefined;
  if (card) changeCard(messages, card, card);
  return card;
}

/** Whether the conversation has this card already, confirmed or waiting. */
const hasMandateCard = (messages: ThreadMessages, { dedup_key }: MandateCard): boolean =>
  messages.all().some(({ inlineCards }) => inlineCards?.some((card) => card.dedup_key === dedup_key));

const FILED =
  "I have prepared your property listing draft with your uploaded files attached. Review the details below and submit directly to the House:";
const READY = {
  purchase:
    "Purchase Mandate workspace ready. Specify the asset class, preferred communities, capital budget, handover timeline, financing preferences, and sourcing conditions below — you may submit directly here in chat or refine in the synchronized Mandate Panel.",
  disposal:
    "Disposal Mandate workspace ready. Specify the asset you hold, ownership and Title Deed details, asking price or valuation expectations, preferred disposal timeline, and marketing instructions below — you may submit directly here in chat or refine in the synchronized Mandate Panel.",
};
/** These speak of the card below them. */
const CARD_TEXTS = [FILED, READY.purchase, READY.disposal];

/** A card below the newest reply stands nowhere else in the conversation. */
function takeAway(messages: ThreadMessages, card: InlineCard): void {
  for (const { localId, text, inlineCards = [] } of messages.all()) {
    const others = inlineCards.filter((each) => !isCopyOf(each, card));
    if (others.length === inlineCards.length) continue;
    const isBare = others.length === 0 && CARD_TEXTS.includes(text);
    messages.patch(localId, { inlineCards: others, ...(isBare && { text: "The mandate goes on further below." }) });
  }
}

/** What was filed with a message becomes the draft of a sale. */
export async function draftSale(turn: Turn, exchange: Exchange): Promise<void> {
  const { thread, clientId, messages, input } = turn;
  const { docs = [], prefill, media_vault_ids } = exchange.filed?.receipt ?? {};
  if (docs.length === 0) return;
  const show = (card: InlineCard) => {
    exchange.takeCard(card);
    messages.append({ who: "agent", text: FILED, inlineCards: [card] });
  };
  const text = withDoorsNamed(input.text, docs);
  const isOneHome = areOfOneHome(docs);
  // Of the papers of several homes the member's words tell which one is meant.
  const asked = { type: "disposal", text, prefill: (isOneHome && prefill) || undefined, isFiled: true } as const;
  const waiting = salesWaiting(messages);
  const begun = { ...asked, thread, clientId };
  const offer = waiting.length > 0 ? await offerNow(messages, begun) : { ...begun, rows: null };
  const listing = goOnWithListing(messages, offer, { docs, prefill });
  if (listing) exchange.takeCard(listing);
  else if (waiting.some(isMandateCard)) {
    const card = offerMandateCard(offer);
    // One that waits already has taken them up, and comes below the reply.
    if (hasMandateCard(messages, card)) exchange.takeCard(card);
    else show(card);
  } else show(beginListing(offer, { docs, prefill, media_vault_ids }));

  // Other sales that wait get the papers of their own homes.
  for (const card of isOneHome ? [] : waiting) {
    const home = homeWaiting(card);
    const own = papersTelling(docs, home).filter((paper) => paper.home);
    if (own.length === 0 || exchange.cards.some((each) => isCopyOf(each, card))) continue;
    const its = { ...offer, text: "", docs: own, prefill: toldByPapers(own, home) };
    exchange.takeCard(goOnWithListing(messages, its, its) ?? offerMandateCard(its));
  }
}

/** Whether a card has come since the member's newest message. */
const isNew = (messages: readonly ThreadMessage[], card: InlineCard): boolean =>
  messages
    .slice(messages.findLastIndex(isMember))
    .some(({ inlineCards }) => inlineCards?.some((each) => isCopyOf(each, card)));

/** Brings a card down to the newest reply, so that both are in sight. Whoever is at the card would lose their place. */
function showBelow({ messages }: Turn, exchange: Exchange, card: InlineCard): void {
  if (isCardInUse(card)) return;
  const isInSight = isReplyInSight();
  if (!isNew(messages.all(), card)) {
    takeAway(messages, card);
    exchange.takeCard(card);
    const { inlineCards = [] } = messages.all().findLast((message) => !isMember(message)) ?? {};
    exchange.patchReply({ inlineCards: [...inlineCards, card] });
  }
  if (isInSight) lookAtCard(card);
}

type Answered = Pick<Exchange, "cards">;

/** The words of a turn that its card answers. */
const askedIn = (
  { input, thread, clientId, messages }: Turn,
  { filed }: Partial<Exchange>,
  type: MandateType,
): Asked => ({
  ...{
    type,
    text: withDoorsNamed(input.text, lastFiling(messages)?.docs),
    isFiled: filed?.isForSale,
    thread,
    clientId,
  },
});

/** The mandate whose card the reply to an instruction to buy or sell ends in, unless the House has sent one with it. */
function typeToOffer({ flags, input, messages }: Turn, { cards }: Answered): MandateType | null {
  if (cards.length > 0 || wantsToSellAndBuy(input.text)) return null;
  const type = flags.sells ? "disposal" : flags.mandate;
  // What changes one that the House has by now begins no second one.
  const isStanding = type && speaksOfOwnMandate(input.text) && cardsWaiting(messages, type).length === 0;
  return isStanding ? null : type;
}

/** A proposal waits beside the conversation for the member to confirm it. Once closed it is out of their reach. */
export function isProposalOpen({ store, capabilities }: Pick<Turn, "store" | "capabilities">): boolean {
  const { open, command } = store.get().concierge.panel;
  const isShown = open && command?.type === "custom" && command.key === "chat_operation";
  return isShown && capabilities.operation?.get().receipt?.status === "approval_required";
}

const CALLED = { purchase: "purchase", disposal: "sale" };

const NO_CARD = `This chat has no card for a new purchase or sale, and none comes with this reply. The client's own words bring one: who wants the House to buy or sell gets the sentence from you, such as "I want to buy a villa in …" or "Sell my flat in …".`;

/** Whether the card to come shows what is on record, as far as that is known before the House is asked. */
const showsRecorded = (turn: Turn, exchange: Answered, type: MandateType): boolean =>
  isOnRecord(
    offerWith(turn.messages, askedIn(turn, exchange, type), MANDATE_LISTS[type].known(turn.clientId).answer ?? null),
  );

/** Tells the model which purchase or sale waits for the client, or will with this reply; it never sees what a card holds. */
export function mandateCardNote(turn: Turn, exchange: Answered): string {
  const offered = typeToOffer(turn, exchange);
  const type = offered ?? exchange.cards.map(typeOf).find((each) => each !== null);
  if (type) {
    const card = `A card for the client's ${CALLED[type]} comes with this reply`;
    return offered && showsRecorded(turn, exchange, offered)
      ? `${card}: the House has it on record already. Nothing new begins, and neither this message nor your reply changes it.`
      : `${card}. What it still needs they complete and confirm there, and you don't see what it holds: neither ask for its details nor tell them.`;
  }
  const notes: string[] = [];
  const waiting = (["purchase", "disposal"] as const).filter((each) => cardsWaiting(turn.messages, each).length > 0);
  if (waiting.length > 0) {
    const cards = waiting.map((each) => CALLED[each]).join(" and one for a ");
    notes.push(
      `The client has a card for a ${cards} above, to complete and confirm. You don't see what it holds, and neither this message nor your reply changes it: they do, on the card.`,
    );
  }
  if (isProposalOpen(turn)) {
    notes.push(
      'A proposed mandate waits beside this chat for the client to confirm or cancel. Neither this message nor your reply changes it: give them the whole wish to write anew, such as "I want to buy a villa in … or … up to …", which takes its place.',
    );
  }
  return notes.length > 0 ? notes.join("\n") : NO_CARD;
}

/** The reply to an instruction to buy or sell ends in a card. */
export async function answerWithCard(turn: Turn, exchange: Exchange): Promise<void> {
  const { messages } = turn;
  // The member may have decided on them while the words came.
  const [sent] = asDecided(exchange.cards);
  const type = typeToOffer(turn, exchange);
  if (sent) showBelow(turn, exchange, sent);
  if (!type) return;
  const offer = await offerNow(messages, askedIn(turn, exchange, type));
  showBelow(turn, exchange, goOnWithListing(messages, offer) ?? offerMandateCard(offer));
}

const ASKED = { purchase: "Purchase an Asset", disposal: "Sell / Dispose of an Asset" };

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
  const told = toldIn(store, messages);
  const speaksOfOwn = (text: string) => text.search(OWNED_HOME) >= 0;
  // "Buy my wife a villa" looks for one.
  const looksFor = (text: string) => LOOKS_FOR.test(searchWordsIn(text));
  const earlier = {
    purchase: () => told.filter((text) => !speaksOfOwn(text) || BUYS.test(text) || looksFor(text)),
    disposal: () => {
      // What follows words of one's own home is told of it, too, until another one is looked for.
      let isOwn = false;
      return told.filter((text) => {
        isOwn = !TURNS_AWAY.test(text) && (isOwn || /\bsell/i.test(text) || speaksOfOwn(text));
        return isOwn;
      });
    },
  };
  const earlierText = earlier[type]().join("\n");
  try {
    const asked = { type, pressed: true, earlierText, prefill, thread, clientId: thread.clientId };
    const card = offerMandateCard(await offerNow(messages, asked));
    if (!hasMandateCard(messages, card)) {
      setThreadTitle(store, thread.id, ASKED[type]);
      addPressedExchange(store, thread, { pressed: ASKED[type], text: READY[type], cards: [card] });
    }
    lookAtCard(card);
  } finally {
    offering = false;
  }
}
