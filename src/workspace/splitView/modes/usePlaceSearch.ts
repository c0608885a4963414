import { useState } from "react";
import { failureText } from "../../../session/requests/replyFailure";
import { useLatestReply } from "../../../ui/timing/useLatestReply";
import type { MapViewport } from "../../map/mapViewport";
import { goTo, type SplitViewState } from "../splitViewState";
import type { PanelModeProps } from "./PanelBody";
import { buildAreaPlacesRequest, fetchPlace, findPlaces, type PlaceRecord } from "./placeSearch";

/** Finds places for the map, by words or around what it shows. Both fill one list, which the newest search decides. */
export function usePlaceSearch({ state, moves }: PanelModeProps) {
  const { pq, initialPlaceQuery, areaCategory, past, placeHits } = state;
  const [underWay, setUnderWay] = useState<object | null>(null);
  const startSearch = useLatestReply();
  const startOpening = useLatestReply();

  /** Shows what has come, unless the panel has gone on to something else meanwhile. */
  const show = (changes: (now: SplitViewState) => Partial<SplitViewState>) =>
    moves.set((now) => (now.past === past && now.placeHits === placeHits ? changes(now) : {}));

  const search = async (
    body: object,
    nothing: string,
    found: (placeHits: PlaceRecord[], now: SplitViewState) => Partial<SplitViewState>,
  ) => {
    const isNewest = startSearch();
    startOpening();
    setUnderWay(body);
    moves.set({ placesNote: "" });
    try {
      const hits = await findPlaces(body);
      if (isNewest()) show((now) => ({ ...found(hits, now), placesNote: hits.length > 0 ? "" : nothing }));
    } catch (failure) {
      if (isNewest()) show(() => ({ placesNote: failureText(failure, "Places are unavailable right now.") }));
    }
    // Also of a panel that new terms have covered, and which comes back.
    setUnderWay((now) => (now === body ? null : now));
  };

  return {
    busy: underWay !== null,
    byWords: async () => {
      if (!pq.trim()) return;
      moves.set({ placeSel: null });
      await search({ query: pq, max: 12 }, "No places matched.", (hits, now) =>
        goTo(now, { mode: "map", placeHits: hits, placeSel: null, placeWish: "" }),
      );
    },
    /** Done once the search has ended, so that the map can show that it goes on. */
    inArea: (vp: MapViewport | null, category = areaCategory) => {
      moves.set({ areaCategory: category });
      return search(
        buildAreaPlacesRequest({ pq, initialPlaceQuery, areaCategory: category, vp }),
        "Nothing notable in this area.",
        (hits) => ({ placeHits: hits, placeSel: null }),
      );
    },
    /** A place whose details can't be had stays one of the list. */
    open: async (id: string) => {
      const isNewest = startOpening();
      const place = await fetchPlace(id).catch(() => null);
      if (place && isNewest()) show(() => ({ placeSel: place }));
    },
    close: () => {
      startOpening();
      moves.set({ placeSel: null });
    },
  };
}
