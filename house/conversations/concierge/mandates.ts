import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { withoutRefusals } from "../../../src/chat/intents/refusals";
import { tradeWishIn, wantsToSellAndBuy } from "../../../src/chat/intents/tradeWish";
import { homeOnCard, isListingIntake, saleOfListing } from "../../../src/mandates/drafts/listingIntake";
import { isMandateCard, mandateCardType } from "../../../src/mandates/drafts/mandateCard";
import { detectMandateIntent } from "../../../src/mandates/drafts/mandateIntent";
import { mandateMeant } from "../../../src/mandates/drafts/mandateMeant";
import { disposalFacts } from "../../../src/mandates/sales/disposalIntent";
import { saleOrderedAgain } from "../../../src/mandates/sales/salesOnRecord";
import { homeSpokenOf, saleFacts, tellsOfHome } from "../../../src/mandates/sales/toldOfSale";
import { ordersSale, speaksOfOwnMandate, speaksOfSale } from "../../../src/portal/concierge/turn/turnFlags";
import { asList, asRecord, asText, parsedRecord, type ReplyRecord } from "../../../src/session/requests/replyFields";
import { askedToSee } from "../../../src/workspace/capabilities/matching/chatTextPatterns";
import { disposals, isOnSale } from "../../mandates/disposals";
import { isAtWork, mandatesOf } from "../../mandates/mandates";
import { findAreas } from "../../places/areas";
import type { Store } from "../../store";
import { readMessages } from "../conversations";
import { agrees } from "./courtesies";
import { describesHome } from "./homeWords";
import { line, nextQuestions, replyText } from "./markup";
import { askToTell, joined } from "./people";
import { aed, list, type Question, type Speaker, toldInAll } from "./question";
import type { Reply } from "./replyStream";
import { CHANGED_THERE, LEADS_THERE, progress } from "./sales";
import { wishIn } from "./wish";

const SELLING = /\b(sell|selling|dispos\w+|on the market)\b/i;

