import type { ReplyRecord } from "../../session/requests/replyFields";
import type { InlineCard } from "./inlineCard";
import { fieldsOfCard, isLand, pruneMissingFields, withFields } from "./normalizeInlineCard";

/** A conversation has one open card of each of these. */
const SINGLE = [
  "client.mandate.create",
  "corporate.blueprint.submit",
  "dev.inventory.submit_pack",
  "agent.inventory.submit_pack",
  "agent.listing.submit",
  "agent.listing.upload",
];
const ROOMS = ["beds", "baths", "bedrooms", "bathrooms"];
const isOpen = ({ status }: InlineCard) => status !== "confirmed" && status !== "cancelled";

/** Whether two cards are known under one name. */
export const isCopyOf = (card: InlineCard, next: InlineCard) =>
  ["dedup_key", "id", "seq"].some((name) => Boolean(next[name]) && card[name] === next[name]);

/** The cards with the next one, which takes the place of its copies, or else stands last. */
export const withCard = (cards: readonly InlineCard[], next: InlineCard): readonly InlineCard[] =>
  cards.some((card) => isCopyOf(card, next))
    ? cards.map((card) => (isCopyOf(card, next) ? next : card))
    : [...cards, next];

/** Whether a card that just came is one that is there already. */
export function isSameCard(card: InlineCard, next: InlineCard): boolean {
  if (isCopyOf(card, next)) return true;
  // A member may want two homes at once: the House names their mandates apart.
  if (next.capability_id === "client.mandate.create" && card.dedup_key && next.dedup_key) return false;
  const isSameKind = SINGLE.includes(next.capability_id) && card.capability_id === next.capability_id;
  return isSameKind && (card.thread_id ?? "") === (next.thread_id ?? "") && isOpen(card);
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
