import { useEffect, useRef, useState } from "react";
import { useNearView } from "../../ui/lazy/useNearView";
import { BuildingsDrawing } from "../../ui/primitives/BuildingsDrawing";
import { classNames } from "../../ui/styles/classNames";
import { listingPath } from "../listingRoutes";
import styles from "./ListingThumbnail.module.css";
import { loadListingMedia } from "./listingMedia";
import { propertyMonogram } from "./propertyMonogram";

interface ListingThumbnailProps {
  /** The seat's listings base. */
  base: string;
  refId: string;
  title?: string;
  community?: string;
  unitType?: string;
  /** As wide as its card; otherwise a small one beside a row. */
  cardMode?: boolean;
  mediaCount?: number;
}

/** A home's first photograph, or a drawing with the code of its kind. */
export function ListingThumbnail(props: ListingThumbnailProps) {
  const { base, refId, title = "", community = "", unitType, cardMode = false, mediaCount = 0 } = props;
  const frame = useRef<HTMLDivElement>(null);
  const isNear = useNearView(frame);
  const wanted = isNear && refId && mediaCount > 0 ? `${listingPath(base, refId)}/media/0` : "";
  const [shown, setShown] = useState({ path: "", address: "" });
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a picture that won't draw is asked for once more
  useEffect(() => {
    if (!wanted) return;
    let isCurrent = true;
    const show = (address: string) => {
      if (isCurrent) setShown({ path: wanted, address });
    };
    loadListingMedia({ url: wanted }, { variant: "thumb" }).then(
      ({ url }) => show(url),
      () => show(""),
    );
    return () => {
      isCurrent = false;
    };
  }, [wanted, tries]);

  const address = shown.path === wanted ? shown.address : "";
  const hasFailed = wanted !== "" && shown.path === wanted && !address;
  const code = propertyMonogram(unitType);
  return (
    <div ref={frame} className={classNames(styles.frame, cardMode && styles.card)} data-property-code={code}>
      {address ? (
        <img
          src={address}
          alt={title || refId}
          loading="lazy"
          onError={() => {
            // The cache may have let go of it since.
            setShown({ path: tries ? wanted : "", address: "" });
            setTries(1);
          }}
        />
      ) : (
        <div
          role="img"
          className={styles.monogram}
          aria-label={`${title || community || refId || "Listing"} (${code} monogram)`}
        >
          <BuildingsDrawing floors={cardMode ? 3 : 2} />
          <span>{code}</span>
        </div>
      )}
      {cardMode && (mediaCount === 0 || hasFailed) ? <span className={styles.tag}>NO PHOTO</span> : null}
    </div>
  );
}
