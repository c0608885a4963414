/*
 * Answers the console when someone asks what waits for them, either under the view they look at or
 * anywhere. Small tellers look up one matter each for the member's seat, and those for papers,
 * messages and notices have a sentence even where nothing is open. aboutView picks a teller by the
 * name of the view, while aboutWaiting joins several of them with offers and deal rooms. Both give
 * undefined for a question that isn't theirs, so that the caller can try something else.
 */
import { asNumber, asRecord } from "../../../src/session/requests/replyFields";
import { whatLiesAhead } from "../../calendar/conciergeCalendar";
import { itemsOf, within } from "../../calendar/entries";
import { readinessOf } from "../../clients/kycPapers";
import { today } from "../../holdings/managedProperties";
import { invitationsOf, pending } from "../../invitations/invitations";
import { listChats } from "../../messaging/conversationList";
import { newestOf } from "../../notifications/notifications";
import { findAreas } from "../../places/areas";
import { signatureRequests } from "../../signatures/signatureRequests";
import { viewingsAsked } from "../concierge/calendar";
import { aboutMandates } from "../concierge/mandates";
import { aboutOwnBook } from "../concierge/ownBook";
import { list, type Question } from "../concierge/question";
import type { Reply } from "../concierge/replyStream";
import { aboutRooms } from "../concierge/rooms";
import { offersWaiting } from "../concierge/sales";

const ASKS_ABOUT_VIEW =
  /\bwhat('s| is| are| does| do)?\b.*\b(here|wait(s|ing)?|this (screen|page|view))\b|\b(anything|something) (new|open|waiting|for me|to (do|sign))\b|\bwhat (is|'s) (new|next)\b/i;

/** "Two", or "12", with what is counted. */
const count = (number: number, one: string, more = `${one}s`) => `${number} ${number === 1 ? one : more}`;

/**
 * Names four at most, while the count before it stays complete: six unread notices read "6 notices
 * are unread", followed by four titles.
 */
const quoted = (titles: readonly string[]) => list(titles.slice(0, 4).map((title) => `“${title}”`));

function signatures({ store, speaker: { seat }, corporate }: Question): string {
  const waiting = signatureRequests.of(store, seat).filter(({ status }) => status === "pending");
  if (waiting.length === 0) return "Nothing waits for your signature.";
  const told = `${count(waiting.length, "document waits", "documents wait")} for your signature`;
  // The Private Office speaks of no home, and most of them are sold by one.
  return corporate ? `${told}.` : `${told}: ${quoted(waiting.map(({ title }) => title))}.`;
}

function calendar({ store, speaker: { seat }, corporate }: Question): string {
  if (!corporate) return whatLiesAhead(store, seat, today());
  // Entries of all three sources are put together before the day is cut out, so that the count
  // covers each of them. Only the number is told here, no title.
  const items = (["own", "house", "outside"] as const).flatMap((source) => itemsOf(store, seat, source));
  const entries = within(items, today(), 1).length;
  return entries === 0
    ? "Nothing stands in your calendar today."
    : `${count(entries, "entry stands", "entries stand")} in your calendar today.`;
}

function messages({ store, speaker: { seat } }: Question): string {
  // Counts conversations, not messages: five unread in one and two in another make "2
  // conversations have". Without a number the chat counts as read.
  const unread = listChats(store, seat).filter((chat) => (asNumber(asRecord(chat).unread) ?? 0) > 0);
  return unread.length === 0
    ? "You have read all your messages."
    : `${count(unread.length, "conversation has", "conversations have")} messages that you haven’t read.`;
}

function account({ store, speaker: { seat } }: Question): string {
  const { missing_mandatory, expired_kinds, pending_kinds } = readinessOf(store, seat);
  // Kinds are codes with underscores: "proof_of_address" is told as "proof of address".
  const named = (kinds: readonly string[]) =>
    list(kinds.map((kind) => kind.replaceAll("_", " ").replace("kyc", "KYC")));
  // Missing and expired papers come first, because the member has to act on them. Papers under
  // check are told only when none of these is left.
  const wanted = [...missing_mandatory, ...expired_kinds];
  if (wanted.length > 0) return `The House still needs your ${named(wanted)} before you sign a contract.`;
  return pending_kinds.length > 0
    ? `The House is checking your ${named(pending_kinds)}. Nothing waits for you.`
    : "Your papers are in order. Nothing waits for you.";
}

