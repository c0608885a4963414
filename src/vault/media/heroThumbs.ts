import { bearerHeader } from "../../session/requests/requestHeaders";
import { registerSessionCacheCleaner } from "../../session/sessionCaches";
import { getSessionCacheKey, getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { addressCache } from "./addressCache";
import { belowApiBase, buildMediaDerivativeUrl, isInternalMediaUrl } from "./mediaSources";
import { isOwnAddress, type MediaApi } from "./progressiveMedia";

export interface HeroThumbEntry {
  status: "ready" | "failed";
  /** What the image shows; "" unless ready. */
  objectUrl: string;
  /** The cache made the address, and releases it. */
  ownedBlob: boolean;
  /** Until then a picture that failed isn't asked for again. */
  expiresAt?: number;
}

export interface HeroThumbSource {
  /** A picture of the vault. */
  nodeId: string;
  /** Comes before the vault's. */
  mediaUrl: string;
  docApi: Pick<MediaApi, "contentBlob">;
  /** Another one loads the same picture anew. */
  revision?: string | number;
}

export const HERO_THUMB_FAILURE_TTL_MS = 15_000;
const MAX_HERO_THUMB_CACHE = 140;
/** What the House makes small pictures of listings in. */
const SMALL_WIDTH = "480";

const heroThumbCache = addressCache<HeroThumbEntry>(MAX_HERO_THUMB_CACHE, ({ ownedBlob, objectUrl }) =>
  ownedBlob ? objectUrl : "",
);
const heroThumbInFlight = new Map<string, Promise<HeroThumbEntry>>();
let heroThumbGeneration = 0;
let lastSessionKey: string | undefined;

export function clearPropertyHeroThumbCache(): void {
  heroThumbGeneration += 1;
  heroThumbCache.clear();
  heroThumbInFlight.clear();
}

registerSessionCacheCleaner(clearPropertyHeroThumbCache);

const failedHeroThumbEntry = (): HeroThumbEntry => ({
  status: "failed",
  objectUrl: "",
  ownedBlob: false,
  expiresAt: Date.now() + HERO_THUMB_FAILURE_TTL_MS,
});
const readyAsGiven = (objectUrl: string): HeroThumbEntry => ({ status: "ready", objectUrl, ownedBlob: false });

/** Another member, or a renewed session, must not see what was loaded before. */
function heroThumbSessionKey(): string {
  const key = `${getSessionCacheKey()}::${getStoredToken().slice(-16) || "anon"}`;
  if (lastSessionKey !== undefined && lastSessionKey !== key) clearPropertyHeroThumbCache();
  lastSessionKey = key;
  return key;
}

/** The address of a picture; one of a listing is asked for in its small size. */
export function resolveHeroThumbUrl(url: string, apiBase = ""): string {
  const given = url.trim();
  if (!given || isOwnAddress(given)) return given;
  const address = belowApiBase(given, apiBase);
  const [path = "", query = ""] = address.replace(/#.*$/s, "").split(/\?(.*)/s);
  const isListing = /\/zorv-listings\/[^/]+\/media\//i.test(path);
  return isListing && !new URLSearchParams(query).has("w") ? buildMediaDerivativeUrl(address, SMALL_WIDTH) : address;
}

/** Names a picture in the cache; "" when there is none to show. */
export function heroThumbCacheKey({ nodeId, mediaUrl, revision = "" }: HeroThumbSource): string {
  if (!mediaUrl && !nodeId) return "";
  const names = [
    mediaUrl && `url::${resolveHeroThumbUrl(mediaUrl, API_BASE_URL)}`,
    nodeId && `node::${nodeId}`,
    `rev::${revision}`,
  ];
  return [heroThumbSessionKey(), ...names].filter(Boolean).join("::");
}

const isImageBlob = ({ size, type }: Blob) =>
  size > 0 && (!type || type.startsWith("image/") || type === "application/octet-stream");

async function fetchHeroThumbFromUrl(address: string): Promise<Blob | null> {
  // Nobody but the House may see the session.
  const headers = isInternalMediaUrl(address, API_BASE_URL) ? bearerHeader(getStoredToken()) : {};
  let reply = await fetch(address, { headers });
  if (reply.status === 400 && new RegExp(`[?&]w=${SMALL_WIDTH}(&|#|$)`).test(address)) {
    // This server makes no small ones.
    reply = await fetch(buildMediaDerivativeUrl(address, "orig"), { headers });
  }
  return reply.ok ? reply.blob() : null;
}

/** The bytes by the first way that gives a picture. */
async function pictureBytes(address: string, { nodeId, docApi }: HeroThumbSource): Promise<Blob | null> {
  const ways = [
    async () => (address ? fetchHeroThumbFromUrl(address) : null),
    async () => (nodeId ? docApi.contentBlob(nodeId) : null),
  ];
  for (const way of ways) {
    const bytes = await way().catch(() => null);
    if (bytes && isImageBlob(bytes)) return bytes;
  }
  return null;
}

async function loadPicture(key: string, source: HeroThumbSource): Promise<HeroThumbEntry> {
  const generation = heroThumbGeneration;
  const address = resolveHeroThumbUrl(source.mediaUrl, API_BASE_URL);
  const bytes = await pictureBytes(address, source);
  if (generation !== heroThumbGeneration) return failedHeroThumbEntry();

  let entry = failedHeroThumbEntry();
  if (bytes) entry = { status: "ready", objectUrl: URL.createObjectURL(bytes), ownedBlob: true };
  // Another server may let its picture be shown, though not read.
  else if (/^https:\/\//i.test(address) && !isInternalMediaUrl(address, API_BASE_URL)) entry = readyAsGiven(address);
  heroThumbCache.put(key, entry);
  return entry;
}

/** What is known of a picture; null when it has to be loaded. */
export function peekHeroThumb(source: HeroThumbSource): HeroThumbEntry | null {
  if (isOwnAddress(source.mediaUrl)) return readyAsGiven(source.mediaUrl);
  const entry = heroThumbCache.get(heroThumbCacheKey(source));
  return entry?.expiresAt && entry.expiresAt <= Date.now() ? null : entry;
}

/** Loads a picture, once for everybody who asks for it. It never fails: a failure is an entry too. */
export function loadHeroThumb(source: HeroThumbSource): Promise<HeroThumbEntry> {
  const known = peekHeroThumb(source);
  if (known) return Promise.resolve(known);
  const key = heroThumbCacheKey(source);
  const pending = heroThumbInFlight.get(key);
  if (pending) return pending;
  const load = loadPicture(key, source).finally(() => {
    // After a clear the key may belong to a newer load.
    if (heroThumbInFlight.get(key) === load) heroThumbInFlight.delete(key);
  });
  heroThumbInFlight.set(key, load);
  return load;
}

/** Notes that a loaded picture can't be drawn. */
export function failHeroThumb(source: HeroThumbSource): HeroThumbEntry {
  const entry = failedHeroThumbEntry();
  heroThumbCache.put(heroThumbCacheKey(source), entry);
  return entry;
}
