/*
 * Answers questions about the member's holdings and drafts entries for their book. aboutOwnBook
 * turns the words into flags, then takes the first branch that fits, so the order of its checks
 * decides what a message with several meanings gets. The helpers put text together with closing
 * cards; payments and leases are only proposed there, for the member to confirm. Nothing here
 * writes to the store itself.
 */
import { NAMED_IN_FULL } from "../../../src/chat/intents/propertyWords";
import { formatHouseTime } from "../../../src/ui/formats/houseTime";
import { heldBy } from "../../holdings/book";
import { summary } from "../../holdings/bookFigures";
import { nameOf, nextMilestone, today } from "../../holdings/managedProperties";
import { sum } from "../../market/marketFigures";
import { depositsDue } from "../../rooms/shownRoom";
import {
  briefCard,
  duesCard,
  duesOf,
  endsSoon,
  type Holding,
  type Holdings,
  keepOrSell,
  leaseProposal,
  paidProposal,
  rentsOf,
} from "./bookCards";
import { aboutOwnHome, payment, tenancy } from "./holdings";
import { nextQuestions, replyText } from "./markup";
import { aed, asksFor, budgetIn, list, type Question } from "./question";
import type { Reply } from "./replyStream";

/** One home: what it brings, and whether to keep it. */
function aboutOne(home: Holding): Reply {
  // One flag governs both the sentence about the next lease and its card, so the text never speaks
  // of a draft that isn't there.
  const renews = endsSoon(home);
  const { text, card } = keepOrSell([home], home);
  return {
    text: replyText(
      `${tenancy(home)} ${text}${renews ? " I have drafted its next lease, too; nothing is recorded before you confirm it." : ""}`,
      nextQuestions("What falls due in the next 90 days?"),
    ),
    closing: [card, ...(renews ? [leaseProposal(home, rentsOf(home).next)] : [])],
  };
}

/** What falls due for all that the member owns, and for what they are buying. */
function aboutDues({ store, speaker: { seat } }: Question, held: Holdings): Reply {
  // Deposits are used twice: within the dues, for the totals and the card, and again below as a
  // sentence each.
  const deposits = depositsDue(store, seat);
  const dues = duesOf(held, deposits);
  const total = (kind: string) => aed(sum(dues.filter((due) => due.kind === kind).map(({ amount_aed }) => amount_aed)));
  // Only the next milestone of each home is looked at, so a home adds at most one late payment.
  const late = held.filter((home) => nextMilestone(home)?.status === "overdue");
  const ending = held
    .filter(endsSoon)
    .map((home) => `The lease of ${nameOf(home)} ends on ${formatHouseTime(home.lease_info?.lease_expiry ?? "")}.`);
  const told = [
    dues.length > 0
      ? `Within ninety days ${total("outflow")} goes out and ${total("inflow")} comes in.`
      : "Nothing falls due within ninety days.",
    ...late.map(payment),
    late.length > 0 ? "If that is paid, confirm it below." : "",
    ...deposits.map(
      ({ title, amount_aed, due_date }) => `${title}: ${aed(amount_aed)} is due on ${formatHouseTime(due_date)}.`,
    ),
    ...ending,
  ];
  // Parts that don't apply are empty strings and must be dropped before joining, or they would
  // leave double spaces. A late home for which paidProposal gives nothing adds no card.
  return { text: told.filter(Boolean).join(" "), closing: [duesCard(dues), ...late.flatMap(paidProposal)] };
}

function aboutAll(question: Question, held: Holdings, asksForDues: boolean): Reply {
  const { total_gav_aed, net_equity_aed } = summary(held);
  // Without dues the reply offers them as a next question; with them, their text and cards follow
  // the summary.
  const dues = asksForDues ? aboutDues(question, held) : undefined;
  const all = `${held.length === 1 ? "Your property stands" : `Your ${held.length} properties stand`} at ${aed(total_gav_aed)}, of which ${aed(net_equity_aed)} is free of debt.`;
  return {
    text: replyText(
      [all, dues?.text].filter(Boolean).join(" "),
      nextQuestions(
        ...(dues ? [] : ["What falls due in the next 90 days?"]),
        "Is it better to keep my portfolio than to sell it?",
      ),
    ),
    closing: [briefCard(held), ...(dues?.closing ?? [])],
  };
}

