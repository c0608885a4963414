import { asRecord, asText } from "../../session/requests/replyFields";
import { deployment } from "../../shell/deploymentSettings";
import { isFramedPage } from "../../shell/displayMode";
import { safeHttpsUrl } from "./publicWebAddress";

/** How a video plays inside the terminal: in its service's player page, or as a file in the page's own player. */
export interface VideoEmbed {
  kind: "iframe" | "file";
  src: string;
}

const PLAYABLE_TYPES = ["video/mp4", "video/webm"];

/** Whether the page runs in a frame, where players of other sites have no place. */
export function isFramedContext(): boolean {
  return typeof window === "undefined" || isFramedPage();
}

function isPlayableFile(address: string, contentType: unknown): boolean {
  if (contentType) return PLAYABLE_TYPES.includes(asText(contentType).toLowerCase());
  return /\.(?:mp4|webm)$/i.test(new URL(address).pathname);
}

/** How a video found on the web may play here; null when it must open on its own site. */
export function videoEmbed(video: unknown, framed = isFramedContext()): VideoEmbed | null {
  const { type, player, video_id, url, content_type, link_out, embeddable } = asRecord(video);
  if (type !== "video" || framed || link_out === true || embeddable === false) return null;
  const id = asText(video_id);
  if (player === "youtube" && /^[\w-]{11}$/.test(id)) {
    return { kind: "iframe", src: `https://${deployment.youtubePlayerHost}/embed/${id}?rel=0` };
  }
  if (player === "vimeo" && /^\d{1,12}$/.test(id)) {
    return { kind: "iframe", src: `https://${deployment.vimeoPlayerHost}/video/${id}?dnt=1` };
  }
  const address = player === "file" ? safeHttpsUrl(url) : null;
  return address && isPlayableFile(address, content_type) ? { kind: "file", src: address } : null;
}
