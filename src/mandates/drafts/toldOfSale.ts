import { areDifferent, namesAnother } from "../../chat/intents/homeWish";
import { isQuestion } from "../../chat/intents/memberTurn";
import { BEDROOMS, HOME, HOMES } from "../../chat/intents/propertyWords";
import { clausesIn, WISH } from "../../chat/intents/refusals";
import { BUY } from "../../chat/intents/searchWords";
import { TO_LET } from "../../chat/intents/tradeWish";
import { wholeWords } from "../../chat/intents/wholeWords";
import { asRecord, isGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { disposalFacts, hasSaleWording, namesOnlyHome } from "./disposalIntent";

// What is told below the card of a sale fills what is empty there; a word that corrects, or a price alone, changes what
// isn't. Another place or kind than the card's is another home's, of which nothing is taken.

/** "It has a garden", "3 bedrooms with a view", "no, on the 5th floor", "my title deed is …" */
const TELLS = wholeWords`
  ^\W*((and | no | not | sorry | actually)\W+)?(it | its | my (${HOME}) (is | has) | on | with | ${BEDROOMS} | \d\S* | \w+ \w+ \d{3,4}) | deed
`;
/** What looks for a home or would have something else done: "villas in JVC", "2 bed under 2m", "I'd like a …", "for rent". */
export const TURNS_AWAY = wholeWords`
  (${WISH} | after) (an? | me | us | more | something | to (?!(be | sell)\b) | ${BEDROOMS}) | ${BUY} | ${HOMES} |
  (under | below | up to | max)(?= \D{0,5}\d) | ${TO_LET} | (rent | let) it | ^(open | go | rent)
`;
/** "Close to the Marina" */
const NEARBY = /\b(?:near|next to|close to|opposite|beside|behind|from)\b[^.,;]*/gi;
/** An order to sell the same home again corrects, too. */
const CORRECTS = wholeWords`not? | sorry | actually | instead | sell | selling | for sale | (list | put) (my | our)`;
/** Changes the terms of the home that it names, and of no other. */
const CHANGES = wholeWords`make it | lower | change`;
/** What a member would take is no new price. */
const LEAST = wholeWords`accept | at least | min(imum)?`;

/** What a text tells of a home, where it is known already that the member sells. */
export function saleFacts(text = ""): ReplyRecord {
  if (hasSaleWording(text)) return asRecord(disposalFacts(text));
  const tells = (clause: string) => TELLS.test(clause) || namesOnlyHome(clause);
  return asRecord(disposalFacts(`Sell: ${clausesIn(text).filter(tells).join("").replace(NEARBY, "")}`));
}

/** Whether a text tells of a home and does nothing else: below the card of a sale, it belongs to that home. */
export const tellsOfHome = (text = ""): boolean =>
  !isQuestion(text.replace(/^\W*(?:can|could|would) you\b(.*)\?/i, "$1").trim()) &&
  !(hasSaleWording(text) || TURNS_AWAY.test(text) || namesAnother(text)) &&
  Object.values(saleFacts(text)).some(Boolean);

/** What tells a property from any other. */
const SAYS_WHICH = ["areas", "community", "building", "unit_no", "plot_no", "title_deed_ref", "property_type"];

/** A studio is an apartment, but one with bedrooms is no studio. */
const isStudio = ({ asset_class, beds }: ReplyRecord) => asset_class === "residential" && String(beds) === "0";

const placeOf = ({ community, building }: ReplyRecord) => [community, building].filter(Boolean).join(" ");

/** Whether a text speaks of another home than the one that a draft sells or looks for. */
export function isOtherHome(draft: ReplyRecord, said: ReplyRecord, text = ""): boolean {
  const differ = (name: string) => areDifferent([draft[name]].flat().join(" "), [said[name]].flat().join(" "));
  // "My home" is residential, too: "it's a villa" says more of it. "My villa" is another one, once more is known.
  const isNamed = /\b(?:sell|my|our)\b/i.test(text) && (placeOf(draft) || draft.asking_price_aed);
  const mayBeAny = draft.asset_class === "residential" && !isStudio(draft) && !isNamed;
  return (
    namesAnother(text) ||
    SAYS_WHICH.some(differ) ||
    (!mayBeAny && differ("asset_class")) ||
    (isStudio(said) && differ("beds")) ||
    (hasSaleWording(text) && areDifferent(placeOf(draft), placeOf(said)))
  );
}

/** Whether a text that can mean a draft's home names it. */
export function isNamedHome(draft: ReplyRecord, said: ReplyRecord): boolean {
  const isSameKind = draft.asset_class === said.asset_class && isStudio(draft) === isStudio(said);
  const saysBoth = (name: string) => isGiven(draft[name]) && isGiven(said[name]);
  return isGiven(said.asset_class) ? isSameKind : SAYS_WHICH.some(saysBoth);
}

/** Whether a text tells of another home than the one that a draft sells, and corrects nothing of it. */
export const tellsOfOther = (draft: ReplyRecord, text: string): boolean =>
  !CORRECTS.test(text) && isOtherHome(draft, saleFacts(text), text);

/** What a text changes of the home that a draft sells. */
export function toldOfSale(draft: ReplyRecord, text = ""): ReplyRecord {
  if (tellsOfOther(draft, text)) return {};
  const said = saleFacts(text);
  const { expectation_aed: _, ...home } = said;
  const isPriceAlone =
    !LEAST.test(text) &&
    namesOnlyHome(text) &&
    Object.entries(home).every(([name, value]) => !value || value === draft[name]);
  const changes = ([name, value]: [string, unknown]) => {
    const kept = String(draft[name] ?? "");
    const saysMore = !kept || kept === "residential" || String(value).startsWith(`${kept} `);
    return saysMore || isPriceAlone || CORRECTS.test(text) || CHANGES.test(text);
  };
  return Object.fromEntries(Object.entries(said).filter(changes));
}
