import { isQuestion } from "./memberTurn";
import { withoutRefusals } from "./searchWords";
import { followedInSentence, phrases, wholeWords } from "./wholeWords";

const TRADED_FOR = followedInSentence(phrases`sell | sells | sold | selling | go | get | fetch | ask`, "for");
const WHAT_PRICE = followedInSentence("what|which", phrases`price | prices | worth | value | ${TRADED_FOR}`);
const PRICE_QUESTION = wholeWords`how much | ${WHAT_PRICE}`;
const ASKING_PATTERN = wholeWords`tell me | know | wonder | wondering`;

/** "Should I sell?", "what happens if I sell?" and "can I sell now or should I wait?" leave it open. */
const LEFT_OPEN = new RegExp(
  String.raw`(?:(?<=^|[,?])[^,?]*\bor )?\b(?:${phrases`
    (should | shall) (i | we) | (i | we) (should | might) | maybe (i | we) | whether | good time to | (if | when | before | after | suppose | in case) (i | we | selling)
  `})\b[^,?]*`,
  "gi",
);

/** "List my papers" asks for a list. */
const LIST_REQUEST = wholeWords`
  list (all )?my (papers | documents | files | deeds | notes | mandates | requirements | reminders | viewings | meetings |
    enquiries | offers | requests | projects)
`;

/** "I want to sell, what is it worth?" says a wish; "if I sell, what do I get?" doesn't. */
function wishIn(given: string): string {
  const sentence = given.replace(LEFT_OPEN, "");
  const question = sentence.search(PRICE_QUESTION);
  return question >= 0 && (isQuestion(sentence) || ASKING_PATTERN.test(sentence))
    ? sentence.slice(0, question)
    : sentence;
}

/**
 * What a text may say of buying and selling: it without what it refuses or leaves open, without its questions about
 * prices, and without what it wants listed.
 */
export const tradeWishIn = (text: string): string =>
  withoutRefusals(text)
    .split(/(?<=[.?!])\s+/)
    .map((sentence) => wishIn(sentence.trim()).replace(LIST_REQUEST, ""))
    .join(" ");
