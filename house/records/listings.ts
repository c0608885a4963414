import { jsonRecords } from "../jsonRecords";
import { findArea } from "../seed/areas";
import { type Listing, openingListings } from "../seed/listings";
import { photoNames } from "../seed/photoDrawings";
import type { Store } from "../store";
import { fileDocument } from "./documents";

/** The House's homes, known by their references. Their pictures are documents that every member may see. */
const listings = jsonRecords<Listing>("listing");

const drawing = (ref: string, name: string) => `drawing ${ref} ${name}`;

/** Which picture of which listing a file stands for; undefined for a file with bytes of its own. */
export function drawingOf(fileId: string): { ref: string; name: (typeof photoNames)[number] } | undefined {
  const [word, ref = "", drawn] = fileId.split(" ");
  const name = photoNames.find((each) => each === drawn);
  return word === "drawing" && name ? { ref, name } : undefined;
}

export function seedListings(store: Store): void {
  for (const listing of openingListings) {
    listings.create(store, { ...listing, id: listing.ref });
    for (const name of photoNames) {
      fileDocument(store, undefined, {
        file_id: drawing(listing.ref, name),
        name: `${listing.ref}-${name}.jpg`,
        title: `${listing.title}: ${name}`,
        mime: "image/jpeg",
        size: 0,
        visibility: "house",
      });
    }
  }
}

export const findListing = (store: Store, ref: string) => listings.find(store, ref.toUpperCase());

/** The vault ids of a listing's pictures: the house, a room, the plan. */
export const picturesOf = (store: Store, ref: string): string[] =>
  photoNames.flatMap(
    (name) => store.first<{ id: string }>("select id from documents where file_id = ?", drawing(ref, name))?.id ?? [],
  );

export interface ListingWish {
  /** Communities by name; none for anywhere. */
  areas: string[];
  bedsMin?: number;
  priceMax?: number;
  /** "villa", "apartment" …, "" for any. */
  type: string;
  tenure: "ready" | "offplan" | "either";
}

/** Homes that fit a wish, the dearest that it allows first. */
export function listingsFor(store: Store, wish: ListingWish): Listing[] {
  const wanted = wish.areas.map((area) => findArea(area)?.name ?? area);
  return listings
    .all(store)
    .filter((listing) => wanted.length === 0 || wanted.includes(listing.community))
    .filter((listing) => wish.bedsMin === undefined || (listing.beds !== null && listing.beds >= wish.bedsMin))
    .filter((listing) => wish.priceMax === undefined || listing.price <= wish.priceMax)
    .filter((listing) => !wish.type || listing.unit_type.toLowerCase() === wish.type)
    .filter((listing) => wish.tenure === "either" || listing.tenure === wish.tenure)
    .sort((one, other) => other.price - one.price);
}

/** Listings that hold every word of a search in their names. */
export function searchListings(store: Store, query: string, limit: number): Listing[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  return listings
    .all(store)
    .filter(({ ref, title, community, subcommunity }) => {
      const text = `${ref} ${title} ${community} ${subcommunity}`.toLowerCase();
      return words.every((word) => text.includes(word));
    })
    .slice(0, limit);
}
