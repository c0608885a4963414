import { GOING_ON, REFUSING } from "../../ui/formats/closedClasses";
import { followedInSentence, phrases, wholeWords } from "./wholeWords";

/** What members call a place, in small letters, and its name. */
type PlaceAliases = readonly (readonly [alias: string, name: string])[];

/** Places that have one name, whoever reads it. Others are known by their capitals alone (`wantedPlaces.ts`). */
const OTHER_PLACES: PlaceAliases = `
  Jumeirah Village Circle, Jumeirah Village Triangle, JVT, Jumeirah Lakes Towers, Jumeirah Lake Towers, JLT,
  Jumeirah Beach Residence, Jumeirah Golf Estates, Jumeirah Islands, Jumeirah Park, Jumeirah, Umm Suqeim, Al Wasl,
  Al Barsha, Al Furjan, Al Quoz, Al Jaddaf, Arjan, Town Square, Mudon, Mirdif, Villanova, Dubailand, Damac Hills 2,
  Damac Hills, Damac Lagoons, Tilal Al Ghaf, The Springs, The Meadows, Discovery Gardens, International City,
  Silicon Oasis, Sports City, Motor City, Studio City, Sobha Hartland, Palm Jebel Ali, Dubai Harbour, Dubai Islands,
  Dubai South, Bur Dubai, Deira, Karama, Al Raha Beach, Al Raha Gardens, Al Raha, Al Maryah Island, Khalifa City,
  Masdar City, Al Ain, Al Marjan Island
`
  .split(",")
  .map((name) => [name.trim().toLowerCase(), name.trim()]);

/** What the listing filter calls a community. */
export const COMMUNITY_ALIASES: PlaceAliases = [
  ["downtown dubai", "Downtown Dubai"],
  ["downtoen dubai", "Downtown Dubai"],
  ["downton dubai", "Downtown Dubai"],
  ["dubai marina", "Dubai Marina"],
  ["palm jumeirah", "Palm Jumeirah"],
  ["palm jumeriah", "Palm Jumeirah"],
  ["emirates hills", "Emirates Hills"],
  ["dubai hills estate", "Dubai Hills"],
  ["dubai hills", "Dubai Hills"],
  ["dubai creek harbour", "Creek Harbour"],
  ["creek harbour", "Creek Harbour"],
  ["dch", "Creek Harbour"],
  ["jumeirah bay island", "Jumeirah Bay"],
  ["jumeirah bay", "Jumeirah Bay"],
  ["business bay", "Business Bay"],
  ["bussiness bay", "Business Bay"],
  ["city walk", "City Walk"],
  ["emaar beachfront", "Emaar Beachfront"],
  ["bluewaters island", "Bluewaters"],
  ["bluewaters", "Bluewaters"],
  ["arabian ranches", "Arabian Ranches"],
  ["al barari", "Al Barari"],
  ["mbr city", "MBR City"],
  ["mohammed bin rashid city", "MBR City"],
  ["saadiyat island", "Saadiyat"],
  ["saadiyat", "Saadiyat"],
  ["yas island", "Yas Island"],
  ["al reem island", "Al Reem"],
  ["al reem", "Al Reem"],
  ["meydan", "Meydan"],
  ["difc", "DIFC"],
  ["jbr", "JBR"],
  ["jvc", "JVC"],
  ["downtown", "Downtown Dubai"],
  ["downtoen", "Downtown Dubai"],
  ["downton", "Downtown Dubai"],
  ["dwntown", "Downtown Dubai"],
  ...OTHER_PLACES,
];

/** What a requirement calls it, which differs from the listing filter's name on purpose. */
export const AREA_ALIASES: PlaceAliases = [
  ["palm jumeirah", "Palm Jumeirah"],
  ["palm", "Palm Jumeirah"],
  ["dubai marina", "Dubai Marina"],
  ["marina", "Dubai Marina"],
  ["bluewaters", "Bluewaters"],
  ["downtown dubai", "Downtown Dubai"],
  ["downtown", "Downtown Dubai"],
  ["dubai hills", "Dubai Hills"],
  ["emirates hills", "Emirates Hills"],
  ["difc", "DIFC"],
  ["business bay", "Business Bay"],
  ["creek harbour", "Dubai Creek Harbour"],
  ["dubai creek", "Dubai Creek Harbour"],
  ["emaar beachfront", "Emaar Beachfront"],
  ["jbr", "JBR"],
  ["jvc", "JVC"],
  ["arabian ranches", "Arabian Ranches"],
  ["al barari", "Al Barari"],
  ["jumeirah bay", "Jumeirah Bay"],
  ["mbr city", "MBR City"],
  ["meydan", "Meydan"],
  ["saadiyat", "Saadiyat Island"],
  ["yas island", "Yas Island"],
  ["al reem", "Al Reem Island"],
  ...OTHER_PLACES,
];

