import { askHouse } from "../../session/askHouse";
import { asList, asNumber, asRecord, asText, firstId, type ReplyRecord } from "../../session/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { isSeeker } from "../listingSeats";

/** The same requirement asked for again within this time is the same one. */
const REPEAT_MS = 4000;
/** The newest requirement that the House has, or is getting. */
let last: { key: string; until: number; taken: Promise<boolean> } | null = null;
/** Filters that were sent, and whether the House took them: none files itself twice. */
const filed = new Map<string, boolean>();

registerSessionCacheCleaner(() => {
  last = null;
  filed.clear();
});

const isCapitalRole = (role: string) => role === "investor" || role === "capital";

const firstAmount = (filter: ReplyRecord, ...names: string[]) =>
  names.map((name) => asNumber(filter[name])).find(Boolean) ?? null;

function requirementBody(filter: ReplyRecord, role: string) {
  const areas = asList(filter.areas).map(asText).filter(Boolean);
  const beds = asNumber(filter.beds_min ?? (filter.beds || filter.beds === 0 ? filter.beds : filter.bedrooms)) ?? null;
  const isLand = filter.asset_class === "land" || filter.assetClass === "land";
  const purpose = isCapitalRole(role)
    ? "investment"
    : ["investment", "occupancy"].find((each) => each === filter.purpose);
  return {
    areas: areas.length > 0 ? areas : asText(filter.community) ? [asText(filter.community)] : [],
    beds_min: beds,
    beds_max: asNumber(filter.beds_max) ?? beds,
    budget_min: firstAmount(filter, "budget_min", "minPrice", "min_price_aed"),
    budget_max: firstAmount(filter, "budget_max", "maxPrice", "max_price_aed"),
    property_type: asText(filter.property_type) || asText(filter.unitType) || (isLand ? "land" : null),
    tenure: asText(filter.tenure) || "either",
    ...(purpose && { purpose }),
    draft_source: asText(filter.draft_source) || asText(filter.rawText) || asText(filter.query) || "chat",
    auto_activate: true,
  };
}

/** Whether the House has this wish already. */
export const isFiled = (filter: ReplyRecord | null): boolean => filed.get(JSON.stringify(filter)) === true;

/** Whether a filter asks to be filed, and nobody has done so yet. */
export function filesItself(filter: ReplyRecord | null, role: string): boolean {
  const isAsked = Boolean(filter?.autoFileRequirement || filter?.auto_submit);
  return isAsked && isSeeker(role) && !filed.has(JSON.stringify(filter));
}

/** Tells the House what the member looks for, once. Answers whether it has it now. */
export async function fileListingRequirement(filter: ReplyRecord, role: string): Promise<boolean> {
  const wish = JSON.stringify(filter);
  filed.set(wish, false);
  const path = isCapitalRole(role) ? "/capital/requirements" : "/client/requirements";
  const body = requirementBody(filter, role);
  if (body.areas.length === 0 && !body.budget_max) return false;
  const key = `${path}:${JSON.stringify(body)}`;
  if (last?.key !== key || Date.now() > last.until) {
    const taken = askHouse(path, { body }).then(
      (reply) => firstId(asRecord(reply), "id") !== "",
      () => false,
    );
    last = { key, until: Number.POSITIVE_INFINITY, taken };
  }
  const sent = last;
  const isTaken = await sent.taken;
  sent.until = isTaken ? Math.min(sent.until, Date.now() + REPEAT_MS) : 0;
  filed.set(wish, isTaken);
  return isTaken;
}
