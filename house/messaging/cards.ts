import { asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import type { Seat } from "../accounts";
import { requireListing } from "../homes/listings";
import type { Listing } from "../homes/openingListings";
import { Refusal } from "../refusal";
import type { House } from "../sessions";
import type { Store } from "../store";
import { requireShareable } from "../vault/documents";
import { shareDocument } from "../vault/sharing/shares";
import { type Chat, membersOf } from "./chats";
import { postMessage } from "./posting";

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

/** One person finds a paper in their Vault, too; several read it for as long as they belong to the conversation. */
function sharePaper(
  store: Store,
  { id, kind, handoff }: Chat,
  { account_id }: Pick<Seat, "account_id">,
  share: { node_id: string; note: string; created_at?: string },
): void {
  const others = membersOf(store, { id }).filter((member) => member.account_id !== account_id);
  const [other] = kind === "dm" && !handoff ? others : [];
  shareDocument(store, { account_id }, { ...share, to: other?.account_id ?? id });
}

/** Shares the papers that lie in conversations already: Houses of before let people read them without a share. */
export function sharePapersOfChats(store: Store): void {
  const written = store.all<Chat & { sender_id: string; created_at: string; node_id: string }>(
    `select chats.*, sender_id, created as created_at, json_extract(meta, '$.card.ref_id') as node_id
      from chat_messages join chats on chats.id = chat_id
      where json_extract(nullif(meta, ''), '$.card.ctype') = 'document' order by position`,
  );
  for (const { sender_id, created_at, node_id, ...chat } of written) {
    sharePaper(store, chat, { account_id: sender_id }, { node_id, created_at, note: "" });
  }
}

export function postCard(house: House, seat: Seat, chat: Chat, card: SharedCard, note = ""): void {
  house.store.inTransaction(() => {
    postMessage(house, chat, seat, { body: asText(card.snapshot.label), meta: { card } });
    if (card.ctype === "document") sharePaper(house.store, chat, seat, { node_id: card.ref_id, note });
  });
}
