import { type CSSProperties, useState } from "react";
import { safeHttpsUrl } from "../media/publicWebAddress";
import styles from "./ListingCard.module.css";

interface WebImageProps {
  src: unknown;
  alt: string;
  /** Width to height, as style sheets write it. */
  ratio?: string;
  /** Told when the picture can't be loaded; answers whether something else takes its place. */
  onBroken?: () => boolean;
  /** Leaves the placeholder without words. */
  wordless?: boolean;
}

/** A picture of the public web, or what stands in its place. */
export function WebImage({ src, alt, ratio = "4 / 3", onBroken, wordless = false }: WebImageProps) {
  const address = safeHttpsUrl(src);
  const [broken, setBroken] = useState<string>();
  const isShown = address !== null && address !== broken;
  return (
    <span className={styles.image} style={{ "--ratio": ratio } as CSSProperties} data-empty={!isShown}>
      {isShown ? (
        <img
          key={address}
          src={address}
          alt={alt}
          loading="lazy"
          decoding="async"
          referrerPolicy="no-referrer"
          onError={() => {
            if (!onBroken?.()) setBroken(address);
          }}
        />
      ) : null}
      {isShown || wordless ? null : address ? "Image unavailable" : "No photo"}
    </span>
  );
}
