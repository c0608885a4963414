import { withoutRefusals } from "../../../chat/intents/refusals";
import { wholeWords } from "../../../chat/intents/wholeWords";
import { ASKING, GROWN, PARTICLE, PLAIN_AUXILIARY, PRONOUN, REFUSING } from "../../../ui/formats/closedClasses";
import { oneOf } from "./orderPieces";
import { type CalendarInstruction, type CalendarIntent, INTENTS } from "./parseCalendarInstruction";

/** What an order is for. A question is answered; a change of what stands there already is the member's to make. */
export type OrderIntent = CalendarIntent | "question" | "change";

/** An order without what only opens or ends it. */
interface OrderWords {
  matter: string;
  isQuestion: boolean;
  /** It begins as "I have a …" does: an order only if it says when. */
  isWish: boolean;
}

const POLITE =
  /^(?:(?:(?:can|could|will|would)\s+(?:you|u)|please|pls|so|and|ok(?:ay)?|yes|hi|hello|hey)\b[\s,.!]+(?=\S))+/i;
const WISH = new RegExp(
  `^(?:${[
    "(?:i|we)\\s+(?:have(?!\\s+\\w+ed\\b)|need|want|must)",
    "(?:i|we)(?:['’]?ve\\s+got|(?:['’]?d|\\s+would)\\s+like)",
    "(?:have|need)(?=\\s+to\\b)|must|gotta|let['’]?s|let\\s+us",
  ].join("|")})(?:\\s+to)?(?:\\s+(?:an?|the))?\\s+`,
  "i",
);
/** Where it goes, in "add lunch to my calendar". */
const INTO = /\s+(?:to|in|into|on)\s+(?:my|the)\s+(?:calendar|diary)\b/i;
const CLOSING = /(?:[\s,.]+(?:please|pls|thanks|thank\s+you))?[\s?!]*$/i;

export function readOrderWords(text: string): OrderWords {
  const [polite = ""] = POLITE.exec(text) ?? [];
  const [wish = ""] = WISH.exec(text.slice(polite.length)) ?? [];
  const matter = text
    .slice(polite.length + wish.length)
    .replace(CLOSING, "")
    .replace(INTO, "");
  // "Could you …?" wants it done.
  const isQuestion = (/\?[^\p{L}\d?]*$/u.test(text) && !/\b(?:you|u)\b/i.test(polite)) || ASKS.test(matter);
  return { matter, isQuestion, isWish: wish !== "" };
}

const SUBJECT = `(?:${PRONOUN}|(?:this(?! (?:week|month|year))|that|these|those|there)${GROWN})`;
const ANYBODY = "(?:any|no|some|every)(?:thing|body|one)|any";

/** Before these "will" and "may" are no person, no testament and no month: "will Omar come on Friday". */
const DOING = "(?:be|come|join|attend|arrive|make|go|bring|need|have|take|send)";

/** Who names nothing else wants to see them: "meetings tomorrow". */
const LISTS = "meetings|appointments|viewings|calls|events|entries|plans|agenda|schedule|diary|calendar";
const LISTED = oneOf(LISTS);

const ASKS = wholeWords`
  ^(?:(?:got|have) )?any(?:thing|body|one)? | ^${ASKING} | ^(?:${PLAIN_AUXILIARY})(?!') | ^(?:do|have|will|may|${REFUSING}) ${SUBJECT} |
  ^(?:will|may) (?:\w+ ){1,3}${DOING} |
  ^(?:explain|know|(?:tell|show|list) (?:me|us|my)|(?:check|see) (?:if|whether|what|when)) |
  ^(?:show|list|see|view|check|open|display|go to) (?:\d{4}-\d\d-\d\d|(?:(?:my|the|this|next) )*(?:day|week|month|${LISTS})) |
  ^(?:(?:my|the) )?(?:next|upcoming|find|search|look up)(?!.*\d)
`;
/** Nothing is called by these words: whoever uses them tells or asks something. */
const TELLS = wholeWords`
  ${ASKING} | ${SUBJECT} | ${ANYBODY} | ${PLAIN_AUXILIARY} | ${REFUSING} | (?:will|may) ${DOING} | do | have | be | been | not
`;

/** What stands in the calendar already is to become something else. */
const CHANGES = wholeWords`
  ^(?:move | postpone | reschedule | delay | shift | swap | switch | push | rename | shorten | accept | decline)(?!-) | ^(?:no | undo)$ |
  ^(?:change | make | bring | put | set | take) .*(?:to \d+ | earlier | later | forward | off)
`;
export const REMOVES =
  /^(?:cancel|delete|remove|clear|skip|forget|scrap|get\s+rid\s+of|drop(?!.*\d)|call(?=.*\soff\b(?!-)))\b/i;

