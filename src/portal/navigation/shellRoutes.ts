import type { NotificationTarget } from "../../messaging/notifications/notificationTarget";
import { type HouseMode, OPEN_HOME_KEY } from "../../session/houseMode";
import { firstId, type ReplyRecord } from "../../session/requests/replyFields";
import { maybeText, record } from "../../session/requests/replyRecords";
import { tabStorage } from "../../shell/browserStorage";
import { hear, takeRequests } from "../../shell/houseEvents";
import { HOME_SECTIONS, type HomeCard } from "../../workspace/panels/drawerCards";
import { pageHasPanel, terminalHasView } from "../../workspace/panels/pageViews";
import type { OpenPanelRequest } from "../../workspace/panels/panelRequest";
import { resolveWorkspacePanel } from "../../workspace/panels/panelResolver";
import type { TerminalStore } from "../state/terminalStore";
import { conciergeHears, tellConcierge } from "./conciergeEvents";
import { goto } from "./viewRouting";

/** A card that has no panel but a view of its own. */
const CALENDAR = "calendar";

function leadsSomewhere({ id }: HomeCard): boolean {
  if (id === CALENDAR) return terminalHasView(id);
  const panel = resolveWorkspacePanel({ role: "client", detail: { id } });
  return panel?.type === "custom" ? pageHasPanel(panel.key) : panel !== null;
}

/** What the terminal offers at each of the House's desks. */
export const cardsOf = (mode: HouseMode): readonly HomeCard[] =>
  (HOME_SECTIONS[mode === "corporate" ? "client_corporate" : "client"]?.cards ?? []).filter(leadsSomewhere);

export function goHome(store: TerminalStore): void {
  tabStorage.write(OPEN_HOME_KEY, "1");
  tellConcierge(store, "zq:go-chat-home", undefined);
}

export function openCapability(store: TerminalStore, id: string, title: string): void {
  if (id === CALENDAR) goto(store, id);
  else tellConcierge(store, "zq:open-panel", { id, title }, 30);
}

/** Where a notification's filters name the record that it is about, the likeliest first. */
const RECORD_FILTERS = [
  "entity_id",
  "focus_id",
  "room_id",
  "deal_room_id",
  "disposal_id",
  "sign_request_id",
  "doc_id",
  "invitation_id",
  "quote_id",
  "conversation_id",
  "thread_id",
  "email_id",
  "id",
];

const readNotification = record({
  title: maybeText,
  event_type: maybeText,
  entity_type: maybeText,
});

/** The panel that a notification leads to, on the record that it is about. */
export function notificationPanel(panelId: string, filters: ReplyRecord, notif: ReplyRecord): OpenPanelRequest {
  const { title = panelId, ...kinds } = readNotification(notif);
  const entityId = firstId(filters, ...RECORD_FILTERS) || firstId(notif, "entity_id") || undefined;
  return { id: panelId, panel_id: panelId, title, filters, notif, ...kinds, entity_id: entityId, focus_id: entityId };
}

/**
 * Whether the page has a panel of its own for what a notification is about. The notices, where all else ends, only say
 * the same again.
 */
export function notificationLeads({ panelId, filters }: NotificationTarget, notif: ReplyRecord): boolean {
  const panel = resolveWorkspacePanel({ role: "client", detail: notificationPanel(panelId, filters, notif) });
  if (panel?.type !== "custom") return panel !== null;
  return pageHasPanel(panel.key) && (panel.key !== "notices" || panelId === panel.key);
}

export const openNotificationPanel = (store: TerminalStore, ...notification: Parameters<typeof notificationPanel>) =>
  tellConcierge(store, "zq:open-panel", notificationPanel(...notification), 35);

/** Shows a home that was shared in a conversation. */
export const followSharedListings = (store: TerminalStore): (() => void) =>
  takeRequests("zq:open-listing", ({ listingId }) => {
    tellConcierge(store, "zq:open-panel", { id: "zqlistings", entity_id: listingId, fromUrlSearch: true }, 35);
  });

/** Takes what another view asks of the concierge to it: to show a panel, or to begin a message. */
export function relayToConcierge(store: TerminalStore): () => void {
  const stops = (["zq:open-panel", "zq:concierge-prompt"] as const).map((name) =>
    hear(name, (request) => {
      if (!conciergeHears(store)) tellConcierge(store, name, request, 35);
    }),
  );
  return () => {
    for (const stop of stops) stop();
  };
}
