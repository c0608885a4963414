import { asText } from "../../src/session/replyFields";
import { askedLimit } from "../askedLimit";
import { searchPlaces } from "../records/placeSearch";
import { Refusal } from "../refusal";
import type { Routes } from "../requests";
import { type Place, places } from "../seed/places";

const shown = ({ area: _area, kind: _kind, phone: _phone, website: _website, hours: _hours, ...place }: Place) => place;

/** Restaurants, schools and whatever else lies around a home. */
export const placeRoutes: Routes = ({ members }) => {
  members.post("/workspace/places/search", ({ given }) => {
    const query = asText(given.query).trim();
    if (!query) throw new Refusal(400, "Say what you are looking for.");
    return { results: searchPlaces(query, askedLimit(given.max, 8, 20)).map(shown) };
  });

  members.get("/workspace/places/:id", ({ id }) => {
    const place = places.find((each) => each.id === id);
    if (!place) throw new Refusal(404, "That place is not in the House’s records.");
    return { ...shown(place), phone: place.phone, website: place.website, hours: place.hours };
  });
};
