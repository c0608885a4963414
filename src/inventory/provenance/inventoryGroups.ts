/*
 * Sorts property records into kinds of stock, by the groups a record names or, where it names none
 * that is known, by its channel, organisation, agent, client and seat fields. INVENTORY_GROUPS is
 * the one source of the key type, the lookup map and the key set, so a new kind starts there. A
 * record may land in several groups or in none.
 */
import { asList, asRecord, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";

/** The kinds of stock that a property belongs to, in the order of their filter. */
export const INVENTORY_GROUPS = [
  { key: "developer", label: "Developer inventory", shortLabel: "Developer", tone: "blue" },
  { key: "zorv_qent_owned", label: "Zorv Qent-owned inventory", shortLabel: "Zorv Qent-Owned", tone: "gold" },
  { key: "broker", label: "Broker inventory", shortLabel: "Broker", tone: "dim" },
  { key: "agent", label: "Agent inventory", shortLabel: "Agent", tone: "green" },
  { key: "client_resale", label: "Client resale inventory", shortLabel: "Client Resale", tone: "amber" },
  {
    key: "capital_investor_resale",
    label: "Capital investor resale inventory",
    shortLabel: "Capital Investor Resale",
    tone: "gold",
  },
] as const;
export type InventoryGroup = (typeof INVENTORY_GROUPS)[number];
export type InventoryGroupKey = InventoryGroup["key"];

/**
 * Typed to take an unknown key, so unchecked values can be looked up without a cast.
 */
export const INVENTORY_GROUP_META: ReadonlyMap<unknown, InventoryGroup> = new Map(
  INVENTORY_GROUPS.map((group) => [group.key, group]),
);
export const INVENTORY_GROUP_KEYS: ReadonlySet<unknown> = new Set(INVENTORY_GROUP_META.keys());

const isGroupKey = (key: unknown): key is InventoryGroupKey => INVENTORY_GROUP_KEYS.has(key);
const lowerCase = (value: unknown) => asText(value).toLowerCase();

/** The groups that a record's own fields place it in. */
function derivedGroups(record: ReplyRecord): InventoryGroupKey[] {
  const source = asRecord(record.source);
  const sent = asRecord(record.provenance);
  const channel = lowerCase(record.channel || source.channel);
  const orgKind = lowerCase(record.org_kind || source.org_kind);
  const groups = new Set<InventoryGroupKey>();

  if (orgKind === "developer") groups.add("developer");
  if (orgKind === "brokerage" || orgKind === "broker" || channel === "broker") groups.add("broker");
  const agent =
    record.agent_id || record.agent_account_id || source.agent_account_id || asRecord(sent.assigned_agent).account_id;
  if (channel === "agent" || agent) groups.add("agent");
  // A client alone doesn't make a resale: client_id counts only together with title_deed_ref.
  if (channel === "client_disposal" || record.disposal_id || (record.client_id && record.title_deed_ref)) {
    groups.add("client_resale");
  }
  if (channel === "investor_disposal" || channel === "capital_resale") groups.add("capital_investor_resale");

  const hasSeat = record.source_seat || source.seat || source.source_seat;
  // Reads groups.size, so it must come after the rules above: desk stock is the House's only when
  // none of them claimed the record.
  const isDeskStock = groups.size === 0 && channel === "desk" && !hasSeat && lowerCase(source.kind) !== "item";
  const isOwned = asRecord(sent.marketing_relationship).is_zorv_qent_owned || record.is_zorv_qent_owned === true;
  if (isOwned || isDeskStock) groups.add("zorv_qent_owned");
  // The last resort for a record with a seat: { channel: "desk", source_seat: "S-4" } fails the
  // desk rule because of its seat and becomes broker stock.
  if (groups.size === 0 && record.source_seat) groups.add("broker");
  return [...groups];
}

/** The groups that the House names for a record, else those that follow from it. */
export function resolveInventoryGroups(record: unknown): InventoryGroupKey[] {
  if (!isRecord(record)) return [];
  const own = record.inventory_groups;
  // An array on the record itself wins even when it is empty; the provenance's list is read only
  // if the record has no array.
  const named = asList(Array.isArray(own) ? own : asRecord(record.provenance).inventory_groups);
  // ["agent", "x", "agent"] becomes "agent" once; a list of nothing but unknown names falls
  // through to the derived groups.
  const known = new Set(named.filter(isGroupKey));
  return known.size > 0 ? [...known] : derivedGroups(record);
}
