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
import { costIn, dateIn, estimateFor, isDate, isPrice, TIMES, termOrdered } from "../../corporate/projectTerms";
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
function answerTo(question: string, told: readonly string[]): string {
  const lines = told.flatMap((words) => words.split("\n"));
  const [, answer = ""] = lines.findLast((words) => words.startsWith(`- ${question} → `))?.split(" → ") ?? [];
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
/** "We need an ERP", "I would like to open a branch", "Set up a holding". */
const BEGINS_PROJECT = new RegExp(
  [
    `^(?:(?:please|let us|let’s|let's|help (?:us|me)(?: to)?) )*${WORK}`,
    String.raw`\b(?:need|want|like|plan(?:ning)?|looking|hope|wish) to ${WORK}`,
    String.raw`\b(?:need|want|like|looking for)(?: to have)? (?:an?|some|our own|new|more|\d+|two|three|four|five|six)\b(?!.*\b(?:call|copy|invoice|receipt|refund)\b)`,
  ].join("|"),
  "i",
);
/** "It must work at sea", "The staff should see it", "Also in Arabic". */
const SAYS_WHAT_IT_NEEDS =
  /^(?:(?:and|but|please) )?(?:(?:it|they|we|(?:the|our)(?: [\w’']+){1,3}|users|everybody|everyone)(?: also)? (?:must|should|shall|has to|have to|needs?|can|may)\b|(?:also|add|drop|include|leave out|only|plus|remove|take out|with|without)\b)/i;
const CONFIRMS =
  /^(?:go|start|begin)$|^(?:i )?(?:confirm(?:ed)?|submit)(?: (?:it|that|the (?:brief|requirements|blueprint)\b.*))?$|^(?:generate|prepare|create|build|finali[sz]e|draw up) (?:the )?(?:full |complete )?(?:project )?blueprint(?: now| with .*)?$/i;
const confirms = (words: string) => isGoAhead(words) || ordersIn(words).some((order) => CONFIRMS.test(order));

/** "Looks good", "that's fine" */
const IS_RIGHT =
  /^(?!.*\bnot\b)(?:\w+,? )?(?:(?:looks?|sounds?|is|that['’]?s|it['’]?s|all) (?:\w+ )?)?(?:good|great|perfect|fine|right|correct)\b(?: to me)?/i;

const namesNothing = (words: string) =>
  newProjectIn(words) === "alone" ||
  (/\b(?:build|start|begin|create) a new project\b/i.test(words) && newProjectIn(words) !== "described");

const isQuestion = (words: string) => ASKS.test(words) && !asksForWork(words);

/** "An ERP for three clinics, live by the end of March." */
const DATE_IN_WISH = new RegExp(
  String.raw`\b(?:in|within|by|before) (?:(?:an?|the|next|end|of|half|\d+|two|three|four|five|six|nine|twelve) )*${TIMES}\b`,
  "i",
);

/** Whether the words may say something of what the member wants. */
const tells = (words: string) =>
  words !== "" &&
  !isAnswer(words) &&
  !isQuestion(words) &&
  !isDate(words) &&
  !confirms(words) &&
  !namesNothing(words) &&
  !speaksOfBills(words) &&
  !isGreetingOrGeneralCorporateTurn(words);

const beginsProject = (words: string) =>
  tells(words) &&
  (BEGINS_PROJECT.test(withoutRefusals(words)) || asksForWork(words) || newProjectIn(words) === "described");

const TOLD_ABOUT = new RegExp(`^(?:${PRONOUN}|the|my|our|an?)\\b|\\b(?:${PLAIN_AUXILIARY})\\b`, "i");
/** "Renew our trade license" asks for a service of the House; "our trade license cost a fortune" doesn't. */
const asksForService = (words: string) =>
  tells(words) &&
  (isCorporateServicesPrompt(withoutRefusals(words)) || isGranted(withoutRefusals(words))) &&
  (/^(?:i|we)\b.*\b(?:want|need|like)\b/i.test(words) || !TOLD_ABOUT.test(words));

const saysWhatItNeeds = (words: string) => tells(words) && SAYS_WHAT_IT_NEEDS.test(words);

/** The same where it is sure to speak of the project: "we need rain" and "the driver should call me" may be talk. */
const saysWhatProjectNeeds = (words: string) =>
  saysWhatItNeeds(words) &&
  (/\bits?\b/i.test(words) || !/^(?:(?:and|but) )?(?:we|they|the|our|users|every\w+)\b/i.test(words));

/** Whether the member says more of the project that `wish` began. */
const speaksOfProject = (words: string, wish: string) =>
  (tells(words) && wish.endsWith(words)) || beginsProject(words) || saysWhatItNeeds(words);

/** The blueprint on the member's screen, as the House has it. */
const blueprintOf = ({ store, speaker: { seat }, blueprintTitle }: Question): ReplyRecord =>
  (blueprintTitle && draftsOf(store, seat).find(({ blueprint }) => blueprint.title === blueprintTitle)?.blueprint) ||
  {};

const isDrawnUp = ({ milestones }: ReplyRecord) => asList(milestones).length > 0;

/** Whether the words take a project further, whatever that is about. */
const takesFurther = (words: string) => isAnswer(words) || isDate(words) || isPrice(words) || confirms(words);

/**
 * What the member says from the wish that counts on. A wish gives way to the next one, unless that says "also" or the
 * member went on with the first.
 */
function toldOfProject(told: readonly string[]): readonly string[] {
  let begin = 0;
  let isWished = false;
  let isKept = false;
  for (const [at, words] of told.entries()) {
    const begins = beginsProject(words) || (!isWished && asksForService(words));
    if (begins && !(isKept || (isWished && /\balso\b/i.test(words)))) {
      begin = at;
      isWished = true;
    } else if (isWished && !isKept && isNo(words)) {
      begin = at + 1;
      isWished = false;
    } else isKept ||= isWished && (takesFurther(words) || isYes(words) || saysWhatProjectNeeds(words));
  }
  return told.slice(begin);
}

/** Until the first question card is answered, what is typed below it belongs to the wish: "for my dental clinic". */
function withWholeWish(told: readonly string[]): readonly string[] {
  const [wish = "", ...later] = told;
  if (!beginsProject(wish) && !asksForService(wish)) return told;
  const answer = later.findIndex(takesFurther);
  const isPart = (words: string, at: number) =>
    (answer < 0 || at < answer) &&
    tells(words) &&
    !(speaksOfProject(words, wish) || courtesyFor(words) || matterIn(words));
  const whole = [wish, ...later.filter(isPart)].join(", ").replace(/[.!?]+(?=, )/g, "");
  return [whole, ...later.filter((words, at) => !isPart(words, at))];
}

/** What the member asks for, also beside a card's options. */
const requirementsIn = (told: readonly string[], wish: string): string[] =>
  told
    .filter((words) => isAnswer(words) || speaksOfProject(words, wish))
    .flatMap((words) => (isAnswer(words) ? answerTo(GO_ON, [words]).split("; ") : [words]))
    .filter((words) => words && words !== CONFIRMED && words !== AMEND);

const SHALL_IT_GO_IN = /^Shall “(.+)” go into the blueprint\?/s;
const WHAT_CHANGES = "What should change?";

/**
 * What a message changes of a brief that is written. An order does, also once the blueprint is drawn up; so does what the
 * member agrees to, and until then what answers the House.
 */
function changeOf({ answered }: Question, words: string, known: ReplyRecord): Amendment | undefined {
  const [, offered] = SHALL_IT_GO_IN.exec(answered) ?? [];
  const isAgreed =
    isYes(words) || ordersIn(words).some((order) => /^(?:add|include|put) (?:it|that|this)\b/i.test(order));
  if (offered && isAgreed) return accepted(known, offered, words);
  if (isAnswer(words) || confirms(words)) return undefined;
  const isTold =
    isDate(words) || isPrice(words, asText(known.objective)) || (answered === WHAT_CHANGES && tells(words));
  return amended(known, words) ?? (isTold && !isDrawnUp(known) ? accepted(known, words) : undefined);
}

/** The brief as it stands, with what is still to be answered or confirmed; the blueprint once it is confirmed. */
function written(told: ReplyRecord, isConfirmed = false): Reply {
  const [wish, timeline, budget] = [asText(told.objective), asText(told.timeline), asText(told.budget)];
  const brief = { ...told, unanswered_questions: [!timeline && NEEDED_BY, !budget && COST].filter(Boolean) };
  if (isConfirmed) {
    const plan = { ...planFor(wish), indicative_estimate: estimateFor(budget) };
    const blueprint = line("BRIEF", { ...brief, workflow_stage: "blueprint", ...plan });
    return {
      text: replyText("Here is your blueprint. Change any part of it, then submit it to the House.", blueprint),
    };
  }
  const asks = questionFor(wish);
  const answers = [
    [asks.prompt, asText(told[asks.id])],
    [NEEDED_BY, timeline],
    [COST, budget],
  ].flatMap(([asked, answer]) => (answer ? `${asked} ${answer}` : []));
  const requirements = asList(told.confirmed_requirements).map(asText);
  const points = [...new Set([wish, ...requirements]), ...answers].map((point) => `- ${point}`).join("\n");
  if (!budget) {
    const open = line("BRIEF", { ...brief, workflow_stage: "requirements" });
    return { text: replyText(`Thank you. The brief says so far:\n\n${points}\n\n${COST}`, open) };
  }
  const complete = line("BRIEF", { ...brief, workflow_stage: "confirmation" });
  return {
    text: replyText(`That completes the brief:\n\n${points}\n\n${OR_CONFIRM}`, complete, confirmation),
  };
}

/**
 * The Private Office: a few questions, a brief from the answers, and a blueprint once the member confirms it. A question
 * of the member's changes nothing of it.
 */
export function aboutCompany(question: Question): Reply | undefined {
  const { answered } = question;
  const agreement = question.words.replace(IS_RIGHT, "Yes");
  const said = isYes(agreement) ? agreement : question.words;
  const known = blueprintOf(question);
  const isWritten = asText(known.objective) !== "";
  // Until there is a brief, "make the budget 90,000" answers the House.
  const plain = (each: string) => (!isWritten && termOrdered(ordersIn(each, false).join(" "))) || each;
  // "5000" may be anything, but not as the answer to what it may cost.
  const answer = answered.trim().endsWith(COST) && !isDate(said) ? said.replace(/\d[\d.,]{2,}$/, "AED $&") : said;
  const words = answered.includes(OR_CONFIRM) && isYes(said) ? "Go ahead" : plain(answer);
  const [asked] = SHALL_IT_GO_IN.exec(answered) ?? (answered.includes(OR_CONFIRM) ? [OR_CONFIRM] : []);
  // The page takes no brief from the answer to an "ok".
  if (asked && isYes(words) && isGreetingOrGeneralCorporateTurn(question.words)) {
    return { text: replyText(`${asked} A “yes” does it.`, nextQuestions("Yes please")) };
  }
  const change = isWritten ? changeOf(question, words, known) : undefined;
  if (change) return isDrawnUp(known) || change.done.length === 0 ? amendedReply(change) : written(change.blueprint);

  const isAgreed = answered.startsWith(SHALL_IT_BE) && isYes(words);
  if (/\bthank/i.test(words)) return { text: "With pleasure. The Private Office is here when you need it." };
  if (/^\W*(?:good)?bye\b/i.test(words)) return { text: "Goodbye. The Private Office is here when you need it." };
  if (isNo(words)) return { text: "As you wish. Nothing changes, and the Private Office is here when you need it." };
  if (!isAgreed && isYes(words) && !isGoAhead(words)) return { text: "Good. Tell me when there is more." };
  const isGreeting = words !== "" && (isHello(words) || isGreetingOrGeneralCorporateTurn(words));
  if (!words || (!isGreeting && isQuestion(words))) return undefined;
  const saidOfIt = isWritten ? [words] : toldOfProject(question.told.map(plain));
  const told = isWritten ? saidOfIt : withWholeWish(saidOfIt);
  const wish = asText(known.objective) || (told.find(beginsProject) ?? told.find(asksForService));
  const asksNothing = isGreeting || namesNothing(words);
  if (isWritten && !asksNothing && !isAnswer(words) && !confirms(words)) return undefined;
  const goesOn = isAgreed || takesFurther(words) || isPrice(words, wish);
  if (!asksNothing && !goesOn && !(wish && speaksOfProject(words, wish))) return undefined;
  if (isWritten && namesNothing(words))
    return { text: "Each project has a conversation of its own: a new chat begins the next." };
  if (!wish || asksNothing) {
    return {
      text: "The Private Office builds software, forms companies and sources for its members. What have you in mind?",
    };
  }
  if (answerTo(GO_ON, [words]) === AMEND) return { text: WHAT_CHANGES };

  const isConfirmed = confirms(words) || answerTo(GO_ON, told).startsWith(CONFIRMED);
  if (isDrawnUp(known) && isConfirmed) {
    return { text: "The blueprint is drawn up. “SUBMIT TO THE HOUSE” below it hands it over." };
  }

  /** What was said last counts, but the blueprint may have changed since the messages before. */
  const latest = (find: (told: readonly string[]) => string | undefined, field: string) =>
    find([words]) || asText(known[field]) || find(told) || "";
  const whenIn = (said: readonly string[]) =>
    dateIn(said.findLast(isDate) ?? "") ||
    (said.includes(wish)
      ? DATE_IN_WISH.exec(saidOfIt.filter((each, at) => at === 0 || !TOLD_ABOUT.test(each)).join(", "))?.[0]
      : undefined);
  const timeline = latest((said) => answerTo(NEEDED_BY, said) || whenIn(said), "timeline");
  const asks = questionFor(wish);
  const purpose = latest((said) => answerTo(asks.prompt, said), asks.id);
  // "I need a haircut by Friday" says when, and may be no project all the same.
  const isOpen = !timeline || (wish.endsWith(words) && newProjectIn(wish) !== "described");
  if (isOpen && !isConfirmed && !told.some(isAnswer)) {
    const questions = [...(timeline ? [] : [timelineQuestion]), ...(purpose ? [] : [asks])];
    const answers = questions.length === 1 ? "One answer" : "Two answers";
    const opening = `${isAgreed ? "Good." : SHALL_IT_BE} ${answers} will shape the brief.`;
    const grown = words !== wish && wish.endsWith(words) ? ` So far it reads: “${wish}”.` : "";
    return { text: replyText(opening + grown, card({ introduction: "Before the brief is written:", questions })) };
  }

  const isOfProject = (each: string) => takesFurther(each) || isPrice(each, wish) || speaksOfProject(each, wish);
  const brief = {
    ...known,
    title: known.title ?? titleOf(wish),
    ...{ objective: wish, timeline, [asks.id]: purpose },
    budget: latest((said) => said.filter(isOfProject).map(costIn).findLast(Boolean), "budget"),
    confirmed_requirements: [...new Set([...asList(known.confirmed_requirements), ...requirementsIn(told, wish)])],
  };
  return written(brief, isConfirmed);
}

/** What its records don't tell. */
export function aboutOtherwise(question: Question): Reply {
  const { words, told, answered, blueprintTitle } = question;
  const courteous = courtesyFor(words);
  if (courteous) return { text: courteous };
  const known = blueprintOf(question);
  // "Can we add a blog?" asks for it, too; "send me the contract" is for the Desk.
  const mayBelong = isQuestion(words)
    ? amended(known, words, "")
    : TOLD_ABOUT.test(words) || !/\b(?:me|my)\b/i.test(words);
  const isForDesk = SMALL_TALK.test(words) || matterIn(words) || answered.startsWith("Shall I tell the Desk");
  if (known.objective && mayBelong && !isForDesk) return { text: `Shall “${words}” go into the blueprint?` };
  if (/\b(costs?|prices?|fees?|charges?)\b/i.test(words)) {
    return { text: "The House names its price in a quotation, which follows once you have submitted the project." };
  }
  const brief = blueprintTitle || toldOfProject(told).some(beginsProject) ? " Your brief stays as it is." : "";
  return SMALL_TALK.test(words) ? { text: `There I am of little use.${brief}` } : leaveToDesk(question, brief);
}
