import { asRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { barePanelKey, makePanelOpenItemId, parseWorkspaceOpenItemId } from "./openItemId";
import { resolveWorkspacePanelDefaults } from "./panelLabels";

/** One tab. Whatever else its owner adds to it travels along. */
export interface OpenWorkspaceItem {
  /** As `openItemId.ts` reads it. */
  id: string;
  /** "panel", "thread", "blueprint" or a word of the owner's own. */
  kind?: string;
  panelKey?: string;
  label?: string;
  badge?: string;
  /** Only `false` makes a tab that stays. */
  closable?: boolean;
  hasUnsavedChanges?: boolean;
  onSaveBeforeClose?: (() => unknown) | null;
  /** How a panel's view was left: its filters, tab and the like. */
  subState?: ReplyRecord;
  active?: boolean;
}

/** What became of unsaved changes when an item was closed. */
export interface OpenItemCloseInfo {
  discarded: boolean;
  saved: boolean;
}

/** What opens a panel, or changes the open one. */
export interface PanelEntry extends Partial<OpenWorkspaceItem> {
  key?: string;
  instanceId?: string | number;
  title?: string;
}

/** Lists come from several owners and may have gaps. */
export type OpenItems = readonly (OpenWorkspaceItem | null | undefined)[];

const presentIn = <Item>(items: readonly (Item | null | undefined)[] | null | undefined): Item[] =>
  Array.isArray(items) ? items.filter(Boolean) : [];

/** A panel has one tab: asked for again, it changes in its place. */
export function upsertOpenWorkspacePanel(panels: OpenItems, entry: PanelEntry | null): OpenWorkspaceItem[] {
  const open = presentIn(panels);
  if (!entry) return open;
  const given = entry.panelKey || entry.key || entry.id;
  const panelKey = barePanelKey(
    String(given ?? "").startsWith("panel:") ? parseWorkspaceOpenItemId(given).panelKey : given,
  );
  if (!panelKey) return open;
  const id = entry.id?.startsWith("panel:") ? entry.id : makePanelOpenItemId(panelKey, entry.instanceId);
  const before = open.find((item) => item.id === id || item.panelKey === panelKey);
  const named = { ...entry, label: entry.label || entry.title || before?.label, badge: entry.badge || before?.badge };
  const item: OpenWorkspaceItem = {
    ...before,
    ...resolveWorkspacePanelDefaults(panelKey, named),
    id,
    kind: "panel",
    closable: entry.closable ?? before?.closable ?? true,
    hasUnsavedChanges: Boolean(entry.hasUnsavedChanges ?? before?.hasUnsavedChanges),
    onSaveBeforeClose: entry.onSaveBeforeClose ?? before?.onSaveBeforeClose,
    subState: { ...before?.subState, ...asRecord(entry.subState) },
  };
  return before ? open.map((each) => (each === before ? item : each)) : [...open, item];
}

export type SubStatePatch = ReplyRecord | ((subState: ReplyRecord) => ReplyRecord | null | undefined);

export const patchedSubState = (subState: ReplyRecord = {}, patch: SubStatePatch): ReplyRecord =>
  typeof patch === "function" ? (patch(subState) ?? {}) : { ...subState, ...patch };

/** Changes how a panel's view was left. */
export function patchOpenWorkspacePanelState(
  panels: OpenItems,
  idOrKey: string,
  patch: SubStatePatch,
): OpenWorkspaceItem[] {
  const open = presentIn(panels);
  const panelKey = parseWorkspaceOpenItemId(idOrKey).panelKey ?? idOrKey.trim();
  const item = panelKey && open.find((each) => each.id === idOrKey || each.panelKey === panelKey);
  if (!item) return open;
  return open.map((each) => (each === item ? { ...item, subState: patchedSubState(item.subState, patch) } : each));
}

/** "panel:notes" and "notes" close every notes tab, "panel:notes:2" only that one. */
export function removeOpenWorkspacePanel(panels: OpenItems, idOrKey: string): OpenWorkspaceItem[] {
  const text = idOrKey.trim();
  const { panelKey, instanceId } = parseWorkspaceOpenItemId(text);
  const key = panelKey ? (instanceId ? null : panelKey) : text;
  return presentIn(panels).filter((item) => !text || (item.id !== text && (key === null || item.panelKey !== key)));
}

const LONGEST_PANEL_LABEL = 36;

interface StripSources {
  threadItems?: OpenItems;
  /** Take the place of `openPanels`, when there are any. */
  panels?: readonly (PanelEntry | null | undefined)[];
  openPanels?: OpenItems;
  extraItems?: OpenItems;
  activeItemId?: string | null;
}

/** Threads, then panels, then whatever else is open; of items with the same id the first. */
export function buildWorkspaceOpenStripItems(sources: StripSources): OpenWorkspaceItem[] {
  const { threadItems, panels, openPanels, extraItems, activeItemId } = sources;
  const shownPanels: StripSources["panels"] = panels?.length ? panels : openPanels;
  const items = [
    ...presentIn(threadItems).map((item) => ({ ...item, kind: item.kind || "thread", badge: item.badge || "CHAT" })),
    ...presentIn(shownPanels).map((item) => {
      const { panelKey, label, badge } = resolveWorkspacePanelDefaults(item.panelKey || item.key, item);
      const id = item.id || makePanelOpenItemId(panelKey);
      return { ...item, id, kind: "panel", panelKey, label: label.slice(0, LONGEST_PANEL_LABEL), badge };
    }),
    ...presentIn(extraItems),
  ];
  const taken = new Set<string>();
  return items.flatMap((item) => {
    const id = String(item.id ?? "");
    if (!id || taken.has(id)) return [];
    taken.add(id);
    const active = activeItemId ? id === activeItemId : Boolean(item.active);
    return { ...item, closable: item.closable !== false, active };
  });
}

/** The item to show once one is closed: the one on screen, else the neighbour that takes the closed one's place. */
export function resolveNextActiveItemOnClose(
  items: OpenItems,
  closingId: string,
  activeId: string | null | undefined,
): string | null {
  const shown = presentIn(items);
  if (shown.length === 0) return null;
  const closing = shown.findIndex(({ id }) => id === closingId);
  if (closing < 0) return activeId ?? null;
  const rest = shown.filter((_, at) => at !== closing);
  if (activeId && activeId !== closingId && rest.some(({ id }) => id === activeId)) return activeId;
  return (rest[closing] ?? rest.at(-1))?.id ?? null;
}
