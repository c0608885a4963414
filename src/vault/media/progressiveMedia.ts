import { accepted } from "../../session/requests/askHouse";
import { bearerHeader } from "../../session/requests/requestHeaders";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { getSessionCacheKey, getStoredToken } from "../../session/sessionStore";
import { IMAGE_EXT_RE } from "../fileNames";
import { addressCache } from "./addressCache";
import {
  buildMediaDerivativeUrl,
  HEIC_EXT_RE,
  isInternalMediaUrl,
  type MediaSource,
  type MediaVariant,
  mediaExtension,
  mediaSourceKey,
  mediaVariantWidth,
} from "./mediaSources";

/** What is known of a picture in one size. */
export interface ProgressiveMediaEntry {
  /** An address of bytes in this page; the cache owns it, nobody else revokes it. */
  url: string;
  /** "document": the bytes are no picture. "cancelled": the cache was cleared meanwhile; ignore it. */
  status: "loading" | "ready" | "failed" | "document" | "cancelled";
  err: string;
  mime?: string;
  cached?: boolean;
}

/** What the loader needs of a documents client. */
export interface MediaApi {
  contentBlob(id: string, options?: { preview?: boolean }): Promise<Blob>;
  mediaBlob?(id: string, size: { w: string }): Promise<Blob>;
}

export interface ProgressiveMediaOptions {
  api?: MediaApi | null;
  apiBase?: string;
  /** The stored session stands in for it. */
  token?: string;
  variant?: MediaVariant;
  /** "high" overtakes every load that waits; a stage has it unless told otherwise. */
  priority?: "high" | "normal";
  /** Gets the bytes in place of the usual ways. */
  fetcher?: (wanted: { nodeId: string; url: string; variant: MediaVariant }) => Promise<Blob>;
  sessionKey?: string;
}

export const MAX_MEDIA_CACHE_ENTRIES = 80;
export const MAX_MEDIA_CONCURRENT = 4;

interface WaitingLoad {
  key: string;
  start: () => Promise<void>;
  cancel: () => void;
}

const mediaCache = addressCache<ProgressiveMediaEntry>(MAX_MEDIA_CACHE_ENTRIES, ({ url }) => url);
const MEDIA_IN_FLIGHT = new Map<string, Promise<ProgressiveMediaEntry>>();
const waitingLoads: WaitingLoad[] = [];
let runningLoads = 0;
let mediaCacheGeneration = 0;
let lastSessionKey: string | undefined;

const CANCELLED: ProgressiveMediaEntry = { url: "", status: "cancelled", err: "" };

/** The page itself holds what such an address names. */
export const isOwnAddress = (url: string) => /^(blob|data):/i.test(url);

const readyAsGiven = (url: string): ProgressiveMediaEntry => ({ url, status: "ready", err: "", cached: true });

/** Forgets every picture, and what is still being loaded. */
export function clearProgressiveMediaCache(): void {
  mediaCacheGeneration += 1;
  mediaCache.clear();
  MEDIA_IN_FLIGHT.clear();
  for (const { cancel } of waitingLoads.splice(0)) cancel();
}

registerSessionCacheCleaner(clearProgressiveMediaCache);

/** The session that pictures are kept for. Another one must not see them, so the cache is cleared first. */
function mediaSessionKey(sessionKey = getSessionCacheKey()): string {
  if (lastSessionKey !== undefined && lastSessionKey !== sessionKey) clearProgressiveMediaCache();
  lastSessionKey = sessionKey;
  return sessionKey;
}

function mediaCacheKey(sourceKey: string, variant: MediaVariant, sessionKey?: string): string {
  return `${mediaSessionKey(sessionKey)}::${sourceKey}::w=${mediaVariantWidth(variant)}`;
}

function startWaitingLoads(): void {
  while (runningLoads < MAX_MEDIA_CONCURRENT) {
    const load = waitingLoads.shift();
    if (!load) return;
    runningLoads += 1;
    load.start().finally(() => {
      runningLoads -= 1;
      startWaitingLoads();
    });
  }
}

function enqueueMediaLoad(
  key: string,
  load: () => Promise<ProgressiveMediaEntry>,
  isUrgent: boolean,
): Promise<ProgressiveMediaEntry> {
  return new Promise((resolve, reject) => {
    const waiting = { key, start: () => load().then(resolve, reject), cancel: () => resolve(CANCELLED) };
    if (isUrgent) waitingLoads.unshift(waiting);
    else waitingLoads.push(waiting);
    startWaitingLoads();
  });
}

/** Somebody looks at a picture now that was asked for in passing. */
function hurryWaitingLoad(key: string): void {
  const place = waitingLoads.findIndex((load) => load.key === key);
  if (place > 0) waitingLoads.unshift(...waitingLoads.splice(place, 1));
}

