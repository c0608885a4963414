import {
  extractListingDetailCommand,
  type ListingDetailCommand,
  ordersReview,
} from "../../../chat/intents/dossierCommands";
import { extractPanelFilters } from "../../../chat/intents/listingFilters";
import { wantsAnswer } from "../../../chat/intents/memberTurn";
import { withoutRefusals } from "../../../chat/intents/refusals";
import { searchWordsIn } from "../../../chat/intents/searchWords";
import { isAnswerTurn } from "../../../chat/questions/questionAnswers";
import { firstId, firstText, type ReplyRecord } from "../../../session/requests/replyFields";
import { isListingsPanelKey } from "../../panels/listingPanelKeys";
import { asksForAll, asksForSome } from "../../panels/searchGoingOn";
import type { SplitViewState } from "../splitViewState";
import type { PanelChatContext } from "./panelChatContext";

/** What a line of the member's does to the panel itself; the House isn't asked. */
export type PanelLineCommand =
  | { kind: "detail"; action: string; tab?: string }
  | { kind: "clear" }
  | { kind: "set"; field: string; value: string }
  | { kind: "open"; row: ReplyRecord }
  /** On top of the filters in force, or in their place. */
  | { kind: "filter"; term: string; filters: ReplyRecord; replace: boolean };

export interface AnsweredLine {
  command: PanelLineCommand;
  /** Tells the member at once what was done. */
  receipt: string;
}

interface PanelOnScreen {
  context: PanelChatContext;
  state: SplitViewState;
  /** Those of the table on screen, as far as they pass its filters. */
  rows?: readonly ReplyRecord[];
}

const TABS: readonly ListingDetailCommand[] = ["floor_plans", "gallery", "intel"];
/** The commands that a home's dossier follows in every panel. Only the listings have the others. */
const IN_EVERY_DOSSIER: readonly ListingDetailCommand[] = [...TABS, "back"];

function detailReceipt(
  action: ListingDetailCommand,
  name: string,
  { detailPrice, panelTitle }: PanelChatContext,
): string {
  const receipts: Record<ListingDetailCommand, string> = {
    book_viewing: `Viewing request staged for ${name}. Confirm your preferred slot in the panel.`,
    make_offer: `Offer terms sheet opened for ${name}${detailPrice ? ` (${detailPrice})` : ""}.`,
    enquire: `Direct enquiry opened for ${name} with The Qent desk.`,
    message_qent: `Attached ${name} context to your concierge line.`,
    save_property: `Saved ${name} to your shortlist.`,
    compare: `Added ${name} to the property comparison tray.`,
    add_notes: `Opened private notes for ${name}.`,
    request_documents: `Request for the full dossier, brochure, and floor plans of ${name} opened. Send it in the panel.`,
    floor_plans: `Switched ${name} to the Floor Plans view.`,
    gallery: `Switched ${name} to the Photo Gallery view.`,
    intel: `Switched ${name} to the Qent Intelligence & Valuation view.`,
    back: `Returned to ${panelTitle} inventory list.`,
  };
  return receipts[action];
}

const TAB_SWITCH =
  /\b(?:show|open|view|switch to)\s+(?:the\s+)?(overview|specifications?|specs|floor ?plans?|gallery|photos?|intelligence|intel)\b/i;

function sectionNamed(word: string): string {
  const name = word.toLowerCase();
  if (name.startsWith("floor")) return "floor_plans";
  if (name.startsWith("photo") || name === "gallery") return "gallery";
  if (name.startsWith("intel")) return "intel";
  return name.startsWith("spec") ? "specs" : "overview";
}

const FILTER_LINE =
  /^(?:filter(?:\s+(?:by|to))?|search(?:\s+for)?|show only|(?<all>show(?:\s+me)?\s+all))\s+(?<term>.+)$/i;

const labelOf = (row: ReplyRecord) => firstText(row, "title", "name") || firstId(row, "id", "_id");

