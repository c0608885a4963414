import { asRecord, asText, firstId, firstText } from "../../session/requests/replyFields";
import type { ChatContextReference } from "../stream/aiStreamTypes";

/** Uploaded from the device, picked from the vault's list, or chosen in the "@" list. */
export type ContextSource = "upload" | "vault" | "mention";

/** A document or record that the member attached to the next message. */
export interface ContextChip {
  /** The kind, ":" and the id once the record is known. */
  key: string;
  /** Lower case: "vault", "project", "property", "client", "note" or any other that a search returns. */
  kind: string;
  /** Empty while uploading. */
  id: string;
  title: string;
  subtitle: string;
  badge: string;
  /** Only "ready" chips are sent. */
  status: "ready" | "uploading" | "error";
  source: ContextSource;
  /** Why the upload failed. */
  error?: string;
  /** Kept until it is uploaded, so that a failed upload can be tried again. */
  file?: File;
}

/** What the composer adds to a turn's context. */
export interface StreamContextPatch {
  attachments: ChatContextReference[];
  mentions: ChatContextReference[];
}

const BADGES = new Map([
  ["project", "BLUEPRINT"],
  ["blueprint", "BLUEPRINT"],
  ["property", "PROPERTY"],
  ["inventory", "PROPERTY"],
  ["listing", "PROPERTY"],
  ["client", "CLIENT"],
  ["contact", "CLIENT"],
  ["note", "NOTE"],
]);

/** The tag of a record: its own badge, else one for its kind. */
export function contextBadge(kind?: string, badge?: string): string {
  return badge?.trim().toUpperCase() || BADGES.get(kind?.trim().toLowerCase() ?? "") || "VAULT";
}

/** A chosen record as a chip; null when it can't be told which record it is. */
export function readContextRecord(value: unknown, source: ContextSource): ContextChip | null {
  const record = asRecord(value);
  const id = firstId(record, "id", "doc_id", "vault_id", "ref");
  if (!id) return null;
  const kind = asText(record.kind).trim().toLowerCase() || "vault";
  return {
    key: `${kind}:${id}`,
    kind,
    id,
    title: firstText(record, "title", "name", "filename", "subject").trim() || id,
    subtitle: firstText(record, "subtitle", "category", "snippet").trim(),
    badge: contextBadge(kind, asText(record.badge)),
    status: "ready",
    source,
  };
}

/** The chips with one more. A record that is among them already stays one chip, in its place. */
export function withChip(chips: readonly ContextChip[], added: ContextChip): ContextChip[] {
  if (!chips.some(({ key }) => key === added.key)) return [...chips, added];
  return chips.map((chip) => (chip.key === added.key ? { ...chip, ...added } : chip));
}

/** The chips with the one of this key replaced. Any other chip of the same record goes. */
export function withReplacedChip(chips: readonly ContextChip[], key: string, chip: ContextChip): ContextChip[] {
  return chips
    .filter((other) => other.key === key || other.key !== chip.key)
    .map((other) => (other.key === key ? chip : other));
}

/** What the ready chips add to a turn's context; null when none is ready. */
export function streamContextPatch(chips: readonly ContextChip[]): StreamContextPatch | null {
  const ready = chips.filter(({ status, id }) => status === "ready" && id);
  if (!ready.length) return null;
  const references = (isWanted: (chip: ContextChip) => boolean) =>
    ready.filter(isWanted).map(({ kind, id, title, badge }) => ({ kind, id, title, badge }));
  return {
    attachments: references(({ source }) => source !== "mention"),
    mentions: references(({ source }) => source === "mention"),
  };
}
