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

function quotationsText({ store, speaker: { seat } }: Question): string {
  const due = payments.of(store, seat).filter(({ status }) => status === "due");
  const told = sentTo(quotes, store, seat).map(({ id, title, status, total_minor, currency }) => {
    const open = due
      .filter(({ quote_id }) => quote_id === id)
      .map(({ label, amount_minor }) => `${formatMinorAmount(amount_minor, currency)} is due (${label})`);
    const standing = status === "sent" ? "awaits your answer" : `is ${status}`;
    return `${id}, “${title}”, over ${formatMinorAmount(total_minor, currency)}, ${[standing, ...open].join("; ")}.`;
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
  [/\b(quotations?|quotes?|fee schedules?|tranches?|invoices?|payments?)\b/i, quotationsText],
  [/\b(opportunit(y|ies)|data rooms?|expressions? of interest)\b/i, opportunitiesText],
];

/** "I paid yesterday", "Accept the quote": no part of any project. */
const SPEAKS_OF_BILLS =
  /\b(?:the|my|your|this|that) (?:quot(?:e|ation)|invoice|fee)s?\b|\b(?:i|we)(?:’ve|'ve| have)?(?: already| just)? paid\b/i;

/** How the member's affairs at the Private Office stand, by its records. */
export function aboutOfficeRecords(question: Question): Reply | undefined {
  const { words, projects } = question;
  if (!ASKS.test(words)) {
    if (!SPEAKS_OF_BILLS.test(words)) return undefined;
    const where =
      "“Quotes & payments” of the Private Office is where you answer a quotation and report what you have paid.";
    return { text: `${where}\n\n${quotationsText(question)}` };
  }
  // How a named project stands was not the question.
  const texts = books
    .slice(projects.length > 0 ? 1 : 0)
    .filter(([about]) => about.test(words))
    .map(([, text]) => text(question));
  return texts.length > 0 ? { text: texts.join("\n\n") } : undefined;
}
