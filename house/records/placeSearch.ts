import { findArea } from "../seed/areas";
import { type Place, placeKindIn, places } from "../seed/places";

/** Places of the kind and in the area that a search names, else those whose names hold its words; the best first. */
export function searchPlaces(query: string, most: number): Place[] {
  const area = findArea(query);
  const kind = placeKindIn(query);
  const words = query
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length > 2);
  const named = places.filter(
    ({ name }) => words.length > 0 && words.every((word) => name.toLowerCase().includes(word)),
  );
  const found =
    named.length > 0
      ? named
      : places.filter((place) => (area || kind) && (!area || place.area === area) && (!kind || place.kind === kind));
  return [...found].sort((one, other) => other.rating - one.rating || other.ratings - one.ratings).slice(0, most);
}
