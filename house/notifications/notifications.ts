import { jsonRecords, type Kept } from "../jsonRecords";
import type { House } from "../sessions";

/** What the House tells a seat: its notices. The terminal's bell isn't there yet; it will show these too. */
export interface Notification {
  title: string;
  body: string;
  /** Such as "meeting.incoming". */
  event_type: string;
  category:
    | "leads_viewings"
    | "inventory_pricing"
    | "offers_transactions"
    | "capital_portfolio"
    | "compliance_admin"
    | "commissions";
  unread: boolean;
  read_at: string | null;
  severity: "critical" | "normal";
  group_count: number;
  action_required: boolean;
  action_taken?: string;
  action_card?: { actions: { id: string; label: string }[]; data: object };
  target_panel_id?: string;
  target_panel_filters?: object;
  deep_link?: string;
  entity_id?: string;
  entity_type?: string;
  dedup_key?: string;
  metadata: object;
}

export const notifications = jsonRecords<Notification>("notification");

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
