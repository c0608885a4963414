/*
 * Answers messages about the House's own matters by testing the member's words against patterns.
 * Each exported function returns a reply, or undefined when the message isn't for it, so that a
 * caller can try something else. In aboutHouse the first matching branch wins, so the order of the
 * tests decides what a message means when it fits several. Narrow requests, such as documents or
 * the plural "mandates", come before the general explanations at the end. Nothing is kept between
 * calls.
 */
import { whatLiesAhead } from "../../calendar/conciergeCalendar";
import { searchDocuments } from "../../vault/documents";
import { aboutMandates } from "./mandates";
import { line, nextQuestions, replyText, samples } from "./markup";
import { list, type Question } from "./question";
import type { Reply } from "./replyStream";

/** Where members find what the conversation itself doesn't hold. */
const elsewhere: readonly (readonly [about: RegExp, way: string])[] = [
  [
    /\b(messages|(e-?)?mails?|mailbox|inbox)\b/i,
    "Your messages and your mail with the House stand beside each other: “Show my messages” opens them.",
  ],
  [/\bcorporate\b/i, "That is for the Private Office, the other desk at the top of your terminal."],
];

/**
 * A bare "calendar" is enough, but a meeting needs a word such as "my" or "next" before it. "My
 * next viewing" matches, while "book a viewing" falls through to the last branch of aboutHouse.
 */
const ASKS_FOR_CALENDAR =
  /\b(calendar|diary|agenda)\b|\b(my|any|next|upcoming) (appointments?|meetings?|viewings?|calls?)\b/i;

/** Writes the mark-up that a message names, such as "§CHART§", or one of each kind. */
export function shownMarkup({ words }: Question): Reply | undefined {
  // Names that samples doesn't hold itself are dropped, so an unknown marker alone leads to no
  // reply.
  const named = Array.from(words.matchAll(/§([A-Z_]+)§/g), ([, marker = ""]) => marker).filter((marker) =>
    Object.hasOwn(samples, marker),
  );
  const all = /every (kind of )?mark-?up/i.test(words) ? Object.keys(samples) : named;
  if (all.length === 0) return undefined;
  // The set removes repeats: "§CHART§ and §CHART§" brings one chart.
  return { text: replyText("Here it is.", ...[...new Set(all)].map((marker) => samples[marker]?.())) };
}

export const aboutCalendar = ({ words, store, speaker: { seat } }: Question): Reply | undefined =>
  ASKS_FOR_CALENDAR.test(words) ? { text: `${whatLiesAhead(store, seat)} “Show my calendar” opens it.` } : undefined;

/** Views, documents, mandates and meetings. */
export function aboutHouse(question: Question): Reply | undefined {
  const { words, store, speaker } = question;
  if (/\b(cars?|watch(es)?|jewell?e?ry|yachts?|boats?|handbags?)\b/i.test(words)) {
    return {
      text: replyText(
        "The House keeps to homes, developments and land, so that is better bought elsewhere. For the home behind it I am at your disposal.",
        nextQuestions("Show me villas in Dubai Hills Estate"),
      ),
    };
  }
  // This alone answers nothing; it decides whether the branches below also open what they mention.
  const opening = /\b(open|go to|switch to|show( me)?( my)?|pull up|display)\b/i.test(words);
  if (/\b(deed|document|contract|agreement|file|pdf|invoice)s?\b/i.test(words)) {
    // "Open my title deed" searches for "title deed". General words such as "file" or "pdf" name
    // no kind and leave the query empty.
    const query =
      /\b(title deed|deed|tenancy contract|contract|agreement|invoice)\b/i.exec(words)?.[1]?.toLowerCase() ?? "";
    const found = searchDocuments(store, speaker.seat, query, { limit: 3 });
    const names = list(found.map(({ title }) => `“${title}”`));
    return {
      text: replyText(
        found.length > 0
          ? `Your Vault holds ${names}.`
          : "Your Vault holds nothing of that kind yet. Attach it here, and the House files it for you.",
        opening && found.length > 0 ? line("OPEN", { query }) : undefined,
      ),
    };
  }
  // The plural asks for the member's own mandates; the singular goes on to the explanation below.
  if (/\bmandates\b/i.test(words)) return aboutMandates(store, speaker, opening);
  if (opening && /\bvault\b/i.test(words)) return { text: replyText("Of course.", line("NAV", { route: "vault" })) };
  const calendar = aboutCalendar(question);
  if (calendar) return calendar;
  // The empty array stands in when nothing matches, so that way is simply undefined.
  const [, way] = elsewhere.find(([about]) => about.test(words)) ?? [];
  if (way) return { text: way };
  // There is no word boundary at the end, so "disposal" and "acquire" match by their stems.
  if (/\b(mandate|sell my|dispos|acqui)/i.test(words)) {
    return {
      text: replyText(
        "A mandate tells the House what to buy or sell for you, up to which price and until when. You review it and confirm it yourself; nothing begins before that.",
        nextQuestions("What do homes in Dubai Marina cost?", "Show me villas in Dubai Hills Estate"),
      ),
    };
  }
  if (/\b(meeting|call|viewing|visit|appointment)s?\b|\bsee (it|them)\b/i.test(words)) {
    return {
      text: replyText(
        "A viewing is booked on the home’s own page, and the Desk confirms its time there. I can tell you which homes are worth the way.",
        nextQuestions("Show me homes in Dubai Hills Estate"),
      ),
    };
  }
  return undefined;
}
