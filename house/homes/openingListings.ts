import { chance, pick } from "../chance";
import { areas, emirateOf, findArea } from "../places/areas";
import { type HomeDraft, type HomeType, homeDrafts, MADE_HOMES, privateDrafts, writtenHomes } from "./homeDrafts";

export interface Listing {
  ref: string;
  title: string;
  project: string;
  building: string;
  community: string;
  subcommunity: string;
  emirate: string;
  /** What the page's filter reads besides: "Saadiyat Island, Abu Dhabi". */
  location: string;
  unit_no?: string;
  floor?: number;
  unit_type: HomeType;
  asset_class: "residential" | "commercial" | "land";
  commercial_subtype?: string;
  beds: number | null;
  baths: number | null;
  /** Of land, the plot's. */
  size_sqft: number;
  price: number | null;
  tenure: "ready" | "offplan";
  /** When an off-plan home is handed over, as "2028-03-31"; "" for a ready one. */
  handover: string;
  payment_plan?: string;
  view: string;
  furnishing?: string;
  fitout_condition?: string;
  parking?: number;
  service_charge_psf?: number;
  tenancy?: string;
  disclosed_annual_rent?: number;
  plot_size_sqft?: number;
  far?: number;
  gfa_sqft?: number;
  zoning?: string;
  permitted_use?: string;
  advertising_permit_no: string;
  availability: "Available" | "Reserved" | "Sold";
  /** How many photographs there are of it. */
  media_count: number;
  description: string;
  property_highlights: string[];
  amenities: string[];
  lat: number;
  lng: number;
}

const amenitiesOf: Record<HomeType, readonly string[]> = {
  Apartment: ["Pool", "Gymnasium", "Concierge", "Covered parking", "Children’s pool"],
  Penthouse: ["Private pool", "Private lift", "Staff room", "Three parking spaces"],
  Villa: ["Private pool", "Garden", "Staff quarters", "Double garage", "Summer kitchen"],
  Townhouse: ["Shared pool", "Garden", "Covered parking", "Play area"],
  Plot: [],
  Office: ["Reception", "Meeting rooms", "Covered parking", "Backup power"],
  "Retail unit": ["Street entrance", "Loading bay", "Extraction duct"],
  Warehouse: ["Loading bays", "Sprinklers", "Three-phase power"],
};

const subtypes: Partial<Record<HomeType, string>> = {
  Office: "office",
  "Retail unit": "retail_shop",
  Warehouse: "warehouse",
};

const LAND_FAR = 1.2;

function landOf(size: number): Partial<Listing> {
  const gfa_sqft = Math.round(size * LAND_FAR);
  return { plot_size_sqft: size, far: LAND_FAR, gfa_sqft, zoning: "Residential", permitted_use: "Homes, G+2" };
}

function commerceOf(subtype: string, price: number | null, random: () => number): Partial<Listing> {
  const fitout_condition = pick(["Fitted", "Shell and core"], random);
  // Shops and warehouses are sold with their tenants; the seller says what they pay.
  const rent = subtype === "office" || price === null ? undefined : Math.round((price * 0.07) / 1000) * 1000;
  return {
    commercial_subtype: subtype,
    fitout_condition,
    tenancy: rent ? "Let until March 2028" : "Vacant",
    disclosed_annual_rent: rent,
  };
}

const FLOORS = 36;

/** Every unit of a community has another number. */
function unitOf(type: HomeType, index: number): Partial<Listing> {
  const ordinal = Math.floor(index / areas.length);
  if (type === "Villa" || type === "Townhouse") return { unit_no: String(2 + ((ordinal * 11) % 60)) };
  if (type === "Retail unit" || type === "Warehouse") return { unit_no: `G${1 + (index % 8)}` };
  const floor = 3 + ((ordinal * 11) % FLOORS);
  return { floor, unit_no: `${floor}0${1 + (index % 4) + (ordinal < FLOORS ? 0 : 4)}` };
}

/** One home has more photographs than a gallery shows at once. */
const MOST_PHOTOGRAPHED = 5;

function photosOf(index: number, type: HomeType, random: () => number): number {
  if (index === MOST_PHOTOGRAPHED) return 14;
  if (index < writtenHomes.length) return 2 + (index % 4);
  if (type === "Plot") return 1;
  return type === "Warehouse" ? 0 : 1 + Math.floor(random() * 6);
}

