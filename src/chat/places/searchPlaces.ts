import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asList, asNumber, asRecord, asText } from "../../session/requests/replyFields";
import { asId, maybeText, record } from "../../session/requests/replyRecords";

/** A place as the House's places search describes it. */
export const readPlace = record({
  id: asId,
  name: asText,
  address: asText,
  /** Out of five stars. */
  rating: asNumber,
  /** How many people rated it. */
  ratings: asNumber,
  /** What kind of place it is, the most telling word first ("shopping_mall"). */
  types: (value) => asList(value).map(asText).filter(Boolean),
  lat: asNumber,
  lng: asNumber,
  /** Whose place it is: "zorv_qent_listing" for the House's own homes. */
  kind: maybeText,
  category: maybeText,
  type: maybeText,
});
export type PlaceResult = ReturnType<typeof readPlace>;

/** The places that a reply's search finds. A refusal fails with "places" and its status. */
export async function searchPlacesApi(apiBase: string, token: string, query: string, max = 8): Promise<PlaceResult[]> {
  try {
    const reply = await askHouse("/workspace/places/search", {
      apiBase,
      token,
      body: { query, max },
      repeatable: true,
      mayBeEmpty: true,
    });
    return asList(asRecord(reply).results).map(readPlace);
  } catch (failure) {
    const status = failure instanceof HouseRefusal ? failure.status : undefined;
    throw status ? new Error(`places ${status}`) : failure;
  }
}
