/*
 * Shows the events of the book as lines with time, signer, type and detail. The ledger only reads:
 * it sorts a copy of the list and leaves the record as it is.
 */
import { useMemo } from "react";
import { dateWriter } from "../../../ui/formats/houseTime";
import { Part } from "../../../ui/panels/Part";
import { RecordLine, RecordLines } from "../../../ui/records/RecordLines";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import styles from "./registers.module.css";

const clock = dateWriter("en-GB", { hour: "2-digit", minute: "2-digit", second: "2-digit" });

/** All that has happened in the book, the latest first. */
export function EventLedger({ book }: { book: DeskBook }) {
  const events = useBook(book, (record) => record.events);
  // `toSorted` returns a new array, whereas `sort` would reorder the book's own list in place.
  // Events with the same `ts` keep their book order.
  const latestFirst = useMemo(() => events.toSorted((one, other) => other.ts - one.ts), [events]);
  return (
    <Part title="Event ledger · append-only · the audit trail">
      <RecordLines>
        {latestFirst.map(({ id, ts, type, detail, actor }) => (
          <RecordLine key={id} when={clock(new Date(ts))} by={actor}>
            <span className={styles.type}>{type}</span> {detail}
          </RecordLine>
        ))}
      </RecordLines>
    </Part>
  );
}
