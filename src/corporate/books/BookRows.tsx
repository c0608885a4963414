import { type ReactNode, type Ref, useMemo, useRef } from "react";
import { type HouseRecords, useHouseRecords } from "../../session/loading/houseRecords";
import { LoadedView } from "../../session/loading/LoadedView";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { useDrawnInTime } from "../../ui/lists/useDrawnInTime";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { humanizeStatus } from "../../ui/records/statusLabels";
import { CORPORATE_NO_ACCESS_TEXT } from "../noAccessText";
import styles from "./BookRows.module.css";
import { OWN_OFFICE } from "./corporateBooks";

interface BookRowsProps<Row> {
  records: HouseRecords<readonly ReplyRecord[]>;
  read: (record: ReplyRecord) => Row;
  /** What they are, within a sentence: "your projects". */
  what: string;
  empty: string;
  /** Draws a row as a `BookRow`. */
  children: (row: Row) => ReactNode;
}

/** So many fill a large screen. */
const DRAWN_AT_ONCE = 12;

function Entry({ isFirst, children }: { isFirst: boolean; children: () => ReactNode }) {
  const frame = useRef<HTMLLIElement>(null);
  const isDrawn = useDrawnInTime(frame, isFirst);
  return <li ref={frame}>{isDrawn ? children() : null}</li>;
}

/** One of the member's corporate books as the House has it. */
export function BookRows<Row extends { id: string }>({ records, read, what, empty, children }: BookRowsProps<Row>) {
  const loaded = useHouseRecords(records, OWN_OFFICE, { anew: true });
  const rows = useMemo(() => loaded.answer?.map(read), [loaded.answer, read]);
  return (
    <LoadedView
      loaded={{ ...loaded, error: loaded.error && `The House could not read ${what}. Please try again.` }}
      loadingText={`Reading ${what}…`}
      notAllowedText={CORPORATE_NO_ACCESS_TEXT}
      empty={empty}
    >
      {() => (
        <SteadyRows className={styles.rows}>
          {rows?.map((row, at) => (
            <Entry key={row.id} isFirst={at < DRAWN_AT_ONCE}>
              {() => children(row)}
            </Entry>
          ))}
        </SteadyRows>
      )}
    </LoadedView>
  );
}

interface BookRowProps {
  ref?: Ref<HTMLDivElement>;
  title: ReactNode;
  status: string;
  tone: string;
  /** What can be done with it, beside its title. */
  actions?: ReactNode;
  children?: ReactNode;
}

export function BookRow({ ref, title, status, tone, actions, children }: BookRowProps) {
  return (
    // The focus stays in the row when a pressed button goes.
    <div ref={ref} tabIndex={-1} className={styles.row}>
      <div className={styles.head}>
        <h2>{title}</h2>
        {actions ? <div className={styles.actions}>{actions}</div> : null}
        {/* Heard once the member's own answer has changed it, or the House's. */}
        <span aria-live="polite" className={styles.state}>
          <StatusChip tone={tone}>{humanizeStatus(status)}</StatusChip>
        </span>
      </div>
      {children}
    </div>
  );
}
