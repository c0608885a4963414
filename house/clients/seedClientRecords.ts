/*
 * Opens a record for each of one client's two seats and writes three past notices to the first.
 * The records are written directly and not through the Desk's moves, so no notices about these
 * decisions arise.
 */
import { findSeatByCode } from "../accounts";
import { disposals } from "../mandates/disposals";
import { tell } from "../notifications/notifications";
import { isoIn, type Store } from "../store";
import { clientRecords } from "./clientRecords";

/** How the first client stands at both of her desks, and what the House told her at one of them. */
export function seedClientRecords(store: Store): void {
  const [family, coast] = ["ZQ-LAYLA-FAMILY", "ZQ-LAYLA-COAST"].map((code) => findSeatByCode(store, code));
  // Both seats must exist; if one is missing, neither gets a record or a notice.
  if (!family || !coast) return;
  const channels = ["email"];
  clientRecords.open(store, family, {
    status: "verified",
    tier: "II",
    ceiling: 40_000_000,
    market: "UAE",
    autonomy: "standard",
    channels,
  });
  // Differs on purpose of show from the first: still in review, with a market in the House's own
  // words and no autonomy chosen.
  clientRecords.open(store, coast, {
    status: "in_review",
    tier: "I",
    ceiling: 5_000_000,
    market_on_file: "GULF STATES",
    channels,
  });

  // Listed from the oldest to the newest. The first one points to the client's first disposal, so
  // disposals have to be seeded before this; without one its entity_id is undefined.
  for (const { daysAgo, ...notice } of [
    {
      daysAgo: 9,
      title: "The title of Ironwood Court 1108 is verified",
      body: "The House now values your office. You will read its figure here.",
      event_type: "disposal.verified",
      category: "offers_transactions",
      target_panel_id: "disposals",
      entity_id: disposals.of(store, family)[0]?.id,
    },
    {
      daysAgo: 4,
      title: "The House has answered your question about ZQ-2104",
      body: "The beach belongs to the house, up to the tide line.",
      event_type: "listing.enquiry_answered",
      category: "leads_viewings",
      target_panel_id: "zqlistings",
      target_panel_filters: { ref: "ZQ-2104" },
    },
    {
      daysAgo: 2,
      title: "Your proof of address has expired",
      body: "Please file a bill or a bank letter of the last three months. It stands in your account, below Identity & KYC.",
      event_type: "kyc.expired",
      category: "compliance_admin",
      target_panel_id: "account",
      severity: "critical",
      action_required: true,
    },
  ] as const) {
    // Days are turned into minutes, and the minus sign puts them in the past: 9 days become
    // -12960.
    const created_at = isoIn(-daysAgo * 24 * 60);
    // Set after the spread, so all three count as read. The last one still asks her to act,
    // because that depends on action_required and not on unread.
    tell({ store }, family.account_id, { ...notice, unread: false, created_at });
  }
}
