import { requirementNamedIn } from "../../src/chat/intents/chatRequirement";
import { type Disposal, disposals } from "../records/disposals";
import { findAreas } from "../seed/areas";
import { mandateCard } from "./homes";
import { nextQuestions, replyText } from "./markup";
import { aed, type Question, wishIn } from "./question";
import type { Reply } from "./replyStream";

const BUYING =
  /\b(purchase|acquisition|sourcing|buying) mandate\b|\binstruct (the house|zorv qent) to (source|acquire|purchase|buy)\b|\blike to acquire\b|^\s*acquire\b/i;
const SELLING = /\b(sell|dispose of|disposal mandate|put .* on the market)\b/i;
const HOW_IT_STANDS = /\b(where|how) (does|is|do|are)\b.*\b(sale|disposal|selling)\b/i;

/** Where a sale is on its way, as the terminal reminds the member of it. */
const progress = (step: number, thing: string) => ({
  ui_directive: {
    type: "progress",
    progress: { id: "sale", label: `Sell ${thing}`, step, total_steps: 3, prompt: "How does my sale stand?" },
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

function aboutSales({ store, speaker: { seat } }: Question): Reply {
  const latest = disposals.of(store, seat).at(-1);
  if (!latest) return { text: "No sale of yours is with the House yet. Tell me what you would like to sell." };
  const { id, status, community } = latest;
  const [step, text] = sales[status];
  return {
    text: replyText(
      `${id}${community ? `, your home in ${community},` : ""} ${text}`,
      nextQuestions("Show my mandates as a table"),
    ),
    closing: [progress(step, community ? `your home in ${community}` : "your home")],
  };
}

/** Who wants to buy or sell gets a mandate to complete and confirm; the terminal itself drafts the one of a sale. */
export function aboutMandateWish(question: Question): Reply | undefined {
  const { words } = question;
  if (HOW_IT_STANDS.test(words)) return aboutSales(question);
  const isSale = SELLING.test(words) && !/\?\s*$/.test(words);
  const wish = wishIn(question);
  // Also a place where the House has no homes. What is for sale doesn't lie where the member was looking before.
  const named = findAreas(words)[0]?.name ?? requirementNamedIn(words)?.areas[0];
  if (named || isSale) wish.areas = named ? [named] : [];
  const place = wish.areas[0] ? ` in ${wish.areas[0]}` : "";
  if (isSale) {
    const thing = `your ${wish.type || "home"}${place}`;
    const price = wish.priceMax ? ` at ${aed(wish.priceMax)}` : "";
    const deed = question.brought.length > 0 ? "" : ", add the title deed";
    return {
      text: replyText(
        `I have drafted the sale of ${thing}${price}. Correct what I misunderstood${deed} and confirm it; the Desk verifies the title before anything is shown to a buyer.`,
        nextQuestions(`How did prices${place || " in Dubai Marina"} move this year?`),
      ),
      closing: [progress(1, thing)],
    };
  }
  if (!BUYING.test(words)) return undefined;
  return {
    text: replyText(
      `Gladly. The mandate below tells the Desk what to look for${place}. Complete it and confirm it; nothing begins before that.`,
      nextQuestions(wish.areas[0] ? `Show me homes${place}` : "Show me homes in Dubai Hills Estate"),
    ),
    closing: [{ ui_directive: mandateCard(question, wish, false) }],
  };
}
