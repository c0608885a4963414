import type { ReplyRecord } from "../../session/replyFields";
import type { PropertyPack, VaultArchiveCounts, VaultArchiveMember } from "../attachmentRecords";
import type { ListingPrefill } from "./propertyPack";

export interface FiledDocument {
  kind: "doc";
  ok: true;
  name: string;
  id: string;
  is_image: boolean;
  folder_id: string | null;
  ocr_queued: boolean;
  /** Text read from the document at upload. */
  excerpt: string;
  property_pack?: PropertyPack;
}

export interface FiledArchive {
  kind: "zip" | "folder";
  ok: true;
  name: string;
  folder_id: string | null;
  members: VaultArchiveMember[];
  counts: VaultArchiveCounts;
  vault_ids: string[];
  property_pack: PropertyPack | null;
}

export interface FiledPage {
  kind: "link";
  ok: true;
  name: string;
  url: string;
  id: string;
  /** Facts of a listing, read from the page. */
  fields: ReplyRecord;
  /** Names of the facts that were read with doubt. */
  uncertain: string[];
  rungs_used: unknown[];
}

export interface UnfiledItem {
  kind: "doc" | "zip" | "folder" | "link";
  ok: false;
  name: string;
  /** Shown to the member. */
  error: string;
  url?: string;
  status?: string;
}

/** What became of one attachment or link of a message. */
export type FiledItem = FiledDocument | FiledArchive | FiledPage | UnfiledItem;

/** What became of everything that a message carried. */
export interface FilingResult {
  filed: FiledItem[];
  /** Every document that the vault holds now because of the message. */
  docs: { id: string; name: string }[];
  prefill: ListingPrefill | null;
}
