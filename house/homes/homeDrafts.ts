/*
 * Supplies the homes that the House starts with, as plain rows: some written by hand, the rest
 * made up from them. A made home takes its community from the areas in turn, its type and view
 * from a written home nearby, and its rooms, size and price from chance. Public and private drafts
 * share one maker but give it separate ranges of index, so the two must not overlap.
 */
import { chance, pick } from "../chance";
import { roundTo, sizeOf } from "../market/landRegister";
import { areas } from "../places/areas";

/**
 * The spelling counts: madeHome tells villas, townhouses, penthouses and offices by these very
 * strings.
 */
export type HomeType =
  "Apartment" | "Penthouse" | "Villa" | "Townhouse" | "Plot" | "Office" | "Retail unit" | "Warehouse";

/**
 * Read by position, not by name: madeHome takes the type from place 2, the view from place 6 and
 * the handover from place 7. A new member belongs at the end, or those readings shift.
 */
export type HomeDraft = readonly [
  community: string,
  building: string,
  unit_type: HomeType,
  /** None for offices and land, and where the plans aren't settled. */
  beds: number | null,
  size_sqft: number,
  /** None for a home whose price is told on request. */
  price: number | null,
  view: string,
  handover?: string,
];

/** Each line is a home that someone might live in. */
export const writtenHomes: readonly HomeDraft[] = [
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
 * Kept apart from the written homes because madeHome looks for its models there only. No plot,
 * shop or warehouse is therefore copied into a made home. None of these has a count of beds.
 */
const landAndShops: readonly HomeDraft[] = [
  ["Dubai Hills Estate", "Fairway Gardens", "Plot", null, 14_200, 12_800_000, "the fairway"],
  ["Emirates Hills", "Lakeside Sector", "Plot", null, 18_600, 41_000_000, "the lake"],
  ["Jumeirah Village Circle", "Circle Nine", "Plot", null, 26_500, 19_500_000, "the park"],
  ["Saadiyat Island", "Dune Residences", "Plot", null, 21_000, null, "the dunes"],
  ["Dubai Marina", "Saffron Quay", "Retail unit", null, 1350, 4_900_000, "the promenade"],
  ["Downtown Dubai", "Fountain Row", "Retail unit", null, 980, 5_200_000, "the fountains"],
  ["Business Bay", "Canal Exchange", "Retail unit", null, 1720, 4_300_000, "the canal"],
  ["Yas Island", "Canal Bend", "Warehouse", null, 18_500, 9_800_000, "the loading yard"],
];

/** Homes that the desk offers to single clients. */
const privateHomes: readonly HomeDraft[] = [
  ["Palm Jumeirah", "Seventh Crescent", "Villa", 6, 9100, 52_000_000, "the open gulf"],
  ["Dubai Hills Estate", "Fairway Gardens", "Villa", 5, 5200, 16_400_000, "the fairway"],
  [
    "Dubai Creek Harbour",
    "Creek Lanterns",
    "Penthouse",
    4,
    4300,
    13_900_000,
    "the creek and the skyline",
    "2028-06-30",
  ],
  ["Saadiyat Island", "Dune Residences", "Villa", 5, 5900, 17_900_000, "the dunes and the beach"],
  ["Downtown Dubai", "Fountain Row", "Penthouse", 3, 3900, 18_200_000, "the fountains"],
  ["Emirates Hills", "Lakeside Sector", "Villa", 6, 11_800, 59_500_000, "the lake"],
  ["Dubai Marina", "The Lantern", "Penthouse", 4, 5100, 15_800_000, "the sea and the marina", "2027-09-30"],
  ["Palm Jumeirah", "Coral Terraces", "Apartment", 3, 2600, 9_900_000, "the sea"],
  ["Arabian Ranches", "Saddle Row", "Villa", 5, 4600, 8_900_000, "the polo fields"],
  ["Jumeirah Village Circle", "Orchard Circle", "Apartment", 0, 460, 690_000, "the gardens"],
];

/**
 * Also the first index of the private made homes, so a change here alters those too. With 26
 * written homes and 8 plots and shops, homeDrafts gives 620 rows.
 */
export const MADE_HOMES = 586;
/**
 * These take the indexes 586 to 815, after the public ones, so no private home is drawn with the
 * key of a public one.
 */
const MADE_PRIVATE_HOMES = 230;

/** Another home in a community's buildings, much like the written one there. */
function madeHome(_: unknown, index: number): HomeDraft {
  // Keyed by the index, so each home has draws of its own. The draws below are taken in order: one
  // added or removed in between changes the figures that follow it.
  const random = chance(`home ${index}`);
  // The remainder deals the homes out evenly over the areas. The pick only stands in if no area is
  // found at that index.
  const area = areas[index % areas.length] ?? pick(areas, random);
  const building = pick(area.buildings, random);
  // The written home in the same building, if there is one. Failing that, the first written home
  // of the community lends its type and view, but not its handover.
  const neighbour = writtenHomes.find(([, name]) => name === building);
  const [, , like = "Apartment", , , , view = ""] =
    neighbour ?? writtenHomes.find(([community]) => community === area.name) ?? [];
  // Keyed by the building instead of the home, so that homes in a building without a written one
  // don't each draw a date of their own.
  const handover = neighbour ? neighbour[7] : pick(["", "", "2028-09-30"], chance(building));
  const villa = like === "Villa" || like === "Townhouse";
  // Villas and townhouses get 3 to 5 bedrooms, others 0 to 3, where 0 is a studio. An office draws
  // rooms too, since its size is reckoned from them, though its beds are given as null.
  const rooms = villa ? 3 + Math.floor(random() * 3) : Math.floor(random() * 4);
  const size = sizeOf(rooms, villa, random);
  // Between 92% and 112% of the area's price per square foot. At 2,000 a foot, 1,000 sq ft and a
  // draw of 0.4, the factor is 1 and the price 2,000,000.
  const price = roundTo(10_000, size * area.psf * (0.92 + random() * 0.2));
  // A penthouse's neighbour becomes an apartment, as its rooms and size were drawn like one. About
  // 2 in 100 homes lose their beds and 3 in 100 their price, which gives the pages such cases to
  // show.
  return [
    area.name,
    building,
    like === "Penthouse" ? "Apartment" : like,
    like === "Office" || random() < 0.02 ? null : rooms,
    size,
    random() < 0.03 ? null : price,
    view,
    handover,
  ];
}

/** The House's own homes, the written ones first. */
export const homeDrafts = (): readonly HomeDraft[] => [
  ...writtenHomes,
  ...landAndShops,
  ...Array.from({ length: MADE_HOMES }, madeHome),
];

/** They never stand among the listings. */
export const privateDrafts = (): readonly HomeDraft[] => [
  ...privateHomes,
  ...Array.from({ length: MADE_PRIVATE_HOMES }, (_, index) => madeHome(_, MADE_HOMES + index)),
];
