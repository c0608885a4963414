/*
 * Shows a call as one picture in a corner, with a short word on its state and a few buttons. The
 * picture is chosen from the tiles of the view that the caller passes in, and is drawn to fill the
 * measured box. Text and marks come from the call's state.
 */
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { WordButton } from "../../../ui/primitives/WordButton";
import { useElementSize } from "../../../ui/window/useElementSize";
import type { CallView } from "../layout/callView";
import { toggleMicrophone } from "../media/callMedia";
import { type CallSession, type CallState, useCall, useIsOver } from "../session/callState";
import { ParticipantTile } from "../tiles/ParticipantTile";
import styles from "./CallDock.module.css";

interface CallDockProps {
  call: CallSession;
  view: CallView;
  /**
   * Absent where this page can't enlarge the call; then both EXPAND and END are left out.
   */
  onExpand?: () => void;
  onLeave: () => void;
}

/** What the member must know of a call that they don't look at. That all goes well doesn't cover the picture. */
function toldInCorner({ status, notice, line }: CallState): string {
  // While in the call a notice goes first. A line that starts with ✓ or ● is dropped, so "✓ Saved"
  // gives an empty text, while a line without such a sign is shown.
  if (status === "in") return notice || (/^[✓●]/.test(line) ? "" : line);
  // Outside the call the status is always named. Waiting without a notice or line gives "MEETING ·
  // WAITING", as empty parts are filtered out along with their separator.
  return [`MEETING · ${status.toUpperCase()}`, notice || line].filter(Boolean).join(" · ");
}

/** The call in a corner, while the member works on. */
export function CallDock({ call, view, onExpand, onLeave }: CallDockProps) {
  const muted = useCall(call, (state) => state.muted);
  const said = useCall(call, toldInCorner);
  // A recording by somebody else counts as much as the member's own.
  const isRecorded = useCall(call, ({ recording, remoteRecording }) => recording === "on" || remoteRecording.active);
  // Goes out for a member who has opted out, even though the transcript runs on for others.
  const isWrittenDown = useCall(call, ({ transcription }) => transcription.running && !transcription.optedOut);
  const [measured, { width, height }] = useElementSize<HTMLDivElement>();
  const isOver = useIsOver(call);
  const bar = useFocusKept<HTMLDivElement>(isOver);
  const { tiles, layout } = view;
  // The tile on the stage comes first, then the first one that isn't the member's, then whatever
  // there is. Without tiles it is undefined and no picture is drawn.
  const tile = tiles.find(({ id }) => id === layout.stageId) ?? tiles.find(({ me }) => !me) ?? tiles[0];
  return (
    <div className={styles.dock}>
      <div ref={measured} className={styles.picture}>
        {tile && (
          <ParticipantTile
            tile={tile}
            rect={{ x: 0, y: 0, w: width, h: height, z: 1, role: "dock" }}
            stage={{ width, height }}
          />
        )}
        <p role="status" className={styles.said}>
          {said}
        </p>
        <span role="status" className={styles.rec}>
          {[isRecorded && "● REC", isWrittenDown && "● TRANSCRIPT"].filter(Boolean).join(" ")}
        </span>
        {onExpand && (
          <WordButton className={styles.expand} onClick={onExpand}>
            ⤢ EXPAND
          </WordButton>
        )}
      </div>
      <div ref={bar} tabIndex={-1} className={styles.bar}>
        <span>{view.people} LIVE</span>
        {!isOver && (
          <WordButton quiet aria-pressed={muted} onClick={() => toggleMicrophone(call)}>
            {muted ? "UNMUTE" : "MUTE"}
          </WordButton>
        )}
        {/* Where a page around this one enlarges it, that one ends it, too. */}
        {onExpand && (
          <WordButton className={styles.end} onClick={onLeave}>
            END
          </WordButton>
        )}
      </div>
    </div>
  );
}
