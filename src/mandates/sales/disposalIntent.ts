import { EMIRATE_NAMES, publicEmirate } from "../../chat/directives/emirates";
import { AROUND_PRICE, amountsIn, isOtherFigure, NUMBER } from "../../chat/intents/aedAmounts";
import { SHORTLIST } from "../../chat/intents/dossierCommands";
import { initialsOf } from "../../chat/intents/homeWish";
import { bedroomCount, communitiesIn, HOME, PLACES, BEDROOMS as ROOMS, THING } from "../../chat/intents/propertyWords";
import { clausesIn, withoutRefusals } from "../../chat/intents/refusals";
import { NAMED_PLACE } from "../../chat/intents/wantedPlaces";
import { followedInSentence, wholeWords } from "../../chat/intents/wholeWords";
import { asText } from "../../session/requests/replyFields";
import { SQFT_PER_SQM } from "../../ui/formats/areaUnits";
import { ASKING, GOING_ON, GROWN } from "../../ui/formats/closedClasses";
import { UNIT as AMOUNT_UNIT } from "../../ui/formats/writtenAmounts";
import { OWN_BOOK } from "../../vault/filing/filingIntent";

/** Communities that a text may name, in the order in which they are tried: longer names before what they contain. */
export const DISPOSAL_AREA_NAMES = [
  "jumeirah lake towers",
  "jumeirah bay",
  "emirates hills",
  "business bay",
  "creek harbour",
  "dubai hills",
  "dubai south",
  "sobha hartland",
  "city walk",
  "silicon oasis",
  "sports city",
  "motor city",
  "arabian ranches",
  "damac hills",
  "tilal al ghaf",
  "yas island",
  "al reem",
  "al maryah",
  "al barsha",
  "al quoz",
  "bur dubai",
  "bluewaters",
  "downtown",
  "palm jumeirah",
  "palm",
  "springs",
  "marina gate",
  "marina",
  "difc",
  "meydan",
  "deira",
  "saadiyat",
  "corniche",
  "jlt",
  "jvc",
  "jvt",
] as const;

const BUYING_PATTERN = wholeWords`
  buy | looking for | find me | search for | interested in buying | budget | show me |
  do you have | what's available | what is available | available in | under aed | max aed | up to aed |
  to rent | for rent | renting
`;
const SELLING_PATTERN = wholeWords`
  sell | selling(?=:? \w+ \w) | dispose of | (list | market | advertise) (my | our) | for sale |
  ${followedInSentence("put (my|our|the|this|it)", "on the market")} |
  add this (property | villa | apartment | office | unit | listing)(?! to (${SHORTLIST} | ${OWN_BOOK})) |
  create listing | create a listing | submit property | disposal
`;

/** Whether a text speaks of selling, and not of buying or renting. */
export const hasSaleWording = (text: string): boolean => SELLING_PATTERN.test(text) && !BUYING_PATTERN.test(text);

const COMMERCIAL_PATTERN = wholeWords`commercial | office | retail | shop | warehouse | showroom`;
const LAND_PATTERN = wholeWords`land | plot`;

const ASSET_PATTERN = wholeWords`
  villa | townhouse | penthouse | apartment | flat | studio |
  commercial | office | retail | shop | warehouse | showroom | land | plot
`;

/** The class of asset that a text names first: a villa with an office is a villa. */
function assetNamedIn(text: string): string {
  const [word = ""] = ASSET_PATTERN.exec(text) ?? [];
  if (COMMERCIAL_PATTERN.test(word)) return "commercial";
  if (LAND_PATTERN.test(word)) return "land";
  return /apartment|flat|studio/i.test(word) ? "residential" : word.toLowerCase();
}

const AED = "(?:aed|dhs?|dirhams?)";
/** Each sum with what makes a price of it. */
const SUMS = new RegExp(
  String.raw`(?<lead>\b(?:for|at|ask|asking|price|expectation)\b:?\s*)?(?<currency>\b${AED}\.?\s*)?(?:\$\s*)?` +
    String.raw`(?<sum>${NUMBER}(?<unit>${AMOUNT_UNIT})?)(?<dirhams>\s*${AED}\b)?(?:\s*\$)?`,
  "gi",
);

// "3bed2bath" names both, "2 balconies" neither.
const BEDROOMS = /(?<!\d)(\d+)[\s-]*(?:br|bed|bedroom)s?(?![a-z])/i;
const BATHROOMS = /(?<!\d)(\d+(?:\.\d+)?)[\s-]*(?:ba|bath|bathroom)s?(?![a-z])/i;
const SIZE = /(?<!\d,?)(\d[\d,]*)(?:\.\d+)?\s*sq(?:\.? ?ft| ?(m))/i;

