import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { ordersAtOnce } from "../../../src/chat/intents/ownOrders";
import { HOME, NAMED_IN_FULL } from "../../../src/chat/intents/propertyWords";
import { WISH } from "../../../src/chat/intents/refusals";
import { LISTS, TO_LET } from "../../../src/chat/intents/tradeWish";
import { followedInSentence, phrases, wholeWords } from "../../../src/chat/intents/wholeWords";
import { tellsOfHome } from "../../../src/mandates/drafts/disposalIntent";
import { enquiries } from "../../requests/enquiries";
import { courtesyFor, isGoAhead, isHello, isYes } from "./courtesies";
import { nextQuestions, replyText } from "./markup";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const SOMEONE = "human|person|someone|somebody|an agent|(?:member|people) of the house|advis[eo]r|the desk";

const OWN_HOME = phrases`(my | our) ((?!(the | an? | my | our | his | her | their | your | this | that) )\S+ ){0,3}?(${HOME})`;
/** "Rent out my flat", "find a tenant", "list my villa for rent"; but not "let my office know" or "let my wife see the villa". */
const LETS = phrases`
  (let | rent | lease)( out)? ${OWN_HOME}${NAMED_IN_FULL}(?! or ) | (let | rent | lease) it out | (${WISH})( (me | us | for))? an? (new )?tenant |
  ${followedInSentence(`(?:${LISTS})\\s+${OWN_HOME}`, TO_LET)}
`;

/** What only people can settle: something to take back, to let, to complain of or to talk about. Asking does no harm. */
const MATTER = wholeWords`
  (cancel | withdraw | stop | remove | take back) (\S+ ){0,3}(sale | selling | (?<=\b(my | our) )listing | disposal | mandate | purchase | offer | contract) |
  take\b.*\boff the market | ${LETS} | complain | complaint |
  (speak | talk | chat | call | contact | meet | reach)\b.*\b(${SOMEONE}) | (ask | tell) (the desk | my advis[eo]r) | a human | who\b.*\bmy contact |
  (call | ring | phone | write to) (me | us) | give (me | us) a (call | ring) | ^((please | can you | (i | we) need) )*(some )?help( me | us)?( please)?(?=\W*$)
`;
export const matterIn = (words: string) => MATTER.exec(words);

/** As it is quoted within a sentence. */
const withoutStop = (words: string) => words.replace(/[.\s]+$/, "");

const ASK_DESK = "Ask the Desk";
const OFFERS_DESK = `“${ASK_DESK}” passes it on.`;

const ASKS_DESK = /^\W*(?:please )?(?:ask|tell) (?:them|the desk)(?: please)?\W*$/i;
/** What the member said before, however often they have pressed since. */
const saidBefore = ({ told }: Question) =>
  withoutStop(told.slice(0, -1).findLast((words) => !ASKS_DESK.test(words)) ?? "");

/** What the House has just offered or asked to pass on, or has passed on. Others' words that it quotes look no such way. */
function leftToDesk(question: Question): { said: string; step: "offered" | "asked" | "told" | "" } {
  const { answered } = question;
  if (answered.trimEnd().endsWith(OFFERS_DESK)) return { said: saidBefore(question), step: "offered" };
  const [, asks, said = ""] =
    /^(?:[^“\n]*(?:Vault|again)\. )?(?:(Shall I tell)|I have told) the Desk “(.+)”(?:\??\s*$|\.? Its answer)/s.exec(
      answered.replaceAll("\u2060", ""),
    ) ?? [];
  return { said, step: said && (asks ? "asked" : "told") };
}

/** What may stand before whatever else answers a question. */
const AGREEING = /^\W*(?:yes|yep|yeah?|sure|ok(?:ay)?)\b\W*/i;
/** The Desk reads all that was said of a matter. */
export const joined = (earlier: string, words: string) =>
  earlier.endsWith(words)
    ? earlier
    : [earlier.replace(/[\p{L}\d]$/u, "$&,"), words.replace(AGREEING, "")].join(" ").trim();

/** Members see what the Desk reads. */
const quoted = (words: string, sign: string) => `the Desk “${words}”${words.endsWith("?") ? "" : sign}`;
export const askToTell = (words: string): Reply => ({
  text: replyText(`Shall I tell ${quoted(withoutStop(words), "?")}`, nextQuestions("Yes please")),
});

const isTold = (note: string): Reply => ({
  text: `I have told ${quoted(note, ".")} Its answer reaches you among your notices: “Show my notices” opens them.`,
});

