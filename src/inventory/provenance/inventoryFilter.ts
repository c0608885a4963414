/*
 * Counts records for each inventory filter and tests single records against a chosen one. Both
 * exported functions rest on needsReview and resolveInventoryGroups, so a filter's count equals
 * the number of records it lets through; a change to one must keep the other in step.
 */
import { asList } from "../../session/requests/replyFields";
import { INVENTORY_GROUPS, type InventoryGroupKey, resolveInventoryGroups } from "./inventoryGroups";
import { resolveProvenance } from "./inventoryProvenance";

export type InventoryFilterKey = "all" | "source_review" | InventoryGroupKey;
/** How many records each filter finds. One that is in several groups counts in each. */
export type InventoryFilterCounts = Record<InventoryFilterKey, number>;

function needsReview(record: unknown): boolean {
  const { source_review_required, assignment_review_required } = resolveProvenance(record);
  return source_review_required || assignment_review_required;
}

export function computeInventoryFilterCounts(records: unknown): InventoryFilterCounts {
  const listed = asList(records);
  const groups = listed.flatMap(resolveInventoryGroups);
  // Counting from the fixed list gives a group without records a 0 instead of leaving its key out.
  const perGroup = INVENTORY_GROUPS.map(({ key }) => [key, groups.filter((group) => group === key).length]);
  return {
    all: listed.length,
    source_review: listed.filter(needsReview).length,
    ...Object.fromEntries(perGroup),
  };
}

export function matchesInventoryFilter(record: unknown, key?: string | null): boolean {
  if (!key || key === "all") return true;
  if (key === "source_review") return needsReview(record);
  return resolveInventoryGroups(record).some((group) => group === key);
}
