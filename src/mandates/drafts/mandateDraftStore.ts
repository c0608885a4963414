import { changeKeptText, readKeptText } from "../../session/keptText/useKeptText";
import { asText, firstId, isRecord, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { isSame } from "../../session/requests/sameFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { raise } from "../../shell/houseEvents";
import { fieldsOfCard } from "../../workspace/cards/normalizeInlineCard";
import type { MandateDocument } from "../records/mandateDocuments";
import { draftWith } from "../records/mandateNormalisers";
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
  /** The conversation that has gone on with it, where that isn't the one of its key. */
  thread?: string;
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
/** The key under which each conversation writes its mandate of each type. */
const currentKeys = new Map<string, string>();

registerSessionCacheCleaner(() => {
  records.clear();
  currentKeys.clear();
});

/** Where the tab keeps a draft in which the member has typed. */
const placeOfTyped = (dedupKey: string) => `typed mandate ${dedupKey}`;

/** A draft as it was left, also before a reload. */
export function getMandateDraft(dedupKey: string): MandateDraftRecord | null {
  const left = records.has(dedupKey) ? {} : parsedRecord(readKeptText(placeOfTyped(dedupKey)));
  // An earlier build has kept the typed fields alone.
  if (left.dedup_key === dedupKey) records.set(dedupKey, left as unknown as MandateDraftRecord);
  return records.get(dedupKey) ?? null;
}

/** The key of a conversation's first mandate of a type. */
export const plainMandateKey = (type: MandateType, thread: string) => `${MANDATE_OPERATIONS[type]}::${thread}`;

/** Also where the tab keeps the key of the one typed last. */
const placeOf = (type: MandateType, thread: string) => `mandate typed last ${type}::${thread}`;

/** The key under which a conversation writes its mandate of a type at present; after a reload, the one typed last. */
export function mandateDedupKey(type: MandateType, thread: string): string {
  const typed = readKeptText(placeOf(type, thread));
  return currentKeys.get(placeOf(type, thread)) ?? (getMandateDraft(typed) ? typed : plainMandateKey(type, thread));
}

/** A conversation goes on with a mandate, also with one that was begun in another. */
export function goOnWithMandate(type: MandateType, thread: string, dedupKey: string): void {
  currentKeys.set(placeOf(type, thread), dedupKey);
  const draft = getMandateDraft(dedupKey);
  if (draft && threadOf(draft) !== thread) upsertMandateDraft(dedupKey, { thread });
}

/** The conversation in which a mandate is written. */
const threadOf = ({ dedup_key, thread }: MandateDraftRecord) => thread ?? dedup_key.split("::")[1] ?? "";

/** Begins another mandate of a type in a conversation. */
export function newMandateDedupKey(type: MandateType, thread: string): string {
  let begun = Date.now();
  while (records.has(`${plainMandateKey(type, thread)}::${begun}`)) begun += 1;
  const key = `${plainMandateKey(type, thread)}::${begun}`;
  goOnWithMandate(type, thread, key);
  return key;
}

/** A conversation's mandates of a type that still wait for the member, in the order in which they were begun. */
export function openMandates(type: MandateType, thread: string): MandateDraftRecord[] {
  const plain = plainMandateKey(type, thread);
  const isOwn = ({ dedup_key }: MandateDraftRecord) => dedup_key === plain || dedup_key.startsWith(`${plain}::`);
  return [...records.values()].filter((record) => isOwn(record) && record.status === "draft");
}

/** A conversation goes on under the House's id for it with the mandates that were begun before it was open there. */
export function continueMandates(localThread: string, thread: string): void {
  for (const type of Object.keys(MANDATE_OPERATIONS) as MandateType[]) {
    const key = currentKeys.get(placeOf(type, localThread));
    currentKeys.delete(placeOf(type, localThread));
    if (key && !currentKeys.has(placeOf(type, thread))) goOnWithMandate(type, thread, key);
  }
}

type MandatePatch = Partial<Omit<MandateDraftRecord, "dedup_key" | "draft" | "updated_at">> & { draft?: object };

/** Changes a draft, or begins it, and tells every view of it. Without a key nothing happens. */
export function upsertMandateDraft(dedupKey: string, patch: MandatePatch): MandateDraftRecord | null {
  if (!dedupKey) return null;
  const base = getMandateDraft(dedupKey);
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
  if (patch.typed) changeKeptText(placeOf(record.mandate_type, threadOf(record)), dedupKey);
  records.set(dedupKey, record);
  raise("zq:mandate-draft-sync", { dedup_key: dedupKey, record });
  return record;
}

/** The House has another mandate under a draft's key: what is being written goes on under a fresh one. */
export function renewMandateKey(type: MandateType, thread: string, dedupKey: string): string {
  const left = getMandateDraft(dedupKey);
  const key = newMandateDedupKey(type, thread);
  if (left?.status !== "draft") return key;
  const { draft, docs, typed } = left;
  upsertMandateDraft(key, { draft, docs, typed });
  upsertMandateDraft(dedupKey, { typed: undefined });
  return key;
}

/** The House has a draft on record as it was sent: what was changed since begins the next one. */
export function confirmMandateDraft(left: MandateDraftRecord, recorded: MandatePatch): void {
  const { dedup_key, mandate_type: type, draft, docs, typed, sent } = left;
  upsertMandateDraft(dedup_key, { ...recorded, status: "confirmed" });
  const thread = threadOf(left);
  const isLeft = sent && !(isSame(draft, sent.draft) && isSame(docs, sent.docs));
  if (isLeft && dedup_key === mandateDedupKey(type, thread)) {
    upsertMandateDraft(newMandateDedupKey(type, thread), { draft, docs, typed });
  }
}

/**
 * Takes a card of the conversation into its draft, if it proposes a mandate. What the card leaves empty stays. Where it
 * `wasThere` before a reload, what the member has typed since goes on.
 */
export function syncMandateCardDraft(card: unknown, fallbackThread = "", wasThere = false): void {
  if (!isRecord(card) || !isMandateCard(card)) return;
  const type = mandateCardType(card);
  const thread = firstId(card, "thread_id") || fallbackThread || "session";
  const key = asText(card.dedup_key) || plainMandateKey(type, thread);
  const kept = getMandateDraft(key);
  const fields = fieldsOfCard(card);
  const docs = mandateCardDocuments(card);
  const isConfirmed = card.status === "confirmed" || kept?.status === "confirmed";
  // A mandate that is done with doesn't take the place of the one that the member has begun since.
  const current = getMandateDraft(mandateDedupKey(type, thread));
  const staysBehind = isConfirmed || (wasThere && current?.typed);
  if (current?.status !== "draft" || !staysBehind) goOnWithMandate(type, thread, key);
  upsertMandateDraft(key, {
    mandate_type: type,
    draft: draftWith(type, kept?.draft, fields),
    ...(docs.length > 0 && { docs }),
    ...(isRecord(card.typed) && { typed: { ...card.typed, ...kept?.typed } }),
    status: isConfirmed ? "confirmed" : "draft",
    entity_id: firstId(card, "mandate_ref", "entity_id", "ref") || (kept?.entity_id ?? ""),
  });
}
