import { asText } from "../session/requests/replyFields";
import { groupedFigure } from "../ui/formats/moneyText";
import type { ListingRecord } from "./listingRecord";

/** An amount as the listings write it: "—" when there is none, "AED 0" for nothing. */
export function formatAedAmount(value: unknown): string {
  if (value === undefined || value === null || value === "") return "—";
  const amount = Number(value);
  return Number.isFinite(amount) ? `AED ${groupedFigure(Math.round(amount))}` : "—";
}

/** What a square foot costs; undefined without a price or a size. */
export function formatListingPsf(
  price: number | null | undefined,
  sqft: number | null | undefined,
): string | undefined {
  return price && sqft && sqft > 0 ? `AED ${groupedFigure(Math.round(price / sqft))}/sqft` : undefined;
}

function unitText({ unit_no }: ListingRecord): string {
  const unit = String(unit_no ?? "").trim();
  return !unit || /^unit/i.test(unit) ? unit : `Unit ${unit}`;
}

/** Where a home is and what it is, without what stands beside it already. */
export function listingLocationLine(listing: ListingRecord | null | undefined, besides = ""): string {
  if (!listing) return "";
  const { community, subcommunity, building, project, unit_type, property_type } = listing;
  const taken = new Set([besides.trim().toLowerCase(), ""]);
  return [community, subcommunity, building, project, unitText(listing), unit_type || property_type]
    .map((part) => asText(part).trim())
    .filter((part) => !taken.has(part.toLowerCase()) && taken.add(part.toLowerCase()))
    .join(" · ");
}
