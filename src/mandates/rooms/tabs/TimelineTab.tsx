/*
 * Shows a room's history as dated lines, in the order the entries arrive, with each entry's note
 * beneath its status.
 */
import { Part } from "../../../ui/panels/Part";
import { RecordLine, RecordLines } from "../../../ui/records/RecordLines";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import { formatRecordDate } from "../../records/recordFormats";
import type { RoomTimelineEntry } from "../roomRecords";
import { ROOM_STATUS_LABELS } from "../roomStatuses";
import styles from "./tabs.module.css";

/** How a room came to where it is. */
export function TimelineTab({ timeline }: { timeline: readonly RoomTimelineEntry[] }) {
  // A status missing from `ROOM_STATUS_LABELS` falls back to `humanizeStatus`, so a new one still
  // gets a line. Entries aren't sorted or merged: two with the same status and day make two lines.
  return (
    <Part title="The record">
      {timeline.length === 0 ? <p className={styles.note}>Nothing is on the record yet.</p> : null}
      <RecordLines>
        {timeline.map(({ ts, status, note }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an entry has no other name than its place
          <RecordLine key={at} when={formatRecordDate(ts)}>
            {ROOM_STATUS_LABELS.get(status) ?? humanizeStatus(status)}
            {note ? <p className={styles.note}>{note}</p> : null}
          </RecordLine>
        ))}
      </RecordLines>
    </Part>
  );
}
