/*
 * Holds a surface's open panels in React state, in a ref and in a module-wide map, and merges them
 * with the caller's threads and extras into one strip. Each change goes through `keep`, which
 * writes all three. Selecting or closing an item first finds its owner from its id, then calls
 * that owner's callback. Only panels are opened and closed here; threads and extras stay in the
 * caller's lists, and it is told when one should go.
 */
import { useMemo, useRef, useState } from "react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { getSessionCacheKey } from "../../session/sessionStore";
import { barePanelKey, parseWorkspaceOpenItemId } from "./openItemId";
import {
  buildWorkspaceOpenStripItems,
  type OpenItemCloseInfo,
  type OpenItems,
  type OpenWorkspaceItem,
  type PanelEntry,
  patchedSubState,
  patchOpenWorkspacePanelState,
  removeOpenWorkspacePanel,
  resolveNextActiveItemOnClose,
  type SubStatePatch,
  upsertOpenWorkspacePanel,
} from "./openPanels";

/** What a surface has open. */
interface HeldPanels {
  openPanels: readonly OpenWorkspaceItem[];
  /** How each panel was left, by its key; also of those closed since. */
  subStates: Readonly<Record<string, ReplyRecord>>;
}

/** It lasts as long as the page, for it holds the save actions of unsaved panels. */
const workspaceOpenItemsCache = new Map<string, HeldPanels>();
export const clearWorkspaceOpenItemsCache = () => workspaceOpenItemsCache.clear();
// Registered once, as the module loads, so the session code can empty the map without importing
// this hook.
registerSessionCacheCleaner(clearWorkspaceOpenItemsCache);

/**
 * The session's key is read at each call, so panels kept under one key are not found under
 * another. An empty surface name shares the entry of "workspace".
 */
const workspaceOpenItemsCacheKey = (surface: string) => `${getSessionCacheKey()}::${surface || "workspace"}`;

/**
 * Kept panels win over `initialPanels`, even when the kept list is empty: a surface whose tabs
 * were all closed stays empty when it mounts again. Initial entries pass through the upsert one by
 * one, so two with the same key become one tab.
 */
function firstPanels(surface: string, initialPanels: readonly PanelEntry[]): HeldPanels {
  const kept = workspaceOpenItemsCache.get(workspaceOpenItemsCacheKey(surface));
  return (
    kept ?? { openPanels: initialPanels.reduce(upsertOpenWorkspacePanel, [] as OpenWorkspaceItem[]), subStates: {} }
  );
}

type Item = OpenWorkspaceItem | undefined;

interface OpenItemsOptions {
  /** Each surface has its own panels open. */
  surface?: string;
  /** Conversations and other items that the surface itself keeps. */
  threadItems?: OpenItems;
  extraItems?: OpenItems;
  activeThreadItemId?: string | null;
  activePanelKey?: string | null;
  /** Whether a panel is on screen. */
  panelOpen?: boolean;
  initialPanels?: readonly PanelEntry[];
  onSelectThread?: (threadId: string, item: Item) => void;
  onSelectPanel?: (panelKey: string, subState: ReplyRecord, item: Item) => void;
  onSelectExtra?: (id: string, item: Item) => void;
  onCloseThread?: (threadId: string, nextId: string | null, how?: OpenItemCloseInfo) => void;
  onClosePanel?: (panelKey: string, nextId: string | null, how?: OpenItemCloseInfo) => void;
  onCloseExtra?: (id: string, nextId: string | null, how?: OpenItemCloseInfo) => void;
  /** Nothing is left to show. */
  onAllClosed?: () => void;
}

/**
 * One shared array, because a fresh `[]` for each render would change the dependencies of
 * `useMemo` and rebuild the strip every time.
 */
const NOTHING: OpenItems = [];

