import { asNumber, asRecord, asText, firstId, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { bothChosen, isSame } from "../../session/requests/sameFields";
import { fieldsOfCard } from "../../workspace/cards/normalizeInlineCard";
import type { MandateDocument } from "../records/mandateDocuments";
import { draftWith, hasOtherTerms } from "../records/mandateNormalisers";
import type { MandateType } from "../records/mandateRecords";
import { isSavedDraft } from "../records/recordedMandates";
import { isMandateCard, mandateCardDocuments, mandateCardType } from "./mandateCard";
import {
  book,
  getMandateDraft,
  houseNow,
  isSameTerms,
  type MandateDraftRecord,
  type MandateTerms,
  plainMandateKey,
  renewMandateKey,
  threadOfKey,
  touchMandate,
  upsertMandateDraft,
} from "./mandateDraftStore";

// What a mandate's card says of it, and what the House has under its key, taken into the tab's book.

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
  const at = stored ?? houseNow();
  touchMandate(type, thread, key, at);
  const kept = getMandateDraft(key);
  const fields = fieldsOfCard(card);
  const entity_id = firstId(card, "mandate_ref", "entity_id", "ref");
  if (card.status === "confirmed") {
    if (kept?.status !== "confirmed") mandateRecorded(type, key, { ...fields, id: entity_id });
    return;
  }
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
    // A card without papers says nothing of them.
    shared: { draft, docs: given.length > 0 ? given : (kept?.shared?.docs ?? []), at },
    status: kept?.status === "confirmed" ? "confirmed" : "draft",
    entity_id: entity_id || (kept?.entity_id ?? ""),
  });
}

/** The same for a card as the House keeps it; one that doesn't say when it changed is older than any that does. */
export const takeStoredCard = (card: ReplyRecord, thread: string) =>
  syncMandateCardDraft(card, thread, asNumber(card.changed_at) ?? 0);

const documentsOf = ({ doc_node_ids }: ReplyRecord, known: readonly MandateDocument[] = []): MandateDocument[] =>
  mandateCardDocuments({ data: { doc_node_ids } }).map(
    (document) => known.find(({ id }) => id === document.id) ?? document,
  );

/**
 * The House has a mandate on record, whoever learns of it: on the terms that were sent. What was changed here since begins
 * the next one.
 */
export function mandateRecorded(type: MandateType, dedupKey: string, row: ReplyRecord): void {
  const left = getMandateDraft(dedupKey);
  if (left?.status === "confirmed") {
    const draft = draftWith(type, left.draft, row);
    if (!isSame(draft, left.draft)) upsertMandateDraft(dedupKey, { draft, sent: undefined });
    return;
  }
  const given = left?.sent ?? left?.shared;
  const docs = documentsOf(row, left?.docs);
  const isOwn = left?.status === "draft" && (left.sent !== undefined || !isSameTerms(left, given));
  // A copy of this tab may have sent the same.
  const isOnRecord = () => !hasOtherTerms(type, left?.draft, draftWith(type, {}, row)) && isSame(left?.docs, docs);
  const goesOn = isOwn && !(left.sent ? isSameTerms(left, left.sent) : isOnRecord());
  if (goesOn) renewMandateKey(left);
  if (!left) touchMandate(type, threadOfKey(dedupKey), dedupKey, Date.parse(asText(row.created)) || 0);
  const known = {
    draft: { ...draftWith(type, goesOn ? given?.draft : left?.draft, row) },
    docs: (goesOn ? given?.docs : left?.docs) ?? docs,
  };
  upsertMandateDraft(dedupKey, {
    ...{ mandate_type: type, ...known, shared: { ...known, at: houseNow() } },
    status: "confirmed",
    entity_id: firstId(row, "id"),
    differs: goesOn || (isOwn && hasOtherTerms(type, left.draft, row)),
  });
}

/** The House keeps a mandate as a draft: as it was sent, or was saved elsewhere. */
export function mandateSaved(type: MandateType, dedupKey: string, row: ReplyRecord): void {
  const left = getMandateDraft(dedupKey);
  const known = left?.sent ?? { draft: { ...draftWith(type, {}, row) }, docs: documentsOf(row, left?.docs) };
  const typed = typedSince(left, known);
  if (!left) touchMandate(type, threadOfKey(dedupKey), dedupKey, Date.parse(asText(row.created)) || 0);
  upsertMandateDraft(dedupKey, {
    ...{ mandate_type: type, entity_id: firstId(row, "id"), sent: undefined, typed: undefined },
    draft: known.draft,
    docs: papersWith(known.docs, left?.docs, left?.sent ?? left?.shared),
    shared: { ...known, at: houseNow() },
  });
  if (Object.keys(typed).length > 0) upsertMandateDraft(dedupKey, { typed });
}

/** Brings the tab's book to what the House has by now; `rows` are its list of a type. */
export function followRecords(type: MandateType, rows: readonly ReplyRecord[]): void {
  const { told } = book();
  for (const row of rows.filter((each) => !told.has(each))) {
    told.add(row);
    const dedupKey = asText(row.dedup_key);
    const left = getMandateDraft(dedupKey);
    if (!dedupKey || !firstId(row, "id")) continue;
    if (!isSavedDraft(row)) mandateRecorded(type, dedupKey, row);
    else if (left?.entity_id !== firstId(row, "id") && left?.status !== "dismissed") mandateSaved(type, dedupKey, row);
  }
}
