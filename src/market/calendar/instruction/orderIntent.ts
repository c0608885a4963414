import { HAPPENED } from "../../../chat/intents/searchWords";
import { wholeWords } from "../../../chat/intents/wholeWords";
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

const GROWN = "(?:'?(?:s|re|ve|ll|d|m))?";
const ASKING = `(?:what|who|whose|when|where|why|how|which)${GROWN}`;
const SUBJECT = `(?:i|you|he|she|it|we|they|this(?! (?:week|month|year))|that|these|those|there)${GROWN}`;
const ANYBODY = "(?:any|no|some|every)(?:thing|body|one)|any";
const AUXILIARY = "(?:am|is|are|was|were|been|does|did|has|had|can|could|would|shall|should|might|must)";
const REFUSING = "(?:(?:is|are|was|were|do|does|did|has|have|had|ca|could|wo|would|should|might|must)n'?t|cannot)";

/** Before these "will" and "may" are no person, no testament and no month: "will Omar come on Friday". */
const DOING = "(?:be|come|join|attend|arrive|make|go|bring|need|have|take|send)";

/** Who names nothing else wants to see them: "meetings tomorrow". */
const LISTS = "meetings|appointments|viewings|calls|events|entries|plans|agenda|schedule|diary|calendar";
const LISTED = oneOf(LISTS);

const ASKS = wholeWords`
  ^(?:(?:got|have) )?any(?:thing|body|one)? | ^${ASKING} | ^${AUXILIARY}(?!') | ^(?:do|have|will|may|${REFUSING}) ${SUBJECT} |
  ^(?:will|may) (?:\w+ ){1,3}${DOING} |
  ^(?:explain|know|(?:tell|show|list) (?:me|us|my)|(?:check|see) (?:if|whether|what|when)) |
  ^(?:show|list|see|view|check|open|display|go to) (?:\d{4}-\d\d-\d\d|(?:(?:my|the|this|next) )*(?:day|week|month|${LISTS})) |
  ^(?:(?:my|the) )?(?:next|upcoming|find|search|look up)(?!.*\d)
`;
/** "Share my calendar" */
const NAMES_CALENDAR = wholeWords`(?:my|the) (?:calendar|diary)`;
/** Nothing is called by these words: whoever uses them tells or asks something. "Emirates ID" has grown out of none. */
const TELLS = wholeWords`
  (?!(?:id|ill|well|wed|hell|shell|shed)\b)(?:${ASKING}|${SUBJECT}|${ANYBODY}|${AUXILIARY}|${REFUSING}|(?:will|may) ${DOING}|do|have|be|not)
`;
/** "Do the taxes", "have lunch", "be at the notary". */
const DOES = /^(?:do|have|be)\b/i;

/** Of these words alone no name is made: "ok, then", "free", "works". */
const SMALL = oneOf(`
  [a-z] an the my our your his her its their me us him them for to at on in by of with from about around as up out
  off all and or but so then if too also again maybe perhaps just only still even now later soon earlier before after
  more oh oops sorry yes yeah yep yup no ok okay please pls thanks? thank thx lot much very hi hello hey bye wait
  stop help sure right good great fine perfect cool nice hmm+ ugh lol nvm add put give keep leave remind free busy
  open available possible early ready works suits fits sounds looks come go do be have want need like same other
  another one first last next time day hours? minutes? mins? moment sec morning afternoon evening late full fully
  double booked slots? gaps? times? going bit huh usual book new event entry`);

/** Words that speak of what stands in the calendar already. */
const CHANGES = wholeWords`
  ^(?:no(?! meetings)|nope|undo|redo|oops|sorry|never ?mind) | hold on | on hold |
  ^(?:move|postpone|reschedule|delay|shift|swap|switch|push|rename|shorten)(?!-) | ^make (?:the|it) | ^take .*off(?!-) |
  ^(?:change|make|bring|put|set) .*(?:to \d+|earlier|later|forward) |
  instead | actually | meant | said | wants | prefers | rather | better | wrong | longer | shorter | running late |
  ^(?:keep|leave) .*free | ^add .* to the |
  (?:\d{4}-\d\d-\d\d|\d\d:\d\d) (?:works|suits|fits|looks|seems|sounds) |
  cancell?ed | moved | delayed | postponed | rescheduled | confirmed | declined | asked | proposed | suggested | clash(?:es)? |
  ${HAPPENED}
`;

export const REMOVES =
  /^(?:cancel|delete|remove|clear|skip|forget|scrap|get\s+rid\s+of|drop(?!.*\d)|call(?=.*\soff\b(?!-)))\b/i;
/** What the words mean where they begin with a removal: they take something away and never add anything. */
const REMOVAL: Readonly<Record<CalendarIntent, CalendarIntent>> = {
  block: "unblock",
  unblock: "unblock",
  video_call: "cancel",
  schedule: "cancel",
  cancel: "cancel",
};

/** Who keeps a day free or frees it says so of themselves, if of anybody: "I'm unavailable on Monday". */
const OWN_STATE = /\b(?:i|we)(?:['’]?(?:m|re)|\s+(?:am|are)|(?:['’]ll|\s+will)\s+be)?\b/gi;
const WRITTEN_WHEN =
  /\d{4}-\d\d-\d\d(?: to \d{4}-\d\d-\d\d)?|\d\d:\d\d|\b(?:today|tomorrow|(?:sun|mon|tues|wednes|thurs|fri|satur)day)['’]?s\b/gi;

/** What the words are for, where they would add something. `isNamed`: the entry's name stands between quotation marks. */
function additionOf({ matter, isWish }: OrderWords, read: CalendarInstruction, isNamed: boolean): OrderIntent {
  const { intent, explicitDate, hasExplicitTime } = read;
  if (isWish && !explicitDate && !hasExplicitTime) return "change";
  if (intent === "block" || intent === "unblock") {
    const [before = ""] = matter.split(INTENTS[intent]);
    return TELLS.test(before.replace(OWN_STATE, "")) ? "change" : intent;
  }
  // No "I" is in "Iñaki".
  const name = matter.replace(WRITTEN_WHEN, " ").normalize("NFD").replace(/\p{M}/gu, "");
  const isLoud = matter === matter.toUpperCase();
  if (NAMES_CALENDAR.test(name)) return "question";
  if (TELLS.test((isLoud ? name : name.replace(/\bIT\b/g, "")).replace(DOES, ""))) return "change";
  const named = (name.match(/\p{L}+/gu) ?? []).filter((word) => !SMALL.test(word));
  if (isNamed || named.some((word) => !LISTED.test(word))) return intent;
  return named.length === 0 ? "change" : hasExplicitTime ? intent : "question";
}

export function intentOf(words: OrderWords, read: CalendarInstruction, isNamed: boolean): OrderIntent {
  if (words.isQuestion) return "question";
  if (CHANGES.test(words.matter)) return "change";
  return REMOVES.test(words.matter) ? REMOVAL[read.intent] : additionOf(words, read, isNamed);
}
