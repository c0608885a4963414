/*
 * Fills a new House with example projects, quotations, payments, a proposal and opportunities for
 * one client. Most of it runs through the functions that real records use, so ids, invoices and
 * statuses come about in the same way. The order counts: a quotation is accepted while its
 * milestones are open, then some are marked done, then their payments fall due, and only then is
 * money booked or reported. Without the client's seat nothing is written.
 */
import type { CorporateBrief } from "../../src/chat/corporatePrompts/corporateBrief";
import { createEmptyCorporateBrief } from "../../src/corporate/brief/sanitizeCorporateBrief";
import { findSeatByCode, type Seat } from "../accounts";
import type { Store } from "../store";
import { openDataRoom, opportunities } from "./opportunities";
import { milestonesOf, projects } from "./projects";
import { proposals, sendProposal } from "./proposals";
import { answerQuote, bookPayment, fallDue, payments, quotes, reportTransfer, sendQuote } from "./quotes";

/**
 * The title is what milestonesOf shows, with the phase only in its place when empty. A month such
 * as "October" is kept as the due date, where a span such as "3 weeks" would be dropped.
 */
const milestone = (phase: string, title: string, timeline: string, deliverable: string) => ({
  ...{ phase, title, timeline, deliverable },
  status: "pending",
  detail: "",
});

function seedProject(
  store: Store,
  { account_id }: Seat,
  status: "submitted" | "accepted",
  brief: Partial<CorporateBrief>,
) {
  // The given brief is laid over the stage, so it could replace it.
  const blueprint = { ...createEmptyCorporateBrief({ workflow_stage: "submitted", ...brief }) };
  // Saved before the draft that is the member's current one.
  return projects.create(store, { account_id, status, blueprint, messages: [], saved: 0 });
}

/** A quotation at 5% tax: a part on acceptance and one with each of the named milestones. */
function seedQuote(
  store: Store,
  project: ReturnType<typeof seedProject>,
  title: string,
  items: readonly (readonly [description: string, aed: number])[],
) {
  // Amounts are listed in whole dirhams and kept in hundredths.
  const line_items = items.map(([description, aed]) => ({ description, amount_minor: aed * 100 }));
  const subtotal_minor = line_items.reduce((sum, { amount_minor }) => sum + amount_minor, 0);
  // A twentieth is 5%. For whole dirhams it is a whole number of hundredths.
  const tax_minor = subtotal_minor / 20;
  const total_minor = subtotal_minor + tax_minor;
  // Milestones count only for an accepted project, or once they are stored with it; otherwise the
  // whole total is due on acceptance.
  const ahead = milestonesOf(project).filter(({ status }) => status !== "done");
  // Equal parts, without rounding, so the total should divide evenly. For the app, 900,000 and
  // 45,000 tax make 945,000, and four open milestones give five parts of AED 189,000.
  const amount_minor = total_minor / (ahead.length + 1);
  const quote = quotes.create(store, {
    ...{ account_id: project.account_id, project_id: project.id, title, status: "draft", currency: "AED" },
    ...{ line_items, subtotal_minor, tax_label: "VAT 5%", tax_minor, total_minor, terms: "milestone" },
    schedule: [
      { label: "On acceptance", amount_minor },
      ...ahead.map(({ id, title: label }) => ({ label, amount_minor, milestone_id: id })),
    ],
  });
  // It has to be a draft until here, for sendQuote passes over anything else.
  sendQuote({ store }, quote.id);
  return quote;
}

