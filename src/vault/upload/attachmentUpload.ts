import { asNumber, asText, firstId } from "../../session/requests/replyFields";
import { getStoredToken } from "../../session/sessionStore";
import type { ChatAttachment } from "../attachmentRecords";
import { fileExtension, isPictureName } from "../fileNames";
import { normalizeDocumentPayload } from "./documentPayload";
import { sendToVault, type VaultDocument } from "./sendToVault";
import type { UploadOptions } from "./workspaceUpload";

/** What the vault made of an attachment. */
export interface VaultAttachmentReceipt {
  /** The same value three times. */
  id: string;
  vault_id: string;
  node_id: string;
  name: string;
  /** Lower case, without the dot. */
  ext: string;
  kind: string;
  isImage: boolean;
  folder_id: string | null;
  ocr_queued: boolean;
  excerpt: string;
  mime: string;
  size: number;
}

export interface AttachmentUploadOptions extends UploadOptions {
  actor?: string;
  role?: string;
}

/** Options that also say where to upload; without a token the stored session is used. */
export interface PlacedUploadOptions extends AttachmentUploadOptions {
  apiBase?: string;
  token?: string;
}

type Attachment = File | ChatAttachment;

const isFiled = (attachment: Attachment): attachment is ChatAttachment =>
  !(attachment instanceof Blob) && attachment.filed === true && Boolean(attachment.vault_id || attachment.node_id);

/** The receipt of an attachment that the vault has already; null for any other. */
export function filedAttachmentReceipt(attachment: Attachment): VaultAttachmentReceipt | null {
  if (!isFiled(attachment)) return null;
  const id = attachment.vault_id || attachment.node_id || "";
  const name = attachment.serverName || attachment.name || "attachment";
  const ext = attachment.ext || fileExtension(name);
  return {
    id,
    vault_id: id,
    node_id: id,
    name,
    ext,
    kind: attachment.kind || "file",
    isImage: attachment.kind === "image" || isPictureName(name) || isPictureName(ext),
    folder_id: attachment.folder_id ?? null,
    ocr_queued: true,
    excerpt: attachment.excerpt ?? "",
    mime: attachment.media_type ?? "",
    size: attachment.size ?? 0,
  };
}

type FilingMark = Pick<VaultAttachmentReceipt, "id" | "name" | "folder_id" | "excerpt"> & { ext?: string };

/** Notes on an attachment that the vault has it, so that it is never uploaded again. */
export function markAttachmentFiled<Receipt extends FilingMark>(attachment: Attachment, receipt: Receipt): Receipt {
  if (attachment instanceof Blob || !receipt.id) return receipt;
  attachment.filed = true;
  attachment.vault_id = receipt.id;
  attachment.node_id = receipt.id;
  attachment.serverName = receipt.name || attachment.name;
  attachment.ext = receipt.ext || attachment.ext || "";
  attachment.folder_id = receipt.folder_id;
  attachment.excerpt = receipt.excerpt;
  return receipt;
}

function readReceipt(reply: VaultDocument, attachment: Attachment, sent: { name: string; blob: Blob }) {
  const record = attachment instanceof Blob ? null : attachment;
  const { id } = reply;
  const name = asText(reply.name) || sent.name;
  const ext = (asText(reply.ext) || record?.ext || fileExtension(name)).replace(/^\./, "").toLowerCase();
  const mime = asText(reply.mime) || sent.blob.type;
  const isImage = record?.kind === "image" || isPictureName(name) || isPictureName(ext) || mime.startsWith("image/");
  const kind = isImage ? "image" : /\.pdf$/i.test(name) ? "pdf" : "file";
  return {
    id,
    vault_id: id,
    node_id: id,
    name,
    ext,
    kind: record?.kind ?? kind,
    isImage,
    folder_id: firstId(reply, "folder_id") || null,
    ocr_queued: reply.ocr_queued === undefined ? true : Boolean(reply.ocr_queued),
    excerpt: reply.excerpt,
    mime,
    size: asNumber(reply.size) ?? sent.blob.size,
  };
}

interface ListOptions extends PlacedUploadOptions {
  /** Answers with the receipts alone, without the names. */
  returnObjects?: boolean;
}

type UploadPlace = string | PlacedUploadOptions | undefined;

/** Both forms of a call: where to upload and the token by themselves, or among the options. */
function readPlace(place: UploadPlace, token = "", options: ListOptions = {}) {
  if (typeof place === "string") return { apiBase: place, token, options };
  const placed: ListOptions = place ?? {};
  return { apiBase: placed.apiBase ?? "", token: placed.token || getStoredToken(), options: placed };
}

/** Puts one attachment into the vault and marks it as filed. */
export async function uploadDocToVault(
  attachment: Attachment,
  options?: PlacedUploadOptions,
): Promise<VaultAttachmentReceipt>;
export async function uploadDocToVault(
  attachment: Attachment,
  apiBase: string,
  token: string,
  options?: AttachmentUploadOptions,
): Promise<VaultAttachmentReceipt>;
export async function uploadDocToVault(
  attachment: Attachment,
  place?: UploadPlace,
  givenToken?: string,
  givenOptions?: AttachmentUploadOptions,
): Promise<VaultAttachmentReceipt> {
  const { apiBase, token, options } = readPlace(place, givenToken, givenOptions);
  const filed = filedAttachmentReceipt(attachment);
  if (filed) return filed;

  const isNamed = !(attachment instanceof Blob) || Boolean(attachment.name);
  const sent = normalizeDocumentPayload(attachment, isNamed ? {} : { name: options.name });
  const reply = await sendToVault(sent.blob, {
    ...options,
    apiBase,
    token,
    name: sent.name,
    mime: sent.blob.type || "application/octet-stream",
    otherwise: (status) => `Upload failed (${status})`,
    unconfirmed: "Vault did not return a document identifier",
  });
  return markAttachmentFiled(attachment, readReceipt(reply, attachment, sent));
}

/** The names of what the vault has now, with the receipts beside them. */
export type FiledNames = string[] & { records: VaultAttachmentReceipt[] };

type FiledList<Options> = Options extends { returnObjects: true } ? VaultAttachmentReceipt[] : FiledNames;
type AttachmentList = readonly (Attachment | null | undefined)[];

/** Puts attachments into the vault, one after the other. It never fails: what could not be filed is left out. */
export async function fileAttachmentsToVault<Options extends ListOptions>(
  attachments: AttachmentList,
  options?: Options,
): Promise<FiledList<Options>>;
export async function fileAttachmentsToVault<Options extends ListOptions>(
  apiBase: string,
  token: string,
  attachments: AttachmentList,
  options?: Options,
): Promise<FiledList<Options>>;
export async function fileAttachmentsToVault(
  first: string | AttachmentList,
  second?: string | ListOptions,
  third?: AttachmentList,
  fourth?: ListOptions,
): Promise<FiledNames | VaultAttachmentReceipt[]> {
  const attachments = typeof first === "string" ? third : first;
  const place = typeof first === "string" ? first : typeof second === "string" ? undefined : second;
  const { apiBase, token, options } = readPlace(place, typeof second === "string" ? second : "", fourth);
  const records: VaultAttachmentReceipt[] = [];
  for (const attachment of attachments ?? []) {
    if (!attachment) continue;
    try {
      const receipt = await uploadDocToVault(attachment, apiBase, token, options);
      if (receipt.id) records.push(receipt);
    } catch {
      // Left out, like an upload that the vault did not confirm.
    }
  }
  if (options.returnObjects) return records;
  return Object.assign(
    records.map(({ name }) => name),
    { records },
  );
}
