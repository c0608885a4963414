import { findArea } from "../seed/areas";
import { type Place, placeKindIn, places } from "../seed/places";

interface Point {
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

export function isWithin({ center, radius_m, bounds }: MapArea, { lat, lng }: Point): boolean {
  if (bounds) return lat <= bounds.north && lat >= bounds.south && lng <= bounds.east && lng >= bounds.west;
  const east = (lng - center.lng) * Math.cos((center.lat * Math.PI) / 180);
  return Math.hypot(lat - center.lat, east) * METRES_A_DEGREE <= radius_m;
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
  const named = near.filter(({ name }) => words.length > 0 && words.every((word) => name.toLowerCase().includes(word)));
  const isMeant = (place: Place) =>
    (community || kind || (around && /notable places/i.test(query))) &&
    (!community || place.area === community) &&
    (!kind || place.kind === kind);
  return (named.length > 0 ? named : near.filter(isMeant))
    .toSorted((one, other) => other.rating - one.rating || other.ratings - one.ratings)
    .slice(0, most);
}
