export interface Area {
  name: string;
  emirate: "Dubai" | "Abu Dhabi";
  /** What members and documents also call it, in lower case. */
  aliases: readonly string[];
  /** As the land register names it. */
  registered: string;
  lat: number;
  lng: number;
  /** AED for a square foot of a flat at the end of 2026, and how much more it costs every year. */
  psf: number;
  growth: number;
  /** A year's rent, as a part of the price. */
  rentYield: number;
  /** Registered sales in an ordinary month. */
  monthlySales: number;
  homes: "towers" | "villas" | "both";
  buildings: readonly string[];
  /** Parts of it, where addresses name them. */
  districts?: readonly string[];
}

/** The communities that the House's listings, market figures and places belong to. */
export const areas: readonly Area[] = [
  {
    name: "Dubai Marina",
    emirate: "Dubai",
    aliases: ["dubai marina", "marina"],
    registered: "Marsa Dubai",
    lat: 25.0805,
    lng: 55.1403,
    psf: 2150,
    growth: 0.082,
    rentYield: 0.064,
    monthlySales: 15,
    homes: "towers",
    buildings: ["Saffron Quay", "Heron Tower", "The Lantern"],
  },
  {
    name: "Palm Jumeirah",
    emirate: "Dubai",
    aliases: ["palm jumeirah", "palm jumeriah", "the palm"],
    registered: "Palm Jumeirah",
    lat: 25.1124,
    lng: 55.139,
    psf: 3900,
    growth: 0.104,
    rentYield: 0.047,
    monthlySales: 9,
    homes: "both",
    buildings: ["Frond House", "Coral Terraces", "Seventh Crescent"],
  },
  {
    name: "Downtown Dubai",
    emirate: "Dubai",
    aliases: ["downtown dubai", "downtown"],
    registered: "Burj Khalifa",
    lat: 25.1972,
    lng: 55.2744,
    psf: 2900,
    growth: 0.076,
    rentYield: 0.055,
    monthlySales: 11,
    homes: "towers",
    buildings: ["Opera Court", "Meridian Rise", "Fountain Row"],
  },
  {
    name: "Business Bay",
    emirate: "Dubai",
    aliases: ["business bay"],
    registered: "Business Bay",
    lat: 25.185,
    lng: 55.265,
    psf: 2250,
    growth: 0.071,
    rentYield: 0.063,
    monthlySales: 14,
    homes: "towers",
    buildings: ["Canal Exchange", "Bay Ledger", "The Quorum"],
  },
  {
    name: "Jumeirah Village Circle",
    emirate: "Dubai",
    aliases: ["jumeirah village circle", "jvc"],
    registered: "Al Barsha South Fourth",
    lat: 25.0602,
    lng: 55.2094,
    psf: 1380,
    growth: 0.089,
    rentYield: 0.075,
    monthlySales: 18,
    homes: "towers",
    buildings: ["Orchard Circle", "Willow Court", "Circle Nine"],
    districts: ["JVC District 11", "JVC District 14", "JVC District 18"],
  },
  {
    name: "Dubai Hills Estate",
    emirate: "Dubai",
    aliases: ["dubai hills estate", "dubai hills"],
    registered: "Hadaeq Sheikh Mohammed Bin Rashid",
    lat: 25.101,
    lng: 55.244,
    psf: 2350,
    growth: 0.097,
    rentYield: 0.056,
    monthlySales: 12,
    homes: "both",
    buildings: ["Parkline", "Fairway Gardens", "Acacia Rise"],
  },
  {
    name: "Dubai Creek Harbour",
    emirate: "Dubai",
    aliases: ["dubai creek harbour", "creek harbour"],
    registered: "Al Khairan First",
    lat: 25.205,
    lng: 55.345,
    psf: 2300,
    growth: 0.091,
    rentYield: 0.058,
    monthlySales: 10,
    homes: "towers",
    buildings: ["Harbour Steps", "Creek Lanterns", "The Moorings"],
  },
  {
    name: "Arabian Ranches",
    emirate: "Dubai",
    aliases: ["arabian ranches", "the ranches"],
    registered: "Wadi Al Safa 6",
    lat: 25.052,
    lng: 55.268,
    psf: 1750,
    growth: 0.085,
    rentYield: 0.05,
    monthlySales: 7,
    homes: "villas",
    buildings: ["Saddle Row", "Palmera Lane", "Mirador Close"],
  },
  {
    name: "Emirates Hills",
    emirate: "Dubai",
    aliases: ["emirates hills"],
    registered: "Al Thanyah Third",
    lat: 25.07,
    lng: 55.165,
    psf: 4200,
    growth: 0.093,
    rentYield: 0.034,
    monthlySales: 3,
    homes: "villas",
    buildings: ["Lakeside Sector", "Montgomery Rise"],
  },
  {
    name: "DIFC",
    emirate: "Dubai",
    aliases: ["difc"],
    registered: "Trade Center Second",
    lat: 25.211,
    lng: 55.28,
    psf: 3100,
    growth: 0.068,
    rentYield: 0.059,
    monthlySales: 6,
    homes: "towers",
    buildings: ["Gate Chambers", "Central Avenue Residences"],
  },
  {
    name: "Saadiyat Island",
    emirate: "Abu Dhabi",
    aliases: ["saadiyat island", "saadiyat"],
    registered: "Al Saadiyat Island",
    lat: 24.54,
    lng: 54.435,
    psf: 2400,
    growth: 0.088,
    rentYield: 0.052,
    monthlySales: 5,
    homes: "both",
    buildings: ["Museum Gardens", "Dune Residences"],
  },
  {
    name: "Yas Island",
    emirate: "Abu Dhabi",
    aliases: ["yas island", "yas"],
    registered: "Yas Island",
    lat: 24.497,
    lng: 54.607,
    psf: 1700,
    growth: 0.079,
    rentYield: 0.063,
    monthlySales: 6,
    homes: "both",
    buildings: ["Waters Edge", "Canal Bend"],
  },
  {
    name: "Al Reem Island",
    emirate: "Abu Dhabi",
    aliases: ["al reem island", "al reem", "reem island"],
    registered: "Al Reem Island",
    lat: 24.498,
    lng: 54.407,
    psf: 1350,
    growth: 0.062,
    rentYield: 0.071,
    monthlySales: 7,
    homes: "towers",
    buildings: ["Sky Quarter", "Mangrove View"],
  },
];

