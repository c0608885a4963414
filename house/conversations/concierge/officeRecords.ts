import { ordersIn } from "../../../src/chat/intents/ownOrders";
import { phrases, wholeWords } from "../../../src/chat/intents/wholeWords";
import { ASKING, AUXILIARY, GOING_ON, PRONOUN } from "../../../src/ui/formats/closedClasses";
import { formatMinorAmount } from "../../../src/ui/formats/moneyText";
import { sentTo } from "../../corporate/answers";
import { opportunities } from "../../corporate/opportunities";
import { milestonesOf, projectsOf, titleOf } from "../../corporate/projects";
import { payments, quotes } from "../../corporate/quotes";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const ASKS = new RegExp(String.raw`^(show|open|list|review|summar\w+|any|my \w+$|${ASKING}|do|is|are|have)\b`, "i");

/** The quotations that a message names: "CQ-1002", "cq 1002". */
function namedQuotes({ words, store, speaker: { seat } }: Question) {
  const named = Array.from(words.matchAll(/\bcq[\s-]?(\d+)/gi), ([, number]) => `CQ-${number}`);
  return sentTo(quotes, store, seat).filter(({ id }) => named.includes(id));
}

function quotationsText(question: Question): string {
  const { store, speaker } = question;
  const { seat } = speaker;
  const named = namedQuotes(question);
  const told = (named.length > 0 ? named : sentTo(quotes, store, seat)).map((quote) => {
    const { id, title, status, total_minor, currency } = quote;
    const money = (amount: number) => formatMinorAmount(amount, currency);
    const own = payments.of(store, seat).filter(({ quote_id }) => quote_id === id);
    const due = own
      .filter((each) => each.status === "due" || each.status === "partially_paid")
      .map(({ label, amount_minor, paid_minor = 0 }) => `${money(amount_minor - paid_minor)} is due (${label})`);
    const later = own.reduce((sum, each) => sum + (each.status === "scheduled" ? each.amount_minor : 0), 0);
    const standing = status === "sent" ? "awaits your answer" : `is ${status}`;
    const open = [standing, ...due, later > 0 ? `${money(later)} falls due with its milestones` : []].flat();
    return `${id}, “${title}”, over ${money(total_minor)}, ${open.join("; ")}.`;
  });
  return told.join("\n\n") || "The House has sent you no quotation yet. One follows once a project is submitted.";
}

function projectsText({ store, speaker: { seat } }: Question, asked = projectsOf(store, seat)): string {
  const told = asked.map((project) => {
    const next = milestonesOf(project).find(({ status }) => status !== "done");
    const standing = project.status === "draft" ? "still a draft" : project.status;
    return `${project.id}, “${titleOf(project)}”, is ${standing}${next ? `; next comes “${next.title}”` : ""}.`;
  });
  return told.join("\n\n") || "You have no project with the Private Office yet. Tell me what you have in mind.";
}

const STANDING = phrases`
  (how | where) ?('?s | is | are) | stands? | going | doing | coming along | far | status | progress | latest | news |
  (an? | any | the) updates? | updates? (on | about | for) | next | steps? | milestones? | happen(s | ing) | ready |
  done | finished | live | on track | accepted | submitted | show | tell
`;
const ASKS_HOW_IT_STANDS = wholeWords`${STANDING}`;
/** What may stand beside it in a message that says nothing else. */
const BESIDE_IT = phrases`
  ${ASKING} | ${AUXILIARY} | ${PRONOUN} | ${GOING_ON} | me | us | my | our | the | an? | any | project | be | been |
  there | along | yet | still | already | know | give | go
`;
const NO_MORE = new RegExp(`\\b(?:${STANDING}|${BESIDE_IT})\\b`, "gi");
/** "Have it done by now", "who is doing it?", "we are going with it" */
const OTHERWISE = wholeWords`^(who | why | go | ${PRONOUN} | (do | have)(?! (you | we)))`;
/** "And …?", "what about …?" */
const NAMES_ALONE = /^\W*(?:(?:and|(?:what|how) about)\W*)?$/i;

