import { isQuestion } from "./memberTurn";
import { followedInSentence, phrases, wholeWords } from "./wholeWords";

const TRADED_FOR = followedInSentence(phrases`sell | sells | sold | selling | go | get | fetch | ask`, "for");
const WHAT_PRICE = followedInSentence("what|which", phrases`price | prices | worth | value | ${TRADED_FOR}`);
const PRICE_QUESTION = wholeWords`how much | ${WHAT_PRICE}`;
const ASKING_PATTERN = wholeWords`tell me | know | wonder | wondering`;
const CONDITION_PATTERN = wholeWords`^(if | when | before | suppose | in case)`;

/** "List my papers" asks for a list. */
const LIST_REQUEST = wholeWords`
  list (all )?my (papers | documents | files | deeds | notes | mandates | requirements | reminders | viewings | meetings |
    enquiries | offers | requests | projects)
`;

/** "I want to sell, what is it worth?" says a wish; "if I sell, what do I get?" doesn't. */
function wishIn(sentence: string): string {
  const question = sentence.search(PRICE_QUESTION);
  if (question < 0 || !(isQuestion(sentence) || ASKING_PATTERN.test(sentence))) return sentence;
  const before = sentence.slice(0, question);
  return CONDITION_PATTERN.test(before) ? "" : before;
}

/** What a text may say of buying and selling: it without its questions about prices, and without what it wants listed. */
export const tradeWishIn = (text: string): string =>
  text
    .split(/(?<=[.?!])\s+/)
    .map((sentence) => wishIn(sentence.trim()).replace(LIST_REQUEST, ""))
    .join(" ");
