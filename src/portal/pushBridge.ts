import { syncAppBadge } from "../messaging/push/appBadge";
import { askHouse } from "../session/askHouse";
import { asRecord, asText } from "../session/replyFields";
import { terminalHasView } from "../workspace/panels/pageViews";
import type { TerminalStore } from "./state/terminalStore";
import { goto } from "./viewRouting";

/** The member has read a conversation in its notification: the House is told, and the app's icon counts anew. */
async function markRead(conversationId: string): Promise<void> {
  await askHouse(`/messaging/conversations/${encodeURIComponent(conversationId)}/read`, {
    method: "POST",
    mayBeEmpty: true,
  });
  const { badge_count: unread } = asRecord(await askHouse("/notifications/badge-count"));
  if (typeof unread === "number") syncAppBadge(unread);
}

/** The address names the conversation, too, so that a reload opens it again. */
function showConversation(store: TerminalStore, conversationId: string): void {
  if (!terminalHasView("messages")) return;
  window.history.replaceState(window.history.state, "", `/?panel=messages&cid=${encodeURIComponent(conversationId)}`);
  goto(store, "messages", { record: conversationId });
}

/** Follows what the member does with a message's notification, as the site's worker tells it. */
export function bridgePushMessages(store: TerminalStore): () => void {
  // Browsers have none on an address that isn't secure.
  const worker: ServiceWorkerContainer | undefined = navigator.serviceWorker;
  const onMessage = ({ data }: MessageEvent<unknown>) => {
    const { type, conversation_id } = asRecord(data);
    const conversationId = asText(conversation_id);
    if (!conversationId) return;
    if (type === "zq:push-mark-read") markRead(conversationId).catch(() => {});
    else if (type === "zq:push-notification-click") showConversation(store, conversationId);
  };
  worker?.addEventListener("message", onMessage);
  return () => worker?.removeEventListener("message", onMessage);
}
