/*
 * Shows a property's media as a grid of tiles, optionally with one picture large above them. The
 * records are first reduced to those that can be addressed, each with an id and a role, and sorted
 * with floor plans in front. Without a stage, a press on a tile opens the picture; with one, it
 * puts the picture on the stage, and a press there opens it. Opening goes to the caller's `onOpen`
 * if given, otherwise the original is fetched and shown as a document, and a failure appears above
 * the grid.
 */
import { type CSSProperties, type ReactNode, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { openServerDocument } from "../../ui/files/serverDocument";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";
import styles from "./MediaGallery.module.css";
import { type MediaRecord, mediaRole } from "./mediaSources";
import { type MediaApi, readMediaBytes, withImageType } from "./progressiveMedia";
import { failedMedia } from "./useProgressiveMedia";
import { VaultThumb } from "./VaultThumb";

export interface MediaGalleryProps {
  /**
   * Together with `apiBase` and `token` this is the access to the pictures, handed alike to the
   * tiles and to the reading of an original.
   */
  api?: MediaApi | null;
  apiBase?: string;
  token?: string;
  media: readonly MediaRecord[];
  /** Opens a picture by its id; without it the gallery does so itself. */
  onOpen?: (id: string) => void;
  /** Stands in place of a gallery without pictures. */
  empty?: ReactNode;
  theme?: ZorvTheme;
  /** Names an opened picture that has no name of its own. */
  viewerLabel?: string;
  /** The narrowest tile, in pixels. */
  minTile?: number;
  /** Shows one picture large above the others. */
  stage?: boolean;
  /**
   * In pixels; has no effect without `stage`.
   */
  stageHeight?: number;
}

interface GalleryItem extends MediaRecord {
  id: string;
  role: "floor_plan" | "photo";
}

/** What can be shown: floor plans first, then photos, each in the order given. */
function galleryItems(media: readonly MediaRecord[]): GalleryItem[] {
  const items = media.flatMap((record) => {
    // A record without an id goes by its address, which then serves as React key, as the chosen id
    // and as what `onOpen` receives. Ids should therefore differ within a list.
    const id = record.id || record.url || record.src;
    return id ? [{ ...record, id, role: mediaRole(record) }] : [];
  });
  return [...items.filter(({ role }) => role === "floor_plan"), ...items.filter(({ role }) => role === "photo")];
}

const labelOf = ({ role }: GalleryItem) => (role === "floor_plan" ? "FLOOR PLAN" : "PHOTO");

/** A property's floor plans and photos. */
export function MediaGallery({
  api,
  apiBase = "",
  token = "",
  media,
  onOpen,
  empty,
  theme = zorvTheme,
  viewerLabel = "Property media",
  minTile = 140,
  stage = false,
  stageHeight = 320,
}: MediaGalleryProps) {
  // Holds an id rather than an item, because `galleryItems` builds new objects at each render.
  const [selected, setSelected] = useState<string>();
  const { run, told } = useAction();
  const items = galleryItems(media);
  // If the chosen picture has left `media`, the first item takes the stage again. Without a stage
  // this is undefined, so no tile is marked active.
  const staged = stage ? (items.find(({ id }) => id === selected) ?? items[0]) : undefined;
  const access = { api, apiBase, token };

  // Must stay below the hooks, which React needs called in the same order at each render.
  if (!items.length) {
    return (
      <div className={styles.empty} data-media-empty="">
        {empty ?? <SpacedLabel>NO PHOTOS OR FLOOR PLANS YET</SpacedLabel>}
      </div>
    );
  }

  const open = (item: GalleryItem) => {
    // The caller's handler replaces the gallery's own opening, so nothing is fetched here.
    if (onOpen) return onOpen(item.id);
    run(
      async () => {
        await openServerDocument(async () => {
          // Asks for the original rather than a reduced variant, and gives the bytes an image type
          // where the item calls for it.
          const bytes = withImageType(await readMediaBytes(item, { ...access, variant: "orig" }), item);
          // Header values can't carry characters beyond Latin-1, so the name is percent-encoded:
          // "Sea view" becomes "Sea%20view".
          const name = encodeURIComponent(item.name || viewerLabel);
          return new Response(bytes, { headers: { "Content-Disposition": `inline; filename*=UTF-8''${name}` } });
        });
      },
      (failure) => failedMedia(failure).err,
    );
  };

  const tile = (item: GalleryItem) => ({
    ...access,
    theme,
    nodeId: item.id,
    src: item.src || item.url,
    name: item.name,
  });

  // The stage is keyed by the picture's id, so a new choice mounts a fresh thumb instead of
  // reusing the state of the previous one.
  return (
    <div className={styles.gallery}>
      {staged ? (
        <div data-media-stage={staged.id}>
          <VaultThumb
            key={staged.id}
            {...tile(staged)}
            variant="stage"
            height={stageHeight}
            label={`${labelOf(staged)} · STAGE`}
            onOpen={() => open(staged)}
          />
        </div>
      ) : null}
      <ErrorStrip>{told.error}</ErrorStrip>
      <div className={styles.grid} style={{ "--min-tile": `${minTile}px` } as CSSProperties} data-media-gallery="">
        {items.map((item) => (
          <VaultThumb
            key={item.id}
            {...tile(item)}
            label={labelOf(item)}
            active={item === staged}
            {...(stage ? { onSelect: setSelected } : { onOpen: () => open(item) })}
          />
        ))}
      </div>
    </div>
  );
}
