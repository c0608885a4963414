import { asRecord } from "../../session/requests/replyFields";
import { safeHttpsUrl } from "./publicWebAddress";

/** A picture or a video of the public web as it came, which is outside input. `videoEmbed` reads a video's other members. */
export interface MediaItem {
  /** "image" or "video" */
  type?: unknown;
  url?: unknown;
  title?: unknown;
  /** The page it was found on. */
  origin_url?: unknown;
  [member: string]: unknown;
}

/** Whether an entry of a gallery is a picture that may be loaded. */
export function isPublicImage(entry: unknown): entry is MediaItem {
  const { type, url } = asRecord(entry);
  return type === "image" && safeHttpsUrl(url) !== null;
}

/** Shows pictures in the lightbox, starting with one of them; the opener has the focus again afterwards. */
export type OpenImages = (images: readonly MediaItem[], start: number, opener: HTMLElement) => void;

export type OpenVideo = (video: MediaItem, opener: HTMLElement) => void;
