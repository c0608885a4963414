import type { ReplyRecord } from "../session/requests/replyFields";

/** The most files that one pick brings into a message. */
export const MAX_FILING_FILES = 20;
/** The most files that are kept of one folder. */
export const MAX_FILING_FOLDER_FILES = 200;
/** The most links that one text or drop brings. */
export const MAX_FILING_LINKS = 3;
export const MAX_ATTACH = 20;
export const MAX_FOLDER_FILES = 200;

/** A file with its path inside the folder it came from. */
export interface FolderEntry {
  file: File;
  path: string;
}

/** Something picked, dropped or photographed for a message. */
export interface ChatAttachment {
  /** "pdf" and "image" may carry inline data, so that the model can see them; "file" travels as a plain file. */
  kind: "file" | "pdf" | "image" | "folder";
  name: string;
  /** Missing for a camera capture, which carries inline data only. */
  file?: File;
  media_type?: string;
  /** In bytes. */
  size?: number;
  /** The whole file as a base64 data address. */
  dataUrl?: string;
  /** Read in place of `dataUrl`; the address's prefix may be missing. */
  data?: string;
  /** Lower case, without the dot. */
  ext?: string;
  /** A folder's files, uploaded when the message is sent. */
  entries?: FolderEntry[];
  /** A folder or archive that the composer has uploaded already. */
  preUploadedManifest?: VaultArchiveManifest;

  /** Set once the vault has it; it is never uploaded again. */
  filed?: boolean;
  vault_id?: string;
  node_id?: string;
  serverName?: string;
  folder_id?: string | null;
  excerpt?: string;
}

export interface VaultArchiveCounts {
  total?: number;
  extracted?: number;
  skipped?: number;
}

/** One file of a filed folder or archive. */
export interface VaultArchiveMember {
  name: string;
  /** Inside the folder. */
  path: string;
  /** "extracted" or "filed" when the vault has it; any other word when it doesn't. */
  status: string;
  vault_id?: string;
  /** Text read from the file. */
  excerpt?: string;
}

/** A folder or archive in the vault. */
export interface VaultArchiveManifest {
  kind: "folder" | "zip";
  folder_name?: string;
  zip_name?: string;
  folder_id: string | null;
  counts: VaultArchiveCounts;
  members: VaultArchiveMember[];
  vault_ids: string[];
  property_pack: PropertyPack | null;
}

/** Property material found among filed items. */
export interface PropertyPack {
  is_property_related: boolean;
  /** The material is pictures of a property. */
  is_property_media: boolean;
  file_count: number;
  image_count: number;
  /** `community`, `building`, `name`, `unit_no`, `beds`, `size_sqft` and others. */
  detected_facts: ReplyRecord;
  fields: ReplyRecord;
  units: unknown[];
  media_vault_ids: string[];
  all_vault_ids: string[];
  /** What a listing still needs; only the House can tell. */
  missing_required_fields?: string[];
  missing_recommended_fields?: string[];
}
