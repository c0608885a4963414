/*
 * Shows found places as cards and, when one is chosen, asks about it by name and address;
 * whichever of the two is empty is left out together with its comma.
 */
import { use } from "react";
import { PlaceCards } from "../../../chat/places/PlaceCards";
import type { PlaceResult } from "../../../chat/places/searchPlaces";
import { ThreadActions } from "./threadActions";

/** The places that a reply found; choosing one asks about it. */
export function PlacesPart({ results, query }: { results: PlaceResult[]; query: string }) {
  const { onFollowUp } = use(ThreadActions);
  return (
    <PlaceCards
      results={results}
      query={query}
      onSelect={({ name, address }) => onFollowUp(`Tell me more about ${[name, address].filter(Boolean).join(", ")}.`)}
    />
  );
}
