import { asList, asText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asId, asTrue, maybeText, record } from "../../session/requests/replyRecords";
import { formatIsoMinute } from "../../ui/formats/houseTime";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** A record has come on the notification stream, exactly as it came. */
    "zq:sse-notification": ReplyRecord;
    /** A host has news of a record: its members take the place of those that the bell has. */
    "zq:unified-notification": ReplyRecord | undefined;
    /** The bell's list is read anew. */
    "zq:notifications-refresh": undefined;
  }
}

interface OfferedAction {
  id: string;
  label: string;
}

const readAction = (value: unknown): OfferedAction => {
  const id = isRecord(value) ? asId(value.id) : asId(value);
  return { id, label: (isRecord(value) && maybeText(value.label)) || id };
};

/** What the member may decide right in the bell. */
function offeredActions(card: unknown, { action_required, action_taken }: ReplyRecord): OfferedAction[] {
  if (isRecord(card) && Array.isArray(card.actions)) {
    return asList(card.actions)
      .map(readAction)
      .filter(({ id }) => id);
  }
  return action_required === true && !action_taken ? [{ id: "acknowledge", label: "Acknowledge" }] : [];
}

/** A record of the bell as it is shown. */
export const readNotification = record({
  id: asId,
  title: maybeText,
  body: maybeText,
  label: (_value, { event_type, category, group_count }) => {
    const event = maybeText(event_type) ?? maybeText(category) ?? "event";
    const grouped = asCount(group_count);
    return event.replaceAll(".", " · ") + (grouped > 1 ? ` (${grouped} grouped)` : "");
  },
  time: (_value, { created_at }) => formatIsoMinute(asText(created_at)),
  unread: asTrue,
  isCritical: (_value, { severity }) => severity === "critical",
  action_taken: maybeText,
  actions: (_value, given) => offeredActions(given.action_card, given),
});

/** Which records each tab of the drawer shows, besides those of its own category. */
export const NOTIFICATION_CATEGORY_TABS = [
  { id: "all", label: "All" },
  { id: "action_required", label: "Action Required" },
  { id: "leads_viewings", label: "Leads & Viewings" },
  { id: "inventory_pricing", label: "Inventory & Pricing" },
  { id: "offers_transactions", label: "Offers & Deals" },
  { id: "capital_portfolio", label: "Capital & Portfolio" },
  { id: "compliance_admin", label: "Compliance" },
] as const;

export type NotificationTab = (typeof NOTIFICATION_CATEGORY_TABS)[number]["id"];

export function isInTab({ category, action_required }: ReplyRecord, tab: NotificationTab): boolean {
  if (tab === "all") return true;
  return tab === "action_required" ? action_required === true : category === tab;
}

/** By which ways the House reaches a member. */
export const NOTIFICATION_CHANNELS = [
  ["in_app", "In-App Bell"],
  ["chat", "Chat Action Cards"],
  ["push", "Desktop Push"],
  ["email", "Email Digest"],
] as const;

export type NotificationChannel = (typeof NOTIFICATION_CHANNELS)[number][0];
export type NotificationChannels = Partial<Record<NotificationChannel, boolean>>;

export const ALL_CHANNELS: NotificationChannels = Object.fromEntries(NOTIFICATION_CHANNELS.map(([id]) => [id, true]));

/** A channel that nothing is known of is on. */
export const isOn = (channels: NotificationChannels, channel: NotificationChannel) => channels[channel] ?? true;
