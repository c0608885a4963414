/*
 * Scores a listing against a wish by adding up points. A hard criterion gives points, 0 where it
 * has nothing to judge, or null where the listing fails it, and one null brings the whole score to
 * 0 unless the wish is for a single reference. Soft bonuses only raise the score and never
 * exclude.
 */
import { type HomeWish, kindsIn } from "../../chat/intents/homeWish";
import type { ListingRecord } from "../listingRecord";
import { builtStage } from "./narrowListings";

const plain = (text: string) => text.toLowerCase().replace(/[_-]/g, "");

/** What a listing gains for a criterion; null for one that it fails. */
type Gain = number | null;

function areaGain(listing: ListingRecord, text: string, { areas }: HomeWish): Gain {
  if (areas.length === 0) return 0;
  const community = (listing.community ?? "").toLowerCase();
  const isThere = (area: string) => community.includes(area) || text.includes(area);
  // Areas are alternatives: one match earns the full 40, and a second adds nothing.
  return areas.some((area) => isThere(area.toLowerCase())) ? 40 : null;
}

function typeGain(text: string, { type, isLand }: HomeWish): Gain {
  // A wish for land is settled here, whatever its type says.
  if (isLand) return ["land", "plot", "parcel"].some((word) => text.includes(word)) ? 35 : null;
  if (!type) return 0;
  return kindsIn(type.toLowerCase()).some((kind) => text.includes(kind)) ? 20 : null;
}

function tenureGain(listing: ListingRecord, { tenure }: HomeWish): Gain {
  if (!tenure || tenure === "either" || !listing.tenure) return 0;
  const wanted = builtStage(tenure);
  // A wanted tenure that names no stage, such as "Freehold", is compared as text.
  if (!wanted) return plain(listing.tenure).includes(plain(tenure)) ? 15 : null;
  const stage = builtStage(listing.tenure);
  if (!stage) return 0;
  return stage === wanted ? 15 : null;
}

function bedsGain(listing: ListingRecord, { beds }: HomeWish): Gain {
  // Unknown bedrooms neither gain nor fail; a studio counts as 0, one step from a single bedroom.
  if (beds === undefined || listing.beds === undefined) return 0;
  const distance = Math.abs(listing.beds - beds);
  return distance === 0 ? 25 : distance === 1 ? 10 : null;
}

function budgetGain({ price }: ListingRecord, { priceMost }: HomeWish): Gain {
  if (!priceMost || !price) return 0;
  // Whole numbers, for 1.05 times a budget isn't exact.
  if (price * 100 <= priceMost * 105) return 25;
  // For a budget of 2,000,000, prices to 2,100,000 gain 25, those to 2,500,000 gain 10, and dearer
  // ones fail.
  return price * 100 <= priceMost * 125 ? 10 : null;
}

/** How well a listing answers what the member asked the conversation for; 0 for one that doesn't. */
export function requirementMatchScore(listing: ListingRecord, wish: HomeWish | null): number {
  if (!wish) return 0;
  const { ref, title, project, building, community, unit_no, unit_type, tenure, price } = listing;
  const text = [ref, title, project, building, community, unit_no, unit_type, tenure]
    .filter((part) => part !== undefined && part !== "")
    .join(" ")
    .toLowerCase();
  const gains = [
    areaGain(listing, text, wish),
    typeGain(text, wish),
    tenureGain(listing, wish),
    bedsGain(listing, wish),
    budgetGain(listing, wish),
  ];
  // A wish for one listing only ranks.
  if (!wish.ref && gains.includes(null)) return 0;

  const isNamed = wish.refs.some((each) => each.toLowerCase() === ref.toLowerCase());
  // Down to 85 percent of the least price earns the bonus; a cheaper home just goes without it.
  const isDearEnough = Boolean(wish.priceLeast && price && price * 100 >= wish.priceLeast * 85);
  const words = wish.query
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length >= 3 && text.includes(word));
  const soft = (isNamed ? 100 : 0) + (isDearEnough ? 15 : 0) + words.length * 6;
  // A null gets this far only with a single reference, and then counts as 0.
  return gains.reduce<number>((sum, gain) => sum + (gain ?? 0), soft);
}
