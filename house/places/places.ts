import { chance } from "../chance";
import { slug } from "../slug";
import { type Area, areas } from "./areas";

export interface Place {
  id: string;
  name: string;
  kind: PlaceKind;
  types: string[];
  area: Area;
  address: string;
  rating: number;
  /** How many people rated it. */
  ratings: number;
  lat: number;
  lng: number;
  phone: string;
  website: string;
  hours: string[];
}

/** What a place is, with how the words begin that people ask for it by, and the names that it may have. */
const kinds = {
  dining: {
    words: "restaurant|dining|dinner|lunch|breakfast|eat|food|caf[eé]|coffee|brunch",
    types: ["restaurant", "food"],
    names: ["Lantern Kitchen", "The Saffron Table", "Café Heron", "Salt & Fig", "Dune Grill", "Blue Majlis"],
  },
  schools: {
    words: "school|preschool|nurser|kindergarten|college|education",
    types: ["school"],
    names: ["Acacia International School", "Pearl Tree Nursery", "Falcon Bridge College", "Little Dhow Kindergarten"],
  },
  healthcare: {
    words: "hospital|clinic|doctor|health|pharmac|dentist",
    types: ["health", "doctor"],
    names: ["Cedar Clinic", "Mirador Hospital", "Crescent Family Doctors", "Oryx Dental House"],
  },
  parks: {
    words: "park|beach|playground|walk",
    types: ["park"],
    names: ["Ghaf Grove", "Lantern Beach", "Heron Park", "The Long Lawn"],
  },
  shops: {
    words: "shop|mall|supermarket|grocer|market hall",
    types: ["shopping_mall", "store"],
    names: ["The Date Hall", "Quayside Grocer", "Weavers Arcade", "Northlight Mall"],
  },
  sport: {
    words: "gym|fitness|sport|padel|tennis|yoga|golf",
    types: ["gym"],
    names: ["Tidal Gym", "Padel Yard", "The Quiet Mat"],
  },
  transit: {
    words: "metro|station|tram|transit|transport",
    types: ["transit_station"],
    names: ["Metro Station", "Water Bus Stop"],
  },
  /** They have the names of the community's own buildings. */
  residential: {
    words: "residential tower",
    types: ["premise"],
    names: [],
  },
} as const;

export type PlaceKind = keyof typeof kinds;

function placesOf(area: Area): Place[] {
  const random = chance(`places ${area.name}`);
  return (Object.keys(kinds) as PlaceKind[]).flatMap((kind) => {
    const { types } = kinds[kind];
    const names = kind === "residential" ? area.buildings : kinds[kind].names;
    const first = Math.floor(random() * names.length);
    return [0, 1, 2].slice(0, names.length).map((step) => {
      const name = names[(first + step) % names.length] ?? "";
      const shown = kind === "transit" ? `${area.name} ${name}` : name;
      return {
        id: slug(`${area.name} ${name}`),
        name: shown,
        kind,
        types: [...types],
        area,
        address: `${1 + Math.floor(random() * 90)} ${area.buildings[step % area.buildings.length]} Street, ${area.name}, ${area.emirate}`,
        rating: Math.round((3.9 + random() * 1.05) * 10) / 10,
        ratings: 40 + Math.floor(random() ** 2 * 3000),
        lat: Math.round((area.lat + (random() - 0.5) * 0.016) * 1e5) / 1e5,
        lng: Math.round((area.lng + (random() - 0.5) * 0.016) * 1e5) / 1e5,
        phone: `+971 4 555 ${String(Math.floor(random() * 10_000)).padStart(4, "0")}`,
        website: `https://${slug(name)}.example/${slug(area.name)}`,
        hours:
          kind === "parks" ? ["Every day: 06:00–23:00"] : ["Monday to Friday: 08:00–22:00", "At weekends: 09:00–23:00"],
      };
    });
  });
}

export const places: readonly Place[] = areas.flatMap(placesOf);

/** The kind of place that a text asks for. */
export const placeKindIn = (text: string): PlaceKind | undefined =>
  (Object.keys(kinds) as PlaceKind[]).find((kind) =>
    new RegExp(String.raw`\b(?:${kinds[kind].words})`, "i").test(text),
  );