/** "I have paid the instalment for Acacia Rise." */
function notePaid(held: Holdings, named?: Holding): Reply {
  const owed = held.filter(nextMilestone);
  // A milestone without a date sorts last: "9" comes after a date such as "2027-04-30", which
  // begins with 2.
  const due = (home: Holding) => nextMilestone(home)?.due_date || "9";
  // A named home wins even if another is due sooner. With none named and nothing owed this is
  // undefined, and the reply says that nothing more is due.
  const home = named ?? owed.toSorted((one, other) => due(one).localeCompare(due(other)))[0];
  const closing = home ? paidProposal(home) : [];
  return closing.length > 0
    ? { text: "Confirm it below, and your book says so.", closing }
    : { text: home ? payment(home) : "Nothing more is due." };
}

/**
 * Takes the tenant from capitalised words after "with" or "to", up to the next "at", "for", "to",
 * "from", comma, full stop or the end. "with X Y at AED 230,000" gives "X Y"; "to AED 230,000"
 * gives no tenant, as AED is ruled out.
 */
const TENANT = /\b(?:with|to) (?!AED\b)(\p{Lu}.*?)(?= (?:at|for|to|from)\b|[,.]|$)/u;

/** "Renew the lease of Opera Court 2406 at AED 230,000." */
function noteLease(home: Holding | undefined, words: string): Reply {
  if (!home) return { text: "Which home is let? Name it as your portfolio does, with its tenant and the yearly rent." };
  const name = nameOf(home);
  if (home.category !== "completed") return { text: `${name} is no finished home, so it can’t be let yet.` };
  // The home's name goes first, so that the number in "Opera Court 2406" can't be read as rent,
  // nor its capitals as a tenant.
  const terms = words.replace(name, "");
  // A rent in the message comes before the one worked out from the home. If neither gives an
  // amount, or it is zero, the member is asked.
  const rent = budgetIn(terms, 10_000) ?? rentsOf(home).next;
  if (!rent) return { text: `For how much a year is ${name} let? Say it with the home’s and the tenant’s name.` };
  return {
    text: "I have drafted the lease. Nothing is recorded before you confirm it.",
    closing: [leaseProposal(home, rent, TENANT.exec(terms)?.[1])],
  };
}

/** "How much do I owe?" */
function aboutDebt(question: Question, held: Holdings): Reply {
  const owed = held.filter(({ financing }) => financing.debt_outstanding_aed > 0);
  const total = sum(owed.map(({ financing }) => financing.debt_outstanding_aed));
  const debt =
    total > 0
      ? `${aed(total)} is still owed to the bank, for ${list(owed.map(nameOf))}.`
      : "No bank has lent on what you own.";
  const dues = aboutDues(question, held);
  // Keeps the cards of the dues and only puts the debt before their text.
  return { ...dues, text: `${debt} ${dues.text}` };
}

/** Until when homes are let, and for what; whether a cheque has come in only the member's bank knows. */
function aboutLeases({ words }: Question, held: Holdings, meant: Holdings = []): Reply {
  // An empty year lets each lease through, since every text starts with "". With "this year" and a
  // today of 2027-03-01, only expiries that start with "2027" stay.
  const year = /\b(end|expire)\b.*\bthis year\b/i.test(words) ? today().slice(0, 4) : "";
  const leased = held.filter(({ lease_info }) => lease_info?.lease_expiry.startsWith(year));
  const none = year ? "None of your leases ends this year." : "None of your homes is let.";
  // Homes that the member named are told whatever their expiry; the filter by year counts only
  // when none is named.
  const told = (meant.length > 0 ? meant : leased).map(tenancy).join("\n\n") || none;
  const asksForPayment = /\b(paid|pay(s|ing)?|come in)\b/i.test(words);
  return {
    text: replyText(
      asksForPayment ? `Your book doesn’t say whether a rent has come in; your bank does.\n\n${told}` : told,
      nextQuestions("What falls due in the next 90 days?"),
    ),
  };
}

