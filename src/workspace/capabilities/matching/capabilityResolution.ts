/*
 * Turns a chat message into something the workspace can act on, within what the catalog offers the
 * member. matchChatCapability reads the message into an intent with candidate ids, and
 * resolveChatCapability picks the first candidate that the catalog holds. refusalOf may then veto
 * that choice, and what passes becomes either arguments for an operation to confirm or a panel
 * command built by commandFor. Nothing is sent or stored here; the caller gets a plain value, or
 * null when the message should be left alone.
 */
import { extractPanelFilters } from "../../../chat/intents/listingFilters";
import { RESIDENTIAL_UNIT_PATTERN } from "../../../chat/intents/propertyWords";
import type { HouseMode } from "../../../session/houseMode";
import type { ReplyRecord } from "../../../session/requests/replyFields";
import type { Capability, CapabilityCatalog } from "../capabilityCatalog";
import type { CapabilityIntent } from "./capabilityIntent";
import { matchChatCapability } from "./capabilityMatcher";

/** What opens the panel; whoever sends it numbers it. */
export type CapabilityCommand =
  | { type: "doc-search"; query: string }
  | {
      type: "custom";
      key: string;
      title: string;
      /** Opens the panel's form, begun with the member's words. */
      action?: "prepare";
      draft?: string;
      entity_id?: string;
      entityKind?: "client" | "property";
      entityQuery?: string;
      query?: string;
      filters?: ReplyRecord;
      panelFilters?: ReplyRecord;
      clear?: true;
      replace?: true;
    };

/** What a message comes to: a refusal in the House's voice, an operation to propose, or a panel. */
export type CapabilityResolution =
  | { unavailable: true; message: string; command?: undefined }
  | { unavailable?: undefined; capability: Capability; arguments: ReplyRecord; command?: undefined }
  | {
      unavailable?: undefined;
      capability: Capability;
      panel_id: string;
      filters: ReplyRecord;
      query: string;
      entityKind?: "client" | "property";
      entityQuery?: string;
      isGuess?: boolean;
      command: CapabilityCommand;
    };

/**
 * Both fields may be left out. Without houseMode the real-estate mode applies, and without
 * nativePanels the check for a connected panel is skipped altogether, which differs from an empty
 * list: that leaves the built-in panels alone.
 */
export interface CapabilitySurface {
  houseMode?: HouseMode;
  /** The panels that the conversation can show beside itself. */
  nativePanels?: readonly string[];
}

/** Panels that every workspace has built in. */
const BUILT_IN_PANELS = ["documents", "chat_operations"];
/**
 * suggestedCapabilityCommands uses the same test, so a change here alters both what is suggested
 * and what is refused.
 */
export const isConnectedPanel = (panel: string, nativePanels: readonly string[]) =>
  BUILT_IN_PANELS.includes(panel) || nativePanels.includes(panel);

export const WORKFLOW_NOT_AVAILABLE = "That workflow is not available to your account in this workspace.";

/**
 * The one capability outside the documents panel that accepts a bare search, since
 * resolveChatCapability turns its query into filters.
 */
const OWN_INVENTORY = "partner.inventory.open";
/**
 * Capabilities that may be opened with a record's id. An intent with an entityId is refused for
 * others, so that a general list never passes for the record asked for.
 */
const OPENS_RECORDS = [
  "client.invitations.open",
  "client.deals.open",
  "house.dealdesk.open",
  "client.signatures.open",
  "capital.signatures.open",
];

/** Why a capability can't do what was asked; "" when it can. */
function refusalOf(
  capability: Capability,
  intent: CapabilityIntent,
  { houseMode = "real_estate", nativePanels }: CapabilitySurface,
): string {
  const { id, panel_id, mode, house_modes } = capability;
  // Only an explicit false blocks; a capability without the field counts as available.
  if (capability.available === false) {
    return capability.unavailable_reason || capability.reason || WORKFLOW_NOT_AVAILABLE;
  }
  // The intent's mode must equal the catalog's, so an operation that needs confirming can't be
  // opened as a plain panel, nor the other way round.
  if (mode !== intent.mode) return "This workflow's execution contract is unavailable. Please reload.";
  if (house_modes && !house_modes.includes(houseMode)) {
    return `Switch to ${house_modes.includes("corporate") ? "Corporate" : "Real Estate"} to open this workflow.`;
  }
  // A search is bare when nothing but the query says what is wanted. "show my mandates for Khalid"
  // is refused on this ground, whereas a query that comes with filters or an entityKind goes
  // through.
  const isSearch = intent.query && !intent.entityKind && !intent.isPropertyLookup && !intent.filters;
  if (isSearch && panel_id !== "documents" && id !== OWN_INVENTORY) {
    return "That panel cannot apply this search from chat yet. Open the workflow and use its record selector; no unfiltered result has been substituted.";
  }
  if (intent.entityId && !OPENS_RECORDS.includes(id)) {
    return "This workflow requires its native record selector. Open the workflow and select the exact record; no general list has been substituted for that reference.";
  }
  if (nativePanels && !isConnectedPanel(panel_id, nativePanels)) {
    return "That workflow has no connected panel in this workspace. Open it from the desk navigation.";
  }
  return "";
}

