import {
  asList,
  asRecord,
  asText,
  firstId,
  firstText,
  isRecord,
  type ReplyRecord,
} from "../../session/requests/replyFields";
import { raise } from "../../shell/houseEvents";
import type { OpenPanelRequest } from "../panels/panelRequest";
import { askAccepted, cardExecutionBody, executeCard } from "./cardExecution";
import { stripCardMarkers } from "./cardText";
import type { InlineCard } from "./inlineCard";
import { dedupKeyOf } from "./normalizeInlineCard";

declare module "../../shell/houseEvents" {
  interface HouseEvents {
    /** What the House answered to an action that may have changed a partner's inventory, or an agent's listings. */
    "zq:partner-inventory-updated": ReplyRecord;
    "zq:agent-listings-updated": ReplyRecord;
  }
}

/** What a card offers to do. */
export interface CardAction {
  id: string;
  label: string;
  /** The action that the card is there for. */
  leads: boolean;
  /** In place of the card's own operation. */
  operation?: string;
  /** Added to what the operation is carried out with. */
  params?: ReplyRecord;
}

const action = (id: string, label: string, leads = false): CardAction => ({ id, label, leads });

const ABOUT_PROPERTY = [
  action("book_viewing", "Book Viewing", true),
  action("open_dossier", "Open Full Dossier"),
  action("compare_yield", "Compare Yield"),
];
const ABOUT_LEAD = [action("log_note", "Log Call / Note", true), action("open_lead", "Open Lead Profile")];
const DEFAULT_CARD_ACTIONS = new Map([
  ["property_preview", ABOUT_PROPERTY],
  ["property_comparison", ABOUT_PROPERTY],
  [
    "viewing_slot",
    [
      action("confirm_viewing", "Confirm Slot", true),
      action("propose_slot", "Propose New Time"),
      action("assign_agent", "Assign Agent"),
    ],
  ],
  ["lead_triage", ABOUT_LEAD],
  ["agent_briefing", ABOUT_LEAD],
]);
const CONFIRM_OR_CANCEL = [action("confirm_operation", "Confirm", true), action("cancel_operation", "Cancel")];

/** An action as the House sent it: its id alone, or a record. */
function readAction(given: unknown): CardAction {
  const sent = isRecord(given) ? given : { id: given };
  const id = firstText(sent, "id", "operation_id", "action", "label");
  return {
    id,
    label: firstText(sent, "label") || id,
    leads: sent.tone === "gold" || sent.tone === "primary" || id.startsWith("confirm"),
    operation: firstText(sent, "operation_id") || undefined,
    params: isRecord(sent.params) ? sent.params : undefined,
  };
}

/** What a card offers, from left to right. */
export function actionsOf({ actions, card_type }: InlineCard): readonly CardAction[] {
  const own = asList(actions)
    .map(readAction)
    .filter(({ id }) => id);
  return own.length > 0 ? own : (DEFAULT_CARD_ACTIONS.get(card_type) ?? CONFIRM_OR_CANCEL);
}

export const isCancel = ({ id }: CardAction) => id === "cancel" || id === "cancel_operation";

export const LEAD_STAGES = ["New", "Contacted", "Viewing Booked", "Offer Made", "Closed"] as const;
export const isLeadCard = ({ card_type }: InlineCard) => card_type === "lead_triage" || card_type === "agent_briefing";

/** Operations that bring a listing into the House's inventory, which takes a while. */
const IMPORTS = [
  "dev.inventory.submit_pack",
  "agent.inventory.submit_pack",
  "agent.listing.submit",
  "agent.listing.upload",
  "partner.inventory.upload",
];
export const isImport = (operation: string) => IMPORTS.includes(operation);

/** What the member reads when the House says nothing itself; `unaccepted` when it answered, but didn't agree. */
export const actionFailure =
  (unaccepted = "Action could not be completed.") =>
  (status: number) =>
    status < 400 ? unaccepted : `Action failed (${status})`;
const otherwise = actionFailure();

const SUBMIT_PACK = "dev.inventory.submit_pack";
const TOOLS_FIRST = ["client.mandate.create", "corporate.blueprint.submit", SUBMIT_PACK];

export const operationOf = ({ operation_id, capability_id, tool_name }: InlineCard, chosen?: CardAction) =>
  chosen?.operation || operation_id || capability_id || tool_name;