/** In motion, with a payment in every state. */
function seedInMotion(store: Store, layla: Seat): void {
  const project = seedProject(store, layla, "accepted", {
    title: "Concierge app for the family's hotels",
    division: "Dravelin Engineering",
    business_type: "Hospitality",
    objective: "Guests of the three hotels ask for anything from their own phones",
    scope: "An app for guests and a desk for the staff",
    users: "About 900 guests a week",
    timeline: "Seven months",
    budget: "AED 1,000,000",
    deliverables: ["App for guests", "Desk for the staff", "Training in each hotel"],
    milestones: [
      milestone("Discovery", "Design approved", "October", "Every screen as a drawing"),
      milestone("Build", "First hotel live", "November", "The app in one hotel"),
      milestone("Build", "Staff trained", "December", "Two days in each hotel"),
      milestone("Launch", "All hotels live", "March", "The app in all three hotels"),
    ],
    completeness: 92,
  });
  const accepted = seedQuote(store, project, "Concierge app for the family's hotels", [
    ["Design and build", 800_000],
    ["Training and handover", 100_000],
  ]);
  // All four milestones are still open, so the first payment is due and the other four are
  // scheduled.
  answerQuote(store, layla, accepted.id, { status: "accepted" });
  // The record read earlier will do: the ids come from the project's id and each milestone's
  // place, so they match those in the payments.
  const milestones = milestonesOf(project).map(
    (each, index) => ({ ...each, status: index < 3 ? "done" : "pending" }) as const,
  );
  projects.change(store, project.id, { milestones });
  // Three of the four scheduled payments become due; the one for "All hotels live" goes on
  // waiting.
  for (const { id, status } of milestones) if (status === "done") fallDue(store, id);
  const [first, second, third] = payments.of(store, layla).filter(({ quote_id }) => quote_id === accepted.id);
  // Null books all that is open, so this one is paid. The next gets 100,000 of its 189,000 and is
  // partially paid, the third is claimed, the fourth stays due and the fifth scheduled.
  if (first) bookPayment(store, first, null);
  if (second) bookPayment(store, second, 100_000);
  if (third) reportTransfer(store, layla, third.id);

  // Read anew for the milestones just stored. With one still open, 126,000 including tax is split
  // into two parts of AED 63,000; the older record would count four open ones and give five parts.
  const more = projects.require(store, project.id);
  seedQuote(store, more, "Arabic edition of the concierge app", [["Translation, layout and voice", 120_000]]);
}

function seedSubmitted(store: Store, layla: Seat): void {
  const {
    id: project_id,
    account_id,
    blueprint,
  } = seedProject(store, layla, "submitted", {
    title: "Holding company in Abu Dhabi",
    division: "Dravelin Group",
    business_type: "Family office",
    objective: "One company above the family's hotels and boats",
    scope: "Founding, licence and bank account",
    jurisdiction: "Abu Dhabi Global Market",
    timeline: "Two months",
    budget: "AED 150,000",
    completeness: 78,
  });
  // The amendment below carries the whole blueprint with these two fields replaced. sendProposal
  // keeps the blueprint as the basis, so on acceptance only the scope and the timeline count as
  // changes.
  const changed = { scope: "Founding, licence, bank account and a charter for the family", timeline: "Three months" };
  const { id } = proposals.create(store, {
    ...{ account_id, project_id, title: "A charter beside the company", status: "draft" },
    body: "We would write down how the family decides before the company is founded. It takes a month longer.",
    fields: { fee: "AED 165,000", timeline: changed.timeline, blueprint_amendment: { ...blueprint, ...changed } },
  });
  sendProposal({ store }, id);
}

function seedOpportunities(store: Store, { account_id }: Seat): void {
  // Spread first in each record, so that papers or a status given after it take its place, as
  // "closed" does for the last one.
  const common = { account_id, status: "published" as const, papers: [], documents: [], interests: [] };
  const memorandum = (text: string) => [{ title: "Information memorandum", text }];
  opportunities.create(store, {
    ...common,
    title: "Cold stores at the port",
    teaser: "A share in three cold stores that are let for nine years.",
    papers: memorandum("Three cold stores of 4,000 pallets each, let to two traders of fruit until 2035."),
  });
  const clinics = opportunities.create(store, {
    ...common,
    title: "Day clinics in the northern Emirates",
    teaser: "Capital for four clinics beside the two that already earn.",
    papers: [
      ...memorandum("Two clinics earn AED 3.1 million a year. Four more open within thirty months."),
      { title: "Terms in outline", text: "From AED 2 million for five years, with a seat for observers on the board." },
    ],
  });
  openDataRoom(store, clinics);
  opportunities.create(store, {
    ...common,
    status: "closed",
    title: "Solar roofs for warehouses",
    teaser: "Fully subscribed in the autumn.",
  });
}

/** What the Private Office has in hand for the first client. */
export function seedProjects(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  if (!layla) return;
  seedInMotion(store, layla);
  seedSubmitted(store, layla);
  seedOpportunities(store, layla);
}
