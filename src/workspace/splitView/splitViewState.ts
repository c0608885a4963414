import { isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import type { ActivePropertyContext } from "../activePropertyContext";
import { isListingsPanelKey } from "../panels/listingPanelKeys";
import type { WorkspaceMailThread } from "./modes/mailRecords";
import type { PlaceRecord } from "./modes/placeSearch";
import {
  type CustomPanelCommand,
  type PanelCommand,
  type PanelCustomViews,
  validatePanelCommand,
} from "./panelCommand";
import { originOf, type PanelTable } from "./table/panelTable";
import type { TableRowSelection } from "./table/tableRows";

export type PanelMode = "pick" | "doc" | "map" | "mail" | "url" | "table" | "custom" | "unavailable";

/** What the way back restores. */
export interface PanelSnapshot {
  mode: PanelMode;
  docId: string;
  url: string;
  /** The text of the map's box. */
  pq: string;
  placeHits: readonly PlaceRecord[];
  placeSel: PlaceRecord | null;
  /** The text of the vault search, and the folder that it looks into. */
  q: string;
  folder: { id: string; name: string } | null;
  table: PanelTable | null;
  tableSel: TableRowSelection | null;
  mailThread: WorkspaceMailThread | null;
  customKey: CustomPanelCommand | null;
}

export interface SplitViewState extends PanelSnapshot {
  /** Why the last command can't be shown. */
  refusal: string;
  past: readonly PanelSnapshot[];
  /** How many of these lie before what the panel was opened for. */
  before: number;
  wasOpen: boolean;
  fullScreen: boolean;
  /** What the places on the map were asked for; "" once the member has typed into the map's box. */
  initialPlaceQuery: string;
  /** A place to open as soon as the map is there. */
  placeWish: string;
  /** What the last search for places has to say. */
  placesNote: string;
  /** Which places are looked for in the part of the map on screen. */
  areaCategory: string;
  mailQuery: string;
  /** The listing filters in force. */
  filters: ReplyRecord;
  /** The member has dropped the filters, also those that the host still hands in. */
  filtersCleared: boolean;
  activeProperty: ActivePropertyContext | null;
  /** The command shown last, and what was seen of the host's inputs. */
  appliedSeq: number;
  seenCommand: PanelCommand | null;
  seenFilters: ReplyRecord | undefined;
}

const LONGEST_WAY_BACK = 24;

export const firstState: SplitViewState = {
  mode: "pick",
  docId: "",
  url: "",
  pq: "",
  placeHits: [],
  placeSel: null,
  q: "",
  folder: null,
  table: null,
  tableSel: null,
  mailThread: null,
  customKey: null,
  refusal: "",
  past: [],
  before: 0,
  wasOpen: false,
  fullScreen: false,
  initialPlaceQuery: "",
  placeWish: "",
  placesNote: "",
  areaCategory: "all",
  mailQuery: "",
  filters: {},
  filtersCleared: false,
  activeProperty: null,
  appliedSeq: 0,
  seenCommand: null,
  seenFilters: undefined,
};

export function snapshotOf(state: SplitViewState): PanelSnapshot {
  const { mode, docId, url, pq, placeHits, placeSel, q, folder, table, tableSel, mailThread, customKey } = state;
  return { mode, docId, url, pq, placeHits, placeSel, q, folder, table, tableSel, mailThread, customKey };
}

const hasEntries = (filters: unknown): filters is ReplyRecord => isRecord(filters) && Object.keys(filters).length > 0;

/** A property on screen belongs to the mode that shows it. */
const withMode = (before: SplitViewState, after: SplitViewState): SplitViewState =>
  before.mode === after.mode ? after : { ...after, activeProperty: null };

/** Shows something else, from which a way leads back. */
export const goTo = (state: SplitViewState, changes: Partial<SplitViewState>): SplitViewState =>
  withMode(state, {
    ...state,
    placesNote: "",
    past: [...state.past, snapshotOf(state)].slice(-LONGEST_WAY_BACK),
    ...changes,
  });

export function goBack(state: SplitViewState): SplitViewState {
  const last = state.past.at(-1);
  const before = last ? { ...last, past: state.past.slice(0, -1) } : { mode: "pick" as const };
  return withMode(state, { ...state, placesNote: "", ...before, ...earlierSearch(state, last) });
}

/** Back from one search for homes to the one before, what was asked for then is in force again, and nothing else. */
function earlierSearch(state: SplitViewState, last?: PanelSnapshot): Partial<SplitViewState> {
  const isSearch = ({ mode, customKey }: PanelSnapshot) => mode === "custom" && isListingsPanelKey(customKey?.key);
  if (!last?.customKey || !isSearch(last) || !isSearch(state)) return {};
  return { ...commandFilters(last.customKey), filtersCleared: true };
}

/** An opened row that its list isn't the last step before: the conversation has opened it. */
function isRowAlone({ mode, table, tableSel, past }: SplitViewState): boolean {
  if (mode !== "table" || !table || !tableSel) return false;
  const last = past.at(-1);
  return !last?.table || last.mode !== "table" || last.tableSel !== null || originOf(last.table) !== originOf(table);
}

/** How many steps the member has taken since the panel was opened for something. */
export const stepsTaken = (state: SplitViewState): number =>
  Math.max(0, state.past.length - state.before) + (isRowAlone(state) ? 1 : 0);

/** Takes back the last of them. */
export const stepBack = (state: SplitViewState): SplitViewState =>
  isRowAlone(state) ? { ...state, tableSel: null } : goBack(state);

/** The filters that a custom command puts in force. */
function commandFilters(command: CustomPanelCommand): Partial<SplitViewState> {
  const given = command.panelFilters ?? command.filters;
  if (command.clear || !hasEntries(given)) return { filters: {} };
  return { filters: { ...given }, filtersCleared: false };
}

function shownBy(command: PanelCommand): Partial<SplitViewState> {
  switch (command.type) {
    case "places": {
      const pq = command.query ?? "";
      return {
        mode: "map",
        pq,
        initialPlaceQuery: pq.trim(),
        placeHits: command.results ?? [],
        placeSel: null,
        placeWish: command.selectedId ?? "",
      };
    }
    case "doc-search": {
      const q = command.query ?? "";
      const id = command.folderId ?? command.folder_id;
      const folder = id || id === 0 ? { id: String(id), name: command.folderName || q || "Vault Folder" } : null;
      return command.docId ? { mode: "doc", docId: command.docId, q, folder } : { mode: "pick", q, folder };
    }
    case "mail-search":
      return { mode: "mail", mailQuery: command.query ?? "", mailThread: null };
    case "url":
      return { mode: "url", url: command.url };
    case "open-mode":
      return {
        mode: command.mode,
        ...(command.mode === "mail" && { mailQuery: "", mailThread: null }),
        ...(command.mode === "pick" && { q: "", folder: null }),
      };
    case "table":
      return { mode: "table", table: command.table, tableSel: null };
    case "custom":
      return {
        mode: "custom",
        customKey: { ...command, title: command.title || command.key },
        ...commandFilters(command),
      };
  }
}

function presentation(panelMode: string | undefined): Partial<SplitViewState> {
  if (panelMode === "fullscreen" || panelMode === "full") return { fullScreen: true };
  return panelMode === "split" ? { fullScreen: false } : {};
}

/** Shows what a command asks for, or says why that can't be. */
export function applyPanelCommand(
  state: SplitViewState,
  command: PanelCommand,
  customViews?: PanelCustomViews,
): SplitViewState {
  const taken = { ...state, appliedSeq: command.seq, activeProperty: null };
  const refusal = validatePanelCommand(command, customViews);
  if (refusal) return { ...taken, refusal, mode: "unavailable" };
  // A view tells of its home once: the same one asked for again stays known.
  const isSameHome = command.type === "custom" && command.entity_id === state.activeProperty?.ref;
  const activeProperty = isSameHome ? state.activeProperty : null;
  return goTo({ ...taken, activeProperty, refusal: "", ...presentation(command.panelMode) }, shownBy(command));
}

/** Takes notice of a new command's filters, before it is shown and whatever it asks for. */
function noticeCommand(state: SplitViewState, command: PanelCommand | null): SplitViewState {
  const seen = { ...state, seenCommand: command };
  if (command?.clear) return { ...seen, filters: {}, filtersCleared: true };
  return hasEntries(command?.filters) ? { ...seen, filtersCleared: false } : seen;
}

interface HostInputs {
  open: boolean;
  command: PanelCommand | null;
  customViews?: PanelCustomViews;
  panelFilters?: ReplyRecord;
}

/** The state after the host's inputs; the same one when they bring nothing new. A closed panel shows nothing yet. */
export function followHost(state: SplitViewState, host: HostInputs): SplitViewState {
  let next = state;
  if (host.panelFilters !== next.seenFilters) {
    const { panelFilters } = host;
    next = { ...next, seenFilters: panelFilters, filters: {} };
    if (hasEntries(panelFilters)) next = { ...next, filters: panelFilters, filtersCleared: false };
  }
  if (host.command !== next.seenCommand) next = noticeCommand(next, host.command);
  if (host.open && host.command && host.command.seq !== next.appliedSeq) {
    next = applyPanelCommand(next, host.command, host.customViews);
    if (!next.wasOpen) next = { ...next, before: next.past.length };
  }
  return host.open === next.wasOpen ? next : { ...next, wasOpen: host.open };
}

/** Drops every filter, also those of the view on screen. */
export function withoutFilters(state: SplitViewState): SplitViewState {
  const customKey = state.customKey && { ...state.customKey, filters: {}, panelFilters: {} };
  return { ...state, filters: {}, filtersCleared: true, customKey };
}

/** Follows a listing filter that was raised anywhere on the page. */
export function applyFilterEvent(
  state: SplitViewState,
  { clear, replace, filters }: { clear?: boolean; replace?: boolean; filters?: unknown },
): SplitViewState {
  if (clear) return withoutFilters(state);
  if (!isRecord(filters)) return state;
  const isEmpty = !hasEntries(filters);
  return {
    ...state,
    filters: replace ? { ...filters } : { ...state.filters, ...filters },
    filtersCleared: isEmpty ? Boolean(replace) || state.filtersCleared : false,
  };
}

/** The filters of the view on screen: its own, the host's and those in force, each over the one before. */
export function customFilters(
  state: Pick<SplitViewState, "customKey" | "filters" | "filtersCleared">,
  panelFilters: ReplyRecord = {},
): ReplyRecord {
  if (state.filtersCleared) return { ...state.filters };
  return { ...state.customKey?.filters, ...panelFilters, ...state.filters };
}
