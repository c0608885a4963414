import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstId,
  isRecord,
  type ReplyRecord,
} from "../session/requests/replyFields";
import { listOf, maybeText, record } from "../session/requests/replyRecords";
import type { InstitutionalIntel } from "./intel/institutionalIntel";

const maybeFlag = (value: unknown) => (typeof value === "boolean" ? value : undefined);
const textOrNumber = (value: unknown) => (typeof value === "number" ? value : maybeText(value));
const maybeRecord = (value: unknown) => (isRecord(value) ? value : undefined);
const maybeList = <Value>(read: (value: unknown) => Value) => {
  const readAll = listOf(read);
  return (value: unknown): Value[] | undefined => (Array.isArray(value) ? readAll(value, {}) : undefined);
};

const PLACEHOLDER_UNITS = ["1", "101", "—"];

/** A unit's number; nothing for one that only fills its place. */
function unitNumber(value: unknown, { unit_no_synthetic, title, meaningful_title }: ReplyRecord) {
  const isPlaceholder = PLACEHOLDER_UNITS.includes(String(value).trim()) && Boolean(title || meaningful_title);
  return unit_no_synthetic === true || isPlaceholder ? undefined : textOrNumber(value);
}

/** A photograph or plan of a listing; its path lies below the API base. */
const readKnownMedia = record({
  index: (value) => asNumber(value) ?? 0,
  role: (value) => (value === "floor_plan" ? ("floor_plan" as const) : ("photo" as const)),
  url_path: asText,
});
/** A picture of the vault has an id in place of a path. */
const readMediaItem = (value: unknown) => ({ ...asRecord(value), ...readKnownMedia(value) });
export type ListingMediaItem = ReturnType<typeof readKnownMedia>;

/** The members that views read. Money is whole AED, sizes are square feet, dates ISO texts. */
const readKnown = record({
  title: maybeText,
  meaningful_title: maybeText,
  project: maybeText,
  building: maybeText,
  community: maybeText,
  subcommunity: maybeText,
  emirate: maybeText,
  unit_no: unitNumber,
  unit_type: maybeText,
  property_type: maybeText,
  asset_class: maybeText,
  commercial_subtype: maybeText,
  /** 0 is a studio. */
  beds: asNumber,
  baths: asNumber,
  size_sqft: asNumber,
  plot_size_sqft: asNumber,
  gfa_sqft: asNumber,
  floor: textOrNumber,
  furnishing: maybeText,
  parking: textOrNumber,
  layout: maybeText,
  fitout_condition: maybeText,
  view: maybeText,
  price: asNumber,
  payment_plan: maybeText,
  /** A date or free words. */
  handover: maybeText,
  tenure: maybeText,
  service_charge_psf: asNumber,
  disclosed_annual_rent: asNumber,
  /** Only the House's own people see it. */
  house_valuation: asNumber,
  advertising_permit_no: maybeText,
  availability: maybeText,
  status: maybeText,
  /** In the member's own inventory. */
  own: maybeFlag,
  my_interests: maybeList(asRecord),
  contact: (value) => (isRecord(value) ? { name: asText(value.name) } : undefined),
  description: maybeText,
  property_highlights: (value) => (typeof value === "string" ? asText(value) : maybeList(asText)(value)),
  amenities: maybeList((value) =>
    asText(typeof value === "string" ? value : asRecord(value).text || asRecord(value).name),
  ),
  source_url: maybeText,
  media_count: (value, { media }) => asNumber(value) ?? (Array.isArray(media) ? media.length : undefined),
  media: maybeList(readMediaItem),
  documents: maybeList(asRecord),
  lat: asNumber,
  lng: asNumber,
  institutional_intel: (value) => maybeRecord(value) as InstitutionalIntel | undefined,
  provenance: maybeRecord,
});

/**
 * A home as the House sends it. It travels whole: what no listing view reads, the conversation's filters, provenance
 * and saves may.
 */
export type ListingRecord = ReturnType<typeof readKnown> & { ref: string } & ReplyRecord;

/** Null for what has no reference: no view could ask for it again. */
export function readListing(value: unknown): ListingRecord | null {
  const given = asRecord(value);
  const ref = firstId(given, "ref");
  return ref ? ({ ...given, ...readKnown(given), ref } as ListingRecord) : null;
}

export const readListings = (value: unknown): ListingRecord[] =>
  asList(value)
    .map(readListing)
    .filter((listing) => listing !== null);

/** What a listing is called wherever it is named. */
export function listingTitle(listing: Partial<ListingRecord> | null | undefined): string {
  const { title, building, project, ref } = listing ?? {};
  return [title, building, project, ref].map((name) => name?.trim()).find(Boolean) ?? "—";
}
