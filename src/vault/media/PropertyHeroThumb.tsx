import { type CSSProperties, type RefObject, useEffect, useRef, useState } from "react";
import { useNearView } from "../../ui/lazy/useNearView";
import { BuildingsDrawing } from "../../ui/primitives/BuildingsDrawing";
import { classNames } from "../../ui/styles/classNames";
import { docApi as sharedDocApi } from "../sharedDocApi";
import {
  failHeroThumb,
  HERO_THUMB_FAILURE_TTL_MS,
  type HeroThumbEntry,
  heroThumbCacheKey,
  loadHeroThumb,
  peekHeroThumb,
} from "./heroThumbs";
import styles from "./PropertyHeroThumb.module.css";
import type { MediaApi } from "./progressiveMedia";
import { resolvePropertyTypeCode } from "./propertyTypeCode";

export interface PropertyHeroThumbProps {
  /** A picture of the vault, for a property without an address of one. */
  nodeId?: string | null;
  mediaUrl?: string | null;
  docApi?: Pick<MediaApi, "contentBlob">;
  alt?: string;
  /** Its code stands in for a picture. */
  propertyType?: string | null;
  unitType?: string | null;
  community?: string | null;
  size?: "compact" | "spacious";
  /** In pixels. */
  width?: number;
  height?: number;
  className?: string;
  style?: CSSProperties;
  dataTestId?: string;
  onClick?: () => void;
  /** Another one loads the same picture anew. */
  revision?: string | number;
  /** Loads only once it comes near the visible part of the page: for long lists. */
  whenNear?: boolean;
}

const HEIGHTS = { compact: 42, spacious: 52 };

/** The small picture at the head of a property's row or dossier. One that fails is tried again by itself. */
export function PropertyHeroThumb({
  docApi = sharedDocApi,
  alt,
  propertyType,
  unitType,
  community,
  size,
  width = size === "compact" ? 56 : 72,
  height = size ? HEIGHTS[size] : 54,
  className,
  style,
  dataTestId = "property-hero-thumb",
  onClick,
  revision,
  whenNear = false,
  ...given
}: PropertyHeroThumbProps) {
  const frame = useRef<HTMLElement>(null);
  const isWanted = useNearView(frame, whenNear) || !whenNear;
  const nodeId = given.nodeId?.trim() ?? "";
  const mediaUrl = given.mediaUrl?.trim() ?? "";
  const source = { nodeId, mediaUrl, docApi, revision };
  const key = heroThumbCacheKey(source);
  const [tries, setTries] = useState(0);
  const wanted = `${key}::${tries}`;
  const [shown, setShown] = useState<{ wanted: string; entry: HeroThumbEntry }>();
  const entry = shown?.wanted === wanted ? shown.entry : key ? peekHeroThumb(source) : null;

  useEffect(() => {
    if (!key || !isWanted) return;
    let isCurrent = true;
    loadHeroThumb({ nodeId, mediaUrl, docApi, revision }).then((loaded) => {
      if (isCurrent) setShown({ wanted, entry: loaded });
    });
    return () => {
      isCurrent = false;
    };
  }, [key, isWanted, wanted, nodeId, mediaUrl, docApi, revision]);

  const hasFailed = entry?.status === "failed";
  useEffect(() => {
    if (!hasFailed) return;
    // Another view of the same picture may have tried and failed since, so each try has its own timer.
    const timer = setTimeout(() => setTries(tries + 1), HERO_THUMB_FAILURE_TTL_MS + 50);
    return () => clearTimeout(timer);
  }, [hasFailed, tries]);

  const code = resolvePropertyTypeCode(propertyType || unitType);
  const title = alt || "Property thumbnail";
  const name = community ? `${title} (${community})` : title;
  const address = entry?.status === "ready" ? entry.objectUrl : "";
  const isLoading = Boolean(key) && !entry;
  const box = {
    title: community ? `${title} · ${community}` : title,
    "aria-label": address ? name : `${name} (${code} placeholder)`,
    "data-testid": dataTestId,
    "data-thumb-state": address ? "loaded" : isLoading ? "loading" : "placeholder",
    "data-property-code": code,
    className: classNames(styles.box, className),
    style: { width, height, ...style },
  };
  const picture = address ? (
    <img
      src={address}
      alt=""
      loading="lazy"
      decoding="async"
      referrerPolicy="no-referrer"
      onError={() => {
        // In a long list the cache may have let go of it before it came into sight.
        if (peekHeroThumb(source)?.objectUrl === address) setShown({ wanted, entry: failHeroThumb(source) });
        else setTries(tries + 1);
      }}
    />
  ) : (
    <span className={classNames(styles.placeholder, isLoading && styles.loading)}>
      <BuildingsDrawing />
      <span>{code}</span>
    </span>
  );
  if (!onClick) {
    return (
      <div ref={frame as RefObject<HTMLDivElement>} role="img" {...box}>
        {picture}
      </div>
    );
  }
  return (
    <button ref={frame as RefObject<HTMLButtonElement>} type="button" {...box} onClick={onClick}>
      {picture}
    </button>
  );
}
