import { notifications, readNow, tell } from "../notifications/notifications";
import type { House } from "../sessions";
import { isoNow, type Store } from "../store";
import type { Chat } from "./chats";
import { type Message, previewOf, unreadOf } from "./messages";
import { namesOf } from "./people";

/** Push messages use it, too: a device that gets both shows one notification. */
const keyOf = (chatId: string) => `conv:${chatId}`;

const unreadRecord = (store: Store, account_id: string, chatId: string) =>
  notifications.of(store, { account_id }).findLast(({ dedup_key, unread }) => unread && dedup_key === keyOf(chatId));

/** A member hears of new messages once for each conversation, however many there are. */
export function ringBell(house: Pick<House, "store">, { id, title }: Chat, message: Message, accountId: string): void {
  const { store } = house;
  const news = {
    title: [namesOf(store)(message.sender_id), title].filter(Boolean).join(" · "),
    body: previewOf(message),
    group_count: Math.max(unreadOf(store, accountId, id), 1),
  };
  const former = unreadRecord(store, accountId, id);
  if (former) {
    notifications.change(store, former.id, { ...news, created_at: isoNow() });
    return;
  }
  tell(house, accountId, {
    ...news,
    event_type: "message.received",
    category: "leads_viewings",
    target_panel_id: "messages",
    target_panel_filters: { conversation_id: id },
    entity_type: "conversation",
    entity_id: id,
    dedup_key: keyOf(id),
  });
}

/** Whoever reads a conversation needs no notice of it any more. */
export function settleBell({ store }: Pick<House, "store">, accountId: string, chatId: string): void {
  const record = unreadRecord(store, accountId, chatId);
  if (record) notifications.change(store, record.id, readNow());
}