/** Of two names the longer one counts: the Palm is no Jumeirah. A marina view and palm trees are no places. */
function anyOf(aliases: PlaceAliases): RegExp {
  const names = aliases.map(([alias]) => alias.replace(/ /g, "\\s+")).sort((one, other) => other.length - one.length);
  return new RegExp(String.raw`\b(?=(${names.join("|")}))\1(?!\s(?:view|tree)s?\b)`, "gi");
}

/** The places that a text names, in the order of the list. */
export function placesNamed(text: string, aliases: PlaceAliases): string[] {
  const found = text.match(anyOf(aliases))?.map((name) => name.toLowerCase().replace(/\s+/g, " "));
  return [...new Set(aliases.filter(([alias]) => found?.includes(alias)).map(([, name]) => name))];
}

const ANY_PLACE = anyOf([...COMMUNITY_ALIASES, ...AREA_ALIASES]);
/** A text with a sign in place of each place that the lists know. */
export const withoutPlaces = (text: string, sign: string): string => text.replace(ANY_PLACE, sign);

const NUMBER_WORDS = ["one", "two", "three", "four", "five", "six", "seven", "eight", "nine", "ten"];

export const BEDROOMS = phrases`
  (\d+|${NUMBER_WORDS.join("|")})[\s-]*(bed | beds | bedroom | bedrooms | br | b/r | bhk)
`;
const BEDROOMS_PATTERN = wholeWords`${BEDROOMS}`;
const STUDIO_PATTERN = wholeWords`studio`;

/** How many bedrooms a text names, a studio being 0. The pattern's first group holds the count. */
export function bedroomCount(text: string, pattern = BEDROOMS_PATTERN): number | undefined {
  if (STUDIO_PATTERN.test(text)) return 0;
  const count = pattern.exec(text)?.[1]?.toLowerCase();
  return count === undefined ? undefined : NUMBER_WORDS.indexOf(count) + 1 || Number(count);
}

export const OFF_PLAN = String.raw`off[\s-]*plan`;

/** What members call a home, with the usual slips, and several, as pieces of a pattern. */
export const HOME = phrases`
  flat | app?art?e?me?nt | penthouse | vill?a | townhouse | mansion | house | home | studio | duplex | property | unit |
  plot | office
`;
export const HOMES = `(?:${HOME})s|properties`;
/** Whatever a member may sell. */
export const THING = phrases`${HOME} | land | shop | store | warehouse | showroom | place`;
/** Whatever the House buys and sells. */
export const PROPERTY = phrases`${HOME} | ${HOMES} | land | parcel | building | shop | development | commercial | ${OFF_PLAN}`;

export const PLACES = [...COMMUNITY_ALIASES, ...AREA_ALIASES].map(([alias]) => alias).join("|");
/** "An apartment available now", "a villa overlooking the sea" */
export const DESCRIBING =
  "that|available|ready|vacant|furnished|overlooking|facing|like|similar|big|large|worth|still|budget";
/** Behind a thing or a figure that is named in full: "my office DIFC", but not "my office furniture" or "8 people". */
export const NAMED_IN_FULL = String.raw`(?![\w'’-]|\s+(?!(?:this|close|${DESCRIBING}|${GOING_ON}|${PLACES})\b|\d)\w)`;

/** "The Marina" and "the Palm", which other things are called after: "a marina view". */
const SHORT_NAMES = AREA_ALIASES.filter(([alias]) => !COMMUNITY_ALIASES.some(([name]) => name === alias)).map(
  ([alias, area]) => [wholeWords`${alias}${NAMED_IN_FULL}`, area] as const,
);

