/*
 * Turns places and positions into the plain marker and circle records that a LiveMap draws,
 * without touching the map itself. placeMarkers cuts the list and hands each entry to placeMarker,
 * which gets its position from pointOf and its style from isHousePlace. A marker's order decides
 * what lies on top: the subject at 1000, a selected place at 100, a house place at 50 and the rest
 * at 10.
 */
import type { MapPlace } from "./mapPlaceFilters";
import type { MapCircle, MapMarker, MapPoint } from "./mapService";

export const MAP_MARKER_LETTERS = "ABCDEFGHIJKL";
/**
 * Twelve letters serve sixteen places, so those at index 12 to 15 show "•", or "◆" for a house
 * place. Places without a position count towards the sixteen too.
 */
const MOST_PLACES = 16;

const GOLD = "#c9a961";
const OLD_GOLD = "#a08c4a";
const INK = "#14120e";

/**
 * Tests the types and not truthiness, so a latitude or longitude of 0 still gives a point.
 */
export const pointOf = ({ lat, lng }: { lat?: number; lng?: number }): MapPoint | null =>
  typeof lat === "number" && typeof lng === "number" ? { lat, lng } : null;

export const isHousePlace = ({ kind, is_subject }: MapPlace) => kind === "zorv_qent_listing" || is_subject === true;

/** The property that the map is about. */
export function subjectMarker(position: MapPoint, name?: string): MapMarker {
  return {
    position,
    label: { text: "★", color: INK, fontSize: "12px", fontWeight: "700" },
    circle: { radius: 14, fill: GOLD, outline: "#ffffff", outlineWidth: 2 },
    tooltip: `★ SUBJECT PROPERTY · ${name || "Residence"}`,
    order: 1000,
  };
}

/**
 * Gives a list of none or one, which flatMap flattens. The letter comes from the index in the
 * uncut list of positions, so when the second of three places can't be drawn, the others are still
 * A and C.
 */
function placeMarker(place: MapPlace, at: number, isSelected: boolean, onSelect?: (place: MapPlace) => void) {
  const position = pointOf(place);
  if (!position) return [];
  const isHouse = isHousePlace(place);
  const isProject = place.kind === "project";
  const isLit = isHouse || isSelected;
  const marker: MapMarker = {
    position,
    label: {
      text: isHouse ? "◆" : (MAP_MARKER_LETTERS[at] ?? "•"),
      color: isLit ? INK : "#e8e2d4",
      fontSize: "11px",
      fontWeight: "600",
    },
    circle: {
      radius: isHouse ? 13 : isProject ? 11 : 12,
      fill: isLit ? GOLD : isProject ? "#5c5035" : "#3a352a",
      outline: isHouse ? GOLD : OLD_GOLD,
      outlineWidth: isLit ? 2 : 1,
    },
    tooltip: isHouse ? `◆ ZORV QENT · ${place.name || "Residence"}` : place.name,
    order: isSelected ? 100 : isHouse ? 50 : 10,
    onClick: () => onSelect?.(place),
  };
  return [marker];
}

/** The first places of a list, lettered by their position in it. */
export const placeMarkers = (
  places: readonly MapPlace[],
  selectedId: string | undefined,
  onSelect?: (place: MapPlace) => void,
): MapMarker[] =>
  places
    .slice(0, MOST_PLACES)
    .flatMap((place, at) => placeMarker(place, at, Boolean(selectedId) && place.id === selectedId, onSelect));

/** How far one, three and five kilometres are. */
export const proximityRings = (center: MapPoint): MapCircle[] => [
  {
    center,
    radius: 1000,
    outline: GOLD,
    outlineOpacity: 0.65,
    outlineOutside: false,
    fill: OLD_GOLD,
    fillOpacity: 0.05,
  },
  {
    center,
    radius: 3000,
    outline: OLD_GOLD,
    outlineOpacity: 0.4,
    outlineOutside: true,
    fill: OLD_GOLD,
    fillOpacity: 0.02,
  },
  {
    center,
    radius: 5000,
    outline: OLD_GOLD,
    outlineOpacity: 0.26,
    outlineOutside: true,
    fill: OLD_GOLD,
    fillOpacity: 0.01,
  },
];
