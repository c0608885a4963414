import { useEffect, useEffectEvent, useState } from "react";
import { readOutWords } from "../../chat/thread/readOut";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { useHouseEvent } from "../../shell/useHouseEvent";
import { useEvery } from "../../ui/timing/useEvery";
import { memberConversations, OWN } from "../conversations/conversationList";
import {
  enableDesktopNotifications,
  getNotificationPermission,
  isOnScreen,
  registerPushServiceWorker,
} from "../push/pushRegistration";
import { type OpenPanel, showDesktopNotification } from "../push/systemNotification";
import { showUnreadBadge } from "../push/unreadBadge";
import { type Bell, notificationFeed } from "./notificationFeed";
import { ALL_CHANNELS } from "./notificationRecords";

const POLL_MS = 25_000;
const NOTHING: Bell = { unread: 0, failed: false, channels: ALL_CHANNELS, errors: {} };

export interface NotificationHost {
  /** The House has moved something of the member's, other than a conversation. */
  onNews?: (record: ReplyRecord) => void;
  /** Opens a workspace panel for a record. Without it no record leads anywhere. */
  onOpenPanel?: OpenPanel;
  /** Takes a new record that asks for a decision into the conversation. */
  onInjectChatCard?: (record: ReplyRecord) => void;
}

/** The bell's records for as long as its view is there, and this device's registration for push messages. */
export function useNotifications({ onNews, onOpenPanel, onInjectChatCard }: NotificationHost) {
  const [bell, setBell] = useState(NOTHING);
  const [permission, setPermission] = useState(getNotificationPermission);

  const hearNews = useEffectEvent((record: ReplyRecord) => {
    if (record.entity_type === "conversation") {
      void memberConversations.refresh(OWN);
      showUnreadBadge().catch(() => {});
    } else onNews?.(record);
  });
  const hearArrival = useEffectEvent((record: ReplyRecord) => {
    // The conversation itself says what arrives in it.
    if (!isOnScreen(record)) void readOutWords(() => asText(record.title));
    if (record.action_required === true) onInjectChatCard?.(record);
    if (document.hidden) void showDesktopNotification(record, { onOpenPanel });
  });
  const [feed] = useState(() =>
    notificationFeed(setBell, { onNews: (record) => hearNews(record), onArrival: (record) => hearArrival(record) }),
  );

  const enablePush = async (promptIfDefault: boolean) => {
    const { ok, permission: now } = await enableDesktopNotifications({ promptIfDefault });
    if (ok || promptIfDefault) setPermission(now);
  };
  /** The device is its present member's, and rings for them if it may already. Nobody is asked for anything. */
  const start = () => {
    feed.start();
    void enablePush(false);
  };
  const begin = useEffectEvent(start);
  useEffect(() => {
    void registerPushServiceWorker();
    begin();
    return feed.stop;
  }, [feed]);
  useEvery(POLL_MS, feed.loadUnifiedNotifications);
  useHouseEvent("zq:session-restored", start);
  useHouseEvent("zq:notifications-refresh", () => void feed.loadUnifiedNotifications());
  useHouseEvent("zq:unified-notification", (record) => {
    if (record) feed.merge(record);
  });

  return { ...bell, feed, permission, enablePush: () => enablePush(true) };
}
