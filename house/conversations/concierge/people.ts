import { isQuestion, QUESTION_OPENING_PATTERN } from "../../../src/chat/intents/memberTurn";
import { ASKED_OR_OPEN, leadsToOrder, ordersIn } from "../../../src/chat/intents/ownOrders";
import { HOME } from "../../../src/chat/intents/propertyWords";
import { clausesIn, WISH } from "../../../src/chat/intents/refusals";
import { LISTS, TO_LET } from "../../../src/chat/intents/tradeWish";
import { wholeWords } from "../../../src/chat/intents/wholeWords";
import { ASKING, GOING_ON, PLAIN_AUXILIARY, PRONOUN } from "../../../src/ui/formats/closedClasses";
import type { Seat } from "../../accounts";
import { amended } from "../../corporate/blueprintOrders";
import { termsIn } from "../../corporate/projectTerms";
import { homesInNamedBuilding } from "../../homes/listings";
import { enquiries } from "../../requests/enquiries";
import type { Store } from "../../store";
import { readMessages } from "../conversations";
import { agrees, courtesyFor, isNo, isThanks } from "./courtesies";
import { picksOne } from "./homeSearch";
import { asksForHomes } from "./homeWords";
import { nextQuestions, replyText } from "./markup";
import { papersBehind } from "./paperMeant";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

/** What only people can settle: something to take back, to let, to complain of or to talk about. Asking does no harm. */
const MATTER = wholeWords`
  (cancel | withdraw | stop | remove | take (back | (?=my | our))) ?(\S+ ){0,3}(sale | selling | (?<=\b(my | our) )listing | disposal | mandate | purchase | offer | contract | project) |
  take\b.*\boff the market | take (this | that | the | my | our) offer back | ((let | rent | lease)( out)? | (${LISTS})(?=.* ${TO_LET})) (my | our) (\S+ ){0,2}?(${HOME})(?! know) | (let | rent | lease) it out |
  (${WISH})( (me | us | for))? an? (new )?tenant | complain | complaint | (ask | tell) ((the )?desk | my advis[eo]r) | a human | who\b.*\bmy contact |
  (speak | talk | chat | call | contact | meet | reach)\b.*\b(human | person | some(one | body) | an agent | (member | people) of the house | advis[eo]r | the desk) |
  (call | ring | phone | write to) (me | us) | give (me | us) a (call | ring) | ^((please | can you | (i | we) need) )*(some )?help( me | us)?( please)?(?=\W*$)
`;
export const matterIn = (words: string) => MATTER.exec(words);

/** What the House has just asked to pass on, or has passed on. Others' words that it quotes look no such way. */
const leftToDesk = (answered: string): { said?: string; asks?: string } =>
  /^[^“]*(?:(?<asks>Shall I tell)|I have told) the Desk “(?<said>.+)”(?:\??\s*$|\.? Its answer)/s.exec(
    answered.replaceAll("\u2060", ""),
  )?.groups ?? {};

const AGREEING = /^\W*(?:yes|yep|yeah?|sure|ok(?:ay)?)\b(?: please\b| pls\b)?\W*/i;
/** The Desk reads all that was said of a matter, without a yes that only answers the House. */
export const joined = (earlier: string, words: string) =>
  `${earlier.replace(/[\p{L}\d)]$/u, "$&,")} ${words.replace(AGREEING, "")}`.trim();

/** Members see what the Desk reads. */
const quoted = (words: string, sign: string) => `the Desk “${words}”${words.endsWith("?") ? "" : sign}`;
export const askToTell = (words: string, opening = ""): Reply => ({
  text: replyText(
    `${opening}Shall I tell ${quoted(words.replace(/[.\s]+$/, ""), "?")}`,
    nextQuestions(opening ? "Ask the Desk" : "Yes please"),
  ),
  isForPeople: true,
});

/** What the Desk was told in these words and hasn't settled yet. */
const waitingOrder = (store: Store, seat: Seat, words: string) =>
  enquiries
    .of(store, seat)
    .findLast(({ ref, status, note }) => !ref && status !== "closed" && note.toLowerCase() === words.toLowerCase());

/** What waits for the Desk already isn't told again. An order grows with what the member adds; any other is one more. */
function tell({ store, speaker: { seat }, conversation, answers }: Question, note: string): Reply {
  const { messages } = readMessages(store, conversation, { limit: 20 });
  const latest = messages.map(({ text }) => leftToDesk(text)).findLast(({ said }) => said === note);
  // An older window asks what was settled in another.
  if (latest && !latest.asks) return { text: "The Desk knows already. “Show my notices” opens its answers." };
  if (!waitingOrder(store, seat, note)) {
    const { said: told = "" } = answers.map(leftToDesk).findLast(({ said, asks }) => said && !asks) ?? {};
    const grown = note.startsWith(joined(told, "")) && waitingOrder(store, seat, told);
    if (grown) enquiries.change(store, grown.id, { note, status: "open" });
    else enquiries.create(store, { account_id: seat.account_id, ref: "", note, status: "open" });
  }
  return { text: `I have told ${quoted(note, ".")} Its answer will be in your notices: “Show my notices” opens them.` };
}

