import { asNumber, asRecord, asText } from "../../src/session/replyFields";
import { searchPlaces } from "../records/placeSearch";
import { Refusal } from "../refusal";
import { type Place, places } from "../seed/places";
import { type Routes, requireMember } from "../sessions";

const MOST = 20;

const shown = ({ area: _area, kind: _kind, phone: _phone, website: _website, hours: _hours, ...place }: Place) => place;

/** Restaurants, schools and whatever else lies around a home. */
export const placeRoutes: Routes = (app, house) => {
  app.post("/workspace/places/search", (request) => {
    requireMember(house, request);
    const given = asRecord(request.body);
    const query = asText(given.query).trim();
    if (!query) throw new Refusal(400, "Say what you are looking for.");
    const most = Math.min(Math.max(Math.trunc(asNumber(given.max) ?? 8), 1), MOST);
    return { results: searchPlaces(query, most).map(shown) };
  });

  app.get<{ Params: { id: string } }>("/workspace/places/:id", (request) => {
    requireMember(house, request);
    const place = places.find(({ id }) => id === request.params.id);
    if (!place) throw new Refusal(404, "That place is not in the House’s records.");
    return { ...shown(place), phone: place.phone, website: place.website, hours: place.hours };
  });
};
