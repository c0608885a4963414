import type { ReplyRecord } from "../../session/requests/replyFields";
import type { InlineCard } from "./inlineCard";
import { fieldsOfCard, isLand, pruneMissingFields, withFields } from "./normalizeInlineCard";

const ROOMS = ["beds", "baths", "bedrooms", "bathrooms"];

/** Whether two cards are known under one name. */
export const isCopyOf = (card: InlineCard, next: InlineCard) =>
  ["dedup_key", "id", "seq"].some((name) => Boolean(next[name]) && card[name] === next[name]);

/** The cards with the next one, which takes the place of its copies, or else stands last. */
export const withCard = (cards: readonly InlineCard[], next: InlineCard): readonly InlineCard[] =>
  cards.some((card) => isCopyOf(card, next))
    ? cards.map((card) => (isCopyOf(card, next) ? next : card))
    : [...cards, next];

/**
 * The card of a conversation that one which just came stands for: its copy; or, where it has no key, the last of its kind,
 * until that is carried out.
 */
export function cardRepeated(cards: readonly InlineCard[], next: InlineCard): InlineCard | undefined {
  const { capability_id, dedup_key, thread_id = "" } = next;
  const copy = cards.find((card) => isCopyOf(card, next));
  if (copy || dedup_key || !capability_id) return copy;
  const last = cards.findLast((card) => card.capability_id === capability_id && (card.thread_id ?? "") === thread_id);
  // The House's word on how a mandate stands may still be on its way.
  const isOpen = last && !last.confirmed_at && ["pending_confirmation", "error"].includes(last.status);
  return isOpen ? last : undefined;
}

/** The values of a repeated card on top of those known: an empty one doesn't wipe what the member gave. */
function mergedFields(old: ReplyRecord, next: ReplyRecord): ReplyRecord {
  const clearsAll =
    Boolean(next.clear_beds) ||
    isLand({
      is_land: old.is_land || next.is_land,
      property_type: old.property_type || next.property_type,
      asset_class: old.asset_class || next.asset_class,
    });
  const counts = ([name, value]: [string, unknown]) => {
    if (Array.isArray(value)) return value.length > 0 || !Array.isArray(old[name]);
    if (value === null) return clearsAll || ROOMS.includes(name);
    return value !== undefined && value !== "";
  };
  return { ...old, ...Object.fromEntries(Object.entries(next).filter(counts)) };
}

/** A card brought up to date by its repetition. */
export function mergedCard(old: InlineCard, next: InlineCard): InlineCard {
  const fields = mergedFields(fieldsOfCard(old), next.fields);
  return {
    ...old,
    ...next,
    ...withFields(fields),
    seq: old.seq,
    id: old.id ?? next.id,
    entity_id: next.entity_id || old.entity_id,
    dedup_key: next.dedup_key || old.dedup_key,
    thread_id: next.thread_id || old.thread_id,
    target_desk: next.target_desk || old.target_desk,
    missing_fields: pruneMissingFields([...new Set([...old.missing_fields, ...next.missing_fields])], fields),
    status: old.status === "confirmed" ? "confirmed" : next.status,
  };
}