/** "No wait, don't" takes back what the Desk has just been told. */
function takeBack({ store, speaker: { seat } }: Question, note: string): Reply {
  const told = waitingOrder(store, seat, note);
  if (told?.status !== "open") return { text: "The Desk has it in hand already. Its answer is among your notices." };
  enquiries.change(store, told.id, { status: "closed" });
  return { text: `I have taken that back: “${note}”. The Desk does nothing about it.` };
}

const ASKS_DESK = /^\W*(?:(?:yes|sure|ok|please)\W+)*(?:ask|tell) (?:them|the desk)(?: please)?\W*$/i;

/** "Have a lawyer look at it", "renew it": what is to be done with a paper. */
const PAPER_WORK = wholeWords`
  ^(renew | cancel | translate | look (into | over) | have (?!(you | we | they)\b))
`;

/** "About the service charge", "the one in Marina", "95,000 a year" */
const DETAIL = new RegExp(`^(?!please|also|.*\\b(?:${WISH})\\b)(?:${GOING_ON}|the|my|our|\\d.*)\\b`, "i");

/** "No, my wife does it", "let me ask my husband"; but not "no one came". */
const HOLDS_BACK =
  /^\W*(?:hm+\W+)?(?:no(?=[,.;!]| (?:need|i|we|he|she|it|my)\b)|(?:rather )?not(?: now| yet| today| really|$)|later|i changed my mind(?! about)|wait|hold on|forget (?:it|that|about)|never ?mind|don['’]?t(?! know)|let me(?! know)|i['’]?ll (?:think|ask|see))/i;

/** "Please tell the Desk that …" is said to the concierge. */
const TELLING =
  /^(?:\W*(?:no|yes|ok|please|can|could|will|would|you|just)\b)*\W*tell (?:the )?desk\b(?: that\b)?\W*(?=\w)/i;

/** Nobody means a thing who can't make it, or wants "them" told. */
const IT = /(?<!\bmake )\bit\b|(?<!\btell )\bthem\b/i;

/** Who speaks of themselves or asks something of the House means no home on offer. */
const OF_SPEAKERS = /\b(?:i|me|my|we|us|our|you|your)\b/i;
/** The home on whose page a question is asked that begins a note; rather none than another one. */
function homeBehind({ words, told, answered, store, homes, open, isOnScreen }: Question): string[] {
  if (!open || !isOnScreen || !isQuestion(words) || OF_SPEAKERS.test(words)) return [];
  // "When will somebody come?" follows what the Desk was told.
  const { said = open.ref } = leftToDesk(answered);
  const isOfOther = !said.includes(open.ref) || /\b(?:my|our)\b/i.test(told.at(-2) ?? "");
  return isOfOther || homes.length + homesInNamedBuilding(store, words).length > 0 ? [] : [open.ref];
}

/**
 * What the Desk would read by now; "it" is what the member spoke of before, unless that is a paper. A question that was
 * answered goes along only with what is to be done with "it".
 */
function wishOf(question: Question, said?: string | false): string {
  const { words, told, home, own, projects } = question;
  const papers = papersBehind(question).map(({ title }) => title);
  const before = told.slice(0, -1).findLast((each) => courtesyFor(each) === undefined) ?? "";
  const isOfBefore = papers.length === 0 && IT.test(isQuestion(before) ? (matterIn(words)?.[0] ?? "") : words);
  const meant = said || (isOfBefore ? before : "");
  const picked = home && picksOne(words) ? [home.ref] : [];
  const [theirs, ...others] = own.map(({ name }) => name);
  const ofOwn = theirs && others.length === 0 && !said ? [theirs] : [];
  const named = [...papers, ...picked, ...ofOwn, ...projects.map(({ id }) => id)];
  const refs = (named.length > 0 || meant ? named : homeBehind(question)).filter(
    (ref) => !`${meant} ${words}`.toLowerCase().includes(ref.toLowerCase()),
  );
  const latest = (told.at(-1) ?? words).replace(TELLING, "");
  return joined(meant, `${latest}${refs.length > 0 ? ` (${refs.join(", ")})` : ""}`);
}

/** An order for people, after what the Desk was about to hear. What stands before it is quoted otherwise than the order. */
export function askAlsoToTell(question: Question, opening = ""): Reply {
  const { said, asks } = leftToDesk(question.answered);
  return askToTell(wishOf(question, asks && said), opening.replaceAll("“", "‘").replaceAll("”", "’"));
}

