import type { VaultPack } from "../../../chat/attachments/VaultPackChips";
import { saleOfListing } from "../../../mandates/drafts/listingIntake";
import { clientDisposals } from "../../../mandates/records/clientLists";
import type { MandateType } from "../../../mandates/records/mandateRecords";
import { asRecord, firstId } from "../../../session/requests/replyFields";
import { raise } from "../../../shell/houseEvents";
import { takeFromAddress } from "../../../shell/takeFromAddress";
import { recentPress } from "../../../ui/focus/recentPress";
import { setListingsChatFilter } from "../../../workspace/panels/listingsChatFilter";
import { dispatchPanelFilter } from "../../../workspace/panels/panelFilterEvents";
import type { OpenPanelRequest } from "../../../workspace/panels/panelRequest";
import { panelOfCommand, resolveWorkspacePanel } from "../../../workspace/panels/panelResolver";
import { SALE_FORM } from "../../../workspace/panels/saleForm";
import type { PanelCommand, PanelWish } from "../../../workspace/splitView/panelCommand";
import { leavePrivateOffice } from "../../navigation/followHouseMode";
import { placeOfPanel } from "../../places";
import { changeConcierge, changePanel, currentThread, isOpenAt, type TerminalStore } from "../../state/terminalStore";
import { showMandateCard } from "../turn/mandateCardOffer";
import { lastFiling } from "../turn/threadFilings";

declare module "../../../shell/houseEvents" {
  interface HouseEvents {
    /** The panel beside the conversation has opened. */
    "zorv:panel-open": undefined;
  }
}

declare global {
  /** The address whose panel this page has opened. */
  var __zqInitialClientUrlPanelSearch: string | undefined;
}

type CustomWish = Extract<PanelWish, { type: "custom" }>;

/** Asked for in the conversation, these come with a card of their own there. */
const MANDATE_PANELS: ReadonlyMap<string, MandateType> = new Map([
  ["purchase_mandate", "purchase"],
  ["disposal_mandate", "disposal"],
]);

/** Opens or closes the panel as it stands. */
export function setPanelOpen(store: TerminalStore, open: boolean): void {
  if (store.get().concierge.panel.open === open) return;
  if (open) {
    changePanel(store, { open });
    changeConcierge(store, { historyOpen: false });
    raise("zorv:panel-open");
  } else changePanel(store, { open, context: null });
}

/** Shows something beside the conversation. The home board stays, where it is on screen. */
export function showPanel(store: TerminalStore, wish: PanelWish): void {
  const last = store.get().concierge.panel.command?.seq ?? 0;
  const command = { ...wish, seq: Math.max(Date.now(), last + 1) } as PanelCommand;
  changePanel(store, { command, pressedAt: recentPress() });
  setPanelOpen(store, true);
}

/** The same from the conversation, which takes the home board's place. */
export function openPanel(store: TerminalStore, wish: PanelWish): void {
  changeConcierge(store, { home: false });
  showPanel(store, wish);
}

/** Shows the listings as they are narrowed at present, or one of their homes. */
export const openListings = (store: TerminalStore, home?: string): void =>
  openPanel(store, { type: "custom", key: "zqlistings", title: "Zorv Qent Listings", entity_id: home });

/** Shows a folder that the vault has taken in. */
export function showFolder(store: TerminalStore, { folder_name, zip_name, folder_id }: VaultPack): void {
  const folderName = folder_name || zip_name || "";
  showPanel(store, { type: "doc-search", query: folderName, folderName, folderId: folder_id ?? undefined });
}

/** Asked for as a whole, the listings forget what the conversation had narrowed them to. */
function withoutFilters<Wish extends CustomWish>(wish: Wish): Wish {
  const isNarrowed = Object.keys(wish.filters ?? {}).length > 0 || wish.query || wish.entity_id;
  if (wish.key !== "zqlistings" || isNarrowed) return wish;
  setListingsChatFilter(null);
  dispatchPanelFilter({ clear: true, replace: true, filters: {} });
  return { ...wish, clear: true, replace: true, filters: {}, panelFilters: {} };
}

