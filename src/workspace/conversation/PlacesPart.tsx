import { use } from "react";
import { PlaceCards } from "../../chat/places/PlaceCards";
import type { PlaceResult } from "../../chat/places/searchPlaces";
import { ThreadActionsContext } from "./threadActions";

/** The places that a reply found; choosing one shows it on the map, among the others. */
export function PlacesPart({ results, query }: { results: PlaceResult[]; query: string }) {
  const { openPanel } = use(ThreadActionsContext);
  return (
    <PlaceCards
      results={results}
      query={query}
      onSelect={({ id }) => openPanel({ type: "places", query, results, selectedId: id })}
    />
  );
}
