import { jsonRecords, type Kept } from "../jsonRecords";
import type { House } from "../sessions";
import { isoNow, type Store } from "../store";
import { spreadNews } from "./notificationNews";

export const CATEGORIES = [
  "leads_viewings",
  "inventory_pricing",
  "offers_transactions",
  "capital_portfolio",
  "compliance_admin",
  "commissions",
] as const;

/** What the House tells a seat: it rings the terminal's bell and stands among the notices. */
export interface Notification {
  title: string;
  body: string;
  /** Such as "meeting.incoming". */
  event_type: string;
  category: (typeof CATEGORIES)[number];
  unread: boolean;
  read_at: string | null;
  severity: "critical" | "normal";
  group_count: number;
  action_required: boolean;
  action_taken?: string;
  action_card?: { actions: { id: string; label: string }[]; data: object };
  /** The client's own panel that shows what it is about; without one it leads nowhere. */
  target_panel_id?: string;
  target_panel_filters?: object;
  deep_link?: string;
  entity_id?: string;
  entity_type?: string;
  dedup_key?: string;
  metadata: object;
}

const records = jsonRecords<Notification>("notification");

/** Whatever is written or changed here reaches the bells that are open. */
export const notifications: typeof records = {
  ...records,
  create(store, given) {
    const record = records.create(store, given);
    spreadNews(store, record.account_id, { event: "notification", id: record.id });
    return record;
  },
  change(store, id, members) {
    const record = records.change(store, id, members);
    spreadNews(store, record.account_id, { event: "notification_updated", id });
    return record;
  },
};

/** What the House has told a seat, the newest first. */
export const newestOf = (store: Store, seat: { account_id: string }): Kept<Notification>[] =>
  notifications
    .of(store, seat)
    .reverse()
    .sort((one, other) => other.created_at.localeCompare(one.created_at));

export const readNow = () => ({ unread: false, read_at: isoNow() });

/** Every decision about something of a member's ends here. */
export function tell(
  { store }: Pick<House, "store">,
  accountId: string,
  notification: Pick<Notification, "title" | "body" | "event_type" | "category"> & Partial<Kept<Notification>>,
): void {
  notifications.create(store, {
    unread: true,
    read_at: null,
    severity: "normal",
    group_count: 1,
    action_required: false,
    metadata: {},
    ...notification,
    account_id: accountId,
  });
}
