import { formatMinorAmount } from "../../../src/ui/moneyText";
import { sentTo } from "../../corporate/answers";
import { milestonesOf, projects, titleOf } from "../../corporate/projects";
import { payments, quotes } from "../../corporate/quotes";
import type { Question } from "./question";
import type { Reply } from "./replyStream";

const ASKS = /^(show|open|list|where|which|what|how|when|do|is|are|have)\b/i;
const QUOTATIONS = /\b(quotations?|quotes?|fee schedules?|tranches?|invoices?|payments?)\b/i;
const PROJECTS = /\bmy\b.*\b(projects?|mandates?|milestones?)\b/i;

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

function projectsText({ store, speaker: { seat } }: Question): string {
  const told = projects
    .of(store, seat)
    .filter(({ status }) => status !== "discarded")
    .map((project) => {
      const next = milestonesOf(project).find(({ status }) => status !== "done");
      const standing = project.status === "draft" ? "still a draft" : project.status;
      return `${project.id}, “${titleOf(project)}”, is ${standing}${next ? `; next comes “${next.title}”` : ""}.`;
    });
  return told.join("\n\n") || "You have no project with the Private Office yet. Tell me what you have in mind.";
}

/** How the member's projects and quotations stand, by the Private Office's records. */
export function aboutOfficeRecords(question: Question): Reply | undefined {
  const { corporate, words } = question;
  if (!corporate || !ASKS.test(words)) return undefined;
  if (QUOTATIONS.test(words)) return { text: quotationsText(question) };
  return PROJECTS.test(words) ? { text: projectsText(question) } : undefined;
}
