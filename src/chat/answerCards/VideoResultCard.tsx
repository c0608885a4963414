import { asText } from "../../session/requests/replyFields";
import { ExternalLink } from "../../ui/primitives/ExternalLink";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { TextLink } from "../../ui/primitives/TextLink";
import type { MediaItem, OpenVideo } from "../media/mediaItem";
import { hostLabel, safeHttpsUrl } from "../media/publicWebAddress";
import { SiteLink } from "../media/SiteLink";
import { videoEmbed } from "../media/videoEmbed";
import styles from "./VideoResultCard.module.css";
import { WebImage } from "./WebImage";

interface VideoResultCardProps {
  v: MediaItem;
  openVideo: OpenVideo;
  /** A line of text instead of a tile. */
  compact?: boolean;
}

/** A video of the public web: plays here where it may, else opens on its own site. */
export function VideoResultCard({ v, openVideo, compact = false }: VideoResultCardProps) {
  const title = asText(v.title) || "Video";
  const address = safeHttpsUrl(v.url);
  const site = address ? hostLabel(address) : "";

  if (videoEmbed(v)) {
    const button = {
      "aria-label": `Play video: ${title}`,
      onClick: (click: { currentTarget: HTMLElement }) => openVideo(v, click.currentTarget),
    };
    if (compact) {
      return (
        <TextLink {...button} className={styles.compact}>
          <PlaySign />
          Video tour
        </TextLink>
      );
    }
    return (
      <button {...button} type="button" className={styles.tile}>
        <VideoTile v={v} title={title} caption={site || asText(v.player)} plays />
      </button>
    );
  }
  if (!address) return null;
  if (compact) {
    return (
      <SiteLink address={address}>
        <PlaySign />
        Video
      </SiteLink>
    );
  }
  return (
    <ExternalLink
      href={address}
      allowHttp={false}
      className={styles.tile}
      aria-label={`Open video on ${site}: ${title}`}
    >
      <VideoTile v={v} title={title} caption={`Opens ${site}`} />
    </ExternalLink>
  );
}

function PlaySign() {
  return (
    <span className={styles.play}>
      <SignGlyph sign="play" size={9} />
    </span>
  );
}

/** Whether there is a way to see a video, here or on its own site. */
export function isReachableVideo(video: MediaItem): boolean {
  return video.type === "video" && (safeHttpsUrl(video.url) !== null || videoEmbed(video) !== null);
}

function VideoTile({
  v,
  title,
  caption,
  plays = false,
}: {
  v: MediaItem;
  title: string;
  caption: string;
  plays?: boolean;
}) {
  return (
    <>
      <span className={styles.still}>
        <WebImage src={v.thumbnail_url} alt="" ratio="16 / 9" wordless />
        <span className={styles.badge}>
          <SignGlyph sign={plays ? "play" : "arrowOut"} size={14} />
        </span>
      </span>
      <span className={styles.title}>{title}</span>
      <span className={styles.caption}>
        {caption} {plays ? null : <SignGlyph sign="arrowOut" size={9} />}
      </span>
    </>
  );
}
