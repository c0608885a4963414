import { areDifferent, namesAnother } from "../../chat/intents/homeWish";
import { BEDROOMS, HOME } from "../../chat/intents/propertyWords";
import { phrases, wholeWords } from "../../chat/intents/wholeWords";
import { asText, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { AUXILIARY, GOING_ON } from "../../ui/formats/closedClasses";
import { hasSaleWording } from "./disposalIntent";

// Members tell their homes apart by what they call them: "the 2 bed", "my Mudon villa", "the house".

/** What a home is called, each kind with the wider ones that it belongs to. */
const KINDS: readonly (readonly [kind: string, words: RegExp])[] = [
  ["home/flat/studio", wholeWords`studio`],
  ["home/flat/penthouse", wholeWords`penthouse`],
  ["home/flat", wholeWords`flat | app?art?e?me?nt | duplex`],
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
const THING = phrases`${HOME} | land | shop | store | warehouse | showroom | place`;

const OWN = "my|our|the|this";
const ENDS = `${OWN}|an?|price|market|aed|${GOING_ON}|${AUXILIARY}`;
/** "Late father's", "2 bedroom", "Arabian Ranches" */
const DESCRIBING = String.raw`(?:(?!(?:${ENDS})\b)[\w'’-]+\s+){0,4}?`;
/** Where a name ends: "the flat to 2 million", "the flat has 2 bedrooms", but not "the flat above mine" */
const GOES_ON = String.raw`(?=\W*$|[^\w\s](?!\d)|\s+(?:\d|(?:aed|to|for|at|by|${AUXILIARY})\b))`;
/** "In Marina Gate", "in Maple 2" */
const WHERE = String.raw`\s+(?:in|at|on)(?:\s+the)?(?:\s+(?!(?:${ENDS})\b)\p{L}[\w'’-]*){1,3}(?:\s+\d\b${GOES_ON})?`;
/** "Apartment 1204", but not "the apartment 900k" */
const DOOR = String.raw`\s+\d{2,5}[a-h]?(?![\w]|[.,'’]\d|\s\d{3}\b)`;
const CALLED = new RegExp(
  String.raw`(?<!\bit(?:['’]?s| is) )(?:\b(?:${OWN})\s+|(?<=\bsell(?:ing)? ))(?<name>${DESCRIBING}(?:${BEDROOMS}(?:\s+(?:${THING}))?|(?:${THING}))\b(?:${DOOR})?(?:${WHERE})?)(?<owns>['’]s\b)?(?:(?<ends>${GOES_ON})|)`,
  "iu",
);

/** What a text calls the home that it speaks of, "" for none, and the text with "it" in its place. */
export function homeCalled(text: string): { name: string; rest: string } {
  const { 0: found = "", groups } = CALLED.exec(text) ?? {};
  const isWhole = groups?.owns || groups?.ends !== undefined;
  return { name: groups?.name ?? "", rest: isWhole ? text.replace(found, groups?.owns ? "its" : "it") : text };
}

/** What a home was called so far, with the next text's name for it. */
export const calledSince = (called = "", text = ""): string => {
  const { name } = homeCalled(text);
  return called.includes(name) ? called : [called, name].filter(Boolean).join(", ");
};

/** The kind that a text names first, "" for any. */
function kindNamed(text: string): string {
  const found = KINDS.map(([kind, words]) => [kind, text.search(words)] as const).filter(([, at]) => at >= 0);
  return found.sort(([, one], [, other]) => one - other)[0]?.[0] ?? "";
}

const isWider = (one: string, other: string) => one === "" || `${other}/`.startsWith(`${one}/`);
const areOtherKinds = (one: string, other: string) => !isWider(one, other) && !isWider(other, one);

/** A wider word says nothing new: a villa is "the house", too. But "my house" may turn out to be a flat. */
const kindOf = ({ called, asset_class, property_type }: ReplyRecord): string =>
  [...asText(called).split(","), asText(property_type) || asText(asset_class)]
    .map(kindNamed)
    .reduce((known, next) => (isWider(next, known) ? known : next), "");

/** What tells one home from another. */
const RESPECTS = ["areas", "community", "building", "unit_no", "plot_no", "title_deed_ref", "beds"];
const textOf = (value: unknown) => [value].flat().join(" ");
const placeOf = ({ community, building }: ReplyRecord) => textOf([community, building].filter(isGiven));
/** No list knows every place: "in mudon" may be recorded nowhere. */
const placeCalled = (home: ReplyRecord) =>
  placeOf(home) || (/ (?:in|at|on) (?:the )?([^,]+)/i.exec(asText(home.called))?.[1] ?? "");

const priceOf = ({ asking_price_aed, expectation_aed }: ReplyRecord) =>
  textOf(asking_price_aed || expectation_aed || "");
export const haveTwoPrices = (one: ReplyRecord, other: ReplyRecord) => areDifferent(priceOf(one), priceOf(other));

/**
 * Whether a text speaks of another home than a draft: the two contradict each other in the same respect. What may be said of
 * one home, "a flat" and "a studio", isn't at two prices.
 */
export function isOtherHome(draft: ReplyRecord, said: ReplyRecord, text = ""): boolean {
  const [known, named] = [kindOf(draft), kindOf(said)];
  const isElsewhere = RESPECTS.some((name) => isGiven(said[name]) && textOf(said[name]) !== textOf(draft[name]));
  // Who counts the bedrooms alone may call it a flat next; and a house "the villa", but no flat "the penthouse".
  const mayBeOther = hasSaleWording(text)
    ? known !== "" || !isGiven(draft.beds)
    : isElsewhere || (known === "home/flat" && !isWider(named, known));
  const isOtherWord = named !== "" && named !== known && mayBeOther;
  return (
    namesAnother(text) ||
    areOtherKinds(known, named) ||
    RESPECTS.some((name) => areDifferent(textOf(draft[name]), textOf(said[name]))) ||
    (hasSaleWording(text) && areDifferent(placeOf(draft), placeOf(said))) ||
    (haveTwoPrices(draft, said) && (isOtherWord || areDifferent(placeCalled(draft), placeCalled(said))))
  );
}

const wordsOf = ({ called, areas, community, building, unit_no }: ReplyRecord) =>
  new Set(
    textOf([called, areas, community, building, unit_no])
      .toLowerCase()
      .match(/[\p{L}\d]{3,}/gu),
  );

/** How much two descriptions have in common. */
export function inCommon(home: ReplyRecord, named: ReplyRecord): number {
  const known = wordsOf(home);
  const isSame = (name: string) => isGiven(named[name]) && textOf(named[name]) === textOf(home[name]);
  return (
    [...wordsOf(named)].filter((word) => known.has(word)).length +
    Number(isSame("beds")) +
    Number(kindOf(named) !== "" && kindOf(named) === kindOf(home))
  );
}
