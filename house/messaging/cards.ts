import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { requireListing } from "../homes/listings";
import type { Listing } from "../homes/openingListings";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";
import { requireShareable } from "../vault/documents";
import type { Chat } from "./chats";
import { postMessage } from "./posting";
import { putIntoConversation } from "./sharedPapers";

/** A home or a document as a message carries it: the facts of the day on which it was shared. */
export interface SharedCard {
  ctype: "property" | "document";
  ref_id: string;
  snapshot: { label: string } & ReplyRecord;
}

export const propertyCard = ({
  ref,
  title,
  building,
  community,
  beds,
  size_sqft,
  price,
  availability,
}: Listing): SharedCard => ({
  ctype: "property",
  ref_id: ref,
  snapshot: { label: title, building, community, beds, size_sqft, ask_price: price, status: availability },
});

/** Refuses what the seat may not share. */
export function readCard(store: Store, seat: Seat, ctype: unknown, id: string): SharedCard {
  if (ctype === "property") return propertyCard(requireListing(store, id));
  if (ctype !== "document") throw new Refusal(400, "A card holds a property or a document.");
  const { title, ext, size, name } = requireShareable(store, seat, id);
  return {
    ctype: "document",
    ref_id: id,
    snapshot: { label: title, ext, is_zip: ext === "zip", size: size || undefined, name },
  };
}

export function postCard(house: House, seat: Seat, chat: Chat, card: SharedCard): void {
  house.store.inTransaction(() => {
    postMessage(house, chat, seat, { body: asText(card.snapshot.label), meta: { card } });
    if (card.ctype === "document") putIntoConversation(house.store, chat.id, card.ref_id);
  });
}
