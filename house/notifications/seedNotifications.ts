/*
 * Writes the first client's bell from what other seeds have left in the store: a viewing that
 * awaits confirmation and the room about the same home. Older notifications are marked as read and
 * moved back, then five drafts are told with ages of their own. It has to run after the seats,
 * viewings and rooms are there, and does nothing if one of the three is missing.
 */
import { findSeatByCode } from "../accounts";
import { letDaysPass } from "../passingTime";
import { viewingProposal } from "../requests/viewingMoves";
import { viewings } from "../requests/viewings";
import { rooms } from "../rooms/rooms";
import { isoIn, type Store } from "../store";
import { type Notification, notifications, tell } from "./notifications";

/**
 * Four members are required, the rest is left to the defaults of tell, where a notification starts
 * out unread.
 */
type Draft = Pick<Notification, "title" | "body" | "event_type" | "category"> & Partial<Notification>;

/** What the first client finds in her bell: something of every category, some of it still to be read. */
export function seedNotifications(store: Store): void {
  const layla = findSeatByCode(store, "ZQ-LAYLA-FAMILY");
  const proposed = layla && viewings.of(store, layla).find(({ status }) => status === "pending_confirmation");
  // Matched by the home's ref, so that the offer and the viewing in her bell concern the same
  // home.
  const talking = layla && rooms.of(store, layla).find(({ ref }) => ref === proposed?.ref);
  if (!layla || !proposed || !talking) return;
  // What the earlier days of her purchases have told her is no news any more.
  for (const { id } of notifications.of(store, layla)) notifications.change(store, id, { unread: false });
  // Limited to her account and to notifications, so the purchases that they speak of keep their
  // dates.
  letDaysPass(store, 6, { account_id: layla.account_id, kinds: [notifications.kind] });

  const home = (ref: string) => ({ target_panel_id: "zqlistings", target_panel_filters: { ref }, entity_id: ref });
  // Two of the five are read already; the others leave unread out and so count in her bell. The
  // last takes its event_type from viewingProposal, whose members are spread last and win over
  // those of home.
  const drafts: [hoursAgo: number, Draft][] = [
    [
      300,
      {
        title: "Your reservation fee is settled",
        body: "The House has credited AED 25,000 to your purchase of ZQ-2125.",
        event_type: "commission.settled",
        category: "commissions",
        unread: false,
      },
    ],
    [
      120,
      {
        title: "Creek Lanterns 1804: the tower is topped out",
        body: "The next tenth of the price is due with the façade.",
        event_type: "milestone.reached",
        category: "capital_portfolio",
        target_panel_id: "portfolio",
        unread: false,
      },
    ],
    [
      50,
      {
        title: "A home that you looked at costs less",
        body: `The owners of ${proposed.ref} have lowered their asking price.`,
        event_type: "listing.price_changed",
        category: "inventory_pricing",
        ...home(proposed.ref),
      },
    ],
    [
      20,
      {
        title: "The House has answered your offer with another",
        body: "It stands for a week.",
        event_type: "deal_room.updated",
        category: "offers_transactions",
        target_panel_id: "deals",
        target_panel_filters: { room_id: talking.id },
        entity_type: "deal_room",
        entity_id: talking.id,
      },
    ],
    [
      3,
      {
        title: "The House proposes another time for your viewing",
        body: `Viewing ${proposed.id} of ${proposed.ref}.`,
        category: "leads_viewings",
        ...home(proposed.ref),
        ...viewingProposal(proposed),
      },
    ],
  ];
  for (const [hoursAgo, draft] of drafts) {
    // isoIn counts in minutes: 300 hours become -18,000, twelve and a half days ago. The bell
    // sorts by created_at, so the order of the drafts doesn't decide that of the list.
    tell({ store }, layla.account_id, { ...draft, created_at: isoIn(-hoursAgo * 60) });
  }
}
