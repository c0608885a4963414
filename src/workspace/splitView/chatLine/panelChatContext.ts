/*
 * Gathers what the panel shows, and what the chat line has done to it, into one flat record that
 * goes with a line to the House. `buildPanelChatContext` takes the record in view from
 * `panelItem`, reads its texts under several possible names and adds the standing of its figures.
 * Nothing is remembered here: the caller holds the line's state and builds the context anew from
 * it.
 */
import {
  asNumber,
  asRecord,
  asText,
  firstId,
  firstText,
  isRecord,
  type ReplyRecord,
} from "../../../session/requests/replyFields";
import type { SplitViewState } from "../splitViewState";

/** What goes with every line to the House about the panel that it is written in. */
export interface PanelChatContext {
  /**
   * The key of a custom panel, such as "zqlistings"; for the others the mode, such as "table".
   */
  panelType: string;
  panelTitle: string;
  panelSubtitle: string;
  detailId: string | null;
  detailTitle: string;
  detailPrice: string;
  detailLocation: string;
  /**
   * Null without a record in view, even though the line's state still holds a tab.
   */
  detailTab: string | null;
  evidence_status: string | null;
  valuation_status: string | null;
  qualifying_comps_count: number | null;
  yield_status: string | null;
  location_status: string | null;
  filterQuery: string;
  /**
   * Null when no rows were handed over, which differs from 0 for an empty list.
   */
  visibleRows: number | null;
  editable: boolean;
  editMode: boolean;
  modifiedFields: string[];
  /** One line for the model. */
  contextPrefix: string;
}

/** What the commands of the chat line have done so far. */
export interface PanelLineState {
  filterText: string;
  /** The row that an open command has picked. */
  picked: ReplyRecord | null;
  /**
   * Outlasts a change of panel, for the chat line then resets only `picked`.
   */
  detailTab: string;
  modified: Readonly<Record<string, string>>;
}

export const firstLineState: PanelLineState = { filterText: "", picked: null, detailTab: "overview", modified: {} };

const MODE_TITLES: Readonly<Record<string, string>> = {
  map: "Maps & Places",
  mail: "House Mailbox",
  doc: "Vault Document",
};

/**
 * Falls back step by step: a custom panel's title, then its key; a table's title; the mode's own
 * title; "Active Panel". `Object.hasOwn` keeps names that objects inherit from passing for modes.
 */
function panelTitle({ mode, customKey, table }: SplitViewState): string {
  if (mode === "custom" && customKey) return customKey.title || customKey.key;
  return (
    (mode === "table" && table?.title) || (Object.hasOwn(MODE_TITLES, mode) && MODE_TITLES[mode]) || "Active Panel"
  );
}

/** The record that the member is looking at: what they opened by a line, the property on screen, or the table's row. */
export function panelItem(state: SplitViewState, { picked }: PanelLineState): ReplyRecord | null {
  // A selection counts only while the table is the mode on screen.
  const row = state.mode === "table" ? state.tableSel?.row : undefined;
  return picked ?? (state.activeProperty ? { ...state.activeProperty } : null) ?? row ?? null;
}

const textOrNull = (value: unknown) => asText(value) || null;

/** Dossiers keep their figures' standing in a record of its own, under either of two names. */
function standing(item: ReplyRecord) {
  const intel = asRecord(item.institutional_intel);
  // The first name that holds a record wins, so "valuation_and_sales" is read only where
  // "valuation" holds none.
  const part = (...names: string[]) => asRecord(names.map((name) => intel[name]).find(isRecord));
  const valuation = part("valuation", "valuation_and_sales");
  // A figure on the item itself goes before the nested one. Only null or undefined falls through:
  // an empty text on the item hides the nested value.
  return {
    evidence_status: textOrNull(item.evidence_status ?? valuation.evidence_status),
    valuation_status: textOrNull(item.valuation_status ?? valuation.valuation_status),
    qualifying_comps_count: asNumber(item.qualifying_comps_count ?? valuation.qualifying_comps_count) ?? null,
    yield_status: textOrNull(item.yield_status ?? part("yield_analysis", "rental_roi").status),
    location_status: textOrNull(item.location_status ?? part("location_intelligence", "nearby_intel").status),
  };
}

export function buildPanelChatContext(
  state: SplitViewState,
  line: PanelLineState,
  /** Those of the table on screen. */
  rows?: readonly ReplyRecord[],
): PanelChatContext {
  const { mode, customKey, table, tableSel } = state;
  const found = panelItem(state, line);
  // An empty record lets the readings below run without a check for null.
  const item = found ?? {};
  const panelType = mode === "custom" && customKey ? customKey.key : mode;
  const title = panelTitle(state);
  const detailTitle = firstText(item, "title", "name", "address", "ref");
  const detailPrice = ["priceFormatted", "price", "guide_price"].map((name) => firstId(item, name)).find(Boolean) ?? "";
  const detailLocation = firstText(item, "location", "community", "area");
  const known = standing(item);
  // Hangs on the title: a record without one adds nothing to the prefix. A missing price reads
  // "POA" here, while `detailPrice` stays empty, and the intel part appears only with a valuation
  // status.
  const about = detailTitle
    ? ` | Listing "${detailTitle}" (${[detailPrice || "POA", detailLocation].filter(Boolean).join(", ")}) | Tab: ${line.detailTab}${
        known.valuation_status
          ? ` | Intel: valuation=${known.valuation_status} (${known.qualifying_comps_count ?? 0} comps), yield=${known.yield_status ?? "insufficient_evidence"}, location=${known.location_status ?? "unavailable"}`
          : ""
      }`
    : "";
  return {
    panelType,
    panelTitle: title,
    panelSubtitle: "",
    detailId: firstId(item, "id", "ref", "_id") || null,
    detailTitle,
    detailPrice,
    detailLocation,
    detailTab: found ? line.detailTab : null,
    ...known,
    filterQuery: line.filterText,
    visibleRows: rows?.length ?? null,
    editable: mode === "table" && (table?.editable?.length ?? 0) > 0,
    editMode: Object.keys(line.modified).length > 0 || (mode === "table" && tableSel !== null),
    modifiedFields: Object.keys(line.modified),
    contextPrefix: `[Context: Panel "${title}" (${panelType})${about}]`,
  };
}
