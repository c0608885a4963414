import { useAction } from "../../../session/actions/useAction";
import { raise } from "../../../shell/houseEvents";
import { calendarOnScreen } from "../instruction/calendarConcierge";
import { endForm, type OpenForm } from "./openForm";

/** Sends what a form holds, and closes the form once the House has taken it. */
export function useBooking(form: OpenForm, wordsFor: (failure: unknown) => string) {
  const { run, busy, told } = useAction();
  const send = (request: () => Promise<unknown>) =>
    run(async () => {
      await request();
      raise("zq:calendar-refresh");
      endForm(form);
      // The member may have chosen a day of another month.
      calendarOnScreen()?.showDay(form.entry.date);
      return undefined;
    }, wordsFor);
  return { send, busy, told };
}
