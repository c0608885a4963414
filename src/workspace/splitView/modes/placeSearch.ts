import { type PlaceResult, readPlace } from "../../../chat/places/searchPlaces";
import { askHouse } from "../../../session/requests/askHouse";
import { asList, asRecord, asText } from "../../../session/requests/replyFields";
import type { MapViewport } from "../../map/mapViewport";

/** A place as the panel shows it; what a search doesn't tell comes when it is opened. */
export interface PlaceRecord extends PlaceResult {
  phone?: string;
  website?: string;
  hours?: string[];
}

/** What the member can look for in the part of the map that is on screen. */
export const AREA_PLACE_CATEGORIES = [
  { key: "all", label: "ALL IN AREA", query: "notable places" },
  { key: "residential", label: "RESIDENTIAL & TOWERS", query: "luxury residential towers and buildings" },
  { key: "dining", label: "DINING", query: "fine dining restaurants and cafes" },
  { key: "schools", label: "SCHOOLS", query: "international schools and nurseries" },
  { key: "healthcare", label: "HEALTHCARE", query: "hospitals and medical clinics" },
  { key: "parks", label: "PARKS & WATERFRONT", query: "parks beaches and waterfront promenades" },
] as const;

const METRES_A_DEGREE = 111_320;
const USUAL_RADIUS = 3000;
const DUBAI = { lat: 25.2048, lng: 55.2708 };

/** Half the diagonal of what the map shows, in whole metres, within what the places service takes. */
export function placeSearchRadius(bounds: MapViewport["bounds"] | undefined): number {
  const { north, south, east, west } = bounds ?? {};
  if (![north, south, east, west].every((side) => typeof side === "number") || !bounds) return USUAL_RADIUS;
  const height = Math.abs(bounds.north - bounds.south) * METRES_A_DEGREE;
  const middle = ((bounds.north + bounds.south) / 2) * (Math.PI / 180);
  const width = Math.abs(bounds.east - bounds.west) * METRES_A_DEGREE * Math.cos(middle);
  const radius = Math.hypot(height, width) / 2;
  if (!Number.isFinite(radius) || radius <= 0) return USUAL_RADIUS;
  return Math.min(15_000, Math.max(800, Math.round(radius)));
}

interface AreaSearch {
  /** The text of the map's box. */
  pq?: string;
  initialPlaceQuery?: string;
  areaCategory?: string;
  vp?: MapViewport | null;
  fallbackViewport?: MapViewport | null;
}

/** Asks for places in the part of the map on screen: what the member typed, else what the chosen category means. */
export function buildAreaPlacesRequest({
  pq = "",
  initialPlaceQuery = "",
  areaCategory = "all",
  vp,
  fallbackViewport,
}: AreaSearch) {
  const viewport = vp ?? fallbackViewport;
  const center = viewport?.center ?? DUBAI;
  const bounds = viewport?.bounds ?? null;
  const category = areaCategory.toLowerCase();
  const rule = AREA_PLACE_CATEGORIES.find(({ key }) => key === category) ?? AREA_PLACE_CATEGORIES[0];
  const typed = pq.trim();
  const isOwnQuery = typed !== "" && typed.toLowerCase() !== initialPlaceQuery.trim().toLowerCase();
  return {
    query: isOwnQuery ? typed : rule.query,
    max: 12,
    lat: center.lat,
    lng: center.lng,
    radius_m: placeSearchRadius(bounds),
    bounds,
    category,
    include_house_stock: true,
  };
}

/** The places that the House finds. A refusal fails with its words, else its status. */
export async function findPlaces(body: object, signal?: AbortSignal): Promise<PlaceRecord[]> {
  const reply = await askHouse("/workspace/places/search", { body, signal, repeatable: true, mayBeEmpty: true });
  return asList(asRecord(reply).results).map(readPlace);
}

/** All that is known of one place. */
export async function fetchPlace(id: string, signal?: AbortSignal): Promise<PlaceRecord> {
  const reply = asRecord(await askHouse(`/workspace/places/${encodeURIComponent(id)}`, { signal }));
  return {
    ...readPlace(reply),
    phone: asText(reply.phone),
    website: asText(reply.website),
    hours: asList(reply.hours).map(asText).filter(Boolean),
  };
}
