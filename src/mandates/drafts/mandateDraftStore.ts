import { changeKeptText, readKeptText, storedKeysAfter } from "../../session/keptText/useKeptText";
import { asText, firstId, isRecord, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { raise } from "../../shell/houseEvents";
import { fieldsOfCard } from "../../workspace/cards/normalizeInlineCard";
import type { MandateDocument } from "../records/mandateDocuments";
import { draftWith, hasOtherTerms } from "../records/mandateNormalisers";
import { MANDATE_OPERATIONS, type MandateType } from "../records/mandateRecords";
import { isMandateCard, mandateCardDocuments, mandateCardType } from "./mandateCard";

/** A mandate that is being written, or has been recorded, as every view of it shares it. */
export interface MandateDraftRecord {
  /** Its key: the House records one mandate for each, however often it is submitted. */
  dedup_key: string;
  mandate_type: MandateType;
  /** A `PurchaseRequirement` or `DisposalMandate`, or a part of one. */
  draft: ReplyRecord;
  /** In the order in which they were attached. */
  docs: readonly MandateDocument[];
  status: "draft" | "confirmed";
  /** The House's reference; "" until it has recorded the mandate. */
  entity_id: string;
  /** The fields that the member has typed or emptied by hand: nothing else changes them until the House has them. */
  typed?: ReplyRecord;
  /** As it went out to the House, whether or not an answer came. */
  sent?: Pick<MandateDraftRecord, "draft" | "docs">;
  /** The key under which it was begun, if the member has gone on with it under this one. */
  begun_as?: string;
  /** Milliseconds. */
  updated_at: number;
}

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** A shared mandate draft has changed. */
    "zq:mandate-draft-sync": { dedup_key: string; record: MandateDraftRecord };
  }
}

const records = new Map<string, MandateDraftRecord>();
/** The key under which each conversation writes its mandate of each type, once it isn't the plain one. */
const currentKeys = new Map<string, string>();

registerSessionCacheCleaner(() => {
  records.clear();
  currentKeys.clear();
});

export const getMandateDraft = (dedupKey: string): MandateDraftRecord | null => records.get(dedupKey) ?? null;

/** The key of a conversation's first mandate of a type. */
export const plainMandateKey = (type: MandateType, thread: string) => `${MANDATE_OPERATIONS[type]}::${thread}`;

const placeOf = (type: MandateType, thread: string) => `${type}::${thread}`;

/** The key under which a conversation writes its mandate of a type at present. */
export const mandateDedupKey = (type: MandateType, thread: string): string =>
  currentKeys.get(placeOf(type, thread)) ?? plainMandateKey(type, thread);

/** Begins another mandate of a type in a conversation. */
export function newMandateDedupKey(type: MandateType, thread: string): string {
  let begun = Date.now();
  while (records.has(`${plainMandateKey(type, thread)}::${begun}`)) begun += 1;
  const key = `${plainMandateKey(type, thread)}::${begun}`;
  currentKeys.set(placeOf(type, thread), key);
  return key;
}

function isOfThread(type: MandateType, thread: string, dedupKey: string): boolean {
  const plain = plainMandateKey(type, thread);
  return dedupKey === plain || dedupKey.startsWith(`${plain}::`);
}

/** A conversation's mandates of a type that still wait for the member, in the order in which they were begun. */
export const openMandates = (type: MandateType, thread: string): MandateDraftRecord[] =>
  [...records.values()].filter(({ dedup_key, status }) => isOfThread(type, thread, dedup_key) && status === "draft");

/** A conversation goes on under the House's id for it with the mandates that were begun before it was open there. */
export function continueMandates(localThread: string, thread: string): void {
  for (const type of Object.keys(MANDATE_OPERATIONS) as MandateType[]) {
    const key = currentKeys.get(placeOf(type, localThread));
    currentKeys.delete(placeOf(type, localThread));
    if (key && !currentKeys.has(placeOf(type, thread))) currentKeys.set(placeOf(type, thread), key);
  }
}

type MandatePatch = Partial<Omit<MandateDraftRecord, "dedup_key" | "draft" | "updated_at">> & { draft?: object };

/** Where the tab keeps a draft in which the member has typed. */
const placeOfTyped = (dedupKey: string) => `typed mandate ${dedupKey}`;

/** A draft as it was left, also before a reload. */
function leftDraft(dedupKey: string): Partial<MandateDraftRecord> | undefined {
  const text = records.has(dedupKey) ? "" : readKeptText(placeOfTyped(dedupKey));
  return text ? parsedRecord(text) : records.get(dedupKey);
}

