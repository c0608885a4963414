import { PORTAL_THEME } from "../../ui/palette";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { formatRecordDate } from "../records/recordFormats";
import styles from "./ClientDealRoomList.module.css";
import type { DealRoomListRow } from "./roomRecords";
import { roomStatusTone } from "./roomStatuses";
import { hasUnseenRoomMovement } from "./roomsSeen";

/** One room of the list; a press anywhere opens it. */
export function DealRoomCard({ room, onOpen }: { room: DealRoomListRow; onOpen: () => void }) {
  const { id, project, community, status, status_label, updated } = room;
  return (
    <button type="button" className={styles.card} onClick={onOpen}>
      <strong className={styles.title}>
        {hasUnseenRoomMovement(room) ? (
          <span title="Movement since your last visit" role="img" aria-label="Movement since your last visit">
            <DiamondGlyph size={6} color={PORTAL_THEME.amber} />
          </span>
        ) : null}
        {[project, community].filter(Boolean).join(" — ") || "Private opportunity"}
      </strong>
      <span className={styles.id}>{id}</span>
      <span className={styles.chip}>
        <StatusChip tone={roomStatusTone(status)}>{status_label ?? status}</StatusChip>
      </span>
      <span className={styles.foot}>
        Updated {formatRecordDate(updated)}
        <span className={styles.open}>OPEN THE ROOM →</span>
      </span>
    </button>
  );
}
