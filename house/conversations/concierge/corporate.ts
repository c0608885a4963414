import { NUMBER, OTHER_MONEY, plainNumber } from "../../../src/chat/intents/aedAmounts";
import { isCorporateServicesPrompt } from "../../../src/chat/intents/corporateServicesPrompt";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { UNSURE_ANSWER_TEXT } from "../../../src/chat/questions/questionDraft";
import type { QuestionRequest } from "../../../src/chat/questions/questionRequest";
import {
  asksToChangeBriefField,
  BRIEF_FIELD_CHANGE_PATTERNS,
  isGreetingOrGeneralCorporateTurn,
  newProjectIn,
} from "../../../src/corporate/brief/corporateTurns";
import { asList, asText, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { ASKING, AUXILIARY, GOING_ON, PLAIN_AUXILIARY, PRONOUN } from "../../../src/ui/formats/closedClasses";
import { UNIT, unitFactor } from "../../../src/ui/formats/writtenAmounts";
import { amend } from "../../corporate/officerReplies";
import { draftsOf } from "../../corporate/projects";
import { courtesyFor, GO_AHEAD, isHello, isNo, isSmallTalk, isYes } from "./courtesies";
import { card, line, replyText } from "./markup";
import { speaksOfBills } from "./officeRecords";
import { leaveToDesk, matterIn } from "./people";
import { isGranted, planFor, questionFor, titleOf } from "./projectKinds";
import { aed, type Question } from "./question";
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
    String.raw`\b(?:need|want|like|looking for) (?:an?|some|our own|new|more|\d+|two|three|four|five|six)\b(?!.*\b(?:call|copy|invoice|receipt|refund)\b)`,
  ].join("|"),
  "i",
);
/** "It must work at sea", "The staff should see it", "Also in Arabic". */
const SAYS_WHAT_IT_NEEDS =
  /^(?:and |but )?(?:(?:it|they|we|(?:the|our)(?: [\w’']+){1,3}|users|everybody|everyone)(?: also)? (?:must|should|shall|has to|have to|needs?|can|may)\b|(?:also|add|drop|include|leave out|only|plus|remove|take out|with|without)\b)/i;
const ASKS_FOR_BLUEPRINT =
  /\bI confirm the requirements\b|\b(?:generate|prepare|create|build|finali[sz]e) (?:the )?(?:full |complete )?(?:project )?blueprint\b/i;
const CONFIRMS = /^\W*(?:i )?confirm(?:ed)?(?: it)?\W*$/i;
const confirms = (words: string) => GO_AHEAD.test(words) || ASKS_FOR_BLUEPRINT.test(words);

const namesNothing = (words: string) =>
  newProjectIn(words) === "alone" ||
  (/\b(?:build|start|begin|create) a new project\b/i.test(words) && newProjectIn(words) !== "described");

const isQuestion = (words: string) => ASKS.test(words) && !asksForWork(words);

const TIMES =
  "(?:weeks?|months?|quarters?|years?|spring|summer|autumn|winter|january|february|march|april|may|june|july|august|september|october|november|december|20\\d\\d)";
/** "In nine months" answers when, and is no requirement. "Next week I'm away" answers nothing. */
const DATE = new RegExp(
  String.raw`^(?!.*\b(?:i|my|he|she)\b(?! (?:think|hope|guess)))(?:in|within|by|before|until|next|this)\b[^.!?]*\b${TIMES}\b`,
  "i",
);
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
  !DATE.test(words) &&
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

const longWords = (words: string): string[] => words.toLowerCase().match(/[a-z]{5,}/g) ?? [];

const saysWhatItNeeds = (words: string) => tells(words) && SAYS_WHAT_IT_NEEDS.test(words);

/** The same where it is sure to speak of the project: "we need rain" and "the driver should call me" may be talk. */
const saysWhatProjectNeeds = (words: string) =>
  saysWhatItNeeds(words) &&
  (/\bits?\b/i.test(words) || !/^(?:(?:and|but) )?(?:we|they|the|our|users|every\w+)\b/i.test(words));

/** Whether the member says more of the project that `wish` began. */
const speaksOfProject = (words: string, wish: string) =>
  (tells(words) && wish.endsWith(words)) || beginsProject(words) || saysWhatItNeeds(words);

/** "The hotel was full last night" names what the hotel's website is about, and may be talk all the same. */
const namesProject = (words: string, wish: string) =>
  tells(words) && longWords(words).some((word) => longWords(wish).includes(word));

const MONEY = "aed|dirhams?|dhs?";
const CURRENCY = String.raw`${MONEY}|(?:us )?(?:${OTHER_MONEY}|\$)`;
const AMOUNT = new RegExp(
  String.raw`(?<written>(?:(?<before>${CURRENCY})\s*)?(?<digits>${NUMBER})(?<unit>${UNIT})?` +
    String.raw`(?:\s*(?<after>${CURRENCY})(?![a-z]))?)(?<next>\s+[a-z]+)?`,
  "gi",
);
/** "40,000 patients" cost nothing. */
const GOES_ON = /^\s+(?:and|at|but|for|if|in|is|max|now|or|please|should|to|would)$/i;
/** Below that a bare number may be a year, or a count. */
const LEAST_BARE = 10_000;

/** What the member says that it may cost, as the brief names it; "" for nothing. Other currencies stay as written. */
function costIn(words: string): string {
  const named = Array.from(words.matchAll(AMOUNT), ({ groups = {} }) => {
    const { written = "", before, digits = "", unit = "", after, next } = groups;
    const currency = before ?? after;
    const amount = plainNumber(digits) * (unitFactor(unit) ?? 1);
    const isMoney = currency || ((unit || amount >= LEAST_BARE) && (!next || GOES_ON.test(next)));
    const isOther = currency !== undefined && !new RegExp(`^(?:${MONEY})$`, "i").test(currency);
    return isMoney ? [{ amount, text: isOther ? written : aed(amount) }] : [];
  }).flat();
  return named.sort((one, other) => other.amount - one.amount)[0]?.text ?? "";
}

/** The blueprint on the member's screen, as the House has it. */
const blueprintOf = ({ store, speaker: { seat }, blueprintTitle }: Question): ReplyRecord =>
  (blueprintTitle && draftsOf(store, seat).find(({ blueprint }) => blueprint.title === blueprintTitle)?.blueprint) ||
  {};

const OF_PRICES = new RegExp(
  `^(?:${GOING_ON}|${AUXILIARY}|actually|all|be|budget|costs?|less|let|make|may|more|most|no|not|our|rather|s|say|spend|the|total)$`,
  "i",
);
/** "2 million for the hotel" says what its website may cost and nothing else; "lunch was 200 dirhams" is no price. */
const isPrice = (words: string, wish = "") =>
  costIn(words) !== "" &&
  (words.replace(AMOUNT, " $<next> ").match(/[a-z]+/gi) ?? []).every(
    (word) => OF_PRICES.test(word) || longWords(wish).includes(word.toLowerCase()),
  );

/** Whether the words take a project further, whatever that is about. */
const takesFurther = (words: string) => isAnswer(words) || DATE.test(words) || isPrice(words) || confirms(words);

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
const requirementsIn = (told: readonly string[], wish: string, isPart: (words: string) => boolean): string[] =>
  told
    .filter((words) => isAnswer(words) || isPart(words))
    .flatMap((words) => (isAnswer(words) ? answerTo(GO_ON, [words]).split("; ") : [words]))
    .filter((words) => words && words !== CONFIRMED && words !== AMEND && (words === wish || !isPrice(words, wish)));

const estimateFor = (budget: string) =>
  budget ? `Up to ${budget}, subject to the House's formal quotation` : "Subject to the House's formal quotation";

const SHALL_IT_GO_IN = /^Shall “(.+)” go into the blueprint\?/s;
const ORDERS_CHANGE = /^(?:please )?(?:also )?(?:add|drop|include|leave out|remove|take out)\b/i;

/** A change to a blueprint that has been drawn up. */
function changeBlueprint(blueprint: ReplyRecord, words: string): Reply {
  const budget = costIn(words);
  if (!budget) return amend(blueprint, words);
  const brief = { ...blueprint, budget, indicative_estimate: estimateFor(budget) };
  return { text: replyText(`The blueprint now allows for ${budget}.`, line("BRIEF", brief)) };
}

/**
 * The Private Office: a few questions, a brief from the answers, and a blueprint once the member confirms it. A question
 * of the member's changes nothing of it.
 */
export function aboutCompany(question: Question): Reply | undefined {
  const { answered } = question;
  const isReady = CONFIRMS.test(question.words) || (answered.includes(OR_CONFIRM) && isYes(question.words));
  const words = isReady ? "Go ahead" : question.words;
  const told = withWholeWish(toldOfProject(question.told));
  const isAgreed = answered.startsWith(SHALL_IT_BE) && isYes(words);
  if (/\bthank/i.test(words)) return { text: "With pleasure. The Private Office is here when you need it." };
  if (/^\W*(?:good)?bye\b/i.test(words)) return { text: "Goodbye. The Private Office is here when you need it." };
  if (isNo(words)) return { text: "As you wish. Nothing changes, and the Private Office is here when you need it." };
  const [, offered] = SHALL_IT_GO_IN.exec(answered) ?? [];
  if (offered && isYes(words)) return amend(blueprintOf(question), offered);
  if (!isAgreed && isYes(words)) return { text: "Good. Tell me when there is more." };
  const isGreeting = words !== "" && (isHello(words) || isGreetingOrGeneralCorporateTurn(words));
  if (!words || (!isGreeting && isQuestion(words))) return undefined;
  const known = blueprintOf(question);
  const wish = asText(known.objective) || (told.find(beginsProject) ?? told.find(asksForService));
  const goesOn = isAgreed || takesFurther(words) || isPrice(words, wish);
  const asksToChange = Object.keys(BRIEF_FIELD_CHANGE_PATTERNS).some((field) => asksToChangeBriefField(words, field));
  const asksNothing = isGreeting || namesNothing(words);
  const isAsked = answered.endsWith(COST) || answered.endsWith(OR_CONFIRM);
  const speaksOfIt =
    (wish && speaksOfProject(words, wish)) ||
    (known.objective && (namesProject(words, wish ?? "") || (isAsked && tells(words))));
  if (!asksNothing && !goesOn && !speaksOfIt && !(wish && asksToChange)) return undefined;
  if (!wish || asksNothing) {
    return {
      text: "The Private Office builds software, forms companies and sources for its members. What have you in mind?",
    };
  }
  if (answerTo(GO_ON, [words]) === AMEND) return { text: "What should change?" };

  const isConfirmed = confirms(words) || answerTo(GO_ON, told).startsWith(CONFIRMED);
  const isDrawnUp = asList(known.milestones).length > 0;
  if (isDrawnUp && GO_AHEAD.test(words)) {
    return { text: "The blueprint is drawn up. “SUBMIT TO THE HOUSE” below it hands it over." };
  }
  if (known.objective && !isAnswer(words) && !confirms(words)) {
    // What is confirmed changes by an order alone, and nothing goes in that may be talk.
    const isOrder = asksToChange || isPrice(words, wish) || ORDERS_CHANGE.test(words);
    if (!isOrder && (isDrawnUp || !(goesOn || saysWhatProjectNeeds(words)))) {
      return { text: `Shall “${words}” go into the blueprint?` };
    }
    if (isDrawnUp || asksToChange) return changeBlueprint(known, words);
  }

  /** What was said last counts, but the blueprint may have changed since the messages before. */
  const latest = (find: (told: readonly string[]) => string | undefined, field: string) =>
    find([words]) || asText(known[field]) || find(told) || "";
  const whenIn = (said: readonly string[]) =>
    said.findLast((each) => DATE.test(each)) ?? (said.includes(wish) ? DATE_IN_WISH.exec(wish)?.[0] : undefined);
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

  // The rest is in the brief by now, or the member didn't want it there.
  const isPart = known.objective ? saysWhatProjectNeeds : (each: string) => speaksOfProject(each, wish);
  const ofProject = (each: string) => isAnswer(each) || isPrice(each, wish) || DATE.test(each) || isPart(each);
  const budget = latest((said) => said.filter(ofProject).map(costIn).findLast(Boolean), "budget");
  const requirements = [...asList(known.confirmed_requirements).map(asText), ...requirementsIn(told, wish, isPart)];
  const brief = {
    title: known.objective ? known.title : titleOf(wish),
    ...{ objective: wish, timeline, [asks.id]: purpose, budget },
    confirmed_requirements: [...new Set(requirements)],
    unanswered_questions: [!timeline && NEEDED_BY, !budget && COST].filter(Boolean),
  };
  if (isConfirmed) {
    const indicative_estimate = estimateFor(budget);
    const blueprint = line("BRIEF", { ...brief, workflow_stage: "blueprint", ...planFor(wish), indicative_estimate });
    return {
      text: replyText("Here is your blueprint. Change any part of it, then submit it to the House.", blueprint),
    };
  }
  const answers = [
    [asks.prompt, purpose],
    [NEEDED_BY, timeline],
    [COST, budget],
  ].flatMap(([asked, told]) => (told ? `${asked} ${told}` : []));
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

/** What its records don't tell. */
export function aboutOtherwise(question: Question): Reply {
  const { words, told, blueprintTitle } = question;
  if (/\b(costs?|prices?|fees?|charges?)\b/i.test(words)) {
    return { text: "The House names its price in a quotation, which follows once you have submitted the project." };
  }
  const brief = blueprintTitle || toldOfProject(told).some(beginsProject) ? " Your brief stays as it is." : "";
  return isSmallTalk(words) ? { text: `There I am of little use.${brief}` } : leaveToDesk(question, brief);
}
