import { isOtherWish } from "../../../src/chat/intents/homeWish";
import { jsonRecords } from "../../jsonRecords";
import { createMandate } from "../../mandates/createMandate";
import { mandatesOf } from "../../mandates/mandates";
import { slug } from "../../slug";
import { saysWish, wantsToRent } from "./homeWords";
import { list, type Question } from "./question";
import { type HomeWish, placesNamedBy } from "./wish";

/** A mandate that the concierge has drafted in a conversation. */
interface DraftedMandate {
  conversation_id: string;
  key: string;
  wish: HomeWish;
  /** The member has asked for it; else their search found nothing. */
  isOrdered: boolean;
}

const draftedMandates = jsonRecords<DraftedMandate>("drafted_mandate");

/** A home in the words of the page. */
const homeIn = ({ areas, type }: HomeWish) => ({ areas, property_type: type });

const givenIn = (wish: HomeWish): Partial<HomeWish> =>
  Object.fromEntries(Object.entries(wish).filter(([, value]) => value !== undefined && String(value) !== ""));

/** A search that names the place or the kind no more looks for something else. */
const looksElsewhere = (before: HomeWish, wish: HomeWish) =>
  isOtherWish(homeIn(before), homeIn(wish)) ||
  (before.areas.length > 0 && wish.areas.length === 0) ||
  (before.type !== "" && !wish.type);

/**
 * The mandate that a wish completes, else a new one. An order completes whatever was drafted for the same home; a search
 * completes only its own draft, by words that say nothing else.
 */
function draftFor(question: Question, wish: HomeWish, isOrdered: boolean): Pick<DraftedMandate, "key" | "wish"> {
  const { store, speaker, conversation: conversation_id, words } = question;
  const { account_id } = speaker.seat;
  const recorded = mandatesOf(store, speaker.seat).map(({ key }) => key);
  const drafted = conversation_id
    ? draftedMandates.of(store, speaker.seat).filter((draft) => draft.conversation_id === conversation_id)
    : [];
  const known = drafted.findLast(
    (draft) =>
      !recorded.includes(draft.key) &&
      (isOrdered
        ? !isOtherWish(homeIn(draft.wish), homeIn(wish), words)
        : saysWish(words) && !(draft.isOrdered || looksElsewhere(draft.wish, wish))),
  );
  if (known) {
    const said = [...new Set([...known.wish.said, ...wish.said])];
    const completed = { ...known.wish, ...givenIn(wish), said };
    return draftedMandates.change(store, known.id, { wish: completed, isOrdered: isOrdered || known.isOrdered });
  }
  const name = `${createMandate.id}::${slug([wish.type || "home", ...placesNamedBy(wish), conversation_id].join(" "))}`;
  const taken = [...recorded, ...drafted.map(({ key }) => key)];
  let key = name;
  for (let next = 2; taken.includes(key); next++) key = `${name}-${next}`;
  const draft = { conversation_id, key, wish, isOrdered };
  return conversation_id ? draftedMandates.create(store, { ...draft, account_id }) : draft;
}

/** The mandate by which the Desk looks for just this already. */
export function mandateAtWork({ store, speaker, conversation }: Question, { said }: HomeWish) {
  const words = said.join();
  const drafted = draftedMandates
    .of(store, speaker.seat)
    .findLast(({ conversation_id, wish }) => conversation_id === conversation && wish.said.join() === words);
  return mandatesOf(store, speaker.seat).findLast(
    ({ key, brief, status }) => /submitted|active/.test(status) && (key === drafted?.key || brief === words),
  );
}

/** A mandate for the Desk, which the member completes and confirms; ordered, or for what the House hasn't got. */
export function mandateCard(question: Question, wanted: HomeWish, isOrdered = false) {
  const { key, wish } = draftFor(question, wanted, isOrdered);
  const { beds, priceMax, type, tenure, features = [], isToRent, said } = wish;
  const unsaid = features.filter((feature) => !said.join(" ").toLowerCase().includes(feature));
  const told = unsaid.length > 0 ? [...said, `features: ${list(unsaid)}`] : said;
  const requirement = told.join(", ").replace(/([.?!]), /g, "$1 ");
  return {
    type: "inline_card",
    inline_card: {
      card_type: "operation_confirmation",
      capability_id: createMandate.id,
      dedup_key: key,
      title: "Property mandate",
      subtitle: "The Desk looks beyond our stock",
      ...(!isOrdered && { zero_matches: true }),
      missing_fields: ["budget_max_aed", "timeline"],
      data: {
        requirement: isToRent && !said.some(wantsToRent) ? `To rent: ${requirement}` : requirement,
        property_type: type || undefined,
        community: placesNamedBy(wish).join(", ") || undefined,
        bedrooms: beds,
        tenure: tenure === "either" ? undefined : tenure,
        budget_max_aed: priceMax,
      },
    },
  };
}
