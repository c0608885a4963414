import { extractChatRequirement, requirementNamedIn } from "../../chat/intents/chatRequirement";
import { withoutRefusals } from "../../chat/intents/refusals";
import { OWNED_HOME } from "../../chat/intents/searchWords";
import { placesWanted } from "../../chat/intents/wantedPlaces";
import { asRecord, asText, firstId, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { type MandateDocument, mandateDocuments } from "../records/mandateDocuments";
import { draftWith, filledIn, hasOtherTerms, normalizePurchaseDraft } from "../records/mandateNormalisers";
import type { MandateType } from "../records/mandateRecords";
import {
  haveTwoPrices,
  isOtherHome,
  isPaperOfOther,
  papersAlong,
  papersOfHome,
  toldByPapers,
  withoutFormerHome,
} from "../sales/homeNames";
import { saleOrderedAgain } from "../sales/salesOnRecord";
import { calledSince, homeSpokenOf, saleFacts, tellsOfHome, toldOfSale } from "../sales/toldOfSale";
import { buildListingIntake, type ListingIntakeCard, listingOfHome, listingWith, saleOfListing } from "./listingIntake";
import { buildMandateCard, type MandateCard } from "./mandateCard";
import {
  continueMandates,
  goOnWithMandate,
  isBeingWritten,
  keysTouched,
  type MandateDraftRecord,
  mandatesOf,
  newMandateDedupKey,
  plainMandateKey,
  touchMandate,
  upsertMandateDraft,
} from "./mandateDraftStore";
import { detectMandateIntent, mandateTypeIn } from "./mandateIntent";
import { mandateMeant } from "./mandateMeant";
import { cardToKeep, followRecords, syncMandateCardDraft } from "./mandateNews";

export interface MandateOffer {
  type: MandateType;
  /** The conversation: its own id, and the House's once it is open there. */
  thread: { id?: string; convId?: string };
  clientId: string;
  /** The member's words that the card answers. */
  text?: string;
  /** A button or a command has asked for the card itself. */
  pressed?: boolean;
  /** What the member wrote before in this conversation. It fills a first card only. */
  earlierText?: string;
  /** What comes with these words besides, such as from a title deed that was filed with them. */
  prefill?: object;
  /** What was last filed in this conversation, each with what it `tells`. */
  docs?: readonly unknown[];
  /** It was filed with these words, and belongs to a mandate that waits. */
  isFiled?: boolean;
  /** The mandate whose card came last in this conversation. */
  newest?: string;
  /** The client's list of this type as the House has it now, saved drafts included; null when that failed. */
  rows: readonly ReplyRecord[] | null;
}

const threadOf = ({ thread }: MandateOffer) => thread.convId || thread.id || "";
const placeOf = (offer: MandateOffer) => threadOf(offer) || offer.clientId || "session";

/** What a text names of a mandate, without what its reader adds; null when it speaks of none. */
function factsIn(type: MandateType, text = "", isOrder = false): object | null {
  if (type === "disposal") return saleFacts(text);
  // "Sell my flat in JVC and buy a villa" looks for the villa.
  const sought = /\b(sell|sold)/i.test(text) ? text.replace(OWNED_HOME, "") : text;
  const wanted = withoutRefusals(sought).trim();
  const isInstruction = isOrder || mandateTypeIn(wanted) === type;
  const requirement = isInstruction ? requirementNamedIn(wanted) : extractChatRequirement(wanted);
  const tenure = requirement?.tenure === "either" ? "" : requirement?.tenure;
  return requirement && { ...requirement, areas: placesWanted(wanted), tenure, draft_source: text.trim() };
}

const homeIn = (type: MandateType, known: unknown, called?: string): ReplyRecord => ({
  ...asRecord(type === "purchase" ? normalizePurchaseDraft(known) : known),
  called,
});

/** What the member names of a property, in their words or by its papers. */
const homeSaid = ({ type, text, prefill, pressed }: MandateOffer) =>
  type === "disposal" && !prefill ? homeSpokenOf(text) : homeIn(type, prefill ?? factsIn(type, text, pressed));

/** The mandate that the member speaks of; undefined where another one begins. */
function meantIn(mandates: readonly MandateDraftRecord[], offer: MandateOffer): MandateDraftRecord | undefined {
  const { text = "", pressed, prefill, isFiled, newest } = offer;
  const said = homeSaid(offer);
  // "Sell this for 5m" means what the file shows, and none that has its price already.
  const isFileMeant = isFiled && /\bsell this\b/i.test(text);
  const waiting = mandates.filter(isBeingWritten);
  // What the House keeps as a draft, a request for another mandate mustn't overwrite.
  const may = pressed || detectMandateIntent(text) ? waiting.filter(({ entity_id }) => !entity_id) : mandates;
  const possible = isFiled && waiting.length > 0 ? waiting : may;
  return mandateMeant(isFileMeant ? possible.filter(({ draft }) => !haveTwoPrices(draft, said)) : possible, {
    text,
    said,
    newest,
    tells: !prefill && !pressed && tellsOfHome(text),
    waits: isBeingWritten,
    homeOf: ({ draft, called }) => homeIn(offer.type, draft, called),
  });
}

/** The sale on record that the member orders again. Papers that come with their words are for one that isn't. */
const orderedAgain = ({ type, text, isFiled, rows }: MandateOffer) =>
  type === "disposal" && !isFiled ? saleOrderedAgain(rows ?? [], text) : undefined;

const standing = (type: MandateType, place: string) =>
  mandatesOf(type, place).filter(({ status }) => status !== "dismissed");

/**
 * The listing card that the member's words are about, with what they say and file now; undefined where they mean a mandate,
 * or begin another sale.
 */
export function offerListingCard(
  offer: MandateOffer,
  listings: readonly ListingIntakeCard[],
  filed: { docs: readonly unknown[]; prefill?: unknown },
): ListingIntakeCard | undefined {
  const { type, text, rows } = offer;
  const place = placeOf(offer);
  if (orderedAgain(offer)) return undefined;
  followRecords(type, rows ?? []);
  const recordOf = (card: ListingIntakeCard) =>
    saleOfListing(rows ?? [], card)?.record ?? rows?.find((row) => firstId(row, "id") === card.entity_id);
  const isRecorded = (card: ListingIntakeCard) => card.status === "confirmed" || recordOf(card) !== undefined;
  const sales = listings.map(
    (card): MandateDraftRecord => ({
      ...{ mandate_type: type, dedup_key: card.dedup_key, called: card.called, entity_id: "", updated_at: 0 },
      // The member may have named its home on the card alone.
      draft: { ...recordOf(card), ...card.prefill },
      docs: mandateDocuments(card.docs),
      status: isRecorded(card) ? "confirmed" : "draft",
    }),
  );
  const order = keysTouched(type, place);
  const turnOf = ({ dedup_key }: MandateDraftRecord) => order.indexOf(dedup_key);
  const meant = meantIn(
    [...sales, ...standing(type, place)].sort((one, other) => turnOf(one) - turnOf(other)),
    offer,
  );
  const card = listings.find(({ dedup_key }) => dedup_key === meant?.dedup_key);
  if (!card || isRecorded(card)) return card;
  const said = toldOfSale({ ...card.prefill, called: card.called }, text);
  const papers = mandateDocuments([...card.docs, ...(offer.docs ?? [])]);
  const prefill = withoutFormerHome(card.prefill, papers, said);
  const own = prefill === card.prefill ? [] : papersOfHome(papers, { ...prefill, ...said });
  return listingSaid(offer, listingWith({ ...card, prefill }, { ...filed, docs: [...own, ...filed.docs], said }));
}

function listingSaid(offer: MandateOffer, card: ListingIntakeCard): ListingIntakeCard {
  touchMandate(offer.type, placeOf(offer), card.dedup_key);
  const called = calledSince(card.called, offer.text);
  return cardToKeep(listingOfHome({ ...card, thread_id: placeOf(offer), called }));
}

/** A home is offered for sale by the papers that were filed with a message. */
export const beginListing = (
  offer: MandateOffer,
  filing: Parameters<typeof buildListingIntake>[0],
): ListingIntakeCard => listingSaid(offer, buildListingIntake(filing));

/** A document joins one mandate of a conversation, once: what the member removes stays away. */
const attached = new Set<string>();
registerSessionCacheCleaner(() => attached.clear());

function withFiled(place: string, docs: readonly MandateDocument[], filed: readonly unknown[]): MandateDocument[] {
  const all = [...docs];
  for (const document of mandateDocuments(filed)) {
    const key = `${place}::${document.id}`;
    if (!attached.has(key) && !all.some(({ id }) => id === document.id)) all.push(document);
    attached.add(key);
  }
  return all;
}

function confirmedCard(threadId: string, record: MandateDraftRecord): MandateCard {
  const { mandate_type: mandateType, dedup_key: dedupKey, draft: prefill, docs, entity_id } = record;
  return {
    ...buildMandateCard({ mandateType, dedupKey, threadId, prefill, docs }),
    status: "confirmed",
    entity_id,
    ref: entity_id,
    mandate_ref: entity_id,
    called: record.called,
  };
}

/** The mandate that the member's words go on with, or order again. */
function mandateKept(offer: MandateOffer): MandateDraftRecord | undefined {
  const { type } = offer;
  const again = orderedAgain(offer);
  if (!again) return meantIn(standing(type, placeOf(offer)), offer);
  const { id: entity_id, record: draft } = again;
  // The full form gives it without a key.
  const dedup_key = again.dedup_key || `${plainMandateKey(type, placeOf(offer))}::${entity_id}`;
  return { mandate_type: type, dedup_key, entity_id, draft, docs: [], status: "confirmed", updated_at: 0 };
}

/** Whether the card that answers a member's words shows what the House has on record already. */
export const isOnRecord = (offer: MandateOffer): boolean => mandateKept(offer)?.status === "confirmed";

/** The mandate of a conversation as it stands with what the member says now. */
function meantMandate(offer: MandateOffer): MandateCard {
  const { type, thread, text, pressed, earlierText, prefill, docs = [], isFiled, rows } = offer;
  const threadId = threadOf(offer);
  const place = placeOf(offer);
  if (thread.convId && thread.id) continueMandates(thread.id, thread.convId);
  followRecords(type, rows ?? []);

  const known = mandatesOf(type, place);
  const kept = mandateKept(offer);
  if (kept?.status === "confirmed") {
    touchMandate(type, place, kept.dedup_key);
    return confirmedCard(threadId, kept);
  }

  const isSale = type === "disposal";
  const draft = kept?.draft ?? {};
  const price = draft.asking_price_aed;
  const called = kept?.called;
  const { expectation_aed: asking_price_aed, ...facts } = kept
    ? toldOfSale({ ...draft, expectation_aed: price, called }, text)
    : saleFacts(text);
  const told = isSale ? { ...facts, asking_price_aed } : factsIn(type, text, pressed);
  const said = [known.length > 0 ? null : factsIn(type, earlierText), told, prefill];
  const begun = isSale ? withoutFormerHome(draft, mandateDocuments([...(kept?.docs ?? []), ...docs]), facts) : draft;
  const terms = { ...said.reduce<object>((before, now) => draftWith(type, before, now), begun), ...kept?.typed };
  const home = homeIn(type, terms, calledSince(called, text));
  const isOfHome = (paper: unknown) =>
    !isSale ||
    isFiled ||
    (!isPaperOfOther(asText(asRecord(paper).tells), home) && papersOfHome(mandateDocuments([paper]), home).length > 0);
  const papers = withFiled(`${type}::${place}`, kept?.docs ?? [], docs.filter(isOfHome));
  const own = isSale ? papersAlong(papers, home) : papers;
  for (const { id } of papers.filter((paper) => !own.includes(paper))) attached.delete(`${type}::${place}::${id}`);
  // What was filed for another purpose tells of no home that isn't named.
  const isNamed = isSale && (isFiled || [home.building, home.unit_no, home.community].some(isGiven));
  return {
    ...buildMandateCard({
      mandateType: type,
      dedupKey: kept?.dedup_key ?? newMandateDedupKey(type, place),
      threadId,
      prefill: isNamed ? { ...draftWith(type, toldByPapers(papers, home), terms), ...kept?.typed } : terms,
      docs: own,
    }),
    typed: kept?.typed,
    called: asText(home.called),
  };
}

/**
 * The mandate card of a conversation, brought up to date with what the member says now; its draft is kept for every
 * view. Once its mandate is recorded, a new request begins another one, and any other text shows the confirmed card.
 */
export function offerMandateCard(offer: MandateOffer): MandateCard {
  const card = cardToKeep(meantMandate(offer));
  syncMandateCardDraft(card, placeOf(offer));
  return card;
}

/**
 * The form that a member's words open begins with what they name, in the draft that it shares with the conversation. What
 * they have written into it by hand for another home stays: then nothing is taken. Answers whether the words were.
 */
export function beginMandateForm(offer: MandateOffer, shown: MandateDraftRecord | null): boolean {
  const order = { ...offer, pressed: true };
  const said = factsIn(offer.type, offer.text, true);
  if (!said) return false;
  if (shown?.status === "draft" && !shown.entity_id) {
    const typed = filledIn(shown.typed);
    const isEmpty = Object.keys(typed).length === 0 && shown.docs.length === 0;
    if (
      !isEmpty &&
      (isOtherHome(homeIn(offer.type, shown.draft), homeSaid(order), offer.text) ||
        hasOtherTerms(offer.type, said, typed))
    )
      return false;
    // What was only emptied again may be filled.
    if (isEmpty) upsertMandateDraft(shown.dedup_key, { typed: undefined });
    else goOnWithMandate(offer.type, threadOf(offer), shown.dedup_key);
  }
  // No card shows it to the member's other devices.
  const { dedup_key, mandate_type, args, docs } = meantMandate(order);
  touchMandate(mandate_type, placeOf(offer), dedup_key);
  upsertMandateDraft(dedup_key, { mandate_type, draft: normalizePurchaseDraft(args), docs: mandateDocuments(docs) });
  return true;
}
