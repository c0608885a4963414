/*
 * Draws the stage of a call: each entry of `view.tiles` becomes a tile at the rectangle that the
 * layout holds under its id, followed by the pager and the strip buttons where the layout's mode
 * asks for them. It keeps no state of its own: clicks go to functions of `view`, and what they
 * change can come back only through the props. The stage's element is handed to `measured`, and
 * `size` goes down to the tiles.
 */
import type { RefCallback } from "react";
import { WordButton } from "../../../ui/primitives/WordButton";
import type { CallView } from "../layout/callView";
import type { TileRect } from "../layout/computeCallLayout";
import { ParticipantTile } from "../tiles/ParticipantTile";
import styles from "./CallStage.module.css";

/**
 * Taken for a tile whose id has no rectangle in the layout, so that it stays mounted under its key
 * with the role "hidden".
 */
const NOWHERE: TileRect = { x: 0, y: 0, w: 0, h: 0, z: 0, role: "hidden" };

interface CallStageProps {
  view: CallView;
  size: { width: number; height: number };
  measured: RefCallback<HTMLDivElement>;
  /**
   * Adds the waiting notice after the tiles, which are drawn all the same.
   */
  isWaiting: boolean;
}

/** Everybody in the call, in their places. */
export function CallStage({ view, size, measured, isWaiting }: CallStageProps) {
  const { tiles, layout } = view;
  // `page` counts from zero: of three pages, page 0 reads "1 / 3" and can't go back, page 2 reads
  // "3 / 3" and can't go on. `more` may be missing; its count goes to the tile whose id it names,
  // the others get 0.
  const { more, page, pages } = layout;
  return (
    <div ref={measured} className={styles.stage}>
      {tiles.map((tile) => (
        <ParticipantTile
          key={tile.id}
          tile={tile}
          rect={layout.rects[tile.id] ?? NOWHERE}
          more={more?.id === tile.id ? more.count : 0}
          stage={size}
          pinned={layout.pinnedId === tile.id}
          speaking={layout.mode === "gallery" && view.speakerId === tile.id}
          onPipDrop={view.dropPip}
          onSelect={layout.mode === "solo" ? undefined : view.select}
          onUnpin={view.unpin}
        />
      ))}
      {layout.presenting && <p className={styles.presenting}>◉ YOU ARE PRESENTING</p>}
      {layout.mode === "gallery" && pages > 1 ? (
        <nav aria-label="Pages of the gallery" className={styles.pager}>
          <WordButton aria-label="Previous page" disabled={page === 0} onClick={() => view.turnPage(-1)}>
            ‹
          </WordButton>
          <span>
            {page + 1} / {pages}
          </span>
          <WordButton aria-label="Next page" disabled={page === pages - 1} onClick={() => view.turnPage(1)}>
            ›
          </WordButton>
        </nav>
      ) : null}
      {layout.stripHidden && more && more.count > 0 ? (
        <WordButton className={styles.strip} onClick={() => view.setStripOpen(true)}>
          ▦ {more.count} MORE
        </WordButton>
      ) : null}
      {view.stripOpen && layout.mode === "speaker" && !layout.stripHidden ? (
        <WordButton className={styles.strip} onClick={() => view.setStripOpen(false)}>
          ✕ HIDE
        </WordButton>
      ) : null}
      {isWaiting && (
        <div role="status" className={styles.waiting}>
          <p className={styles.suite}>ZORV QENT · PRIVATE WAITING SUITE</p>
          <p className={styles.what}>Waiting for the host to admit you…</p>
          <p>
            Your camera and microphone remain private until admission is granted. You will enter automatically once
            admitted.
          </p>
        </div>
      )}
    </div>
  );
}
