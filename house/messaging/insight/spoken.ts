import type { Store } from "../../store";
import { type Message, readMessages } from "../messages";
import { namesOf } from "../people";

/** What somebody said in a conversation, by name. */
export interface Spoken {
  by: string;
  sender_id: string;
  text: string;
  at: string;
}

const isSpoken = ({ kind, deleted, sender_id, meta }: Message) =>
  sender_id !== "" && !deleted && ((kind === "text" && !meta) || kind === "voice");

/** The words of a conversation, the oldest first. */
export function spokenIn(store: Store, chatId: string): Spoken[] {
  const nameOf = namesOf(store);
  return readMessages(store, chatId)
    .filter(isSpoken)
    .map(({ kind, sender_id, body, words, created }) => ({
      by: nameOf(sender_id),
      sender_id,
      text: kind === "voice" ? words : body,
      at: created,
    }))
    .filter(({ text }) => text);
}
