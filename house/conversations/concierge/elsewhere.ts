/*
 * Answers requests that are carried out somewhere other than in the conversation, by telling the
 * member which page or command leads there. aboutOtherPlaces takes the message through an ordered
 * table of patterns, and the first that fits supplies a fixed text or a function that builds one
 * from the question. The Private Office is considered only when that yields no text.
 * aboutCorrespondents answers separately for a person named in the message, through the same name
 * lookup that the table's row on calling and writing uses.
 */
import { isCorporateServicesPrompt } from "../../../src/chat/intents/corporateServicesPrompt";
import { confirmedViewings } from "../../calendar/entries";
import { membersAround } from "../../messaging/chats";
import { homesNamed } from "./homeSearch";
import { asksForHomes } from "./homeWords";
import { askAlsoToTell } from "./people";
import { isGranted } from "./projectKinds";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

/**
 * Regex source that is put into a longer pattern. The group holds the alternatives together:
 * without it, “move” alone would match, with no viewing in the message.
 */
const CHANGES = "(?:cancel|move|postpone|reschedule|change|call off|shift)";

/** A viewing is changed where it was asked for. */
function viewingWay(question: Question): string {
  const { store, speaker } = question;
  const { seat } = speaker;
  // A home that is named but not found leaves an undefined entry, which still counts in
  // refs.length. The member's other viewings then aren't offered in its place.
  const refs = homesNamed(question, question.words).map((home) => home?.ref);
  const all = confirmedViewings(store, seat);
  const named = all.filter(({ ref }) => refs.includes(ref));
  // The earliest start comes first, compared as text; a viewing without a start counts as "" and
  // sorts before the dated ones.
  const [next] = (refs.length > 0 ? named : all).sort((one, other) =>
    (one.confirmed_start_at ?? "").localeCompare(other.confirmed_start_at ?? ""),
  );
  const way = "A viewing is moved or cancelled on the home’s own page, below “Book a Viewing”.";
  // With no viewing to point to, the general direction stands alone. “That” refers to a home named
  // in the message, “your next” to the earliest of all.
  return next
    ? `${way} “Show me ${next.ref}” brings up the home of ${refs.length > 0 ? "that" : "your next"} one.`
    : way;
}

/** "A meeting with the House", "a visit to your office"; but a day that is blocked for it, and a calendar, are the member's own. */
const WITH_HOUSE =
  /^(?!.*\b(?:block|calendar)\b).*\b(?:with (?:the (?:house|desk)|my advis[eo]r)|(?:with|at|visit(?: to)?) your?)\b/i;

