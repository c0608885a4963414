import { requirementNamedIn } from "../../../src/chat/intents/chatRequirement";
import { disposalFacts } from "../../../src/mandates/drafts/disposalIntent";
import { type Disposal, disposals } from "../../mandates/disposals";
import { mandatesOf } from "../../mandates/mandates";
import { findAreas } from "../../places/areas";
import type { Store } from "../../store";
import { mandateCard } from "./homes";
import { line, nextQuestions, replyText } from "./markup";
import { aed, list, type Question, type Speaker, wishIn } from "./question";
import type { Reply } from "./replyStream";

const BUYING =
  /\b(purchase|acquisition|sourcing|buying) mandate\b|\binstruct (the house|zorv qent) to (source|acquire|purchase|buy)\b|\blike to acquire\b|^\s*acquire\b/i;
const SELLING = /\b(sell|dispose of|disposal mandate|put .* on the market)\b/i;
const HOW_IT_STANDS = /\b(where|how) (does|is|do|are)\b.*\b(sale|disposal|selling)\b|\bwhen (will|does)\b.*\bsell\b/i;

/** Where a sale is on its way, as the terminal reminds the member of it. */
const progress = (step: number, thing: string, place = "") => ({
  ui_directive: {
    type: "progress",
    progress: {
      id: "sale",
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

function aboutSales({ words, store, speaker: { seat } }: Question): Reply {
  // Also one that the register doesn't know.
  const place = findAreas(words)[0]?.name ?? /\bsale in (.+) stand\b/i.exec(words)?.[1];
  // Members write a place in their own way: "Palm".
  const latest = disposals
    .of(store, seat)
    .findLast(({ community }) => !place || (community && place.toLowerCase().includes(community.toLowerCase())));
  if (!latest && place) {
    return { text: `Your sale in ${place} waits for you: complete its mandate in the conversation and confirm it.` };
  }
  if (!latest) return { text: "No sale of yours is with the House yet. Tell me what you would like to sell." };
  const { id, status, community } = latest;
  const [step, text] = sales[status];
  return {
    text: replyText(
      `${id}${community ? `, your home in ${community},` : ""} ${text}`,
      nextQuestions("Show my mandates as a table"),
    ),
    closing: [progress(step, community ? `your home in ${community}` : "your home", community)],
  };
}

/** Who wants to buy or sell gets a mandate to complete and confirm; the terminal itself drafts the one of a sale. */
export function aboutMandateWish(question: Question): Reply | undefined {
  const { words } = question;
  if (HOW_IT_STANDS.test(words)) return aboutSales(question);
  const isSale = SELLING.test(words) && !/\?\s*$/.test(words);
  const wish = wishIn(question);
  // Also a place where the House has no homes. What is for sale doesn't lie where the member was looking before.
  const named =
    findAreas(words)[0]?.name ?? requirementNamedIn(words)?.areas[0] ?? (isSale && disposalFacts(words)?.community);
  if (named || isSale) wish.areas = named ? [named] : [];
  const place = wish.areas[0] ? ` in ${wish.areas[0]}` : "";
  if (isSale) {
    const thing = `your ${wish.type || (wish.beds === 0 ? "studio" : "home")}${place}`;
    const price = wish.priceMax ? ` at ${aed(wish.priceMax)}` : "";
    const deed = question.brought.length > 0 ? "" : ", add the title deed";
    return {
      text: replyText(
        `I have drafted the sale of ${thing}${price}. Correct what I misunderstood${deed} and confirm it; the Desk verifies the title before anything is shown to a buyer.`,
        nextQuestions(`How did prices${place || " in Dubai Marina"} move this year?`),
      ),
      closing: [progress(1, thing, wish.areas[0])],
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

const steps = {
  draft: "It waits for you to submit it.",
  submitted: "The Desk reads it next and then begins to look.",
  active: "The Desk is looking, and shows you what fits as soon as it is there.",
  paused: "It rests until you resume it.",
  fulfilled: "It is fulfilled; nothing more is to be done.",
  expired: "It has ended.",
  withdrawn: "You have withdrawn it.",
};

/** Mandates that a message names by their references. */
export function aboutNamedMandate({ words, store, speaker }: Question): Reply | undefined {
  const named = mandatesOf(store, speaker.seat).filter(({ id }) => words.includes(id));
  if (named.length === 0) return undefined;
  return { text: list(named.map(({ id, brief, status }) => `${id}, “${brief}”: ${steps[status]}`)) };
}

/** What the House buys and sells for the member; `opening` shows it as a table, too. */
export function aboutMandates(store: Store, { seat }: Speaker, opening: boolean): Reply {
  const mandates = mandatesOf(store, seat).filter(({ status }) => status === "active" || status === "submitted");
  const latest = mandates.at(-1);
  const buying = latest
    ? `The House looks for ${mandates.length === 1 ? "one thing" : `${mandates.length} things`} on your behalf. The latest is ${latest.id}: “${latest.brief}”`
    : "The House has no mandate of yours to buy yet. Tell me what it should find for you.";
  const sales = disposals.of(store, seat).map(({ id, community }) => (community ? `${id} in ${community}` : id));
  const selling = sales.length > 0 ? ` To sell it has ${list(sales)}.` : "";
  const table = opening ? line("VIEW", { dataset: "mandates", filter: {} }) : undefined;
  return { text: replyText(buying + selling, table) };
}