const MARKED = String.raw`\s*(?:(?:no|number|ref|reference)(?![a-z])\.?(?:\s+is\b)?|#)?\s*`;
/** A deed's and a unit's number have a digit: "title deed attached" and "apartment in Marina" name none. */
const DEED = new RegExp(String.raw`(?:title\s*|\b)deed${MARKED}[:=-]?\s*((?=[a-z/_-]*\d)[a-z\d/_-]{3,})`, "i");
/** "19-3380/2022" is one, but no tenancy of 2024/2025, no day and no two sizes. */
const BARE_DEED = /(?<![\d/–])\b((?:[a-z\d]{1,4}-)*(?!(?:19|20)\d\d\/)\d{3,6}\/(?:19|20)?\d\d)(?![\w/])/i;
/** The blanks of "109 / 2023" and "19 - 3380 / 2022". */
const WITHIN_DEED = /(?<=\d)\s*([/-])\s*(?=(?:\d+\s*\/\s*)?(?:19|20)\d\d\b)/g;
/** "Flat 1204", "villa 7 in …", "sell number 1204", but neither "villa 5 years old" nor "flat 14th floor" */
const DOOR = String.raw`(?=\d{3,4}[a-z]?\b|[a-z]?-?\d{1,2}[a-z]?(?:\W*$|[^\w\s]|\s+(?:${GOING_ON})\b))`;
const UNIT = new RegExp(
  String.raw`(?:(?:unit|apt\.?|apartment)${MARKED}(?::\s*)?|\b(?:${HOME})${MARKED}${DOOR}|\bsell(?:ing)?${MARKED}(?=\d{3,4})${DOOR})` +
    String.raw`((?=[a-z-]*\d)[a-z\d-]+)(?![a-z\d%-]|[.,]\d)`,
  "gi",
);
const doorsIn = (text: string) => [...new Set([...withoutMeasures(text).matchAll(UNIT)].map(([, door = ""]) => door))];

/** "I own flat 807 and flat 1204. Sell flat 1204" */
function doorIn(text: string): string {
  const [sold] = doorsIn(
    clausesIn(text)
      .filter((clause) => SELLING_PATTERN.test(clause))
      .join(""),
  );
  const [door = "", another] = doorsIn(text);
  return sold ?? (another ? "" : door);
}

/** "My apartment Heron Tower 1204", "in Business Bay, Heron Tower 1204", but not "my flat in March 2027". */
const ADDRESS = new RegExp(
  String.raw`(?:\b(?:${HOME}|[Ss]ell:?)|(?<=\p{L}),(?=\s+\p{Lu}[\p{L}'’]*\s+\p{Lu}))\s+(?:(?:in|at)\s+)?((?:\p{Lu}[\p{L}'’]*\s+)+)(?!20[2-9]\d\b)(\d{3,4}[A-Za-z]?)(?![\w/-]|[.,]\d)`,
  "u",
);

/** "3 br", "1200 SQFT", "900k", "900 000": none is a door, as "12B" is. */
const MEASURE = new RegExp(
  String.raw`${NUMBER}(?:\s*(?:(?:br|b/r|bhk|bed|bedroom|ba|bath|bathroom)s?\b|sq\w*(?: f(?:ee)?t\b)?|(?:sf|f(?:ee)?t|met(?:er|re)s?)\b|m[2²]|${AED}\b)|(?!b\b)${AMOUNT_UNIT}|(?<=\d \d{3})\b)`,
  "gi",
);
export const withoutMeasures = (text: string) => text.replace(MEASURE, ";");

const BUILDING = /(?:building|tower|project):([^\r\n,]*)/i;
/** "Area: 1,200 sqft" is a size. */
const COMMUNITY = /(?:community|area|location):(?![^\S\r\n]*\d)([^\r\n,]*)/i;

const found = (text: string, pattern: RegExp) => pattern.exec(text)?.[1]?.trim() ?? "";
const digitsOf = (figure: string) => figure.replaceAll(",", "");

function deedIn(text: string): string {
  const words = text.replace(WITHIN_DEED, "$1");
  return found(words, DEED) || found(words, BARE_DEED);
}

