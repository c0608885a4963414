/*
 * Decides what a panel's tab says: the opener's words come first, then a table of known panels,
 * then words made from the key itself. Every route ends in text, so callers can slice or show a
 * label without checking for a gap. The strip and the upsert in `openPanels.ts` both get their
 * names here.
 */
import { barePanelKey } from "./openItemId";

interface PanelMeta {
  label: string;
  badge: string;
}

/** How the tabs name panels; any other is named after its key. */
export const WORKSPACE_PANEL_META: Readonly<Record<string, PanelMeta>> = {
  inventory: { label: "Inventory", badge: "INVENTORY" },
  my_inventory: { label: "My Inventory", badge: "INVENTORY" },
  partner_inventory: { label: "Partner Inventory", badge: "INVENTORY" },
  zqlistings: { label: "Zorv Qent Listings", badge: "LISTINGS" },
  zorv_listings: { label: "Zorv Qent Listings", badge: "LISTINGS" },
  clients: { label: "Client Book", badge: "CLIENTS" },
  client_book: { label: "Client Book", badge: "CLIENTS" },
  house_clients: { label: "Client Book", badge: "CLIENTS" },
  allocations: { label: "Allocations", badge: "ALLOCATIONS" },
  deals: { label: "Deals", badge: "DEALS" },
  deal_rooms: { label: "Deal Rooms", badge: "DEALS" },
  mandates: { label: "Mandates", badge: "MANDATES" },
  submissions: { label: "Submissions", badge: "SUBMISSIONS" },
  campaigns: { label: "Campaigns", badge: "CAMPAIGNS" },
  marketing: { label: "Marketing & Automation", badge: "MARKETING" },
  marketing_centre: { label: "Marketing & Automation", badge: "MARKETING" },
  house_marketing: { label: "Marketing & Automation", badge: "MARKETING" },
  vault: { label: "Vault", badge: "VAULT" },
  notes: { label: "Notes", badge: "NOTES" },
  calendar: { label: "Calendar", badge: "CALENDAR" },
  messages: { label: "Messages", badge: "MESSAGES" },
  corporate_quotes: { label: "Projects & Quotes", badge: "QUOTES" },
  project: { label: "Project Blueprint", badge: "BLUEPRINT" },
};

/**
 * Turns runs of `_` and `-` into one space and raises each word's first letter: "supply_holds"
 * gives "Supply Holds". An empty key leaves an empty string, for which "Workspace" stands in.
 */
const wordsOf = (key: string) =>
  key.replace(/[_-]+/g, " ").replace(/(^|\s)\S/g, (letter) => letter.toUpperCase()) || "Workspace";

/** What a panel's tab says, unless its opener says otherwise. */
export function resolveWorkspacePanelDefaults(
  key: unknown,
  { label, title, badge }: { label?: string; title?: string; badge?: string } = {},
) {
  const panelKey = barePanelKey(key);
  // A plain index would also find what objects inherit, so a key such as "constructor" would yield
  // a function instead of no entry.
  const known = Object.hasOwn(WORKSPACE_PANEL_META, panelKey) ? WORKSPACE_PANEL_META[panelKey] : undefined;
  // `||` lets an empty label or badge fall through as a missing one does.
  return {
    panelKey,
    label: label || title || known?.label || wordsOf(panelKey),
    badge: badge || known?.badge || "PANEL",
  };
}
