import { phrases, wholeWords } from "../../../chat/intents/wholeWords";
import { ASKING, AUXILIARY, GROWN, PLAIN_AUXILIARY, PRONOUN, REFUSING } from "../../../ui/formats/closedClasses";
import { WRITTEN_DAYS } from "./instructionDate";
import { type CalendarInstruction, type CalendarIntent, INTENTS } from "./parseCalendarInstruction";

/** What an order is for. A question is answered; a change of what stands there already is the member's to make. */
export type OrderIntent = CalendarIntent | "question" | "change";

const POLITE =
  /^(?:(?:(?:can|could|will|would)\s+(?:you|u)|please|pls|so|and|ok(?:ay)?|yes|no(?=,|\s+(?:at\s+)?\d)|sorry|actually|hi|hello|hey)\b[\s,.!]+(?=\S))+/i;
/** "I have a dentist appointment", "we need to see the villa", "remind me to call the bank". */
const WISH = new RegExp(
  `^(?:${phrases`
    (i | we) (have | need | want | must) | (i | we)('ve got | 'd like | would like) | (have | need)(?= to\b) | must | let's | remind (me | us)( of | about)?
  `})(?:\\s+to)?(?:\\s+(?:an?|the))?:?\\s+`,
  "i",
);
/** Where it goes, in "add lunch to my calendar". */
const INTO = /\s+(?:to|in|into|on)\s+(?:(?:my|the)\s+)?(?:calendar|diary)\b/i;
/** Whom it is for, in "book me a table". */
const FOR_ME = /(?<=^\w+)\s+(?:me|us)(?=\s+an?\s)/i;
const CLOSING = /(?:[\s,.]+(?:please|pls|thanks|thank\s+you))?[\s?!]*$/i;
const DAY = String.raw`\d{4}-\d\d-\d\d`;
/** "Make Monday available", "keep 3 to 6 January free": the words of an order may stand around its days. */
const AROUND_DAYS = new RegExp(phrases`^(\w+) (${DAY}( to ${DAY})?) (\w+)( again)?$`, "i");
/** "I'm away", "we're on vacation", "keep free": who says so of a day blocks it. */
const AWAY = new RegExp(
  phrases`
    ^((i | we)('?(m | re | ll be) | \s(am | are | will be)) )?(on )?(out | away | off | not available | keep free | ${INTENTS.block.source})(?= ${DAY})
  `,
  "i",
);

/** An order in plain words without what only opens or ends it. */
export function readOrderWords(plain: string): { matter: string; isQuestion: boolean } {
  const [polite = ""] = POLITE.exec(plain) ?? [];
  const matter = plain.slice(polite.length).replace(WISH, "").replace(CLOSING, "").replace(INTO, "");
  // "Could you …?" wants it done.
  const isQuestion = (/\?[^\p{L}\d?]*$/u.test(plain) && !/\b(?:you|u)\b/i.test(polite)) || ASKS.test(matter);
  const order = matter.replace(FOR_ME, "").replace(AROUND_DAYS, "$1 $4 $2");
  return { matter: order.replace(AWAY, "unavailable"), isQuestion };
}

const SUBJECT = `(?:${PRONOUN}|(?:this|that|these|those|there)${GROWN})`;
/** Who names nothing else wants to see them: "meetings tomorrow". */
const LISTS = "(?:week|month|meetings|appointments|viewings|calls|events|entries|plans|agenda|schedule|diary|calendar)";
/** Beside an hour these are entries: "show my villa to Omar at 16:00", "check whether the AC works at 10:00". */
const SHOWS = phrases`
  will(?!') | (check | see) (if | whether) |
  (show | list | see | view | check | open | display | go to) ((my | the | this | next) )*(${DAY} | day | ${WRITTEN_DAYS.month} | ${LISTS})
`;
const ASKS = wholeWords`
  ^${ASKING} | ^(${PLAIN_AUXILIARY})(?!') | ^(do | have | may | ${REFUSING}) ${SUBJECT} | ^(tell | show) (me | us) |
  ^((got | have) )?any(thing | body | one)? | ^(?!.*\d\d:\d\d)(${SHOWS}) |
  ^((my | the | next | upcoming | \w+'s | ${DAY}) )*(${LISTS}( ${DAY})? | ${DAY})$
`;

