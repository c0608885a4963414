import { replyFailureText } from "../../session/requests/replyFailure";
import { readReply } from "../../session/requests/replyFields";
import { bearerHeader } from "../../session/requests/requestHeaders";
import { originOf } from "../../shell/apiAddresses";
import { deployment } from "../../shell/deploymentSettings";

export const DIRECT_UPLOAD_CHUNK_BYTES = 8 * 1024 * 1024;
/** Every chunk but the last is a whole multiple of this. */
export const RESUMABLE_CHUNK_GRANULARITY_BYTES = 256 * 1024;
export const RESUMABLE_MAX_RETRIES = 3;

/** How long to wait after each request in a row that got no answer. */
const UNANSWERED_WAITS_MS = [500, 1000, 2000];
const LONGEST_OFFLINE_WAIT_MS = 60_000;

export interface UploadProgress {
  /** Bytes that the server has confirmed. */
  loaded: number;
  total: number;
  /** A whole number up to 100. */
  percent: number;
}

export interface ResumableTransfer {
  blob: Blob;
  /** A path below the API base, or an absolute address. */
  uploadUrl: string;
  apiBase?: string;
  token?: string;
  mime?: string;
  chunkBytes?: number;
  maxRetries?: number;
  signal?: AbortSignal;
  onProgress?: (progress: UploadProgress) => void;
  fetchImpl?: typeof fetch;
}

/** The server answered, and said no. */
class UploadRefusal extends Error {}

/** The words of a refused upload request, or the given ones with its status. */
export async function readUploadErrorDetail(reply: Response, otherwise: string): Promise<string> {
  const members = ["detail", "detail.detail", "detail.message", "detail.error"];
  return replyFailureText(await readReply(reply), `${otherwise} (${reply.status})`, members);
}

