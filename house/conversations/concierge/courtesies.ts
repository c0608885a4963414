import { nextQuestions, replyText } from "./markup";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const whole = (words: string) =>
  new RegExp(String.raw`^\W*(?:${words})\b(?:\W+[\w’']+){0,2}(?: for your \w+)?\W*$`, "i");

const HELLO = "hello|hi|hey|good (?:morning|afternoon|evening)|salaa?m|marhaba";
const GREETING = whole(
  `${HELLO}|(?:who|how) are you|merry christmas|happy new year|what can you (?:do|help)|how can you help`,
);
/** What people say before their question: "Hello, I’m new here. What can you do for me?" */
const OPENING = new RegExp(String.raw`^\W*(?:(?:${HELLO})\b\W*)?(?:i(?: a|['’])m new(?: here)?\b\W*)?`, "i");

const ASSENT =
  "ok(?:ay)?|y|yes|yeah?|yep|yup|sure|fine|good|all ?right|of course|certainly|absolutely|definitely|by all means|why not|you may|please(?: do)?|i (?:do|would)|(?:that|it)(?: would|['’]d) be (?:good|great|nice|lovely|kind|fine|perfect|helpful)";
const THANKS = "\\W*(?:please|thanks|thank you)?\\W*$";
const YES = new RegExp(`^\\W*(?:(?:${ASSENT})\\b[^\\w?]*)+${THANKS}`, "i");
const NO = /^\W*(no|nope|nothing|never ?mind|forget (it|that|about it)|not now|no,? thank(s| you))\W*$/i;
/** The member wants it done as things stand. */
const GO_AHEAD = new RegExp(
  `^\\W*(?:(?:${ASSENT}|great)\\W+)*(?:go ahead|go on|proceed|do (?:it|that|so)|let['’]s (?:go|start|begin))\\b`,
  "i",
);
/** "OK, do it", and nothing else. */
export const isGoAhead = (words: string) =>
  GO_AHEAD.test(words) && new RegExp(`^${THANKS}`, "i").test(words.replace(GO_AHEAD, ""));
export const isYes = (words: string) => YES.test(words);
export const isNo = (words: string) => NO.test(words);

/** A word or two that ask for nothing. */
const courtesies: readonly (readonly [said: RegExp, answer: string])[] = [
  [
    whole("(?:ok(?:ay)?,? |many |great,? |perfect,? )?(?:thanks?|thank you|thx|ty|cheers|perfect|great|wonderful)"),
    "With pleasure. The House is here when you need it.",
  ],
  [whole("(?:good)?bye|see you|good night|ciao"), "Goodbye. The House is here when you need it."],
  [YES, "Good. Tell me when there is more."],
  [
    /^\W*(?:got it|understood|i see|good to know|no (?:problem|worries)|all good|(?:that|it)['’]?s (?:all|fine|ok(?:ay)?))\W*$/i,
    "Good. Tell me when there is more.",
  ],
  [NO, "As you wish. Nothing changes, and I am here when you need me."],
];

export const courtesyFor = (words: string): string | undefined => courtesies.find(([said]) => said.test(words))?.[1];

/** Whether somebody only says hello, or asks what there is to be had here. */
export const isHello = (words: string) => GREETING.test(words) || GREETING.test(words.replace(OPENING, ""));

const offer = (opening: string): Reply => ({
  text: replyText(
    `${opening} look for a home, read the register of any community, or find what lies around it.`,
    nextQuestions(
      "Show me villas in Dubai Hills Estate",
      "How did prices in Dubai Marina move this year?",
      "Which restaurants are good in Downtown Dubai?",
    ),
  ),
});

/** Answers greetings and thanks in kind. */
export function courtesy({ words, speaker: { member } }: Question): Reply | undefined {
  if (isHello(words)) return offer(`Good to hear from you, ${member.name.split(" ")[0]}. I can`);
  const text = courtesyFor(words);
  return text === undefined ? undefined : { text };
}

const SMALL_TALK =
  /\b(?:weather|jokes?|lol|(?:ha|he){2,}|bored|birthday|your (?:name|day|weekend|family)|love you)\b|^\W*(?:(?:i['’]?m |we['’]?re )?(?:just|only) \w+ing\b|(?:hm+|oh|ah|wow|nice|cool)\W*$)/i;

/** Talk that asks for nothing. */
export const isSmallTalk = (words: string) => SMALL_TALK.test(words);

export const smallTalk = ({ words }: Question): Reply | undefined =>
  isSmallTalk(words) ? offer("There I am of little use. What I can do is") : undefined;
