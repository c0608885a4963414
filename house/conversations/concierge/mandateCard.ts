import { createMandate } from "../../mandates/createMandate";
import { isAtWork, mandatesOf } from "../../mandates/mandates";
import { briefOf } from "../../mandates/purchaseBrief";
import { HOMES, ordersPurchase, wantsToRent } from "./homeWords";
import { joined } from "./people";
import type { Question } from "./question";
import { type HomeWish, placesNamedBy } from "./wish";

/** What the Desk is to look for, in the member's own words; "and in JVT?" doesn't say that it is a villa. */
function requirementOf(wish: HomeWish): string {
  const { said = [], type, features = [], isToRent } = wish;
  const isWhole = !type || HOMES.test(said.join());
  const words = isWhole ? said : [briefOf({ ...wish, areas: placesNamedBy(wish) }), ...features];
  return `${isToRent && !said.some(wantsToRent) ? "To rent: " : ""}${words.reduce(joined, "")}`;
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
        property_type: type || undefined,
        community: placesNamedBy(wish).join(", ") || undefined,
        bedrooms: beds,
        tenure: tenure === "either" ? undefined : tenure,
        budget_max_aed: priceMax,
      },
    },
  };
  return { card, atWork: recorded.find(isAtWork) };
}
