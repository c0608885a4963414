/*
 * Turns a short table of homes into full listings when the module loads. Each draft holds the
 * facts that are set by hand; listingFrom adds the place from areas, the amenities by unit type,
 * the wording, and details such as the unit number, drawn from a generator made from the listing's
 * ref. The ref comes from the draft's position, so the order of the table decides the refs too.
 */
import { type Area, areas } from "./areas";
import { chance, pick } from "./chance";

export interface Listing {
  ref: string;
  title: string;
  project: string;
  building: string;
  community: string;
  subcommunity: string;
  emirate: string;
  unit_no: string;
  unit_type: "Apartment" | "Penthouse" | "Villa" | "Townhouse" | "Plot" | "Office";
  asset_class: "residential" | "commercial" | "land";
  /** Null for offices and land. */
  beds: number | null;
  /**
   * One more than beds, so a studio with 0 beds has 1; null where beds is null.
   */
  baths: number | null;
  size_sqft: number;
  price: number;
  /**
   * Follows from handover: a draft with a date is offplan, one without is ready.
   */
  tenure: "ready" | "offplan";
  /** When an off-plan home is handed over, as "2028-03-31"; "" for a ready one. */
  handover: string;
  /**
   * Worded to follow "looking out on", article included, as in "the marina".
   */
  view: string;
  furnishing: string;
  service_charge_psf: number;
  availability: "Available" | "Reserved";
  description: string;
  property_highlights: string[];
  amenities: string[];
  lat: number;
  lng: number;
}

/**
 * A tuple, so position alone carries the meaning: beds, size_sqft and price are all numbers, and
 * the compiler can't tell when two of them are swapped.
 */
type Draft = [
  community: string,
  building: string,
  unit_type: Listing["unit_type"],
  beds: number | null,
  size_sqft: number,
  price: number,
  view: string,
  handover?: string,
];

/** The House's own stock, each line a home that someone might live in. */
const drafts: readonly Draft[] = [
  ["Dubai Marina", "Saffron Quay", "Apartment", 2, 1320, 2_950_000, "the marina"],
  ["Dubai Marina", "Heron Tower", "Apartment", 1, 810, 1_680_000, "the sea"],
  ["Dubai Marina", "The Lantern", "Penthouse", 4, 4850, 14_500_000, "the sea and the marina", "2027-09-30"],
  ["Palm Jumeirah", "Frond House", "Villa", 5, 6900, 31_000_000, "the beach"],
  ["Palm Jumeirah", "Coral Terraces", "Apartment", 3, 2480, 9_400_000, "the sea"],
  ["Palm Jumeirah", "Seventh Crescent", "Villa", 6, 8400, 46_500_000, "the open gulf"],
  ["Downtown Dubai", "Opera Court", "Apartment", 2, 1480, 4_250_000, "the opera district"],
  ["Downtown Dubai", "Fountain Row", "Apartment", 3, 2260, 7_100_000, "the fountains"],
  ["Business Bay", "Canal Exchange", "Apartment", 1, 760, 1_590_000, "the canal"],
  ["Business Bay", "The Quorum", "Office", null, 2150, 4_700_000, "the canal"],
  ["Jumeirah Village Circle", "Orchard Circle", "Apartment", 0, 440, 640_000, "the gardens"],
  ["Jumeirah Village Circle", "Willow Court", "Townhouse", 3, 2150, 3_050_000, "a garden of its own"],
  ["Jumeirah Village Circle", "Circle Nine", "Apartment", 2, 1180, 1_520_000, "the park", "2028-03-31"],
  ["Dubai Hills Estate", "Parkline", "Apartment", 2, 1270, 2_890_000, "the park"],
  ["Dubai Hills Estate", "Fairway Gardens", "Villa", 4, 4100, 11_200_000, "the fairway"],
  ["Dubai Hills Estate", "Acacia Rise", "Apartment", 1, 690, 1_640_000, "the skyline", "2027-12-31"],
  ["Dubai Creek Harbour", "Harbour Steps", "Apartment", 2, 1140, 2_560_000, "the creek"],
  ["Dubai Creek Harbour", "Creek Lanterns", "Apartment", 3, 1790, 4_180_000, "the creek and the skyline", "2028-06-30"],
  ["Arabian Ranches", "Saddle Row", "Villa", 4, 3850, 7_300_000, "the polo fields"],
  ["Arabian Ranches", "Palmera Lane", "Townhouse", 3, 2300, 3_980_000, "the courtyard"],
  ["Emirates Hills", "Lakeside Sector", "Villa", 7, 14_200, 68_000_000, "the lake"],
  ["DIFC", "Gate Chambers", "Apartment", 1, 930, 2_780_000, "the gate"],
  ["Saadiyat Island", "Museum Gardens", "Apartment", 3, 2050, 5_150_000, "the museums"],
  ["Saadiyat Island", "Dune Residences", "Villa", 5, 5600, 16_800_000, "the dunes and the beach"],
  ["Yas Island", "Waters Edge", "Apartment", 2, 1210, 2_060_000, "the canal"],
  ["Al Reem Island", "Mangrove View", "Apartment", 2, 1290, 1_780_000, "the mangroves"],
];

