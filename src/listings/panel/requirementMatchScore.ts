import { asList, asNumber, asText, firstGiven, type ReplyRecord } from "../../session/replyFields";
import type { ListingRecord } from "../listingRecord";

const set = (filter: ReplyRecord, ...names: string[]) => names.map((name) => asNumber(filter[name])).find(Boolean);
const plain = (text: string) => text.toLowerCase().replace(/[_-]/g, "");

/** What a listing gains for a criterion; null for one that it fails. */
type Gain = number | null;

function areaGain(listing: ListingRecord, text: string, filter: ReplyRecord): Gain {
  const areas = asList(filter.areas).map(asText);
  const wanted = areas.length > 0 ? areas : asText(filter.community) ? [asText(filter.community)] : [];
  if (wanted.length === 0) return 0;
  const community = (listing.community ?? "").toLowerCase();
  const isThere = (area: string) => area !== "" && (community.includes(area) || text.includes(area));
  return wanted.some((area) => isThere(area.toLowerCase())) ? 40 : null;
}

function typeGain(text: string, filter: ReplyRecord): Gain {
  const type = asText(firstGiven(filter, "property_type", "unitType")).toLowerCase();
  if (type === "land" || firstGiven(filter, "asset_class", "assetClass") === "land") {
    return ["land", "plot", "parcel"].some((word) => text.includes(word)) ? 35 : null;
  }
  if (!type) return 0;
  return text.includes(type) ? 20 : null;
}

function tenureGain({ tenure }: ListingRecord, filter: ReplyRecord): Gain {
  const wanted = asText(filter.tenure);
  if (!wanted || wanted === "either" || !tenure) return 0;
  return plain(tenure).includes(plain(wanted)) ? 15 : null;
}

function bedsGain({ beds }: ListingRecord, filter: ReplyRecord): Gain {
  const wanted = asNumber(filter.beds_min ?? filter.beds ?? filter.bedrooms);
  if (wanted === undefined || beds === undefined) return 0;
  const distance = Math.abs(beds - wanted);
  return distance === 0 ? 25 : distance === 1 ? 10 : null;
}

function budgetGain({ price }: ListingRecord, filter: ReplyRecord): Gain {
  const most = set(filter, "budget_max", "maxPrice", "max_price_aed");
  if (!most || !price) return 0;
  // Whole numbers, for 1.05 times a budget isn't exact.
  if (price * 100 <= most * 105) return 25;
  return price * 100 <= most * 125 ? 10 : null;
}

/** How well a listing answers what the member asked the conversation for; 0 for one that doesn't. */
export function requirementMatchScore(listing: ListingRecord, filter: ReplyRecord | null | undefined): number {
  if (!filter) return 0;
  const { ref, title, project, building, community, unit_no, unit_type, tenure, price } = listing;
  const text = [ref, title, project, building, community, unit_no, unit_type, tenure]
    .filter((part) => part !== undefined && part !== "")
    .join(" ")
    .toLowerCase();
  const gains = [
    areaGain(listing, text, filter),
    typeGain(text, filter),
    tenureGain(listing, filter),
    bedsGain(listing, filter),
    budgetGain(listing, filter),
  ];
  // A filter that names one listing only ranks.
  if (!filter.ref && gains.includes(null)) return 0;

  const isNamed = asList(filter.refs).some((each) => String(each).toLowerCase() === ref.toLowerCase());
  const least = set(filter, "budget_min", "minPrice", "min_price_aed");
  const isDearEnough = Boolean(least && price && price * 100 >= least * 85);
  const words = asText(filter.query)
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length >= 3 && text.includes(word));
  const soft = (isNamed ? 100 : 0) + (isDearEnough ? 15 : 0) + words.length * 6;
  return gains.reduce<number>((sum, gain) => sum + (gain ?? 0), soft);
}
