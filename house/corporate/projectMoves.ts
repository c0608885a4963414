/*
 * Defines what the House's desk can do with projects and their payments. Two tables given to
 * `movesOf` name, for each move, the states from which it may start, what it asks for and the
 * effect that carries it out. Effects write to the store first and tell the member afterwards.
 * Quoting and completing are tied together by milestone ids: a quotation puts them into its
 * schedule, and completing a milestone looks for the payments that wait for its id.
 */
import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { formatMinorAmount } from "../../src/ui/formats/moneyText";
import type { Kept } from "../jsonRecords";
import { movesOf } from "../moves";
import { Refusal } from "../refusal";
import { givenFigure } from "../requests/offerTerms";
import type { House } from "../sessions";
import { tellOfProject, tellOfQuote } from "./answers";
import { milestonesToPrice } from "./officerRoutes";
import { listedProject, milestonesOf, type Project, projects, titleOf } from "./projects";
import { proposals, sendProposal } from "./proposals";
import { bookPayment, fallDue, payments, quotes, sendQuote } from "./quotes";

/**
 * Text of blanks is trimmed to nothing, so callers can treat it like a field left empty.
 */
const words = (given: ReplyRecord, name: string) => asText(given[name]).trim();
const underWay = ["submitted", "accepted"] as const;

/**
 * One word serves as the new status and as the end of the event's name, as in
 * “corporate_project.accepted”. Only a submitted project can be decided on, so a decision can't be
 * made twice.
 */
const decision = (to: "accepted" | "declined", title: string) => ({
  from: ["submitted"] as const,
  to,
  // Only tells the member; the new status is given by `to`.
  effect: (house: House, project: Kept<Project>) =>
    tellOfProject(house, project.account_id, project.id, {
      title,
      body: titleOf(project),
      event_type: `corporate_project.${to}`,
    }),
});

/** Sends the member what the House would change, to be accepted or declined. */
function propose(house: House, project: Kept<Project>, given: ReplyRecord): void {
  const body = words(given, "body");
  if (!body) throw new Refusal(400, "Write what the House proposes.");
  // Fields left empty are dropped, so they don't overwrite the blueprint with nothing.
  const changes = ["scope", "timeline", "budget"]
    .map((field) => [field, words(given, field)])
    .filter(([, text]) => text);
  const title = words(given, "title") || titleOf(project);
  const { account_id, id: project_id, blueprint } = project;
  // The amendment is the whole blueprint with the changes laid over it: a new scope replaces
  // “Vans”, while the title “Fleet ERP” stays. If nothing changes there is no amendment, and the
  // proposal is only its text. It is stored as a draft first, because sending needs its id.
  const { id } = proposals.create(house.store, {
    account_id,
    project_id,
    title,
    body,
    status: "draft",
    fields: {
      timeline: words(given, "timeline") || undefined,
      blueprint_amendment: changes.length > 0 ? { ...blueprint, ...Object.fromEntries(changes) } : undefined,
    },
  });
  sendProposal(house, id);
}

/** Prices a project: all of it in advance, or a part at once and one with each milestone to come. */
function quote(house: House, project: Kept<Project>, given: ReplyRecord): void {
  // A missing price becomes 0 and is refused with the next line.
  const price = givenFigure(given.price, "the price") ?? 0;
  if (price <= 0) throw new Refusal(400, "Enter a price above zero.");
  // Rounded to whole minor units, as 19.99 * 100 is slightly less than 1999 in floating point.
  const subtotal_minor = Math.round(price * 100);
  // Taken from the rounded subtotal and rounded itself, so subtotal and tax add up exactly to the
  // total.
  const tax_minor = Math.round(subtotal_minor * 0.05);
  const total_minor = subtotal_minor + tax_minor;
  // The milestones that will each carry a part. Those already done are left out, since they can't
  // be completed again and their part would never fall due.
  const ahead =
    words(given, "terms") === "full_advance" ? [] : milestonesToPrice(project).filter((each) => each.status !== "done");
  // One part more than there are milestones, for the acceptance. Rounding down leaves a remainder,
  // which goes to the first part: 1,050 over three milestones gives 262 each and 1,050 - 786 = 264
  // on acceptance, so the schedule still adds up to the total.
  const part = Math.floor(total_minor / (ahead.length + 1));
  const title = titleOf(project);
  const { account_id, id: project_id } = project;
  // The stored terms follow from the milestones found, not from the request: a project with none
  // ahead is “full_advance” even if nobody asked for that, with a single part for the whole total.
  const { id } = quotes.create(house.store, {
    account_id,
    project_id,
    title,
    status: "draft",
    currency: "AED",
    line_items: [{ description: words(given, "description") || title, amount_minor: subtotal_minor }],
    subtotal_minor,
    tax_label: "VAT 5%",
    tax_minor,
    total_minor,
    terms: ahead.length > 0 ? "milestone" : "full_advance",
    schedule: [
      { label: "On acceptance", amount_minor: total_minor - ahead.length * part },
      ...ahead.map((milestone) => ({ label: milestone.title, amount_minor: part, milestone_id: milestone.id })),
    ],
  });
  sendQuote(house, id);
}