/** Stands in for the listings while the House has told of no capability at all. */
function listingsWithoutCatalog([id = ""]: readonly string[]): Capability {
  const isOwn = id === OWN_INVENTORY;
  return {
    id,
    label: isOwn ? "My Inventory" : "Zorv Qent Listings",
    panel_id: isOwn ? "inventory" : "zqlistings",
    mode: "panel",
  };
}

const LISTINGS_PANELS = ["zqlistings", "zorv_listings", "house_zorv_listings"];

function commandFor(
  { panel_id, label }: Capability,
  intent: CapabilityIntent,
  filters?: ReplyRecord,
): CapabilityCommand {
  const { query, entityId, entityKind, entityQuery, prepare, draft } = intent;
  // Documents have a command of their own, which carries the query and nothing else; an empty
  // query stands for no search term.
  if (panel_id === "documents") return { type: "doc-search", query: query ?? "" };
  const showsEverything = LISTINGS_PANELS.includes(panel_id) && !query && !entityKind && !entityId;
  return {
    type: "custom",
    key: panel_id,
    title: label,
    ...(prepare && { action: "prepare", draft }),
    ...(entityId && { entity_id: entityId }),
    ...(entityKind && { entityKind, entityQuery }),
    ...(query && { query }),
    ...(filters && { filters, panelFilters: filters }),
    ...(!filters && showsEverything && { clear: true, replace: true, filters: {}, panelFilters: {} }),
  };
}

/** "A family office" and "something for our boats" are no homes: at the Private Office, who looks for one names it. */
const namesDwelling = (text: string) => RESIDENTIAL_UNIT_PATTERN.test(text.replace(/s\b/gi, ""));

/** Checks what a message asks for against what the House offers the member; null when it asks for nothing of it. */
export function resolveChatCapability(
  text: string,
  { actor, capabilities }: CapabilityCatalog,
  surface: CapabilitySurface = {},
): CapabilityResolution | null {
  const asked = matchChatCapability(text, actor.role);
  if (!asked) return null;
  const isWish = asked.isPropertyLookup || (asked.realEstate && asked.mode === "confirm");
  if (isWish && surface.houseMode === "corporate" && !namesDwelling(text)) return null;
  // This comes before the catalog is consulted, so the advice to switch modes wins over any reason
  // that refusalOf would give.
  if (asked.realEstate && surface.houseMode === "corporate") {
    const message =
      "This is a real-estate action. Switch to Real Estate or use the corporate workflow for a corporate mandate.";
    return { unavailable: true, message };
  }

  // Walks the ids in their given order and takes the first that the catalog holds, so preference
  // comes from the matcher and the catalog's order has no effect.
  const offered = (ids: readonly string[] = []) =>
    ids.map((id) => capabilities.find((each) => each.id === id)).find((each) => each !== undefined);
  const direct = offered(asked.ids);
  const byHand = direct ? undefined : offered(asked.nativeAlternatives);
  // The mode has to become "panel" here, or refusalOf would reject the alternative because the
  // message asked for an operation to confirm.
  const intent: CapabilityIntent = byHand ? { ...asked, mode: "panel", prepare: true } : asked;
  // Applies only to a wholly empty catalog. Once the catalog lists anything, missing listings are
  // refused like other workflows.
  const provisional = asked.isPropertyLookup && !capabilities.length ? listingsWithoutCatalog(asked.ids) : undefined;
  const capability = direct ?? byHand ?? provisional;
  const refusal = capability ? refusalOf(capability, intent, surface) : WORKFLOW_NOT_AVAILABLE;
  // What may be no home at all isn't refused as one.
  if (refusal || !capability) return intent.isGuess ? null : { unavailable: true, message: refusal };

  if (intent.mode === "confirm") {
    const isMandate = capability.id === "client.mandate.create";
    return { capability, arguments: (isMandate ? intent.clientArguments?.() : intent.arguments) ?? {} };
  }
  const { query = "", entityKind, entityQuery, isGuess } = intent;
  const isStockSearch = capability.id === OWN_INVENTORY && query && !entityKind;
  // Filters from the matcher win over those read from the query. The spread makes a copy, so the
  // intent's own object isn't handed out.
  const filters = { ...(intent.filters ?? (isStockSearch ? extractPanelFilters(query) : {})) };
  // An empty object is passed as undefined, because commandFor would otherwise treat it as filters
  // and not send clear for a request to see all listings.
  const command = commandFor(capability, intent, Object.keys(filters).length ? filters : undefined);
  return { capability, panel_id: capability.panel_id, filters, query, entityKind, entityQuery, isGuess, command };
}
