import { BEDROOMS, HOMES, THING } from "../../../src/chat/intents/propertyWords";
import { NOT_YET_OWN, OWN_HOME, POINTS_AT_ONE, searchWordsIn } from "../../../src/chat/intents/searchWords";
import { phrases, wholeWords } from "../../../src/chat/intents/wholeWords";
import { withoutMeasures } from "../../../src/mandates/sales/disposalIntent";
import { isOtherKind } from "../../../src/mandates/sales/homeNames";
import { AUXILIARY, GOING_ON, PRONOUN } from "../../../src/ui/formats/closedClasses";
import type { Seat } from "../../accounts";
import { heldBy } from "../../holdings/book";
import { leasesOf, nameOf } from "../../holdings/managedProperties";
import { homesInNamedBuilding } from "../../homes/listings";
import type { Kept } from "../../jsonRecords";
import { type Disposal, disposals, isOnSale } from "../../mandates/disposals";
import { findAreas, namesOnlyAreas } from "../../places/areas";
import type { Store } from "../../store";
import { searchDocuments, type VaultDocument } from "../../vault/documents";
import { readPropertyFacts } from "../../vault/filing/propertyFacts";
import { courtesyFor } from "./courtesies";
import { namesAlone, numberNamed, searchIn } from "./homeSearch";
import { asksForHomes, placeNamedIn } from "./homeWords";
import { asksFor, type Question, withoutHouse } from "./question";

/** A home of the member's, by what their book, their Vault and their sales have of it. */
export interface OwnHome {
  /** "Heron Tower 1204" */
  name: string;
  building: string;
  unit: string;
  area: string;
  /** "apartment"; "" where nobody can tell. */
  kind: string;
  held?: ReturnType<typeof heldBy>[number];
  sale?: Kept<Disposal>;
  /** Its title deed and its tenancy contract. */
  papers: VaultDocument[];
  tenants: string[];
}

type Asked = Pick<Question, "store" | "speaker" | "conversation" | "open" | "homes">;

const PAPERS = ["title_deed", "tenancy_contract"];
const TENANT = /^Tenant: (.+)$/im;

/** All homes that the member has, those of their book first. */
export function ownHomesOf(store: Store, seat: Seat): OwnHome[] {
  const homes: OwnHome[] = [];
  /** The home behind one more record, each once. */
  const homeOf = (building = "", unit = "", area = ""): OwnHome | undefined => {
    if (!building) return undefined;
    const door = (home: Pick<OwnHome, "building" | "unit">) => `${home.building} ${home.unit}`.toLowerCase();
    const found = homes.find((home) => door(home) === door({ building, unit }));
    if (found) return found;
    const [like] = homesInNamedBuilding(store, building);
    const home = {
      name: `${building} ${unit}`.trim(),
      building,
      unit,
      area,
      kind: like?.unit_type ?? "",
      papers: [],
      tenants: [],
    };
    homes.push(home);
    return home;
  };
  for (const held of heldBy(store, seat)) {
    const home = homeOf(held.project_name || nameOf(held), held.unit_number, held.area);
    const tenants = leasesOf(held).map(({ tenant_name }) => tenant_name);
    const kind = held.category === "land" ? "plot" : home?.kind || (held.bedrooms > 0 ? "home" : "");
    if (home) Object.assign(home, { held, name: nameOf(held), tenants, kind });
  }
  for (const sale of disposals.of(store, seat).filter((each) => isOnSale(each) || each.sold_at)) {
    const home = homeOf(sale.building, sale.unit_no, sale.community);
    const kind = sale.asset_class === "residential" ? home?.kind : sale.asset_class;
    if (home) Object.assign(home, { sale, kind });
  }
  // What others share with the member isn't theirs.
  for (const paper of PAPERS.flatMap((kind) => searchDocuments(store, seat, kind))) {
    const { building, unit_no, community } = readPropertyFacts(paper.words);
    const home = paper.account_id === seat.account_id ? homeOf(building, unit_no, community) : undefined;
    home?.papers.push(paper);
    home?.tenants.push(...(TENANT.exec(paper.words)?.slice(1) ?? []));
  }
  return homes;
}

const plain = (text: string) =>
  ` ${text
    .toLowerCase()
    .replace(/['’]s?\b/g, "")
    .replace(/\W+/g, " ")
    .trim()} `;
