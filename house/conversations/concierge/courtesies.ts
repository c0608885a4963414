import { clausesIn } from "../../../src/chat/intents/refusals";
import { phrases, wholeWords } from "../../../src/chat/intents/wholeWords";
import { nextQuestions, replyText } from "./markup";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const GREETING = wholeWords`
  ^(hello | hi | hey | good (morning | afternoon | evening) | salaa?m | marhaba | merry | happy new | i( a | ')?m new |
  (who | how) are you | what can you (do | help) | how can you help)( \S+){0,2}(?=\W*$)
`;

const THANKS = "thank you|thanks?|thx|ty|cheers|perfect|great|wonderful";
const FILLING = `${THANKS}|a lot|again|many|please|and|(?:so|very) much|oh|ok(?:ay)?|sorry|actually|that['’]?s (?:all|right)`;
const matching = (words: string) => new RegExp(`(?<!\\w)(?:${words})(?!\\w)`, "gi");
/** Reads whether a message says one of these, and beside them only courtesies. */
function saying(phrasing: string) {
  const words = phrases`${phrasing}`;
  const all = matching(`${words}|${FILLING}`);
  return (text: string) => text.search(matching(words)) >= 0 && !/[\p{L}\d?]/u.test(text.replace(all, ""));
}
export const isYes = saying(`
  ok(ay)?(?!.*(thank | thx)) | y | yes | yeah? | yep | yup | sure( thing)? | fine | good | all ?right | of course | certainly | absolutely | definitely | exactly | correct |
  please( do( so)?)? | pls | 👍 | why not | i (do | would | want (it | that)) | you (can | may) | (that | it)( would | 'd) be \\w+ | sounds |
  go (ahead | on | for it) | proceed | do (it | that | so)
`);
/** "OK, confirm" says yes to what waits for one. Elsewhere it is no courtesy, for nothing was confirmed. */
export const agrees = (words: string) => isYes(words.replace(/\b(?:i )?confirm(?:ed| it)?\b/i, "yes"));
/** "OK, do it": the member wants it done as things stand. */
export const isGoAhead = (words: string) => isYes(words) && /\bgo\b|proceed|do (?:it|that|so)/i.test(words);
export const isNo = saying(
  "no|nope|nah|hm+|nothing( else)?|stop( it)?|wait|not now|maybe later|never ?mind|(forget|leave)( about)? (it|that)|(don'?t|do not)( (do|tell) (it|that|them))?",
);
export const isThanks = saying(THANKS);
const isGoodbye = saying("(good)?bye|see you( \\w+)?|good night|ciao");
const isHeard = saying("got it|i see|understood|good to know|no (problem|worries)|\\S+s (all|fine|ok)|wow|nice|cool");

/** Answers a word or two that ask for nothing. */
export function courtesyFor(words: string): string | undefined {
  if (isThanks(words)) return "With pleasure. The House is here when you need it.";
  if (isGoodbye(words)) return "Goodbye. The House is here when you need it.";
  if (isYes(words) || isHeard(words)) return "Good. Tell me when there is more.";
  return isNo(words) ? "As you wish. Nothing changes, and I am here when you need me." : undefined;
}

/** Whether an answer of the House is nothing but such a word or two. */
export const isCourtesy = (answer: string): boolean =>
  ["thanks", "bye", "yes", "no"].some((words) => answer.startsWith(courtesyFor(words) ?? answer));

/** Whether somebody only says hello, or asks what there is to be had here. */
export const isHello = (words: string) => clausesIn(words).every((clause) => GREETING.test(clause.trim()));

const offer = (opening: string): Reply => ({
  text: replyText(
    `${opening}I can look for a home, read the register of any community, or find what lies around it.`,
    nextQuestions(
      "Show me villas in Dubai Hills Estate",
      "How did prices in Dubai Marina move this year?",
      "Which restaurants are good in Downtown Dubai?",
    ),
  ),
});

/** Answers greetings and thanks in kind. */
export function courtesy({ words, speaker: { member }, isAmongPeople }: Question): Reply | undefined {
  // They may have begun what is called off.
  if (isAmongPeople && isNo(words)) return undefined;
  if (isHello(words)) return offer(`Good to hear from you, ${member.name.split(" ")[0]}. `);
  const text = courtesyFor(words);
  return text === undefined ? undefined : { text };
}

export const SMALL_TALK = /\b(?:weather|jokes?|lol|(?:ha|he){2,}|bored|birthday|your name|just (?:look|brows)ing)\b/i;
export const smallTalk = ({ words }: Question) => (SMALL_TALK.test(words) ? offer("") : undefined);
