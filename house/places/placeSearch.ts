import { findArea, namesOnlyAreas } from "./areas";
import { type Place, placeKindIn, places } from "./places";

export interface Point {
  lat: number;
  lng: number;
}

/** A part of the map: what it shows, or a circle. */
export interface MapArea {
  center: Point;
  radius_m: number;
  bounds?: { north: number; south: number; east: number; west: number };
}

const METRES_A_DEGREE = 111_320;

/** How far apart two points of the country are, in metres as the crow flies. */
export function metresBetween(one: Point, { lat, lng }: Point): number {
  const east = (lng - one.lng) * Math.cos((one.lat * Math.PI) / 180);
  return Math.hypot(lat - one.lat, east) * METRES_A_DEGREE;
}

export function isWithin({ center, radius_m, bounds }: MapArea, point: Point): boolean {
  const { lat, lng } = point;
  if (bounds) return lat <= bounds.north && lat >= bounds.south && lng <= bounds.east && lng >= bounds.west;
  return metresBetween(center, point) <= radius_m;
}

/**
 * Places whose names hold the words of a search, else those of the kind and in the community that it names; the best
 * first. In a part of the map "notable places" are all that lie there.
 */
export function searchPlaces(query: string, most: number, around?: MapArea): Place[] {
  const near = around ? places.filter((place) => isWithin(around, place)) : places;
  const community = findArea(query);
  const kind = placeKindIn(query);
  const words = query
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length > 2);
  // Stations are called after their community, and who looks for that wants more than them.
  const isName = words.length > 0 && !namesOnlyAreas(query);
  const named = near.filter(({ name }) => isName && words.every((word) => name.toLowerCase().includes(word)));
  const isMeant = (place: Place) =>
    (community || kind || (around && /notable places/i.test(query))) &&
    (!community || place.area === community) &&
    (!kind || place.kind === kind);
  return (named.length > 0 ? named : near.filter(isMeant))
    .toSorted((one, other) => other.rating - one.rating || other.ratings - one.ratings)
    .slice(0, most);
}

/** The map's filters know these kinds of places by other words. */
const categories: Partial<Record<Place["kind"], string>> = { shops: "retail", sport: "lifestyle" };

/** A place as maps and lists show it. */
export const shownPlace = ({ area: _area, phone: _phone, website: _website, hours: _hours, ...place }: Place) => ({
  ...place,
  category: categories[place.kind] ?? place.kind,
  type: place.types[0],
});