const names = (said: string, name: string) => name !== "" && said.includes(plain(name));

const isPartOf = (said: string, name: string) => name.split(" ").some((word) => word.length > 4 && names(said, word));

const wordsOfName = (name: string): string[] => name.match(/(?!The\b)\p{Lu}[\p{L}-]+/gu) ?? [];

/** How many words of a tenant's name a message has: "Amara", "the Vargas", "North Pier". Of two names one is enough. */
function namedOf(words: string, { tenants }: OwnHome): number {
  const counts = tenants.map((name) => {
    const all = wordsOfName(name);
    const { length } = all.filter((word) => names(plain(words), word) || names(plain(words), `${word}s`));
    return length * 2 >= all.length ? length : 0;
  });
  return Math.max(0, ...counts);
}

/** What a message says beside a home's name and its tenant's. */
export const withoutNames = ({ name, building, unit, tenants }: OwnHome, words: string): string =>
  [name, building, unit, ...tenants.flatMap(wordsOfName)].reduce(
    (rest, each) => rest.replaceAll(each.toLowerCase(), ""),
    words.toLowerCase(),
  );

/** "907", "villa 7", "number 12"; a small number alone counts something. */
const isNumbered = (said: string, { unit }: OwnHome) =>
  unit.length > 2 ? names(said, unit) : new RegExp(` (?:${THING}|no|number)${plain(unit)}`, "i").test(said);

const WORD = phrases`(?!(${HOMES} | ${NOT_YET_OWN} | ${GOING_ON} | ${AUXILIARY} | the | an? | this | that)\b)\S+`;
/** "My Marina flat", "ours on the Palm", "we have one there". */
const OWN = wholeWords`
  (?<!(than | as | from | like) )((my | our) (${WORD} ){0,4}?(${THING} | one | ${BEDROOMS})(?!s\b) | ((${THING}) of )?(mine | ours) |
    (${THING} | one)( that)? (i | we) (own | let | live in) | (i | we)( already)? (own | let | have) one)( (in | on | at) (${WORD} | the){1,2})?
`;
/** Who says so of a building speaks of what is to be had there, or asks what only a listing tells. */
const WANTS = wholeWords`
  (an? | any | some | other) (\S+ )?(${THING} | one | question) | (${HOMES}) | (any | some)(thing | where)? (of | in | at) | else | ${BEDROOMS} |
  (i | we)( \w+)? (liked? | loved?)(?! to know) | interested | (?<!did (i | we) )buy | compare | see | book | view(ing)? | visit | offer |
  for sale | available | parking | service charges?
`;
/** "When does it end?", "and what did we pay for the flat?" */
const GOES_ON = wholeWords`its? | that | there | them | her | him | the (${THING}) | (?!(i | we | you)\b)(${PRONOUN}) | ^and`;
const THE = wholeWords`the (${THING})`;
const HERE = wholeWords`
  here | there(?! (is | are | was | were)\b | 's) | (this | that | same) (building | tower | street | project)
`;
const BARE = /^(?:mine|ours)/i;
const POINTS = wholeWords`th(is | ese) (${THING})s? | ZQ-\d+`;

/** "My flat", "something I own": of a home of theirs, whether the House knows it or not. */
export const speaksOfOwn = (words: string) => wholeWords`${OWN_HOME} | (my | our) place | (i | we) own`.test(words);

/** "Restaurants near Heron Tower", "is it far from my office?" */
const NEARBY = /\b(?:near|around|close to|next to|far from)(?: (?!\d)\S+){1,2}/gi;

/** Those in the building that a text names, else in its community. */
function homesAt(own: readonly OwnHome[], text: string): OwnHome[] {
  const inBuilding = own.filter(({ building, name }) => [building, name].some((each) => names(plain(text), each)));
  const places = inBuilding.length > 0 ? [] : findAreas(text).map(({ name }) => name);
  return inBuilding.length > 0 ? inBuilding : own.filter(({ area }) => places.includes(area));
}

