import { type KeyboardEvent, type RefObject, useEffect, useLayoutEffect, useRef } from "react";
import { asText } from "../../session/requests/replyFields";
import { Dialog } from "../../ui/dialogs/Dialog";
import { keepTabInside } from "../../ui/focus/focusKeys";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignButton } from "../../ui/primitives/WordButton";
import { LightboxImage } from "./LightboxImage";
import { LightboxLinkOut } from "./LightboxLinkOut";
import { LightboxVideo } from "./LightboxVideo";
import styles from "./MediaLightbox.module.css";
import type { MediaItem } from "./mediaItem";
import { hostLabel, safeHttpsUrl } from "./publicWebAddress";
import { SiteLink } from "./SiteLink";
import { isFramedContext, videoEmbed } from "./videoEmbed";

interface MediaLightboxProps {
  items: readonly MediaItem[] | null | undefined;
  index?: number;
  /** Receives the position the member moves to. */
  onIndex?: (index: number) => void;
  onClose: () => void;
  /** Gets the focus afterwards, instead of whatever had it before. */
  returnFocus?: RefObject<HTMLElement | null>;
  framed?: boolean;
}

/** Shows one picture or video of the public web at a time, above the page. */
export function MediaLightbox({ items, index = 0, ...rest }: MediaLightboxProps) {
  const all = items ?? [];
  const position = Math.min(Math.max(index, 0), all.length - 1);
  const item = all[position];
  return item ? <Lightbox {...rest} item={item} position={position} count={all.length} /> : null;
}

interface LightboxProps extends Omit<MediaLightboxProps, "items" | "index"> {
  item: MediaItem;
  position: number;
  count: number;
}

function Lightbox({ item, position, count, onIndex, onClose, returnFocus, framed = isFramedContext() }: LightboxProps) {
  const closeButton = useRef<HTMLButtonElement>(null);
  const isVideo = item.type === "video";
  const title = asText(item.title) || (isVideo ? "Video" : "Image");
  const pages = count > 1 && !isVideo;
  const step = (by: number) => onIndex?.((position + by + count) % count);
  const source = safeHttpsUrl(item.origin_url) ?? safeHttpsUrl(item.url);

  useLayoutEffect(() => closeButton.current?.focus(), []);
  useEffect(() => {
    const opener = returnFocus?.current;
    // Runs after the dialog has given the focus back in its own way.
    return () => opener?.focus();
  }, [returnFocus]);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === "Escape") {
      // Whatever lies behind would close as well.
      event.stopPropagation();
      event.preventDefault();
      onClose();
    } else if (event.key === "Tab") {
      keepTabInside(event);
    } else if (pages && (event.key === "ArrowRight" || event.key === "ArrowLeft")) {
      event.preventDefault();
      step(event.key === "ArrowRight" ? 1 : -1);
    }
  };

  return (
    <Dialog label={title} title={null} width={1000} onClose={onClose}>
      {/* Takes the focus of a click on the picture, so that the keys still arrive. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: hears the dialog's keys */}
      <div className={styles.lightbox} tabIndex={-1} onKeyDown={onKeyDown}>
        <header className={styles.head}>
          <DiamondGlyph size={5} />
          <h2 className={styles.title}>{title}</h2>
          {pages ? (
            <span className={styles.counter}>
              {position + 1} / {count}
            </span>
          ) : null}
          <SignButton ref={closeButton} sign="close" label="Close" onClick={onClose} />
        </header>
        <div className={isVideo ? styles.videoStage : styles.imageStage}>
          {isVideo ? (
            <VideoPane key={position} item={item} title={title} framed={framed} />
          ) : (
            <LightboxImage key={position} item={item} />
          )}
        </div>
        <footer className={styles.foot}>
          {pages ? (
            <>
              <PortalButton circular aria-label="Previous image" onClick={() => step(-1)}>
                ‹
              </PortalButton>
              <PortalButton circular aria-label="Next image" onClick={() => step(1)}>
                ›
              </PortalButton>
            </>
          ) : null}
          {source ? (
            <SiteLink address={source} className={styles.source}>
              {hostLabel(source)}
            </SiteLink>
          ) : null}
        </footer>
      </div>
    </Dialog>
  );
}

function VideoPane({ item, title, framed }: { item: MediaItem; title: string; framed: boolean }) {
  const embed = videoEmbed(item, framed);
  if (!embed) {
    const reason = framed
      ? "Videos open on their own site from this window."
      : "This video can't be played inside Zorv Qent.";
    return <LightboxLinkOut item={item} reason={reason} />;
  }
  if (embed.kind === "file") return <LightboxVideo src={embed.src} title={title} />;
  return (
    <iframe
      className={styles.player}
      src={embed.src}
      title={title}
      allow="encrypted-media; fullscreen"
      allowFullScreen
      referrerPolicy="strict-origin-when-cross-origin"
    />
  );
}
