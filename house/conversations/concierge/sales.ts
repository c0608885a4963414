import { offersOn } from "../../holdings/saleOffers";
import type { Kept } from "../../jsonRecords";
import { type Disposal, disposals, isOnSale, isPaused } from "../../mandates/disposals";
import { findAreas } from "../../places/areas";
import { nextQuestions, replyText } from "./markup";
import { aed, type Question } from "./question";
import type { Reply } from "./replyStream";

const HOW_IT_STANDS =
  /\b(where|how) (does|is|do|are)\b.*\b(sale|disposal|selling|(my|our) (sales|disposals))\b|\bwhen (will|does)\b.*\bsell\b|\b(my|our) listing\b|^is (my|our) .*on the market/i;
const OF_OWN = String.raw`\b(?:my|our) [\w -]+`;
const ARE_SOLD = new RegExp(String.raw`\b(?:is|are|was|has|have|did) ${OF_OWN}\b(?:sold|sell|listed)\b`, "i");
const OFFERS = new RegExp(String.raw`\b(?:offers?|bids?|buyers|interest) (?:on|for|in) ${OF_OWN}`, "i");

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

/** How far a sale is, as its owner hears it. What was only drafted is at its first step, too. */
const sales: Record<Disposal["status"], [step: number, text: string]> = {
  submitted: [1, "is with the Desk, which verifies the title first."],
  verified: [2, "has its title verified. The House’s figure comes next."],
  figure_issued: [2, "has the House’s figure. The mandate comes next."],
  mandate_sent: [2, "has its mandate ready. Then it goes on the market."],
  listed: [3, "is on the market."],
  delisted: [3, "is off the market again."],
  declined: [3, "was declined by the Desk."],
  withdrawn: [3, "was withdrawn."],
};

const nameOf = ({ building, unit_no, community }: Disposal) =>
  [[building, unit_no].filter(Boolean).join(" "), community].filter(Boolean).join(" in ") || "your home";

function howFar(sale: Disposal): string {
  const { status, sold_at, mandate_signed_at } = sale;
  if (sold_at) return "is sold.";
  if (isPaused(sale)) return "rests until you resume it.";
  return status === "mandate_sent" && mandate_signed_at
    ? "has its mandate signed. The market comes next."
    : sales[status][1];
}

const standing = (sale: Kept<Disposal>) => `${sale.id}, ${nameOf(sale)}, ${howFar(sale)}`;

/** Each home that the House sells for the member, or has sold. */
const soldYet = (own: readonly Kept<Disposal>[]): string =>
  own
    .filter((sale) => isOnSale(sale) || sale.sold_at)
    .map((sale) => `- ${standing(sale)}`)
    .join("\n");

/** Buyers' offers for the member's homes that the member has yet to answer. */
function offersText({ store, speaker: { seat } }: Question): string {
  const told = disposals.of(store, seat).flatMap((sale) => {
    const waiting = offersOn(store, sale).filter(({ actionable }) => actionable);
    return waiting.map(({ offer }) => `- ${aed(offer.price_aed)} for ${nameOf(sale)} waits for your answer.`);
  });
  return told.join("\n") || "No offer waits for your answer at present.";
}

export const LEADS_THERE = "“Show my requirements” leads there.";

/** The sale of the home that a message names by its building, else in that place; the latest there. */
function saleNamedIn(words: string, own: readonly Kept<Disposal>[], place?: string): Kept<Disposal> | undefined {
  // Members write a place in their own way: "Palm".
  const isIn = (text = "", name = "") => name !== "" && text.toLowerCase().includes(name.toLowerCase());
  return (
    own.findLast(({ building, unit_no }) => isIn(words, building) && isIn(words, unit_no)) ??
    own.findLast(({ building }) => isIn(words, building)) ??
    own.findLast(({ community }) => isIn(place, community))
  );
}

export const CHANGED_THERE = "You change your price with “Edit Criteria & Terms” on its page.";

/** How the sale of what the member owns goes on. */
export function aboutSales(question: Question): Reply | undefined {
  const { words, store, speaker } = question;
  const own = disposals.of(store, speaker.seat);
  const isOnOffers = OFFERS.test(words);
  const meant = isOnOffers ? undefined : own.find(({ id }) => words.includes(id));
  if (meant) return { text: `${standing(meant)}${isOnSale(meant) ? ` ${CHANGED_THERE}` : ""} ${LEADS_THERE}` };
  if (!isOnOffers && !ARE_SOLD.test(words) && !HOW_IT_STANDS.test(words)) return undefined;
  // A place counts even where the register doesn't know it.
  const place = findAreas(words)[0]?.name ?? /\bsale in (.+) stand\b/i.exec(words)?.[1];
  const named = saleNamedIn(words, own, place);
  if (!named && place) {
    return { text: `Your sale in ${place} waits for you: complete its mandate in the conversation and confirm it.` };
  }
  const told = named ?? own.findLast(isOnSale) ?? own.at(-1);
  if (!told) return { text: "No sale of yours is with the House yet. Tell me what you would like to sell." };
  if (isOnOffers) return { text: `${offersText(question)}\n\n${LEADS_THERE}` };

  const { id, status, community } = told;
  const all = named ? "" : soldYet(own);
  const leads = /\bprice\b/i.test(words) ? `${CHANGED_THERE} ${LEADS_THERE}` : LEADS_THERE;
  return {
    text: replyText(all ? `${all}\n\n${leads}` : standing(told), nextQuestions("Show my mandates as a table")),
    // What has ended is nothing to go on with, and the member may have begun to sell that home again.
    closing: isOnSale(told)
      ? [progress(sales[status][0], community ? `your home in ${community}` : "your home", community, id)]
      : [],
  };
}