/**
 * The Record type asks for an entry for each unit type, so a new type doesn't compile until it has
 * a list here, even an empty one as for Plot.
 */
const amenitiesOf: Record<Listing["unit_type"], readonly string[]> = {
  Apartment: ["Pool", "Gymnasium", "Concierge", "Covered parking", "Children’s pool"],
  Penthouse: ["Private pool", "Private lift", "Staff room", "Three parking spaces"],
  Villa: ["Private pool", "Garden", "Staff quarters", "Double garage", "Summer kitchen"],
  Townhouse: ["Shared pool", "Garden", "Covered parking", "Play area"],
  Plot: [],
  Office: ["Reception", "Meeting rooms", "Covered parking", "Backup power"],
};

const bedsText = (beds: number) => (beds === 0 ? "Studio" : `${beds}-bedroom`);

/**
 * The first draft, at index 0, becomes ZQ-2101, "2-bedroom apartment, Saffron Quay", with 3 baths
 * and AED 2,235 a square foot, rounded from 2,950,000 / 1,320.
 */
function listingFrom(draft: Draft, index: number): Listing {
  const [community, building, unit_type, beds, size_sqft, price, view, handover = ""] = draft;
  // A community must match an area's name exactly: without a match area is undefined, and reading
  // its districts throws as the module loads. A building that the area doesn't list only leaves
  // subcommunity empty.
  const area = areas.find(({ name }) => name === community) as Area;
  // The 26 drafts run from ZQ-2101 to ZQ-2126. Add a new one at the end: put in between, it shifts
  // the refs of all that follow, and the generators made from them.
  const ref = `ZQ-${2101 + index}`;
  const random = chance(ref);
  const house = unit_type === "Villa" || unit_type === "Townhouse";
  const kind = unit_type.toLowerCase();
  // Null and 0 beds must stay apart: null names the unit by its type alone, as "office", while 0
  // makes it a studio.
  const home = beds === null ? kind : beds === 0 ? "studio" : `${bedsText(beds)} ${kind}`;
  const furnishing = handover ? "Unfurnished" : pick(["Furnished", "Unfurnished", "Partly furnished"], random);
  // Properties are evaluated from top to bottom and draw from one sequence, so moving a line that
  // calls random changes what later lines get. Flats and offices are numbered by a floor from 3 to
  // 38, a 0 and a digit from 1 to 8, as in 1204. A house draws nothing for its service charge of
  // 4; other units get 14 to 22. The coordinates move at most about 0.006 degrees from the area's
  // own.
  return {
    ref,
    title: `${home.charAt(0).toUpperCase()}${home.slice(1)}, ${building}`,
    project: building,
    building,
    community,
    subcommunity: area.districts?.[area.buildings.indexOf(building)] ?? "",
    emirate: area.emirate,
    unit_no: house
      ? `Villa ${1 + Math.floor(random() * 60)}`
      : `${3 + Math.floor(random() * 36)}0${1 + Math.floor(random() * 8)}`,
    unit_type,
    asset_class: unit_type === "Office" ? "commercial" : unit_type === "Plot" ? "land" : "residential",
    beds,
    baths: beds === null ? null : beds + 1,
    size_sqft,
    price,
    tenure: handover ? "offplan" : "ready",
    handover,
    view,
    furnishing,
    service_charge_psf: house ? 4 : 14 + Math.floor(random() * 9),
    availability: random() < 0.12 ? "Reserved" : "Available",
    description: `A ${home} of ${size_sqft.toLocaleString("en-US")} square feet in ${building}, ${community}, looking out on ${view}. ${
      handover ? "The developer hands it over in" : "It is ready to move into, and"
    } ${handover ? `${handover.slice(0, 4)}; payments go to the project’s escrow account.` : "the title deed is clean."}`,
    property_highlights: [
      `Looks out on ${view}`,
      `AED ${Math.round(price / size_sqft).toLocaleString("en-US")} a square foot`,
    ],
    amenities: [...amenitiesOf[unit_type]],
    lat: Math.round((area.lat + (random() - 0.5) * 0.012) * 1e5) / 1e5,
    lng: Math.round((area.lng + (random() - 0.5) * 0.012) * 1e5) / 1e5,
  };
}

/**
 * map passes the index as the second argument, from which listingFrom makes the ref.
 */
export const openingListings: readonly Listing[] = drafts.map(listingFrom);