function notices({ store, speaker: { seat } }: Question): string {
  const unread = newestOf(store, seat).filter((notice) => notice.unread);
  return unread.length === 0
    ? "You have read all that the House has told you."
    : `${count(unread.length, "notice is", "notices are")} unread: ${quoted(unread.map(({ title }) => title))}.`;
}

function invitations({ store, speaker: { seat } }: Question): string {
  // `pending` is a list of statuses, and an invitation with one of them still waits.
  const open = invitationsOf(store, seat).filter(({ status }) => pending.includes(status));
  return open.length === 0
    ? "No invitation waits for your answer."
    : `${count(open.length, "invitation waits", "invitations wait")} for your answer: ${list(
        open.slice(0, 4).map(({ presentation: { project, community } }) => `${project} in ${community}`),
      )}.`;
}

/** The same question again, as the concierge understands it under that view, with the cards that its words speak of. */
const asked = (answer: (question: Question) => Reply | undefined, words: string) => (question: Question) =>
  answer({ ...question, words }) ?? "";
/**
 * Takes the text alone, whereas the book and the rooms hand over their whole reply with its cards.
 */
const mandates = ({ store, speaker }: Question) => aboutMandates(store, speaker, false).text;
/**
 * The fixed sentence stands in for the member's words, which may be no more than "What is here?".
 * The rest of the question stays as it was, and no answer becomes an empty string.
 */
const book = asked(aboutOwnBook, "What falls due in the next 90 days?");
const rooms = asked(aboutRooms, "Where do my deal rooms stand?");

const viewings = (question: Question) => viewingsAsked(question).join(" ");

/** What waits for the member but in their deal rooms. The Private Office speaks of no home. */
const everywhere = (question: Question) =>
  [signatures, calendar, messages, ...(question.corporate ? [] : [viewings, invitations])]
    .map((tell) => tell(question))
    .filter(Boolean)
    .join(" ");

/** What waits for the member under each of the page's views. */
const views: Readonly<Record<string, (question: Question) => string | Reply>> = {
  home: everywhere,
  signatures,
  calendar,
  messages,
  account,
  notices,
  invitations,
  requirements: mandates,
  mandates,
  deals: rooms,
  portfolio: book,
  re_intelligence: book,
};

/** Who asks what waits for them means the view that they look at. */
export function aboutView(view: string, question: Question): Reply | undefined {
  // The name comes with the request, so only own keys count: "constructor" would otherwise find
  // what each object inherits.
  const tell = Object.hasOwn(views, view) ? views[view] : undefined;
  // A question that names an area is about that place and not about the view, even if it says
  // "here".
  const isAsked = findAreas(question.words).length === 0 && ASKS_ABOUT_VIEW.test(question.words);
  if (!tell || !isAsked) return undefined;
  const told = tell(question);
  return typeof told === "string" ? { text: told } : told;
}

/** "What do I need to do?", "Anything to sign?" */
const ASKS_WHAT_WAITS =
  /\b(what|anything|something)\b.*\b(wait(s|ing)?( for (me|us|(my|our) \w+))?\W*$|to do\b|happens next|comes next)|\bwhat happens now\W*$|\bnext steps?\b|\bto sign\b|\bto pay anything\W*$|^\W*(what(['’]?s| is) new|any news)\W*$/i;

/** What waits for the member anywhere, whichever view they look at. */
export function aboutWaiting(question: Question): Reply | undefined {
  const { words } = question;
  if (question.isPlaced || !ASKS_WHAT_WAITS.test(words)) return undefined;
  // "Anything to sign?" is answered with the signatures alone, without the round of everything
  // else.
  const toSign = /\bsign(ature)?\b/i.test(words) && `${signatures(question)} “Open my signatures” leads there.`;
  // An empty string from the book becomes undefined, so that a question about paying without such
  // an answer goes on to the full round below.
  const dues = (/\bpay\b/i.test(words) && book(question)) || undefined;
  // The dues are spread first to keep their cards, then their text gives way to both texts joined.
  // Asked only about signing, the reply is just that paragraph.
  if (toSign || dues) return { ...dues, text: [toSign, dues?.text].filter(Boolean).join("\n\n") };
  const { text: deals } = rooms(question) || { text: "" };
  const offers = offersWaiting(question).map(({ text }) => text);
  // Parts with nothing to tell drop out before the join, so that no blank paragraphs remain. Of
  // the deal rooms only the words are used.
  return { text: [everywhere(question), offers.join("\n"), deals].filter(Boolean).join("\n\n") };
}