/** Has the House carry out what the member chose, with the fields as they stand. Fails with a sentence for them. */
export async function carryOut(card: InlineCard, chosen: CardAction, fields: ReplyRecord): Promise<ReplyRecord> {
  const notification = firstId(card, "notification_id");
  if (notification) {
    const path = `/notifications/${encodeURIComponent(notification)}/action`;
    return askAccepted(path, { action: chosen.id, payload: fields }, { otherwise });
  }
  const operation = operationOf(card, chosen);
  if (!operation) throw new Error("Action requires an active workspace connection.");

  const { arguments: nested, ...values } = fields;
  const given = Object.entries({ ...asRecord(nested), ...values, ...chosen.params });
  const args = Object.fromEntries(
    given.map(([name, value]) => [name, typeof value === "string" ? stripCardMarkers(value) : value]),
  );
  const body = cardExecutionBody({
    operation,
    args,
    dedupKey: card.dedup_key || asText(args.dedup_key) || dedupKeyOf(operation, card.thread_id ?? ""),
    thread: card.thread_id || asText(args.thread_id),
    targetDesk: card.target_desk,
    entityId: firstId(card, "audit_id", "entity_id", "ref"),
  });
  const isTool = card.card_type === "operation_confirmation" || TOOLS_FIRST.includes(operation) || card.dedup_key;
  return executeCard(body, { otherwise, onlyCapabilities: !isTool });
}

/** What the House named the record that an action made or changed. */
export function referenceIn(reply: ReplyRecord, card: InlineCard): string {
  return (
    firstId(reply, "submission_id", "entity_id", "ref") ||
    firstId(asRecord(reply.record), "submission_id", "id") ||
    firstId(asRecord(reply.domain_result), "id") ||
    firstId(reply, "deal_room_id", "proposal_id") ||
    firstId(asRecord(reply.notification), "id") ||
    firstId(card, "proposal_id", "entity_id")
  );
}

/** The panel that an accepted action itself leads to; "" for most of them. */
const panelOf = (reply: ReplyRecord, card: InlineCard, operation: string) =>
  asText(reply.target_panel_id) || asText(card.target_panel_id) || (operation === SUBMIT_PACK ? "submissions" : "");

/** Tells the page's views of inventory that an accepted action may have changed it. */
export function tellOfInventory(reply: ReplyRecord, card: InlineCard, operation: string): void {
  const panel = panelOf(reply, card, operation);
  if (!panel) return;
  raise("zq:partner-inventory-updated", reply);
  const isListing =
    reply.entity_type === "agent_listing" ||
    panel === "listings" ||
    ["agent.inventory.submit_pack", "agent.listing.submit"].includes(operation);
  if (isListing) raise("zq:agent-listings-updated", reply);
}

/** The panels that an accepted action leads to: those that the House names, and the card's own. */
export function panelsAfter(
  reply: ReplyRecord,
  card: InlineCard,
  { operation, fields, reference }: { operation: string; fields: ReplyRecord; reference: string },
): OpenPanelRequest[] {
  const directed = asList(reply.ui_directives)
    .map(asRecord)
    .filter(({ type, open_panel }) => type === "open_panel" && isRecord(open_panel))
    .map(({ open_panel }): OpenPanelRequest => {
      const panel = asRecord(open_panel);
      const id = firstText(panel, "panel_id", "id");
      return {
        id,
        panel_id: id,
        title: asText(panel.title),
        filters: isRecord(panel.filters) ? panel.filters : undefined,
        entity_id: firstId(panel, "entity_id", "focus_id"),
        focus_id: firstId(panel, "focus_id", "entity_id"),
        event_type: asText(panel.event_type) || asText(card.event_type),
        entity_type: asText(panel.entity_type) || asText(card.entity_type),
        notif: card,
      };
    });
  const id = panelOf(reply, card, operation);
  if (!id) return directed;

  const record = asRecord(reply.record);
  const submission = firstId(reply, "submission_id") || firstId(record, "submission_id") || firstId(reply, "id");
  const project = firstId(reply, "project_id") || firstId(record, "project_id") || firstId(fields, "project_id");
  return [
    ...directed,
    {
      id,
      panel_id: id,
      submission_id: submission || reference,
      project_id: project || undefined,
      entity_id: submission || reference,
    },
  ];
}
