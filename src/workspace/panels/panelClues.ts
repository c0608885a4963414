import { asRecord, asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { decodedPart } from "../../shell/links/decodedPart";
import type { OpenPanelRequest } from "./panelRequest";

/** A request for a panel, with what its sender gave beside the event. */
export interface PanelCluesSource {
  panelId?: string | null;
  title?: string | null;
  filters?: object | null;
  notif?: object | null;
  detail?: OpenPanelRequest | null;
}

/** What a request asks for, collected from all the places where its senders put it. */
export interface PanelClues {
  /** The panel's name in lower case. */
  id: string;
  /** Empty when the sender only repeated the panel's name. */
  title: string;
  /** Empty when there are none. */
  filters: ReplyRecord;
  request: ReplyRecord;
  /** The notification's words, which may say more than its target does. */
  notice: string;
  eventType: string;
  entityType: string;
  /** What to do with the record. */
  action: string;
  isAboutIdentity: boolean;
  /** The panel of the desk that a record belongs to by its id; empty when the id says nothing. */
  deskOfRecord: string;
  /** The record that the request is about, by what it would be to the panel. */
  record: Record<RecordKind, string>;
}

export type RecordKind = "entity" | "room" | "disposal" | "signature" | "invitation" | "document" | "quote" | "listing";

/** The first id among the members; 0 and false stand for none. */
export function givenId(record: ReplyRecord, ...members: string[]): string {
  return firstId(record, ...members.filter((member) => record[member]));
}

const DESKS_OF_RECORDS = [
  [/^AG?L-/i, "agent_listings"],
  [/^HS-/i, "house_submissions"],
  [/^H[EA]-/i, "house_assistant"],
] as const;

/** A link's first segment names a panel, the rest a record. */
function readDeepLink(link: string): { panel: string; recordId: () => string } {
  const [panel = "", ...rest] = (link.trim().split("?")[0] ?? "").split("/").filter(Boolean);
  return { panel, recordId: () => decodedPart(rest.join("/")) };
}

/** Reads a request; null when nothing in it names a panel. */
export function readPanelClues({ panelId, title, filters: given, notif, detail }: PanelCluesSource): PanelClues | null {
  const request = asRecord(detail);
  const notice = asRecord(notif ?? request.notif);
  const filters = {
    ...asRecord(request.target_filters),
    ...asRecord(request.target_panel_filters),
    ...asRecord(notice.target_filters),
    ...asRecord(notice.target_panel_filters),
    ...asRecord(request.filters),
    ...asRecord(given),
  };
  const link = readDeepLink(firstText(filters, "deep_link") || asText(notice.deep_link));

  const entity =
    givenId(request, "entity_id", "focus_id") ||
    givenId(filters, "submission_id", "listing_id", "entity_id", "focus_id") ||
    givenId(notice, "entity_id") ||
    link.recordId();
  const deskOfRecord = DESKS_OF_RECORDS.find(([pattern]) => pattern.test(entity))?.[1] ?? "";

  const panel =
    panelId?.trim() ||
    givenId(request, "id", "panel_id") ||
    givenId(notice, "target_panel_id", "surface") ||
    link.panel ||
    deskOfRecord;
  if (!panel) return null;

  const id = panel.toLowerCase();
  const ownTitle = asText(title ?? request.title ?? notice.title).trim();
  const eventType = (firstText(notice, "event_type") || asText(request.event_type)).trim().toLowerCase();
  const entityType = (firstText(notice, "entity_type") || asText(request.entity_type)).trim().toLowerCase();
  const aboutDocument = Boolean(givenId(filters, "doc_id")) && ["documents", "account", "governance"].includes(id);
  return {
    id,
    title: ownTitle === panel ? "" : ownTitle,
    filters,
    request,
    notice: `${asText(notice.title)} ${asText(notice.body)}`,
    eventType,
    entityType,
    action: firstText(filters, "action") || asText(request.focus_action),
    isAboutIdentity: entityType === "client_kyc_document" || eventType.startsWith("kyc.") || aboutDocument,
    deskOfRecord,
    record: {
      entity,
      room: givenId(filters, "room_id", "deal_room_id", "id") || entity,
      disposal: givenId(filters, "disposal_id") || entity || givenId(filters, "id"),
      signature: givenId(filters, "sign_request_id") || entity,
      invitation: givenId(filters, "invitation_id") || entity,
      document: givenId(filters, "doc_id") || entity,
      quote: givenId(filters, "quote_id") || entity,
      listing: givenId(filters, "ref", "listing_ref") || (/^VW-/i.test(entity) ? "" : entity),
    },
  };
}