/** What two deeds are told apart by. "Will follow" is no number, and neither is what the House writes while it waits for one. */
export function deedNumber(ref: unknown): string {
  const words = asText(ref).trim().toLowerCase();
  return /^pending:|^\D*$/.test(words) ? "" : deedIn(words) || words.replace(/\s+/g, "");
}

/** No price: "let for 90k", "lower it by 100k", "plot 6721045", "+971 50 123 4567". */
const BEFORE_OTHER = /(?:\b(?:by|plot|(?:let|leased|rented)(?: (?:for|at))?)|\+[\d -]*)\s*$/i;
/** A rent, a rate, a difference or what was asked before: "from 1.2m to 1.1m", "120,000 a year", "10k/month", "21,500 per sqm", "200k below the market". */
const AFTER_OTHER =
  /^\s*(?:(?:down )?to\W+(?:aed )?\d\w*|(?:an?|per|\/)\s*(?:month|year|annum|sq\w*)|monthly|yearly|annual(?:ly)?|p\.?\s?a|(?:in )?rent(?:al)?|deposit|below|above|(?:less|more) than)\b/i;

/**
 * The first sum that is named as a price. Where something is sold, "for 950,000" is enough. No field of a sale takes other
 * money, which "$" is here. Where nothing but a price is asked, any sum is one.
 */
function priceIn(text: string, isAsked = false): string {
  const sells = SELLING_PATTERN.test(text);
  for (const match of text.matchAll(SUMS)) {
    const { lead = "", currency, sum = "", unit, dirhams } = match.groups ?? {};
    const isNamed = isAsked || currency || unit || dirhams || (sells ? lead : lead.includes(":"));
    if (!isNamed || isOtherFigure(text, match) || match[0].includes("$")) continue;
    if (BEFORE_OTHER.test(text.slice(0, match.index) + lead)) continue;
    if (AFTER_OTHER.test(text.slice(match.index + match[0].length))) continue;
    // "Sorry, 2.2" is in millions.
    const [price = 0] = amountsIn(isAsked ? sum.replace(/^\d+\.\d\d?$/, "$& million") : sum);
    if (price >= 10_000) return String(price);
  }
  return "";
}

function sizeIn(text: string): string {
  const [, figure = "", metres] = SIZE.exec(text) ?? [];
  const size = digitsOf(figure);
  return metres ? String(Math.round(Number(size) * SQFT_PER_SQM)) : size;
}

function areaIn(text: string): string {
  const words = text.toLowerCase();
  const name = DISPOSAL_AREA_NAMES.find((each) => words.includes(each));
  return name?.replace(/(^| )\w/g, (first) => first.toUpperCase()) ?? communitiesIn(text).at(0) ?? "";
}

function tenancyIn(text: string): string {
  if (/vacant/i.test(text)) return "vacant";
  return /tenant/i.test(text) ? "tenanted" : "";
}

/** An asset to sell, as a text tells it. Every value is a text, "" for what it doesn't name. */
export interface DisposalIntent {
  /** "commercial", "land" or "residential"; among facts also "villa", "townhouse" or "penthouse". */
  asset_class: string;
  community: string;
  building: string;
  unit_no: string;
  /** "0" for a studio. */
  beds: string;
  baths: string;
  size_sqft: string;
  expectation_aed: string;
  title_deed_ref: string;
  /** "vacant" or "tenanted". */
  tenancy: string;
}

/** Reads a text that speaks of an asset to sell; the class and the area of that asset are known by then. */
function factsIn(text: string, asset_class: string, area: string): DisposalIntent | null {
  if (!text.trim() || BUYING_PATTERN.test(text)) return null;
  const facts: DisposalIntent = {
    asset_class,
    community: found(text, COMMUNITY) || area,
    building: found(text, BUILDING),
    unit_no: doorIn(text),
    beds: found(text, BEDROOMS) || String(bedroomCount(text) ?? ""),
    baths: found(text, BATHROOMS),
    size_sqft: sizeIn(text),
    expectation_aed: priceIn(text),
    title_deed_ref: deedIn(text),
    tenancy: tenancyIn(text),
  };
  const isDescribed = (facts.building || area) && (facts.beds || facts.size_sqft);
  const isAsset = SELLING_PATTERN.test(text) || facts.expectation_aed || facts.title_deed_ref || isDescribed;
  return isAsset ? facts : null;
}

/** Longer names first: "Marina" is a part of "Marina Gate". */
const COMMUNITIES = [...DISPOSAL_AREA_NAMES, ...PLACES.split("|")].sort((one, other) => other.length - one.length);