/** Changes a draft, or begins it, and tells every view of it. Without a key nothing happens. */
export function upsertMandateDraft(dedupKey: string, patch: MandatePatch): MandateDraftRecord | null {
  if (!dedupKey) return null;
  const base = leftDraft(dedupKey);
  const isLeft = patch.status === "confirmed" || ("typed" in patch && !patch.typed);
  const typed = isLeft ? undefined : patch.typed ? { ...base?.typed, ...patch.typed } : base?.typed;
  const record: MandateDraftRecord = {
    mandate_type: dedupKey.startsWith(MANDATE_OPERATIONS.disposal) ? "disposal" : "purchase",
    docs: [],
    status: "draft",
    entity_id: "",
    ...base,
    ...patch,
    dedup_key: dedupKey,
    draft: { ...base?.draft, ...patch.draft, ...typed },
    typed,
    updated_at: Date.now(),
  };
  if (typed ?? base?.typed) changeKeptText(placeOfTyped(dedupKey), typed ? JSON.stringify(record) : "");
  records.set(dedupKey, record);
  raise("zq:mandate-draft-sync", { dedup_key: dedupKey, record });
  return record;
}

/** What is being written goes on under another key, and comes back after a reload under that one alone. */
export function moveTypedMandate(from: MandateDraftRecord | null, dedupKey: string): void {
  if (from?.status !== "draft" || from.dedup_key === dedupKey) return;
  const { dedup_key: begun_as, mandate_type, draft, docs, typed } = from;
  upsertMandateDraft(dedupKey, { mandate_type, draft, docs, typed, begun_as });
  upsertMandateDraft(begun_as, { typed: undefined });
}

/** The House has a draft on record as it was sent: what was changed since begins the next one. */
export function confirmMandateDraft(left: MandateDraftRecord, recorded: MandatePatch): void {
  const { dedup_key, mandate_type: type, draft, docs, typed, sent } = left;
  const done = { entity_id: recorded.entity_id, status: "confirmed" } as const;
  upsertMandateDraft(dedup_key, { ...recorded, ...done });
  const begun = records.get(left.begun_as ?? "");
  if (begun && !hasOtherTerms(type, begun.draft, draft)) upsertMandateDraft(begun.dedup_key, done);
  const [, thread = ""] = dedup_key.split("::");
  const isLeft = sent && !(isSame(draft, sent.draft) && isSame(docs, sent.docs));
  if (isLeft && dedup_key === mandateDedupKey(type, thread)) {
    upsertMandateDraft(newMandateDedupKey(type, thread), { draft, docs, typed });
  }
}

/** A conversation goes on with the mandate that was typed last in it before the page was loaded anew. */
export function restoreTypedMandate(type: MandateType, thread: string): void {
  if (getMandateDraft(mandateDedupKey(type, thread))?.typed) return;
  const left = storedKeysAfter(placeOfTyped("")).filter((key) => isOfThread(type, thread, key) && !records.has(key));
  const last = left.sort().at(-1);
  if (!last) return;
  currentKeys.set(placeOf(type, thread), last);
  upsertMandateDraft(last, {});
}

/** Takes a card of the conversation into its draft, if it proposes a mandate. What the card leaves empty stays. */
export function syncMandateCardDraft(card: unknown, fallbackThread = ""): void {
  if (!isRecord(card) || !isMandateCard(card)) return;
  const type = mandateCardType(card);
  const thread = firstId(card, "thread_id") || fallbackThread || "session";
  const key = asText(card.dedup_key) || plainMandateKey(type, thread);
  const kept = leftDraft(key);
  const fields = fieldsOfCard(card);
  const docs = mandateCardDocuments(card);
  const isConfirmed = card.status === "confirmed" || kept?.status === "confirmed";
  // A mandate that is done with doesn't take the place of the one that the member has begun since.
  const current = getMandateDraft(mandateDedupKey(type, thread));
  if (!isConfirmed || current?.status !== "draft") currentKeys.set(placeOf(type, thread), key);
  upsertMandateDraft(key, {
    mandate_type: type,
    // After a reload, the card is as old as its last message.
    draft: records.has(key) ? draftWith(type, kept?.draft, fields) : draftWith(type, fields, kept?.draft),
    ...(docs.length > 0 && { docs }),
    ...(isRecord(card.typed) && { typed: { ...card.typed, ...kept?.typed } }),
    status: isConfirmed ? "confirmed" : "draft",
    entity_id: firstId(card, "mandate_ref", "entity_id", "ref") || (kept?.entity_id ?? ""),
  });
}
