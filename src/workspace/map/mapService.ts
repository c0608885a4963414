import { askHouse } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { deployment } from "../../shell/deploymentSettings";
import type { MapLook } from "./mapLooks";
import type { MapViewport } from "./mapViewport";

export interface MapPoint {
  lat: number;
  lng: number;
}

export interface MapMarker {
  position: MapPoint;
  label: { text: string; color: string; fontSize: string; fontWeight: string };
  circle: { radius: number; fill: string; outline: string; outlineWidth: number };
  tooltip: string;
  /** Above those with a lower one. */
  order: number;
  onClick?: () => void;
}

export interface MapCircle {
  center: MapPoint;
  /** In metres. */
  radius: number;
  outline: string;
  outlineOpacity: number;
  outlineOutside: boolean;
  fill: string;
  fillOpacity: number;
}

/** One map on the page, as the map service draws it. What it adds is taken away by what it returns. */
export interface LiveMap {
  on(event: "dragend" | "zoom" | "idle" | "streetview", listener: () => void): void;
  center(): MapPoint | undefined;
  zoom(): number | undefined;
  bounds(): MapViewport["bounds"];
  setLook(look: Pick<MapLook, "type" | "colours" | "tilt">): void;
  setHeading(degrees: number): void;
  setView(center: MapPoint, zoom: number): void;
  fit(points: readonly MapPoint[], margin: number): void;
  panTo(point: MapPoint): void;
  addMarker(marker: MapMarker): () => void;
  addCircle(circle: MapCircle): () => void;
  isStreetViewShown(): boolean;
  showStreetView(point: MapPoint, view: { heading: number; pitch: number }): void;
  close(): void;
}

/** What the map service's script puts on the page. */
export interface MapLibrary {
  createMap(
    element: HTMLElement,
    options: {
      center: MapPoint;
      zoom: number;
      look: Pick<MapLook, "type" | "colours" | "tilt">;
      background: string;
      /** Every touch, pinch and scroll over the map moves the map. */
      greedy: boolean;
      streetViewControl: boolean;
    },
  ): LiveMap;
}

declare global {
  interface Window {
    zqMaps?: MapLibrary;
    __zqMapsReady?: () => void;
  }
}

let key: Promise<string> | undefined;
let library: Promise<MapLibrary> | undefined;

/** The key of the map service, asked for once a page; "" when there is none. */
export function loadMapsKey(apiBase?: string, token?: string): Promise<string> {
  key ??= askHouse("/workspace/maps-config", { apiBase, token }).then(
    (reply) => asText(asRecord(reply).key),
    () => "",
  );
  return key;
}

/** The map service's library, whose script the page loads once; a failure holds for the page's life too. */
export function loadMapsScript(mapsKey: string): Promise<MapLibrary> {
  if (window.zqMaps) return Promise.resolve(window.zqMaps);
  library ??= new Promise((resolve, reject) => {
    window.__zqMapsReady = () => (window.zqMaps ? resolve(window.zqMaps) : reject(new Error("No map library")));
    const query = new URLSearchParams({ key: mapsKey, v: "weekly", loading: "async", callback: "__zqMapsReady" });
    const script = document.createElement("script");
    script.src = `${deployment.mapsScript || `${API_BASE_URL}/workspace/map-script.js`}?${query}`;
    script.async = true;
    script.onerror = () => reject(new Error("The map service can't be reached"));
    document.head.append(script);
  });
  return library;
}

const DUBAI: MapViewport = { center: { lat: 25.2048, lng: 55.2708 }, zoom: 12, bounds: null };

/** What a map shows, as far as it can tell. */
export function readMapViewport(map: LiveMap | null, last: MapViewport | null): MapViewport {
  const center = map?.center();
  if (!map || !center) return last ?? DUBAI;
  return { center, zoom: map.zoom() ?? 12, bounds: map.bounds() ?? last?.bounds ?? null };
}
