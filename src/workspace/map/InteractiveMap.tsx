/*
 * Shows places on a live map, with controls for its look, rings, filter, street view and area
 * search. Places and surrounding projects are merged, then filtered, and an effect turns the
 * result into markers and moves the camera to suit. The map itself comes from useLiveMap and may
 * not be there yet, so the effects wait for it and the handlers skip it. After an area search the
 * new places leave the camera alone: searchArea sets the staysPut flag and the marker effect uses
 * it up.
 */
import { type ReactNode, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { useSingleAction } from "../../ui/timing/useSingleAction";
import { type HubDistances, hubDistanceTexts } from "./hubDistances";
import styles from "./InteractiveMap.module.css";
import { MAP_LOOKS, type MapMode, mapLook } from "./mapLooks";
import { isHousePlace, placeMarkers, pointOf, proximityRings, subjectMarker } from "./mapMarkers";
import {
  drawnPlaces,
  filterMapPlaces,
  MAP_PLACE_FILTERS,
  type MapPlace,
  type MapPlaceFilter,
  type SurroundingProject,
} from "./mapPlaceFilters";
import type { MapPoint } from "./mapService";
import type { MapViewport } from "./mapViewport";
import { useLiveMap } from "./useLiveMap";

interface InteractiveMapProps {
  places?: readonly MapPlace[];
  selectedId?: string;
  onSelect?: (place: MapPlace) => void;
  /** Hears what the map shows whenever it comes to rest. */
  onViewport?: (viewport: MapViewport) => void;
  /** Finds places in what the map shows; it may take its time. */
  onSearchArea?: (viewport: MapViewport) => unknown;
  /** Stands in for a map that can't be had. */
  fallback?: ReactNode;
  /** The property that the map is about. */
  subjectPoint?: { lat?: number; lng?: number; name?: string };
  initialMapMode?: MapMode;
  hubDistances?: HubDistances;
  surroundingProjects?: readonly SurroundingProject[];
  height?: string;
  /** The looks, rings and filters below it. */
  showSpatialControls?: boolean;
}

/** Keeps the outermost places clear of the button at the top edge. */
const FIT_MARGIN = 72;
/**
 * A lone point is shown at least this close: from zoom 12 the map goes to 15, from 17 it stays at
 * 17.
 */
const NEAREST_ZOOM = 15;
/**
 * Defaults with one identity. A fresh [] in the parameters would be a new dependency at each
 * drawing, so the markers would be taken off, put back and framed again.
 */
const NO_PLACES: readonly MapPlace[] = [];
const NO_PROJECTS: readonly SurroundingProject[] = [];

/** The live map, with the House's homes and other places on it. */
export function InteractiveMap({
  places = NO_PLACES,
  selectedId,
  onSelect,
  onViewport,
  onSearchArea,
  fallback = null,
  subjectPoint,
  initialMapMode = "dark",
  hubDistances,
  surroundingProjects = NO_PROJECTS,
  height = "46vh",
  showSpatialControls = true,
}: InteractiveMapProps) {
  const { lat, lng, name: subjectName } = subjectPoint ?? {};
  // Built from the two numbers, so a host that passes a new object with the same coordinates
  // doesn't set off the effects below.
  const subject = useMemo(() => pointOf({ lat, lng }), [lat, lng]);
  const [mode, setMode] = useState(initialMapMode);
  const [filter, setFilter] = useState<MapPlaceFilter>("ALL");
  const [rings, setRings] = useState(false);
  const [heading, setHeading] = useState(0);
  const [search, searching] = useSingleAction();
  /** The places of an area search are drawn where the member is looking. */
  const staysPut = useRef(false);
  const element = useRef<HTMLDivElement>(null);
  const live = useLiveMap({ element, subject, mode, onViewport });
  const { map, moved } = live;

  const all = useMemo(() => drawnPlaces(places, surroundingProjects), [places, surroundingProjects]);
  const shown = useMemo(() => filterMapPlaces(all, filter), [all, filter]);
  // Markers call the newest onSelect through this, so a handler that is new at each drawing
  // needn't be a dependency of the marker effect.
  const select = useEffectEvent((place: MapPlace) => onSelect?.(place));

  useEffect(() => {
    if (!map) return;
    const markers = [
      ...(subject ? [subjectMarker(subject, subjectName)] : []),
      ...placeMarkers(shown, selectedId, (place) => select(place)),
    ];
    const removals = markers.map((marker) => map.addMarker(marker));
    const points = markers.map(({ position }) => position);
    // One redraw uses up the flag; the next change of places, filter or choice can move the camera
    // again.
    if (staysPut.current) staysPut.current = false;
    else {
      // A chosen place is left to the pan below instead of framing the whole set. The subject
      // counts as a point, so with one place beside it there are two to fit.
      if (points.length > 1 && !selectedId) map.fit(points, FIT_MARGIN);
      else if (points.length === 1 && points[0]) map.setView(points[0], Math.max(NEAREST_ZOOM, map.zoom() ?? 0));
      // Looked up among the filtered places, so one that the filter hides isn't panned to.
      const selected = selectedId && shown.find(({ id }) => id === selectedId);
      const point = selected && pointOf(selected);
      if (point) map.panTo(point);
    }
    // Runs before the effect does again, so old markers go before the new ones come and none stand
    // twice.
    return () => {
      for (const remove of removals) remove();
    };
  }, [map, shown, selectedId, subject, subjectName]);

  // The rings lie around the subject, or else the first of the House's places, or else the first
  // place. It reads all, not shown, so that a filter doesn't shift them. A place without a point
  // gives null, and no rings.
  const centre = useMemo<MapPoint | null>(() => {
    const nearest = all.find(isHousePlace) ?? all[0];
    return subject ?? (nearest ? pointOf(nearest) : null);
  }, [subject, all]);
  useEffect(() => {
    if (!map || !rings || !centre) return;
    const removals = proximityRings(centre).map((ring) => map.addCircle(ring));
    return () => {
      for (const remove of removals) remove();
    };
  }, [map, rings, centre]);

  const changeLook = (next: MapMode) => {
    setMode(next);
    map?.setLook(mapLook(next));
  };
  const rotate = () => {
    // Quarter turns that come round: 270 + 90 is 360, which gives 0.
    const next = (heading + 90) % 360;
    setHeading(next);
    map?.setHeading(next);
  };
  const showStreet = () => {
    // The chosen place if the filter shows it, else the first one shown. The subject steps in only
    // when that yields no point.
    const place = shown.find(({ id }) => selectedId && id === selectedId) ?? shown[0];
    const point = (place && pointOf(place)) ?? subject;
    if (point) map?.showStreetView(point, { heading: 0, pitch: 0 });
  };
  const searchArea = () =>
    search(async () => {
      // Set before the search starts, because the host may pass the new places while it is still
      // being awaited.
      staysPut.current = true;
      live.setMoved(false);
      try {
        await onSearchArea?.(live.currentViewport());
      } catch {
        // The host tells of its own search.
      }
    });

  if (live.isUnavailable) return fallback;
  return (
    <div className={styles.map}>
      <div className={styles.frame} style={{ height }}>
        <div ref={element} className={styles.live} />
        {map ? null : (
          <p role="status" className={styles.loading}>
            LOADING THE LIVE MAP…
          </p>
        )}
        {map && onSearchArea ? (
          <PortalButton small disabled={searching} className={styles.search} data-moved={moved} onClick={searchArea}>
            {searching ? "SEARCHING AREA…" : "◆ SEARCH THIS AREA"}
          </PortalButton>
        ) : null}
      </div>
      {hubDistances ? (
        <p className={styles.hubs}>
          <b>CONNECTIVITY</b>
          {hubDistanceTexts(hubDistances).map((text) => (
            <span key={text}>{text}</span>
          ))}
        </p>
      ) : null}
      {map || showSpatialControls ? (
        <div className={styles.bar}>
          {map ? (
            <WordButton aria-pressed={live.inStreetView} onClick={showStreet}>
              {live.inStreetView ? "IN STREET VIEW" : "STREET VIEW"}
            </WordButton>
          ) : null}
          {map && onSearchArea ? (
            <WordButton disabled={searching} aria-pressed={moved} onClick={searchArea}>
              {searching ? "SEARCHING…" : "SEARCH THIS AREA"}
            </WordButton>
          ) : null}
          {showSpatialControls ? (
            <>
              {MAP_LOOKS.map(({ mode: each, label }) => (
                <WordButton key={each} aria-pressed={each === mode} onClick={() => changeLook(each)}>
                  {label}
                </WordButton>
              ))}
              {mode === "aerial" ? <WordButton onClick={rotate}>{`ROTATE 90° (${heading}°)`}</WordButton> : null}
              <WordButton aria-pressed={rings} onClick={() => setRings(!rings)}>
                {rings ? "1KM / 3KM / 5KM RINGS ON" : "PROXIMITY RINGS"}
              </WordButton>
              {MAP_PLACE_FILTERS.map((each) => (
                <WordButton key={each} quiet aria-pressed={each === filter} onClick={() => setFilter(each)}>
                  {each}
                </WordButton>
              ))}
            </>
          ) : null}
        </div>
      ) : null}
      {map ? <small className={styles.hint}>Drag · pinch · scroll — the AI reads what you see.</small> : null}
    </div>
  );
}