/** Whether an upload address belongs to somebody else: it is used unchanged and never sees the session. */
export function isExternalUploadUrl(uploadUrl: string, apiBase = ""): boolean {
  const address = uploadUrl.trim();
  if (!address) return false;
  // Browsers read "/\" like "//": another host.
  if (/^\/[/\\]/.test(address)) return true;
  if (address.startsWith("/")) return false;
  const host = /^https?:\/\/([^/]*?)(:\d+)?\//i.exec(address)?.[1] ?? "";
  if (host.toLowerCase().endsWith(deployment.cloudStorageDomain)) return true;
  const base = apiBase.trim();
  if (!/^https?:\/\//i.test(address) || !/^https?:\/\//i.test(base)) return true;
  return !originOf(address) || originOf(address) !== originOf(base);
}

/** The chunk size to use for a requested one. */
export function normalizeResumableChunkBytes(requested = 0): number {
  const usable = Number.isFinite(requested) && requested >= RESUMABLE_CHUNK_GRANULARITY_BYTES;
  return usable ? requested - (requested % RESUMABLE_CHUNK_GRANULARITY_BYTES) : DIRECT_UPLOAD_CHUNK_BYTES;
}

/** How many bytes a "Range" header says are held; `otherwise` when it can't be read. */
export function committedOffsetFromRange(range: string | null | undefined, otherwise = 0): number {
  const header = (range ?? "").trim();
  if (!header) return 0;
  const last = /bytes=(?:0-)?(\d+)/i.exec(header)?.[1];
  const held = last === undefined ? Number.NaN : Number(last) + 1;
  return Number.isFinite(held) ? held : otherwise;
}

const isComplete = ({ status }: Response) => status === 200 || status === 201;

/** Refusals that may be over in a moment. */
const isPassing = ({ status }: Response) => status === 408 || status === 429 || (status >= 500 && status <= 599);

function abortedUpload(): Error {
  return new DOMException("Upload aborted", "AbortError");
}

function isAbort(failure: unknown, signal?: AbortSignal): boolean {
  return signal?.aborted === true || (failure instanceof Error && failure.name === "AbortError");
}

const isOffline = () => globalThis.navigator?.onLine === false;

/** After a request without any answer: waits until the page is online again, or a little longer each time. */
function waitForConnection(attempt: number, offline: boolean, signal?: AbortSignal): Promise<void> {
  const wait = offline ? LONGEST_OFFLINE_WAIT_MS : (UNANSWERED_WAITS_MS[attempt - 1] ?? 2000);
  return new Promise((resolve, reject) => {
    const listeners = new AbortController();
    const timer = setTimeout(() => end(resolve), wait);
    const end = (settle: () => void) => {
      clearTimeout(timer);
      listeners.abort();
      settle();
    };
    signal?.addEventListener("abort", () => end(() => reject(abortedUpload())), { signal: listeners.signal });
    if (offline) globalThis.addEventListener("online", () => end(resolve), { signal: listeners.signal });
  });
}

/** Sends a file in chunks and ends once the server holds all of it. Lost chunks are found again and sent again. */
export async function streamResumableChunks({
  blob,
  uploadUrl,
  apiBase = "",
  token = "",
  mime = "application/octet-stream",
  chunkBytes,
  maxRetries = RESUMABLE_MAX_RETRIES,
  signal,
  onProgress,
  fetchImpl = fetch,
}: ResumableTransfer): Promise<void> {
  const total = blob.size;
  if (!(total > 0)) throw new Error("Cannot stream an empty file through resumable upload");

  const external = isExternalUploadUrl(uploadUrl, apiBase);
  const address = !external && uploadUrl.trim().startsWith("/") ? apiBase + uploadUrl.trim() : uploadUrl.trim();
  const session = external ? {} : bearerHeader(token);
  const chunkSize = normalizeResumableChunkBytes(chunkBytes);
  // A browser without a network says "offline" although it reaches a server on the same machine.
  const startedOffline = isOffline();
  let offset = 0;
  /** The most that the server has held so far. */
  let most = 0;
  let retries = 0;

  /** Only bytes that the server never had before are progress, however it tells of them. */
  const goOnFrom = (held: number) => {
    offset = held;
    if (held <= most) return;
    most = held;
    retries = 0;
  };

  const sendChunk = (end: number) =>
    fetchImpl(address, {
      method: "PUT",
      headers: { "Content-Type": mime, "Content-Range": `bytes ${offset}-${end - 1}/${total}`, ...session },
      body: blob.slice(offset, end, mime),
      signal,
    });

  /** Asks the server how much it holds, and goes on from there. */
  const findOffset = async () => {
    const headers = { "Content-Range": `bytes */${total}`, ...session };
    const reply = await fetchImpl(address, { method: "PUT", headers, signal });
    if (isComplete(reply)) offset = total;
    else if (reply.status === 308) goOnFrom(committedOffsetFromRange(reply.headers.get("Range")));
    else throw new UploadRefusal(await readUploadErrorDetail(reply, "Resumable upload status probe failed"));
  };

  /** Takes the answer to a chunk: moves the offset, or throws. */
  const takeAnswer = async (reply: Response, end: number) => {
    const range = reply.headers.get("Range");
    if (isComplete(reply)) {
      offset = total;
      onProgress?.({ loaded: total, total, percent: 100 });
    } else if (reply.status === 308) {
      const held = Math.min(total, range === null ? end : committedOffsetFromRange(range, end));
      if (held > offset) {
        goOnFrom(held);
        onProgress?.({ loaded: held, total, percent: Math.min(99, Math.round((100 * held) / total)) });
        return;
      }
      retries += 1;
      if (retries > maxRetries) {
        throw new UploadRefusal("Resumable upload stalled: server committed byte offset did not advance");
      }
    } else if (reply.status === 409 && range !== null && retries < maxRetries) {
      retries += 1;
      goOnFrom(committedOffsetFromRange(range));
    } else if (isPassing(reply) && retries < maxRetries) {
      retries += 1;
      await findOffset();
    } else {
      throw new UploadRefusal(await readUploadErrorDetail(reply, "Chunk upload failed"));
    }
  };

  while (offset < total) {
    if (signal?.aborted) throw abortedUpload();
    const end = Math.min(total, offset + chunkSize);
    try {
      await takeAnswer(await sendChunk(end), end);
    } catch (failure) {
      if (isAbort(failure, signal) || retries >= maxRetries) throw failure;
      retries += 1;
      if (!(failure instanceof UploadRefusal)) {
        await waitForConnection(retries, isOffline() && !startedOffline, signal);
      }
      try {
        await findOffset();
      } catch (probeFailure) {
        if (isAbort(probeFailure, signal)) throw probeFailure;
        if (retries >= maxRetries) throw failure;
      }
    }
  }
}