/** Completes a milestone, the next one unless another is named; what was to be paid with it falls due. */
function completeMilestone(house: House, project: Kept<Project>, given: ReplyRecord): void {
  const { store } = house;
  const milestones = milestonesOf(project);
  const named = words(given, "milestone");
  // A name matches an id or a title, whatever the status, so naming a finished milestone gets its
  // own refusal below. Without a name the first one not yet done is taken.
  const done = milestones.find(({ id, title, status }) =>
    named ? named === id || named === title : status !== "done",
  );
  // An unknown name is 404; with no name, finding nothing means that all are done, which is 409.
  if (!done)
    throw new Refusal(named ? 404 : 409, named ? "The project has no such milestone." : "Every milestone is done.");
  if (done.status === "done") throw new Refusal(409, "That milestone is already done.");
  // Compares the object itself, not its title, so exactly one milestone is marked even if two
  // share a title.
  projects.change(store, project.id, {
    milestones: milestones.map((each) => (each === done ? { ...each, status: "done" } : each)),
  });
  tellOfProject(house, project.account_id, project.id, {
    title: "A milestone is done",
    body: `${titleOf(project)}: ${done.title}`,
    event_type: "corporate_milestone.done",
  });
  // Nothing may have been waiting, for example when no quotation was accepted; then the member
  // hears only of the milestone.
  for (const { quote_id, label, amount_minor, currency } of fallDue(store, done.id)) {
    tellOfQuote(house, project.account_id, quote_id, {
      title: "A payment is due",
      body: `${label}: ${formatMinorAmount(amount_minor, currency)}`,
      event_type: "corporate_payment.due",
    });
  }
}

export const projectMoves = movesOf({
  path: "projects",
  title: "Private Office projects",
  records: projects,
  // Drafts and discarded projects have no entry.
  entry: (project) => {
    if (project.status === "draft" || project.status === "discarded") return undefined;
    const { objective, category, budget } = listedProject(project);
    // The first milestone not yet done, or nothing when all are.
    const next = milestonesOf(project).find(({ status }) => status !== "done")?.title ?? "";
    return {
      title: `${project.id} · ${titleOf(project)}`,
      line: category,
      facts: { objective, budget, "next milestone": next },
    };
  },
  moves: {
    accept: decision("accepted", "The Private Office takes on your project"),
    decline: decision("declined", "The Private Office can't take on your project"),
    propose: {
      from: underWay,
      asks: {
        body: "What the House proposes",
        scope: "The new scope, if it changes",
        timeline: "The new timeline, if it changes",
        budget: "The new budget, if it changes",
      },
      effect: propose,
    },
    quote: {
      from: underWay,
      asks: {
        price: "Price in AED, before VAT",
        description: "What it is for",
        terms: "“full_advance”, or nothing for a part with each milestone",
      },
      effect: quote,
    },
    complete_milestone: {
      from: ["accepted"],
      asks: { milestone: "Its title (none: the next one)" },
      effect: completeMilestone,
    },
  },
});

export const paymentMoves = movesOf({
  path: "corporate-payments",
  title: "Private Office payments",
  records: payments,
  // Received money is shown only once some has been booked.
  entry: ({ quote_id, label, currency, amount_minor, paid_minor = 0 }) => ({
    title: `${quote_id} · ${label}`,
    line: formatMinorAmount(amount_minor, currency),
    facts: { received: paid_minor > 0 ? formatMinorAmount(paid_minor, currency) : "" },
  }),
  moves: {
    book: {
      from: ["due", "claimed", "partially_paid"],
      asks: { amount: "What has arrived (none: all that is open)" },
      // Scheduled and paid payments can't be booked. An amount left empty reaches `bookPayment`
      // without a figure, which books all that is open.
      effect: (house, payment, given) => {
        const { status, currency, paid_minor } = bookPayment(
          house.store,
          payment,
          givenFigure(given.amount, "the amount"),
        );
        // Uses the status that the booking returned, not that of `payment`, which was read before
        // it. It picks the title and completes the event's name: “partially_paid” for 100.50 of
        // 350.00, “paid” once the rest has arrived.
        tellOfQuote(house, payment.account_id, payment.quote_id, {
          title: status === "paid" ? "Your payment has arrived" : "A part of your payment has arrived",
          body: `${payment.label}: ${formatMinorAmount(paid_minor, currency)}`,
          event_type: `corporate_payment.${status}`,
        });
      },
    },
  },
});
