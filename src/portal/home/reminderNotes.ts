import { asText } from "../../session/requests/replyFields";
import { asId, listOf, record } from "../../session/requests/replyRecords";

const readReminderNote = record({
  id: asId,
  title: asText,
  client_id: asId,
  asset_id: asId,
  project_id: asId,
  /** Such as "2026-12-24T10:00". */
  reminder_at: asText,
});
export type ReminderNote = ReturnType<typeof readReminderNote>;

const notes = listOf(readReminderNote);
export const readReminders = record({
  overdue: notes,
  today: notes,
  upcoming: notes,
  suggested: notes,
  completed: notes,
});

const twoDigits = (value: number) => String(value).padStart(2, "0");

/** Ten in the morning of the day after, on the device's own clock, as notes keep their reminders. */
export function tomorrowAtTen(now = new Date()): string {
  const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1);
  return `${day.getFullYear()}-${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}T10:00`;
}