/** What a command is about, wherever it says so. */
function recordOf(wish: CustomWish): string {
  const { filters = {} } = wish;
  return firstId(wish, "entity_id", "focus_id") || firstId(filters, "entity_id", "focus_id", "room_id", "deal_room_id");
}

/** The form for a sale begins with what was filed last in the conversation, unless that is on record by now. */
function withFiling(store: TerminalStore, wish: CustomWish): CustomWish {
  const thread = currentThread(store.get());
  const filing = thread && lastFiling(store.messagesOf(thread.id));
  if (wish.key !== SALE_FORM || wish.docs || !filing) return wish;
  if (saleOfListing(clientDisposals.known(thread.clientId).answer, filing)) return wish;
  return { ...wish, docs: filing.docs, ...(filing.prefill && { prefill: filing.prefill }) };
}

/** Opens a panel that the House's workflows or a card ask for. */
export function openConciergePanel(store: TerminalStore, asked: PanelWish): void {
  const wish: PanelWish = asked.type === "custom" ? panelOfCommand(asked) : asked;
  if (wish.type === "custom") {
    const key = wish.key === "rooms" || wish.key === "deal_rooms" ? "deals" : wish.key;
    openPanel(store, withoutFilters(withFiling(store, { ...wish, key, entity_id: recordOf(wish) || undefined })));
  } else openPanel(store, wish);
}

/** The panel of the client's seat that a request means. */
function wishOf(request: OpenPanelRequest): PanelWish {
  const panel = resolveWorkspacePanel({ role: "client", detail: request });
  if (!panel) return { type: "custom", key: "notices", title: request.title || "House Notices" };
  if (panel.type === "doc-search") return panel;
  // Who names nothing but the key hasn't named the panel.
  const title = panel.title === panel.key ? (placeOfPanel(panel.key)?.title ?? panel.title) : panel.title;
  return { ...panel, title, entityQuery: panel.query ?? request.query, prefill: request.prefill };
}

/** Follows a request that any view, notification or link may make. Answers whether a panel opened. */
export function followPanelRequest(store: TerminalStore, request: OpenPanelRequest): boolean {
  const wish = wishOf(request);
  if (wish.type !== "custom") {
    openPanel(store, wish);
    return true;
  }
  const desk = placeOfPanel(wish.key)?.desk;
  if (!isOpenAt(desk, store.get())) {
    const leadsThere = desk === "real_estate" && (request.fromUrlSearch || request.notif);
    if (!leadsThere) return false;
    leavePrivateOffice(store);
  }
  const mandate = request.skipChatStage ? undefined : MANDATE_PANELS.get(wish.key);
  if (mandate) void showMandateCard(store, mandate, asRecord(wish.prefill));
  openPanel(store, withoutFilters(wish));
  return true;
}

const wordOf = (search: string, name: string, longest: number): string => {
  const value = new URLSearchParams(search).get(name)?.trim() ?? "";
  const isWord = /^[\w-]+$/.test(value) && value.length <= longest && !(value in {});
  return isWord ? value : "";
};

/** Opens the panel that the page's address names, once for each address. */
function followPanelAddress(store: TerminalStore): void {
  const { search } = window.location;
  const id = wordOf(search, "panel", 48);
  if (!id || globalThis.__zqInitialClientUrlPanelSearch === search) return;
  const tab = wordOf(search, "tab", 32);
  const request = { id, skipChatStage: true, fromUrlSearch: true, ...(tab && { subTab: tab, filters: { tab } }) };
  if (followPanelRequest(store, request)) globalThis.__zqInitialClientUrlPanelSearch = search;
}

/** Opens what a link to the terminal names: a panel, a shared home. */
export function followAddress(store: TerminalStore): void {
  // First, or what remains would count as another address, whose panel opens anew with the next concierge.
  const home = takeFromAddress("listing_id");
  followPanelAddress(store);
  if (home) followPanelRequest(store, { id: "zqlistings", entity_id: home, fromUrlSearch: true });
}
