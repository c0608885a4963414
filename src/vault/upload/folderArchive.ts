import { replyFailureText } from "../../session/requests/replyFailure";
import {
  asList,
  asNumber,
  asRecord,
  asText,
  firstId,
  firstText,
  type ReplyRecord,
  readReply,
} from "../../session/requests/replyFields";
import {
  type FolderEntry,
  MAX_FILING_FOLDER_FILES,
  type PropertyPack,
  type VaultArchiveManifest,
  type VaultArchiveMember,
} from "../attachmentRecords";
import { tellVaultFiled } from "../vaultNews";
import { sendForm } from "./workspaceUpload";

export interface FolderUploadOptions {
  folderName?: string;
  visibility?: string;
  /** Files of the folder beyond those that are kept: they are reported, not sent. */
  left?: readonly FolderEntry[];
  signal?: AbortSignal;
}

/** Whether a member of a folder or archive reached the vault. */
export const isFiledMember = ({ status }: VaultArchiveMember) => status === "extracted" || status === "filed";

/** The vault documents that a folder or archive became. */
export function filedMemberIds(members: readonly VaultArchiveMember[]): string[] {
  return members.filter(isFiledMember).flatMap(({ vault_id }) => vault_id || []);
}

function readMember(value: unknown): VaultArchiveMember {
  const member = asRecord(value);
  const excerpt = asText(member.excerpt);
  const vaultId = firstId(member, "vault_id");
  return {
    name: firstText(member, "name", "path"),
    path: asText(member.path),
    status: asText(member.status),
    ...(vaultId && { vault_id: vaultId }),
    ...(excerpt && { excerpt }),
  };
}

const readIds = (value: unknown) =>
  asList(value)
    .map((id) => firstId({ id }, "id"))
    .filter(Boolean);

const readNames = (value: unknown) => (Array.isArray(value) ? value.map(asText).filter(Boolean) : undefined);

/** Property material as the House reports it; null when there is none. */
export function readPropertyPack(value: unknown): PropertyPack | null {
  if (value === null || typeof value !== "object") return null;
  const pack = asRecord(value);
  const required = readNames(pack.missing_required_fields);
  const recommended = readNames(pack.missing_recommended_fields);
  return {
    is_property_related: Boolean(pack.is_property_related),
    is_property_media: Boolean(pack.is_property_media),
    file_count: asNumber(pack.file_count) ?? 0,
    image_count: asNumber(pack.image_count) ?? 0,
    detected_facts: asRecord(pack.detected_facts),
    fields: asRecord(pack.fields),
    units: asList(pack.units),
    media_vault_ids: readIds(pack.media_vault_ids),
    all_vault_ids: readIds(pack.all_vault_ids),
    ...(required && { missing_required_fields: required }),
    ...(recommended && { missing_recommended_fields: recommended }),
  };
}

/** Reads what the House made of a folder or archive; what it leaves out is taken from the members. */
export function readArchiveManifest(
  reply: ReplyRecord,
  kind: "folder" | "zip",
  nameSent: string,
): VaultArchiveManifest {
  const members = asList(reply.members).map(readMember);
  const named = readIds(reply.vault_ids);
  const ids = named.length ? named : filedMemberIds(members);
  const counts = asRecord(reply.counts);
  const counted = { total: members.length, extracted: ids.length, skipped: Math.max(0, members.length - ids.length) };
  const name = asText(kind === "folder" ? reply.folder_name : reply.zip_name) || nameSent;
  return {
    kind,
    ...(kind === "folder" && { folder_name: name }),
    zip_name: name,
    folder_id: firstId(reply, "folder_id") || null,
    counts: {
      total: asNumber(counts.total) ?? counted.total,
      extracted: asNumber(counts.extracted) ?? counted.extracted,
      skipped: asNumber(counts.skipped) ?? counted.skipped,
    },
    members,
    vault_ids: ids,
    property_pack: readPropertyPack(reply.property_pack),
  };
}

/** A file's path inside its folder, without leading slashes. */
function pathOf(entry: File | FolderEntry): string {
  const file = entry instanceof Blob ? entry : entry.file;
  const path = entry instanceof Blob ? "" : entry.path;
  return (path || file?.webkitRelativePath || "").replace(/^\/+/, "");
}

/** Counts the files that weren't sent among the folder's, as not filed. */
function withLeft(manifest: VaultArchiveManifest, left: readonly FolderEntry[]): VaultArchiveManifest {
  const { counts, members } = manifest;
  const unsent = left.map((entry) => ({ name: entry.file.name, path: pathOf(entry), status: "not_sent" }));
  return {
    ...manifest,
    counts: {
      ...counts,
      total: (counts.total ?? 0) + left.length,
      skipped: (counts.skipped ?? 0) + left.length,
    },
    members: [...members, ...unsent],
  };
}

interface FolderToSend extends Pick<FolderUploadOptions, "visibility" | "left"> {
  entries: readonly (File | FolderEntry)[];
  folderName: string;
  /** What a refusal says that has no words of its own; its status follows. */
  refused: string;
}

/** Sends a folder's files in one request, made by `post`. */
export async function sendFolder(
  { entries, folderName, visibility, refused, left = [] }: FolderToSend,
  post: (path: string, form: FormData) => Promise<Response>,
): Promise<VaultArchiveManifest> {
  if (!entries.length) throw new Error("No files found in the selected folder.");
  const form = new FormData();
  for (const entry of entries.slice(0, MAX_FILING_FOLDER_FILES)) {
    const file = entry instanceof Blob ? entry : entry.file;
    if (!file) continue;
    form.append("files", file, file.name || "file");
    form.append("paths", (pathOf(entry) || file.name || "file").normalize());
  }
  form.set("folder_name", folderName.normalize());
  if (visibility) form.set("visibility", visibility);
  const reply = await post("/workspace/upload-folder", form);
  const body = await readReply(reply);
  if (!reply.ok) {
    throw new Error(replyFailureText(body, `${refused} (${reply.status})`, ["detail", "detail.detail"]));
  }
  tellVaultFiled();
  return withLeft(readArchiveManifest(body, "folder", folderName), left);
}

/** Puts a picked or dropped folder into the vault as one folder. */
export async function uploadFolderArchive(
  entries: readonly (File | FolderEntry)[],
  apiBase = "",
  token = "",
  { folderName = "", visibility, left, signal }: FolderUploadOptions = {},
): Promise<VaultArchiveManifest> {
  const [topFolder = "", ...below] = entries[0] ? pathOf(entries[0]).split("/") : [];
  const name = folderName || (below.length ? topFolder : "") || "Uploaded Folder";
  return sendFolder({ entries, folderName: name, visibility, left, refused: "Folder upload failed" }, (path, form) =>
    sendForm(path, form, { apiBase, token, options: { signal } }),
  );
}
