import { useEffect, useRef } from "react";
import styles from "./MediaLightbox.module.css";

/** Plays a video file. Nothing of it loads before the member presses play, nor after they have left. */
export function LightboxVideo({ src, title }: { src: string; title: string }) {
  const player = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    const video = player.current;
    if (!video) return;
    video.src = src;
    return () => {
      video.pause();
      video.removeAttribute("src");
      video.load();
    };
  }, [src]);
  return (
    // biome-ignore lint/a11y/useMediaCaption: a video of the public web brings none
    <video ref={player} className={styles.player} aria-label={title} controls playsInline preload="none" />
  );
}