function rowNamed(rows: readonly ReplyRecord[], text: string): ReplyRecord | undefined {
  const wanted = text.toLowerCase();
  return rows.find((row) => {
    const label = labelOf(row).toLowerCase();
    return label !== "" && (label.includes(wanted) || wanted.includes(label));
  });
}

/** A new value for a field of the row that is open; it keeps its words, whatever they refuse. */
function readValue(line: string, { context, state: { mode, table, tableSel } }: PanelOnScreen): AnsweredLine | null {
  const [, field = "", value = ""] = /^(?:set|change|update|amend)\s+([\w -]+?)\s+to\s+(.+)$/i.exec(line) ?? [];
  const key = field.trim().toLowerCase().replace(/\s+/g, "_");
  const set = value.trim();
  if (!set || mode !== "table" || !tableSel || !table?.editable?.includes(key)) return null;
  const name = context.detailTitle || context.panelTitle;
  return { command: { kind: "set", field: key, value: set }, receipt: `Updated ${key} to "${set}" in ${name}.` };
}

/** What the panel does with a line by itself; null for a line that is meant for the House. */
export function readPanelLine(said: string, panel: PanelOnScreen): AnsweredLine | null {
  const isOrder = isListingsPanelKey(panel.state.customKey?.key) && ordersReview(said);
  // The answer to a question card is the House's, whatever its options say.
  if (isAnswerTurn(said) || (wantsAnswer(said) && !isOrder)) return null;
  const line = withoutRefusals(said);
  // Without what it refuses, a line may still say which homes, but not what else to do.
  return readValue(said, panel) ?? (line === said || asksForSome(line) ? readOrder(line, panel) : null);
}

function readOrder(
  line: string,
  { context, state: { mode, customKey, table, activeProperty }, rows = [] }: PanelOnScreen,
): AnsweredLine | null {
  const name = context.detailTitle || context.panelTitle;
  const showsListings = mode === "custom" && isListingsPanelKey(customKey?.key);
  const takesFilters = showsListings || (mode === "table" && !table?.unfiltered);

  if (mode === "custom" && activeProperty) {
    const action = extractListingDetailCommand(line);
    if (action && (showsListings || IN_EVERY_DOSSIER.includes(action)) && !(action === "back" && asksForSome(line))) {
      const tab = TABS.includes(action) ? action : undefined;
      return { command: { kind: "detail", action, tab }, receipt: detailReceipt(action, name, context) };
    }
    const word = action ? undefined : TAB_SWITCH.exec(line)?.[1];
    if (word) {
      const tab = sectionNamed(word);
      const receipt = `Switched ${name} tab to ${tab.replace("_", " ").toUpperCase()}.`;
      // The listings call the overview "all".
      return { command: { kind: "detail", action: tab === "overview" ? "all" : tab, tab }, receipt };
    }
  }

  if (takesFilters && /^(?:clear|reset|remove|drop|get|show)\b/i.test(line) && asksForAll(line)) {
    return {
      command: { kind: "clear" },
      receipt: `Cleared active filters in ${context.panelTitle}. Showing all records.`,
    };
  }

  const wanted = /^(?:open|inspect|select)\s+(.+)$/i.exec(line)?.[1]?.trim();
  const row = wanted && rowNamed(rows, wanted);
  if (row) return { command: { kind: "open", row }, receipt: `Opened "${labelOf(row)}" in ${context.panelTitle}.` };

  const { all, term: named = "" } = FILTER_LINE.exec(line)?.groups ?? {};
  // "Villas, but not in JVC" is "villas, but" by now.
  const term = named.replace(/\W+(?:but\s*)?$/i, "").trim();
  const words = searchWordsIn(term);
  if (words.trim() && (!all || asksForSome(line)) && takesFilters) {
    const found: object = extractPanelFilters(words);
    const filters = Object.keys(found).length > 0 ? { ...found } : { query: term, location: term };
    return {
      command: { kind: "filter", term, filters, replace: Boolean(all) },
      receipt: `Filtered ${context.panelTitle} by "${term}".`,
    };
  }
  return null;
}
