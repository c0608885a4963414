import type { MouseEvent } from "react";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import styles from "./DefaultMasterRailRow.module.css";

interface DefaultMasterRailRowProps {
  item: ReplyRecord;
  /** Its row id, which names a record that has no other name. */
  id: string;
  selected: boolean;
  onSelect: (press: MouseEvent<HTMLElement>) => void;
}

/** The first of these members that is there at all, as text. */
function firstOf(item: ReplyRecord, ...members: string[]): string | undefined {
  const value = members.map((member) => item[member]).find((each) => each !== undefined && each !== null);
  return value === undefined ? undefined : String(value);
}

/** A client or a property in the rail of a register. */
export function DefaultMasterRailRow({ item, id, selected, onSelect }: DefaultMasterRailRowProps) {
  const title = firstOf(item, "name", "title", "label", "ref") ?? id;
  const about = ["ref", "subtitle", "email", "community"]
    .map((member) => firstOf(item, member))
    .filter((text) => text && text.toLowerCase() !== title.toLowerCase())
    .slice(0, 2)
    .join(" · ");
  const badge = firstOf(item, "badge", "status", "tier");
  const figure = firstOf(item, "rightMeta", "budgetFormatted");
  return (
    <button
      type="button"
      data-testid={`master-rail-row-${id}`}
      data-selected={selected}
      aria-current={selected ? "true" : undefined}
      className={styles.row}
      onClick={onSelect}
    >
      <span className={styles.title}>{title}</span>
      {badge ? <InventoryChip tone={firstOf(item, "badgeTone") ?? "gold"}>{badge}</InventoryChip> : null}
      {about || figure ? (
        <>
          <small className={styles.about}>{about}</small>
          <span className={styles.figure}>{figure}</span>
        </>
      ) : null}
    </button>
  );
}
