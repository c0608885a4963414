/*
 * Records which documents were put into which conversations, and answers from that whether an
 * account may read one through a chat it belongs to.
 */
import type { Seat } from "../accounts";
import type { Store } from "../store";

/** Documents that lie in conversations as cards: whoever belongs to one may read them. */
export function sharedPaperTables(store: Store): void {
  store.createTables(`
    create table if not exists chat_papers (
      chat_id text not null references chats(id), document_id text not null, primary key (document_id, chat_id));
  `);
}

/**
 * Putting the same document into a chat twice keeps the single row and raises no error.
 */
export const putIntoConversation = (store: Store, chatId: string, documentId: string) =>
  store.run("insert or ignore into chat_papers (chat_id, document_id) values (?, ?)", chatId, documentId);

/**
 * Membership is looked up afresh on each call.
 */
export const isInConversation = (store: Store, { account_id }: Pick<Seat, "account_id">, documentId: string) =>
  store.first(
    "select 1 from chat_papers join chat_members using (chat_id) where document_id = ? and account_id = ?",
    documentId,
    account_id,
  ) !== undefined;
