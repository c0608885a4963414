import { useState } from "react";
import { failureText } from "../../../session/replyFailure";
import { useLatestReply } from "../../../ui/useLatestReply";
import type { MapViewport } from "../../map/mapViewport";
import type { PanelModeProps } from "./PanelBody";
import { buildAreaPlacesRequest, fetchPlace, findPlaces, type PlaceRecord } from "./placeSearch";

/** Finds places for the map, by words or around what it shows. Both fill one list, which the newest search decides. */
export function usePlaceSearch({ state: { pq, initialPlaceQuery }, moves }: PanelModeProps) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState("");
  const startSearch = useLatestReply();
  const startOpening = useLatestReply();

  const search = async (body: object, nothing: string, show: (placeHits: PlaceRecord[]) => void) => {
    const isNewest = startSearch();
    setBusy(true);
    setError("");
    try {
      const found = await findPlaces(body);
      if (!isNewest()) return;
      show(found);
      if (found.length === 0) setError(nothing);
    } catch (failure) {
      if (isNewest()) setError(failureText(failure, "Places are unavailable right now."));
    }
    if (isNewest()) setBusy(false);
  };

  return {
    busy,
    error,
    byWords: async () => {
      if (!pq.trim()) return;
      moves.set({ placeSel: null });
      await search({ query: pq, max: 12 }, "No places matched.", (placeHits) =>
        moves.go({ mode: "map", placeHits, placeSel: null, placeWish: "" }),
      );
    },
    /** Done once the search has ended, so that the map can show that it goes on. */
    inArea: (vp: MapViewport | null, areaCategory: string) =>
      search(
        buildAreaPlacesRequest({ pq, initialPlaceQuery, areaCategory, vp }),
        "Nothing notable in this area.",
        (placeHits) => moves.set({ placeHits, placeSel: null }),
      ),
    /** A place whose details can't be had stays one of the list. */
    open: async (id: string) => {
      const isNewest = startOpening();
      const place = await fetchPlace(id).catch(() => null);
      if (place && isNewest()) moves.set({ placeSel: place });
    },
    close: () => {
      startOpening();
      moves.set({ placeSel: null });
    },
  };
}
