import { GIVEN_UP, maybeTaken, withWholeNames } from "../../session/requests/askHouse";
import { replyFailureText } from "../../session/requests/replyFailure";
import { asNumber, asText, firstId, firstText, type ReplyRecord, readReply } from "../../session/requests/replyFields";
import { bearerHeader, jsonPost, onceHeader } from "../../session/requests/requestHeaders";
import { type DocumentPayload, normalizeDocumentPayload } from "./documentPayload";
import { readUploadErrorDetail, streamResumableChunks, type UploadProgress } from "./resumableTransfer";

/** The largest file that is sent in one request. */
export const DIRECT_UPLOAD_THRESHOLD_BYTES = 20 * 1024 * 1024;

/** How a file travels. */
export interface TransferOptions {
  signal?: AbortSignal;
  /** Called during a transfer in chunks. */
  onProgress?: (progress: UploadProgress) => void;
  /** Replaces the size above which a file travels in chunks. */
  resumableThresholdBytes?: number;
  thresholdBytes?: number;
  /** Sends even a small file in chunks. */
  forceResumable?: boolean;
  /** Used when the server names no size of its own. */
  chunkBytes?: number;
  maxRetries?: number;
  fetchImpl?: typeof fetch;
}

export interface UploadOptions extends TransferOptions {
  /** Replace the document's own name and type. */
  name?: string;
  mime?: string;
  folderId?: string | number | null;
  visibility?: string | null;
}

export interface VaultUploadResult {
  ok: boolean;
  /** Null when the vault did not confirm the document. */
  id: string | null;
  vault_id: string | null;
  name: string;
  folder_id: string | null;
  ext: string;
  size: number;
  ocr_queued: boolean;
  /** Text read from the document. */
  excerpt: string;
  mime: string;
  visibility: string;
}

interface Destination {
  apiBase: string;
  token: string;
  options: TransferOptions;
}

/** The route of an upload in chunks, with its failures' words. */
interface ChunkedRoute {
  path: string;
  notStarted: string;
  noSession: string;
  notFinished: string;
}

const WORKSPACE_ROUTE: ChunkedRoute = {
  path: "/workspace/upload-doc",
  notStarted: "Could not start large-file upload",
  noSession: "Server did not return a resumable upload session",
  notFinished: "Could not finalize Vault upload",
};

const DESK_VAULT_ROUTE: ChunkedRoute = {
  path: "/vault/upload",
  notStarted: "Could not start Vault large-file upload",
  noSession: "Vault did not return a resumable upload session",
  notFinished: "Could not finalize Vault upload",
};

function travelsInChunks(size: number, options: TransferOptions): boolean {
  const given = options.resumableThresholdBytes ?? options.thresholdBytes ?? 0;
  const threshold = Number.isFinite(given) && given > 0 ? given : DIRECT_UPLOAD_THRESHOLD_BYTES;
  return options.forceResumable === true || size > threshold;
}

/** The fields that have a value, as texts. */
export function givenFields(fields: Record<string, unknown>): Record<string, string> {
  const given = Object.entries(fields).map(([name, value]) => [name, String(value ?? "").trim()] as const);
  return Object.fromEntries(given.filter(([, text]) => text));
}

/** Sends what the vault files: without an answer it may be there all the same. */
async function post(address: string, request: RequestInit, { fetchImpl = fetch, signal }: TransferOptions) {
  const reply = await fetchImpl(address, { ...request, method: "POST", signal }).catch(() => {
    signal?.throwIfAborted();
    throw maybeTaken();
  });
  if (GIVEN_UP.includes(reply.status)) throw maybeTaken();
  return reply;
}

const headersOf = ({ apiBase, token }: Destination) => ({ ...bearerHeader(token), ...onceHeader(apiBase) });

/** A file and its fields in one request. */
export const sendForm = (path: string, form: FormData, to: Destination): Promise<Response> =>
  post(to.apiBase + path, { headers: headersOf(to), body: withWholeNames(form) }, to.options);

