/*
 * Shows one participant or shared screen at the rectangle that the layout gives it, with name,
 * state and initials when there is no picture. A transparent button over the tile takes the press
 * that selects it. In the small-picture role that button also takes the pointer events of
 * `useDrag`, whose position overrides the layout's until the pointer is released. The drop is then
 * reported to the parent, and the tile falls back to whatever rectangle it is given next.
 */
import { type CSSProperties, type PointerEvent, useEffect, useRef, useState } from "react";
import { classNames } from "../../../ui/styles/classNames";
import { LOCAL_SCREEN_ID } from "../callRecords";
import type { CallTile, TileRect } from "../layout/computeCallLayout";
import { videoFitMode } from "../layout/stageBox";
import styles from "./ParticipantTile.module.css";
import { participantInitials } from "./participantInitials";

/** A pointer that has gone further than this drags; else it presses. */
const DRAG_PX = 5;

interface ParticipantTileProps {
  tile: CallTile;
  rect: TileRect;
  /** So many others have no place: they stand behind this one. */
  more?: number;
  stage: { width: number; height: number };
  pinned?: boolean;
  speaking?: boolean;
  /** Where the small picture was dropped, by its middle. */
  onPipDrop?: (x: number, y: number) => void;
  onSelect?: (id: string) => void;
  onUnpin?: () => void;
}

/**
 * With `high` 300, -20 becomes 0 and 340 becomes 300. A negative `high`, from a tile larger than
 * the stage, gives 0.
 */
const within = (value: number, high: number) => Math.max(0, Math.min(high, value));

/**
 * A screen counts as a picture even before its stream is there. A camera needs a track that is
 * both enabled and live; without one the initials are shown.
 */
const showsPicture = ({ stream, screen, sharing, camOff }: CallTile) =>
  screen ||
  sharing ||
  (!camOff && stream?.getVideoTracks().some(({ enabled, readyState }) => enabled && readyState === "live") === true);

/** The small picture follows the pointer; the click that ends a drag is no press. */
function useDrag({ rect, stage, onPipDrop }: ParticipantTileProps) {
  const [at, setAt] = useState<{ x: number; y: number }>();
  // Has to outlast the release, because the browser sends the click after pointerup. The next
  // pointerdown resets it.
  const wasDragged = useRef(false);
  // A ref, since moves arrive faster than renders and each must see the latest value; undefined
  // means that no pointer is down.
  const start = useRef<{ x: number; y: number; left: number; top: number; moved: boolean }>(undefined);
  // Adds the pointer's way to the tile's starting corner: a tile at left 290, pressed at 300 and
  // moved to 100, lands at 90. The limits keep the whole tile on the stage.
  const placeOf = ({ clientX, clientY }: PointerEvent) => {
    const { x = 0, y = 0, left = 0, top = 0 } = start.current ?? {};
    return {
      x: within(left + clientX - x, stage.width - rect.w),
      y: within(top + clientY - y, stage.height - rect.h),
    };
  };
  const end = () => {
    start.current = undefined;
    setAt(undefined);
  };
  return {
    at,
    // Asked by pointer clicks only: a click from the keyboard has `detail` 0 and selects without
    // it.
    isPress: () => !wasDragged.current,
    handlers: {
      onPointerDown: (event: PointerEvent<HTMLElement>) => {
        wasDragged.current = false;
        // Keeps moves and the release coming to this button when the pointer runs ahead of it or
        // leaves the stage.
        event.currentTarget.setPointerCapture(event.pointerId);
        start.current = { x: event.clientX, y: event.clientY, left: rect.x, top: rect.y, moved: false };
      },
      onPointerMove: (event: PointerEvent<HTMLElement>) => {
        const { current: from } = start;
        if (!from) return;
        // The longer axis decides: 5 pixels still press, 6 drag. Once set it stays, so going back
        // to the start doesn't turn a drag into a press.
        from.moved ||= Math.max(Math.abs(event.clientX - from.x), Math.abs(event.clientY - from.y)) > DRAG_PX;
        if (from.moved) setAt(placeOf(event));
      },
      onPointerUp: (event: PointerEvent<HTMLElement>) => {
        const { current: from } = start;
        if (!from) return;
        // Must be read before `end()`, which clears the start that the place is reckoned from.
        const { x, y } = placeOf(event);
        end();
        wasDragged.current = from.moved;
        // The layout is told the middle, not the corner: a tile 100 wide dropped at left 90
        // reports 140.
        if (from.moved) onPipDrop?.(x + rect.w / 2, y + rect.h / 2);
      },
      onPointerCancel: end,
    },
  };
}