const TIMELESS = String.raw`(?!.*\d\d:\d\d)`;
/** "To 8 January" behind another day says how long something lasts. */
const TO_OTHER_TIME = phrases`
  (?<!${DAY} (?=to ${DAY}))to ([\d:\-]+ ?([ap]m)?(?= (\d | at | in the) | \W*$) | ${DAY}${TIMELESS}) | earlier | later | forward | instead | off \d+
`;
const MOVES = "move|shift|swap|switch|push|change";
/** What stands in the calendar already is to become something else, or goes on without the member. */
const CHANGES = wholeWords`
  ^(postpone | reschedule | delay | rename | shorten | accept | decline | make it) | ^(no | undo)$ | ^(i | we) (${REFUSING}) |
  ^(${MOVES})\b${TIMELESS} | ^(${MOVES} | make | bring | put | set | take)\b.*\b(${TO_OTHER_TIME})
`;
/** "Change the locks on Saturday": a change would say to which other time something goes. */
const DONE_THEN = wholeWords`^(move | change)\b${TIMELESS}.*(?<!\bto )${DAY}( in the \w+)?$`;
const MAY_WE = /^(?:can|could|may) (?:i|we) /i;
export const REMOVES =
  /^(?:cancel|delete|remove|clear|skip|forget|scrap|get\s+rid\s+of|drop(?!.*\d)|call(?=.*\soff\b(?!-)))\b/i;

export function intentOf(matter: string, { intent }: CalendarInstruction): OrderIntent {
  if (CHANGES.test(matter.replace(MAY_WE, "")) && !DONE_THEN.test(matter)) return "change";
  // Whoever takes something away never adds anything.
  if (REMOVES.test(matter)) return /block/.test(intent) ? "unblock" : "cancel";
  return intent;
}

const REPEATED = wholeWords`
  (every | each) ((other | single | second | \d\w*) )?(${WRITTEN_DAYS.weekday} | ((week | work)?day | week | weekend | month | year | morning | afternoon | evening | night)s?) |
  (mon | tues | wednes | thurs | fri | satur | sun)days
`;
const REPEATED_SOMETIME = wholeWords`daily | weekly | monthly | yearly`;
/** "Every Monday", "Mondays", and "weekly" where no day is named; "" for what is to stand once. */
export const repeatedIn = (words: string, { explicitDate }: CalendarInstruction): string =>
  (REPEATED.exec(words) ?? (explicitDate ? null : REPEATED_SOMETIME.exec(words)))?.[0] ?? "";

const WHEN = String.raw`(?:(?:${DAY}(?: to ${DAY})?|\d\d:\d\d|all day)[\s,]*)+`;
/** A name with its day and hour side by side, and at most a reason behind them. */
const ENTRY = new RegExp(String.raw`^(.*?[\p{L}\d)])\s+${WHEN}(?:(?:[-–—]|for\b).*)?$`, "iu");
/** Between the words for a block and its day. */
const BLOCKED = /\s+(?:out|off|me|(?:my|the)\s+(?:calendar|diary))$/i;
/** Nothing is called so: whoever uses these words tells or asks something, or means another time. */
const NO_NAME = wholeWords`
  ${ASKING} | ${SUBJECT} | ${AUXILIARY} | ${REFUSING} | be | been | no | not | never | your | every | each |
  ^(the | move) | ^(\w+ )?\w{3,}ed | (last | weeks? | or | at | about | around | before | after | by | from | to | until | till? | since)$ | ${DAY} | \d\d:\d\d
`;

/** "IT" is no pronoun, unless everything is in capitals. */
const CAPITALS = /\b[A-Z]{2,}\b(?=.*[a-z])/g;

/** Whether an order is so plain that nobody needs to be asked. */
export function isPlainOrder(matter: string, { intent }: CalendarInstruction): boolean {
  const [, name = ""] = ENTRY.exec(matter) ?? [];
  if (intent !== "block" && intent !== "unblock") return name !== "" && !NO_NAME.test(name.replace(CAPITALS, "…"));
  return new RegExp(`^(?:${INTENTS[intent].source})$`, "i").test(name.replace(BLOCKED, ""));
}
