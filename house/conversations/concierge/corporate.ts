import { UNSURE_ANSWER_TEXT } from "../../../src/chat/questions/questionDraft";
import type { QuestionRequest } from "../../../src/chat/questions/questionRequest";
import {
  asksToChangeBriefField,
  BRIEF_FIELD_CHANGE_PATTERNS,
  isExplicitNewProjectIntent,
  isGreetingOrGeneralCorporateTurn,
} from "../../../src/corporate/brief/corporateTurns";
import { asList, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { amend } from "../../corporate/officerReplies";
import { draftsOf } from "../../corporate/projects";
import { card, line, replyText } from "./markup";
import { aed, budgetIn, type Question } from "./question";
import type { Reply } from "./replyStream";

const NEEDED_BY = "When should it be in use?";
const USERS = "Who will use it?";
const COST = "What may it cost?";
const GO_ON = "Shall the blueprint be drawn up like this?";
const CONFIRMED = "Confirm & generate Project Blueprint";
const AMEND = "Amend requirements first";

const openings: Record<"timeline" | "users", QuestionRequest["questions"][number]> = {
  timeline: {
    id: "timeline",
    prompt: NEEDED_BY,
    options: ["Within three months", "Within half a year", "Next year"],
    mode: "single",
    free_text_placeholder: "Another date",
  },
  users: {
    id: "users",
    prompt: USERS,
    options: ["Our own people", "Our clients", "The public"],
    mode: "multiple",
    free_text_placeholder: "Someone else",
  },
};

const confirmation = card({
  introduction: "The brief stands as far as I know it.",
  questions: [
    {
      id: "confirm",
      prompt: GO_ON,
      options: [CONFIRMED, AMEND],
      mode: "single",
      free_text_placeholder: "What should change",
    },
  ],
});

const isAnswer = (words: string) => words.startsWith("My answers:");

/** What a card's answer says, as the page writes it below "My answers:"; "" where the choice is left to the House. */
function answerTo(question: string, told: readonly string[]): string {
  const lines = told.flatMap((words) => words.split("\n"));
  const [, answer = ""] = lines.findLast((words) => words.startsWith(`- ${question} → `))?.split(" → ") ?? [];
  return answer === UNSURE_ANSWER_TEXT ? "" : answer;
}

const ASKS =
  /\?\s*$|^(?:show|list|summari[sz]e|tell|explain|compare|(?:open|review) (?:my|the|curated)|where|which|what|who|when|why|how|do|does|is|are|can|could|will|would|should)\b/i;
/** "Can you build us a portal?" asks for nothing but the work. */
const ASKS_FOR_WORK =
  /^(?:can|could|will|would) (?:you|the House)\b.*\b(?:build|develop|create|design|deploy|source|procure|import|set up|establish|found|form|structure)\b/i;
/** The member wants the blueprint as things stand. */
const CONFIRMS =
  /\bI confirm the requirements\b|\b(?:generate|prepare|create|build|finali[sz]e) (?:the )?(?:full |complete )?(?:project )?blueprint\b/i;
const NAMES_NOTHING = /\b(?:build|start|begin|create) a new project\b/i;

const isQuestion = (words: string) => ASKS.test(words) && !ASKS_FOR_WORK.test(words);

/** "In nine months" answers when, and is no requirement. */
const DATE =
  /^(?:in|within|by|before|until|next|this)\b[^.!?]*\b(?:weeks?|months?|quarters?|years?|spring|summer|autumn|winter|january|february|march|april|may|june|july|august|september|october|november|december|20\d\d)\b/i;

/** Whether the member says something of what they want. */
const tells = (words: string) =>
  words !== "" &&
  !isAnswer(words) &&
  !isQuestion(words) &&
  !DATE.test(words) &&
  !CONFIRMS.test(words) &&
  !NAMES_NOTHING.test(words) &&
  !isExplicitNewProjectIntent(words) &&
  !isGreetingOrGeneralCorporateTurn(words);

const LONGEST_TITLE = 60;

/** "We need a trading platform. It must…" as a title: "Trading platform". */
function titleOf(wish: string): string {
  const [sentence = ""] = wish.split(/[.!?](?:\s|$)|\n/);
  const subject = sentence
    .replace(
      /^.*?\b(?:need|want|like|looking|plan\w*|build|source|set up|create|establish|deploy|structure|scope)\b(?: (?:to|for|have|build|set up|create|us|me))*/i,
      "",
    )
    .trim()
    .replace(/^(?:an?|the|our|my) /i, "");
  const [short = ""] =
    subject.length > LONGEST_TITLE ? subject.split(/ (?:via|powered by|with|for our|on|end-to-end) /) : [subject];
  const title = short.length > LONGEST_TITLE ? (short.split(",")[0] ?? "").slice(0, LONGEST_TITLE) : short;
  return title.charAt(0).toUpperCase() + title.slice(1);
}

const design = {
  architecture: "A first version for a small group, then the whole; hosted where its data must stay.",
  feasibility_risks: "The date depends on how soon the people who decide are at hand.",
  milestones: [
    ["Discovery", "Agree the requirements", "3 weeks", "A confirmed scope"],
    ["Design", "Draw up the solution", "4 weeks", "A design to try"],
    ["Delivery", "Deliver the first version", "8 weeks", "A first version in use"],
    ["Handover", "Train and hand over", "2 weeks", "Everything in your hands"],
  ].map(([phase, title, timeline, deliverable]) => ({ phase, title, timeline, deliverable, status: "pending" })),
};

/** The blueprint on the member's screen, as the House has it. */
const blueprintOf = ({ store, speaker: { seat }, blueprintTitle }: Question): ReplyRecord =>
  (blueprintTitle && draftsOf(store, seat).find(({ blueprint }) => blueprint.title === blueprintTitle)?.blueprint) ||
  {};

/** "About 2 million" says what it may cost and nothing else. */
const isPrice = (words: string) => budgetIn(words) !== undefined && words.split(/\s+/).length < 7;

/** What the member asks for, also beside a card's options. */
const requirementsIn = (told: readonly string[], wish: string): string[] =>
  told
    .flatMap((words) => (isAnswer(words) ? answerTo(GO_ON, [words]).split("; ") : tells(words) ? [words] : []))
    .filter((words) => words && words !== CONFIRMED && words !== AMEND && (words === wish || !isPrice(words)));

const estimateFor = (budget: string) =>
  budget ? `Up to ${budget}, subject to the House's formal quotation` : "Subject to the House's formal quotation";

/** A change to a blueprint that has been drawn up. */
function changeBlueprint(blueprint: ReplyRecord, words: string): Reply {
  const price = budgetIn(words);
  if (price === undefined) return amend(blueprint, words);
  const budget = aed(price);
  const brief = { ...blueprint, budget, indicative_estimate: estimateFor(budget) };
  return { text: replyText(`The blueprint now allows for ${budget}.`, line("BRIEF", brief)) };
}

/**
 * The Private Office: a few questions, a brief from the answers, and a blueprint once the member confirms it. A question
 * of the member's changes nothing of it.
 */
export function aboutCompany(question: Question): Reply | undefined {
  const { words, told } = question;
  if (/\bthank/i.test(words)) return { text: "With pleasure. The Private Office is here when you need it." };
  const isGreeting = words !== "" && isGreetingOrGeneralCorporateTurn(words);
  if (!words || (!isGreeting && isQuestion(words))) return undefined;
  const known = blueprintOf(question);
  const wish = asText(known.objective) || told.find(tells);
  if (!wish || isGreeting || NAMES_NOTHING.test(words)) {
    return {
      text: "The Private Office builds software, forms companies and sources for its members. What have you in mind?",
    };
  }
  if (answerTo(GO_ON, [words]) === AMEND) return { text: "What should change?" };

  const isConfirmed = CONFIRMS.test(words) || answerTo(GO_ON, told).startsWith(CONFIRMED);
  const isDrawnUp = asList(known.milestones).length > 0;
  const asksToChange = Object.keys(BRIEF_FIELD_CHANGE_PATTERNS).some((field) => asksToChangeBriefField(words, field));
  if (known.objective && !isAnswer(words) && !CONFIRMS.test(words) && (isDrawnUp || asksToChange)) {
    return changeBlueprint(known, words);
  }

  /** What was said last counts, but the blueprint may have changed since the messages before. */
  const latest = (find: (told: readonly string[]) => string | undefined, field: string) =>
    find([words]) || asText(known[field]) || find(told) || "";
  const timeline = latest((said) => answerTo(NEEDED_BY, said) || said.findLast((each) => DATE.test(each)), "timeline");
  const users = latest((said) => answerTo(USERS, said), "users");
  if (!timeline && !isConfirmed && !told.some(isAnswer) && told.filter(tells).length < 2) {
    const questions = users ? [openings.timeline] : [openings.timeline, openings.users];
    const opening = `That is work the Private Office takes on. ${users ? "One answer" : "Two answers"} will shape the brief.`;
    return { text: replyText(opening, card({ introduction: "Before the brief is written:", questions })) };
  }

  const budget = latest((said) => {
    const price = said.map((each) => budgetIn(each)).findLast((amount) => amount !== undefined);
    return price === undefined ? "" : aed(price);
  }, "budget");
  const requirements = [...asList(known.confirmed_requirements).map(asText), ...requirementsIn(told, wish)];
  const brief = {
    title: known.objective ? known.title : titleOf(wish),
    ...{ objective: wish, timeline, users, budget },
    confirmed_requirements: [...new Set(requirements)],
    unanswered_questions: [!timeline && NEEDED_BY, !budget && COST].filter(Boolean),
  };
  if (isConfirmed) {
    const indicative_estimate = estimateFor(budget);
    const blueprint = line("BRIEF", { ...brief, workflow_stage: "blueprint", ...design, indicative_estimate });
    return {
      text: replyText("Here is your blueprint. Change any part of it, then submit it to the House.", blueprint),
    };
  }
  if (!budget) {
    const open = line("BRIEF", { ...brief, workflow_stage: "requirements" });
    return { text: replyText(`Thank you. This is a first brief. ${COST}`, open) };
  }
  const complete = line("BRIEF", { ...brief, workflow_stage: "confirmation" });
  return {
    text: replyText("That completes the brief. Say what should change, or confirm it.", complete, confirmation),
  };
}

/** What its records don't tell. */
export const aboutOtherwise = ({ words }: Question): Reply => ({
  text: /\b(costs?|prices?|fees?|charges?)\b/i.test(words)
    ? "The House names its price in a quotation, which follows once you have submitted the project."
    : "On that I would rather not guess; ask to speak with someone, and I tell the Desk. Your brief stays as it is.",
});
