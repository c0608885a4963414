import { phrases } from "../../../src/chat/intents/wholeWords";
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

const THANKS = "thanks?|thank you|thx|ty|cheers|perfect|great|wonderful";
/** Reads whether a message says one of these, and beside them only courtesies. */
function saying(phrasing: string) {
  const words = phrases`${phrasing}`;
  const only = new RegExp(`^(?:\\W*\\b(?:${words}|${THANKS}|please|now|oh|ok|sorry|actually)\\b)+[^\\w?]*$`, "i");
  const one = new RegExp(`\\b(?:${words})\\b`, "i");
  return (text: string) => [only, one].every((pattern) => pattern.test(text.replace("👍", "yes")));
}
export const isYes = saying(`
  ok(ay)? | y | yes | yeah? | yep | yup | sure | fine | good | all ?right | of course | certainly | absolutely | definitely | please( do)? | pls |
  why not | i (do | would) | (that | it)( would | 'd) be \\w+ | sounds | go (ahead | on) | proceed | do (it | that | so) | let's (go | start | begin)
`);
/** "OK, do it": the member wants it done as things stand. */
export const isGoAhead = (words: string) => isYes(words) && /\bgo\b|proceed|do (?:it|that|so)|let/i.test(words);
export const isNo = saying(`
  (wait\\W+)?(no(\\W+wait)? | nope | nah | don'?t | do not)( (do | tell) (it | that | them))? | nothing | stop | not now | maybe later |
  never ?mind | (forget | leave)( about)? (it | that)
`);
const isHeard = saying(
  "got it | understood | i see | good to know | no (problem | worries) | all good | (that | it)'?s (all | fine | ok(ay)?)",
);

/** Answers a word or two that ask for nothing. */
export function courtesyFor(words: string): string | undefined {
  if (whole(`(?:ok(?:ay)?,? |many |great,? |perfect,? )?(?:${THANKS})`).test(words))
    return "With pleasure. The House is here when you need it.";
  if (whole("(?:good)?bye|see you|good night|ciao").test(words)) return "Goodbye. The House is here when you need it.";
  if (isYes(words) || isHeard(words)) return "Good. Tell me when there is more.";
  return isNo(words) ? "As you wish. Nothing changes, and I am here when you need me." : undefined;
}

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

/** Talk that asks for nothing. */
export const SMALL_TALK =
  /\b(?:weather|jokes?|lol|(?:ha|he){2,}|bored|birthday|your (?:name|day|weekend|family)|love you)\b|^\W*(?:(?:i['’]?m |we['’]?re )?(?:just|only) \w+ing\b|(?:hm+|oh|ah|wow|nice|cool)\W*$)/i;

export const smallTalk = ({ words }: Question): Reply | undefined =>
  SMALL_TALK.test(words) ? offer("There I am of little use. What I can do is") : undefined;
