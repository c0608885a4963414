import { ordersAtOnce } from "../../../src/chat/intents/ownOrders";
import { HOME, NAMED_IN_FULL } from "../../../src/chat/intents/propertyWords";
import { clausesIn, WISH } from "../../../src/chat/intents/refusals";
import { LISTS, TO_LET } from "../../../src/chat/intents/tradeWish";
import { followedInSentence, phrases, wholeWords } from "../../../src/chat/intents/wholeWords";
import { readCalendarOrder } from "../../../src/market/calendar/instruction/calendarOrder";
import { today } from "../../holdings/managedProperties";
import { enquiries } from "../../requests/enquiries";
import { isYes } from "./courtesies";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const SOMEONE = "(?:human|person|someone|somebody|an agent|(?:member|people) of the house|advis[eo]r|the desk)";

/** What may follow "call me" where that asks for a call. Any other word is a name: "Call me Ali." */
const SMALL_WORD = phrases`
  back | again | up | please | now | right | soon | later | asap | today | tonight | tomorrow | \w+day | (any | some)\w+ |
  at | on | in | by | before | after | about | for | from | to | with | when\w* | once | if | as | and | or | this | next
`;
const CALL_ME = phrases`
  (call | ring | phone) (me | us)\b(?!\s+["“‘]?(?!(${SMALL_WORD})\b)\p{L})
`;

/** "Rent out my flat", "find a tenant", "list my villa for rent"; but not "let my office know" or "let my wife see the villa". */
const OWN_HOME = phrases`(my | our) ((?!(the | an? | my | our | his | her | their | your | this | that) )\S+ ){0,3}?(${HOME})`;
const LETS = wholeWords`
  (let | rent | lease)( out)? ${OWN_HOME}${NAMED_IN_FULL}(?! or ) | (let | rent | lease) it out | (${WISH})( (me | us | for))? an? (new )?tenant |
  ${followedInSentence(`(?:${LISTS})\\s+${OWN_HOME}`, TO_LET)}
`;

/** What only people can settle, with what the Desk reads of it; the member's own words where that is "" or they say when. */
const matters: readonly (readonly [asked: RegExp, note: string, told: string])[] = [
  [
    /\b(cancel|withdraw|stop|remove|take back) (\S+ ){0,3}(sale|selling|(?<=\b(my|our) )listing|disposal|mandate|purchase|offer|contract)\b|\btake\b.*\boff the market\b/i,
    "",
    "what you wish to take back",
  ],
  [LETS, "", "that you wish to let your home"],
  [/\b(((i|we) have|\w+) an? (\w+ )?)?(complain|complaint)\b/i, "", "that you wish to complain"],
  [
    new RegExp(
      [
        String.raw`(?<!\bwhen do (?:i|we) )\b(?:(?:is it possible to|(?:how )?(?:can|could|may) (?:i|we)) )?(?:speak|talk|chat|call|contact|meet|reach)\b.*\b${SOMEONE}\b|^a human\b|\bwho\b.*\bmy contact\b`,
        String.raw`\b(?:${CALL_ME})|^\W*(?:please )?(?:(?:i|we) need )?(?:some )?help(?: me| us)?(?: please)?\W*$`,
      ].join("|"),
      "iu",
    ),
    "Would like to speak with someone",
    "that you would like to speak with someone",
  ],
];

export const matterIn = (words: string) => matters.find(([asked]) => asked.test(words));

/** Whoever is asked to call counts as the House: "please tell my adviser to", "can someone". */
const ASKED_PERSON = new RegExp(String.raw`\b(?:(?:an?|my|the) )?${SOMEONE}\b`, "gi");

/** "My mother will call me at 5" asks nobody for a call. */
const orderedIn = (words: string) =>
  clausesIn(words)
    .map((clause) => {
      const matter = matterIn(clause);
      const before = clause.slice(0, matter?.[0].exec(clause)?.index);
      return ordersAtOnce(before.replace(ASKED_PERSON, "you")) ? matter : undefined;
    })
    .find(Boolean);

const TOLD = "I have told the Desk";
const SHALL_TELL = "Shall I tell the Desk";

const FILLING = /\b(?:oh|ok|sorry|please|actually|wait|now|yet)\b/gi;
const TAKES_BACK =
  /^\W*(?:(?:no|nope|stop|never ?mind|forget (?:it|that)|(?:don['’]?t|do not)(?: (?:do (?:it|that)|tell (?:them|the desk)|call(?: me)?|bother))?)\b\W*)+$/i;

/** "No wait, don't" takes back what the Desk has just been told. */
function takenBack({ words, answered, store, speaker: { seat } }: Question): Reply | undefined {
  if (!answered.startsWith(TOLD) || !TAKES_BACK.test(words.replace(FILLING, ""))) return undefined;
  const latest = enquiries.of(store, seat).findLast(({ ref }) => !ref);
  if (latest?.status !== "open") return { text: "The Desk has it in hand already. Its answer is among your notices." };
  enquiries.change(store, latest.id, { status: "closed" });
  return { text: "I have taken that back. The Desk does nothing about it." };
}

/** What only people can settle is announced to the Desk, which writes back. */
export function aboutPeople(question: Question): Reply | undefined {
  const { words, told, answered, store } = question;
  const { seat } = question.speaker;
  const back = takenBack(question);
  if (back) return back;
  const asked = answered.startsWith(SHALL_TELL) && isYes(words) ? told.at(-2) : undefined;
  const [, note, matter] = (asked ? matterIn(asked) : orderedIn(words)) ?? [];
  if (matter === undefined) return undefined;
  const said = asked ?? words;
  const { explicitDate, hasExplicitTime } = readCalendarOrder(said, { today: today() });
  const wish = explicitDate || hasExplicitTime ? said : note || said;
  const waits = enquiries.of(store, seat).some((each) => !each.ref && each.note === wish && each.status !== "closed");
  if (!waits) enquiries.create(store, { account_id: seat.account_id, ref: "", note: wish, status: "open" });
  return {
    text: `${waits ? "The Desk knows" : TOLD} ${matter}. Its answer reaches you among your notices: “Show my notices” opens them.`,
  };
}

/** Words about such a matter that order nothing, and that nothing else has answered. */
export function aboutOpenMatter({ words }: Question): Reply | undefined {
  const [, , matter] = matterIn(words) ?? [];
  return matter === undefined ? undefined : { text: `${SHALL_TELL} ${matter}?` };
}