/** The bytes of a picture, by the first way that applies. A refusal throws with the reply's `status`. */
export async function readMediaBytes(source: MediaSource, options: ProgressiveMediaOptions = {}): Promise<Blob> {
  const { api, apiBase = "", variant = "thumb", fetcher } = options;
  const { url, nodeId } = mediaSourceKey(source);
  const token = options.token || getStoredToken();
  if (fetcher) return fetcher({ nodeId, url, variant });
  if (url) {
    const address = buildMediaDerivativeUrl(url, variant, apiBase);
    const headers = isInternalMediaUrl(address, apiBase) ? bearerHeader(token) : {};
    return (await accepted(await fetch(address, { headers }))).blob();
  }

  const preview = HEIC_EXT_RE.test(mediaExtension(source));
  const width = mediaVariantWidth(variant);
  if (api?.mediaBlob && width !== "orig") return api.mediaBlob(nodeId, { w: width });
  if (api) return preview ? api.contentBlob(nodeId, { preview }) : api.contentBlob(nodeId);
  const content = buildMediaDerivativeUrl(`/documents/${encodeURIComponent(nodeId)}/content`, variant, apiBase);
  const address = preview ? `${content}${content.includes("?") ? "&" : "?"}preview=1` : content;
  return (await accepted(await fetch(address, { headers: bearerHeader(token) }))).blob();
}

/** Servers that don't know a picture's type send it as plain bytes, which a browser won't show. */
export function withImageType(bytes: Blob, source: MediaSource): Blob {
  const extension = mediaExtension(source);
  if ((bytes.type && bytes.type !== "application/octet-stream") || !IMAGE_EXT_RE.test(extension)) return bytes;
  return bytes.slice(0, bytes.size, `image/${extension === "jpg" ? "jpeg" : extension}`);
}

async function loadMedia(
  key: string,
  generation: number,
  source: MediaSource,
  options: ProgressiveMediaOptions,
): Promise<ProgressiveMediaEntry> {
  const stored = mediaCache.get(key);
  if (stored) return stored;

  const bytes = withImageType(await readMediaBytes(source, options), source);
  const isCurrent = generation === mediaCacheGeneration;
  if (bytes.type && !bytes.type.startsWith("image/")) {
    const entry: ProgressiveMediaEntry = { url: "", status: "document", err: "", mime: bytes.type, cached: true };
    if (isCurrent) mediaCache.put(key, entry);
    return entry;
  }
  if (!isCurrent) return CANCELLED;
  const entry = { ...readyAsGiven(URL.createObjectURL(bytes)), mime: bytes.type || "image/*" };
  mediaCache.put(key, entry);
  return entry;
}

/** Loads a picture in one size, once for everybody who asks for it. */
export function fetchProgressiveMediaBlob(
  source: MediaSource,
  options: ProgressiveMediaOptions = {},
): Promise<ProgressiveMediaEntry> {
  const { variant = "thumb", priority } = options;
  const { key: sourceKey, url } = mediaSourceKey(source);
  if (!sourceKey) return Promise.resolve({ url: "", status: "failed", err: "Missing media source" });
  if (isOwnAddress(url)) return Promise.resolve(readyAsGiven(url));

  const key = mediaCacheKey(sourceKey, variant, options.sessionKey);
  const stored = mediaCache.get(key);
  if (stored) return Promise.resolve(stored);

  const isUrgent = (priority ?? (variant === "stage" || variant === 1600 ? "high" : "normal")) === "high";
  const pending = MEDIA_IN_FLIGHT.get(key);
  if (pending) {
    if (isUrgent) hurryWaitingLoad(key);
    return pending;
  }

  const generation = mediaCacheGeneration;
  const load = enqueueMediaLoad(key, () => loadMedia(key, generation, source, options), isUrgent);
  MEDIA_IN_FLIGHT.set(key, load);
  const forget = () => {
    // After a clear the key may belong to a newer load.
    if (MEDIA_IN_FLIGHT.get(key) === load) MEDIA_IN_FLIGHT.delete(key);
  };
  load.then(forget, forget);
  return load;
}

/** The picture as the cache has it, or null. */
export function peekProgressiveMedia(
  source: MediaSource,
  { variant = "thumb", sessionKey }: Pick<ProgressiveMediaOptions, "variant" | "sessionKey"> = {},
): ProgressiveMediaEntry | null {
  const { key, url } = mediaSourceKey(source);
  if (isOwnAddress(url)) return readyAsGiven(url);
  return key ? mediaCache.get(mediaCacheKey(key, variant, sessionKey)) : null;
}
