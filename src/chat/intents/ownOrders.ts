import { ASKING, AUXILIARY, PRONOUN } from "../../ui/formats/closedClasses";
import { HOME, NEGATION_PATTERN } from "./propertyWords";
import { followedInSentence, phrases, wholeWords } from "./wholeWords";

const HOUSE = phrases`(the )?(house | desk) | zorv ?qent`;
/** These ask for the thing itself: "can you sell …", "how do I sell …". */
const REQUEST = phrases`(can | could | will | would) (you | u | ${HOUSE} | some(one | body))`;
const HOW_TO = phrases`how to | how (do | can | could) (i | we)`;

/** "What", "can I", at the beginning also "is my"; but not "when my tenant leaves" or "would like to". */
const QUESTION = phrases`
  (?!when (?!${AUXILIARY}))(${ASKING}) | (?<!how )(${AUXILIARY}) (${PRONOUN}) |
  (?<=^\W*)(${AUXILIARY})(?! (like | love | to | sell))
`;
/** "If", "I might", "before we sell", "thinking of selling", "to talk about selling". */
const LEFT_OPEN = phrases`
  if(?! you (can | could | would)) | whether | maybe | perhaps | unless | suppose | (i | we) (can | could | should | might) |
  (when | before | after | in case | than | for | of | about | considering)( (i | we))?
    (sell | selling | (buy | buying)(?=$))
`;
/** What a clause asks or leaves open, up to its end. */
export const ASKED_OR_OPEN = new RegExp(
  String.raw`\b(?!(?:${REQUEST}|${HOW_TO})\b)(?:${QUESTION}|${LEFT_OPEN})\b.*`,
  "i",
);

const TRADE = phrases`sell | selling | dispose of | for sale | on the market | buy | buying`;
const OTHERWISE = phrases`(keep | hold | wait | stay | rent | let | refinance)(ing)?(?! (me | us)\b) | leas(e | ing)`;
const either = (one: string, other: string) =>
  followedInSentence(one, String.raw`(?:or|vs|versus)\s+(?:\w+\s+){0,2}?(?:${other})`);
/** "Sell it or keep it", "rent the flat out or sell": nobody orders what has its alternative beside it. */
export const OPEN_CHOICE = new RegExp(
  wholeWords`(${either(TRADE, OTHERWISE)} | ${either(OTHERWISE, TRADE)})\b[^.,;?!]*`,
  "gi",
);

const SAYS = phrases`remind (me | us) | reminder | says | thinks | insists | wants | told (me | us) | tell (?!me|your)\w+`;
/** Whoever orders or is asked to. The "we" of "my broker says we have to" is neither. */
const UP_TO_MEMBER = new RegExp(
  String.raw`^.*(?<!\b(?:${SAYS})\s+(?:that\s+)?)\b(?:${phrases`i | we | me and my \w+ | you | u | please | ${HOUSE} | (?<!me )and | so`})\b`,
  "i",
);
const SOMEBODY_ELSE = wholeWords`he | she | they | who | ${SAYS} | (my | our | the) (?!(${HOME})\b)[\w-]+`;

/** Whether the member orders what follows these words of a clause: "my wife and I want to", but not "my broker wants me to". */
export const leadsToOrder = (before: string): boolean =>
  ![ASKED_OR_OPEN, NEGATION_PATTERN].some((words) => words.test(before)) &&
  !SOMEBODY_ELSE.test(before.replace(UP_TO_MEMBER, ""));

const COURTESY = phrases`
  hi | hello | hey | good (morning | afternoon | evening) | thanks | thank you | ok | okay | great | perfect | yes | no | sorry | sure | and | so |
  now | then | also | actually | just | please | pls | kindly | ${REQUEST}
`;
const WISH = phrases`
  let'?s | (can | could | may) (i | we) | (i | we) ?('d | would | really)? (want | need | wish | like | love)( (you | ${HOUSE}))?( to)?
`;
/** "€5k" begins with its currency. */
const SIGNS = "[^\\w$€£₹¥₽]*";
const opening = (words: string) => new RegExp(String.raw`^${SIGNS}(?:(?:${words})\b${SIGNS})*`, "i");
/** "Padel Now" is a name. */
const CLOSING = /(?:\W{1,3}(?:[Pp]lease|pls|[Tt]hanks|[Tt]hank you|now))*[\s.,!]{0,3}$/;

/**
 * What a text orders, each order from its verb on: "save this villa" of "Hi, I'd like to save this villa, please". Whoever
 * records something or rings somebody reads it here: only courtesies stand before an order, and "let me know before you
 * call" is none to call. `isWished` takes wishes for orders, too.
 */
export function ordersIn(text: string, isWished = true): string[] {
  const beginning = opening(isWished ? `${COURTESY}|${WISH}` : COURTESY);
  const sentences = text.split(/(?<![.!?]|\b(?:dr|mrs?|ms|st))[.!?]+(?=\s|$)|\n/i);
  return sentences.map((each) => each.replace(beginning, "").replace(CLOSING, "").trim()).filter(Boolean);
}
