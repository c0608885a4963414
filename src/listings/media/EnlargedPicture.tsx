import { useEffect, useRef, useState } from "react";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./EnlargedPicture.module.css";
import { loadListingMedia } from "./listingMedia";
import type { ListingPicture } from "./useListingPictures";

const ZOOMS = [100, 150, 200];

interface EnlargedPictureProps {
  picture: ListingPicture;
  /** Its place among the pictures, and how many there are. */
  at: number;
  count: number;
  /** How wide it is, in hundredths of its frame. */
  zoom: number;
  onZoom: (zoom: number) => void;
  /** Goes on by so many pictures, round the ends. */
  onStep: (by: number) => void;
  onClose: () => void;
}

/** One picture of a listing, large: what is there at once, then sharper. */
export function EnlargedPicture({ picture, at, count, zoom, onZoom, onStep, onClose }: EnlargedPictureProps) {
  const { url_path: path, role, url } = picture;
  const [sharper, setSharper] = useState({ path, address: "" });
  const frame = useRef<HTMLElement>(null);

  useEffect(() => {
    let isCurrent = true;
    const sharpen = async () => {
      for (const variant of ["stage", "orig"] as const) {
        // What is shown already stays when a sharper one can't be had.
        const loaded = await loadListingMedia({ url: path }, { variant, priority: "high" }).catch(() => null);
        if (!isCurrent) return;
        if (loaded?.url) setSharper({ path, address: loaded.url });
      }
    };
    void sharpen();
    return () => {
      isCurrent = false;
    };
  }, [path]);

  // It opens below the pictures, where it may be out of sight.
  useEffect(() => {
    frame.current?.scrollIntoView({ block: "nearest" });
  }, []);

  const shown = sharper.path === path && sharper.address ? sharper.address : url;
  return (
    <section ref={frame} className={styles.enlarged}>
      <header className={styles.head}>
        <h4 className={styles.title}>
          {role === "floor_plan" ? "FLOOR PLAN" : "GALLERY IMAGE"} — ENLARGED VIEW
          {count > 1 ? ` (${at + 1} / ${count})` : ""}
        </h4>
        {count > 1 ? (
          <span className={styles.group}>
            <WordButton onClick={() => onStep(-1)}>← Prev</WordButton>
            <WordButton onClick={() => onStep(1)}>Next →</WordButton>
          </span>
        ) : null}
        <span>
          {ZOOMS.map((each) => (
            <WordButton key={each} aria-pressed={each === zoom} onClick={() => onZoom(each)}>
              {each}%
            </WordButton>
          ))}
        </span>
        <WordButton onClick={onClose}>Close preview</WordButton>
      </header>
      <div className={styles.view}>
        <img
          src={shown}
          alt="Expanded listing media"
          decoding="async"
          className={zoom === 100 ? styles.fitting : undefined}
          style={zoom === 100 ? undefined : { width: `${zoom}%` }}
          onError={() => setSharper({ path, address: "" })}
        />
      </div>
    </section>
  );
}
