/*
 * Lists the member's meetings below the card that begins one. `useLoaded` runs the reader, which
 * checks the reply's shape before reading its entries, and the panel then shows loading, error,
 * emptiness or the list from what comes back.
 */
import { useLoaded } from "../../session/loading/useLoaded";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asRecord, asText } from "../../session/requests/replyFields";
import { asId, listOf, record } from "../../session/requests/replyRecords";
import { PanelHead } from "../../ui/panels/PanelHead";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { StateChip } from "../../ui/records/StateChip";
import type { StatusLabels } from "../../ui/records/statusLabels";
import { HomeMeetingCard } from "./HomeMeetingCard";
import styles from "./launchers.module.css";

/**
 * `room_id` is also the list's React key, so it has to be unique among the entries.
 */
const readMeetings = listOf(record({ room_id: asId, title: asText, status: asText }));

/**
 * Only "open" has a label and tone here; any other status reaches `StateChip` without an entry.
 */
const STATES: StatusLabels = { open: { label: "OPEN", tone: "green" } };

/**
 * The signal lets a running request be aborted. A refusal with status 503 would read "Your
 * meetings could not be retrieved (503)."
 */
async function readOwnMeetings(signal: AbortSignal) {
  const otherwise = (status: number) => `Your meetings could not be retrieved (${status}).`;
  const reply = asRecord(await askHouse("/meetings/mine", { signal, otherwise }));
  // A reply without a list is an error and not an empty list, so "No meetings recorded." isn't
  // shown for a malformed answer.
  if (!Array.isArray(reply.meetings)) throw new HouseRefusal("The meetings response could not be verified.");
  return readMeetings(reply.meetings, reply);
}

/** The member's meetings, and a way to begin one. */
export function SharedMeetingsPanel() {
  // The loading line needs `meetings` to be missing, so a list already at hand stays in view
  // during a reload.
  const { answer: meetings, error, loading, reload } = useLoaded("meetings", readOwnMeetings, { onReturn: true });
  return (
    <section aria-label="Meetings" className={styles.panel}>
      <PanelHead title="Meetings" />
      <p className={styles.lead}>Review your meetings, or choose Start to create and join a new room.</p>
      <HomeMeetingCard />
      {loading && !meetings && <p role="status">Loading meetings…</p>}
      <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>
      {meetings?.length === 0 && <p className={styles.lead}>No meetings recorded.</p>}
      {meetings && meetings.length > 0 && (
        <ul className={styles.meetings}>
          {meetings.map(({ room_id, title, status }) => (
            <li key={room_id}>
              <span>{title || "Meeting"}</span>
              <StateChip labels={STATES} status={status} />
              <small>{room_id}</small>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