const grouped = new Intl.NumberFormat("en-US").format;
const withArticle = (home: string) => `${/^[aeiou]/.test(home) ? "An" : "A"} ${home}`;
const capitalised = (text: string) => `${text.charAt(0).toUpperCase()}${text.slice(1)}`;

/** The number of the first home's reference. */
export const FIRST_REF = 2101;

/** A home of the House's listings; its place among them gives its reference, pictures and whatever else isn't drafted. */
export function listingFrom(draft: HomeDraft, index: number): Listing {
  const [written, building, unit_type, beds, size_sqft, price, view, handover = ""] = draft;
  // Members write "Palm" or "JVC", and look for homes there under the community's name.
  const place = `the ${written}`;
  const known = findArea(place);
  const community = known?.name ?? written;
  const area = known ?? pick(areas, chance(written));
  const emirate = emirateOf(place);
  const ref = `ZQ-${FIRST_REF + index}`;
  const random = chance(ref);
  const house = unit_type === "Villa" || unit_type === "Townhouse";
  const land = unit_type === "Plot";
  const subtype = subtypes[unit_type];
  const kind = unit_type.toLowerCase();
  const home = beds === null ? kind : beds === 0 ? "studio" : `${beds}-bedroom ${kind}`;
  const standing = random();
  return {
    ref,
    title: `${capitalised(home)}, ${building}`,
    project: building,
    building,
    community,
    subcommunity: area.districts?.[area.buildings.indexOf(building)] ?? "",
    emirate,
    location: [community, emirate].filter(Boolean).join(", "),
    ...(land ? landOf(size_sqft) : unitOf(unit_type, index)),
    unit_type,
    asset_class: land ? "land" : subtype ? "commercial" : "residential",
    ...(subtype && commerceOf(subtype, price, random)),
    beds,
    baths: beds === null ? null : beds + 1,
    size_sqft,
    price,
    tenure: handover ? "offplan" : "ready",
    handover,
    payment_plan: handover ? "A tenth on signing, half while it is built, the rest at handover" : undefined,
    view,
    furnishing:
      land || subtype
        ? undefined
        : handover
          ? "Unfurnished"
          : pick(["Furnished", "Unfurnished", "Partly furnished"], random),
    parking: land ? undefined : Math.max(1, Math.min(beds ?? 2, 4)),
    service_charge_psf: land ? undefined : house ? 4 : 14 + Math.floor(random() * 9),
    advertising_permit_no: `71${String(Math.floor(random() * 1e8)).padStart(8, "0")}`,
    availability: standing < 0.1 ? "Reserved" : standing < 0.14 && index >= writtenHomes.length ? "Sold" : "Available",
    media_count: photosOf(index, unit_type, random),
    description: `${withArticle(home)} of ${grouped(size_sqft)} square feet in ${building}, ${community}, looking out on ${view}. ${
      handover
        ? `The developer hands it over in ${handover.slice(0, 4)}; payments go to the project’s escrow account.`
        : `It is ready to ${land ? "build on" : "move into"}, and the title deed is clean.`
    }`,
    property_highlights: [
      `Looks out on ${view}`,
      ...(price ? [`AED ${grouped(Math.round(price / size_sqft))} a square foot`] : []),
    ],
    amenities: [...amenitiesOf[unit_type]],
    lat: Math.round((area.lat + (random() - 0.5) * 0.012) * 1e5) / 1e5,
    lng: Math.round((area.lng + (random() - 0.5) * 0.012) * 1e5) / 1e5,
  };
}

let made: readonly Listing[] | undefined;

/** Every home of the House's own, also those that it no longer lists; made once they are asked for. */
export function ownHomes(): readonly Listing[] {
  made ??= homeDrafts().map(listingFrom);
  return made;
}

/**
 * The homes of its own that the House lists, as they were on its first day. With members' homes there must be fewer than the
 * listings panel reads at once: every fourth that nobody wrote is left out.
 */
export const openingListings = (): readonly Listing[] =>
  ownHomes().filter((_, index, { length }) => index < length - MADE_HOMES || index % 4 !== 2);

let offered: readonly Listing[] | undefined;

/** Homes that members see only once the desk offers them one. */
export function privateListings(): readonly Listing[] {
  offered ??= privateDrafts().map((draft, index) => listingFrom(draft, ownHomes().length + index));
  return offered;
}
