import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { isOtherKind } from "../../../src/mandates/sales/homeNames";
import { isUnderOffer, offersOn } from "../../holdings/saleOffers";
import type { Kept } from "../../jsonRecords";
import { type Disposal, disposals, isOnSale } from "../../mandates/disposals";
import { nextStepOf } from "../../mandates/shownDisposal";
import { findAreas, otherPlaceIn } from "../../places/areas";
import type { Store } from "../../store";
import { nextQuestions, replyText } from "./markup";
import { aed, asksFor, type Question } from "./question";
import type { Reply } from "./replyStream";

const HOW_IT_STANDS =
  /\b(where|how) (does|is|do|are)\b.*\b(sale|disposal|selling|(my|our) (sales|disposals))\b|\bwhen (will|does)\b.*\bsell\b|\b(my|our) listing\b|^is (my|our) .*on the market/i;
const OF_OWN = String.raw`\b(?:my|our) [\w -]+`;
const ARE_SOLD = new RegExp(String.raw`\b(?:is|are|was|has|have|did) ${OF_OWN}\b(?:sold|sell|listed)\b`, "i");
const OFFERS = new RegExp(String.raw`\b(?:offers?|bids?|buyers|interest) (?:on|for|in) ${OF_OWN}`, "i");

/** What is asked of one home's sale. */
const ON_SALE = /\b(?:sale|selling|offers?|buyers?|asking|verified|on the market|when did (?:i|we) sell)\b/i;

/** Where a sale is on its way, as the terminal reminds the member of it. */
export const progress = (step: number, thing: string, place = "", id = "sale") => ({
  ui_directive: {
    type: "progress",
    progress: {
      id,
      label: `Sell ${thing}`,
      step,
      total_steps: 3,
      prompt: `How does my sale${place && ` in ${place}`} stand?`,
    },
  },
});

/** How far a sale is, as far as its next step doesn't say so. What was only drafted is at its first step, too. */
const sales: Record<Disposal["status"], [step: number, text: string]> = {
  submitted: [1, "is with the Desk."],
  verified: [2, "has its title verified."],
  figure_issued: [2, "has the House’s figure."],
  mandate_sent: [2, "has its mandate ready."],
  listed: [3, ""],
  delisted: [3, ""],
  declined: [3, "was declined by the Desk."],
  withdrawn: [3, "was withdrawn."],
};

const nameOf = ({ building, unit_no, community }: Disposal) =>
  [[building, unit_no].filter(Boolean).join(" "), community].filter(Boolean).join(" in ") || "your home";

/** A sale with what happens next, as its page has it. */
function standing(store: Store, sale: Kept<Disposal>): string {
  const name = `${sale.id}, ${nameOf(sale)}`;
  if (sale.sold_at) return `${name}, is sold.`;
  const [, reached] = sales[sale.status];
  return `${name}${reached ? `, ${reached}` : ":"} ${nextStepOf(store, sale)}`.trim();
}

/** Each home that the House sells for the member, or has sold. */
const soldYet = (store: Store, own: readonly Kept<Disposal>[]): string =>
  own
    .filter((sale) => isOnSale(sale) || sale.sold_at)
    .map((sale) => `- ${standing(store, sale)}`)
    .join("\n");

export const LEADS_THERE = "“Show my requirements” leads there.";
const IN_PORTFOLIO = "“Show my portfolio” leads there, under “House Acquisitions & Disposals”.";

/** What buyers offer for the member's homes and the member has yet to answer. */
export const offersWaiting = ({ store, speaker: { seat } }: Question) =>
  disposals.of(store, seat).flatMap((sale) => {
    const waiting = offersOn(store, sale).filter(({ actionable }) => actionable);
    return waiting.map(({ offer }) => ({
      sale,
      text: `- ${aed(offer.price_aed)} for ${nameOf(sale)} waits for your answer.`,
    }));
  });

/** Buyers' offers, and what was agreed on. Who means to answer the only one that waits sees the sale that it is for. */
function aboutOffers(question: Question, named?: Kept<Disposal>): Reply {
  const { words, store, speaker, hasCards } = question;
  const waiting = offersWaiting(question);
  const agreed = disposals.of(store, speaker.seat).filter((sale) => isUnderOffer(store, sale));
  const lines = [...waiting.map(({ text }) => text), ...agreed.map((sale) => `- ${standing(store, sale)}`)];
  const [first, ...others] = [...new Map(waiting.map(({ sale }) => [sale.id, sale])).values()];
  const isOther = named
    ? named.id !== first?.id
    : otherPlaceIn(words) !== undefined || isOtherKind({ ...first }, { called: words });
  const focus_id = others.length === 0 && !isOther ? first?.id : undefined;
  const opens = focus_id && hasCards && !isQuestion(words);
  return {
    events: opens
      ? [{ ui_directive: { type: "open_panel", panel_id: "portfolio", title: "Portfolio", focus_id } }]
      : [],
    text: `${lines.join("\n") || "No offer waits for your answer at present."}\n\n${opens ? "Its page is open: you answer it there." : IN_PORTFOLIO}`,
  };
}

export const CHANGED_THERE = "You change your price with “Edit Criteria & Terms” on its page.";

/** How the sale of what the member owns goes on. */
export function aboutSales(question: Question): Reply | undefined {
  const { words, store, speaker } = question;
  const own = disposals.of(store, speaker.seat);
  const isOnOffers = OFFERS.test(words);
  const [ofHome] = question.own.length === 1 ? question.own : [];
  const meant = isOnOffers ? undefined : own.find(({ id }) => words.includes(id));
  const changes = `${CHANGED_THERE} ${LEADS_THERE}`;
  if (meant) return { text: `${standing(store, meant)} ${IN_PORTFOLIO}${isOnSale(meant) ? ` ${changes}` : ""}` };
  const isAsked = ofHome?.sale && ON_SALE.test(words) && asksFor(words);
  if (!isOnOffers && !isAsked && !ARE_SOLD.test(words) && !HOW_IT_STANDS.test(words)) return undefined;
  // A place counts even where the register doesn't know it.
  const place = findAreas(words)[0]?.name ?? /\bsale in (.+) stand\b/i.exec(words)?.[1];
  const named = ofHome?.sale ?? own.findLast(({ community }) => community !== "" && place?.includes(community));
  if (!named && place) {
    return { text: `Your sale in ${place} waits for you: complete its mandate in the conversation and confirm it.` };
  }
  const told = named ?? own.findLast(isOnSale) ?? own.at(-1);
  if (!told) return { text: "No sale of yours is with the House yet. Tell me what you would like to sell." };
  if (isOnOffers) return aboutOffers(question, named);

  const { id, status, community } = told;
  const all = named ? "" : soldYet(store, own);
  const leads = /\bprice\b/i.test(words) ? changes : IN_PORTFOLIO;
  return {
    text: replyText(`${all || standing(store, told)}\n\n${leads}`, nextQuestions("Show my mandates as a table")),
    // What has ended is nothing to go on with, and the member may have begun to sell that home again.
    closing: isOnSale(told)
      ? [progress(sales[status][0], community ? `your home in ${community}` : "your home", community, id)]
      : [],
  };
}