const WHEN = "(?:\\d{4}-\\d\\d-\\d\\d|\\d\\d:\\d\\d)";
/** What makes another time of the day or the hour beside it, or says how often or how long it is. */
const OTHER_TIME = wholeWords`
  until | till? | before | after | except | every | each | or | (?<!\d )to ${WHEN} |
  (?:by | around | about | from | of | not | other | last | past) ${WHEN} |
  (?:dai | week | month)ly | (?:next | following | an? | one) (?:week | fortnight | month | year) | weeks | months |
  (?<![\d.])\d+ ?(?:h | m | hrs | wks? | days | weeks) | ${WHEN} \w+ time | \d+(?:st | nd | rd | th)(?! [a-z])
`;
/** What somebody feels, thinks or needs is no act that has an hour. */
const STATE = "(?:want|need|like|love|hate|prefer|think|say|hope|know|mean|seem|feel|look|sound|suit|work)s";
/** What was or is, or an answer to somebody: "the shop closes at 21:00", "Agreed, Monday". An order hardly says so. */
const ASIDE = wholeWords`
  ^(?:your | his | her | their) | ^\w+, ${WHEN} | ^(?:drop | keep | leave) ${WHEN} |
  ^(?:(?:the | my | our)(?: \w+)+ | \w+) \w+[^\W\ds]s(?: (?:up | down | out | off))? ${WHEN} |
  \w{3,}(?:al | ful | ent)ly | (?<!\b(?:with | call | meet | see | the | an? | about | for | to) )\w+[^\Waeou]ed(?!') |
  \w+ught | (?:br | sp | w)oke | drove | wrote | flew | fell | felt | went | came | got | met | saw | said | told | sent | left |
  lost | took | paid | rang | quit | ${STATE} | (?:free | late | ready) ${WHEN} | ${PARTICLE}
`;

/** Who keeps a day free or frees it says so of themselves, if of anybody: "I'm unavailable on Monday". */
const OWN_STATE = /\b(?:(?:i|we)(?:['’]?(?:m|re)|\s+(?:am|are)|(?:['’]ll|\s+will)\s+be)?|on)\b/gi;
/** Between their words and the day: "block out Monday", but not "block party on Monday". */
const BEFORE_DAY = /^\s+(?:(?:out|off|me|all\s+day|(?:my|the)\s+(?:calendar|diary))\b\s*)?/i;
const WRITTEN_WHEN =
  /\d{4}-\d\d-\d\d(?: to \d{4}-\d\d-\d\d)?|\d\d:\d\d|\b(?:today|tomorrow|(?:sun|mon|tues|wednes|thurs|fri|satur)day)['’]?s\b/gi;

/** The words that would name an entry, or say who keeps a day free. */
function namingIn(matter: string, { intent }: CalendarInstruction): string {
  // No "I" is in "Iñaki", nor an "it" in the IT.
  const name = matter
    .replace(WRITTEN_WHEN, " ")
    .normalize("NFD")
    .replace(/\p{M}|\bIT\b/gu, "");
  if (intent !== "block" && intent !== "unblock") return name.replace(/^(?:do|have|be)\b/i, "");
  return name.slice(0, name.search(INTENTS[intent])).replace(OWN_STATE, "");
}

export function intentOf({ matter, isQuestion, isWish }: OrderWords, read: CalendarInstruction): OrderIntent {
  const { intent, explicitDate, hasExplicitTime } = read;
  if (isQuestion) return "question";
  if (CHANGES.test(matter) || (isWish && !explicitDate && !hasExplicitTime)) return "change";
  // Whoever takes something away never adds anything.
  if (REMOVES.test(matter)) return /block/.test(intent) ? "unblock" : "cancel";
  if (!/block/.test(intent) && /\b(?:my|the)\s+(?:calendar|diary)\b/i.test(matter)) return "question";
  const name = namingIn(matter, read);
  if (TELLS.test(name) && !(explicitDate && hasExplicitTime)) return "change";
  const isList =
    !/block/.test(intent) && !hasExplicitTime && (name.match(/\p{L}+/gu) ?? []).every((word) => LISTED.test(word));
  return isList ? "question" : intent;
}

/** Whether an order that says when may mean another time, or be none. */
export function leavesOpen({ matter }: OrderWords, read: CalendarInstruction): boolean {
  const { intent } = read;
  const name = namingIn(matter, read);
  const isBlock = intent === "block" || intent === "unblock";
  const block = isBlock && INTENTS[intent].exec(matter);
  const said = block ? matter.slice(block.index + block[0].length).replace(BEFORE_DAY, "") : matter;
  return (
    /\p{L}/u.test(name) === isBlock ||
    (isBlock && /^(?!for\b)\p{L}/iu.test(said)) ||
    withoutRefusals(said) !== said ||
    [TELLS.test(name), OTHER_TIME.test(said), ASIDE.test(said)].some(Boolean)
  );
}
