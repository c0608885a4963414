import { ASKING, AUXILIARY } from "../../ui/formats/closedClasses";
import { clausesIn, withoutRefusals } from "./refusals";
import { phrases, wholeWords } from "./wholeWords";

/** "Should I sell?", "what happens if I sell?" and "I'm thinking about selling" leave it open. */
const LEFT_OPEN = new RegExp(
  String.raw`(?:^.*\bor )?\b(?:${phrases`
    (should | shall) (i | we) | (i | we) (should | might) | maybe (i | we | sell) | whether | good time to |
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
  (can | could | will | would) you | you (can | could | will | would) | how (do | can | could) (i | we) | how to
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
    .map((clause) => wishIn(clause.replace(LEFT_OPEN, "")).replace(LIST_REQUEST, ""))
    .join("");

const SELLS = wholeWords`sell | selling | dispose of`;
const BUYS = wholeWords`buy | buying | acquire`;

/** Only the member can tell which of the two comes first. */
export function wantsToSellAndBuy(text: string): boolean {
  const wish = tradeWishIn(text);
  return SELLS.test(wish) && BUYS.test(wish);
}