/** "No, for rent", "I'd rather let it"; but not "let it be vacant on transfer" or "it was for rent until May". */
const LETS_INSTEAD =
  /^\W*(?:(?:no|sorry|actually|rather|please|i|i['’]d|would|want|prefer)\W+)*(?:for rent|(?:to )?(?:let|rent) it(?: out)?|to let)(?:\W*$|[.,;]| instead\b| for \d)/i;

const IS_WITH_DESK = `Your sale is with the Desk. ${CHANGED_THERE} ${LEADS_THERE}`;

/** What the conversation has for sale, the newest first. */
function salesIn({ store, speaker, conversation }: Question) {
  const recorded = disposals.of(store, speaker.seat).map(asRecord);
  const isRecorded = (card: ReplyRecord) =>
    recorded.some(({ dedup_key }) => dedup_key === card.dedup_key) ||
    (isListingIntake(card) && saleOfListing(recorded, card) !== undefined);
  return readMessages(store, conversation, { limit: 2_000 })
    .messages.flatMap(({ context }) => asList(parsedRecord(context).inline_cards).map(asRecord))
    .filter((card) => isListingIntake(card) || (isMandateCard(card) && mandateCardType(card) === "disposal"))
    .reverse()
    .map((card) => ({
      dedup_key: asText(card.dedup_key),
      draft: homeOnCard(card),
      status: isRecorded(card) ? "confirmed" : "draft",
    }))
    .filter(({ dedup_key }, at, all) => all.findIndex((each) => each.dedup_key === dedup_key) === at);
}

/** The homes themselves, as their cards have them; the first one's may not be kept yet. */
function homesForSale(question: Question, told: readonly string[]): ReplyRecord[] {
  const homes = salesIn(question).map(({ draft }) => draft);
  return homes.length > 0 ? homes : told.filter(ordersSale).map(saleFacts);
}

/** Whether the House has the sale by now that the member speaks of. */
function isMeantSaleRecorded(question: Question): boolean {
  const { words } = question;
  if (detectMandateIntent(words)) return false;
  const sales = salesIn(question);
  const meant = mandateMeant(sales, {
    text: words,
    said: homeSpokenOf(words),
    newest: sales[0]?.dedup_key,
    tells: tellsOfHome(words),
    waits: ({ status }) => status === "draft",
    homeOf: ({ draft }) => draft,
  });
  return meant?.status === "confirmed";
}

/** "I confirm my purchase mandate" */
const DRAFTED = /\b(?:my|our|the|this) (?:[\w-]+ )?(?:mandate|sale|purchase)\b/i;

/** The member goes on with a mandate that was just drafted. They confirm it where it stands: nobody else does. */
export function aboutDraftedMandate(question: Question): Reply | undefined {
  const { words, answered, hasDrafted } = question;
  if (agrees(words.replace(DRAFTED, "it")) && (hasDrafted || /\bmandate\b/i.test(words))) {
    // They may have done so by now.
    return {
      text: `Good. ${hasDrafted ? "What was drafted here" : "A mandate"} counts once you have confirmed it where it stands; a message doesn’t do that.`,
    };
  }
  const tells = tellsOfHome(words);
  // A sale is drafted there alone, whatever more is told of it elsewhere.
  if (tells && answered.startsWith("The concierge drafts the mandate")) return { text: answered };
  const lets = LETS_INSTEAD.test(words);
  if (!(lets || tells || describesHome(words))) return undefined;
  // The terminal has its card above, however long ago, and brings it down to the answer.
  const told = toldInAll(question);
  const isSale = told.some((each) => ordersSale(each) && !wantsToSellAndBuy(each))
    ? question.hasCards && speaksOfSale(told, homesForSale(question, told))
    : /^(What I could take|Your sale is with the Desk)/.test(answered);
  if (!isSale) return undefined;
  if (lets) return askToTell(told.slice(told.findLastIndex(ordersSale)).reduce(joined));
  if (isMeantSaleRecorded(question)) return { text: IS_WITH_DESK };
  return {
    // What stands there already, the terminal changes only where the member corrects it.
    text: tells
      ? "What I could take from that stands in the mandate below now. Change anything else there, and confirm it."
      : "You change its terms in the mandate above until you confirm it, and on its page from then on.",
  };
}

/** Who wants to sell gets a mandate to complete and confirm, which the terminal itself drafts. */
export function aboutMandateWish(question: Question, isLast = false): Reply | undefined {
  const { words } = question;
  // "I want to sell my villa. What is it worth?" is first of all a question, "can you sell my villa?" is none.
  const isSale = ordersSale(words) && (isLast || /\?\s*$/.test(tradeWishIn(words)) || !/\?\s*$/.test(words));
  if (wantsToSellAndBuy(words)) {
    return {
      text: replyText(
        "You want both to sell and to buy. Which comes first?",
        nextQuestions("Sell my home first", "Open a purchase mandate first"),
      ),
    };
  }
  if (!isSale) return undefined;
  const onSale = disposals.of(question.store, question.speaker.seat).filter(isOnSale).map(asRecord);
  if (isMeantSaleRecorded(question) || saleOrderedAgain(onSale, words)) return { text: IS_WITH_DESK };
  const facts = disposalFacts(words);
  const { type, beds } = wishIn(question);
  // What is for sale doesn't lie where the member was looking before.
  const community = findAreas(words)[0]?.name ?? facts?.community;
  const place = community ? ` in ${community}` : "";
  const thing = `your ${type || (beds === 0 ? "studio" : "home")}${place}`;
  const price = facts?.expectation_aed ? ` at ${aed(Number(facts.expectation_aed))}` : "";
  const deed = question.brought.length > 0 ? "" : ", add the title deed";
  return {
    text: replyText(
      `I have drafted the sale of ${thing}${price}. Correct what I misunderstood${deed} and confirm it; the Desk verifies the title before anything is shown to a buyer.`,
      nextQuestions(`How did prices${place || " in Dubai Marina"} move this year?`),
    ),
    closing: [progress(1, thing, community)],
  };
}

const SHALL_SELL = "Shall the House sell a property of yours?";

/** Whoever only agrees to that hasn't said which one. */
export const aboutAgreedSale = ({ words, answered }: Question): Reply | undefined =>
  answered.startsWith(SHALL_SELL) && agrees(words)
    ? { text: "Write which one, such as “Sell my villa in Meydan”." }
    : undefined;

/** Words about selling that nothing else has answered. */
export function aboutSelling(question: Question): Reply | undefined {
  const { words } = question;
  if (ordersSale(words)) return aboutMandateWish(question, true);
  if (isQuestion(words) || !SELLING.test(withoutRefusals(words))) return undefined;
  return { text: replyText(SHALL_SELL, nextQuestions("Sell my apartment in JLT")) };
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

/** "Pause my disposal mandate", "change the budget of my purchase mandate": the Desk does that with what it has. */
export function aboutStandingMandate({ words, store, speaker, bringsCard }: Question): Reply | undefined {
  if (bringsCard || !speaksOfOwnMandate(words)) return undefined;
  return askedToSee(words) ? aboutMandates(store, speaker, true) : askToTell(words);
}

/** What the House buys and sells for the member; `opening` shows it as a table, too. */
export function aboutMandates(store: Store, { seat }: Speaker, opening: boolean): Reply {
  const mandates = mandatesOf(store, seat).filter(isAtWork);
  const latest = mandates.at(-1);
  const buying = latest
    ? `The House looks for ${mandates.length === 1 ? "one thing" : `${mandates.length} things`} on your behalf. The latest is ${latest.id}: “${latest.brief}”`
    : "The House has no mandate of yours to buy yet. Tell me what it should find for you.";
  const sales = disposals.of(store, seat).map(({ id, community }) => (community ? `${id} in ${community}` : id));
  const selling = sales.length > 0 ? ` To sell it has ${list(sales)}.` : "";
  const table = opening ? line("VIEW", { dataset: "mandates", filter: {} }) : undefined;
  return { text: replyText(buying + selling, table) };
}

/** How the member's mandates stand, and what one is. */
export function aboutOwnMandates({ words, store, speaker }: Question): Reply | undefined {
  if (/\bmandates\b/i.test(words))
    return aboutMandates(store, speaker, /\b(open|show|display|go to|pull up)\b/i.test(words));
  if (!/\bmandate\b/i.test(words)) return undefined;
  return {
    text: replyText(
      "A mandate tells the House what to buy or sell for you, up to which price and until when. You review it and confirm it yourself; nothing begins before that.",
      nextQuestions("What do homes in Dubai Marina cost?", "Show me villas in Dubai Hills Estate"),
    ),
  };
}
