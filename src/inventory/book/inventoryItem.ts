import { isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { formatHandoverLabel, formatUnitSpecs, joinUniqueSegments, unitLabel } from "../../ui/formats/propertyText";

const firstPresent = (item: unknown, ...names: string[]): unknown =>
  isRecord(item) ? names.map((name) => item[name]).find((value) => value !== undefined && value !== null) : undefined;

/** What tells a property apart in a book: its id or reference, else its place in the list. */
export const inventoryItemId = (item: unknown, index = 0): string =>
  String(firstPresent(item, "id", "ref", "item_id", "listing_id") ?? index);

/** Which property it is, whatever list it stands in; "" for one without a name. */
export const inventoryItemRef = (item: unknown): string => String(firstPresent(item, "id", "ref", "item_id") ?? "");

const words = (value: unknown) => String(value || "").trim();

/** What a property's row says: its name, and below it whatever the name doesn't say already. */
export function inventoryRowTexts(item: ReplyRecord): { title: string; meta: string } {
  const { project, building, community } = item;
  const unit = unitLabel(item.unit_no || "");
  const named = joinUniqueSegments(item.title ? [item.title] : [project, building, unit]);
  const title = named || words(item.ref || item.id);
  const ref = words(item.ref);
  const isNamed = title.split(" · ").some((segment) => segment.toLowerCase() === ref.toLowerCase());
  const specs = {
    unitType: item.unit_type || item.property_type || item.asset_class,
    beds: item.beds,
    sqft: inventorySize(item),
    floor: item.floor,
  };
  const meta = joinUniqueSegments([
    isNamed ? "" : ref,
    ...[project, building, unit, community].filter(
      (part) => words(part) && !title.toLowerCase().includes(words(part).toLowerCase()),
    ),
    formatUnitSpecs(specs),
    item.handover ? formatHandoverLabel(item.handover) : "",
  ]);
  return { title, meta };
}

export const inventorySize = (item: ReplyRecord) => item.size_sqft || item.sqft || item.bua_sqft;
