/*
 * Derives from the words of a wish a project's name, the question to put to the member and the
 * plan to propose. titleOf cuts the wish down to a name, and isGranted reads the end of that name
 * to tell an authority's grant from something to be built. questionFor and planFor both follow
 * isGranted, so question and plan agree for the same wish, and a change to how titles are cut can
 * change both.
 */
import type { QuestionRequest } from "../../../src/chat/questions/questionRequest";
import { GOING_ON, PRONOUN } from "../../../src/ui/formats/closedClasses";

type CardQuestion = QuestionRequest["questions"][number];

const LONGEST_TITLE = 60;
/** Whole words, up to where the next thing is told. */
const WHOLE_PHRASES = new RegExp(
  String.raw`^.{1,${LONGEST_TITLE}}(?=\s+(?:${GOING_ON})\b)|^.{1,${LONGEST_TITLE}}(?=\s)`,
  "i",
);

/** "A licence, it expires in March", "an ERP, live by May": neither belongs to the name. */
const BESIDE_NAME = new RegExp(
  String.raw`^(?:an?|the|our|my) |, (?:live|ready|by|before|within|budget|${PRONOUN})\b.*`,
  "gi",
);

/** "We need a trading platform. It must…" as a title: "Trading platform". */
export function titleOf(wish: string): string {
  // A dot ends the sentence only before a space or the end, so "2.5" stays in one piece.
  const [sentence = ""] = wish.replace(/^.*?\bnew project\W+(?:for )?/i, "").split(/[.!?](?:\s|$)|\n/);
  // Everything up to the first of these verbs goes, along with the small words after it; a
  // sentence without one stays whole.
  let title = sentence
    .replace(
      /^.*?\b(?:needs?|want|like|looking|find(?= (?:me|us)\b)|help|plan\w*|build|source|set up|create|establish|deploy|structure|scope)\b(?: (?:to|for|have|get|build|set up|create|us|me)\b)*/i,
      "",
    )
    .trim()
    .replace(BESIDE_NAME, "");
  // Only a title still over 60 characters is cut, first at a connecting word and then, if that
  // wasn't enough, at its first comma.
  for (const end of [/ (?:via|powered by|with|for our|on|end-to-end) /, ","]) {
    if (title.length > LONGEST_TITLE) [title = ""] = title.split(end);
  }
  // The plain slice is left for a title with no space to break at.
  if (title.length > LONGEST_TITLE) title = WHOLE_PHRASES.exec(title)?.[0] ?? title.slice(0, LONGEST_TITLE);
  return title.charAt(0).toUpperCase() + title.slice(1);
}

const BEFORE_MORE = new RegExp(String.raw`(?:,|\s(?=(?:${GOING_ON})\b)).*`, "is");
/**
 * Tied to the end, so "Visa renewal" counts and "Company website" doesn't.
 */
const GRANTED =
  /\b(?:licen[cs]e|visa|permit|residency|company|branch|holding|formation|foundation|spv)s?(?: renewal)?$/i;

/** What an authority grants: "two visas for our staff", but no "website for our company". */
export const isGranted = (wish: string): boolean => GRANTED.test(titleOf(wish).replace(BEFORE_MORE, ""));

const users: CardQuestion = {
  id: "users",
  prompt: "Who will use it?",
  options: ["Our own people", "Our clients", "The public"],
  mode: "multiple",
  free_text_placeholder: "Someone else",
};

const activity: CardQuestion = {
  id: "business_type",
  prompt: "For which activity?",
  options: ["Trade", "Consulting or design", "Holding property or shares"],
  mode: "multiple",
  free_text_placeholder: "Another activity, or none",
};

/** What a project's card asks beside the date. */
export const questionFor = (wish: string): CardQuestion => (isGranted(wish) ? activity : users);

/**
 * All four places in a row are strings, so the compiler won't notice two that are swapped.
 */
const phases = (...rows: [phase: string, title: string, timeline: string, deliverable: string][]) =>
  rows.map(([phase, title, timeline, deliverable]) => ({ phase, title, timeline, deliverable, status: "pending" }));

/**
 * Seventeen weeks in all, against six for applying. planFor hands out this very object, so a
 * caller that changed it would change later plans too.
 */
const building = {
  architecture: "A first version for a small group, then the whole; hosted where its data must stay.",
  feasibility_risks: "The date depends on how soon the people who decide are at hand.",
  milestones: phases(
    ["Discovery", "Agree the requirements", "3 weeks", "A confirmed scope"],
    ["Design", "Draw up the solution", "4 weeks", "A design to try"],
    ["Delivery", "Deliver the first version", "8 weeks", "A first version in use"],
    ["Handover", "Train and hand over", "2 weeks", "Everything in your hands"],
  ),
};

const applying = {
  architecture: "The House prepares the application and files it; you sign what only you can sign.",
  feasibility_risks: "The authority decides, and the date depends on how soon your papers are complete.",
  milestones: phases(
    ["Preparation", "Agree the activity and gather the papers", "2 weeks", "A complete application"],
    ["Application", "File it with the authority", "3 weeks", "The authority’s decision"],
    ["Handover", "Hand over what was granted", "1 week", "Everything in your hands, with the day of its renewal"],
  ),
};

/** How the House would go about a project. */
export const planFor = (wish: string) => (isGranted(wish) ? applying : building);