/** What waits for the Desk already isn't told again; it grows with what the member adds. */
function tell({ store, speaker: { seat } }: Question, note: string): Reply {
  const waiting = enquiries.of(store, seat).filter(({ ref, status }) => !ref && status !== "closed");
  if (waiting.some((each) => each.note === note)) return isTold(note);
  const begun = waiting.findLast((each) => each.status === "open" && note.startsWith(each.note));
  if (begun) enquiries.change(store, begun.id, { note });
  else enquiries.create(store, { account_id: seat.account_id, ref: "", note, status: "open" });
  return isTold(note);
}

/** "No wait, don't" takes back what the Desk has just been told. */
function takeBack({ store, speaker: { seat } }: Question, note: string): Reply {
  const told = enquiries.of(store, seat).findLast((each) => !each.ref && each.note === note);
  if (told?.status !== "open") return { text: "The Desk has it in hand already. Its answer is among your notices." };
  enquiries.change(store, told.id, { status: "closed" });
  return { text: "I have taken that back. The Desk does nothing about it." };
}

const AS_YOU_WISH: Reply = { text: courtesyFor("no") ?? "" };
const FILLING = /\b(?:oh|ok|sorry|please|actually|wait|now|yet)\b/gi;
const REFUSES =
  /^\W*(?:(?:no|nope|stop|never ?mind|forget (?:it|that)|(?:don['’]?t|do not)(?: (?:do (?:it|that)|tell (?:them|the desk)|call(?: me)?|bother))?)\b\W*)+$/i;
const refuses = (words: string) => REFUSES.test(words.replace(FILLING, ""));
/** "No, my wife does it", "let me think" */
const HOLDS_BACK =
  /^\W*(?:hm+\W+)?(?:no|nope|not|don['’]?t|later|maybe (?:later|not)|let me (?:think|see|check)|i['’]?m not sure|i['’]?ll (?:think|see|let you know))\b/i;

/** A plain yes. "Yes, tomorrow at 10" says more, which the Desk has to read. */
const agrees = (words: string) =>
  isYes(words) || isGoAhead(words) || /^\W*(?:yes|yeah|sure|ok)\W+(?:please )?call (?:me|us)\W*$/i.test(words);

/** What only people can settle goes to the Desk, which writes back: as the member has said it, and once they agree. */
export function aboutPeople(question: Question): Reply | undefined {
  const { words, told } = question;
  const { said, step } = leftToDesk(question);
  const goesOn = () => askToTell(joined(said, told.at(-1) ?? words));
  const asksDesk = ASKS_DESK.test(words.replace(AGREEING, ""));
  if (asksDesk && !step) {
    // They weren't content with the last answer.
    const before = saidBefore(question);
    const isMatter = before && !isHello(before) && !courtesyFor(before) && !refuses(before);
    return isMatter ? askToTell(before) : { text: "Gladly. What is it about?" };
  }
  if (step && refuses(words)) return step === "told" ? takeBack(question, said) : AS_YOU_WISH;
  if (asksDesk && step === "told") return isTold(said);
  if (asksDesk || (step === "asked" && agrees(words))) return tell(question, said);
  // Thanks for a question aren't a yes, nor is a yes to what was no question.
  if (step === "asked" && courtesyFor(words) === courtesyFor("thanks")) return askToTell(said);
  if (step === "offered" && /\b(?:yes|please)\b/i.test(words) && isYes(words)) return askToTell(said);
  if (/\b(?:let|rent|lease|tenant)\b/i.test(said) && tellsOfHome(words)) return goesOn();
  const matter = matterIn(words);
  if (!matter || !ordersAtOnce(words.slice(0, matter.index).replace(/^\W*no\W+/i, ""))) return undefined;
  return step === "told" ? askToTell(told.at(-1) ?? words) : goesOn();
}

/** What nothing else answers; `aside` is what else the House says then. */
export function leaveToDesk(question: Question, aside = ""): Reply {
  const { words, told } = question;
  const { said, step } = leftToDesk(question);
  const isNew = !step || (step === "told" && isQuestion(words));
  if (!isNew && step !== "told" && !isQuestion(words) && HOLDS_BACK.test(words)) return AS_YOU_WISH;
  if (!isNew || matterIn(words)) return askToTell(joined(isNew ? "" : said, told.at(-1) ?? words));
  return { text: replyText(`On that I would rather not guess.${aside} ${OFFERS_DESK}`, nextQuestions(ASK_DESK)) };
}
