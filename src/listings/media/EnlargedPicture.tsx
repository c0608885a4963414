import { useIntoView } from "../../ui/focus/useIntoView";
import { WordButton } from "../../ui/primitives/WordButton";
import styles from "./EnlargedPicture.module.css";
import type { ListingPicture } from "./useListingPictures";
import { useSharperPicture } from "./useSharperPicture";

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
  const { role } = picture;
  const { address, onError } = useSharperPicture(picture);
  const frame = useIntoView<HTMLElement>(true);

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
          src={address}
          alt="Expanded listing media"
          decoding="async"
          className={zoom === 100 ? styles.fitting : undefined}
          style={zoom === 100 ? undefined : { width: `${zoom}%` }}
          onError={onError}
        />
      </div>
    </section>
  );
}
