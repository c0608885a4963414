import { MONTH } from "../../ui/formats/closedClasses";
import { EMIRATE_NAMES, publicEmirate } from "../directives/emirates";
import { BEDROOMS, communitiesIn, THING, withoutPlaces } from "./propertyWords";
import { withoutRefusals } from "./refusals";
import { searchWordsIn } from "./searchWords";
import { phrases, wholeWords } from "./wholeWords";

const capitalised = (words: string) => words.replace(/(?<=^|\|)[a-z]/g, (first) => first.toUpperCase());
const A_THING = `${THING}|${capitalised(THING)}`;
/** "In Opera Court", as the member spells it; a single word counts behind a home: "my villa in Mudon". */
export const NAMED_PLACE = new RegExp(
  String.raw`\b(?:in|at)\s+((?:\p{Lu}[\p{L}'’]*\s+)+\p{Lu}\p{Ll}[\p{L}'’]*|` +
    String.raw`(?<=\b(?:${A_THING}|[Ii]t)(?:['’]s| is)?\s+in\s+)(?!(?:Dubai|${capitalised(MONTH)}|\p{L}+['’]s)\b)\p{Lu}\p{Ll}[\p{L}'’]*\b(?!\s+(?:\p{Lu}|\d\b(?![.,]\d| ?[mk]))))`,
  "u",
);

/** "A villa for my parents in …", but not "a villa and pay in US Dollars" */
const HOME_BEFORE = new RegExp(
  String.raw`\b(?:${phrases`${THING} | ${BEDROOMS} | (?:any | some)(?:thing | where)`})s?(?: (?!(?:and|but|to|then)\b)[^\s,.;]+){0,6}(?:,(?: \w+ly)?)? $`,
  "i",
);

/** The places that no list knows, by their capitals: "a villa in Villanova or the Valley". */
function unlistedIn(text: string): string[] {
  const words = withoutPlaces(text, "·")
    .replace(/\s+/g, " ")
    .replace(/ or (?<=\bin (?:the )?[\p{Lu}·][^.;?!]{0,60})(?=(?:the )?\p{Lu}\p{Ll})/gu, " or a home in ")
    .replace(/\b(in|at) the (?=\p{Lu})/gu, "$1 The ");
  const isWanted = ({ 0: found, index }: RegExpExecArray) =>
    HOME_BEFORE.test(words.slice(Math.max(index - 100, 0), index)) &&
    // "In Heron Tower, Dubai Marina"
    !/^,? ·/.test(words.slice(index + found.length));
  const names = [...words.matchAll(new RegExp(NAMED_PLACE, "gu"))].filter(isWanted).map(([, name = ""]) => name);
  return names.filter((name) => !publicEmirate(name));
}

const EMIRATE = new RegExp(wholeWords`${EMIRATE_NAMES.join("|")}`, "gi");
const emiratesIn = (text: string) => [...new Set(text.match(EMIRATE)?.map(publicEmirate))];

/** "Overlooking the Marina", "a view of Downtown" */
const OUTLOOK = /\b(?:overlooking|facing|views? (?:of|over)) .*?(?= (?:in|at)\b|[,.;]|$)/gi;

function placesIn(text: string): string[] {
  const places = [...communitiesIn(text), ...unlistedIn(text)];
  return places.length > 0 ? places : emiratesIn(text);
}

/**
 * Where a home is wanted, for whoever records the wish: the whole of it, also what no list knows, and nothing that it
 * refuses. "I rent in JVC and want to buy there" means JVC.
 */
export function placesWanted(text: string): string[] {
  const words = text.replace(OUTLOOK, "");
  const places = placesIn(searchWordsIn(words));
  return places.length > 0 ? places : communitiesIn(withoutRefusals(words));
}
