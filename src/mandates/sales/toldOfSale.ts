import { namesAnother } from "../../chat/intents/homeWish";
import { isQuestion } from "../../chat/intents/memberTurn";
import { BEDROOMS, HOMES } from "../../chat/intents/propertyWords";
import { clausesIn, WISH } from "../../chat/intents/refusals";
import { BUY } from "../../chat/intents/searchWords";
import { TO_LET } from "../../chat/intents/tradeWish";
import { wholeWords } from "../../chat/intents/wholeWords";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { filledIn } from "../records/mandateNormalisers";
import { disposalFacts, hasSaleWording, namesOnlyHome } from "./disposalIntent";
import { type CalledHome, homeCalled, isOtherHome, isOtherKind, thingIn } from "./homeNames";

// What is told below the card of a sale fills what is empty there; a word that corrects, or a price alone, changes what
// isn't. Another place or kind than the card's is another home's, of which nothing is taken.

/** "It has a garden", "3 bedrooms with a view", "no, on the 5th floor", "my title deed is …" */
const TELLS = wholeWords`
  ^\W*((and | no | not | sorry | actually)\W+)?(it | its | on | with | ${BEDROOMS} | \d\S* | \w+ \w+ \d{3,4}) | deed
`;
/** What looks for a home or would have something else done: "villas in JVC", "2 bed under 2m", "I'd like a …", "for rent". */
export const TURNS_AWAY = wholeWords`
  (${WISH} | after) (an? | me | us | more | something | to (?!(be | sell)\b) | ${BEDROOMS}) | ${BUY} | ${HOMES} |
  (under | below | up to | max)(?= \D{0,5}\d) | ${TO_LET} | (rent | let) it | make an offer | ^(open | go | rent)
`;
/** "Close to the Marina" */
const NEARBY = /\b(?:near|next to|close to|opposite|beside|behind|from(?!\s+\d))\b[^.,;]*/gi;
/** "It's in Meydan" speaks of the home at hand, also where another one lies there. */
const OF_IT = /\bit(?:['’]?s| is)\b/i;
/** "Sorry, my flat in JLT" */
const CORRECTS = wholeWords`sorry | actually`;
/** An order to sell the same home again corrects, too. */
const CHANGES = wholeWords`
  not? | sorry | actually | instead | sell | selling | for sale | (list | put) (my | our | it) | make it | lower | change
`;
/** "I would take 1.7 million for it", but not "I'd take 100k off". */
const WOULD_TAKE = /\b((?:i|we)(?:['’]?d| would)) take\b(?!.{0,30}\boff\b)/gi;
/** What a member would take is no new price. */
const LEAST = wholeWords`accept | at least | min(imum)?`;

const factsOf = (text: string) => asRecord(disposalFacts(`Sell: ${text}`));

const describe = (called: string): ReplyRecord => (called ? { ...filledIn(factsOf(called)), called } : {});

interface SaleWords {
  /** As the text calls the home that it speaks of. */
  named: ReplyRecord;
  /** What it tells of that one. */
  told: ReplyRecord;
  /** The text with "it" in place of the name. */
  rest: string;
}

/** One text is asked about several homes in a row. */
let latest: { text: string; words: SaleWords } | undefined;

function readSale(text: string): SaleWords {
  if (latest?.text !== text) latest = { text, words: saleWordsIn(text) };
  return latest.words;
}

function saleWordsIn(said: string): SaleWords {
  const text = said.replace(WOULD_TAKE, "$1 accept");
  const isOrder = hasSaleWording(text);
  const clauses = clausesIn(text)
    .filter((clause) => !/^\W*because\b/i.test(clause))
    .map(homeCalled);
  // "I found a villa, so sell the flat", "not the flat, the villa for 8 million"
  const main = clauses.find(({ clause, rest }) =>
    isOrder ? hasSaleWording(clause) : /\d/.test(clause) && (TELLS.test(rest) || namesOnlyHome(rest)),
  );
  // "The flat has a new kitchen, so 950k", "my wife finds the flat too cheap, make it 950k"
  const isIt = main !== undefined && /\bit\b/i.test(main.clause);
  const topic = clauses
    .slice(0, main ? clauses.indexOf(main) : clauses.length)
    .findLast(({ name, before }) => name && (isIt || namesOnlyHome(before)) && !/\bnot\b/i.test(before));
  const called = [main, topic].find((each) => each?.name && (isOrder || !each.isAny))?.name ?? "";
  const named = describe(called);
  const own = clauses.filter(({ name }) => !name || name === called || !isOtherHome(named, describe(name)));
  const rest = own.map((each) => each.rest).join("");
  if (isOrder) {
    // "Besides the villa I want to sell my flat"
    const sold = ({ clause, before }: CalledHome) =>
      homeCalled(before).name ? `sell ${clause.slice(before.length)}` : clause;
    const facts = disposalFacts(own.map(sold).join(""));
    // "Sell my flat in Marina Gate, unit 1807": it is no other one there.
    const { unit_no, building } = facts ?? {};
    return {
      named: { ...named, ...(unit_no && filledIn({ unit_no, name: building })) },
      told: { ...facts, called },
      rest,
    };
  }

  const tells = (clause: string) => TELLS.test(clause) || namesOnlyHome(clause);
  const told = filledIn(factsOf(clausesIn(rest).filter(tells).join("").replace(NEARBY, "")));
  const isToldOf = Object.keys(told).length > 0 || (called && namesOnlyHome(rest));
  return { named, told: isToldOf ? { ...told, ...named } : {}, rest };
}

/** What a text tells of a home, where it is known already that the member sells. */
export const saleFacts = (text = ""): ReplyRecord => readSale(text).told;

/** What a text says of the home that it speaks of: as it calls it, or else as it tells of one. */
export function homeSpokenOf(text = ""): ReplyRecord {
  const { named, told, rest } = readSale(text);
  const { beds: _, expectation_aed, ...home } = told;
  const isDescribed = Object.keys(told).length > 0 && !OF_IT.test(text);
  const described = isDescribed ? { ...home, called: thingIn(rest) } : {};
  return { ...(named.called ? named : described), expectation_aed };
}

/** Whether a text calls its home by a name: "my flat", "the Mudon villa". */
export const callsHome = (text = ""): boolean => Boolean(readSale(text).named.called);

/** What a home was called so far, with the next text's name for it. */
export const calledSince = (called = "", text = ""): string => {
  const name = asText(readSale(text).named.called);
  return called.includes(name) ? called : [called, name].filter(Boolean).join(", ");
};

/** Whether a text tells of a home and does nothing else: below the card of a sale, it belongs to that home. */
export const tellsOfHome = (text = ""): boolean =>
  !isQuestion(text.replace(/^\W*(?:can|could|would) you\b(.*)\?/i, "$1").trim()) &&
  !(hasSaleWording(text) || TURNS_AWAY.test(text) || namesAnother(text)) &&
  Object.values(saleFacts(text)).some(Boolean);

/** Whether a text tells of another home than the one that a draft sells, and corrects nothing of it. */
export function tellsOfOther(draft: ReplyRecord, text: string): boolean {
  const home = homeSpokenOf(text);
  const corrects = callsHome(text) ? CORRECTS.test(text) && !isOtherKind(draft, home) : CHANGES.test(text);
  return !corrects && isOtherHome(draft, home, text);
}

/** What a text changes of the home that a draft sells. */
export function toldOfSale(draft: ReplyRecord, text = ""): ReplyRecord {
  if (tellsOfOther(draft, text)) return {};
  const { named, told, rest } = readSale(text);
  const { expectation_aed: _, ...home } = told;
  const isPriceAlone =
    // "My new flat is 1.5 million"
    (!/^\W*it is\b/i.test(rest) || namesOnlyHome(text)) &&
    !LEAST.test(rest) &&
    namesOnlyHome(rest) &&
    Object.entries(home).every(([name, value]) => !value || value === named[name] || value === draft[name]);
  const changes = ([name, value]: [string, unknown]) => {
    const kept = String(draft[name] ?? "");
    const saysMore = !kept || kept === "residential" || String(value).startsWith(`${kept} `);
    // What a home is called tells which one is meant, and corrects nothing.
    return saysMore || CORRECTS.test(text) || (value !== named[name] && (isPriceAlone || CHANGES.test(rest)));
  };
  return Object.fromEntries(Object.entries(told).filter(changes));
}
