import { asRecord, asText } from "../../src/session/replyFields";
import { askedLimit } from "../askedLimit";
import { searchPlaces } from "../records/placeSearch";
import { Refusal } from "../refusal";
import { type Place, places } from "../seed/places";
import { type Routes, requireMember } from "../sessions";

const shown = ({ area: _area, kind: _kind, phone: _phone, website: _website, hours: _hours, ...place }: Place) => place;

/** Restaurants, schools and whatever else lies around a home. */
export const placeRoutes: Routes = (app, house) => {
  app.post("/workspace/places/search", (request) => {
    requireMember(house, request);
    const given = asRecord(request.body);
    const query = asText(given.query).trim();
    if (!query) throw new Refusal(400, "Say what you are looking for.");
    return { results: searchPlaces(query, askedLimit(given.max, 8, 20)).map(shown) };
  });

  app.get<{ Params: { id: string } }>("/workspace/places/:id", (request) => {
    requireMember(house, request);
    const place = places.find(({ id }) => id === request.params.id);
    if (!place) throw new Refusal(404, "That place is not in the House’s records.");
    return { ...shown(place), phone: place.phone, website: place.website, hours: place.hours };
  });
};
