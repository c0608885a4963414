import { GOING_ON } from "../../ui/formats/closedClasses";
import { followedInSentence, phrases, wholeWords } from "./wholeWords";

/** What members call a community, and its name in the listing filter. The first alias found wins: longer ones first. */
export const COMMUNITY_ALIASES: readonly (readonly [alias: string, community: string])[] = [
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
];

/** What members call an area, and its name in a requirement, which differs from the listing filter's on purpose. */
export const AREA_ALIASES: readonly (readonly [alias: string, area: string])[] = [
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
];

/** The names whose aliases occur anywhere in the text, also inside a longer word; in the order of the list. */
export function placesNamed(text: string, aliases: readonly (readonly [alias: string, name: string])[]): string[] {
  const words = text.toLowerCase().replace(/\s+/g, " ");
  return [...new Set(aliases.filter(([alias]) => words.includes(alias)).map(([, name]) => name))];
}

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
/** Whatever the House buys and sells. */
export const PROPERTY = phrases`${HOME} | ${HOMES} | land | parcel | building | shop | development | commercial | ${OFF_PLAN}`;

export const PLACES = [...COMMUNITY_ALIASES, ...AREA_ALIASES].map(([alias]) => alias).join("|");
/** "An apartment available now", "a villa overlooking the sea" */
const DESCRIBING = "that|available|ready|vacant|furnished|overlooking|facing|like|similar|big|large|worth|still";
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

export const ANY_LOCATION_PATTERN = wholeWords`any (location|area|community)`;

export function isSellerIntentPrompt(text?: string | null): boolean {
  return SELLER_INTENT_PATTERN.test(text ?? "");
}

/** Whether the member wants to drop what was searched for, or to see everything. */
export function isResetOrBrowseAllPrompt(text?: string | null): boolean {
  return RESET_OR_BROWSE_ALL_PATTERN.test(text ?? "");
}
