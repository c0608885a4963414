import { type CSSProperties, useEffect, useState } from "react";
import { hearReturn } from "../../session/loading/houseReading";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { classNames } from "../../ui/styles/classNames";
import { themeColours } from "../../ui/styles/themeColours";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";
import { type MediaVariant, mediaSourceKey, mediaVariantWidth } from "./mediaSources";
import {
  fetchProgressiveMediaBlob,
  type MediaApi,
  type ProgressiveMediaEntry,
  peekProgressiveMedia,
} from "./progressiveMedia";
import { failedMedia, LOADING_MEDIA } from "./useProgressiveMedia";
import styles from "./VaultThumb.module.css";

export interface VaultThumbProps {
  /** The documents client that vault nodes are read through. */
  api?: MediaApi | null;
  nodeId?: string;
  /** An address comes before the vault node. */
  src?: string | null;
  url?: string | null;
  apiBase?: string;
  token?: string;
  variant?: MediaVariant;
  /** The picture's text alternative; without it the label below is read alone. */
  name?: string | null;
  label?: string;
  /** "project_shared" marks a picture of the project rather than of the property. */
  scope?: string | null;
  active?: boolean;
  onOpen?: (nodeId: string) => void;
  onSelect?: (nodeId: string) => void;
  /** Of the picture, in pixels. */
  height?: number;
  theme?: ZorvTheme;
}

/** A tile with one picture, or with what stands in its place. */
export function VaultThumb({
  api,
  nodeId = "",
  src,
  url,
  apiBase = "",
  token = "",
  variant = "thumb",
  name,
  label,
  scope,
  active = false,
  onOpen,
  onSelect,
  height = 130,
  theme = zorvTheme,
}: VaultThumbProps) {
  const address = src || url || "";
  const source = { id: nodeId, url: address, name };
  const wanted = `${mediaSourceKey(source).key}::${mediaVariantWidth(variant)}`;
  const [loaded, setLoaded] = useState<{ wanted: string; entry: ProgressiveMediaEntry }>();
  const [returns, setReturns] = useState(0);
  const hasFailed = loaded?.entry.status === "failed";
  useEffect(() => (hasFailed ? hearReturn(() => setReturns((times) => times + 1)) : undefined), [hasFailed]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what failed is asked for again at each return
  useEffect(() => {
    let isCurrent = true;
    const show = (entry: ProgressiveMediaEntry) => {
      if (isCurrent && entry.status !== "cancelled") setLoaded({ wanted, entry });
    };
    const options = { api, apiBase, token, variant, priority: variant === "stage" ? "high" : "normal" } as const;
    fetchProgressiveMediaBlob({ id: nodeId, url: address, name }, options).then(show, (failure) =>
      show(failedMedia(failure)),
    );
    return () => {
      isCurrent = false;
    };
  }, [api, apiBase, token, variant, nodeId, address, name, wanted, returns]);

  const known = loaded?.wanted === wanted ? loaded.entry : peekProgressiveMedia(source, { variant });
  const entry = known ?? LOADING_MEDIA;
  const act = () => {
    onSelect?.(nodeId);
    onOpen?.(nodeId);
  };
  const tile = {
    className: classNames(styles.tile, active && styles.active),
    style: { ...themeColours(theme), "--tile-height": `${height}px` } as CSSProperties,
    "data-media-tile": nodeId,
  };
  const content = (
    <>
      <span className={classNames(styles.picture, entry.status === "loading" && styles.loading)}>
        <Picture
          entry={entry}
          alt={name || (label ? "" : "Photo")}
          onBroken={() => setLoaded({ wanted, entry: failedMedia(undefined) })}
        />
      </span>
      {label && entry.status !== "document" ? (
        <span className={classNames(styles.label, label === "FLOOR PLAN" && styles.plan)}>{label}</span>
      ) : null}
      {scope === "project_shared" ? (
        <span className={styles.label} data-media-scope="project_shared">
          Project collateral
        </span>
      ) : null}
    </>
  );
  if (!onOpen && !onSelect) return <div {...tile}>{content}</div>;
  return (
    <button {...tile} type="button" aria-pressed={onSelect ? active : undefined} onClick={act}>
      {content}
    </button>
  );
}

interface PictureProps {
  entry: ProgressiveMediaEntry;
  alt: string;
  onBroken: () => void;
}

function Picture({ entry, alt, onBroken }: PictureProps) {
  if (entry.status === "loading") return "LOADING…";
  if (entry.status === "document") {
    return (
      <span className={styles.document}>
        <DiamondGlyph size={5} /> DOCUMENT · OPEN
      </span>
    );
  }
  if (entry.status !== "ready") return <span className={styles.failed}>{entry.err}</span>;
  return <img src={entry.url} alt={alt} decoding="async" onError={onBroken} />;
}
