/*
 * Turns a short table of drafts into complete property pages once, when the module loads. A row
 * gives the main facts; address, title, baths and emirate are derived from them, while the date
 * and the doubtful fields are drawn from `chance`.
 */
import { chance } from "../chance";
import type { Listing } from "../homes/openingListings";
import { findArea } from "../places/areas";
import { slug } from "../slug";

/** A page of the public web that the House has read. It lives at an address that leads nowhere. */
export interface PropertyPage {
  /**
   * Must stay lower-case, without query or trailing slash, because lookups reduce the asked
   * address to that form before comparing.
   */
  url: string;
  domain: string;
  title: string;
  published: string;
  building: string;
  community: string;
  emirate: string;
  unit_type: string;
  beds: number;
  baths: number;
  size_sqft: number;
  price: number;
  /** Fields that the page states without being clear. */
  uncertain: string[];
}

/**
 * Rows are read by position. Beds, size and price are all numbers, so swapping them raises no type
 * error.
 */
const drafts: readonly [
  domain: string,
  building: string,
  community: string,
  type: Listing["unit_type"],
  beds: number,
  size: number,
  price: number,
][] = [
  ["harbour-homes.example", "Heron Tower", "Dubai Marina", "Apartment", 2, 1245, 2_790_000],
  ["gulf-keys.example", "The Lantern", "Dubai Marina", "Apartment", 3, 1880, 4_350_000],
  ["harbour-homes.example", "Coral Terraces", "Palm Jumeirah", "Apartment", 2, 1620, 5_900_000],
  ["palm-and-pine.example", "Frond House", "Palm Jumeirah", "Villa", 4, 5200, 24_800_000],
  ["gulf-keys.example", "Opera Court", "Downtown Dubai", "Apartment", 1, 910, 2_480_000],
  ["harbour-homes.example", "Bay Ledger", "Business Bay", "Apartment", 2, 1310, 2_650_000],
  ["gulf-keys.example", "Willow Court", "Jumeirah Village Circle", "Townhouse", 3, 2080, 2_890_000],
  ["palm-and-pine.example", "Fairway Gardens", "Dubai Hills Estate", "Villa", 4, 3950, 10_600_000],
  ["harbour-homes.example", "The Moorings", "Dubai Creek Harbour", "Apartment", 2, 1190, 2_610_000],
  ["palm-and-pine.example", "Saddle Row", "Arabian Ranches", "Villa", 4, 3700, 6_950_000],
  ["gulf-keys.example", "Museum Gardens", "Saadiyat Island", "Apartment", 2, 1480, 3_640_000],
];

export const propertyPages: readonly PropertyPage[] = drafts.map(
  ([domain, building, community, type, beds, size_sqft, price]) => {
    // Draws are taken in the order month, day, uncertainty; another draw in between would shift
    // the later ones. Draws from 0 to below 1 give months 09 to 12 and days 01 to 20.
    const random = chance(`${domain} ${building}`);
    return {
      url: `https://${domain}/${slug(community)}/${slug(building)}-${beds}-bed`,
      domain,
      title: `${beds}-bedroom ${type.toLowerCase()} in ${building}, ${community}`,
      published: `2026-${String(9 + Math.floor(random() * 4)).padStart(2, "0")}-${String(1 + Math.floor(random() * 20)).padStart(2, "0")}`,
      building,
      community,
      emirate: findArea(community)?.emirate ?? "Dubai",
      unit_type: type.toLowerCase(),
      beds,
      baths: beds + 1,
      size_sqft,
      price,
      uncertain: random() < 0.3 ? ["size_sqft"] : [],
    };
  },
);
