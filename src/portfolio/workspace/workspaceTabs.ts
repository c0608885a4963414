import { isManagedPropertyId } from "../book/managedPropertyRecords";

/** The lab with the home that comes along in it. By the tab's own name, that home's dossier would lie over it. */
export const COMPARISON = "hold_or_sell";

/** The workspace's tabs with their labels, and by which other names they are asked for. */
const TABS = {
  overview: { label: "Overview & Asset Book", names: ["asset_book", "assets"] },
  tenancy: { label: "Tenancy & Cashflows", names: ["cashflows", "tenancy_cashflows"] },
  lab: { label: "Market & Investment Lab", names: ["investment_lab", "market", COMPARISON] },
  house_deals: { label: "House Acquisitions & Disposals", names: ["disposals", "acquisitions", "sell"] },
} as const;

export type WorkspaceTab = keyof typeof TABS;
const IDS = Object.keys(TABS) as WorkspaceTab[];
export const WORKSPACE_TABS = IDS.map((id) => ({ id, label: TABS[id].label }));

export function normalizeWorkspaceTab(value: unknown): WorkspaceTab | undefined {
  const name = String(value ?? "")
    .trim()
    .toLowerCase();
  return IDS.find((id) => id === name || TABS[id].names.some((other) => other === name));
}

/** What the workspace was opened for. */
export interface WorkspaceRequest {
  initialTab?: string;
  /** A holding opens in its dossier; any other record is one of the House's deals, or the lab's home. */
  initialEntityId?: string;
  initialSell?: boolean;
  sellDraft?: object | null;
  focusAction?: string;
}

interface Aim {
  tab?: WorkspaceTab;
  /** Its dossier lies over the tab. */
  holding?: string;
  /** The home in the lab, by its id or its name. */
  compared?: string;
}

/** Where a request leads: to a tab, to a holding, to both, or nowhere in particular. */
export function aimOf(request: WorkspaceRequest): Aim {
  const { initialTab, initialEntityId: entity, initialSell, sellDraft, focusAction } = request;
  const tab = normalizeWorkspaceTab(initialTab);
  if (entity && initialTab !== COMPARISON && isManagedPropertyId(entity)) return { tab, holding: entity };
  if (entity && tab === "lab") return { tab, compared: entity };
  return { tab: tab ?? (entity || initialSell || sellDraft || focusAction ? "house_deals" : undefined) };
}