/** Projects that a message names, where it asks how they stand, or says nothing but their names. */
export function aboutNamedProjects(question: Question): Reply | undefined {
  const { words, projects } = question;
  const said = ordersIn(words);
  const isAsked = (each: string) =>
    ASKS_HOW_IT_STANDS.test(each) && !OTHERWISE.test(each) && !/\w/.test(each.replace(NO_MORE, ""));
  if (projects.length === 0 || !(NAMES_ALONE.test(words) || (said.length > 0 && said.every(isAsked)))) return undefined;
  return { text: projectsText(question, projects) };
}

const access = { granted: "its data room is open to you", requested: "the House has your request for its dossier" };

function opportunitiesText({ store, speaker: { seat } }: Question): string {
  const told = opportunities.of(store, seat).map(({ title, teaser, status, my_access }) => {
    const standing = my_access ? access[my_access] : "you can ask for its dossier";
    return `“${title}”: ${teaser} ${status === "closed" ? "It is closed" : `It is open; ${standing}`}.`;
  });
  return told.join("\n\n") || "The House has no opportunity open to you right now.";
}

/** What a question may be about; one that names several is answered on each. */
const books: readonly (readonly [about: RegExp, text: (question: Question) => string])[] = [
  [/\b(my|our)\b.*\b(project|mandate|milestone|blueprint)s?\b|\b(the status|ready|going|next step)\W*$/i, projectsText],
  [/\b(quotations?|quotes?|fee schedules?|tranches?|invoices?|payments?|cq[\s-]?\d+)\b/i, quotationsText],
  [/\b(opportunit(y|ies)|data rooms?|expressions? of interest)\b/i, opportunitiesText],
];

/** "I paid yesterday", "Accept the quote", "Accept CQ-1002": no part of any project. */
const SPEAKS_OF_BILLS =
  /\bcq[\s-]?\d|\b(?:the|my|your|this|that) (?:quot(?:e|ation)|invoice|fee)s?\b|\b(?:i|we)(?:’ve|'ve| have)?(?: already| just)? paid\b/i;
/** "What do I still have to pay?", "Do I owe you anything?"; but not "How much tax do we pay?" */
const ASKS_TO_PAY = wholeWords`
  (i | we) still( (have | need) to)? (pay | owe) | left to pay |
  ^((what | how much | when | where | how) )?(do | must | should) (i | we)( (have | need) to)? (pay | owe)(?=( (you | now | next | anything))*\W*$)
`;
const ANSWERS = /^(?:how (?:do|can) )?(?:i )?(?:accept|decline)\b/i;

/** How the member's affairs at the Private Office stand, by its records. */
export function aboutOfficeRecords(question: Question): Reply | undefined {
  const { words, answered, projects } = question;
  const isQuestion = ASKS.test(words);
  // "Accept it", below what the House has told of a quotation.
  const isAnswer = /^CQ-\d/m.test(answered) && ordersIn(words).some((each) => ANSWERS.test(each));
  if (isAnswer || (isQuestion ? ASKS_TO_PAY : SPEAKS_OF_BILLS).test(words)) {
    const where =
      "“Quotes & payments” of the Private Office is where you answer a quotation and report what you have paid.";
    const [named] = namedQuotes(question);
    const panel = { panel_id: "corporate_quotes", title: "Corporate Projects & Quotations", focus_id: named?.id };
    const events = named && [{ ui_directive: { type: "open_panel", ...panel } }];
    return { events, text: `${where}\n\n${quotationsText(question)}` };
  }
  if (!isQuestion) return undefined;
  // How a named project stands was not the question.
  const texts = books
    .slice(projects.length > 0 ? 1 : 0)
    .filter(([about]) => about.test(words))
    .map(([, text]) => text(question));
  return texts.length > 0 ? { text: texts.join("\n\n") } : undefined;
}