/** What the conversation itself doesn't do, with where it is done. */
const places: readonly (readonly [asked: RegExp, way: string | ((question: Question) => string)])[] = [
  [new RegExp(String.raw`\b${CHANGES}\b.*\bviewings?\b`, "i"), viewingWay],
  [
    /^\W*(please )?((can|could) \w+ )?(move|postpone|reschedule) (?!in)/i,
    (question) =>
      homesNamed(question, question.words).length > 0
        ? viewingWay(question)
        : "Open an entry of yours in the calendar to change its hour; for another day, delete it there and write it anew. “Show my calendar” leads there. To move an appointment of the House, write to it: “Show my messages” opens them.",
  ],
  [
    /\b(?:did|has|have) the (?:desk|house) (?:answer|repl|respon)\w*\W*$/i,
    "What the House answers is among your notices: “Show my notices” opens them.",
  ],
  [
    /\bremind (me|us)\b|\b(make|take|write) (me )?a note\b|\bnote (that|down)\b/i,
    "You can keep that in a note of your own: “Open my notes” leads to them. For a day and an hour, write it above your calendar: “Show my calendar” opens it.",
  ],
  [
    new RegExp(
      [
        String.raw`\b(?:put|add|enter|write|note)\b.*\b(?:calendar|diary|agenda)\b`,
        String.raw`^\W*(?:please )?(?:(?:can|could) you )?(?:cancel|schedule|block) (?!.*\bviewing)`,
        String.raw`^\W*(?:please )?(?:add|put|plan|book(?!.*\bviewing)|delete|remove)\b.*\b(?:today|tonight|tomorrow|(?:mon|tues|wednes|thurs|fri|satur|sun)day)\b`,
      ].join("|"),
      "i",
    ),
    // What is noted there, the House doesn't hear of.
    (question) =>
      WITH_HOUSE.test(question.words)
        ? askAlsoToTell(question).text
        : "The line above your calendar does that: “Show my calendar” opens it, and there you write it as you did here.",
  ],
  [
    /^\W*(please )?((can|could) you )?(call|ring|phone|message|text|email|write to|send|tell) (?!me\b|us\b|an? (?!message|text|e-?mail|note|photo))/i,
    // Tenants aren't among them.
    (question) =>
      question.own.length === 1 && !correspondentIn(question)
        ? ""
        : "You write to people in your messages: “Show my messages” opens them. “Start a video call” calls the House.",
  ],
  [
    /\b(notify|alert) (me|us)\b.*\bnew\b/i,
    "The Desk shows you what is new and fits your purchase mandate: “Open a purchase mandate” drafts one.",
  ],
  [/\bpasswords?\b/i, "You change your password under “Security & Active Devices”, in the menu at the top."],
  [
    /\b(change|update|correct)\b.*\bmy (address|phone|number|name|e-?mail)\b/i,
    "The Desk changes that: write it in your messages, which “Show my messages” opens.",
  ],
  [
    /\b(messages|(e-?)?mails?|mailbox|inbox)\b/i,
    "Your messages and your mail with the House stand beside each other: “Show my messages” opens them.",
  ],
  [
    /\b(my|our) payments?\b|\b(i|we)(['’]ve| have)? paid\b|\bbank details\b/i,
    "What you pay for a home, and whether it has arrived, stands in its deal room: “Open my deal rooms” leads there.",
  ],
];
const TO_OFFICE = "That is for the Private Office, the other desk at the top of your terminal.";
/** "I want to open a company", "we need a web site" */
const isForOffice = (words: string) =>
  isGranted(words) ||
  isCorporateServicesPrompt(words) ||
  /\b(corporate|private office|(a|our|my) company|a (new )?web ?site)\b/i.test(words);

/** Whomever the member writes with they may name by the first name alone. */
function correspondentIn({ words, store, speaker: { seat, member } }: Question): string | undefined {
  // Cuts at whatever is neither a letter nor a hyphen, so “Anne-Marie's” gives “anne-marie” and
  // “s”. Whole words are compared, which keeps an “Ann” from being found in “annual”.
  const named = words.toLowerCase().split(/[^\p{L}-]+/u);
  // The first match in the order of membersAround wins where two people share a first name. The
  // member's own name is passed over.
  return membersAround(store, seat)
    .map(({ name }) => name)
    .find((name) => name !== member.name && named.includes(name.toLowerCase().split(" ")[0] ?? ""));
}

export function aboutCorrespondents(question: Question): Reply | undefined {
  const found = correspondentIn(question);
  if (!found) return undefined;
  return { text: `You find ${found} in your messages: “Show my messages” opens them.`, isForPeople: true };
}

/** Says where the member does what they ask for, and how they get there. */
export function aboutOtherPlaces(question: Question): Reply | undefined {
  // The order of the table decides: “cancel my viewing” fits the row on viewings before the one on
  // calendar entries. Where no row fits, the empty array leaves way undefined.
  const [, way] = places.find(([asked]) => asked.test(question.words)) ?? [];
  const text = typeof way === "function" ? way(question) : way;
  // An empty text falls through to the office check, but later rows aren't tried. “Email my
  // tenant”, from a member with one home in question and no correspondent named, ends that way and
  // never reaches the mailbox row, though “email” would fit it.
  if (text) return { text, isForPeople: true };
  // A message that asks for homes isn't sent to the office, even if it mentions a company.
  return isForOffice(question.words) && !asksForHomes(question.words) ? { text: TO_OFFICE } : undefined;
}