/**
 * Shared by ALL and ADDS: a kind of home added here widens both.
 */
const KIND = "(?:apartments?|flats?|villas?|homes?|houses?|townhouses?|penthouses?|propert(?:y|ies)|plots?)";
const ALL = new RegExp(
  [
    String.raw`\b(?:my|our|the) (?:[\w-]+ ){0,4}portfolio\b|\bequity (?:do|have) (?:i|we)\b|\b(?:my|our) (?:net )?equity\b|\b(?:everything|all) (?:that )?(?:i|we) own\b`,
    String.raw`\b(?:what|which)(?: \w+)? (?:do|have) (?:i|we) (?:own|hold)\b|\b(?:show|open|how are)(?: me)? (?:my|our) ${KIND}\b|\bhow many ${KIND} (?:do|have) (?:i|we)\b`,
  ].join("|"),
  "i",
);
/**
 * Takes back what ALL lets in too freely: "Find a flat for my portfolio" contains "my portfolio"
 * but is no question about it.
 */
const NOT_ALL = /\boff-?plan\b|\bfor (my|our|the) ([\w-]+ ){0,4}portfolio\b/i;
const ADD = "(?:add|enter|include)";
/** "Please add my villa in Meydan", "I also own a flat there, add it": no home of the House's. */
const ADDS = new RegExp(
  [
    String.raw`\b${ADD} (?:my|our) (?:[\w-]+ ){0,3}${KIND}${NAMED_IN_FULL}`,
    String.raw`\b${ADD}\b.* to (?:my|our) (?:[\w-]+ ){0,3}(?:portfolio|book)\b`,
    String.raw`\b(?:own|have|bought)\b.*\b${KIND}\b.*\b${ADD} (?:it|them|this|that)\b`,
  ].join("|"),
  "is",
);
const DUES =
  /(\b(falls?|comes?|is|are)|\bwhat['’]?s) due\b|\bobligations\b|\bwhat do (i|we) (still )?(have|need) to pay\b/i;
const DEBT =
  /\bhow much (mortgage )?do (i|we) (still )?(owe|have left)\b|\b(my|our|do (i|we) have (an?|any)) (debts?|loans?|mortgages?)\b/i;
const KEEP_OR_SELL =
  /\b(keep|hold)(ing)?\b.*\b(or|than|versus|vs|against)\b.*\b(sell|dispos)|\b(sell|dispos).*\b(or|than|versus|vs|against)\b.*\b(keep|hold)|\bholding intelligence brief\b|\bshould (i|we) (sell|keep|rent it out)\b/i;
const PAID = /\bpaid\b.*\b(install?ment|milestone|payment)|\b(install?ment|milestone|payment)\b.*\bpaid\b/i;
/** "I paid the Acacia Rise one" */
const PAID_ONE = /\b(?:i|we)(?:['’]ve| have)?(?: just| already)? paid the (.+) one\b/i;
const LEASE = /\b(renew|extend|record|enter)\b.*\b(lease|tenancy)\b/i;
const LEASES =
  /\b(my|our) (lease|tenancy|tenants?)\b.*\b(end|expire|run|pay|paid)|\b(my|our|which|what) leases (end|expire)\b|\b(my|our|the) rent (been )?(paid\b|come\b|in\W*$)|\b(raise|increase|put up) (the|my|our) rent\b|\bwhen\b.*\b(lease|tenancy)\b|\bwho (is|are) (my|our|the) tenants?\b|\bhow much rent \w+ (i|we|my|our)\b(?! pay)|\bwhat rent do (i|we) get\b(?! if\b)|\b(my|our) rental income\b|\b(is|are) (my|our) [\w ]+ (let|rented)\b/i;

/**
 * Both asks and recognises: when the last answer starts with this text, aboutOwnBook puts the
 * earlier told.at(-2) before the new words, so a message that merely names a home is matched
 * together with it. Keep the question about several homes starting with it.
 */
const WHICH = "Which home is meant:";
const ENTERS_BOOK = "“Show my portfolio” opens your book; “+ Add Property” there takes in a home by its title deed.";

/** What the member owns as a whole, what falls due, whether to keep it, and what they want noted in their book. */
export function aboutOwnBook(question: Question): Reply | undefined {
  const { store, speaker, own, told, open } = question;
  // "Which home is meant?"
  const words = question.answered.startsWith(WHICH) ? `${told.at(-2)} ${question.words}` : question.words;
  // Comes before all else, as "add my villa to my portfolio" would otherwise match ALL and bring a
  // summary.
  if (ADDS.test(words)) return { text: ENTERS_BOOK };
  const held = heldBy(store, speaker.seat);
  // Records in own that have no holding behind them fall away here, so own can be filled while
  // named is undefined.
  const meant = own.flatMap(({ held: home }) => home ?? []);
  const [named] = meant;

  // Where asksFor finds a question, neither the payment nor the lease branch can run, and no entry
  // is drafted.
  const isInstruction = !asksFor(words);
  const paid = PAID_ONE.exec(words)?.[1]?.toLowerCase();
  const isPaidOne =
    named && nextMilestone(named) && [nameOf(named), named.project_name].some((name) => name.toLowerCase() === paid);
  const isPaid = isInstruction && (PAID.test(words) || Boolean(isPaidOne));
  const isLease = isInstruction && LEASE.test(words);
  const asksForAll = ALL.test(words) && !NOT_ALL.test(words);
  const asksToCompare = KEEP_OR_SELL.test(words);
  // Beside an open page "the tenant" is that home's.
  const asksForLeases = LEASES.test(words) && (!open || /\b(?:my|our|i|we)\b/i.test(words));
  const asksForDebt = DEBT.test(words);
  const asksForDues = DUES.test(words);
  // A message tied to particular records goes on only to note a payment or a lease, or to compare
  // a named home. Anything else ends here, so a question about one home isn't answered with the
  // whole book.
  if (own.length > 0 && !(isPaid || isLease || (asksToCompare && named))) {
    return asksForLeases && named ? aboutLeases(question, held, meant) : aboutOwnHome(question);
  }
  const asks = [isPaid, isLease, asksForAll, asksToCompare, asksForLeases, asksForDebt, asksForDues];
  if (!asks.includes(true)) return undefined;

  if (asksToCompare && named) return aboutOne(named);
  // Dues are let through with an empty book, because deposits on homes still being bought don't
  // come from held.
  if (held.length === 0 && !asksForDues) {
    return { text: `Your book is still empty. ${ENTERS_BOOK}` };
  }
  if (isPaid) return notePaid(held, named);
  if (isLease) {
    const renews = /renew|extend/i.test(words);
    // Only a home with a lease can be renewed, which may settle which of several is meant. A new
    // lease may be for any of them.
    const homes = renews ? meant.filter(({ lease_info }) => lease_info) : meant;
    if (homes.length > 1) return { text: `${WHICH} ${homes.map(nameOf).join(" or ")}?` };
    // A named home without a lease still goes to noteLease. A renewal that names none takes the
    // first whose lease ends soon; a new lease without a home makes noteLease ask.
    return noteLease(homes[0] ?? named ?? (renews ? held.find(endsSoon) : undefined), words);
  }
  // Before the summary, since "Is it better to keep my portfolio than to sell it?" matches ALL as
  // well.
  if (asksToCompare) {
    const { text, card } = keepOrSell(held);
    return { text: `Both ways stand beside each other below, for all that you own. ${text}`, closing: [card] };
  }
  if (asksForLeases) return aboutLeases(question, held);
  if (asksForDebt) return aboutDebt(question, held);
  // The other flags have all returned by now, so without asksForAll it can only be the dues that
  // were asked for.
  return asksForAll ? aboutAll(question, held, asksForDues) : aboutDues(question, held);
}
