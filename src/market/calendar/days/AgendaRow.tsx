/*
 * Draws one agenda entry with its time, words and actions; one without a time reads ALL DAY.
 */
import { classNames } from "../../../ui/styles/classNames";
import { type CalendarItem, isBlockItem } from "../records/calendarItem";
import styles from "./days.module.css";
import { EntryActions, type ItemActions } from "./EntryActions";
import { markOf, timeOf, toneOf } from "./entryLook";

/** An entry in the agenda. */
export function AgendaRow({ item, ...actions }: Omit<ItemActions, "onRsvp"> & { item: CalendarItem }) {
  // Both are drawn as they are, and React throws on a plain object, so they must be text or empty
  // here.
  const { title, location } = item;
  // Without a mark the tag is left out.
  const mark = markOf(item);
  return (
    <div className={classNames(styles.row, toneOf(item), isBlockItem(item) && styles.barred)}>
      <span className={styles.time}>{timeOf(item) || "ALL DAY"}</span>
      <div className={styles.words}>
        <p>
          {mark && <span className={styles.tag}>{mark.join(" ")} · </span>}
          {title}
          {location && <span className={styles.place}> · {location}</span>}
        </p>
        <EntryActions item={item} {...actions} />
      </div>
    </div>
  );
}
