/*
 * Takes a quotation from draft to its last payment. Sending it tells the member; an accepted
 * answer marks its project accepted, turns the schedule into payments and files the agreement. A
 * payment tied to an open milestone starts as scheduled, and fallDue invoices it when called with
 * that milestone, while the others are due from the start. From there it goes to claimed when the
 * member reports a transfer, and to partially_paid or paid as money is booked. The stored status
 * decides which of these steps is still open.
 */
import type { ReplyRecord } from "../../src/session/requests/replyFields";
import { formatMinorAmount } from "../../src/ui/formats/moneyText";
import { deskName, findMember, type Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { numbered } from "../membership/agreements/agreementPdf";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import { isoNow, type Store } from "../store";
import { fileDealPaper } from "../vault/dealPapers";
import { type Answerable, awaitsAnswer, takeAnswer, tellOfQuote } from "./answers";
import { milestonesOf, type Project, projects } from "./projects";

/** Money is in hundredths of the currency. */
export interface Quote extends Answerable {
  /** Older Houses didn't keep it. */
  project_id?: string;
  title: string;
  currency: string;
  line_items: { description: string; amount_minor: number }[];
  subtotal_minor: number;
  tax_label: string;
  tax_minor: number;
  total_minor: number;
  terms: "full_advance" | "milestone";
  /**
   * An entry that names an open milestone waits for it; one without a milestone is invoiced on
   * acceptance.
   */
  schedule: { label: string; amount_minor: number; milestone_id?: string }[];
  /** The agreement in the member's Vault. */
  accepted_pdf_node_id?: string;
}

export interface Payment {
  quote_id: string;
  /**
   * Counted from 1 in the order of the schedule; the invoice number ends in it.
   */
  sequence: number;
  label: string;
  currency: string;
  amount_minor: number;
  /**
   * The sum of all bookings so far, absent until the first. bookPayment refuses what would lift it
   * above amount_minor.
   */
  paid_minor?: number;
  /** A scheduled one falls due when its milestone is done. */
  status: "scheduled" | "due" | "claimed" | "partially_paid" | "paid";
  milestone_id?: string;
  /**
   * Set together with invoiced_at when the payment becomes due; a scheduled one has neither.
   */
  invoice_id?: string;
  invoiced_at?: string;
}

export const quotes = jsonRecords<Quote>("quotation", "CQ-1001");
export const payments = jsonRecords<Payment>("payment");

/** A project about which something can still be agreed. */
export function requireUnderWay(store: Store, id: string): Kept<Project> {
  const project = projects.require(store, id);
  // An accepted project passes too, so a running one can get a further quotation or a change of
  // plan. Drafts, discarded and declined ones are refused.
  if (project.status !== "submitted" && project.status !== "accepted") {
    throw new Refusal(409, "The House no longer works on that project.");
  }
  return project;
}

/** Shows a quotation to its member. What is sent twice is told once. */
export function sendQuote(house: Pick<House, "store">, id: string): void {
  const { status, account_id, title, total_minor, currency } = quotes.require(house.store, id);
  if (status !== "draft") return;
  quotes.change(house.store, id, { status: "sent" });
  tellOfQuote(house, account_id, id, {
    title: "Your quotation is ready",
    body: `${id}: ${title}, ${formatMinorAmount(total_minor, currency)}`,
    event_type: "corporate_quote.sent",
    ...awaitsAnswer(id),
  });
}

/**
 * The number follows from the quotation and the place in its schedule: the second payment of
 * CQ-1001 is invoiced as CI-1001-2.
 */
const invoiced = (quoteId: string, sequence: number) => ({
  status: "due" as const,
  invoice_id: `${quoteId.replace(/^CQ/, "CI")}-${sequence}`,
  invoiced_at: isoNow(),
});

function fileAgreement(store: Store, seat: Seat, quote: Kept<Quote>): string {
  const money = (amount: number) => formatMinorAmount(amount, quote.currency);
  const listed = (parts: [string, number][]) => parts.map(([name, amount]) => `${name}: ${money(amount)}`).join("; ");
  const name = findMember(store, seat.member_id)?.name ?? "";
  // Tax is named as a part of the total, not added to it; at zero the sentence leaves it out.
  const tax = quote.tax_minor > 0 ? `, of which ${quote.tax_label || "VAT"} ${money(quote.tax_minor)}` : "";
  const paper = {
    title: `Agreement: ${quote.title}`,
    reference: quote.id,
    version: "1",
    body: {
      preamble: `This agreement came about when the quotation ${quote.id} was accepted.`,
      parties_note: `It is between Zorv Qent and ${name}, ${deskName(seat)}.`,
      clauses: numbered([
        ["What the House does", `${listed(quote.line_items.map((each) => [each.description, each.amount_minor]))}.`],
        ["Price", `${money(quote.total_minor)}${tax}.`],
        ["Payment", `${listed(quote.schedule.map((each) => [each.label, each.amount_minor]))}.`],
      ]),
    },
    signatures: [{ name, at: isoNow(), seat: deskName(seat) }],
  };
  return fileDealPaper(store, seat.account_id, paper, `agreement-${quote.id}.pdf`);
}

/** An accepted quotation takes its project on, and gets its agreement and its payments. */
export function answerQuote(store: Store, seat: Seat, id: string, given: ReplyRecord): void {
  store.inTransaction(() => {
    const quote = takeAnswer(quotes, store, seat, id, given);
    if (quote?.status !== "accepted") return;
    const project = quote.project_id && requireUnderWay(store, quote.project_id);
    // The status has to change first, and the changed record has to be read below: milestonesOf
    // gives the blueprint's milestones only for an accepted project. Without a project, no
    // milestone is open and the whole schedule is invoiced at once.
    const taken = project && projects.change(store, project.id, { status: "accepted" });
    const open = taken ? milestonesOf(taken).filter(({ status }) => status !== "done") : [];
    const { account_id } = seat;
    const { currency } = quote;
    quote.schedule.forEach(({ label, amount_minor, milestone_id }, index) => {
      const sequence = index + 1;
      const tranche = { account_id, quote_id: id, sequence, label, currency, amount_minor, milestone_id };
      // A milestone that is done already doesn't hold its payment back, for fallDue may not be
      // called for it again.
      const waits = open.some((milestone) => milestone.id === milestone_id);
      payments.create(store, { ...tranche, ...(waits ? { status: "scheduled" } : invoiced(id, sequence)) });
    });
    quotes.change(store, id, { accepted_pdf_node_id: fileAgreement(store, seat, quote) });
  });
}

/** Invoices what was to be paid with a milestone, and tells what that is. */
export const fallDue = (store: Store, milestoneId: string): Kept<Payment>[] =>
  payments
    .all(store)
    .filter(({ status, milestone_id }) => status === "scheduled" && milestone_id === milestoneId)
    .map(({ id, quote_id, sequence }) => payments.change(store, id, invoiced(quote_id, sequence)));

/** The member says that they have paid; the House books it once it has arrived. */
export function reportTransfer(store: Store, seat: Seat, id: string): void {
  const { status } = payments.require(store, id, seat);
  if (status === "claimed") return;
  if (status === "scheduled") throw new Refusal(409, "That payment isn’t due yet.");
  // Claimed and scheduled are dealt with above, so what is refused here is partially_paid or paid.
  if (status !== "due") throw new Refusal(409, "The House has already booked a transfer for that payment.");
  payments.change(store, id, { status: "claimed" });
}

/** Books what has arrived: this much, or all that is open. */
export function bookPayment(store: Store, payment: Kept<Payment>, received: number | null): Kept<Payment> {
  const before = payment.paid_minor ?? 0;
  const open = payment.amount_minor - before;
  // What arrives is given in whole units of the currency. Rounding makes up for fractions: 19.99 *
  // 100 is slightly less than 1999.
  const amount = received === null ? open : Math.round(received * 100);
  // A payment that is fully paid has nothing open, so even null, which books the rest, is refused
  // for it.
  if (amount <= 0 || amount > open) {
    throw new Refusal(400, `Book more than nothing and at most ${formatMinorAmount(open, payment.currency)}.`);
  }
  const status = amount === open ? "paid" : "partially_paid";
  return payments.change(store, payment.id, { paid_minor: before + amount, status });
}
