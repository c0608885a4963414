/*
 * Sorts a record's pictures by how they can be fetched: those known by a vault id, and those known
 * by a path. Both functions read several places in the record where pictures may be listed, pass
 * over entries without an id or path, and collect the rest in a Map, so the first entry for a key
 * wins and the order of the sources is kept.
 */
import { asList, asNumber, asRecord, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { fileExtension, IMAGE_EXT_RE } from "../../vault/fileNames";
import { isImageExt } from "../../vault/media/mediaSources";
import type { ListingMediaItem } from "../listingRecord";

/** A picture of a property that lies in the vault. */
export interface VaultMedium {
  id: string;
  name?: string;
  role: "photo" | "floor_plan";
  scope?: string;
}

/**
 * Anything not marked as a floor plan in either field counts as a photo.
 */
const roleOf = ({ role, doc_type }: ReplyRecord) =>
  role === "floor_plan" || doc_type === "floor_plan" ? "floor_plan" : "photo";
const addressOf = (medium: ReplyRecord) => firstText(medium, "url_path", "url");

/**
 * One sign is enough: a paper with no kind but named "view.jpg" is let in by its extension.
 */
function isPicture(document: ReplyRecord): boolean {
  const kinds = [document.doc_type, document.role];
  return (
    kinds.includes("photo") ||
    kinds.includes("floor_plan") ||
    isImageExt(firstText(document, "ext")) ||
    IMAGE_EXT_RE.test(fileExtension(firstText(document, "name")))
  );
}

/** The pictures that are vault documents, also those filed among the papers; each once. */
export function vaultMediaOf(record: ReplyRecord): VaultMedium[] {
  const named = record.vaultMedia;
  // A vaultMedia array wins even when empty. Without one, media entries that have a url_path are
  // left out.
  const listed = Array.isArray(named) ? named : asList(record.media).filter((medium) => !asRecord(medium).url_path);
  const papers = asList(record.documents).map(asRecord).filter(isPicture);
  const found = new Map<string, VaultMedium>();
  // Listed media come before papers, so when both hold the same id the listed name and role stay.
  for (const medium of [...listed.map(asRecord), ...papers]) {
    const id = firstId(medium, "id");
    if (!id || found.has(id)) continue;
    const name = firstText(medium, "name") || undefined;
    found.set(id, { id, name, role: roleOf(medium), scope: firstText(medium, "scope") || undefined });
  }
  // Added last, so a plan already found keeps its own name and role.
  const plan = firstId(record, "floor_plan_node");
  if (plan && !found.has(plan)) found.set(plan, { id: plan, name: "Architectural Floor Plan", role: "floor_plan" });
  return [...found.values()];
}

/** The pictures that the House serves by their path, in small sizes too; each once. */
export function derivativeMediaOf(record: ReplyRecord): ListingMediaItem[] {
  const lists = [record.derivativeMedia, record.media_urls, record.media].map(asList);
  const found = new Map<string, ListingMediaItem>();
  // The first list with entries is used alone; the lists aren't merged. Positions count skipped
  // entries too: if the second of three is a duplicate, the others get 0 and 2 unless they bring
  // their own index.
  for (const [at, given] of (lists.find((list) => list.length > 0) ?? []).entries()) {
    const medium = typeof given === "string" ? { url: given } : asRecord(given);
    const path = addressOf(medium) || firstText(medium, "path");
    if (!path || found.has(path)) continue;
    found.set(path, { index: asNumber(medium.index) ?? at, role: roleOf(medium), url_path: path });
  }
  return [...found.values()];
}
