/** A place as the map's host gives it. */
export interface MapPlace {
  id: string;
  name: string;
  /** A place without them isn't drawn, but keeps its letter. */
  lat?: number;
  lng?: number;
  /** "zorv_qent_listing" for one of the House's homes, "project" for a surrounding project. */
  kind?: string;
  is_subject?: boolean;
  category?: string;
  type?: string;
  developer?: string;
}

export interface SurroundingProject {
  id?: string;
  name?: string;
  title?: string;
  lat?: number;
  lng?: number;
  developer?: string;
}

const WORDS = {
  ALL: [],
  TRANSIT: ["transit", "metro", "bus", "transport"],
  SCHOOLS: ["school", "education", "college", "university"],
  HEALTHCARE: ["health", "hospital", "clinic", "medical"],
  LIFESTYLE: ["lifestyle", "park", "mall", "retail", "dining", "beach"],
  PROJECTS: ["project", "zorv_qent_listing", "listing"],
} as const satisfies Record<string, readonly string[]>;

export type MapPlaceFilter = keyof typeof WORDS;
export const MAP_PLACE_FILTERS = Object.keys(WORDS) as MapPlaceFilter[];

export function filterMapPlaces(places: readonly MapPlace[], filter: MapPlaceFilter): readonly MapPlace[] {
  if (filter === "ALL") return places;
  return places.filter(({ category, kind, type }) => {
    const about = (category || kind || type || "").toLowerCase();
    return WORDS[filter].some((word) => about.includes(word));
  });
}

/** The host's places, then the projects around the property. */
export function drawnPlaces(places: readonly MapPlace[], projects: readonly SurroundingProject[]): MapPlace[] {
  const around = projects.flatMap(({ id, name, title, lat, lng, developer }, at) =>
    typeof lat === "number" && typeof lng === "number"
      ? [
          {
            id: id || `proj-${at}`,
            name: name || title || "Surrounding Project",
            lat,
            lng,
            kind: "project",
            category: "projects",
            ...(developer && { developer }),
          },
        ]
      : [],
  );
  return [...places, ...around];
}
