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

const YES = /^\W*(ok(ay)?|yes|yep|sure|fine|good|alright|all right|got it|understood|i see)( please)?\W*$/i;
const NO = /^\W*(no|nope|nothing|never ?mind|forget (it|that|about it)|not now|no,? thank(s| you))\W*$/i;
/** The member wants it done as things stand. */
export const GO_AHEAD =
  /^\W*(?:(?:ok(?:ay)?|yes|good|great|fine|please)\W+)*(?:go ahead|go on|proceed|do it|let['’]s (?:go|start|begin))\b/i;
/** "OK, do it", and nothing else. */
export const isGoAhead = (words: string) => GO_AHEAD.test(words) && !/\w/.test(words.replace(GO_AHEAD, ""));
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

/** For whatever nothing else answers. */
export const honestReply = (): Reply =>
  offer("On that I would rather not guess; ask to speak with someone, and I tell the Desk. What I can do is");
