/*
 * Turns one instruction from a House reply into a change of the workspace: a panel opened or
 * closed, a card placed, or a half-done task kept. The payload is found first, then the
 * directive's type picks the path, and an unknown type changes nothing. A listings search without
 * matches closes its panel instead of opening it. The global zero-match flag links directives:
 * opening a panel clears it, and a mandate card that arrives while it is set closes the listings.
 */
import { asRecord, asText, firstId, firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import type { LiveValue } from "../../shell/liveValue";
import type { InlineCard } from "../cards/inlineCard";
import { isListingsPanelKey } from "../panels/listingPanelKeys";
import { listingsFilterInForce } from "../panels/listingsChatFilter";
import { dispatchPanelFilter, hasMatches } from "../panels/panelFilterEvents";
import type { PanelWish } from "../splitView/panelCommand";
import type { CapabilityActor } from "./capabilityActor";
import { keepResumableTask } from "./resumableTask";

/** What a directive can change. */
export interface DirectedWorkspace {
  openPanel: (wish: PanelWish) => void;
  panelFilters: LiveValue<ReplyRecord>;
  placeCard: (source: unknown, kind: string) => InlineCard;
  actor: () => CapabilityActor;
}

/** What a directive is about, which stands under the name of its type, as its payload, or beside the type. */
export function directivePayload(directive: ReplyRecord): ReplyRecord {
  // A record under the type's own name wins over `payload`; with neither, the directive itself
  // serves, so { type: "open_panel", panel_id: "deals" } works flat.
  return [directive[asText(directive.type)], directive.payload].find(isRecord) ?? directive;
}

/** Tells every view of listings that nothing fits, and closes the panel that would show it. */
function closeEmptyListings({ panelFilters }: DirectedWorkspace, panelId = "zqlistings", asked: ReplyRecord = {}) {
  // The zeros come last so that they override any count or ids in `asked`.
  const filters = { ...asked, match_count: 0, matched_listing_ids: [] };
  panelFilters.set({ ...panelFilters.get(), ...filters });
  dispatchPanelFilter({ panelId, filters, replace: true });
  raise("zq:panel-close", { reason: "zero_matches", panelId });
}

function followOpenPanel(payload: ReplyRecord, workspace: DirectedWorkspace): void {
  const key = firstText(payload, "panel_id", "id") || "zqlistings";
  const { match_count, matched_listing_ids } = payload;
  const entity_id = firstId(payload, "focus_id", "entity_id") || undefined;
  // A listings panel focused on one home takes over the search in force; any other panel starts
  // from no search.
  const search = (entity_id && isListingsPanelKey(key) && listingsFilterInForce()) || {};
  const filters = {
    // Behind one home the search goes on, unless it has found nothing.
    ...asRecord(payload.filters ?? (hasMatches(search) !== false && search)),
    ...((match_count ?? null) !== null && { match_count }),
    ...(Array.isArray(matched_listing_ids) && { matched_listing_ids }),
  };
  // Other panels open even with no matches. This way out leaves the zero-match flag as it was.
  if (hasMatches(filters) === false && isListingsPanelKey(key)) {
    closeEmptyListings(workspace, key, filters);
    return;
  }
  // Cleared before the panel opens, so that a later mandate card doesn't close the listings just
  // shown.
  globalThis.__zqZeroMatchTurn = false;
  workspace.openPanel({
    type: "custom",
    key,
    title: asText(payload.title) || key,
    filters,
    entity_id,
    panelMode: asText(payload.mode) || "split",
  });
}

const MANDATES = ["client.mandate.create", "corporate.blueprint.submit"];
const UNMET_DEMAND = "unmet_demand_request_form";

function isMandateCard({ card_type, capability_id, operation_id, action_id, tool_name }: ReplyRecord): boolean {
  return (
    card_type === UNMET_DEMAND ||
    [capability_id, operation_id, tool_name].some((name) => MANDATES.includes(asText(name))) ||
    action_id === "client.mandate.create" ||
    tool_name === "register_client_mandate"
  );
}

/** Follows one instruction of the House to the workspace; answers the card that it has placed. */
export function followUiDirective(given: unknown, workspace: DirectedWorkspace): InlineCard | undefined {
  const directive = asRecord(given);
  const payload = directivePayload(directive);
  switch (directive.type) {
    case "open_panel":
      followOpenPanel(payload, workspace);
      return undefined;
    case "inline_card":
    case "operation_confirmation": {
      // The card may lie one level deeper. It serves the tests below, while `placeCard` still gets
      // the whole payload.
      const card = [payload.inline_card, payload.operation_confirmation].find(isRecord) ?? payload;
      const isUnmet = card.card_type === UNMET_DEMAND || payload.zero_matches === true || globalThis.__zqZeroMatchTurn;
      // Both conditions must hold: other cards leave the listings open even after an empty search.
      // An unmet-demand form meets both by its `card_type` alone.
      if (isUnmet && isMandateCard(card)) closeEmptyListings(workspace);
      return workspace.placeCard(payload, directive.type);
    }
    case "progress":
      keepResumableTask(payload, workspace.actor());
      return undefined;
    default:
      return undefined;
  }
}
