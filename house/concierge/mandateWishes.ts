import { requirementNamedIn } from "../../src/chat/intents/chatRequirement";
import { disposals } from "../records/disposals";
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

function aboutSales({ store, speaker: { seat } }: Question): Reply {
  const latest = disposals.of(store, seat).at(-1);
  if (!latest) return { text: "No sale of yours is with the House yet. Tell me what you would like to sell." };
  const { id, status, community } = latest;
  const isListed = status === "listed";
  return {
    text: replyText(
      `${id}${community ? `, your home in ${community},` : ""} ${isListed ? "is on the market." : "is with the Desk, which verifies the title and sets the House’s figure first."}`,
      nextQuestions("Show my mandates as a table"),
    ),
    closing: [progress(isListed ? 3 : 2, community ? `your home in ${community}` : "your home")],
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
