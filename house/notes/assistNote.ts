/*
 * Answers a note's assistant actions with text patterns and fixed word lists. `assistNote` takes
 * the first line as the title, splits the rest into sentences and hands both to the function that
 * `assistance` holds under the action's name. Most answers pick some sentences and tidy them,
 * while those about dates, records and tags search the whole text, title included. Only the
 * lookups of homes need the store.
 */
import { findListing } from "../homes/listings";
import { findAreas } from "../places/areas";
import { Refusal } from "../refusal";
import type { Store } from "../store";

/**
 * In milliseconds, as `Date.now()` counts.
 */
const DAY = 24 * 60 * 60_000;
/**
 * In the order of `getUTCDay()`, where Sunday is 0; `reminderIn` reckons with these positions.
 */
const weekdays = ["sunday", "monday", "tuesday", "wednesday", "thursday", "friday", "saturday"];

/** A note's sentences and list items, without the signs of its mark-up. */
export const sentencesOf = (text: string) =>
  text
    .replaceAll("*", "")
    .split(/\n+|(?<=[.!?])\s+/)
    .map((sentence) => sentence.replace(/^[#-]\s+/, "").trim())
    .filter(Boolean);

/**
 * Sets a capital and a full stop: "the  view is good" becomes "The view is good." A sentence that
 * ends in . ! ? : or … keeps its ending.
 */
export const tidied = (sentence: string) =>
  `${sentence.charAt(0).toUpperCase()}${sentence.slice(1).replace(/\s+/g, " ")}`.replace(/([^.!?:…])$/, "$1.");

const written = (sentences: readonly string[]) => sentences.map(tidied).join(" ");
/**
 * `without` is the answer when there is nothing to list.
 */
const listed = (sentences: readonly string[], without: string) =>
  sentences.length > 0 ? sentences.map((sentence) => `- ${tidied(sentence)}`).join("\n") : without;

/**
 * Applied one after another to each sentence. "can't" and "won't" need their own lines, since
 * cutting off "n't" would leave "ca" and "wo". A run of exclamation marks becomes one full stop,
 * so `tidied` adds no second.
 */
const spelledOut: readonly [RegExp, string][] = [
  [/\b(do|does|did|is|are|was|were|has|have|would|should|could)n['’]t\b/gi, "$1 not"],
  [/\bcan['’]t\b/gi, "cannot"],
  [/\bwon['’]t\b/gi, "will not"],
  [/\b(I|we|you|they)['’]ll\b/gi, "$1 will"],
  [/\basap\b/gi, "as soon as possible"],
  [/!+/g, "."],
];

/**
 * Whole words count, so "sending" doesn't match "send". Without the g flag `test` keeps no
 * position between calls, which lets one expression serve for many sentences.
 */
export const asksForAction =
  /\b(call|send|ask|check|book|confirm|sign|pay|prepare|arrange|order|visit|renew|must|need to)\b/i;
/**
 * `\w+day` takes "by Thursday" as well as "by the Friday".
 */
const waitsForSomeone =
  /\b(wait|waiting|reply|answer|until|by (?:the )?\w+day|next|tomorrow|deadline|expects?|promised)\b/i;

/** The day that a text names first, at ten in the morning; without one the next working day. */
export function reminderIn(text: string): string {
  const at = (time: number) => `${new Date(time).toISOString().slice(0, 10)}T10:00`;
  const date = /\b\d{4}-\d{2}-\d{2}\b/.exec(text)?.[0];
  // A written date wins over a weekday and is given back as it stands.
  if (date) return `${date}T10:00`;
  const today = Date.now();
  const weekday = weekdays.findIndex((day) => new RegExp(`\\b${day}\\b`, "i").test(text));
  // Counts the days ahead, 1 to 7. On a Sunday, Thursday is (4 - 0 + 7) % 7 = 4 days away; today's
  // own weekday gives 0 and so means a week from now.
  if (weekday >= 0) return at(today + ((weekday - new Date(today).getUTCDay() + 7) % 7 || 7) * DAY);
  const tomorrow = new Date(today + DAY).getUTCDay();
  // Skips the weekend: on a Friday tomorrow is 6, so three days lead to Monday, and on a Saturday
  // two do.
  return at(today + (tomorrow === 6 ? 3 : tomorrow === 0 ? 2 : 1) * DAY);
}

/** The House's homes and the communities that a text names. */
function recordsIn(store: Store, text: string): string[] {
  const refs = new Set(Array.from(text.matchAll(/\bZQ-\d{4}\b/gi), ([ref]) => ref));
  // A reference without a listing becomes an empty list, which `flatMap` drops.
  const homes = [...refs].flatMap((ref) => findListing(store, ref) ?? []);
  return [...homes.map(({ ref, title }) => `${title} (${ref})`), ...findAreas(text).map(({ name }) => name)];
}

const subjects = ["viewing", "payment", "contract", "tenancy", "school", "handover", "mortgage", "repair", "insurance"];

function tagsFor(text: string): string[] {
  // Parts of words count here, so "payments" gets the tag "payment".
  const named = subjects.filter((subject) => text.toLowerCase().includes(subject));
  return [...findAreas(text).map(({ name }) => name.toLowerCase()), ...named];
}

interface NoteWords {
  title: string;
  /** The body's sentences. */
  body: string[];
  /** The whole note. */
  text: string;
  store: Store;
}

/** What the assistant answers for each of its actions. */
const assistance: Record<string, (note: NoteWords) => string> = {
  improve: ({ body }) => written(body),
  rewrite: ({ body }) =>
    written(body.map((sentence) => spelledOut.reduce((text, [short, long]) => text.replace(short, long), sentence))),
  summarise: ({ title, body }) => written([title, ...body.slice(0, 2)]),
  key_points: ({ body }) => listed(body.slice(0, 6), "The note has no points yet."),
  actions: ({ body }) =>
    listed(
      body.filter((sentence) => asksForAction.test(sentence)),
      "The note asks for nothing to be done.",
    ),
  followups: ({ body }) =>
    listed(
      body.filter((sentence) => waitsForSomeone.test(sentence)),
      "Nothing in the note waits for an answer.",
    ),
  reminder_date: ({ text }) => reminderIn(text),
  structure: ({ title, body }) => `# ${title}\n${listed(body, "")}`,
  client_summary: ({ title, body }) => `Following up on “${title}”: ${written(body.slice(0, 3))}`,
  // The title stands in when the text names no home or community.
  record_summary: ({ title, body, text, store }) =>
    `${recordsIn(store, text).join(", ") || title}: ${written(body.slice(0, 3))}`,
  detect_links: ({ text, store }) => listed(recordsIn(store, text), "The note names none of the House’s records."),
  suggest_tags: ({ text }) => tagsFor(text).join("\n"),
};

/** The notes' assistant, which gets a title and, below it, a body. It follows simple rules in place of a model. */
export function assistNote(store: Store, action: string, text: string): string {
  // `hasOwn` keeps inherited names such as "constructor" from passing as actions.
  const assist = Object.hasOwn(assistance, action) && assistance[action];
  if (!assist) throw new Refusal(400, "The assistant doesn’t know that action.");
  const [title = "", ...lines] = text.split("\n");
  const body = sentencesOf(lines.join("\n"));
  // A title alone is refused, so each action gets at least one sentence.
  if (body.length === 0) throw new Refusal(400, "The note has no words yet.");
  return assist({ title: title.trim() || "Untitled", body, text, store });
}
