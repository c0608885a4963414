import { fetchFromHouse, HouseRefusal } from "../../session/requests/askHouse";
import { API_BASE_URL } from "../../shell/apiAddresses";
import type { MediaSource, MediaVariant } from "../../vault/media/mediaSources";
import { fetchProgressiveMediaBlob } from "../../vault/media/progressiveMedia";

interface LoadedMedia {
  /** An address of bytes in this page; "" unless ready. */
  url: string;
  status: string;
  err: string;
}

interface ListingMediaOptions {
  variant?: MediaVariant;
  priority?: "high" | "normal";
}

const WIDTHS: Readonly<Record<string, string>> = { stage: "1600", orig: "", full: "", original: "" };

function widthOf(variant: MediaVariant | undefined): string {
  const name = String(variant ?? "thumb");
  return Object.hasOwn(WIDTHS, name) ? (WIDTHS[name] ?? "") : "480";
}

/** The picture of a listing: from the cache of all pictures, else asked for once more by itself. */
export async function loadListingMedia(source: MediaSource, options: ListingMediaOptions = {}): Promise<LoadedMedia> {
  try {
    return await fetchProgressiveMediaBlob(source, { ...options, apiBase: API_BASE_URL });
  } catch {
    // The picture itself may still be had.
  }
  const path = typeof source === "string" ? source : (source?.url ?? "");
  if (!path) return { url: "", status: "failed", err: "Missing source" };
  // Anything but a path of the House must not be sent the session.
  if (!/^\/[^/]/.test(path)) return { url: "", status: "failed", err: "Not a picture of the House" };
  const width = widthOf(options.variant);
  const sized = width ? `${path}${path.includes("?") ? "&" : "?"}w=${width}` : path;
  try {
    const bytes = await (await fetchFromHouse(sized)).blob();
    return { url: URL.createObjectURL(bytes), status: "ready", err: "" };
  } catch (failure) {
    if (!(failure instanceof HouseRefusal) || !failure.status) throw failure;
    return { url: "", status: "failed", err: `HTTP ${failure.status}` };
  }
}
