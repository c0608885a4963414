import { asText } from "../../session/requests/replyFields";
import { asId, listOf, record } from "../../session/requests/replyRecords";
import { addDays, houseDayAndTime } from "../../ui/formats/houseTime";

const readReminderNote = record({
  id: asId,
  title: asText,
  client_id: asId,
  asset_id: asId,
  project_id: asId,
  /** Such as "2026-12-24T10:00", as the notes have it. */
  reminder_at: (value) => asText(value).slice(0, 16),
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

/** Ten in the morning of the day after, on the House's clock: there reminders fall due. */
export const tomorrowAtTen = (now = new Date()) => `${addDays(houseDayAndTime(now).day, 1)}T10:00`;
