import { asNumber, asRecord, asText, isRecord, type ReplyRecord } from "../../src/session/requests/replyFields";
import { askedLimit } from "../askedLimit";
import { allListings, findListing } from "../homes/listings";
import type { Listing } from "../homes/openingListings";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { isWithin, type MapArea, searchPlaces, shownPlace } from "./placeSearch";
import { places } from "./places";

/** Of what a search finds in a part of the map, at most so many are the House's own homes. */
const MOST_HOMES = 4;

/** A home without a category: the map draws it by its kind. */
const shownHome = ({ ref, title, building, location, lat, lng }: Listing) => ({
  id: ref,
  name: title,
  address: `${building}, ${location}`,
  types: ["home"],
  lat,
  lng,
  kind: "zorv_qent_listing",
});

/** The part of the map that a search is about; undefined for a search by words alone. */
function readMapArea({ lat, lng, radius_m, bounds }: ReplyRecord): MapArea | undefined {
  const center = { lat: asNumber(lat), lng: asNumber(lng) };
  if (center.lat === undefined || center.lng === undefined) return undefined;
  const side = (name: string) => asNumber(asRecord(bounds)[name]) ?? 0;
  return {
    center: { lat: center.lat, lng: center.lng },
    radius_m: Math.min(15_000, Math.max(800, asNumber(radius_m) ?? 3000)),
    bounds: isRecord(bounds)
      ? { north: side("north"), south: side("south"), east: side("east"), west: side("west") }
      : undefined,
  };
}

/** Restaurants, schools and whatever else lies around a home. */
export const placeRoutes: Routes = ({ members }, { store }) => {
  members.post("/workspace/places/search", ({ given }) => {
    const query = asText(given.query).trim();
    if (!query) throw new Refusal(400, "Say what you are looking for.");
    const most = askedLimit(given.max, 8, 20);
    const around = readMapArea(given);
    const homes =
      around && given.include_house_stock === true
        ? allListings(store)
            .filter((listing) => isWithin(around, listing))
            .slice(0, MOST_HOMES)
        : [];
    const found = searchPlaces(query, Math.max(most - homes.length, 0), around);
    return { results: [...found.map(shownPlace), ...homes.map(shownHome)] };
  });

  members.get("/workspace/places/:id", ({ id }) => {
    const place = places.find((each) => each.id === id);
    const home = findListing(store, id);
    if (!place && !home) throw new Refusal(404, "That place is not in the House’s records.");
    if (!place) return home && shownHome(home);
    return { ...shownPlace(place), phone: place.phone, website: place.website, hours: place.hours };
  });
};
