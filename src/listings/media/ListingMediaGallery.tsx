/*
 * Shows a home's pictures as a row of buttons and enlarges the one pressed. The record's media are
 * filtered by role and handed to `useListingPictures`, which returns only what has loaded, in
 * order. Selection and zoom live here, while `EnlargedPicture` just reports what was pressed. When
 * nothing could be loaded, a text takes the place of the row, for floor plans with a way to ask
 * for them.
 */
import { useRef, useState } from "react";
import { WordButton } from "../../ui/primitives/WordButton";
import { classNames } from "../../ui/styles/classNames";
import { attachPropertyToChat } from "../activeProperty";
import { type ListingRecord, listingTitle } from "../listingRecord";
import { FLOOR_PLAN_PENDING_TEXT, PHOTOS_PENDING_TEXT } from "../listingTexts";
import { EnlargedPicture } from "./EnlargedPicture";
import styles from "./ListingMediaGallery.module.css";
import { useListingPictures } from "./useListingPictures";

interface ListingMediaGalleryProps {
  d: ListingRecord;
  /** Both without it. */
  filterRole?: "photo" | "floor_plan";
  /** The record doesn't name its pictures yet. */
  pending?: boolean;
}

/** A home's photographs or floor plans, one of them enlarged when pressed. */
export function ListingMediaGallery({ d, filterRole, pending = false }: ListingMediaGalleryProps) {
  // Entries without a path can't be loaded and are dropped. Roles must match exactly, so any role
  // other than the two shows only without a filter.
  const items = (d.media ?? []).filter(({ role, url_path }) => url_path && (!filterRole || role === filterRole));
  const found = useListingPictures(items);
  const { pictures } = found;
  const loading = pending || found.loading;
  // The selection is a path, not a position, because an earlier picture that arrives late shifts
  // the positions. Zoom shares the state so that choosing another picture resets both at once.
  const [{ selected, zoom }, setView] = useState({ selected: "", zoom: 100 });
  const row = useRef<HTMLDivElement>(null);

  // Waits for loading to end, or the text would flash before the first picture. The hooks stand
  // above this return because they must run on every render.
  if (!pictures.length && !loading) {
    return filterRole === "floor_plan" ? (
      <FloorPlanPending d={d} />
    ) : (
      <p className={styles.pending}>{PHOTOS_PENDING_TEXT}</p>
    );
  }

  // This is -1 when nothing is selected, which leaves `enlarged` undefined and the large view
  // closed. Stepping adds the length before the remainder, so Prev from the first of 11 gives (0 -
  // 1 + 11) % 11 = 10, the last.
  const at = pictures.findIndex(({ url_path }) => url_path === selected);
  const enlarged = pictures[at];
  const select = (path = "") => setView({ selected: path, zoom: 100 });
  return (
    <div className={styles.gallery}>
      <div
        ref={row}
        className={classNames(styles.row, filterRole === "floor_plan" && styles.plans)}
        aria-busy={loading || undefined}
      >
        {pictures.map(({ url_path, url, role, index }) => {
          const isSelected = url_path === selected;
          return (
            <button
              key={url_path}
              type="button"
              aria-pressed={isSelected}
              className={styles.figure}
              onClick={() => select(isSelected ? "" : url_path)}
            >
              <img src={url} alt={role === "floor_plan" ? "Floor plan" : "Listing image"} decoding="async" />
              <span className={styles.caption}>
                <span>{role === "floor_plan" ? "ARCHITECTURAL FLOOR PLAN" : `GALLERY IMAGE #${index + 1}`}</span>
                <span className={styles.hint}>{isSelected ? "CLOSE" : "ZOOM / EXPAND"}</span>
              </span>
            </button>
          );
        })}
        {loading ? <div className={styles.waiting} /> : null}
      </div>
      {enlarged ? (
        <EnlargedPicture
          picture={enlarged}
          at={at}
          count={pictures.length}
          zoom={zoom}
          onZoom={(chosen) => setView({ selected, zoom: chosen })}
          onStep={(by) => select(pictures[(at + by + pictures.length) % pictures.length]?.url_path)}
          onClose={() => {
            // The focus goes back to the picture that it came from.
            row.current?.querySelector<HTMLElement>("[aria-pressed=true]")?.focus();
            // Must come after the focus call, which finds the button by the pressed state that
            // this clears.
            select();
          }}
        />
      ) : null}
    </div>
  );
}

/**
 * Stands in both for a home that names no plans and for one whose plans all failed to load. The
 * prompt carries title and ref, as in "Regarding Frond K 14 (ZQ-1): …".
 */
function FloorPlanPending({ d }: { d: ListingRecord }) {
  return (
    <p className={styles.pending}>
      {FLOOR_PLAN_PENDING_TEXT}
      <WordButton
        onClick={() =>
          attachPropertyToChat(
            d,
            `Regarding ${listingTitle(d)} (${d.ref}): please share the architectural floor plate.`,
          )
        }
      >
        Message The Qent
      </WordButton>
    </p>
  );
}
