import { extractChatRequirement, requirementNamedIn } from "../../chat/intents/chatRequirement";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { draftWith } from "../records/mandateNormalisers";
import type { MandateType } from "../records/mandateRecords";
import type { RecordedMandate } from "../records/recordedMandates";
import { disposalFacts } from "./disposalIntent";
import { buildMandateCard, type MandateCard } from "./mandateCard";
import {
  continueMandates,
  getMandateDraft,
  type MandateDocument,
  mandateDedupKey,
  mandateDocuments,
  newMandateDedupKey,
  plainMandateKey,
  syncMandateCardDraft,
} from "./mandateDraftStore";
import { detectMandateIntent, mandateTypeIn } from "./mandateIntent";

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
  /** The client's mandates of this type, as `readRecordedMandates` has them now; null when that failed. */
  recorded: readonly RecordedMandate[] | null;
}

/** What a text names of a mandate, without what its reader adds; null when it speaks of none. */
function factsIn(type: MandateType, text?: string): object | null {
  if (type === "disposal") return disposalFacts(text);
  const isInstruction = text && mandateTypeIn(text) === type;
  const requirement = isInstruction ? requirementNamedIn(text.trim()) : extractChatRequirement(text);
  return requirement && { ...requirement, tenure: requirement.tenure === "either" ? "" : requirement.tenure };
}

/** Whether something is said of which property it is. */
function namesProperty(type: MandateType, text = "", prefill: object = {}): boolean {
  if (type === "purchase") return factsIn(type, text) !== null;
  const { community, building, unit_no, plot_no, title_deed_ref } = draftWith(
    type,
    draftWith(type, {}, factsIn(type, text)),
    prefill,
  );
  return Boolean(community || building || unit_no || plot_no || title_deed_ref);
}

/** The key of the conversation's newest mandate, also after a reload, when only the House knows of it. */
function newestKey(type: MandateType, thread: string, recorded: readonly RecordedMandate[]): string {
  const key = mandateDedupKey(type, thread);
  const plain = plainMandateKey(type, thread);
  if (key !== plain || getMandateDraft(key)) return key;
  // The later ones end in the time at which they were begun.
  const further = recorded.map(({ dedup_key }) => dedup_key).filter((each) => each.startsWith(`${plain}::`));
  return further.sort().at(-1) ?? key;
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

/**
 * The mandate card of a conversation, brought up to date with what the member says now; its draft is kept for every
 * view. Once its mandate is recorded, a new request begins another one, and any other text shows the confirmed card.
 */
export function offerMandateCard(offer: MandateOffer): MandateCard {
  const { type, thread, clientId, text, pressed, earlierText, prefill, docs = [] } = offer;
  const recorded = offer.recorded ?? [];
  const threadId = thread.convId || thread.id || "";
  const place = threadId || clientId || "session";
  if (thread.convId && thread.id) continueMandates(thread.id, thread.convId);

  const newest = newestKey(type, place, recorded);
  const draft = getMandateDraft(newest);
  const known = recorded.find(({ dedup_key }) => dedup_key === newest);
  const isRecorded = known !== undefined || draft?.status === "confirmed";
  const isNew = pressed || detectMandateIntent(text) || namesProperty(type, text, prefill);
  if (isRecorded && !isNew) {
    const entity_id = draft?.entity_id || known?.id || "";
    const shown = { mandateType: type, dedupKey: newest, threadId, prefill: known?.record ?? draft?.draft };
    const card: MandateCard = {
      ...buildMandateCard({ ...shown, docs: draft?.docs }),
      status: "confirmed",
      entity_id,
      ref: entity_id,
      mandate_ref: entity_id,
    };
    syncMandateCardDraft(card, place);
    return card;
  }

  // A key that may be taken would show another mandate as this one.
  const mayBeTaken = isRecorded || (offer.recorded === null && !draft);
  const dedupKey = isNew && mayBeTaken ? newMandateDedupKey(type, place) : newest;
  const kept = isRecorded ? null : draft;
  const said = [isRecorded || kept ? null : factsIn(type, earlierText), factsIn(type, text), prefill];
  const card = buildMandateCard({
    mandateType: type,
    dedupKey,
    threadId,
    prefill: said.reduce<object>((before, now) => draftWith(type, before, now), kept?.draft ?? {}),
    docs: withFiled(`${type}::${place}`, kept?.docs ?? [], docs),
  });
  syncMandateCardDraft(card, place);
  return card;
}
