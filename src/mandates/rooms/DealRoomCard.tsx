/*
 * Draws one row of the room list as a single button that hands the whole row back to its caller.
 * As it is wrapped in memo, it skips drawing while room, hasMoved and onOpen keep their identity,
 * so a caller that makes a new onOpen on each render loses that saving.
 */
import { memo } from "react";
import { unitLabel } from "../../ui/formats/propertyText";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { factLine } from "../../ui/primitives/FactLine";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { PORTAL_THEME } from "../../ui/styles/palette";
import { formatRecordDate } from "../records/recordFormats";
import styles from "./ClientDealRoomList.module.css";
import type { DealRoomListRow } from "./roomRecords";
import { roomStatusTone } from "./roomStatuses";

interface DealRoomCardProps {
  room: DealRoomListRow;
  /** Something has moved since the client looked. */
  hasMoved: boolean;
  /**
   * Gets the row itself and not just the id, so the caller has its project and community before
   * the full record is loaded.
   */
  onOpen: (room: DealRoomListRow) => void;
}

/** One room of the list; a press anywhere opens it. */
export const DealRoomCard = memo(function DealRoomCard({ room, hasMoved, onOpen }: DealRoomCardProps) {
  // With only one of project and community the title has no dash. The status_label wins over the
  // raw status unless it is null or undefined.
  const { id, project, community, unit_no, status, status_label, updated } = room;
  return (
    <button type="button" className={styles.card} onClick={() => onOpen(room)}>
      <strong className={styles.title}>
        {hasMoved ? (
          <span title="Movement since your last visit" role="img" aria-label="Movement since your last visit">
            <DiamondGlyph size={6} color={PORTAL_THEME.amber} />
          </span>
        ) : null}
        {/* A dash stays with what is before it. */}
        {[project, community].filter(Boolean).join("\u00a0— ") || "Private opportunity"}
      </strong>
      <span className={styles.id}>{factLine([id, unitLabel(unit_no)])}</span>
      <span className={styles.chip}>
        <StatusChip tone={roomStatusTone(status)}>{status_label ?? status}</StatusChip>
      </span>
      <span className={styles.foot}>
        {`Updated ${formatRecordDate(updated)}`}
        <span className={styles.open}>OPEN THE ROOM →</span>
      </span>
    </button>
  );
});