/** "My office", "ours there": where they lie that were spoken of, if the message itself doesn't say it. */
function homesCalled(own: readonly OwnHome[], called: string, words: string, before: readonly string[]): OwnHome[] {
  const places = [words, ...(HERE.test(words) || BARE.test(called) ? before : [])];
  const near = places.map((place) => homesAt(own, place)).find(({ length }) => length > 0);
  // "My villa in Meydan" is none of those that the House knows.
  if (!near && placeNamedIn(words)) return [];
  const meant = (near ?? own).filter(({ kind }) => !isOtherKind({ property_type: kind }, { called }));
  return meant.length < own.length ? meant : [];
}

/**
 * The homes of the member's that a message is about: by a number, by who lives there, by "my", by a building alone, or as the
 * message before. None where it speaks of homes on offer, of all that they own, or of something else.
 */
export function ownHomesMeant({ store, speaker, conversation, open, homes }: Asked, all: readonly string[]): OwnHome[] {
  const own = ownHomesOf(store, speaker.seat);
  const known = [open?.ref, ...(searchIn(store, speaker, conversation)?.known ?? [])];

  function meantBy(told: readonly string[]): OwnHome[] {
    const words = (told.at(-1) ?? "").replace(NEARBY, "");
    const said = plain(withoutMeasures(words).replace(/(?<=\d)[.,](?=\d{3})/g, ""));
    const offered = homesInNamedBuilding(store, words);
    const inBuilding = own.filter(({ building, name }) => names(said, building) || names(said, name));
    const place = inBuilding.length > 0 ? "" : placeNamedIn(words);
    const isElsewhere =
      offered.length > 0 ||
      homes.length > 0 ||
      POINTS.test(words) ||
      (known.some(Boolean) && POINTS_AT_ONE.test(words));
    const titled = own.filter(({ building, name }) => name !== building && names(said, name));
    const numbered =
      inBuilding.length > 0
        ? inBuilding.filter(({ building, unit }) => numberNamed(words, building).number === unit.toLowerCase())
        : own.filter((each) => !isElsewhere && (place === "" || namesOnlyAreas(place)) && isNumbered(said, each));
    const named = Math.max(1, ...own.map((home) => namedOf(words, home)));
    const lived = own.filter((home) => namedOf(words, home) === named);
    const certain = [titled, numbered, lived].find(({ length }) => length > 0);
    if (certain) return certain;

    const text = withoutHouse(words);
    const [called = ""] = OWN.exec(text) ?? [];
    // "Opera Court apartment" is a name, "apartment in Opera Court" may be any.
    const others = inBuilding.reduce(
      (rest, { building }) => {
        const name = plain(building).trim().replaceAll(" ", "[ _]");
        return rest.replace(new RegExp(`(\\b${name}) (?:${THING})\\b`, "i"), "$1");
      },
      text.replace(called, ""),
    );
    const wishes = asksForHomes(searchWordsIn(others));
    const before = told.slice(0, -1);
    if (called && !wishes) return homesCalled(own, called, words, [open?.building ?? "", ...before.toReversed()]);
    if (wishes || WANTS.test(text)) return [];

    const at = before.findLastIndex((each) => courtesyFor(each) === undefined);
    const latest = at < 0 ? [] : meantBy(before.slice(0, at + 1));
    if (inBuilding.length === 0) {
      const isOpened = open && !known.slice(1).includes(open.ref);
      if (isOpened || isElsewhere || place !== "" || findAreas(words).length > 0 || !GOES_ON.test(words)) return [];
      // "And the Creek one?"
      const partly = latest.length > 0 ? own.filter(({ building }) => isPartOf(said, building)) : [];
      const [called] = THE.exec(words) ?? [];
      return partly.length > 0
        ? partly
        : latest.filter(({ kind }) => !isOtherKind({ property_type: kind }, { called }));
    }
    // "Only Heron Tower" picks one of those that were shown; "the tap at Heron Tower drips" doesn't.
    const tellsOfPart =
      !asksFor(words) &&
      /(?<!\bones?) (?:at|in) $/.test(said.split(plain(inBuilding[0]?.building ?? "").trimStart())[0] ?? "");
    const isKnown = !tellsOfPart && offered.some(({ ref }) => known.includes(ref));
    // Who looks at a home on offer and names a building, and no more, wants to see that.
    const looksOn = open && latest.length === 0 && inBuilding.some(({ building }) => namesAlone(building, words));
    return isKnown || looksOn || numberNamed(words, inBuilding[0]?.building ?? "").number ? [] : inBuilding;
  }
  return own.length > 0 ? meantBy(all) : [];
}
