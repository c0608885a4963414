import { areDifferent, namesAnother, saysAll } from "../../chat/intents/homeWish";
import { spacedWords } from "../../chat/intents/listingMatches";
import { BEDROOMS, communitiesIn, DESCRIBING as DESCRIBED, THING } from "../../chat/intents/propertyWords";
import { withoutRefusals } from "../../chat/intents/refusals";
import { wholeWords } from "../../chat/intents/wholeWords";
import { communityName, namesOfCommunity } from "../../market/data/communityNames";
import { asText, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { AUXILIARY, GOING_ON, MONTH } from "../../ui/formats/closedClasses";
import { deedNumber, hasSaleWording, withoutMeasures } from "./disposalIntent";

// Members tell their homes apart by what they call them: "the 2 bed", "my Mudon villa", "the house".

const FLAT = "home/flat";
/** What a home is called, each kind with the wider ones that it belongs to. */
const KINDS: readonly (readonly [kind: string, words: RegExp])[] = [
  ["home/flat/studio", wholeWords`studio`],
  ["home/flat/penthouse", wholeWords`penthouse`],
  [FLAT, wholeWords`flat | app?art?e?me?nt | duplex`],
  ["home/house/townhouse", wholeWords`townhouse`],
  ["home/house/villa", wholeWords`vill?a | mansion`],
  ["home/house", wholeWords`house`],
  ["home", wholeWords`home`],
  ["business/office", wholeWords`office`],
  ["business/shop", wholeWords`shop | store | retail`],
  ["business/warehouse", wholeWords`warehouse`],
  ["business/showroom", wholeWords`showroom`],
  ["business", wholeWords`commercial`],
  ["land", wholeWords`land | plot`],
];

const ANY_THING = wholeWords`${THING}`;
/** "Flat: 850k" names one, too. */
export const thingIn = (text: string): string => ANY_THING.exec(text)?.[0] ?? "";

const OWN = "my|our|the|this";
const ENDS = `${OWN}|an?|her|his|their|your|first|second|last|price|market|aed|went|sold|cost|listed|${GOING_ON}|${AUXILIARY}`;
/** "Late father's", "2 bedroom", "Arabian Ranches" */
const DESCRIBING = String.raw`(?:(?!(?:${ENDS})\b)[\w'’-]+\s+){0,4}?`;
/** Where a name ends: "the flat to 2 million", "the flat has 2 bedrooms", but not "the flat above mine" */
const GOES_ON = String.raw`(?=\W*$|[^\w\s](?!\d)|\s+(?:\d|(?:aed|to|for|at|by|${AUXILIARY})\b))`;
/** "In Marina Gate", "in Maple 2" */
const WHERE = String.raw`\s+(?:in|at|on)(?:\s+the)?(?:\s+(?!(?:${ENDS})\b)\p{L}[\w'’-]*){1,3}(?:\s+\d\b${GOES_ON})?`;
/** "Apartment 1204", but not "the apartment 900k" */
const DOOR = String.raw`\s+\d{2,5}[a-h]?(?![\w]|[.,'’]\d|\s\d{3}\b)`;
const CALLED = new RegExp(
  String.raw`(?<!\b(?:it(?:['’]?s| is)|mean|meant) )(?:\b(?:(?<any>an?)|${OWN})\s+|(?<=\bsell(?:ing)? ))(?<name>${DESCRIBING}(?:${BEDROOMS}(?:\s+(?:${THING}))?|(?:${THING}))\b(?:${DOOR})?(?:${WHERE})?)(?<owns>['’]s\b)?(?:(?<ends>${GOES_ON})|)`,
  "iu",
);
/** "Besides the villa I want to sell …" */
const UP_TO_SALE = /^.*\b(?=(?:sell|selling|list|put|dispose)\b)/is;

/** What a clause calls the home that it speaks of, "" for none. */
export interface CalledHome {
  clause: string;
  name: string;
  /** "A flat": any of its kind, unless it is for sale. */
  isAny: boolean;
  before: string;
  /** The clause with "it" in place of the name. */
  rest: string;
}

export function homeCalled(clause: string): CalledHome {
  const [opening = ""] = UP_TO_SALE.exec(clause) ?? [];
  const isSold = CALLED.test(clause.slice(opening.length));
  const { 0: found = "", groups, index = 0 } = CALLED.exec(isSold ? clause.slice(opening.length) : clause) ?? {};
  const at = index + (isSold ? opening.length : 0);
  const isWhole = !groups?.any && (groups?.owns || groups?.ends !== undefined);
  const it = groups?.owns ? "its" : "it";
  return {
    clause,
    name: groups?.name ?? "",
    isAny: Boolean(groups?.any),
    before: clause.slice(0, at),
    rest: isWhole ? clause.slice(0, at) + it + clause.slice(at + found.length) : clause,
  };
}

/** The kind that a text names first, "" for any. */
function kindNamed(text: string): string {
  const found = KINDS.map(([kind, words]) => [kind, text.search(words)] as const).filter(([, at]) => at >= 0);
  return found.sort(([, one], [, other]) => one - other)[0]?.[0] ?? "";
}

const isWider = (one: string, other: string) => one === "" || `${other}/`.startsWith(`${one}/`);
const areOtherKinds = (one: string, other: string) => !isWider(one, other) && !isWider(other, one);

/** A wider word says nothing new: a villa is "the house", too. But "my house" may turn out to be a flat. */
const kindOf = ({ called, asset_class, property_type, beds }: ReplyRecord): string =>
  [...asText(called).split(","), asText(property_type) || asText(asset_class), String(beds) === "0" ? "studio" : ""]
    .map(kindNamed)
    .reduce((known, next) => (isWider(next, known) ? known : next), "");

export const isOtherKind = (one: ReplyRecord, other: ReplyRecord) => areOtherKinds(kindOf(one), kindOf(other));

/** What tells one home from another. */
const RESPECTS = ["areas", "community", "building", "unit_no", "plot_no", "title_deed_ref", "beds"];
const textOf = (value: unknown) => [value].flat().join(" ");
const placeOf = ({ community, building }: ReplyRecord) => textOf([community, building].filter(isGiven));
/** A name's words without what is easily misspelt: "Canal Hights" is Canal Heights. */
const soundsOf = (name: unknown) =>
  (textOf(name).match(/[\p{L}\d]+/gu) ?? []).map((word) =>
    word
      .toLowerCase()
      .replace(/\B[aeiou]+/g, "")
      .replace(/([a-z])\1+/g, "$1"),
  );
/** "Burj Vista 1" is the Burj Vista Tower 1, and Marsa Dubai on a title deed the Marina. */
const isPlaceOf = (long: unknown, short: unknown) =>
  soundsOf(short).every((word) => soundsOf(long).includes(word)) || communityName(long) === communityName(short);
/** Whether one home has what another says of itself. "Marina Gate" may be a community to its member, and a building to the deed. */
const tells = (home: ReplyRecord, name: string, other: ReplyRecord) =>
  [name, name === "community" ? "building" : name].some((each) => saysAll(textOf(home[each]), textOf(other[name]))) ||
  (["community", "building"].includes(name) && isPlaceOf(home[name], other[name]));
/** "In March", "in one month" and "in good condition" name no place. */
const NO_PLACE = String.raw`(?![^,]*\b(?:${MONTH}|weeks?|months?|condition)\b)`;
/** No list knows every place: "in mudon" may be recorded nowhere. */
const PLACE = new RegExp(` (?:in|at|on) ${NO_PLACE}(?:the )?([^,]+)`, "i");
const placeCalled = (home: ReplyRecord) => placeOf(home) || (PLACE.exec(asText(home.called))?.[1] ?? "");
/** "In coral terraces" names a building as "in Coral Terraces" does, but neither "in cash" nor "on short notice". */
const BUILDING = new RegExp(` (?:in|at) ${NO_PLACE}(?!the )(\\S+ [a-z][^,]*)`, "i");
const withBuilding = (home: ReplyRecord): ReplyRecord =>
  isGiven(home.building) ? home : { ...home, building: BUILDING.exec(asText(home.called))?.[1] };

/** "Heron tower flat", but neither "big bright flat" nor "late father's flat". Of two other words it is rather taken for a name. */
const BEFORE_HOME = new RegExp(
  String.raw`(?:^|, )((?:(?!(?:${DESCRIBED}|${BEDROOMS}|${ENDS}|\w+(?:ly|ed|ous|ful)|away|new|old|floor|view)\b|[\w-]+['’]s\b)\p{L}\S* ){2,})(?:${THING})\b`,
  "iu",
);
/** The building that a home is called by, none where that is a community. */
function nameOf({ building, name: spoken, called }: ReplyRecord): string {
  const words = asText(called);
  const name = asText(building || spoken) || (BUILDING.exec(words) ?? BEFORE_HOME.exec(words))?.[1]?.trim() || "";
  return communitiesIn(name).length > 0 ? "" : name;
}
const withName = (home: ReplyRecord): ReplyRecord => ({ ...home, building: home.building || nameOf(home) });
const haveTwoNames = (one: ReplyRecord, other: ReplyRecord) =>
  areDifferent(nameOf(one), nameOf(other)) && !saysAll(textOf(one.called), nameOf(other));

const priceOf = ({ asking_price_aed, expectation_aed }: ReplyRecord) =>
  textOf(asking_price_aed || expectation_aed || "");
export const haveTwoPrices = (one: ReplyRecord, other: ReplyRecord) => areDifferent(priceOf(one), priceOf(other));

/** "Flat 1204" and "Unit 1204" are one door, and "A-1204" may be. */
const doorNumber = (door: unknown) =>
  textOf(door ?? "")
    .replace(/^\D*\s(?=\S*\d)/, "")
    .replace(/[^\p{L}\d]+/gu, " ")
    .replace(/\b0+(?=\d)/g, "");

/** Its deed and its door go by their numbers, however those are written. */
const withNumbers = (home: ReplyRecord): ReplyRecord => ({
  ...home,
  title_deed_ref: deedNumber(home.title_deed_ref),
  unit_no: doorNumber(home.unit_no),
});

/**
 * Whether a text speaks of another home than a draft: the two contradict each other in the same respect. What may be said of
 * one home, "a flat" and "a studio", isn't at two prices.
 */
export function isOtherHome(known: ReplyRecord, told: ReplyRecord, text = ""): boolean {
  const read = (home: ReplyRecord) => withNumbers(hasSaleWording(text) ? withBuilding(home) : home);
  const [draft, said] = [read(known), read(told)];
  const [kind, named] = [kindOf(draft), kindOf(said)];
  // "Sell the house for 3 million" means the villa that was spoken of.
  const isOrder = hasSaleWording(text) && !/\bsell(?:ing)? (?:the|this)\b/i.test(text);
  const isElsewhere = RESPECTS.some((name) => isGiven(said[name]) && !tells(draft, name, said));
  // A house may be "the villa" next, and what has only its bedrooms counted "the flat"; but no flat "the penthouse".
  const saysMore = !isWider(named, kind);
  const mayBeOther = isOrder
    ? named !== "home" && (kind !== "" || !isGiven(draft.beds))
    : isElsewhere || (saysMore && kind === FLAT);
  const isOtherWord = named !== "" && named !== kind && mayBeOther;
  return (
    namesAnother(text) ||
    areOtherKinds(kind, named) ||
    RESPECTS.some(
      (name) =>
        areDifferent(textOf(draft[name]), textOf(said[name])) && !tells(draft, name, said) && !tells(said, name, draft),
    ) ||
    (isOrder && areDifferent(placeOf(draft), placeOf(said))) ||
    (hasSaleWording(text) && haveTwoNames(draft, said)) ||
    (haveTwoPrices(draft, said) && (isOtherWord || areDifferent(placeCalled(draft), placeCalled(said))))
  );
}

interface Paper {
  /** What it tells of a home: nothing for a passport. */
  home?: ReplyRecord;
}

/**
 * A door tells more than the rooms that somebody counts behind it, and in its building more than what is read as a deed's
 * number, or than the community, which the register calls otherwise than a tenancy contract.
 */
function isOfOther({ home = {} }: Paper, { beds, title_deed_ref, community, ...known }: ReplyRecord): boolean {
  const isDoor = [known, home].every(({ building, unit_no }) => isGiven(building) && isGiven(unit_no));
  return isOtherHome(
    { ...known, ...(!isGiven(known.unit_no) && { beds }), ...(!isDoor && { title_deed_ref, community }) },
    home,
  );
}
const areOfTwoHomes = (one: Paper, { home }: Paper) => isOfOther(one, { ...home, beds: undefined });

/** The papers that may be a home's own: those of no other. */
export function papersOfHome<Given extends Paper>(papers: readonly Given[], home: ReplyRecord): Given[] {
  const ownOf = (known: ReplyRecord) => papers.filter((paper) => !isOfOther(paper, known));
  const own = ownOf(withName(home));
  // "In canal heights" may name a building. "At best possible price", which no paper knows, doesn't.
  return own.some((paper) => paper.home) ? own : ownOf(home);
}

export const areOfOneHome = (papers: readonly Paper[]): boolean =>
  papers.every((paper, at) => papers.slice(0, at).every((other) => !areOfTwoHomes(paper, other)));

/** Whether a paper tells itself something that a home is known by. */
function bearsName({ home = {} }: Paper, named: ReplyRecord): boolean {
  const [told, known] = [withNumbers(home), withNumbers(withName(named))];
  return RESPECTS.some((name) => isGiven(known[name]) && tells(told, name, known));
}

/** The papers that go along with a home: where they are of several, its own, or all while none bears its name. */
export function papersAlong<Given extends Paper>(papers: readonly Given[], home: ReplyRecord): Given[] {
  if (areOfOneHome(papers)) return [...papers];
  const own = papersOfHome(papers, home);
  const named = own.filter((paper) => bearsName(paper, home));
  // A villa's deed names no building, and so none but the flat's.
  const isOwn = (paper: Paper) => named.includes(paper as Given) || !named.some((each) => areOfTwoHomes(each, paper));
  return named.length > 0 ? own.filter(isOwn) : [...papers];
}

/** The papers that tell of a home: none where they may be of several. */
export function papersTelling<Given extends Paper>(papers: readonly Given[], home: ReplyRecord): Given[] {
  const along = papersAlong(papers, home);
  return areOfOneHome(along) ? papersOfHome(along, home) : [];
}

/** What the first of a home's papers tells of it, with the number of its deed. */
export function toldByPapers(papers: readonly Paper[], home: ReplyRecord): ReplyRecord {
  const own = papersTelling(papers, home);
  const others = papers.filter((paper) => !own.includes(paper));
  const homes = own
    .filter((paper) => others.every((other) => areOfTwoHomes(other, paper)))
    .flatMap(({ home: told }) => (told ? [told] : []));
  // A floor plan may be of any flat there.
  const told = homes.find(({ unit_no }) => unit_no) ?? homes[0];
  const title_deed_ref = homes.map((each) => each.title_deed_ref).find(isGiven);
  return { ...told, ...(isGiven(title_deed_ref) && { title_deed_ref }) };
}

/** A draft without what a home's papers have told of it, once the member means another of these homes: "sorry, flat 1204". */
export function withoutFormerHome(draft: ReplyRecord, papers: readonly Paper[], said: ReplyRecord): ReplyRecord {
  const { community, building, unit_no } = said;
  const former = areOfOneHome(papers)
    ? []
    : papers.filter((paper) => isOfOther(paper, { community, building, unit_no }));
  if (former.length === 0) return draft;
  const isPlace = (name: string) => name === "community" || name === "building";
  const isTold = ([name, value]: [string, unknown]) =>
    (community || building || !isPlace(name)) && former.some(({ home }) => home?.[name] === value);
  return Object.fromEntries(Object.entries(draft).filter((entry) => !isTold(entry)));
}

const ADDRESS = ["community", "building", "unit_no", "plot_no", "title_deed_ref"];
const addressOf = (home: ReplyRecord) => Object.fromEntries(ADDRESS.map((name) => [name, home[name]]));
const doorOf = ({ building, community, unit_no, plot_no }: ReplyRecord) => [building || community, unit_no || plot_no];

export const haveTwoAddresses = (one: ReplyRecord, other: ReplyRecord) => isOtherHome(addressOf(one), addressOf(other));

/**
 * Whether two homes are one beyond doubt: they have the same door in the same building, however a text names it ("907
 * Acacia Rise"), and nothing else of their addresses differs.
 */
export function isSameHome(known: ReplyRecord, told: ReplyRecord, text = doorOf(told).map(textOf).join(" ")): boolean {
  const [name, door] = doorOf(known).map((part) =>
    textOf(part ?? "")
      .match(/[\p{L}\p{N}]+/gu)
      ?.join("\\W+"),
  );
  if (!name || !door) return false;
  // "Acacia Rise 2" is another building.
  const place = String.raw`\b${name}\b(?!\s+(?!${door}\b)\d)`;
  const isDoor = new RegExp(
    String.raw`(?:${place}|\b(?:${THING}|no|number))\W+${door}\b(?![.,]?\d)|\b${door}\W+(?:(?:in|at|of)\W+)?(?:the\W+)?${place}`,
    "i",
  );
  const words = withoutMeasures(text);
  return new RegExp(place, "i").test(words) && isDoor.test(words) && !haveTwoAddresses(known, told);
}

/** Whether nothing tells a home from one that lies in the same place. */
export const mayBeSameHome = (known: ReplyRecord, told: ReplyRecord): boolean =>
  inCommon(known, told) >= 1 && !isOtherHome(known, told);

/** The words in which a text names what is to be sold: "Besides the villa I want to sell …" */
export function soldIn(text: string): string {
  const words = withoutRefusals(text, { keepsSubjects: true });
  const sold = words.replace(UP_TO_SALE, "");
  return CALLED.test(sold) ? sold : words;
}

/** On a title deed a townhouse is a "Villa", too. No tenancy contract says so, nor who files it: their words come last. */
function withDeedKind(tells: string): string {
  const end = tells.lastIndexOf("\n");
  const [paper, said] = [tells.slice(0, end), tells.slice(end)];
  const isDeed = /title.?deed/i.test(paper) && !/tenan/i.test(paper);
  return isDeed && !/villa/i.test(said) ? paper.replace(/villa/gi, "house") : tells;
}

/** Whether a paper is another home's: it names places, or a kind of home, and none that fits. */
export function isPaperOfOther(tells: string, home: ReplyRecord): boolean {
  // The Dubai Land Department is no Dubailand.
  const words = spacedWords(tells.toLowerCase().replaceAll("land department", ""));
  const { community, building, unit_no } = withBuilding(home);
  const names = [community, building, unit_no].filter(isGiven).map(textOf);
  const places = communitiesIn(tells);
  const has = (name: string) => words.includes(spacedWords(name.toLowerCase()));
  const isNamed =
    names.some((name) => has(name) || places.some((place) => !areDifferent(place, name))) ||
    // "Al Barsha South Fourth" is JVC, and not Al Barsha.
    namesOfCommunity(home.community).some(
      (name) => has(name) && (!places[0] || places.some((each) => saysAll(name, each))),
    );
  const told = isNamed ? withDeedKind(tells) : tells;
  const kinds = KINDS.filter(([kind, named]) => kind.startsWith("home/") && named.test(told));
  const isOtherKind = kinds.length > 0 && kinds.every(([kind]) => areOtherKinds(kind, kindOf(home)));
  return isOtherKind || (names.length > 0 && places.length > 0 && !isNamed);
}

const wordsOf = ({ called, areas, community, building, unit_no }: ReplyRecord) =>
  new Set(
    textOf([called, areas, community, building, unit_no])
      .toLowerCase()
      .match(/[\p{L}\d]{3,}/gu),
  );

/** How much two descriptions have in common: of "the Mudon villa", "Mudon" tells more than what many homes are. */
export function inCommon(home: ReplyRecord, named: ReplyRecord): number {
  const known = wordsOf(home);
  const isSame = (name: string) => isGiven(named[name]) && textOf(named[name]) === textOf(home[name]);
  const words = [...wordsOf(named)].filter((word) => known.has(word));
  const kinds = words.filter(thingIn).length;
  const isSameKind = kindOf(named) !== "" && kindOf(named) === kindOf(home);
  return words.length - kinds + Number(isSame("beds")) + (kinds + Number(isSameKind)) / 10;
}
