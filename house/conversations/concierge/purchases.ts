import { FIND_COMMAND_PATTERN } from "../../../src/chat/intents/chatRequirement";
import { kindsIn } from "../../../src/chat/intents/homeWish";
import { isQuestion } from "../../../src/chat/intents/memberTurn";
import { OWNED_HOME } from "../../../src/chat/intents/searchWords";
import { createMandate } from "../../mandates/createMandate";
import { isAtWork, mandatesOf } from "../../mandates/mandates";
import { briefOf } from "../../mandates/purchaseBrief";
import { findAreas } from "../../places/areas";
import { rememberHomes, searchIn, shownIn } from "./homeSearch";
import { asksForHomes, HOMES, ordersPurchase, priceToldIn, saysMore, wantsToRent } from "./homeWords";
import { nextQuestions, replyText } from "./markup";
import { joined } from "./people";
import { budgetIn, type Question } from "./question";
import type { Reply } from "./replyStream";
import { type HomeWish, wishedFor, wishIn } from "./wish";

/** What the Desk is to look for, in the member's own words; "and in JVT?" doesn't say that it is a villa. */
function requirementOf(wish: HomeWish): string {
  const { said = [], type, features = [], isToRent } = wish;
  const isWhole = !type || HOMES.test(said.join());
  const words = isWhole ? said : [briefOf(wish), ...features];
  return `${isToRent && !words.some(wantsToRent) ? "To rent: " : ""}${words.reduce(joined, "")}`;
}

/**
 * A mandate for the Desk, which the member completes and confirms, and the one by which the Desk looks for it already. The
 * page brings a card up to date by its key, which is what the wish began with: what was ordered, only an order changes.
 */
export function mandateFor({ store, speaker, conversation }: Question, wish: HomeWish, isOrdered = false) {
  const { beds, priceMax, type, tenure, said = [] } = wish;
  const searched = said[said.findLastIndex(ordersPurchase) + 1];
  const key = `${createMandate.id}::${conversation}::${(!isOrdered && searched) || said[0]}::`;
  const recorded = mandatesOf(store, speaker.seat).filter((mandate) => mandate.key.startsWith(key));
  const card = {
    type: "inline_card",
    inline_card: {
      card_type: "operation_confirmation",
      capability_id: createMandate.id,
      dedup_key: key + recorded.length,
      title: "Property mandate",
      subtitle: "The Desk looks beyond our stock",
      ...(!isOrdered && { zero_matches: true }),
      missing_fields: ["budget_max_aed", "timeline"],
      data: {
        requirement: requirementOf(wish),
        // The card has room for one.
        property_type: kindsIn(type).length === 1 ? type : undefined,
        community: wish.areas.join(", ") || undefined,
        bedrooms: beds,
        tenure: tenure === "either" ? undefined : tenure,
        budget_max_aed: priceMax,
      },
    },
  };
  return { card, atWork: recorded.find(isAtWork) };
}

const BELOW_PURCHASE = /^(Gladly\. The mandate below|That stands in|You change the terms)/;

/** The mandate to buy what was looked for. What is told below completes it, save a question, "show me …" and another home. */
export function aboutPurchase(asked: Question): Reply | undefined {
  const { store, speaker, conversation, words, told, answered, isPlaced } = asked;
  const isNew = ordersPurchase(words);
  const before = told.at(-2) ?? "";
  // Nobody looks for a home where the one lies that they have just spoken of selling.
  const isBesideSale = isNew && !isPlaced && /\bsell/i.test(before);
  const question = isBesideSale ? { ...asked, areas: findAreas(before.replace(OWNED_HOME, "")) } : asked;
  const search = wishedFor(question);
  const { areas, said = [] } = search;
  const isOther = said[0] === told.at(-1);
  const wish = isNew && isOther ? { ...wishIn(question), areas, said } : search;
  const looksAround = isOther || isQuestion(words) || FIND_COMMAND_PATTERN.test(words);
  // "My budget for furniture is 200k" names another sum.
  const tells = (asksForHomes(words) || saysMore(words)) && (budgetIn(words) === undefined || priceToldIn(words));
  if (!isNew && (looksAround || !tells || !BELOW_PURCHASE.test(answered))) return undefined;
  rememberHomes(question, shownIn(store, searchIn(store, speaker, conversation)), wish);
  const { card, atWork } = mandateFor(question, wish, true);
  if (atWork && !isNew) return { text: `You change the terms of ${atWork.id} on its page.` };
  const place = areas[0] ? ` in ${areas[0]}` : "";
  const begin = isNew
    ? `Gladly. The mandate below tells the Desk what to look for${place}.`
    : "That stands in the mandate below now.";
  return {
    text: replyText(
      `${begin} Complete it and confirm it; nothing begins before that.`,
      nextQuestions(`Show me homes${place || " in Dubai Hills Estate"}`),
    ),
    closing: [{ ui_directive: card }],
  };
}