/** Whether a place is a community, and no building. A villa stands in no other. */
const isCommunity = (place: string, asset_class: string) =>
  /villa|townhouse|land/.test(asset_class) ||
  !/\s/.test(place) ||
  publicEmirate(place) !== "" ||
  [place, initialsOf(place)].some((name) => COMMUNITIES.includes(name.toLowerCase()));

/** What may stand in one clause with the price that is asked. */
const BESIDE_PRICE = new RegExp(
  wholeWords`\d\S* | ${ROOMS} | ((my | our) )?(${THING})(['’]s)? | size | well | best offer | ${COMMUNITIES.join("|")} | ${AED} | ${AROUND_PRICE}`,
  "gi",
);
/** "I'm asking AED 6.8M within 90 days": behind the member's own price anything may stand. */
const OWN_PRICE = new RegExp(
  String.raw`^\W*(?:(?:i|we)${GROWN}(?: (?:am|are))? |(?:my|our|the) )?(asking\b(?:(?!\b(?:for|if|${ASKING})\b)\D)*` +
    String.raw`\d(?:[\d.,'’]| (?=\d))*(?:\d{3}|${AMOUNT_UNIT})).*`,
  "is",
);
/** Whether a clause only names a home and its price: "2 beds in JVC for 2.4 million". */
export const namesOnlyHome = (clause: string): boolean =>
  !/\w/.test(withoutMeasures(clause.replace(OWN_PRICE, "$1").replace(NAMED_PLACE, "")).replace(BESIDE_PRICE, ""));

/** "In Marina Gate, Dubai for 2 million", "in Maple 2, Dubai Hills for 9m" */
const END_OF_ADDRESS = wholeWords`(?<!\w )(${[...COMMUNITIES, ...EMIRATE_NAMES].join("|")})`;

/** The price that is asked: "rented for 300k" asks none. */
function askedIn(text: string): string {
  // "Asking price: 9m with the furniture" is one clause.
  const clauses = clausesIn(text.replace(/\b(asking(?: price)?):/gi, "$1"));
  const sold = clauses.filter((clause) => SELLING_PATTERN.test(clause));
  return (
    priceIn(clauses.filter((clause) => namesOnlyHome(clause.replace(END_OF_ADDRESS, ""))).join(""), true) ||
    priceIn(sold.join(""))
  );
}

/** "For 9 million but I'd accept 8.5 million" asks 9. A lower sum beside that is a mortgage, or what the home once cost. */
const mostAsked = (text: string): string =>
  [askedIn(text.replace(/\baccept\b/gi, "take")), askedIn(text)].reduce((one, other) => (+one > +other ? one : other));

/** What a text names of an asset to sell and doesn't refuse, as the member spells it; null when it speaks of none. */
export function disposalFacts(text?: string | null): DisposalIntent | null {
  const words = withoutRefusals(text ?? "", { keepsSubjects: true });
  const isPlaced = (clause: string) =>
    SELLING_PATTERN.test(clause) && Boolean(areaIn(clause) || found(clause, NAMED_PLACE));
  // "I own one in JVC and one in Business Bay. Sell the one in JVC"
  const placed = clausesIn(words).find(isPlaced) ?? words;
  const area = (areaIn(placed) || areaIn(words)).replace(/^(?:difc|jlt|jvc|jvt)$/i, (name) => name.toUpperCase());
  const facts = factsIn(words, assetNamedIn(words), area);
  if (!facts) return null;
  const [, tower = "", unit = ""] = (!facts.unit_no && ADDRESS.exec(withoutMeasures(words))) || [];
  const place = found(placed, NAMED_PLACE);
  const community = isCommunity(place, facts.asset_class) ? place : "";
  return {
    ...facts,
    community: facts.community || community,
    building: facts.building || tower.trim() || (community ? "" : place),
    unit_no: facts.unit_no || unit,
    expectation_aed: mostAsked(words),
  };
}

/** The same in lower case, with a name for everything that a listing needs. */
export function parseDisposalIntent(text?: string | null): DisposalIntent | null {
  const words = text?.toLowerCase() ?? "";
  const area = areaIn(words);
  const asset = COMMERCIAL_PATTERN.test(words) ? "commercial" : LAND_PATTERN.test(words) ? "land" : "residential";
  const facts = factsIn(words, asset, area);
  return facts && { ...facts, community: facts.community || "Dubai", building: facts.building || area || "Property" };
}
