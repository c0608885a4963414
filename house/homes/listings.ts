import { kindsIn } from "../../src/chat/intents/homeWish";
import type { Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { findArea } from "../places/areas";
import { Refusal } from "../refusal";
import type { Store } from "../store";
import { fileDocument } from "../vault/documents";
import { writtenHomes } from "./homeDrafts";
import { membersHomes } from "./membersHomes";
import { type Listing, openingListings, ownHomes, privateListings } from "./openingListings";
import { type Drawing, drawingsOf, photoNames } from "./photoDrawings";

interface HomeStanding {
  status: "available" | "reserved" | "sold";
}

/** Whether a home is still to be had. One that nobody has asked for yet has no such record. */
export const homeStandings = jsonRecords<HomeStanding>("home");

const words = { available: "Available", reserved: "Reserved", sold: "Sold" } as const;

const withStandings = (store: Store, homes: readonly Listing[]): readonly Listing[] => {
  const changed = new Map(homeStandings.all(store).map(({ id, status }) => [id, words[status]]));
  if (changed.size === 0) return homes;
  return homes.map((home) => ({ ...home, availability: changed.get(home.ref) ?? home.availability }));
};

/** The House's homes, known by their references: its own stock, then what it sells for members. */
export function allListings(store: Store): readonly Listing[] {
  const listed = membersHomes(store).flatMap(({ isListed, ...home }) => (isListed ? home : []));
  return withStandings(store, listed.length > 0 ? [...openingListings(), ...listed] : openingListings());
}

/** Also finds what the House no longer lists: members have saved it, asked about it or bid for it. */
export function findListing(store: Store, ref: string): Listing | undefined {
  const isMeant = (home: Listing) => home.ref === ref.toUpperCase();
  return allListings(store).find(isMeant) ?? withStandings(store, ownHomes().filter(isMeant))[0];
}

export function requireListing(store: Store, ref: string): Listing {
  const listing = findListing(store, ref);
  if (!listing) throw new Refusal(404, "That home is no longer in the House’s records.");
  return listing;
}

/**
 * The home that a record is about, also once it is off the market, and one that is offered to a single client. Never for
 * a reference that a member writes.
 */
export function listingBehind(store: Store, ref: string): Listing {
  const isMeant = (home: Listing) => home.ref === ref;
  return (
    findListing(store, ref) ??
    membersHomes(store).find(isMeant) ??
    privateListings().find(isMeant) ??
    requireListing(store, ref)
  );
}

/** A home's standing, which begins with whoever asks for it. */
export function standingOf(store: Store, id: string): Kept<HomeStanding> {
  const { ref, availability } = requireListing(store, id);
  const status = availability.toLowerCase() as HomeStanding["status"];
  return homeStandings.find(store, ref) ?? homeStandings.create(store, { id: ref, status });
}

/** Stands for one of a listing's pictures, which is drawn when it is asked for. */
export const drawingFile = (ref: string, name: (typeof photoNames)[number]) => `drawing ${ref} ${name}`;

/** Which picture of which listing a file stands for; undefined for a file with bytes of its own. */
export function drawingOf(fileId: string): { ref: string; drawing: Drawing } | undefined {
  const [word, ref = "", drawn] = fileId.split(" ");
  const name = photoNames.find((each) => each === drawn);
  return word === "drawing" && name ? { ref, drawing: { name, number: 0 } } : undefined;
}

/** Files a home's pictures, for one client or for every member, and tells their documents' ids. */
export const filePictures = (store: Store, home: Listing, seat?: Seat): string[] =>
  drawingsOf(home)
    .filter(({ number }) => number === 0)
    .map(
      ({ name }) =>
        fileDocument(store, seat, {
          file_id: drawingFile(home.ref, name),
          name: `${home.ref}-${name}.jpg`,
          title: `${home.title}: ${name}`,
          mime: "image/jpeg",
          size: 0,
          visibility: seat ? "released" : "house",
        }).id,
    );

/** The vault ids of a home's pictures: the house, a room, the plan. They are filed when they are first asked for. */
export function picturesOf(store: Store, ref: string): string[] {
  const filed = photoNames.flatMap(
    (name) =>
      store.first<{ id: string }>("select id from documents where file_id = ?", drawingFile(ref, name))?.id ?? [],
  );
  return filed.length > 0 ? filed : filePictures(store, listingBehind(store, ref));
}

export interface ListingWish {
  /** Communities by name; none for anywhere. */
  areas: string[];
  /** Communities that aren't wanted. */
  except?: string[];
  beds?: number;
  priceMin?: number;
  priceMax?: number;
  sizeMin?: number;
  sizeMax?: number;
  /** "villa", "villa, townhouse" …, also a class as "land" or "commercial", "home" for whatever one lives in, "" for any. */
  type: string;
  tenure: "ready" | "offplan" | "either";
  /** What it must have or look out on, as "pool" or "sea". */
  features?: string[];
}

const dearestFirst = (homes: readonly Listing[]) =>
  homes.toSorted((one, other) => (other.price ?? 0) - (one.price ?? 0));

/** What nobody has stated lies between no limits. */
const liesBetween = (figure: number | null, least?: number, most?: number) =>
  (least === undefined && most === undefined) ||
  (figure !== null && figure >= (least ?? 0) && figure <= (most ?? Number.POSITIVE_INFINITY));

/** What a home has and looks out on. The gulf and the beach are at the sea. */
const featuresOf = ({ amenities, view, furnishing }: Listing) =>
  ` ${[...amenities, view, furnishing].join(" ").toLowerCase()} `.replace(/ (gulf|beach) /, "$& sea ");

/** Whether a word names something that some homes have and others haven't. */
export const isFeature = (word: string) => openingListings().some((home) => featuresOf(home).includes(` ${word}`));

/** Homes that fit a wish and aren't sold: the written ones first, and the dearest first among them. */
export function listingsFor(store: Store, wish: ListingWish): Listing[] {
  const { areas, except = [], beds, type, tenure, features = [] } = wish;
  const kinds = kindsIn(type === "home" ? "residential" : type);
  const wanted = areas.map((area) => (findArea(area)?.name ?? area).toLowerCase());
  const has = (home: Listing) => features.every((feature) => featuresOf(home).includes(` ${feature}`));
  const fits = (home: Listing) =>
    home.availability !== "Sold" &&
    (wanted.length === 0 ||
      [home.community, home.building, home.emirate].some((place) => wanted.includes(place.toLowerCase()))) &&
    !except.includes(home.community) &&
    (beds === undefined || home.beds === beds) &&
    liesBetween(home.price, wish.priceMin, wish.priceMax) &&
    liesBetween(home.size_sqft, wish.sizeMin, wish.sizeMax) &&
    (!type || kinds.some((kind) => [home.unit_type.toLowerCase(), home.asset_class].includes(kind))) &&
    (tenure === "either" || home.tenure === tenure) &&
    has(home);
  const homes = allListings(store);
  return [homes.slice(0, writtenHomes.length), homes.slice(writtenHomes.length)].flatMap((part) =>
    dearestFirst(part.filter(fits)),
  );
}

/** The homes in the buildings that a text names, the sold ones included. */
export const homesInNamedBuilding = (store: Store, words: string): Listing[] =>
  allListings(store).filter(
    ({ building }) =>
      building !== "" && ` ${words.toLowerCase().replace(/\W+/g, " ")} `.includes(` ${building.toLowerCase()} `),
  );

/** Listings that hold every word of a search in their names, or the home whose reference it is. */
export function searchListings(store: Store, query: string, limit?: number): Listing[] {
  const words = query
    .toLowerCase()
    .split(/[\s,]+/)
    .filter(Boolean);
  const found = allListings(store).filter(({ ref, title, unit_no = "", community, subcommunity }) => {
    const text = `${ref} ${title} ${unit_no} ${community} ${subcommunity}`.toLowerCase();
    return words.every((word) => text.includes(word));
  });
  return (found.length > 0 ? found : [findListing(store, query.trim()) ?? []].flat()).slice(0, limit);
}
