import { isCorporateServicesPrompt } from "../../../src/chat/intents/corporateServicesPrompt";
import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { ordersIn } from "../../../src/chat/intents/ownOrders";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { phrases, wholeWords } from "../../../src/chat/intents/wholeWords";
import { UNSURE_ANSWER_TEXT } from "../../../src/chat/questions/questionDraft";
import type { QuestionRequest } from "../../../src/chat/questions/questionRequest";
import { isGreetingOrGeneralCorporateTurn, newProjectIn } from "../../../src/corporate/brief/corporateTurns";
import { asList, asText, parsedRecord, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { ASKING, PLAIN_AUXILIARY, PRONOUN } from "../../../src/ui/formats/closedClasses";
import { type Amendment, accepted, amended, amendedReply } from "../../corporate/blueprintOrders";
import { draftsOf, type Project, projectsOf } from "../../corporate/projects";
import { costIn, TIMES, termsIn } from "../../corporate/projectTerms";
import { readMessages } from "../conversations";
import { courtesyFor, isGoAhead, isHello, isNo, isYes, SMALL_TALK } from "./courtesies";
import { card, line, nextQuestions, replyText } from "./markup";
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
const HOW_TO_SUBMIT = "“Open it” shows the blueprint, and “SUBMIT TO THE HOUSE” below hands it over.";
const SUBMIT = "Submit it";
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

const LEFT_OPEN = "to be agreed";
/** What an answer says, as the page writes it below "My answers:" and the House in a brief. */
function answerTo(question: string, text: string, otherwise: unknown = ""): string {
  const opening = `- ${question} → `;
  const answer = text.split("\n").find((each) => each.startsWith(opening)) ?? "";
  return answer.slice(opening.length).replace(UNSURE_ANSWER_TEXT, LEFT_OPEN) || asText(otherwise);
}

const WORK = phrases`
  architect | automate | build | create | deploy | design | develop | digiti[sz]e | establish | expand | export | form | found | import |
  incorporate | launch | modernise | open | prepare | procure | register | replace | scope | set up | source | start | structure |
  find(?=( (?!(my | our | the | from)\b)\S+){0,5} (supplier | manufacturer | vendor)s?\b)
`;
const DOES_WORK = wholeWords`${WORK}`;
/** "Can you build us a portal?" and "Could you get us two visas?" ask for nothing but the work. */
const asksForWork = (words: string) =>
  /^(?:can|could|will|would) (?:you|the House)\b/i.test(words) && (DOES_WORK.test(words) || isGranted(words));

const ASKS = /^(?:show|list|tell|(?:open|review) (?:my|the|curated)|can|could|will|would|should)\b/i;
const isAsking = (words: string) => (isQuestion(words) || ASKS.test(words)) && !asksForWork(words);

/** "We need an ERP", "I would like to open a branch", "Set up a holding", "A website for my bakery". */
const BEGINS_PROJECT = wholeWords`
  ^((please | let us | let's | help (us | me)( to)?) )*(${WORK})(?= (?!(it | this | that)\b)\w) |
  (need | want | like | plan(ning)? | looking | hope | wish) to (${WORK}) | ^an? .+ for (my | our) |
  (needs? | want | like | looking for)( to have)? (an? | some | our own | new | more | \d+ | two | three | four | five | six)
    (?!.* (call | copy | invoice | receipt | refund)\b)
`;
const TOLD_ABOUT = new RegExp(`^(?:${PRONOUN}|the|my|our|an?)\\b|\\b(?:${PLAIN_AUXILIARY})\\b`, "i");

function beginsProject(words: string): boolean {
  if (asksForWork(words) || newProjectIn(words) === "described") return true;
  const wanted = withoutRefusals(words);
  // "Renew our trade license" asks for a service of the House; "our trade license cost a fortune" doesn't.
  const isWish = /^(?:i|we)\b.*\b(?:want|need|like)\b/i.test(words) || !TOLD_ABOUT.test(words);
  return BEGINS_PROJECT.test(wanted) || (isWish && (isCorporateServicesPrompt(wanted) || isGranted(wanted)));
}

const CONFIRMS = wholeWords`
  ^(go | start | begin | (i )?confirm(ed)? | submit | generate | prepare | create | build | finali[sz]e | draw( it)? up)( (it | that |
    ((the | full | complete | project) )*(brief | requirements | blueprint)\b.*))?$
`;

/** "Looks good", "that's fine" */
const IS_RIGHT =
  /^(?!.*\bnot\b)(?:\w+,? )?(?:(?:looks?|sounds?|is|that['’]?s|it['’]?s|all) (?:\w+ )?)?(?:good|great|perfect|fine|right|correct)\b(?: to me)?/i;

const SUBMITTING = phrases`
  (please )?(send | submit)( (it | this | that))?( (off | in | over | now | please | to (you | (the )?(house | desk))))*(?=\W*$)
`;
const SUBMITS = new RegExp(String.raw`\b${SUBMITTING}`, "i");
const submittingAfter = (sign: string) => new RegExp(String.raw`(?:${sign})(?:\s+(?:and|then))*\s+${SUBMITTING}`, "i");
const THEN_SUBMITS = submittingAfter("[.,;!]");
/** "Add a blog and submit it"; but in "a form that guests fill in and send" nobody hands over the brief. */
const AND_SUBMITS = submittingAfter(String.raw`[.,;!]|(?<!\b(?:that|${ASKING})\b.*)\s(?:and|then)`);
const NO_CHANGES = /^(?:(?:more )?changes|i['’]?m happy(?: with (?:it|that|this))?)\b/i;
/** "Yes, that's fine, send it", "No changes, submit it": this hands the brief over, and says no more. */
function submits(words: string): boolean {
  const said = ordersIn(words).join(". ");
  const before = said.replace(SUBMITS, "").replace(NO_CHANGES, "").replace(IS_RIGHT, "Yes");
  return SUBMITS.test(said) && !isNo(before) && (!/\w/.test(before) || courtesyIn(before) !== undefined);
}

const confirms = (words: string) =>
  isGoAhead(words) ||
  answerTo(GO_ON, words).startsWith(CONFIRMED) ||
  ordersIn(words.replace(THEN_SUBMITS, "")).some((order) => CONFIRMS.test(order));

const UNSURE = /^\W*(?:(?:i['’]?m |i am )?not sure|no idea|i (?:don['’]?t|do not) know)(?: yet)?\W*$/i;

const namesNothing = (words: string) =>
  newProjectIn(words) === "alone" || /\bto (?:build|start|begin|create) a new project\b/i.test(words);
const asksNothing = (words: string) => namesNothing(words) || isHello(words) || isGreetingOrGeneralCorporateTurn(words);

const courtesyIn = (words: string) => courtesyFor(words.replace(/^\W*(?:many )?thank.*/is, "thanks"));

/** "An ERP for three clinics, live by the end of March." */
const DATE_IN_WISH = wholeWords`
  (in | within | by | before) ((an? | the | next | end | of | half | \d+ | two | three | four | five | six | nine | twelve) )*${TIMES}
`;

/** Whether the words may say something of what the member wants. */
const tells = (words: string) => !(isAnswer(words) || isAsking(words) || asksNothing(words) || courtesyIn(words));

/** Each project has a title of its own ("Holding company 2"); one that was declined may begin anew under its old one. */
function ownTitle({ store, speaker, knowsProjects, blueprintTitle }: Question, title: string): string {
  const others = projectsOf(store, speaker.seat).filter(
    ({ status, blueprint }) => status !== "declined" && blueprint.title !== blueprintTitle,
  );
  const taken = knowsProjects ? others.map(({ blueprint }) => asText(blueprint.title).toLowerCase()) : [];
  let own = title;
  for (let count = 2; taken.includes(own.toLowerCase()); count += 1) own = `${title} ${count}`;
  return own;
}

function begun(question: Question, objective: string): ReplyRecord {
  // "A licence, it expires in March" doesn't say when they need it.
  const clauses = objective.split(", ").filter((clause, at) => at === 0 || !TOLD_ABOUT.test(clause));
  const [timeline = ""] = DATE_IN_WISH.exec(clauses.join(", ")) ?? [];
  const budget = costIn(clauses.join(", "));
  const title = ownTitle(question, titleOf(objective));
  return { title, objective, confirmed_requirements: [objective], timeline, budget };
}

const SHAPE_BRIEF = "Your answers will shape its brief:";
const WISH_SHOWN = new RegExp(`${SHAPE_BRIEF} “(.+)”`, "s");
const BRIEF_SHOWN = /^(?:Thank you|That completes)[^\n]* brief[^\n]*\n\n- (.+?)\n\n/s;

/** The page keeps with each reply which project the conversation is about, once that is saved, and has it on screen. */
const keepsProject = ({ store, conversation }: Question) => {
  const { messages } = readMessages(store, conversation, { limit: 20 });
  return messages.some(({ context }) => parsedRecord(context).project);
};

/**
 * The blueprint on the member's screen, or that of what the House showed last, for one that was just written may not be
 * kept yet. What the member has put aside, submitted or discarded isn't on screen: their next wish is another one.
 */
function projectOf(question: Question): ReplyRecord {
  const { store, speaker, blueprintTitle, openProject, answers } = question;
  const { seat } = speaker;
  const at = answers.findLastIndex((each) => WISH_SHOWN.test(each) || BRIEF_SHOWN.test(each));
  const [last = "", next = ""] = answers.slice(at);
  if (!blueprintTitle && BRIEF_SHOWN.test(last) && keepsProject(question)) return {};
  const points = BRIEF_SHOWN.exec(last)?.[1]?.split("\n- ") ?? [];
  const told = ({ blueprint }: Project) => pointsOf(blueprint).filter((point) => points.includes(point)).length;
  // Of several with one name, the one that this conversation has told most of.
  const [draft] = draftsOf(store, seat)
    .filter(({ id, blueprint: { title, objective } }) => {
      if (openProject) return id === openProject;
      return blueprintTitle ? title === blueprintTitle : objective && objective === points[0];
    })
    .sort((one, other) => told(other) - told(one));
  if (draft?.blueprint.objective) return { workflow_stage: "requirements", ...draft.blueprint };
  const [, wish = ""] = WISH_SHOWN.exec(last) ?? [];
  // Beside the empty draft of "+ NEW PROJECT", a brief that was shown before is another's.
  if (draft || !points[0]) return wish && !next.startsWith("As you wish") ? begun(question, wish) : {};
  const confirmed_requirements = points.filter((point) => !point.includes("? → "));
  const workflow_stage = last.includes(OR_CONFIRM) ? "confirmation" : "requirements";
  return withAnswers({ ...begun(question, points[0]), confirmed_requirements, workflow_stage }, last);
}

/** What the House shows of a brief. */
function pointsOf(project: ReplyRecord): string[] {
  const asked = questionFor(asText(project.objective));
  const answers = { [asked.prompt]: project[asked.id], [NEEDED_BY]: project.timeline, [COST]: project.budget };
  const told = Object.entries(answers).flatMap(([question, answer]) => (answer ? `${question} → ${answer}` : []));
  return [...asList(project.confirmed_requirements).map(String), ...told];
}

function withAnswers(project: ReplyRecord, text: string): ReplyRecord {
  const asked = questionFor(asText(project.objective));
  return {
    ...project,
    timeline: answerTo(NEEDED_BY, text, project.timeline),
    budget: answerTo(COST, text, project.budget),
    [asked.id]: answerTo(asked.prompt, text, project[asked.id]),
  };
}

/** "No, an app for my gym", "Sorry, I meant a website"; but not "no ads, please". */
const CORRECTING = /^(?:(?:no(?=,| (?:an?|i|sorry|wait)\b)|oh|wait|sorry|actually|i (?:mean|meant)|make it)\b\W*)+/i;

/** The wish that a message begins. What is told below its card belongs to it, too, unless it corrects it. */
function wishIn(question: Question, project: ReplyRecord, words: string): ReplyRecord | undefined {
  if (!tells(words)) return undefined;
  const wish = words.replace(CORRECTING, "");
  const isCorrected = wish !== words;
  const isAnother = isCorrected || newProjectIn(words) === "described" || !WISH_SHOWN.test(question.answered);
  if (isAnother && beginsProject(isCorrected ? `I need ${wish}` : words)) return begun(question, wish);
  const told = [...new Set([project.objective, words])].join(", ");
  return project.objective ? begun(question, told.replace(/[.!?]+(?=, )/g, "")) : undefined;
}

/** Asks what shapes the brief of a wish. */
function askAbout({ objective, timeline }: ReplyRecord, opening = SHALL_IT_BE): Reply {
  const questions = [...(timeline ? [] : [timelineQuestion]), questionFor(asText(objective))];
  const text = `${opening} ${SHAPE_BRIEF} “${objective}”.`;
  return { text: replyText(text, card({ introduction: "Before the brief is written:", questions })) };
}

/** The brief as it stands, with what is still to be answered or confirmed; the blueprint once it is confirmed. */
function written(project: ReplyRecord, words = ""): Reply {
  const { objective, timeline, budget } = project;
  const unanswered_questions = [timeline ? "" : NEEDED_BY, budget ? "" : COST].filter(Boolean);
  const [open] = unanswered_questions;
  const brief = { ...project, unanswered_questions, workflow_stage: "requirements" };
  if (confirms(words) && (project.workflow_stage === "confirmation" || /\bblueprint\b/i.test(words))) {
    const plan = { ...planFor(asText(objective)), indicative_estimate: "Subject to the House's formal quotation" };
    const told = "Here is your blueprint: “open it” shows it. Change any part of it, then submit it to the House.";
    return { text: replyText(told, line("BRIEF", { ...brief, workflow_stage: "blueprint", ...plan })) };
  }
  const points = pointsOf(project)
    .map((point) => `- ${point}`)
    .join("\n");
  const text = `${open ? "Thank you. The brief says so far" : "That completes the brief"}:\n\n${points}`;
  if (open && !confirms(words)) return { text: replyText(`${text}\n\n${open}`, line("BRIEF", brief)) };
  const complete = line("BRIEF", { ...brief, workflow_stage: "confirmation" });
  return { text: replyText(`${text}\n\n${OR_CONFIRM}`, complete, confirmation) };
}

const CHOICE = new RegExp(`^(?:${CONFIRMED}|${AMEND}|${LEFT_OPEN})(?:; )?`);
const SHALL_IT_GO_IN = /^Shall “(.+)” go into the blueprint\?/s;
const approves = (words: string) => isYes(words.replace(IS_RIGHT, "Yes"));
const TAKES_IN = wholeWords`
  ^(yes\W+)?(please )?((add | include | put) (it | that | this | them) | ((add | to) )?(both | all)( of \w+)?(?=\W*$))
`;
/** "Yes, and add a blog" agrees to what was asked about, and orders more. */
const ordersMore = (words: string) =>
  /^yes\W+(?:please\W+)?(?:and|also)\b/i.test(words) && amended({}, words) !== undefined;
/** "No, send it" doesn't. */
const takesIn = (words: string) =>
  !/^no\b/i.test(words) &&
  (approves(words) || confirms(words) || submits(words) || TAKES_IN.test(words) || ordersMore(words));
/** "Not the shop" answers what was asked, and "it must not have ads" tells of the project. */
const refuses = (words: string) =>
  isNo(words) ||
  /^no\b/i.test(words) ||
  (withoutRefusals(words) !== words && !/^(?:we|it|the|my|our|there)\b(?!.* (?:want|need)\b)/i.test(words));
const WHAT_CHANGES = "What should change?";

/** What a message changes of a project: an order does, and until the blueprint is drawn up, so does what answers the House. */
function changeOf(project: ReplyRecord, words: string, isDrawnUp: boolean): Amendment | undefined {
  const own = isAnswer(words) ? answerTo(GO_ON, words).replace(CHOICE, "") : words.replace(AND_SUBMITS, "");
  if (!project.objective || !own) return undefined;
  const isTold = isAnswer(words) || termsIn(own, asText(project.objective)).length > 0;
  return isTold && !isDrawnUp ? accepted(project, words, [own]) : amended(project, own);
}

/** Nothing that is said of another project is done to the one at hand. */
const isOfAnother = ({ projects, openProject }: Question, { objective, title }: ReplyRecord) =>
  Boolean(objective) &&
  projects.length > 0 &&
  projects.every(({ id, blueprint }) => (openProject ? id !== openProject : blueprint.title !== title));

/** The Private Office: a few questions, a brief from the answers, and a blueprint once the member confirms it. */
export function aboutCompany(question: Question): Reply | undefined {
  const { answered } = question;
  const project = projectOf(question);
  if (isOfAnother(question, project)) return undefined;
  const isDrawnUp = asList(project.milestones).length > 0;
  const isAgreed = approves(question.words);
  const [asked, offered] = SHALL_IT_GO_IN.exec(answered) ?? (answered.includes(OR_CONFIRM) ? [OR_CONFIRM] : []);
  // The page takes no brief from the answer to an "ok".
  if (asked && isAgreed && isGreetingOrGeneralCorporateTurn(question.words)) {
    return { text: replyText(`${asked} A “yes” does it.`, nextQuestions("Yes please")) };
  }
  // "5000" may be anything, but not as the answer to what it may cost.
  const isCost = answered.trim().endsWith(COST) && termsIn(question.words).length === 0;
  const told = isCost ? question.words.replace(/\d[\d.,]{2,}$/, "AED $&") : question.words;
  // "Yes, send it" may agree to what the Desk would be told.
  const isForDesk = answered.includes("Shall I tell the Desk") && /^(?:yes|yeah|ok|sure)\b/i.test(told);
  const isSent = project.objective && !isForDesk && submits(told);
  const said = isSent ? SUBMIT : told;
  // Who doesn't know yet leaves open what the House asks.
  const words = (asked ? isAgreed : UNSURE.test(said)) ? "Go ahead" : said;
  if (answerTo(GO_ON, words) === AMEND) return { text: WHAT_CHANGES };

  const wanted =
    offered && takesIn(question.words)
      ? [offered.split("; "), ordersMore(words) ? words : []].flat()
      : answered === WHAT_CHANGES && tells(words) && [words];
  const change = wanted ? accepted(project, words, wanted) : changeOf(project, words, isDrawnUp);
  const isHandedOver = change?.done.length && (words === SUBMIT || AND_SUBMITS.test(words));
  if (isHandedOver && isDrawnUp) change.notes.push(HOW_TO_SUBMIT);
  if (change && (isDrawnUp || change.done.length === 0)) return amendedReply(change);
  const isShown = project.workflow_stage && /^\W*(?:open|show)(?: me)? (?:it|the (?:blueprint|brief))\b/i.test(words);
  if (isShown || (isDrawnUp && confirms(words))) {
    const told = confirms(words) ? "The blueprint is drawn up: “open it” shows it." : "Here is the blueprint.";
    return { text: replyText(`${told} “SUBMIT TO THE HOUSE” below it hands it over.`, line("BRIEF", project)) };
  }
  if (project.objective && !isDrawnUp) {
    const isWished = isAgreed && answered.startsWith(SHALL_IT_BE);
    if (isWished && !project.timeline) return askAbout(project, "Good.");
    if (change || isWished || isAnswer(words) || confirms(words)) {
      const next = isHandedOver ? SUBMIT : wanted && isAgreed ? "" : words;
      return written(withAnswers(change?.blueprint ?? project, words), next);
    }
  }
  const wish = project.workflow_stage ? undefined : wishIn(question, project, words);
  if (wish) return wish.timeline && newProjectIn(words) === "described" ? written(wish) : askAbout(wish);
  if (project.workflow_stage && namesNothing(words)) {
    return { text: "Each project has a conversation of its own: a new chat begins the next." };
  }
  const text = courtesyIn(words) ?? (words && (confirms(words) || asksNothing(words)) ? WELCOME : undefined);
  return text ? { text } : undefined;
}

/** What its records don't tell. */
export function aboutOtherwise(question: Question): Reply {
  const { words, told, answered, answers } = question;
  const project = projectOf(question);
  // "Can we add a blog?" asks for it, too; "send me the contract" is for the Desk.
  const mayBelong = isAsking(words)
    ? amended(project, words, "")
    : TOLD_ABOUT.test(words) || !/\b(?:me|my)\b/i.test(words);
  const isForDesk = SMALL_TALK.test(words) || matterIn(words) || answered.startsWith("Shall I tell the Desk");
  if (project.workflow_stage && mayBelong && !isForDesk && !isOfAnother(question, project)) {
    // What it has asked before is open until the member agrees to it or refuses it, or begins another project.
    const at = answers.findLastIndex((each) => SHALL_IT_GO_IN.test(each) || WISH_SHOWN.test(each));
    const reply = told.at(at - answers.length) ?? "";
    const asked = takesIn(reply) || refuses(reply) ? undefined : SHALL_IT_GO_IN.exec(answers[at] ?? "")?.[1];
    // A list in the member's own words stays one: "bread; cakes".
    const open = new Set(asked?.split("; ")).add(
      words
        .replace(THEN_SUBMITS, "")
        .replace(/[.\s]+$/, "")
        .replaceAll("; ", ";\u00a0"),
    );
    const isHandedOver = asList(project.milestones).length > 0 && THEN_SUBMITS.test(words);
    return { text: `Shall “${[...open].join("; ")}” go into the blueprint?${isHandedOver ? ` ${HOW_TO_SUBMIT}` : ""}` };
  }
  if (/\b(costs?|prices?|fees?|charges?)\b/i.test(words)) {
    const priced = "The House names the price of a project in a quotation, once you have submitted it.";
    const where = "Your quotations stand in “Quotes & payments” of the Private Office.";
    return { text: replyText(`${priced} ${where}`, nextQuestions("Show my quotations")) };
  }
  const brief = project.objective ? " Your brief stays as it is." : "";
  return SMALL_TALK.test(words) ? { text: `There I am of little use.${brief}` } : leaveToDesk(question, brief);
}
