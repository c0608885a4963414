import { type CalendarItem, isBlockItem, isVideoItem } from "../records/calendarItem";
import styles from "./days.module.css";

/** What an entry's colour tells: a blocked day, the member's own, or the House's. */
export const toneOf = (item: CalendarItem): string | undefined => {
  if (isBlockItem(item)) return styles.block;
  return item.isOwn || item.kind === "personal" ? styles.own : styles.house;
};

/** When an entry begins on the House's clock, "09:30"; "" for whole days. */
export const timeOf = ({ start, all_day }: CalendarItem) => (all_day ? "" : String(start ?? "").slice(11, 16));

/** A block or a call, in a sign; the word for it is for whoever doesn't see that. */
export function markOf(item: CalendarItem): readonly [sign: string, word: string] | undefined {
  if (isBlockItem(item)) return ["⊘", "BLOCKED"];
  return isVideoItem(item) ? ["●", "VIDEO"] : undefined;
}
