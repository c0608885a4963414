import { asRecord, asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { decodedPart } from "../../shell/links/decodedPart";

export interface NotificationTarget {
  panelId: string;
  filters: ReplyRecord;
}

interface Desk {
  panel: string;
  /** The filter that names the record, where the panel has one of its own. */
  names?: string;
  more?: ReplyRecord;
}

const AGENT_QUEUE = { queue_mode: "agent" };

/** Panels whose links go by another name. */
const LINKED: Readonly<Record<string, Desk>> = {
  submissions: { panel: "house_submissions" },
  agent_listings: { panel: "house_submissions", more: AGENT_QUEUE },
  qent_assistant: { panel: "house_assistant" },
};

/** The desk that a record belongs to, by how its id begins; the first that fits. */
const DESKS_BY_PREFIX: readonly [prefixes: RegExp, desk: Desk][] = [
  [/^AG?L-/i, { panel: "house_submissions", names: "listing_id", more: AGENT_QUEUE }],
  [/^HS-/i, { panel: "house_submissions", names: "submission_id" }],
  [/^CAR-/i, { panel: "agentcorporate" }],
  [/^CRF-/i, { panel: "corpreferrals" }],
  [/^C[MPQ]-/i, { panel: "corporate" }],
  [/^H[EA]-/i, { panel: "house_assistant" }],
  [/^DP-/i, { panel: "house_disposals" }],
  [/^(DL|RM)-/i, { panel: "house_dealdesk" }],
  [/^(HL|RS)-/i, { panel: "house_holds" }],
  [/^RG-/i, { panel: "house_registrations" }],
  [/^MD-/i, { panel: "house_mandates" }],
  [/^(IN|PI)-/i, { panel: "house_intakes" }],
  [/^IT-/i, { panel: "house_partner_inventory" }],
];

/** The workspace panel that shows what a notification is about; nothing when it doesn't say. */
export function resolveNotificationTarget(record: ReplyRecord): NotificationTarget | null {
  const given = asRecord(record.target_panel_filters);
  const panelId = asText(record.target_panel_id).trim();
  if (panelId) return { panelId, filters: { ...given } };

  const entity = firstId(record, "entity_id") || firstId(given, "submission_id", "listing_id");
  const link = (firstText(given, "deep_link") || asText(record.deep_link)).trim();
  const [segment = "", ...rest] = (link.split("?")[0] ?? "").split("/").filter(Boolean);
  if (segment) {
    const name = segment.toLowerCase();
    const { panel, more } = (Object.hasOwn(LINKED, name) && LINKED[name]) || { panel: name };
    const named = !entity && rest.length > 0 && { entity_id: decodedPart(rest.join("/")) };
    return { panelId: panel, filters: { ...more, ...given, ...named } };
  }

  const desk = DESKS_BY_PREFIX.find(([prefixes]) => prefixes.test(entity))?.[1];
  if (!desk) return null;
  return { panelId: desk.panel, filters: { ...desk.more, ...(desk.names && { [desk.names]: entity }), ...given } };
}
