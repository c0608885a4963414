import { HouseRefusal } from "../../session/requests/askHouse";
import { dateWriter, wholeDayAnywhere } from "../../ui/formats/houseTime";
import type { DocumentDate, DocumentMeta, DocumentRelationship } from "./documentRecords";

export const VIEWER_IMAGE_MIME_TYPES: Readonly<Record<string, string>> = {
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  webp: "image/webp",
  gif: "image/gif",
  avif: "image/avif",
  heic: "image/heic",
  heif: "image/heif",
};

/** Pictures that few browsers draw: the House makes one that they can. */
export const SERVER_PREVIEW_IMAGE_EXTS: readonly string[] = ["heic", "heif"];

export const RELATIONSHIP_KIND_LABELS: Readonly<Record<string, string>> = {
  customer: "Client",
  investor: "Investor",
  broker_seat: "Broker seat",
  deal: "Deal",
  sign_request: "Signature request",
  compliance_check: "Compliance check",
  document: "Document",
};

export const DOCUMENT_RELATION_LABELS: Readonly<Record<string, string>> = {
  executed_version_of: "Executed version of",
  certificate_of: "Certificate of",
};

const ownLabel = (labels: Readonly<Record<string, string>>, key: string) =>
  Object.hasOwn(labels, key) ? labels[key] : undefined;

/** In lower case, without the dot; "" when nothing tells it. */
export function docExtension({ ext, name, title }: DocumentMeta): string {
  const given = (ext ?? "").toLowerCase().replace(/^\./, "");
  return given || (/\.([a-z0-9]+)$/i.exec(name || title || "")?.[1] ?? "").toLowerCase();
}

/** A file's size in decimal units, such as "412 KB"; "" when it isn't known. */
export function formatDocumentSize(bytes: number | null | undefined): string {
  if (!bytes) return "";
  if (bytes > 1_000_000) return `${(bytes / 1_000_000).toFixed(1)} MB`;
  return bytes < 1000 ? `${bytes} B` : `${Math.round(bytes / 1000)} KB`;
}

const day = dateWriter("en-GB", { day: "2-digit", month: "short", year: "numeric" });

/** A date on the member's own calendar, such as "05 Mar 2025"; a text that is no date stands as it came. */
export function formatDocDate(value: DocumentDate | null | undefined): string {
  if (value === undefined || value === null || value === "") return "";
  const date = new Date(wholeDayAnywhere(value));
  return Number.isNaN(date.getTime()) ? String(value) : day(date).replace("Sept", "Sep");
}

export const isVoid = (status: string | undefined) => ["superseded", "voided"].includes((status ?? "").toLowerCase());

/** The tone of a document's state in the viewer's head. */
export function documentStatusTone(status: string): "green" | "dim" | "gold" {
  const state = status.toLowerCase();
  if (state === "executed") return "green";
  return state === "draft" || isVoid(state) ? "dim" : "gold";
}

const asWords = (text: string) => text.replaceAll("_", " ");

export const titleWords = (text: string) => asWords(text).replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());

export function relationshipLabel({ rel, target_kind }: DocumentRelationship): string {
  if (target_kind !== "document") return ownLabel(RELATIONSHIP_KIND_LABELS, target_kind) ?? target_kind;
  const words = asWords(rel);
  return (
    ownLabel(DOCUMENT_RELATION_LABELS, rel) ?? (words ? (words[0] ?? "").toUpperCase() + words.slice(1) : "Document")
  );
}

export function documentErrorText(failure: unknown): string {
  if (!(failure instanceof HouseRefusal) || !failure.status) return "Document unavailable right now";
  return failure.status === 403 ? "You do not have access to this document" : failure.message;
}
