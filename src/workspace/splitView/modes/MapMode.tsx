/*
 * Shows one set of places as a live map, a still picture to fall back on, and a list that gives
 * way to a single place's details. Places, selection and note all come from the panel's state, and
 * the place search hook is handed the moves that change it. The box searches by words, the map and
 * the category buttons search an area, and a click on a map place or a row opens it by id. Only
 * the still picture's zoom is kept here.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useLoaded } from "../../../session/loading/useLoaded";
import { fetchFromHouse } from "../../../session/requests/askHouse";
import { useBlobAddress } from "../../../ui/files/useBlobAddress";
import { cutText } from "../../../ui/formats/cutText";
import { PanelHead } from "../../../ui/panels/PanelHead";
import { usePageSteps } from "../../../ui/panels/usePageSteps";
import { ErrorStrip } from "../../../ui/primitives/ErrorStrip";
import { SignButton, WordButton } from "../../../ui/primitives/WordButton";
import { useNarrowWindow } from "../../../ui/window/useNarrowWindow";
import { InteractiveMap } from "../../map/InteractiveMap";
import type { MapViewport } from "../../map/mapViewport";
import styles from "./modes.module.css";
import type { PanelModeProps } from "./PanelBody";
import { AREA_PLACE_CATEGORIES, type PlaceRecord } from "./placeSearch";
import { SearchBox } from "./SearchBox";
import { usePlaceSearch } from "./usePlaceSearch";

/**
 * Where the still picture starts; the live map isn't given this zoom.
 */
const FIRST_ZOOM = 13;
/**
 * The zoom buttons stop at these ends: plus at 20 stays at 20, minus at 3 stays at 3.
 */
const ZOOMS = { least: 3, most: 20 };
/**
 * Only the picture is cut to this many places. The list below still shows every hit.
 */
const PLACES_ON_PICTURE = 12;

/**
 * Counts from zero, so the first row is A and the third is C.
 */
const letterOf = (at: number) => String.fromCharCode(65 + at);

function staticMapPath(hits: readonly PlaceRecord[], zoom: number): string | null {
  // The points keep the order of the list, so the first marker belongs to row A.
  const points = hits.slice(0, PLACES_ON_PICTURE).map(({ lat, lng }) => `${lat},${lng}`);
  // With no hits there is no first point to centre on, and so no picture to ask for.
  if (!points[0]) return null;
  // The picture is centred on the first hit, not on the middle of them all. URLSearchParams
  // escapes the commas and bars.
  return `/workspace/map.png?${new URLSearchParams({ center: points[0], zoom: String(zoom), markers: points.join("|") })}`;
}

/** A picture of the same places, for where the live map can't be had. */
function StaticMap({ hits, zoom }: { hits: readonly PlaceRecord[]; zoom: number }) {
  const path = staticMapPath(hits, zoom);
  // The path is the loading key, so another zoom or other places ask for another picture.
  const picture = useLoaded(path, async (signal) => (await fetchFromHouse(path ?? "", { signal })).blob());
  const address = useBlobAddress(picture.answer);
  return address ? <img src={address} alt="Map" className={styles.picture} /> : null;
}

interface MapModeProps extends PanelModeProps {
  /**
   * Held by the caller, since the category buttons need the area as well as the map that reports
   * it. It is null while no area is known.
   */
  viewport: MapViewport | null;
  onViewport: (viewport: MapViewport) => void;
}

/** Places on the live map and in a list below it. */
export function MapMode({ state, moves, viewport, onViewport }: MapModeProps) {
  const { pq, placeHits, placeSel, placeWish, placesNote, areaCategory } = state;
  const [zoom, setZoom] = useState(FIRST_ZOOM);
  const narrow = useNarrowWindow();
  const places = usePlaceSearch({ state, moves });

  // An effect event reads the moves and the search of the latest render, so the effect below need
  // not run again whenever those change.
  const openWish = useEffectEvent(() => {
    if (!placeWish) return;
    // The wish is cleared before the place is opened, so it is taken once. Clearing it runs the
    // effect again, which then ends at the check for an empty wish.
    moves.set({ placeWish: "" });
    void places.open(placeWish);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new wish is opened once
  useEffect(() => openWish(), [placeWish]);

  return (
    <div className={styles.map}>
      <PanelHead title="Map" sign="pin" />
      <SearchBox
        label="Search places"
        value={pq}
        busy={places.busy}
        action="SEARCH"
        onChange={(text) => moves.set({ pq: text, initialPlaceQuery: "" })}
        onSearch={() => void places.byWords()}
      />
      <InteractiveMap
        places={placeHits}
        // On a phone some of the places stay in sight below it.
        height={narrow ? "34vh" : undefined}
        selectedId={placeSel?.id}
        onSelect={({ id }) => void places.open(id)}
        onViewport={onViewport}
        onSearchArea={(area) => places.inArea(area)}
        fallback={
          placeHits.length > 0 ? (
            <div className={styles.still}>
              <StaticMap hits={placeHits} zoom={zoom} />
              <div className={styles.zoom}>
                <SignButton sign="plus" label="Zoom in" onClick={() => setZoom(Math.min(ZOOMS.most, zoom + 1))} />
                <SignButton sign="minus" label="Zoom out" onClick={() => setZoom(Math.max(ZOOMS.least, zoom - 1))} />
              </div>
            </div>
          ) : null
        }
      />
      <div className={styles.choices}>
        {AREA_PLACE_CATEGORIES.map(({ key, label }) => (
          <WordButton key={key} aria-pressed={key === areaCategory} onClick={() => void places.inArea(viewport, key)}>
            {label}
          </WordButton>
        ))}
      </div>
      <ErrorStrip>{placesNote}</ErrorStrip>
      {placeSel ? (
        <PlaceDetail place={placeSel} onBack={places.close} />
      ) : (
        <ol className={styles.hits}>
          {placeHits.map(({ id, name, rating, address }, at) => (
            <li key={id || at}>
              <button type="button" className={styles.hit} onClick={() => void places.open(id)}>
                <span>
                  <b className={styles.letter}>{letterOf(at)}.</b> {name}
                  {rating ? ` · ${rating}★` : ""}
                </span>
                <small>{cutText(address, 44)}</small>
              </button>
            </li>
          ))}
        </ol>
      )}
    </div>
  );
}

/**
 * Takes the place of the list while a place is selected; onBack closes it and the list returns.
 */
function PlaceDetail({ place, onBack }: { place: PlaceRecord; onBack: () => void }) {
  // Missing fields become empty lines and are filtered out. A rating of 4.5 without a count reads
  // "4.5★ · 0 ratings", while a rating of 0 or none drops the whole line.
  const { name, address, rating, ratings, phone, website, hours } = place;
  const section = useRef<HTMLElement>(null);
  usePageSteps(section, 1, onBack);
  return (
    <section ref={section} className={styles.place}>
      <PanelHead title={name} back={{ label: "BACK TO RESULTS", onClick: onBack }} />
      {[address, rating ? `${rating}★ · ${ratings ?? 0} ratings` : "", phone, website, ...(hours ?? [])]
        .filter(Boolean)
        .map((line) => (
          <p key={line}>{line}</p>
        ))}
    </section>
  );
}
