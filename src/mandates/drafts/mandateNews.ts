import { asNumber, asRecord, asText, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { bothChosen, isSame } from "../../session/requests/sameFields";
import type { InlineCard } from "../../workspace/cards/inlineCard";
import { fieldsOfCard } from "../../workspace/cards/normalizeInlineCard";
import type { MandateDocument } from "../records/mandateDocuments";
import { draftWith, hasOtherTerms } from "../records/mandateNormalisers";
import type { MandateType } from "../records/mandateRecords";
import { isSavedDraft, mandateState } from "../records/recordedMandates";
import { isListingIntake } from "./listingIntake";
import { isMandateCard, mandateCardDocuments, mandateCardType } from "./mandateCard";
import {
  book,
  getMandateDraft,
  houseNow,
  isSameTerms,
  leaveMandate,
  type MandateDraftRecord,
  type MandateTerms,
  mandatesOf,
  plainMandateKey,
  threadOfKey,
  touchMandate,
  upsertMandateDraft,
} from "./mandateDraftStore";

// What a mandate's card says of it, and what the House has under its key, taken into the tab's book.

/**
 * A card as the conversation keeps it for the member's other devices: with the time at which it said something new last, for a
 * repeated one keeps its first `seq`, and with the House's draft that it goes on with.
 */
export const cardToKeep = <Card extends InlineCard>(card: Card): Card => ({
  ...card,
  changed_at: houseNow(),
  entity_id: card.entity_id || getMandateDraft(card.dedup_key ?? "")?.entity_id || undefined,
});

/** What the member has typed since others have had a mandate on these terms. */
const typedSince = (record: MandateDraftRecord | null, known: MandateTerms | undefined): ReplyRecord =>
  Object.fromEntries(Object.entries(record?.typed ?? {}).filter(([name, value]) => !isSame(value, known?.draft[name])));

/** The papers that others have with a mandate now, with what was attached or removed here since they had those of `known`. */
function papersWith(
  given: readonly MandateDocument[],
  docs: readonly MandateDocument[] = [],
  known?: MandateTerms,
): readonly MandateDocument[] {
  if (given.length === 0) return docs;
  const idsOf = (papers: readonly MandateDocument[] = []) => papers.map(({ id }) => id);
  const ids = bothChosen(idsOf(given), idsOf(docs), idsOf(known?.docs));
  return ids.flatMap((id) => [...given, ...docs].find((document) => document.id === id) ?? []);
}

/**
 * Takes a card of the conversation into its draft, if it proposes a mandate. What the card leaves empty stays, and so does
 * what was typed here since. One that comes back with its conversation was `stored` by then, maybe before what is here.
 */
export function syncMandateCardDraft(card: unknown, fallbackThread = "", stored?: number): void {
  if (!isRecord(card) || !isMandateCard(card)) return;
  const type = mandateCardType(card);
  const thread = firstId(card, "thread_id") || fallbackThread || "session";
  const key = asText(card.dedup_key) || plainMandateKey(type, thread);
  const kept = getMandateDraft(key);
  const fields = fieldsOfCard(card);
  const entity_id = firstId(card, "mandate_ref", "entity_id", "ref");
  if (card.status === "confirmed") {
    if (kept?.status !== "confirmed") mandateRecorded(type, key, { ...fields, id: entity_id });
    return;
  }
  const at = stored ?? asNumber(card.changed_at) ?? houseNow();
  touchMandate(type, thread, key, at);
  if (stored !== undefined && kept?.shared && at <= kept.shared.at) return;

  const typed = typedSince(kept, kept?.shared);
  const before = Object.fromEntries(Object.keys(typed).map((name) => [name, kept?.shared?.draft[name]]));
  const draft = { ...draftWith(type, { ...kept?.draft, ...before }, fields), ...asRecord(card.typed) };
  const given = mandateCardDocuments(card);
  upsertMandateDraft(key, {
    mandate_type: type,
    draft,
    docs: papersWith(given, kept?.docs, kept?.shared),
    typed: { ...asRecord(card.typed), ...typed },
    called: asText(card.called) || kept?.called,
    // A card without papers says nothing of them.
    shared: { draft, docs: given.length > 0 ? given : (kept?.shared?.docs ?? []), at },
    status: kept?.status === "confirmed" ? "confirmed" : "draft",
    entity_id: entity_id || (kept?.entity_id ?? ""),
  });
}

/** The same for a card as the House keeps it; one that doesn't say when it changed is older than any that does. */
export function takeStoredCard(card: ReplyRecord, thread: string): void {
  const stored = asNumber(card.changed_at) ?? 0;
  if (isListingIntake(card)) touchMandate("disposal", thread, card.dedup_key, stored);
  else syncMandateCardDraft(card, thread, stored);
}

/** Takes the cards of a conversation as the House keeps it: another device may have gone on with a mandate, or dismissed it. */
export function takeStoredCards(cards: readonly InlineCard[], thread: string, isWhole: boolean): void {
  for (const card of cards) takeStoredCard(card, thread);
  const isGone = ({ shared, dedup_key }: MandateDraftRecord) =>
    shared && !cards.some((card) => card.dedup_key === dedup_key);
  for (const type of isWhole ? (["purchase", "disposal"] as const) : []) {
    for (const { dedup_key } of mandatesOf(type, thread).filter(isGone)) leaveMandate(type, thread, dedup_key);
  }
}

const documentsOf = ({ doc_node_ids }: ReplyRecord, known: readonly MandateDocument[] = []): MandateDocument[] =>
  mandateCardDocuments({ data: { doc_node_ids } }).map(
    (document) => known.find(({ id }) => id === document.id) ?? document,
  );

/** What the House says of a mandate. */
const termsOf = (type: MandateType, row: ReplyRecord, known: MandateTerms | null): MandateTerms => ({
  draft: { ...draftWith(type, {}, row) },
  docs: documentsOf(row, known?.docs),
});

const isOnTerms = (type: MandateType, { draft, docs }: MandateTerms, recorded: MandateTerms) =>
  !hasOtherTerms(type, draft, recorded.draft) && isSame(docs, recorded.docs);

const UNSENT = { sent: undefined, saved: undefined };

/** A mandate that only the House tells of belongs to the conversation in which it was begun. */
function touchRecorded(type: MandateType, dedupKey: string, { created }: ReplyRecord): void {
  if (!getMandateDraft(dedupKey)) {
    touchMandate(type, threadOfKey(dedupKey), dedupKey, Date.parse(asText(created)) || 0);
  }
}

/**
 * The House has a mandate on record, whoever learns of it: on the terms that were sent. What was changed here since waits
 * for the next draft.
 */
export function mandateRecorded(type: MandateType, dedupKey: string, row: ReplyRecord): void {
  const left = getMandateDraft(dedupKey);
  if (left?.status === "confirmed") {
    const draft = draftWith(type, left.draft, row);
    if (!isSame(draft, left.draft)) upsertMandateDraft(dedupKey, { draft });
    return;
  }
  const sent = left?.sent ?? left?.saved;
  const given = sent ?? left?.shared;
  const recorded = termsOf(type, row, left);
  const isOwn = left?.status === "draft" && (sent !== undefined || !isSameTerms(left, given));
  // A copy of this tab may have sent the same.
  const isChanged = isOwn && !(sent ? isSameTerms(left, sent) : isOnTerms(type, left, recorded));
  const isOver = mandateState(type, row) === "withdrawn";
  const known = isChanged ? given : left;
  const draft = { ...draftWith(type, known?.draft, row) };
  const docs = known?.docs ?? recorded.docs;
  touchRecorded(type, dedupKey, row);
  upsertMandateDraft(dedupKey, {
    ...{ mandate_type: type, draft, docs, status: "confirmed", entity_id: firstId(row, "id") },
    shared: { draft, docs, at: houseNow() },
    differs: isChanged || (isOwn && hasOtherTerms(type, left.draft, row)),
    // One that has ended is no news of what was sent.
    ...(isOver && UNSENT),
    // What went out to such a one was sent in vain.
    ...((isChanged || (isOver && left?.sent)) && { rest: { draft: left.draft, docs: left.docs, typed: left.typed } }),
  });
  // That is told once.
  if (sent) upsertMandateDraft(dedupKey, UNSENT);
}

/** The House keeps a mandate as a draft, on these terms. What was typed since stays upon them. */
export function mandateSaved(type: MandateType, dedupKey: string, saved: MandateTerms, row: ReplyRecord): void {
  const left = getMandateDraft(dedupKey);
  const typed = typedSince(left, saved);
  touchRecorded(type, dedupKey, row);
  upsertMandateDraft(dedupKey, {
    ...{ mandate_type: type, entity_id: firstId(row, "id"), draft: saved.draft },
    ...{ saved, sent: undefined, typed: undefined },
    docs: papersWith(saved.docs, left?.docs, left?.sent ?? left?.saved ?? left?.shared),
  });
  if (Object.keys(typed).length > 0) upsertMandateDraft(dedupKey, { typed });
}

/** A draft on the House's list. On other terms than it was sent with, it has been saved anew elsewhere. */
function followSaved(type: MandateType, dedupKey: string, row: ReplyRecord): void {
  const left = getMandateDraft(dedupKey);
  const recorded = termsOf(type, row, left);
  if (left?.status === "dismissed") return;
  if (left?.entity_id !== firstId(row, "id")) mandateSaved(type, dedupKey, recorded, row);
  // Its card says more than was saved.
  else if (!left.saved) upsertMandateDraft(dedupKey, { saved: recorded });
  else if (!isOnTerms(type, left.saved, recorded)) mandateSaved(type, dedupKey, recorded, row);
}

/** Brings the tab's book to what the House has by now; `rows` are its list of a type. */
export function followRecords(type: MandateType, rows: readonly ReplyRecord[]): void {
  const { told } = book();
  for (const row of rows.filter((each) => !told.has(each))) {
    told.add(row);
    const dedupKey = asText(row.dedup_key);
    const follow = isSavedDraft(row) ? followSaved : mandateRecorded;
    if (dedupKey && firstId(row, "id")) follow(type, dedupKey, row);
  }
}