/** Somebody in the call, or a shared screen, where the layout has put them. */
export function ParticipantTile(props: ParticipantTileProps) {
  const { tile, rect, more = 0, pinned = false, speaking = false, onSelect, onUnpin } = props;
  const { id, me, screen, sharing, stream, rearCam, muted, quality } = tile;
  const name = tile.name || "Guest";
  const { role } = rect;
  const video = useRef<HTMLVideoElement>(null);
  const [size, setSize] = useState({ videoWidth: 0, videoHeight: 0 });
  const { at, isPress, handlers } = useDrag(props);

  useEffect(() => {
    const { current } = video;
    // Setting the same stream again would make the element load anew and flicker.
    if (!current || current.srcObject === stream) return;
    current.srcObject = stream;
    // The promise rejects when autoplay is refused or another stream comes in between; neither may
    // surface as an unhandled error.
    if (stream) void current.play().catch(() => {});
  }, [stream]);

  // Runs on each resize too, since a stream can change its dimensions midway, as when a phone is
  // turned. Until the first metadata both are 0.
  const measure = () => {
    const { videoWidth = 0, videoHeight = 0 } = video.current ?? {};
    setSize({ videoWidth, videoHeight });
  };
  const place: CSSProperties = {
    left: at?.x ?? rect.x,
    top: at?.y ?? rect.y,
    width: rect.w,
    height: rect.h,
    zIndex: rect.z,
  };
  const fit = videoFitMode({ screen, sharing, ...size, boxWidth: rect.w, boxHeight: rect.h, role });
  // Of the member's own devices there may be none.
  const isConnecting = !stream || (!me && stream.getTracks().length === 0);
  const canBeSelected = onSelect && role !== "hidden" && id !== LOCAL_SCREEN_ID;
  // When others stand behind this tile the label speaks of them, but the press still passes this
  // tile's own id.
  const what =
    more > 0 ? `Show all ${more} more participants` : `${pinned ? "Unpin" : "Pin"} ${tile.name || "participant"}`;
  return (
    <div
      className={classNames(
        styles.tile,
        styles[role],
        at && styles.dragged,
        speaking && styles.speaking,
        pinned && styles.pinned,
      )}
      style={place}
      data-testid="call-tile"
      data-role={role}
    >
      <video
        ref={video}
        muted
        playsInline
        autoPlay
        className={classNames(me && !screen && !rearCam && !sharing && styles.mirrored)}
        style={{ objectFit: fit }}
        onLoadedMetadata={measure}
        onResize={measure}
      />
      {showsPicture(tile) ? null : (
        <span className={styles.avatar} aria-hidden="true">
          <span>{participantInitials(tile.name)}</span>
        </span>
      )}
      <span className={styles.name}>
        {name}
        {muted && " · MUTED"}
        {quality === "poor" && " · WEAK NET"}
        {isConnecting && " · CONNECTING"}
      </span>
      {more > 0 && <span className={styles.more}>+{more}</span>}
      {canBeSelected ? (
        <button
          type="button"
          aria-label={what}
          className={styles.cover}
          onClick={({ detail }) => (detail === 0 || isPress()) && onSelect(id)}
          {...(role === "pip" && handlers)}
        />
      ) : null}
      {pinned && role === "stage" && onUnpin ? (
        <button type="button" className={styles.unpin} onClick={onUnpin}>
          PINNED · UNPIN
        </button>
      ) : null}
    </div>
  );
}
