import { isCallSmall } from "../../meetings/launch/openCall";
import { memberConversations, OWN } from "../../messaging/conversations/conversationList";
import { showUnreadBadge } from "../../messaging/push/unreadBadge";
import { askHouse } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { takeFromAddress } from "../../shell/takeFromAddress";
import type { TerminalStore } from "../state/terminalStore";
import { goto } from "./viewRouting";

const MESSAGES = "messages";

/** The member has read a conversation in its notification: the House is told, and the app's icon counts anew. */
async function markRead(conversationId: string): Promise<void> {
  await askHouse(`/messaging/conversations/${encodeURIComponent(conversationId)}/read`, {
    method: "POST",
    mayBeEmpty: true,
  });
  void memberConversations.refresh(OWN);
  await showUnreadBadge();
}

/** Opens a conversation, and its composer for an answer. An open call would lie above it. */
function showConversation(store: TerminalStore, conversationId: string, action: string): void {
  isCallSmall.set(true);
  const address = `/?panel=${MESSAGES}&cid=${encodeURIComponent(conversationId)}`;
  goto(store, MESSAGES, { record: conversationId, tab: action === "reply" ? action : undefined, address });
}

/** Whoever leaves the messages leaves their address as well: the concierge would open the conversation beside it. */
function forgetAddressOnLeaving(store: TerminalStore): () => void {
  let last = store.get().view;
  return store.subscribe(() => {
    const { view } = store.get();
    const hasLeft = last === MESSAGES && view !== MESSAGES;
    last = view;
    if (hasLeft && takeFromAddress("cid")) takeFromAddress("panel");
  });
}

/** Follows what the member does with a message's notification, as the site's worker tells it. */
export function bridgePushMessages(store: TerminalStore): () => void {
  // Browsers have none on an address that isn't secure.
  const worker: ServiceWorkerContainer | undefined = navigator.serviceWorker;
  const onMessage = ({ data }: MessageEvent<unknown>) => {
    const { type, conversation_id, action } = asRecord(data);
    const conversationId = asText(conversation_id);
    if (!conversationId) return;
    if (type === "zq:push-mark-read") markRead(conversationId).catch(() => {});
    else if (type === "zq:push-notification-click") showConversation(store, conversationId, asText(action));
  };
  worker?.addEventListener("message", onMessage);
  const stopFollowing = forgetAddressOnLeaving(store);
  return () => {
    worker?.removeEventListener("message", onMessage);
    stopFollowing();
  };
}
