/*
 * Turns a meeting's transcript into summaries, minutes, tasks, chapters, checks and answers by
 * matching words and counting lines. readTranscript tidies what was sent, small helpers pick lines
 * out of it, and meetingAi chooses among them by action. recordOf uses the same helpers, so a
 * record and a summary agree on what a decision is. Nothing is written to the store; the fact
 * check reads listings from it.
 */
import { asList, asRecord, asText, firstText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { allListings } from "../homes/listings";
import { Refusal } from "../refusal";
import type { Store } from "../store";

interface Said {
  speaker: string;
  text: string;
}

/**
 * Drops lines without words, so that line counts and chapters rest on real speech. "Layla (you)"
 * becomes "Layla", and a line without a speaker goes to "Guest".
 */
export const readTranscript = (given: unknown): Said[] =>
  asList(given)
    .map(asRecord)
    .map((line) => ({
      // Whoever asks is called "… (you)" on their own screen.
      speaker: firstText(line, "speaker").replace(/ \(you\)$/, "") || "Guest",
      text: asText(line.text).trim(),
    }))
    .filter(({ text }) => text);

/**
 * Matches whole words in either case: "We will take it" is a decision, "disagreed" is not. These
 * patterns have no g flag, so test and exec carry no position over from one line to the next.
 */
const DECISION = /\b(agreed?|decided?|we (will|take|go)|let['’]?s|settled)\b/i;
const TASK = /\b(i will|i['’]ll|please|send|must|need to|bring|call|prepare)\b/i;
/**
 * "Send it by Friday" gives "by Friday", while "by tomorrow" gives just "tomorrow".
 */
const DUE = /\b(today|tonight|tomorrow|(?:on |by |until )?(?:mon|tues|wednes|thurs|fri|satur|sun)day)\b/i;
const CHAPTER_LINES = 8;

const peopleIn = (said: readonly Said[]) => [...new Set(said.map(({ speaker }) => speaker))];
const decisionsIn = (said: readonly Said[]) => said.flatMap(({ text }) => (DECISION.test(text) ? text : []));
/**
 * The owner is whoever spoke the line, and due is the first day that it names, or empty.
 */
const tasksIn = (said: readonly Said[]) =>
  said.flatMap(({ speaker, text }) =>
    TASK.test(text) ? { task: text, owner: speaker, due: DUE.exec(text)?.[0] ?? "" } : [],
  );

/**
 * Twenty lines make chapters that start at 0, 8 and 16, the last with four lines. The first line
 * lends its first six words as the title, and the last line closes the summary.
 */
function chaptersIn(said: readonly Said[]) {
  const starts = said.flatMap((_, at) => (at % CHAPTER_LINES === 0 ? at : []));
  return starts.map((start) => {
    const lines = said.slice(start, start + CHAPTER_LINES);
    const title = lines[0]?.text.split(/\s+/).slice(0, 6).join(" ") ?? "";
    return { title, summary: `${peopleIn(lines).join(" and ")}, ${lines.length} lines. ${lines.at(-1)?.text ?? ""}` };
  });
}

/**
 * Without decisions the opening stands alone.
 */
export function summaryOf(said: readonly Said[], title: string): string {
  const decisions = decisionsIn(said);
  const opening = `**${title || "The meeting"}**: ${peopleIn(said).join(", ")} said ${said.length} lines.`;
  return [opening, ...decisions.map((decision) => `- ${decision}`)].join("\n");
}

/** Figures are held against the House's own homes. */
function factsIn(store: Store, said: readonly Said[]) {
  return said.flatMap(({ text }) => {
    // Two digits in a row make a claim: "12 million" is looked up, "3 rooms" is passed over.
    if (!/\d{2,}/.test(text)) return [];
    const home = allListings(store).find(({ ref, title }) => text.includes(ref) || text.includes(title));
    const price = home?.price?.toLocaleString("en-US");
    const finding = home
      ? `${home.title} is listed at ${price ? `AED ${price}` : "a price on application"}.`
      : "The House has no record that says so.";
    return { claim: text, grounded: home !== undefined, finding, citations: [] };
  });
}

/**
 * Words under four letters are left out, as "the" or "is" would tie a question to nearly every
 * line. "Who keeps the pool?" leaves "keeps" and "pool".
 */
const wordsOf = (text: string) => new Set(text.toLowerCase().match(/\p{L}{4,}/gu) ?? []);

function answerTo(question: string, said: readonly Said[]): string {
  const asked = wordsOf(question);
  const about = said.filter(({ text }) => [...wordsOf(text)].some((word) => asked.has(word)));
  if (about.length === 0) return "Nobody spoke of that in this meeting.";
  return about.map(({ speaker, text }) => `**${speaker}**: ${text}`).join("\n\n");
}

/** What the House makes of a meeting, by simple rules. */
export function meetingAi(store: Store, action: string, given: ReplyRecord): object {
  const said = readTranscript(given.transcript);
  const title = asText(given.title);
  // The teleprompter can write from a topic alone. The rest need words, so even an unknown action
  // gets 400 here when nothing was said.
  if (said.length === 0 && action !== "teleprompter") throw new Refusal(400, "Nothing has been said yet.");
  switch (action) {
    case "summary":
      return { summary: summaryOf(said, title) };
    case "minutes":
      return {
        outcome: said.at(-1)?.text ?? "",
        decisions: decisionsIn(said),
        next_actions: tasksIn(said),
        notes: [`${peopleIn(said).length} people, ${said.length} lines.`],
      };
    case "actions":
      return { actions: tasksIn(said) };
    case "chapters":
      return { chapters: chaptersIn(said) };
    case "factcheck":
      return { results: factsIn(store, said) };
    case "ask":
      return { answer: answerTo(asText(given.question), said) };
    case "teleprompter": {
      const topic = asText(given.topic) || title || "where we stand";
      const script = `Thank you for your time today. I would like to speak about ${topic}.`;
      return { script: [script, ...tasksIn(said).map(({ task }) => `- ${task}`)].join("\n") };
    }
    case "translate":
      throw new Refusal(409, "The House can’t translate meetings yet. Ask the Desk for an interpreter.");
    default:
      throw new Refusal(404, "The House doesn’t know that wish.");
  }
}

/** A meeting's record in its parts: what was made of it, then all that was said. */
export const recordOf = (said: readonly Said[], title: string) => [
  { who: "Summary", text: summaryOf(said, title) },
  { who: "Decisions", text: decisionsIn(said).join("\n") || "None were heard." },
  {
    who: "Next actions",
    text: tasksIn(said)
      .map(({ task, owner, due }) => `- ${task} (${[owner, due].filter(Boolean).join(", ")})`)
      .join("\n"),
  },
  ...said.map(({ speaker, text }) => ({ who: speaker, text })),
];
