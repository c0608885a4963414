import { asList, asNumber, asRecord, asText, firstId, readReply } from "../../session/replyFields";
import { corpAuthHeaders, jsonPost } from "../../session/requestHeaders";

/** A place as the House's places search describes it. */
export interface PlaceResult {
  id: string;
  name: string;
  address: string;
  /** Out of five stars. */
  rating?: number;
  /** How many people rated it. */
  ratings?: number;
  /** What kind of place it is, the most telling word first ("shopping_mall"). */
  types: string[];
  lat?: number;
  lng?: number;
}

function readPlace(value: unknown): PlaceResult {
  const place = asRecord(value);
  return {
    id: firstId(place, "id"),
    name: asText(place.name),
    address: asText(place.address),
    rating: asNumber(place.rating),
    ratings: asNumber(place.ratings),
    types: asList(place.types).map(asText).filter(Boolean),
    lat: asNumber(place.lat),
    lng: asNumber(place.lng),
  };
}

/** The places that a reply's search finds. A refusal fails with "places" and its status. */
export async function searchPlacesApi(apiBase: string, token: string, query: string, max = 8): Promise<PlaceResult[]> {
  const request = jsonPost({ query, max }, corpAuthHeaders(token));
  const reply = await fetch(`${apiBase}/workspace/places/search`, request);
  if (!reply.ok) throw new Error(`places ${reply.status}`);
  return asList((await readReply(reply)).results).map(readPlace);
}
