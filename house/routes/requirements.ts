import { formatAedAmount } from "../../src/listings/listingFormats";
import { asList, asNumber, asText, type ReplyRecord } from "../../src/session/replyFields";
import { type ListingWish, listingsFor } from "../records/listings";
import { recordMandate } from "../records/mandates";
import { Refusal } from "../refusal";
import type { Routes } from "../requests";

const readWish = (given: ReplyRecord): ListingWish => ({
  areas: asList(given.areas).map(asText).filter(Boolean),
  beds: asNumber(given.beds_min),
  priceMax: asNumber(given.budget_max),
  type: asText(given.property_type).toLowerCase(),
  tenure: given.tenure === "ready" || given.tenure === "offplan" ? given.tenure : "either",
});

/** "2-bedroom apartment in Dubai Marina, up to AED 3,000,000", as the Desk reads it. */
function briefOf({ areas, beds, priceMax, type, tenure }: ListingWish): string {
  const home = [
    beds === undefined ? "" : beds === 0 ? "studio" : `${beds}-bedroom`,
    { ready: "ready", offplan: "off-plan", either: "" }[tenure],
    type || (beds === 0 ? "" : "home"),
  ];
  const place = areas.length > 0 && ` in ${areas.join(" or ")}`;
  const price = priceMax !== undefined && `, up to ${formatAedAmount(priceMax)}`;
  const words = [home.filter(Boolean).join(" "), place, price].filter(Boolean).join("");
  return `${words.charAt(0).toUpperCase()}${words.slice(1)}`;
}

/** What a client wants to buy, told as the members of a form. */
export const requirementRoutes: Routes = ({ members }, { store }) => {
  members.post("/client/requirements", ({ seat, given }) => {
    if (seat.role !== "client") throw new Refusal(403, "Only clients give the House a mandate here.");
    const wish = readWish(given);
    if (wish.areas.length === 0 && wish.priceMax === undefined) throw new Refusal(422, "Name an area or a budget.");
    const key = asText(given.dedup_key) || crypto.randomUUID();
    const status = given.auto_activate === false ? "draft" : "active";
    const { id } = recordMandate(store, seat, key, { ...given, brief: briefOf(wish), readiness: wish.tenure }, status);
    return { id, matches_computed: listingsFor(store, wish).length };
  });
};