/** Keeps the panels that a surface has open, with how each was left, and routes what the member does in the strip. */
export function useWorkspaceOpenItems(options: OpenItemsOptions) {
  const { surface = "workspace", threadItems = NOTHING, extraItems = NOTHING, initialPanels = [] } = options;
  const { activeThreadItemId, activePanelKey, panelOpen = false } = options;
  // The function form runs on the first render only, so later changes to `initialPanels` have no
  // effect.
  const [held, setHeld] = useState(() => firstPanels(surface, initialPanels));
  /** Several changes may follow each other before the view is drawn again. */
  const now = useRef(held);
  const { openPanels } = held;

  // A panel counts as shown only if it is on screen and still among the open ones; otherwise the
  // active thread's id is used.
  const shownPanel =
    panelOpen && activePanelKey ? openPanels.find(({ panelKey }) => panelKey === activePanelKey) : null;
  const activeId = shownPanel?.id ?? (activeThreadItemId || null);
  const items = useMemo(
    () => buildWorkspaceOpenStripItems({ threadItems, openPanels, extraItems, activeItemId: activeId }),
    [threadItems, openPanels, extraItems, activeId],
  );

  // The ref is set before React draws again, so a second change in the same handler builds on the
  // first. Were changes built on `held`, the later one would undo the earlier. Callers pass only
  // the fields that they change.
  const keep = (changes: Partial<HeldPanels>) => {
    now.current = { ...now.current, ...changes };
    workspaceOpenItemsCache.set(workspaceOpenItemsCacheKey(surface), now.current);
    setHeld(now.current);
  };
  // Reads the ref, so it sees changes made a moment ago. The state kept by key comes first, then
  // that of the open tab, then an empty object.
  const getPanelState = (key: string): ReplyRecord => {
    const panelKey = barePanelKey(key);
    const { subStates, openPanels: open } = now.current;
    return subStates[panelKey] ?? open.find((item) => item.panelKey === panelKey)?.subState ?? {};
  };
  // A string opens the panel of that key; an entry needs `panelKey` or `key`, and without either
  // nothing happens. A reopened panel gets back the state it was left in, with given fields laid
  // over it: kept `{ tab: "a", page: 2 }` and given `{ page: 1 }` make `{ tab: "a", page: 1 }`.
  const openPanel = (panel: string | PanelEntry, subState?: ReplyRecord) => {
    const entry = typeof panel === "string" ? { panelKey: panel, subState } : panel;
    const panelKey = (entry.panelKey || entry.key || "").trim();
    if (!panelKey) return;
    const { subStates, openPanels: open } = now.current;
    const left = entry.subState ? { ...subStates[panelKey], ...entry.subState } : subStates[panelKey];
    keep({
      openPanels: upsertOpenWorkspacePanel(open, { ...entry, panelKey, subState: left }),
      ...(left && { subStates: { ...subStates, [panelKey]: left } }),
    });
  };
  // `subStates` is left alone, which is how a closed panel can come back as it was.
  const closePanel = (idOrKey: string) =>
    keep({ openPanels: removeOpenWorkspacePanel(now.current.openPanels, idOrKey) });
  // Works for a closed panel too: the tab list then keeps its items and only the state by key
  // changes.
  const setPanelState = (key: string, patch: SubStatePatch) => {
    const panelKey = barePanelKey(key);
    if (!panelKey) return;
    const { subStates, openPanels: open } = now.current;
    const left = patchedSubState(subStates[panelKey], patch);
    keep({
      openPanels: patchOpenWorkspacePanelState(open, panelKey, left),
      subStates: { ...subStates, [panelKey]: left },
    });
  };
  const setPanelUnsaved = (
    key: string,
    hasUnsavedChanges: boolean,
    onSaveBeforeClose?: OpenWorkspaceItem["onSaveBeforeClose"],
  ) => {
    const panelKey = barePanelKey(key);
    const { openPanels: open } = now.current;
    if (!open.some((item) => item.panelKey === panelKey)) return;
    // Leaving out the save action keeps the one already there, while `null` takes it away.
    const marks = { hasUnsavedChanges, ...(onSaveBeforeClose !== undefined && { onSaveBeforeClose }) };
    keep({ openPanels: open.map((item) => (item.panelKey === panelKey ? { ...item, ...marks } : item)) });
  };

  /** Whose item it is: a panel's, the surface's own, or a conversation's. */
  const ownerOf = (id: string) => {
    const { kind, panelKey, threadId } = parseWorkspaceOpenItemId(id);
    if (kind === "panel" && panelKey) return { panelKey };
    // Extras are matched by their exact id, except blueprints, which count as extras even when
    // they are not in the list.
    if (kind === "blueprint" || extraItems.some((item) => item?.id === id)) return { extraId: id };
    return { threadId: threadId ?? id };
  };
  const handleSelectItem = (id: string | null, item?: OpenWorkspaceItem) => {
    if (!id) {
      options.onAllClosed?.();
      return;
    }
    const { panelKey, extraId, threadId } = ownerOf(id);
    if (panelKey) options.onSelectPanel?.(panelKey, getPanelState(panelKey), item);
    else if (extraId) options.onSelectExtra?.(extraId, item);
    else if (threadId) options.onSelectThread?.(threadId, item);
  };
  // The next item is worked out from `items` as last drawn, so the closing one still has its place
  // there. With a, b, c open and b active, closing b shows c; closing c while it is active shows
  // b.
  const handleCloseItem = (id: string, givenNext?: string | null, how?: OpenItemCloseInfo) => {
    if (!id) return;
    const nextId = givenNext ?? resolveNextActiveItemOnClose(items, id, activeId);
    const { panelKey, extraId, threadId } = ownerOf(id);
    if (panelKey) {
      // The tab goes before the callback runs, so a panel that the callback opens is added to the
      // shortened list.
      closePanel(id);
      options.onClosePanel?.(panelKey, nextId, how);
    } else if (extraId) options.onCloseExtra?.(extraId, nextId, how);
    else if (threadId) options.onCloseThread?.(threadId, nextId, how);
    // Closing an item in the background leaves the selection alone. When nothing remains, `nextId`
    // is null and the select handler reports that all is closed.
    if (id === activeId)
      handleSelectItem(
        nextId,
        items.find((item) => item.id === nextId),
      );
  };

  return {
    /** What the strip shows. */
    items,
    activeId,
    openPanels,
    openPanel,
    closePanel,
    getPanelState,
    setPanelState,
    setPanelUnsaved,
    handleSelectItem,
    handleCloseItem,
  };
}
