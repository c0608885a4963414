import { asList, asNumber, asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import type { CorporateBrief } from "./corporateBrief";

/** The member's corporate records as the House sent them, and the blueprint under way. */
export interface CorporateBook {
  mandates?: readonly unknown[] | null;
  proposals?: readonly unknown[] | null;
  projects?: readonly unknown[] | null;
  /** By project id. */
  milestones?: Readonly<Record<string, unknown>> | null;
  quotes?: readonly unknown[] | null;
  payments?: readonly unknown[] | null;
  referrals?: readonly unknown[] | null;
  brief?: Partial<CorporateBrief> | null;
  corpBrief?: Partial<CorporateBrief> | null;
}

/** So many records of a kind are told. */
const MOST_TOLD = 6;

/** Those that are told of a list, which comes in the order in which its records were made. */
export const newestOf = <Item>(records: readonly Item[], count = MOST_TOLD): Item[] => records.slice(-count).reverse();

const HEADING =
  "ACTIVE CORPORATE BOOK (ground answers in these live member records — never invent statuses or figures):";

/** A member as text, also when the back end sent a number. */
function shown(record: ReplyRecord, member: string, otherwise = ""): string {
  const value = record[member];
  return asText(value) || (typeof value === "number" ? String(value) : otherwise);
}

/** A record in the model's eyes: its id, its title and, in brackets, where it stands. */
function entry(id: string, title: string, ...standing: string[]): string {
  return `${id} "${title}" (${standing.filter(Boolean).join(", ")})`;
}

function money(record: ReplyRecord, minorUnits: string, currency = "AED"): string {
  return `${shown(record, "currency", currency)} ${((asNumber(record[minorUnits]) ?? 0) / 100).toFixed(2)}`;
}

function mandateEntry(mandate: ReplyRecord): string {
  const budget = shown(mandate, "budget");
  return entry(
    shown(mandate, "id", "mandate"),
    shown(mandate, "title", "Untitled"),
    shown(mandate, "status", "draft"),
    budget && `target envelope ${budget}`,
  );
}

function proposalEntry(proposal: ReplyRecord): string {
  return entry(
    shown(proposal, "id", "proposal"),
    shown(proposal, "title", "Proposal"),
    shown(proposal, "status", "sent"),
  );
}

function projectEntry(project: ReplyRecord, milestones: unknown): string {
  const steps = asList(milestones)
    .map(asRecord)
    .map((step) => `${shown(step, "title", "Milestone")}(${shown(step, "status", "pending")})`);
  const text = entry(
    shown(project, "id", "project"),
    shown(project, "title", "Project"),
    shown(project, "status", "active"),
  );
  return steps.length > 0 ? `${text} [milestones: ${steps.join(", ")}]` : text;
}

function quoteEntry(quote: ReplyRecord): string {
  return entry(
    shown(quote, "id", "quote"),
    shown(quote, "title", "Quote"),
    money(quote, "total_minor"),
    shown(quote, "status", "sent"),
  );
}

/** It is in its quotation's currency, also where it names none. */
function paymentEntry(payment: ReplyRecord, quotes: unknown): string {
  const quote = asList(quotes)
    .map(asRecord)
    .find((each) => shown(each, "id") === shown(payment, "quote_id"));
  const currency = quote && shown(quote, "currency", "AED");
  const status = shown(payment, "status", "scheduled");
  return entry(
    shown(payment, "id", "tranche"),
    shown(payment, "label", "Tranche"),
    money(payment, "amount_minor", currency),
    status,
    asNumber(payment.paid_minor) && status !== "paid" ? `${money(payment, "paid_minor", currency)} received` : "",
  );
}

function referralEntry(referral: ReplyRecord): string {
  return entry(
    shown(referral, "id", "ref"),
    shown(referral, "subject", "Referral"),
    shown(referral, "status", "submitted"),
    shown(referral, "fee_basis"),
  );
}

/** Payments that needn't be made now, the later the less so. */
const NOT_NOW = ["scheduled", "paid"];

/** Those that are told of the payments: what is open now goes before what will fall due, and that before what is paid. */
function nextOf(payments: readonly ReplyRecord[]): ReplyRecord[] {
  const placeOf = (payment: ReplyRecord) => NOT_NOW.indexOf(shown(payment, "status", "scheduled"));
  return payments.toSorted((one, other) => placeOf(one) - placeOf(other)).slice(0, MOST_TOLD);
}

/** One line for all records of a kind; none when there are none. */
function bookLine(
  label: string,
  list: unknown,
  write: (record: ReplyRecord) => string,
  choose: (records: readonly ReplyRecord[]) => ReplyRecord[] = newestOf,
  chosen = "newest",
): string[] {
  const records = asList(list).map(asRecord);
  const entries = choose(records).map(write);
  const count = entries.length < records.length ? ` (the ${chosen} ${entries.length} of ${records.length})` : "";
  return entries.length > 0 ? [`${label}${count}: ${entries.join("; ")}`] : [];
}

function briefLine(corporateBrief: unknown): string[] {
  const brief = asRecord(corporateBrief);
  const title = shown(brief, "title");
  const estimate = shown(brief, "indicative_estimate");
  const completeness = `completeness ${asNumber(brief.completeness) ?? 0}%`;
  const standing = estimate ? `${completeness}, indicative estimate: ${estimate}` : completeness;
  return title ? [`Current blueprint draft: "${title}" (${standing})`] : [];
}

/** The member's live records, for the model to answer from; empty when there are none. */
export function corporateBookContext(corporateBook: CorporateBook | null | undefined): string {
  const book = asRecord(corporateBook);
  const milestones = asRecord(book.milestones);
  const lines = [
    ...bookLine("Mandates", book.mandates, mandateEntry),
    ...bookLine("Proposals from the House", book.proposals, proposalEntry),
    ...bookLine("Projects in motion", book.projects, (project) =>
      projectEntry(project, milestones[shown(project, "id")]),
    ),
    ...bookLine("Formal House Quotations (CQ-*)", book.quotes, quoteEntry),
    ...bookLine(
      "Payment tranches, paid ones last",
      book.payments,
      (payment) => paymentEntry(payment, book.quotes),
      nextOf,
      "first",
    ),
    ...bookLine("Partner corporate referrals", book.referrals, referralEntry, (referrals) => newestOf(referrals, 8)),
    ...briefLine(book.brief ?? book.corpBrief),
  ];
  return lines.length > 0 ? `\n\n${HEADING}\n${lines.join("\n")}` : "";
}
