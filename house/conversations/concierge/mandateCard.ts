import { isOtherWish } from "../../../src/chat/intents/homeWish";
import { createMandate } from "../../mandates/createMandate";
import { mandatesOf } from "../../mandates/mandates";
import { type Draft, keepSearch, searchIn } from "./homeSearch";
import { wantsToRent } from "./homeWords";
import { list, type Question } from "./question";
import { type HomeWish, placesNamedBy } from "./wish";

/** A home in the words of the page. */
const homeIn = ({ areas, type }: HomeWish) => ({ areas, property_type: type });

const givenIn = (wish: HomeWish): Partial<HomeWish> =>
  Object.fromEntries(Object.entries(wish).filter(([, value]) => value !== undefined && String(value) !== ""));

/** A search that names the place or the kind no more looks for something else. */
const looksElsewhere = (before: HomeWish, wish: HomeWish) =>
  isOtherWish(homeIn(before), homeIn(wish)) ||
  (before.areas.length > 0 && wish.areas.length === 0) ||
  (before.type !== "" && !wish.type);

/** The mandate that a wish completes, else a new one. What was ordered, only an order changes. */
function draftFor({ store, speaker, conversation, words }: Question, wish: HomeWish, isOrdered: boolean): Draft {
  const last = searchIn(store, speaker, conversation)?.drafted;
  const completes =
    last &&
    !mandatesOf(store, speaker.seat).some(({ key }) => key === last.key) &&
    (isOrdered
      ? !isOtherWish(homeIn(last.wish), homeIn(wish), words)
      : !(last.isOrdered || looksElsewhere(last.wish, wish)));
  if (!completes) return { key: `${createMandate.id}::${crypto.randomUUID()}`, wish, isOrdered };
  const said = [...new Set([...last.wish.said, ...wish.said])];
  return { ...last, wish: { ...last.wish, ...givenIn(wish), said }, isOrdered };
}

/** The mandate by which the Desk looks for just this already. */
export function mandateAtWork({ store, speaker, conversation }: Question, { said }: HomeWish) {
  const words = said.join();
  const drafted = searchIn(store, speaker, conversation)?.drafted;
  const known = drafted?.wish.said.join() === words ? drafted.key : undefined;
  return mandatesOf(store, speaker.seat).findLast(
    ({ key, brief, status }) => /submitted|active/.test(status) && (key === known || brief === words),
  );
}

/** A mandate for the Desk, which the member completes and confirms; ordered, or for what the House hasn't got. */
export function mandateCard(question: Question, wanted: HomeWish, isOrdered = false) {
  const drafted = draftFor(question, wanted, isOrdered);
  const { key, wish } = drafted;
  keepSearch(question, { drafted, wish });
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