/** Opens a session, sends the chunks and asks for the file to be put into the vault; answers with the last reply. */
async function uploadInChunks(
  route: ChunkedRoute,
  blob: Blob,
  mime: string,
  description: Record<string, unknown>,
  destination: Destination,
): Promise<ReplyRecord> {
  const { apiBase, token, options } = destination;
  const { fetchImpl, signal, onProgress, maxRetries } = options;
  const take = async (step: string, body: object, refused: string) => {
    const reply = await post(`${apiBase}${route.path}/${step}`, jsonPost(body, headersOf(destination)), options);
    if (!reply.ok) throw new Error(await readUploadErrorDetail(reply, refused));
    return readReply(reply);
  };

  const session = await take("init", description, route.notStarted);
  const uploadId = firstId(session, "upload_id");
  const uploadUrl = asText(session.upload_url);
  if (!uploadId || !uploadUrl) throw new Error(route.noSession);

  const chunkBytes = asNumber(session.chunk_bytes) || options.chunkBytes;
  await streamResumableChunks({
    blob,
    uploadUrl,
    apiBase,
    token,
    mime,
    chunkBytes,
    maxRetries,
    signal,
    onProgress,
    fetchImpl,
  });
  return take("complete", { upload_id: uploadId }, route.notFinished);
}

/** Reads what the vault says about an upload. */
export function normalizeVaultUploadResult(
  reply: ReplyRecord,
  fileName: string,
  mime: string,
  size: number,
): VaultUploadResult {
  const id = firstId(reply, "id", "vault_id") || null;
  return {
    ok: reply.ok === undefined ? id !== null : Boolean(reply.ok),
    id,
    vault_id: firstId(reply, "vault_id") || id,
    name: asText(reply.name) || fileName,
    folder_id: firstId(reply, "folder_id") || null,
    ext: asText(reply.ext),
    size: asNumber(reply.size) ?? size,
    ocr_queued: reply.ocr_queued === undefined ? true : Boolean(reply.ocr_queued),
    excerpt: firstText(reply, "excerpt", "extracted_text"),
    mime: asText(reply.mime) || mime,
    visibility: asText(reply.visibility) || "firm",
  };
}

/** Puts one document into the member's vault: in one request, or in chunks when it is large. */
export async function uploadWorkspaceDoc(
  payload: DocumentPayload,
  apiBase = "",
  token = "",
  options: UploadOptions = {},
): Promise<VaultUploadResult> {
  const { blob, mime, ...document } = normalizeDocumentPayload(payload, options);
  const name = document.name.normalize();
  const fields = givenFields({ folder_id: options.folderId, visibility: options.visibility });
  const destination = { apiBase, token, options };

  if (travelsInChunks(blob.size, options)) {
    const description = { filename: name, size: blob.size, content_type: mime, ...fields };
    const reply = await uploadInChunks(WORKSPACE_ROUTE, blob, mime, description, destination);
    return normalizeVaultUploadResult(reply, name, mime, blob.size);
  }

  const form = new FormData();
  form.set("file", blob, name);
  for (const [field, text] of Object.entries(fields)) form.set(field, text);
  const reply = await sendForm(WORKSPACE_ROUTE.path, form, destination);
  const body = await readReply(reply);
  if (!reply.ok) {
    throw new Error(replyFailureText(body, `Upload failed (${reply.status})`, ["detail", "detail.detail"]));
  }
  return normalizeVaultUploadResult(body, name, mime, blob.size);
}

/** Puts a file into a folder of the desk's vault, with further fields, and hands on the House's reply. */
export async function uploadDeskVaultFile(
  parentId: string,
  file: File,
  apiBase = "",
  token = "",
  extraFields: Record<string, unknown> = {},
  options: TransferOptions = {},
): Promise<unknown> {
  const fields = givenFields(extraFields);
  const destination = { apiBase, token, options };

  if (travelsInChunks(file.size, options)) {
    const mime = file.type || "application/octet-stream";
    const description = {
      parent_id: parentId,
      filename: file.name.normalize() || "attachment",
      size: file.size,
      content_type: mime,
    };
    return uploadInChunks(DESK_VAULT_ROUTE, file, mime, { ...description, ...fields }, destination);
  }

  const form = new FormData();
  form.set("parent_id", parentId);
  form.set("file", file, file.name);
  for (const [field, text] of Object.entries(fields)) form.set(field, text);
  const reply = await sendForm(DESK_VAULT_ROUTE.path, form, destination);
  if (!reply.ok) throw new Error(await readUploadErrorDetail(reply, `${reply.status} ${DESK_VAULT_ROUTE.path}`));
  return reply.json();
}