const names = areas
  .flatMap((area) => [...area.aliases, area.registered.toLowerCase()].map((name) => ({ area, name })))
  .sort((one, other) => other.name.length - one.name.length);

function readAreas(text: string) {
  let words = ` ${text.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, " ")} `;
  const found = new Map<Area, number>();
  for (const { area, name } of names) {
    const at = words.indexOf(` ${name} `);
    if (at < 0) continue;
    found.set(area, Math.min(at, found.get(area) ?? at));
    // "Dubai Marina" is no second marina.
    words = words.replaceAll(` ${name} `, ` ${"·".repeat(name.length)} `);
  }
  const named = [...found].sort(([, one], [, other]) => one - other).map(([area]) => area);
  return { named, rest: words.replaceAll("·", "") };
}

/** The communities that a text names, in its order. */
export const findAreas = (text: string): Area[] => readAreas(text).named;

/** Where the House has neither homes nor figures: in Dubai, in Abu Dhabi, beyond. Longer names before what they contain. */
const elsewhere = `
  JLT, Jumeirah Lake Towers, JVT, Jumeirah Village Triangle, JBR, Jumeirah Golf Estates, Jumeirah Park, Jumeirah, Arjan,
  Umm Suqeim, Al Barsha, Al Furjan, Al Barari, Al Quoz, Town Square, Mudon, Mirdif, Dubailand, Damac Hills, Damac Lagoons,
  Tilal Al Ghaf, The Springs, The Meadows, The Lakes, The Greens, Discovery Gardens, International City, Silicon Oasis,
  Sports City, Motor City, Studio City, City Walk, Bluewaters, Emaar Beachfront, Meydan, MBR City, Sobha Hartland, Deira,
  Dubai South, Bur Dubai, Karama; Al Raha, Khalifa City, Masdar City, Al Ain; Sharjah, Ajman, Ras Al Khaimah, Fujairah,
  London, Paris
`;
const emirates: readonly string[] = ["Dubai", "Abu Dhabi"];
const otherPlaces = [...elsewhere.trim().split(/[,;]\s+/), ...areas.flatMap(({ buildings }) => buildings), ...emirates];

/** A place that a text names besides our communities: a building, one elsewhere, or a whole emirate. */
export function otherPlaceIn(text: string): string | undefined {
  const words = withoutAreas(text);
  return otherPlaces.find((name) => words.includes(` ${name.toLowerCase()} `));
}

/** Whether a text names communities and says nothing else, as the answer to "Where?" does. */
export function namesOnlyAreas(text: string): boolean {
  const { named, rest } = readAreas(text);
  return (
    named.length > 0 && /^( |in|on|near|around|at|the|and|or|please|what|how|about|then|instead|rather)*$/.test(rest)
  );
}

/** What a text says besides the communities that it names, in lower case and without its signs. */
export const withoutAreas = (text: string): string => readAreas(text).rest;

export const findArea = (text: string): Area | undefined => findAreas(text)[0];

/** In which emirate a community lies; "" where nobody has said. */
export function emirateOf(community: string): string {
  const place = otherPlaceIn(community) ?? "?";
  const named = emirates.find((emirate, at) => `${emirate}, ${elsewhere.split(";")[at]}`.includes(place));
  return findArea(community)?.emirate ?? named ?? "";
}

export const SQUARE_FEET_PER_METRE = 10.7639;