/** What only people can settle goes to the Desk, which writes back: as the member has said it, and once they agree. */
export function aboutPeople(question: Question): Reply | undefined {
  const { words, told, projects, corporate, answersCard, bringsCard } = question;
  const { said = "", asks } = leftToDesk(question.answered);
  const asksDesk = ASKS_DESK.test(words);
  if (said && (asksDesk || (asks && agrees(words)))) return tell(question, said);
  // "Hmm ok" neither agrees nor takes anything back.
  const isHesitant = isNo(words) && !isNo(words.replace(/\bhm+\b/gi, ""));
  if (asks && (isThanks(words) || isHesitant)) return askToTell(said);
  if (said && isHesitant) return { text: question.answered };
  const isTakenBack = isNo(words.replace(/^\W*cancel\b/i, "forget")) && !/thank|nothing|\ball\b/i.test(words);
  if (said && !asks && isTakenBack) return takeBack(question, said);
  const latest = told.at(-1) ?? words;
  // Asked again after a stopped answer, it is still about what came before.
  const before = told.slice(0, -1).findLast((each) => !ASKS_DESK.test(each));
  if (asksDesk) return before ? askToTell(before) : { text: "Gladly. What is it about?" };
  if (courtesyFor(words)) return undefined;

  const more = words.replace(AGREEING, "");
  const isOfMatter =
    /\b(?:let|rent|lease|tenant)\b/i.test(said) || (matterIn(said) && (more !== words || !asksForHomes(more)));
  if (isOfMatter && DETAIL.test(more) && !isQuestion(more) && !HOLDS_BACK.test(more))
    return askToTell(wishOf(question, said));
  // "Make it 4 million" goes on with what the Desk shall change of a project, and is for no other, nor for a home.
  const isOfProject = projects.length > 0 ? !corporate : /\(CP-\d/.test(said) && !answersCard;
  if (isOfProject && (termsIn(words).length > 0 || amended({}, words))) return askToTell(wishOf(question, said));
  const matter = matterIn(words);
  const isOrdered = matter && leadsToOrder(words.slice(0, matter.index));
  // "Call me" goes on with what was said before, "rent out my flat" doesn't.
  const earlier = asks && !/\b(?:my|our)\b/i.test(latest) && said;
  if (isOrdered) return askToTell(wishOf(question, earlier));
  if (corporate || bringsCard || !ordersIn(words, false).some((order) => PAPER_WORK.test(order))) return undefined;
  // "It" is a paper there, whichever home stands open.
  const work = { ...question, home: undefined };
  return papersBehind(work).length > 0 ? askToTell(wishOf(work, earlier)) : undefined;
}

/** Who agrees after something else was answered is asked again: nobody has told the Desk. */
export function aboutOpenMatter({ words, answers }: Question): Reply | undefined {
  const [before = "", last = ""] = answers.slice(-2);
  const { said, asks } = leftToDesk(/^(?:As you|With|Good|I have)/.test(last) ? "" : before);
  return said && asks && agrees(words) ? askToTell(said) : undefined;
}

const ASKS = wholeWords`${WISH} | open`;
const TELLS = new RegExp(String.raw`^\W*(?:${PRONOUN})\b`, "i");
/** Where people read along, they hear what is told or ordered; only who asks is answered from the records. */
export function leaveToPeople({ words, isAmongPeople }: Question): Reply | undefined {
  const asks = (text: string) => isQuestion(text.trim()) || ASKS.test(text);
  const isNews = !asks(words) || clausesIn(words).some((clause) => TELLS.test(clause) && !asks(clause));
  return isAmongPeople && isNews ? askToTell(words) : undefined;
}

/** "What about cats?", "are cats allowed, too?" and "when can somebody come?" go on with what was asked before. */
const LEANS = wholeWords`
  ^(what | how) (about | if) | too | also | as well | he | she | it | they | them | that | those | ones? | others? | else | some(one | body) |
  find out | you (mean | say)
`;
const isOpenQuestion = (text: string) => QUESTION_OPENING_PATTERN.test(text) || ASKED_OR_OPEN.exec(text)?.index === 0;
const BEGINS_QUESTION = new RegExp(`^\\W*(?:${ASKING}|${PLAIN_AUXILIARY}|do|will)\\b`, "i");

/**
 * A question that says enough by itself takes the place of one that the member hasn't had passed on; "how much?" and
 * "even if the dog is big?" don't, and what they have told stays.
 */
function asksAnew(said: string, { words, told }: Question): boolean {
  const first = told.find((each) => each && said.startsWith(each)) ?? said;
  const isWhole = words.trim().split(/\s+/).length > 3 && !LEANS.test(words);
  return BEGINS_QUESTION.test(words.replace(AGREEING, "")) && isWhole && isOpenQuestion(first) && !matterIn(said);
}

/** What nothing else answers; `aside` is what else the House says then. */
export function leaveToDesk(question: Question, aside = ""): Reply {
  const { words } = question;
  const { said, asks } = leftToDesk(question.answered);
  const isMatter = matterIn(words) !== null;
  if (HOLDS_BACK.test(words) && (asks || !said)) return { text: courtesyFor("no") ?? "" };
  if (/^\W*(?:ok\W+)?thank/i.test(words)) return { text: courtesyFor("thanks") ?? "" };
  const goesOn = said && (asks ? !asksAnew(said, question) : !isQuestion(words));
  return askToTell(
    wishOf(question, goesOn && said),
    goesOn || isMatter ? "" : `On that I would rather not guess.${aside} `,
  );
}
