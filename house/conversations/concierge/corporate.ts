import { isGreetingOrGeneralCorporateTurn } from "../../../src/corporate/brief/corporateTurns";
import { card, line, replyText } from "./markup";
import { aed, budgetIn, type Question } from "./question";
import type { Reply } from "./replyStream";

const PROJECT =
  /\b(build|project|software|app|platform|portal|company|licen[cs]e|structur|procure|import|market entry)/i;
const NEEDED_BY = "When should it be in use?";
const USERS = "Who will use it?";
const GO_ON = "Shall the blueprint be drawn up like this?";
const CONFIRMED = "Confirm & generate Project Blueprint";
const AMEND = "Amend requirements first";

const firstQuestions = card({
  introduction: "Before the brief is written:",
  questions: [
    {
      id: "timeline",
      prompt: NEEDED_BY,
      options: ["Within three months", "Within half a year", "Next year"],
      mode: "single",
      free_text_placeholder: "Another date",
    },
    {
      id: "users",
      prompt: USERS,
      options: ["Our own people", "Our clients", "The public"],
      mode: "multiple",
      free_text_placeholder: "Someone else",
    },
  ],
});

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

/** What a card's answer says, as the page writes it below "My answers:". */
const answerTo = (question: string, told: readonly string[]) =>
  told
    .flatMap((words) => words.split("\n"))
    .findLast((words) => words.startsWith(`- ${question} → `))
    ?.split(" → ")[1] ?? "";

/** "We need a trading platform. It must…" as a title: "Trading platform". */
function titleOf(wish: string): string {
  const [sentence = ""] = wish.split(/[.!?\n]/);
  const subject = sentence.replace(
    /^.*?\b(?:need|want|like|looking|plan\w*|build|set up|create)\b(?: (?:to|for|have|build|set up|create|us|me))*(?: (?:an?|the|our|my))? /i,
    "",
  );
  return `${subject.charAt(0).toUpperCase()}${subject.slice(1, 60)}`.trim();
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

const isAnswer = (words: string) => words.startsWith("My answers:");
/** "It must suit the whole company" is no new project, but "We need a company" is. */
const isWish = (words: string) =>
  PROJECT.test(words) && !isAnswer(words) && !/^(?:it|the|they|that|this)\b/i.test(words);

/** What the member has asked for since they named the project, also beside a card's options. */
function requirementsIn([wish = "", ...since]: readonly string[]): string[] {
  const added = since.flatMap((words) => {
    if (isAnswer(words)) return answerTo(GO_ON, [words]).split("; ");
    return budgetIn(words) === undefined && !isGreetingOrGeneralCorporateTurn(words) ? [words] : [];
  });
  return [wish, ...added.filter((words) => words && words !== CONFIRMED && words !== AMEND)];
}

/** The Private Office: two questions, a brief from the answers, and a blueprint once the member confirms it. */
export function aboutCompany({ corporate, words, told }: Question): Reply | undefined {
  if (!corporate) return undefined;
  const wish = told.findLast(isWish);
  const since = wish ? told.slice(told.lastIndexOf(wish)) : [];
  const timeline = answerTo(NEEDED_BY, since);
  if (!wish || isGreetingOrGeneralCorporateTurn(words)) {
    return {
      text: "The Private Office builds software, forms companies and sources for its members. What have you in mind?",
    };
  }
  if (!timeline) {
    return {
      text: replyText("That is work the Private Office takes on. Two answers will shape the brief.", firstQuestions),
    };
  }
  if (isAnswer(words) && answerTo(GO_ON, [words]) === AMEND) return { text: "What should change?" };

  const price = since.map(budgetIn).findLast((amount) => amount !== undefined);
  const isConfirmed = answerTo(GO_ON, since).startsWith(CONFIRMED);
  const brief = {
    title: titleOf(wish),
    objective: wish,
    timeline,
    users: answerTo(USERS, since),
    budget: price === undefined ? "" : aed(price),
    confirmed_requirements: requirementsIn(since),
  };
  if (price === undefined) {
    const open = { ...brief, workflow_stage: "requirements", unanswered_questions: ["What may it cost?"] };
    return { text: replyText("Thank you. This is a first brief. What may it cost?", line("BRIEF", open)) };
  }
  if (!isConfirmed) {
    const known = line("BRIEF", { ...brief, workflow_stage: "confirmation" });
    return { text: replyText("That completes the brief. Say what should change, or confirm it.", known, confirmation) };
  }
  const indicative_estimate = `Up to ${aed(price)}, subject to the House's formal quotation`;
  const blueprint = line("BRIEF", { ...brief, workflow_stage: "blueprint", ...design, indicative_estimate });
  return { text: replyText("Here is your blueprint. Change any part of it, then submit it to the House.", blueprint) };
}
