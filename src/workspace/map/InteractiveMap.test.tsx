import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { heldAnswer, standInHouse } from "../../session/standInHouse";
import { InteractiveMap } from "./InteractiveMap";
import { drawnPlaces, filterMapPlaces, type MapPlace } from "./mapPlaceFilters";
import type { LiveMap, MapMarker } from "./mapService";

/** A map service that only notes what it is asked to show. */
function standInMap(zoom = 12) {
  const shown = { markers: new Set<MapMarker>(), moves: [] as string[], listeners: new Map<string, () => void>() };
  const map: LiveMap = {
    on: (event, listener) => void shown.listeners.set(event, listener),
    center: () => ({ lat: 25, lng: 55 }),
    zoom: () => zoom,
    bounds: () => null,
    setLook: () => {},
    setHeading: () => {},
    setView: (_center, next) => void shown.moves.push(`view ${next}`),
    fit: (points) => void shown.moves.push(`fit ${points.length}`),
    panTo: ({ lat }) => void shown.moves.push(`pan ${lat}`),
    addMarker: (marker) => {
      shown.markers.add(marker);
      // The removal takes the marker out of the set again, so its size is what the map shows now,
      // not what it was ever given.
      return () => void shown.markers.delete(marker);
    },
    addCircle: () => () => {},
    isStreetViewShown: () => false,
    showStreetView: () => {},
    close: () => {},
  };
  window.zqMaps = { createMap: () => map };
  return shown;
}

/**
 * The latitude equals the index, so a noted "pan 4" names place 4. Only place 2 is one of the
 * House's own.
 */
const places: MapPlace[] = Array.from({ length: 18 }, (_, at) => ({
  id: `${at}`,
  name: `Place ${at}`,
  lat: at,
  lng: 55,
  ...(at === 2 && { kind: "zorv_qent_listing" }),
}));

beforeEach(() => standInHouse({ "GET /workspace/maps-config": { key: "k" } }));
afterEach(() => {
  vi.unstubAllGlobals();
  delete window.zqMaps;
});

test("sixteen places are lettered by their position, the House's own with its sign, and a chosen one is panned to", async () => {
  const map = standInMap();
  const view = await render(<InteractiveMap places={places} />);
  await expect.poll(() => map.markers.size).toBe(16);
  // Place 2 has the sign instead of C, and the letters go on with D. They end at L, the twelfth;
  // the other four get dots.
  expect([...map.markers].map(({ label }) => label.text).join("")).toBe("AB◆DEFGHIJKL••••");
  await view.rerender(<InteractiveMap places={places} selectedId="4" />);
  await expect.poll(() => map.moves).toEqual(["fit 16", "pan 4"]);
});

test("one place alone comes nearer, but never further away", async () => {
  const map = standInMap(17);
  await render(<InteractiveMap places={places.slice(0, 1)} />);
  // The greater of 15 and the map's own 17 wins; at the usual 12 it would be "view 15".
  await expect.poll(() => map.moves).toEqual(["view 17"]);
});

test("what an area search finds is drawn where the member is looking", async () => {
  const map = standInMap();
  const found = heldAnswer();
  const props = { places: places.slice(0, 3), onSearchArea: found.answer };
  const view = await render(<InteractiveMap {...props} />);
  await page.getByRole("button", { name: "◆ SEARCH THIS AREA" }).click();
  await expect.element(page.getByRole("button", { name: "SEARCHING AREA…" })).toBeDisabled();
  await view.rerender(<InteractiveMap {...props} places={places.slice(3, 9)} />);
  found.give({});
  await expect.element(page.getByRole("button", { name: "◆ SEARCH THIS AREA" })).toBeEnabled();
  // The six new places came while the search was still pending, and no "fit 6" followed.
  expect(map.moves).toEqual(["fit 3"]);
});

test("filters read what a place is, and projects without a point are left out", () => {
  const about = (text: string): MapPlace => ({ id: text, name: text, category: text });
  const all = [about("Business centre"), about("primary school"), { id: "h", name: "H", kind: "zorv_qent_listing" }];
  expect(filterMapPlaces(all, "TRANSIT").map(({ id }) => id)).toEqual(["Business centre"]);
  // "Nowhere" has no coordinates and is dropped. H has none either but stays in the list, since
  // that rule is for projects.
  const drawn = drawnPlaces(all, [{ title: "Creek Rise", lat: 25, lng: 55 }, { title: "Nowhere" }]);
  expect(filterMapPlaces(drawn, "PROJECTS").map(({ name }) => name)).toEqual(["H", "Creek Rise"]);
});
