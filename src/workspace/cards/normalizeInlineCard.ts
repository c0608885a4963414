import { exactChoice } from "../../chat/directives/payloadFields";
import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstId,
  firstText,
  isRecord,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import type { InlineCard, InlineCardStatus } from "./inlineCard";

/** What the House may put beside a card's fields in place of among them. */
const FIELDS_BESIDE = [
  "requirement",
  "location",
  "community",
  "purpose",
  "transaction_type",
  "property_type",
  "bedrooms",
  "readiness",
  "completion_status",
  "budget_min_aed",
  "budget_max_aed",
  "min_price_aed",
  "max_price_aed",
  "intended_use",
  "timeline",
  "preferences",
  "service_category",
  "project_plan",
  "contact_reference",
  "target_desk",
  "folder_id",
  "vault_ids",
  "media_vault_ids",
  "all_vault_ids",
  "document_ids",
  "units",
  "project_name",
  "building",
  "unit_no",
  "price_aed",
  "ask_price",
  "size_sqft",
];

const STATUSES: readonly InlineCardStatus[] = ["pending_confirmation", "processing", "confirmed", "cancelled", "error"];
const ALWAYS_CONFIRMED = ["client.mandate.create", "corporate.blueprint.submit"];

const hasValue = (value: unknown) => value !== undefined && value !== null && String(value).trim() !== "";

export function isLand({ is_land, asset_class, property_type }: ReplyRecord): boolean {
  return Boolean(is_land) || /land/i.test(`${asText(asset_class)} ${asText(property_type)}`);
}

const ROOMS = ["beds", "bedrooms", "baths", "bathrooms"];
/** Asked for under any of the first names, a value under any of the second ones will do. */
const STAND_INS: readonly (readonly [asked: readonly string[], given: readonly string[]])[] = [
  [
    ["location", "community"],
    ["location", "community"],
  ],
  [
    ["budget", "budget_max_aed", "max_price_aed", "budget_min_aed"],
    ["budget_max_aed", "max_price_aed", "budget_min_aed", "min_price_aed"],
  ],
  [
    ["readiness", "completion_status"],
    ["readiness", "completion_status"],
  ],
  [
    ["purpose", "transaction_type"],
    ["purpose", "transaction_type"],
  ],
];

/** The names of the fields that the member still has to give. */
export function pruneMissingFields(names: unknown, fields: ReplyRecord): string[] {
  const hasNoRooms = isLand(fields) || /plot/i.test(asText(fields.property_type));
  const isAnswered = (name: string) =>
    hasValue(fields[name]) ||
    (hasNoRooms && ROOMS.includes(name)) ||
    STAND_INS.some(([asked, given]) => asked.includes(name) && given.some((other) => hasValue(fields[other])));
  return asList(names)
    .map((name) => asText(name).trim())
    .filter((name) => name && !isAnswered(name));
}

/** The desk that executes an operation. */
export function deskOfOperation(capability: string): string {
  if (capability.startsWith("corporate.")) return "corporate_services_desk";
  return capability.startsWith("client.mandate") ? "real_estate_desk" : "";
}

/** One set of values under a card's three names for them. */
export const withFields = (fields: ReplyRecord) => ({ args: fields, fields, data: fields });

/** A card's field values, whichever of its names they stand under. */
export function fieldsOfCard(card: ReplyRecord): ReplyRecord {
  return { ...asRecord(card.data), ...asRecord(card.arguments), ...asRecord(card.fields), ...asRecord(card.args) };
}

/** Tells an operation in one conversation from all others; undefined while either isn't known. */
export const dedupKeyOf = (operation: string, thread: string) =>
  operation && thread ? `${operation}::${thread}` : undefined;

/** The operation of a card that proposes a mandate, which needn't name one; "" for any other card. */
export function mandateOperation(card: ReplyRecord): string {
  const { mandate_card, mandate_type, card_type } = card;
  const named = firstText(card, "operation_id", "capability_id", "action_id", "tool_name").trim();
  if (mandate_type === "disposal" || named === "client.disposals.submit") return "client.disposals.submit";
  const isPurchase = mandate_card || mandate_type === "purchase" || card_type === "unmet_demand_request_form";
  return isPurchase || named === "client.mandate.create" ? "client.mandate.create" : "";
}

/** A card as the House sent it, in a directive or by itself, in the one form that the workspace knows. */
export function normalizeInlineCard(source: unknown, kind = "inline_card", conversationId = ""): InlineCard {
  const sent = asRecord(source);
  const card = [sent.inline_card, sent.operation_confirmation].find(isRecord) ?? sent;
  const fields = fieldsOfCard(card);
  for (const name of FIELDS_BESIDE) {
    // A field that the House empties stays empty.
    if (fields[name] === undefined && (card[name] ?? null) !== null) fields[name] = card[name];
  }

  const named = firstText(card, "capability_id", "operation_id", "tool_name") || asText(fields.capability_id);
  const capability = named.trim() || mandateOperation(card);
  const thread = firstId(card, "thread_id", "conversation_id") || firstId(fields, "thread_id") || conversationId;
  const desk = asText(card.target_desk) || asText(fields.target_desk) || deskOfOperation(capability);
  if (desk && !fields.target_desk) fields.target_desk = desk;
  const isOperation = [kind, card.type].includes("operation_confirmation") || ALWAYS_CONFIRMED.includes(capability);

  return {
    ...card,
    ...withFields(fields),
    card_type: asText(card.card_type) || (isOperation ? "operation_confirmation" : "confirmation"),
    capability_id: capability,
    operation_id: asText(card.operation_id) || capability,
    tool_name: asText(card.tool_name) || capability,
    thread_id: thread || undefined,
    dedup_key: asText(card.dedup_key) || asText(fields.dedup_key) || undefined,
    target_desk: desk || undefined,
    missing_fields: pruneMissingFields(card.missing_fields ?? fields.missing_fields, fields),
    status: exactChoice(STATUSES, card.status) ?? "pending_confirmation",
    seq: asNumber(card.seq) ?? Date.now() + Math.random(),
  };
}
