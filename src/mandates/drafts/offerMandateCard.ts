import { extractChatRequirement, requirementNamedIn } from "../../chat/intents/chatRequirement";
import { withoutRefusals } from "../../chat/intents/refusals";
import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { type MandateDocument, mandateDocuments } from "../records/mandateDocuments";
import { draftWith, filledIn, hasOtherTerms, normalizePurchaseDraft } from "../records/mandateNormalisers";
import type { MandateType } from "../records/mandateRecords";
import { isSavedDraft, type RecordedMandate, recordedIn } from "../records/recordedMandates";
import { buildMandateCard, type MandateCard } from "./mandateCard";
import {
  continueMandates,
  getMandateDraft,
  goOnWithMandate,
  type MandateDraftRecord,
  mandateDedupKey,
  newMandateDedupKey,
  openMandates,
  plainMandateKey,
  syncMandateCardDraft,
  upsertMandateDraft,
} from "./mandateDraftStore";
import { detectMandateIntent, mandateTypeIn } from "./mandateIntent";
import { isOtherHome, saleFacts, tellsOfHome, toldOfSale } from "./toldOfSale";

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
  /** What was last filed in this conversation. */
  docs?: readonly unknown[];
  /** The client's list of this type as the House has it now, saved drafts included; null when that failed. */
  rows: readonly ReplyRecord[] | null;
}

const threadOf = ({ thread }: MandateOffer) => thread.convId || thread.id || "";

/** What a text names of a mandate, without what its reader adds; null when it speaks of none. */
function factsIn(type: MandateType, text = "", isOrder = false): object | null {
  if (type === "disposal") return saleFacts(text);
  const wanted = withoutRefusals(text).trim();
  const isInstruction = isOrder || mandateTypeIn(wanted) === type;
  const requirement = isInstruction ? requirementNamedIn(wanted) : extractChatRequirement(wanted);
  const tenure = requirement?.tenure === "either" ? "" : requirement?.tenure;
  return requirement && { ...requirement, tenure, draft_source: text.trim() };
}

interface NewestMandate {
  key: string;
  draft: MandateDraftRecord | null;
  /** The House has it on its list. */
  known?: RecordedMandate;
  isRecorded: boolean;
  /** The House keeps it as a draft, which another one mustn't overwrite. */
  isSaved: boolean;
}

/** The conversation's newest mandate, also after a reload, when only the House knows of it. */
function newestMandate(type: MandateType, place: string, rows: readonly ReplyRecord[]): NewestMandate {
  const recorded = recordedIn(rows);
  const plain = plainMandateKey(type, place);
  let key = mandateDedupKey(type, place);
  if (key === plain && !getMandateDraft(key)) {
    // The later ones end in the time at which they were begun.
    const further = recorded.map(({ dedup_key }) => dedup_key).filter((each) => each.startsWith(`${plain}::`));
    key = further.sort().at(-1) ?? key;
  }
  const draft = getMandateDraft(key);
  const known = recorded.find(({ dedup_key }) => dedup_key === key);
  const isSaved = rows.some((row) => row.dedup_key === key && isSavedDraft(row));
  return { key, draft, known, isRecorded: known !== undefined || draft?.status === "confirmed", isSaved };
}

/** Whether the member speaks of another property than that of a mandate. What they only tell corrects the one they have. */
function isOther(draft: unknown, { type, text, prefill, pressed }: MandateOffer): boolean {
  const homeIn = (known: unknown) => asRecord(type === "purchase" ? normalizePurchaseDraft(known) : known);
  const said = prefill ?? factsIn(type, text, pressed);
  return !(tellsOfHome(text) && !prefill && !pressed) && isOtherHome(homeIn(draft), homeIn(said), text);
}

/** The key of the mandate that the member speaks of: the newest one, another that waits, or one that begins now. */
function keyOfMeant(offer: MandateOffer, place: string, newest: NewestMandate, isRequest: boolean): string {
  const { type, rows } = offer;
  const { key, draft, isRecorded, isSaved } = newest;
  // Without its draft, nothing on this page goes on with what was saved.
  const keyOfRequest = () => (isRequest || (isSaved && !draft) ? newMandateDedupKey(type, place) : key);
  if (!isRecorded && !isSaved && !isOther(draft?.draft, offer)) {
    // Without the House's list nobody knows whether the key is taken: it would show another mandate as this one.
    return rows === null && !draft ? keyOfRequest() : key;
  }
  const isTaken = (dedupKey: string) => rows?.some(({ dedup_key }) => dedup_key === dedupKey);
  const meant = openMandates(type, place).findLast((open) => !isTaken(open.dedup_key) && !isOther(open.draft, offer));
  return meant?.dedup_key ?? keyOfRequest();
}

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

function confirmedCard(type: MandateType, threadId: string, { key, draft, known }: NewestMandate): MandateCard {
  const entity_id = draft?.entity_id || known?.id || "";
  const prefill = known?.record ?? draft?.draft;
  return {
    ...buildMandateCard({ mandateType: type, dedupKey: key, threadId, prefill, docs: draft?.docs }),
    status: "confirmed",
    entity_id,
    ref: entity_id,
    mandate_ref: entity_id,
  };
}

/**
 * The mandate card of a conversation, brought up to date with what the member says now; its draft is kept for every
 * view. Once its mandate is recorded, a new request begins another one, and any other text shows the confirmed card.
 */
export function offerMandateCard(offer: MandateOffer): MandateCard {
  const { type, thread, clientId, text, pressed, earlierText, prefill, docs = [], rows } = offer;
  const threadId = threadOf(offer);
  const place = threadId || clientId || "session";
  if (thread.convId && thread.id) continueMandates(thread.id, thread.convId);

  const newest = newestMandate(type, place, rows ?? []);
  const isRequest = pressed || detectMandateIntent(text) || isOther(newest.draft?.draft ?? newest.known?.record, offer);
  if (newest.isRecorded && !isRequest) {
    const card = confirmedCard(type, threadId, newest);
    syncMandateCardDraft(card, place);
    return card;
  }

  const dedupKey = keyOfMeant(offer, place, newest, isRequest);
  const kept = getMandateDraft(dedupKey);
  const isFirst = !newest.draft && !newest.isRecorded && !newest.isSaved;
  const draft = kept?.draft ?? {};
  const price = draft.asking_price_aed;
  const { expectation_aed: asking_price_aed, ...facts } = toldOfSale({ ...draft, expectation_aed: price }, text);
  const told = type === "disposal" ? { ...facts, asking_price_aed } : factsIn(type, text, pressed);
  const said = [isFirst ? factsIn(type, earlierText) : null, told, prefill];
  const card = {
    ...buildMandateCard({
      mandateType: type,
      dedupKey,
      threadId,
      prefill: { ...said.reduce<object>((before, now) => draftWith(type, before, now), draft), ...kept?.typed },
      docs: withFiled(`${type}::${place}`, kept?.docs ?? [], docs),
    }),
    typed: kept?.typed,
  };
  syncMandateCardDraft(card, place);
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
    if (!isEmpty && (isOther(shown.draft, order) || hasOtherTerms(offer.type, said, typed))) return false;
    // What was only emptied again may be filled.
    if (isEmpty) upsertMandateDraft(shown.dedup_key, { typed: undefined });
    else goOnWithMandate(offer.type, threadOf(offer), shown.dedup_key);
  }
  offerMandateCard(order);
  return true;
}
