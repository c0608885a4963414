import { isCorporateServicesPrompt } from "../../../src/chat/intents/corporateServicesPrompt";
import { ordersIn } from "../../../src/chat/intents/ownOrders";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { UNSURE_ANSWER_TEXT } from "../../../src/chat/questions/questionDraft";
import type { QuestionRequest } from "../../../src/chat/questions/questionRequest";
import { isGreetingOrGeneralCorporateTurn, newProjectIn } from "../../../src/corporate/brief/corporateTurns";
import { asList, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { ASKING, PLAIN_AUXILIARY, PRONOUN } from "../../../src/ui/formats/closedClasses";
import { type Amendment, accepted, amended, amendedReply } from "../../corporate/blueprintOrders";
import { draftsOf } from "../../corporate/projects";
import { costIn, estimateFor, isDate, isPrice, TIMES } from "../../corporate/projectTerms";
import { courtesyFor, isGoAhead, isHello, isNo, isYes, SMALL_TALK } from "./courtesies";
import { card, line, nextQuestions, replyText } from "./markup";
import { speaksOfBills } from "./officeRecords";
import { leaveToDesk, matterIn } from "./people";
import { isGranted, planFor, questionFor, titleOf } from "./projectKinds";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const NEEDED_BY = "When do you need it?";
const COST = "What may it cost?";
const SHALL_IT_BE = "Shall this be a project of the Private Office?";
const GO_ON = "Shall the blueprint be drawn up like this?";
const OR_CONFIRM = "Say what should change, or confirm it.";
const WELCOME =
  "The Private Office builds software, forms companies and sources for its members. What have you in mind?";
const CONFIRMED = "Confirm & generate Project Blueprint";
const AMEND = "Amend requirements first";

const timelineQuestion: QuestionRequest["questions"][number] = {
  id: "timeline",
  prompt: NEEDED_BY,
  options: ["Within three months", "Within half a year", "Next year"],
  mode: "single",
  free_text_placeholder: "Another date",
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
function answerTo(question: string, words: string): string {
  const [, answer = ""] =
    words
      .split("\n")
      .find((each) => each.startsWith(`- ${question} → `))
      ?.split(" → ") ?? [];
  return answer === UNSURE_ANSWER_TEXT ? "" : answer;
}

const ASKS = new RegExp(
  String.raw`\?\s*$|^(?:show|list|summari[sz]e|tell|explain|compare|(?:open|review) (?:my|the|curated)|${ASKING}|do|does|is|are|can|could|will|would|should)\b`,
  "i",
);
const WORK = String.raw`(?:architect|automate|build|create|deploy|design|develop|digiti[sz]e|establish|expand|export|form|found|import|incorporate|launch|modernise|open|procure|register|replace|scope|set up|source|structure)\b`;
const DOES_WORK = new RegExp(String.raw`\b${WORK}`, "i");
/** "Can you build us a portal?" and "Could you get us two visas?" ask for nothing but the work. */
const asksForWork = (words: string) =>
  /^(?:can|could|will|would) (?:you|the House)\b/i.test(words) && (DOES_WORK.test(words) || isGranted(words));
const isQuestion = (words: string) => ASKS.test(words) && !asksForWork(words);

/** "We need an ERP", "I would like to open a branch", "Set up a holding". */
const BEGINS_PROJECT = new RegExp(
  [
    `^(?:(?:please|let us|let’s|let's|help (?:us|me)(?: to)?) )*${WORK}`,
    String.raw`\b(?:need|want|like|plan(?:ning)?|looking|hope|wish) to ${WORK}`,
    String.raw`\b(?:need|want|like|looking for)(?: to have)? (?:an?|some|our own|new|more|\d+|two|three|four|five|six)\b(?!.*\b(?:call|copy|invoice|receipt|refund)\b)`,
  ].join("|"),
  "i",
);
const beginsProject = (words: string) =>
  BEGINS_PROJECT.test(withoutRefusals(words)) || asksForWork(words) || newProjectIn(words) === "described";

const TOLD_ABOUT = new RegExp(`^(?:${PRONOUN}|the|my|our|an?)\\b|\\b(?:${PLAIN_AUXILIARY})\\b`, "i");
/** "Renew our trade license" asks for a service of the House; "our trade license cost a fortune" doesn't. */
const asksForService = (words: string) =>
  (isCorporateServicesPrompt(withoutRefusals(words)) || isGranted(withoutRefusals(words))) &&
  (/^(?:i|we)\b.*\b(?:want|need|like)\b/i.test(words) || !TOLD_ABOUT.test(words));

const CONFIRMS =
  /^(?:go|start|begin)$|^(?:i )?(?:confirm(?:ed)?|submit)(?: (?:it|that|the (?:brief|requirements|blueprint)\b.*))?$|^(?:generate|prepare|create|build|finali[sz]e|draw up) (?:the )?(?:full |complete )?(?:project )?blueprint(?: now| with .*)?$/i;
const confirms = (words: string) =>
  isGoAhead(words) ||
  answerTo(GO_ON, words).startsWith(CONFIRMED) ||
  ordersIn(words).some((order) => CONFIRMS.test(order));

/** "Looks good", "that's fine" */
const IS_RIGHT =
  /^(?!.*\bnot\b)(?:\w+,? )?(?:(?:looks?|sounds?|is|that['’]?s|it['’]?s|all) (?:\w+ )?)?(?:good|great|perfect|fine|right|correct)\b(?: to me)?/i;

const namesNothing = (words: string) =>
  newProjectIn(words) === "alone" ||
  (/\b(?:build|start|begin|create) a new project\b/i.test(words) && newProjectIn(words) !== "described");
const asksNothing = (words: string) => namesNothing(words) || isHello(words) || isGreetingOrGeneralCorporateTurn(words);

const THANKS = /^\W*(?:many )?thank/i;
const courtesyIn = (words: string) => courtesyFor(THANKS.test(words) ? "thanks" : words);

/** "An ERP for three clinics, live by the end of March." */
const DATE_IN_WISH = new RegExp(
  String.raw`\b(?:in|within|by|before) (?:(?:an?|the|next|end|of|half|\d+|two|three|four|five|six|nine|twelve) )*${TIMES}\b`,
  "i",
);

/** Whether the words may say something of what the member wants: "call me" and "I paid yesterday" don't. */
const tells = (words: string) =>
  !(isAnswer(words) || isQuestion(words) || isDate(words) || confirms(words) || asksNothing(words)) &&
  !(courtesyIn(words) || speaksOfBills(words) || ordersIn(words).some((order) => matterIn(order)?.index === 0));

/** All that the member tells before their first answer belongs to their wish, unless it begins another. */
function wishAfter(wish: ReplyRecord, words: string): ReplyRecord | undefined {
  const parts = asList(wish.confirmed_requirements).map(asText);
  const begins = beginsProject(words) || (parts.length === 0 && asksForService(words));
  if (!tells(words) || !(begins || parts.length > 0)) return undefined;
  const isNew = begins && parts.length < 2 && !/\balso\b/i.test(words);
  const told = isNew ? [words] : [...parts, words];
  const objective = told.join(", ").replace(/[.!?]+(?=, )/g, "");
  // "The clinic closes in May" doesn't say when they need it.
  const said = begins || !TOLD_ABOUT.test(words) ? words : "";
  const { timeline, budget } = isNew ? {} : wish;
  return {
    ...{ title: titleOf(objective), objective, confirmed_requirements: told },
    ...{ timeline: DATE_IN_WISH.exec(said)?.[0] ?? timeline, budget: costIn(said) || budget },
  };
}

const CHOICE = new RegExp(`^(?:${CONFIRMED}|${AMEND})(?:; )?`);
const isDrawnUp = ({ milestones }: ReplyRecord) => asList(milestones).length > 0;

/** An order changes a project, also once its blueprint is drawn up; until then, so does what answers the House. */
function changeOf(project: ReplyRecord, words: string): Amendment | undefined {
  const written = answerTo(GO_ON, words).replace(CHOICE, "");
  if (!project.objective || (isAnswer(words) && !written)) return undefined;
  const isTold = written || isDate(words) || isPrice(words, asText(project.objective));
  return isTold && !isDrawnUp(project) ? accepted(project, written || words, words) : amended(project, words);
}

/**
 * A project after one more message: a wish until the member answers the first question, then a brief, and a blueprint
 * once they confirm that. Undefined where the message says nothing of it.
 */
function projectAfter(project: ReplyRecord, words: string, change = changeOf(project, words)): ReplyRecord | undefined {
  const { workflow_stage: stage, objective } = project;
  const isConfirmed = confirms(words) && (!change || isAnswer(words));
  const isAnswered = objective && (isConfirmed || isAnswer(words));
  const next = change?.blueprint ?? (isAnswered ? project : stage ? undefined : wishAfter(project, words));
  if (!next) return undefined;

  const wish = asText(next.objective);
  const asks = questionFor(wish);
  const [timeline, budget] = [answerTo(NEEDED_BY, words) || asText(next.timeline), asText(next.budget)];
  const told = { ...next, timeline, [asks.id]: answerTo(asks.prompt, words) || asText(next[asks.id]) };
  // "I need a haircut by Friday" says when, and may be no project all the same.
  if (!stage && !isAnswered && !(timeline && (change || newProjectIn(words) === "described"))) return told;

  const brief = { ...told, unanswered_questions: [!timeline && NEEDED_BY, !budget && COST].filter(Boolean) };
  if (isConfirmed && (stage === "confirmation" || /\bblueprint\b/i.test(words))) {
    const plan = { ...planFor(wish), indicative_estimate: estimateFor(budget) };
    return { ...brief, workflow_stage: "blueprint", ...plan };
  }
  return { ...brief, workflow_stage: budget || isConfirmed ? "confirmation" : "requirements" };
}

/** The blueprint on the member's screen, as the House has it; else what they have told so far. */
function projectOf({ store, speaker: { seat }, blueprintTitle, told }: Question): ReplyRecord {
  const draft = blueprintTitle && draftsOf(store, seat).find(({ blueprint }) => blueprint.title === blueprintTitle);
  if (draft) return { workflow_stage: "requirements", ...draft.blueprint };
  return told
    .slice(0, -1)
    .reduce<ReplyRecord>(
      (project, words) => projectAfter(project, words) ?? (isNo(words) && !project.workflow_stage ? {} : project),
      {},
    );
}

/** Asks what shapes the brief of a wish. */
function askAbout({ objective, timeline, confirmed_requirements }: ReplyRecord, opening: string): Reply {
  const questions = [...(timeline ? [] : [timelineQuestion]), questionFor(asText(objective))];
  const answers = questions.length === 1 ? "One answer" : "Two answers";
  const grown = asList(confirmed_requirements).length > 1 ? ` So far it reads: “${objective}”.` : "";
  const text = `${opening} ${answers} will shape the brief.${grown}`;
  return { text: replyText(text, card({ introduction: "Before the brief is written:", questions })) };
}

/** The project as it stands, with what is still to be answered or confirmed. */
function shown(project: ReplyRecord): Reply {
  const { workflow_stage: stage, timeline, budget } = project;
  if (!stage) return askAbout(project, SHALL_IT_BE);
  const brief = line("BRIEF", project);
  if (stage === "blueprint") {
    return { text: replyText("Here is your blueprint. Change any part of it, then submit it to the House.", brief) };
  }
  const asks = questionFor(asText(project.objective));
  const answers = Object.entries({ [asks.prompt]: project[asks.id], [NEEDED_BY]: timeline, [COST]: budget });
  const told = answers.flatMap(([asked, answer]) => (answer ? `${asked} ${answer}` : []));
  const points = [...asList(project.confirmed_requirements), ...told].map((point) => `- ${point}`).join("\n");
  const text = `${budget ? "That completes the brief" : "Thank you. The brief says so far"}:\n\n${points}`;
  return stage === "confirmation"
    ? { text: replyText(`${text}\n\n${OR_CONFIRM}`, brief, confirmation) }
    : { text: replyText(`${text}\n\n${COST}`, brief) };
}

const SHALL_IT_GO_IN = /^Shall “(.+)” go into the blueprint\?/s;
const WHAT_CHANGES = "What should change?";

/** The Private Office: a few questions, a brief from the answers, and a blueprint once the member confirms it. */
export function aboutCompany(question: Question): Reply | undefined {
  const { answered } = question;
  const project = projectOf(question);
  const isAgreed = isYes(question.words.replace(IS_RIGHT, "Yes"));
  const [asked, offered] = SHALL_IT_GO_IN.exec(answered) ?? (answered.includes(OR_CONFIRM) ? [OR_CONFIRM] : []);
  // The page takes no brief from the answer to an "ok".
  if (asked && isAgreed && isGreetingOrGeneralCorporateTurn(question.words)) {
    return { text: replyText(`${asked} A “yes” does it.`, nextQuestions("Yes please")) };
  }
  // "5000" may be anything, but not as the answer to what it may cost.
  const isCost = answered.trim().endsWith(COST) && !isDate(question.words);
  const said = isCost ? question.words.replace(/\d[\d.,]{2,}$/, "AED $&") : question.words;
  const words = asked && isAgreed ? "Go ahead" : said;
  if (answerTo(GO_ON, words) === AMEND) return { text: WHAT_CHANGES };

  const isAdded = isAgreed || /^\W*(?:yes\W+)?(?:please )?(?:add|include|put) (?:it|that|this)\b/i.test(words);
  const wanted = offered && isAdded ? offered : answered === WHAT_CHANGES && tells(words) && words;
  const change = wanted ? accepted(project, wanted, words) : changeOf(project, words);
  if (change && (isDrawnUp(project) || change.done.length === 0)) return amendedReply(change);
  if (isDrawnUp(project) && confirms(words)) {
    return { text: "The blueprint is drawn up. “SUBMIT TO THE HOUSE” below it hands it over." };
  }
  const next = projectAfter(project, words, change);
  if (next) return shown(next);
  if (answered.startsWith(SHALL_IT_BE) && isAgreed) return askAbout(project, "Good.");
  if (project.workflow_stage && namesNothing(words)) {
    return { text: "Each project has a conversation of its own: a new chat begins the next." };
  }
  const text = courtesyIn(words) ?? (words && (confirms(words) || asksNothing(words)) ? WELCOME : undefined);
  return text ? { text } : undefined;
}

/** What its records don't tell. */
export function aboutOtherwise(question: Question): Reply {
  const { words, answered, blueprintTitle } = question;
  const project = projectOf(question);
  // "Can we add a blog?" asks for it, too; "send me the contract" is for the Desk.
  const mayBelong = isQuestion(words)
    ? amended(project, words, "")
    : TOLD_ABOUT.test(words) || !/\b(?:me|my)\b/i.test(words);
  const isForDesk = SMALL_TALK.test(words) || matterIn(words) || answered.startsWith("Shall I tell the Desk");
  if (blueprintTitle && mayBelong && !isForDesk) return { text: `Shall “${words}” go into the blueprint?` };
  if (/\b(costs?|prices?|fees?|charges?)\b/i.test(words)) {
    return { text: "The House names its price in a quotation, which follows once you have submitted the project." };
  }
  const brief = project.objective ? " Your brief stays as it is." : "";
  return SMALL_TALK.test(words) ? { text: `There I am of little use.${brief}` } : leaveToDesk(question, brief);
}
