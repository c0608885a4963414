/*
 * Loads the map library, creates one live map in the given element and reports where it has been
 * moved. Control runs through two effects: the first fetches the key and then the script, and the
 * second waits for the library, creates the map and listens to it. Both the listeners and
 * currentViewport read the map through readMapViewport, with the last known viewport as the
 * fallback. Callers get a null map until creation is done and again after it is closed.
 */
import { type RefObject, useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { DARK_MAP_STYLE, type MapMode, mapLook } from "./mapLooks";
import {
  type LiveMap,
  loadMapsKey,
  loadMapsScript,
  type MapLibrary,
  type MapPoint,
  readMapViewport,
} from "./mapService";
import type { MapViewport } from "./mapViewport";

const DUBAI: MapPoint = { lat: 25.2048, lng: 55.2708 };
const SETTLE_MS = 250;
/**
 * Picked by position: the third rule is the label outline, "#14120e".
 */
export const MAP_BACKGROUND = DARK_MAP_STYLE[2]?.colour ?? "";

interface LiveMapInputs {
  element: RefObject<HTMLElement | null>;
  subject: MapPoint | null;
  mode: MapMode;
  onViewport?: (viewport: MapViewport) => void;
}

/** The map service's map in a page element: what it is ready for, and where the member has moved it. */
export function useLiveMap({ element, subject, mode, onViewport }: LiveMapInputs) {
  const [library, setLibrary] = useState<MapLibrary | "unavailable" | null>(null);
  const [map, setMap] = useState<LiveMap | null>(null);
  const [moved, setMoved] = useState(false);
  const [inStreetView, setInStreetView] = useState(false);
  // A ref, so that writing it from map events causes no render, and the last viewport outlives a
  // closed map.
  const viewport = useRef<MapViewport | null>(null);

  useEffect(() => {
    let isOpen = true;
    const load = async () => {
      const key = await loadMapsKey();
      // An empty key means there is no map service, so the script isn't requested at all.
      return key ? loadMapsScript(key) : "unavailable";
    };
    const keep = (answer: MapLibrary | "unavailable") => {
      if (isOpen) setLibrary(answer);
    };
    load().then(keep, () => keep("unavailable"));
    return () => {
      isOpen = false;
    };
  }, []);

  const tell = useEffectEvent((settled: MapViewport) => onViewport?.(settled));
  // As an effect event it reads the current subject and mode without making them dependencies, so
  // a change of either doesn't close the map and build another.
  const create = useEffectEvent((from: MapLibrary, place: HTMLElement) =>
    from.createMap(place, {
      center: subject ?? DUBAI,
      zoom: subject ? 14 : 12,
      look: mapLook(mode),
      background: MAP_BACKGROUND,
      greedy: true,
      streetViewControl: true,
    }),
  );
  useEffect(() => {
    const place = element.current;
    if (!library || library === "unavailable" || !place) return;
    const live = create(library, place);
    let timer = 0;
    // Drags and zooms share one timer: a zoom 100 ms after a drag starts the 250 ms again, and
    // moved is set once, after the last of them.
    const onMoved = () => {
      clearTimeout(timer);
      timer = window.setTimeout(() => {
        viewport.current = readMapViewport(live, viewport.current);
        setMoved(true);
      }, SETTLE_MS);
    };
    live.on("dragend", onMoved);
    live.on("zoom", onMoved);
    live.on("idle", () => {
      viewport.current = readMapViewport(live, viewport.current);
      tell(viewport.current);
    });
    live.on("streetview", () => setInStreetView(live.isStreetViewShown()));
    setMap(live);
    return () => {
      // A timer left running would read a map that has been closed.
      clearTimeout(timer);
      live.close();
      setMap(null);
    };
  }, [library, element]);

  return {
    map,
    isUnavailable: library === "unavailable",
    moved,
    setMoved,
    inStreetView,
    currentViewport: useCallback(() => readMapViewport(map, viewport.current), [map]),
  };
}