/** The communities that a text names. A short name counts beside others only where it is one. */
export function communitiesIn(text: string): string[] {
  const communities = placesNamed(text, COMMUNITY_ALIASES);
  if (communities.length === 0) return placesNamed(text, AREA_ALIASES);
  const short = SHORT_NAMES.filter(([name]) => name.test(text)).map(([, area]) => area);
  return [...new Set([...communities, ...short])];
}

export const RESIDENTIAL_UNIT_PATTERN = wholeWords`
  apartment | flat | penthouse | villa | townhouse | mansion | duplex | studio | residence | ${BEDROOMS}
`;

export const NEGATION_PATTERN = wholeWords`
  not | never | don't | dont | do not | cannot | can't | without | avoid | cancel | stop
`;

const IMAGES = "(image|photo|photograph|picture)s?";

/** Asks for pictures or films of the public web, which the panels don't hold. A video call is neither. */
export const WEB_MEDIA_REQUEST_PATTERN = wholeWords`
  video(?! (call|meeting)s?\b) | videos | video tours? | youtube | vimeo | walkthroughs? |
  search (the )?web | find online | public (${IMAGES}|videos?) |
  show (me )?(video(?! (call|meeting)s?\b)|videos|youtube) | show (me )?(public )?${IMAGES} (of|for|from|in) |
  videos? and ${IMAGES} | ${IMAGES} and videos?
`;

/** "List my beautiful flat", but not "list my properties". */
export const LISTS_HOME = phrases`
  (list | market | advertise) (my | our) ((?!(${GOING_ON})\b)\S+ ){0,3}?(${HOME} | asset)${NAMED_IN_FULL}
`;

export const SELLER_INTENT_PATTERN = wholeWords`
  (sell|selling) (my|our|this|that|it|the) |
  (want|like|wish|need|ask|asking|instruct|instructing) (zorv ?qent|the ?house|you) to sell |
  dispose of | disposal | disposing of |
  ${followedInSentence("put (my|our|this|that|it|the)", "up for sale|on the market")} |
  ${followedInSentence("list (my|our)", "for sale")} | ${LISTS_HOME}
`;

export const RESET_OR_BROWSE_ALL_PATTERN = wholeWords`
  forget (it|that|this|downtown|the filter|about that) |
  never ?mind | scratch that | start (over|again) |
  (clear|reset|remove|drop|get rid of) ((all|the|my) )*(search|filters?) | (clear|reset) (all|everything)(?=\W*$) |
  show (me )?(all|everything|every listing|the full inventory|the qent inventory) |
  show (me )?all ((your|the|zorv qent|house|available) )?(inventory|listings|properties|stock|units|options) |
  all ((your|zorv qent|house|available) )?(inventory|listings|properties) |
  browse (all|everything|inventory|listings) |
  what (else )?do you have( available)?
`;

/** "Other areas?", but not "the drive to other parts of the city" */
export const OTHER_AREAS = phrases`
  other (areas? | communit(y | ies)) | (?<!(?<!open )to )other parts of( the)? (town | city)
`;
export const ANY_LOCATION_PATTERN = wholeWords`any (location|area|community) | ${OTHER_AREAS}`;

const LIMIT = phrases`(price | budget | money) (limit | range | cap)`;
const FREE = phrases`any | whatever | regardless of | no matter | forget | ignore | remove | don't care`;
/** "At any price", "forget about the budget", "money is no object", but not "any price drops" or "the price is too high". */
export const ANY_PRICE_PATTERN = wholeWords`
  (${FREE})( (about | what | the | my | our))* (${LIMIT} | price | budget)${NAMED_IN_FULL} | (no | without( a)?) ${LIMIT} |
  (price | budget | money) (${REFUSING} | is (not | no))( (really | an? | so))* (matter | important | object | issue | problem)
`;

export function isSellerIntentPrompt(text?: string | null): boolean {
  return SELLER_INTENT_PATTERN.test(text ?? "");
}

/** Whether the member wants to drop what was searched for, or to see everything. */
export function isResetOrBrowseAllPrompt(text?: string | null): boolean {
  return RESET_OR_BROWSE_ALL_PATTERN.test(text ?? "");
}
