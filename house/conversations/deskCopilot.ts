/*
 * Writes the desk's drafts by rule from the text of the instruction itself. The opening words
 * choose one of four writers, which cuts the letter, note, book or description out by the fixed
 * phrases around it and builds sentences from that. The patterns thus depend on the page's exact
 * wording: where one no longer fits, its values fall back to empty ones and the draft loses
 * content without an error.
 */
import {
  asList,
  asNumber,
  asText,
  parsedJson,
  parsedRecord,
  type ReplyRecord,
} from "../../src/session/requests/replyFields";
import { asSent, line, replyText } from "./concierge/markup";
import { counted, list } from "./concierge/question";

/**
 * Empty words become a lone ".", which `structure` strips again and then filters out.
 */
const asSentence = (words: string) => {
  const said = words.trim().replace(/\s+/g, " ");
  return `${said.charAt(0).toUpperCase()}${said.slice(1)}${/[.!?]$/.test(said) ? "" : "."}`;
};

/** The desk's book, as an instruction carries it. */
const bookIn = (instruction: string) => parsedRecord(/\{"live_deals":.*\}/.exec(instruction)?.[0]);
const textsOf = (book: ReplyRecord, name: string) => asList(book[name]).map(asText);

/** "ZQ-2207 waits for “Leg-2 NOC in hand”." */
function standingOf(deal: string): string {
  // A deal without a next gate, or with the gate "none", is under way. A text without a space does
  // not fit the pattern, and the whole of it serves as the id.
  const [, id = deal, gate = "none"] = /^(\S+) .*?(?:, next gate: (.+))?$/.exec(deal) ?? [];
  return gate === "none" ? `${id} is under way.` : `${id} waits for “${gate}”.`;
}

/** How the deals stand that a text names. */
const standingsIn = (book: ReplyRecord, text: string) =>
  textsOf(book, "live_deals")
    .filter((deal) => text.includes(deal.split(" ")[0] ?? deal))
    .map(standingOf);

function replyToMail(instruction: string): string {
  // Subject and body are JSON strings on one line each, so their line breaks are still escaped
  // when `.` matches and return only with the parsing.
  const quoted = /\nSUBJECT: (.*)\nBODY: (.*)\n/.exec(instruction) ?? [];
  const [subject = "", body = ""] = quoted.slice(1).map((text) => asText(parsedJson(text)));
  const [, signature = ""] = /; sign "(.+?)"/.exec(instruction) ?? [];
  const answer = body.includes("?")
    ? "You will have the Desk’s position in writing today."
    : "Nothing further is needed from you.";
  // Deals count as named whether their id stands in the subject or in the body.
  const standings = standingsIn(bookIn(instruction), `${subject} ${body}`);
  return `${[`We have your letter “${subject}”.`, ...standings, answer].join(" ")}\n\n${signature}`;
}

function shapeNote(instruction: string): string {
  // The greedy match runs to the last `". Context: {`, so quotation marks and line breaks within
  // the note are kept.
  const [, rough = ""] = /no fluff\): "([\s\S]*)"\. Context: \{/.exec(instruction) ?? [];
  const standings = standingsIn(bookIn(instruction), rough);
  return [asSentence(rough), ...(standings.length > 0 ? standings : ["The Desk follows it up."])].join(" ");
}

const quoted = (titles: readonly string[]) => list(titles.map((title) => `“${title}”`));

function brief(instruction: string): string {
  const book = bookIn(instruction);
  // The names must keep the order of the variables, as the cast hides a mismatch.
  const [deals, reviews, mails, tasks, unverified] = [
    "live_deals",
    "kyc_reviews",
    "unread_mail",
    "open_tasks",
    "pending_verifications",
  ].map((name) => textsOf(book, name)) as [string[], string[], string[], string[], string[]];
  const requests = asNumber(book.quote_queue) ?? 0;
  const first =
    requests === 1 ? "One request waits for its quote" : `${counted(requests)} requests wait for their quotes`;
  // Parts that do not apply are `false` and drop out before the joining. The order is that of
  // urgency: quotes, then deals at a gate, reviews, letters, unverified homes and one task.
  return [
    requests > 0 ? `${first} and comes first.` : "No request waits for a quote.",
    ...deals.filter((deal) => deal.includes(", next gate: ")).map(standingOf),
    reviews.length > 0 && `Until their KYC review is done, nothing moves for ${list(reviews)}.`,
    mails.length > 0 && `${counted(mails.length)} ${mails.length === 1 ? "letter is" : "letters are"} unread.`,
    unverified.length > 0 && `${quoted(unverified)} can be offered to nobody before it is verified.`,
    tasks.length > 0 && `Of the open tasks, begin with ${quoted(tasks.slice(0, 1))}.`,
  ]
    .filter(Boolean)
    .join(" ");
}

/**
 * Both limits count words, and the "·" between two parts counts as one.
 */
const LONGEST_BASIS = 14;
const LONGEST_TITLE = 9;
const firstWords = (text: string, count: number) => text.split(/\s+/).slice(0, count).join(" ");

function structure(instruction: string): string {
  const [, described = ""] = /handover Q3"\): "([\s\S]*)"\. Then on a NEW final line/.exec(instruction) ?? [];
  // "secured 12 units at Marsa launch, 11 under list" gives "Secured 12 units at Marsa launch" and
  // "11 under list". The title comes from the first part alone, without "Secured".
  const parts = described.split(/[,;\n]+/).map((part) => asSentence(part).replace(/\.$/, ""));
  const title = asSentence((parts[0] ?? "").replace(/^secured\s+/i, "")).replace(/\.$/, "");
  // Land is tried first, so a plot sold at a launch is still `land`.
  const cls = /\b(plots?|land)\b/i.test(described)
    ? "land"
    : /\b(launch|off-?plan|handover|allocation)\b/i.test(described)
      ? "offplan"
      : "property";
  return replyText(
    firstWords(parts.filter(Boolean).join(" · "), LONGEST_BASIS),
    line("ITEM", { title: firstWords(title, LONGEST_TITLE), cls }),
  );
}

/** What the House's desk asks its copilot for, by the first words of each instruction. */
const drafts: readonly (readonly [asked: RegExp, write: (instruction: string) => string])[] = [
  [/^You are [^.]+? of the Desk at ZORV QENT/, replyToMail],
  [/^You are the Desk copilot at ZORV QENT\. Turn this into/, shapeNote],
  [/^You are the Desk copilot at ZORV QENT, /, brief],
  [/^You are the supply desk of ZORV QENT/, structure],
];

/** Drafts for the House's own people from what their page sends along; undefined for any other question. */
export function draftForDesk(instruction: string): { text: string } | undefined {
  // The first fitting pattern wins. The two copilot instructions differ only in what follows the
  // name: a full stop and "Turn this into", or a comma.
  const write = drafts.find(([asked]) => asked.test(instruction))?.[1];
  return write && { text: asSent(write(instruction)) };
}
