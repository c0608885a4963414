import { ASKING, AUXILIARY, GOING_ON } from "../../ui/formats/closedClasses";
import { HOME, HOMES, NAMED_IN_FULL } from "./propertyWords";
import { clausesIn, withoutRefusals } from "./refusals";
import { phrases, wholeWords } from "./wholeWords";

/** "Should I sell?", "what happens if I sell?" and "I'm thinking about selling" leave it open. */
const LEFT_OPEN = new RegExp(
  String.raw`(?:^.*\bor )?\b(?:${phrases`
    (should | shall) (i | we) | (i | we) (should | might) | maybe (i | we | sell) | whether |
    (if | when | before | after | suppose | in case) (i | we | selling) | thinking (of | about) | considering
  `})\b.*`,
  "i",
);

const QUESTION_WORDS = `${ASKING}|${AUXILIARY}`;
/** A question by its first words, also in "tell me what …" and "I wonder how …". */
const QUESTION = new RegExp(
  String.raw`(?:^\W*(?:(?:and|or|so|but|also|hi|hello|ok|well|please)\W+)*|\b(?:${phrases`
    tell me | know | wonder | wondering | idea
  `})\s+)(?:${QUESTION_WORDS})\b`,
  "i",
);
/** In a clause that ends as a question it begins anywhere: "I want to sell what is it worth?" */
export const QUESTION_WORD = wholeWords`${QUESTION_WORDS}`;
const ASKED_TO = phrases`
  (can | could | will | would) (you | the house | zorv ?qent) | you (can | could | will | would) | how (do | can | could) (i | we) | how to
`;
/** Asks for the thing itself: "can you sell …", "how do I sell …". */
const REQUEST = wholeWords`
  (${ASKED_TO})( please)?( go about)?( help (me | us)( to)?)? (sell | selling | list | put | market | dispose | submit |
    create | open | file | prepare | draft | issue | lodge | start | set up | instruct)
`;

/** "List my papers" asks for a list. */
const LIST_REQUEST = wholeWords`
  list (all )?my (papers | documents | files | deeds | notes | mandates | requirements | reminders | viewings | meetings |
    enquiries | offers | requests | projects)
`;

const FOR_SALE = wholeWords`for sale`;
const OFFERS = wholeWords`my | our | have | own | put(ting)? | list | offer(ing)? | unit \d+`;
/** "For sale in JVC" looks for homes; "I have villas for sale" offers them. */
const asksForOffers = (clause: string) => FOR_SALE.test(clause) && !OFFERS.test(clause);

/** The words that lead to the verb in an order: "we've decided to", "can you please help me". */
const IN_AN_ORDER = wholeWords`
  ^(i | we | me | us | you | it | m | re | s | d | ve | ll | let | the | house | zorv | qent | zorvqent | am | are | be |
  do | have | can | could | will | would | must | want | wish | need | think | like | love | to | got | decided | intend | plan |
  planning | on | looking | going | go | ahead | with | ready | happy | time | help | please | pls | kindly | now | just |
  urgently | also | finally | still | really | and | so | then | ok | yes | hi | hello)$
`;
/** "We sell carpets" and "he insists that we sell" order nothing, but "can you sell" does. */
const TELLS = new RegExp(String.raw`(?<!\b(?:${AUXILIARY}|may)\s+)\b(?:i|we|you)\s+$`, "i");
const GOES_ON = new RegExp(`^(?:${GOING_ON})$`, "i");
const SELLING = wholeWords`sell | selling | (dispose | disposing) of | (list | put | market)(t?ing)?(?= (my | our))`;
const OWN = phrases`
  it | them | this | that | these | those | both | one | two | three | \d{1,2}( ?(br | beds? | bedrooms?))? |
  ${HOME} | ${HOMES} | land | (place | building | shop | warehouse)s?
`;
/** Nothing, or one's own home: "in March", "my late father's apartment", "our two", but not "my office furniture". */
const OWN_HOME = new RegExp(
  String.raw`^\W*(?:$|(?:${GOING_ON})\b|(?!me\b|us\b)(?:(?!(?:${GOING_ON})\b)\S+\s+){0,4}?(?:${OWN})${NAMED_IN_FULL})`,
  "i",
);

/**
 * Whether the member orders what follows these words of a clause: "I want to" and "my wife and I want to" do, "my broker
 * wants me to" and "my broker says we have to" don't.
 */
export function leadsToOrder(words: string): boolean {
  const before = words.match(/\w+/g) ?? [];
  const lead = before.findLastIndex((word) => !IN_AN_ORDER.test(word)) + 1;
  const self = before.findLastIndex((word) => /^(?:i|we)$/i.test(word));
  return (
    !(TELLS.test(words) || LEFT_OPEN.test(words)) &&
    (lead === 0 || self > lead || (self === lead && GOES_ON.test(before[lead - 1] ?? "")))
  );
}

/** "My broker wants me to sell" and "sell my car" order no sale: they are read up to there. */
function withoutOtherSales(clause: string): string {
  const { 0: verb, index } = SELLING.exec(clause) ?? {};
  if (verb === undefined) return clause;
  const thing = clause.slice((index ?? 0) + verb.length).trimStart();
  return leadsToOrder(clause.slice(0, index)) && OWN_HOME.test(thing) ? clause : clause.slice(0, index);
}

/** "I want to sell, what is it worth?" says a wish; "if I sell, what do I get?" doesn't. */
function wishIn(clause: string): string {
  if (asksForOffers(clause)) return "";
  if (REQUEST.test(clause)) return clause;
  const asks = clause.trimEnd().endsWith("?");
  const begin = clause.search(asks ? QUESTION_WORD : QUESTION);
  return begin < 0 && !asks ? clause : clause.slice(0, Math.max(begin, 0));
}

/**
 * What a text may say of buying and selling: it without what it refuses or leaves open, without its questions, and
 * without what it wants listed.
 */
export const tradeWishIn = (text: string): string =>
  clausesIn(withoutRefusals(text))
    .map((clause) => withoutOtherSales(wishIn(clause.replace(LEFT_OPEN, "")).replace(LIST_REQUEST, "")))
    .join("");

const SELLS = wholeWords`sell | selling | dispose of`;
const BUYS = wholeWords`buy | buying | acquire`;

/** Only the member can tell which of the two comes first. */
export function wantsToSellAndBuy(text: string): boolean {
  const wish = tradeWishIn(text);
  return SELLS.test(wish) && BUYS.test(wish);
}
