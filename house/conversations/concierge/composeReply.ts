import { searchWordsIn } from "../../../src/chat/intents/searchWords";
import { ordersSale } from "../../../src/portal/concierge/turn/turnFlags";
import { asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import type { Store } from "../../store";
import { aboutWaiting } from "../console/aboutView";
import { aboutCalendar } from "./calendar";
import { aboutCompany, aboutOtherwise } from "./corporate";
import { courtesy, smallTalk } from "./courtesies";
import { aboutCorrespondents, aboutOtherPlaces } from "./elsewhere";
import { aboutFormalities } from "./formalities";
import { aboutHoldings, aboutWorth } from "./holdings";
import { aboutHome, aboutListedHome } from "./homeAtHand";
import { rememberOpen } from "./homeSearch";
import { aboutHomes } from "./homes";
import { asksForFigures, narrowsByMore, ordersPurchase } from "./homeWords";
import {
  aboutAgreedSale,
  aboutDraftedMandate,
  aboutMandateWish,
  aboutNamedMandate,
  aboutOwnMandates,
  aboutSelling,
  aboutStandingMandate,
} from "./mandates";
import { aboutMarket } from "./market";
import { asSent, replyText, samples } from "./markup";
import { aboutNamedProjects, aboutOfficeRecords } from "./officeRecords";
import { aboutOwnBook } from "./ownBook";
import { aboutAskedPaper, aboutPapers } from "./papers";
import { aboutOpenMatter, aboutPeople, leaveToDesk, leaveToPeople } from "./people";
import { aboutPurchase } from "./purchases";
import { asking, list, type Question, quotedIn, readQuestion, type Speaker } from "./question";
import type { Reply } from "./replyStream";
import { aboutRooms } from "./rooms";
import { aboutSales } from "./sales";
import { aboutMap, aboutPlaces, aboutWeb } from "./surroundings";
import { aboutVault } from "./vault";

/** The page's note about what was filed with this turn, and what wasn't. */
function filingNoteIn(request: ReplyRecord): string {
  const [note = ""] =
    /(?:FILED BY THE INTERFACE THIS TURN|THE INTERFACE TRIED TO FILE THIS TURN)[^\n]*/.exec(asText(request.system)) ??
    [];
  return quotedIn(note).join(" ");
}

function filingClause(note: string): string {
  const names = (pattern: RegExp) =>
    Array.from(note.matchAll(pattern), ([, name = ""]) => name.replace(/^folder /, ""));
  const filed = names(/Filed to your Vault — (?:the page )?(.+?)(?=: \d+ of|\. (?:OCR|Read|No structured))/g);
  const missed = names(/Not filed — (.+?): /g);
  return [
    filed.length > 0 && `${list(filed)} ${filed.length === 1 ? "is" : "are"} in your Vault.`,
    missed.length > 0 &&
      `I could not file ${list(missed)}; please attach ${missed.length === 1 ? "it" : "them"} again.`,
  ]
    .filter(Boolean)
    .join(" ");
}

/** Writes the mark-up that an order names, such as "Show me §CHART§", or one of each kind. A title may have marks, too. */
function shownMarkup({ words }: Question): Reply | undefined {
  const [order = ""] = /^show me (?:§[A-Z_]+§[ ,]*)+$/i.exec(words) ?? [];
  const named = Array.from(order.matchAll(/§([A-Z_]+)§/g), ([, marker = ""]) => marker).filter((marker) =>
    Object.hasOwn(samples, marker),
  );
  const all = /every (kind of )?mark-?up/i.test(words) ? Object.keys(samples) : named;
  if (all.length === 0) return undefined;
  return { text: replyText("Here it is.", ...[...new Set(all)].map((marker) => samples[marker]?.())) };
}

/** "Our lease ends in May, we need a 3 bed in JVC" asks for homes, and only tells of the lease. */
function aboutWantedHomes(question: Question): Reply | undefined {
  const said = question.words;
  const words = searchWordsIn(said).trim();
  if (words === said.trim() || !narrowsByMore(words) || asksForFigures(said)) return undefined;
  // A mandate is drafted in place of a search.
  return ordersSale(said) || ordersPurchase(said) ? undefined : aboutHomes(asking(question, words));
}

type Topic = (question: Question) => Reply | undefined;

/**
 * The first of these that a message is about answers it: what is the member's own before what is to be had. Where it speaks of
 * a home of theirs, those that speak of homes on offer aren't asked.
 */
const topics: readonly (readonly [speaksOf: "anything" | "own" | "offered", topic: Topic])[] = [
  ["anything", shownMarkup],
  ["anything", aboutNamedProjects],
  ["own", aboutAgreedSale],
  ["anything", aboutPeople],
  ["own", aboutDraftedMandate],
  ["anything", aboutOpenMatter],
  ["anything", courtesy],
  ["anything", leaveToPeople],
  ["anything", aboutAskedPaper],
  ["anything", aboutNamedMandate],
  ["anything", aboutWaiting],
  ["own", aboutStandingMandate],
  ["offered", aboutWantedHomes],
  ["own", aboutSales],
  ["own", aboutOwnBook],
  ["anything", aboutRooms],
  ["own", aboutMandateWish],
  ["offered", aboutPurchase],
  ["own", aboutHoldings],
  ["own", aboutWorth],
  ["anything", aboutOtherPlaces],
  ["anything", aboutCalendar],
  ["anything", aboutFormalities],
  ["anything", aboutPapers],
  ["offered", aboutMap],
  ["own", aboutListedHome],
  ["offered", aboutHome],
  ["anything", aboutWeb],
  ["anything", aboutVault],
  ["anything", aboutOwnMandates],
  ["offered", aboutMarket],
  ["anything", aboutPlaces],
  ["offered", aboutHomes],
  ["own", aboutSelling],
  ["offered", (question) => aboutHomes(question, true)],
  ["anything", aboutCorrespondents],
  ["anything", smallTalk],
];

/** The topics of the Private Office, which speaks of no homes. */
const officeTopics: readonly Topic[] = [
  shownMarkup,
  aboutNamedProjects,
  aboutPeople,
  aboutOfficeRecords,
  aboutCompany,
  aboutAskedPaper,
  aboutPapers,
  aboutCalendar,
  aboutCorrespondents,
  aboutOtherwise,
];

/** What the concierge answers, from the House's records. */
export function composeReply(store: Store, speaker: Speaker, request: ReplyRecord): Reply {
  const note = filingNoteIn(request);
  const filed = note ? Array.from(asText(request.system).matchAll(/\bvault_id=([\w-]+)/g), ([, id = ""]) => id) : [];
  const question = readQuestion(store, speaker, request, filed);
  if (question.own.length > 0) rememberOpen(question);
  const clause = filingClause(note);
  let reply = question.answersCard && !question.corporate ? aboutHomes(question) : undefined;
  // A topic remembers what it has said, and may write to the Desk: none is asked after the one that answers.
  const asked = topics.filter(([speaksOf]) => question.own.length === 0 || speaksOf !== "offered");
  for (const answer of question.corporate ? officeTopics : asked.map(([, topic]) => topic)) reply ??= answer(question);
  if (!clause) reply ??= leaveToDesk(question);
  return { ...reply, text: asSent([clause, reply?.text].filter(Boolean).join(" ")) };
}
