import { asRecord, asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import type { PushText, WorkerScope } from "../../shell/workerScope";
import { showBrowserBadge } from "../push/appBadge";

/** What a push message may say. The back end may add fields of its own; they travel on to the pages. */
export interface PushPayload extends ReplyRecord {
  title?: unknown;
  body?: unknown;
  /** A notification takes the place of a shown one with the same tag. */
  tag?: unknown;
  /** False replaces a notification without alerting the member again. */
  renotify?: unknown;
  badge_count?: unknown;
  /** "badge_sync" shows nothing: the member has read the messages elsewhere. */
  type?: unknown;
  conversation_id?: unknown;
  dedup_key?: unknown;
  id?: unknown;
  target_panel_id?: unknown;
  target_panel_filters?: unknown;
  /** Where a click leads when no window is open. */
  url?: unknown;
}

/** What the pages hear of a click on a notification. */
export interface PushClick {
  type: "zq:push-notification-click";
  /** The pressed action, or "open" for the notification itself. */
  action?: string;
  conversation_id?: string | null;
  notification: ReplyRecord;
}

interface PushNotification extends NotificationOptions {
  title: string;
  renotify?: boolean;
  actions?: { action: string; title: string }[];
  data: ReplyRecord;
}

export function readPush(data: PushText | null): PushPayload {
  if (!data) return {};
  try {
    return asRecord(data.json());
  } catch {
    return { title: "Zorv Qent", body: data.text() };
  }
}

export const pushWords = (push: PushPayload) => ({
  title: asText(push.title) || "Zorv Qent Alert",
  body: asText(push.body) || "New activity in your Zorv Qent workspace.",
});

/** What a click needs to find the notification's place in the workspace. */
export const pushPlace = (push: PushPayload) => ({
  id: push.id ?? null,
  target_panel_id: push.target_panel_id ?? null,
  target_panel_filters: asRecord(push.target_panel_filters),
});

/** The conversation that a push message is about, or its notification; "" for none. */
const conversationOf = (push: ReplyRecord): string =>
  firstId(push, "conversation_id") || firstId(asRecord(push.target_panel_filters), "conversation_id");

const conversationTag = (conversation: string) => conversation && `conv:${conversation}`;

const conversationAddress = (conversation: string) =>
  conversation ? `/?panel=messages&cid=${encodeURIComponent(conversation)}` : "/";

function describePush(push: PushPayload): PushNotification {
  const conversation = conversationOf(push);
  return {
    ...pushWords(push),
    tag:
      asText(push.tag) ||
      conversationTag(conversation) ||
      firstText(push, "dedup_key") ||
      firstId(push, "id") ||
      "zq-push",
    renotify: Boolean(push.renotify ?? true),
    actions: conversation
      ? [
          { action: "reply", title: "Reply" },
          { action: "mark_read", title: "Mark Read" },
        ]
      : [],
    data: {
      ...push,
      ...pushPlace(push),
      conversation_id: conversation || null,
      url: asText(push.url) || conversationAddress(conversation),
    },
  };
}

export function showNotification(worker: WorkerScope, { title, ...options }: PushNotification): Promise<void> {
  return worker.registration.showNotification(title, options);
}

async function closeNotifications(worker: WorkerScope, tag: string): Promise<void> {
  for (const notification of await worker.registration.getNotifications(tag ? { tag } : {})) notification.close();
}

async function receivePush(worker: WorkerScope, push: PushPayload): Promise<void> {
  const { badge_count: badge } = push;
  if (typeof badge === "number") await showBrowserBadge(Math.max(0, badge)).catch(() => {});
  if (push.type !== "badge_sync") return showNotification(worker, describePush(push));
  await closeNotifications(worker, conversationTag(conversationOf(push))).catch(() => {});
}

/** The address that a click opens: the notification's own when it lies on this site, else its conversation's. */
function clickAddress(notification: ReplyRecord, siteOrigin: string): string {
  const fallback = conversationAddress(conversationOf(notification));
  try {
    const address = new URL(asText(notification.url) || fallback, siteOrigin);
    return address.origin === siteOrigin ? address.href : new URL(fallback, siteOrigin).href;
  } catch {
    return fallback;
  }
}

/** Every open window of the site, also those that the worker doesn't control. A call's page, framed or not, opens nothing. */
async function openWindows(worker: WorkerScope) {
  const pages = await worker.clients.matchAll({ type: "window", includeUncontrolled: true });
  return pages.filter(({ url }) => !new URL(url).pathname.startsWith("/meet/"));
}

/** Brings an open window to the front and tells it of the click; without one, a new window opens at the address. */
export async function bringToWindow(worker: WorkerScope, click: PushClick, address: string): Promise<void> {
  for (const page of await openWindows(worker)) {
    try {
      await page.focus();
    } catch {
      continue;
    }
    page.postMessage(click);
    return;
  }
  await worker.clients.openWindow(address);
}

async function answerClick(worker: WorkerScope, action: string, notification: ReplyRecord): Promise<void> {
  const conversation = conversationOf(notification) || null;
  const address = clickAddress(notification, worker.location.origin);
  if (action !== "mark_read" || !conversation) {
    const click: PushClick = {
      type: "zq:push-notification-click",
      action: action || "open",
      conversation_id: conversation,
      notification,
    };
    return bringToWindow(worker, click, address);
  }
  const pages = await openWindows(worker);
  for (const page of pages) page.postMessage({ type: "zq:push-mark-read", conversation_id: conversation });
  if (!pages.length) await worker.clients.openWindow(address);
}

/** Shows the terminal's push messages and answers clicks on them. */
export function displayPushes(worker: WorkerScope): void {
  worker.addEventListener("push", (event) => event.waitUntil(receivePush(worker, readPush(event.data))));
  worker.addEventListener("notificationclick", (event) => {
    event.notification.close();
    event.waitUntil(answerClick(worker, event.action, asRecord(event.notification.data)));
  });
}
