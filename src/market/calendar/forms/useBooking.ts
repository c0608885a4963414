import { useAction } from "../../../session/actions/useAction";
import { raise } from "../../../shell/houseEvents";
import { endForm, type OpenForm } from "./openForm";

/** Sends what a form holds, and closes the form once the House has taken it. */
export function useBooking(form: OpenForm, wordsFor: (failure: unknown) => string) {
  const { run, busy, told } = useAction();
  const send = (request: () => Promise<unknown>) =>
    run(async () => {
      await request();
      raise("zq:calendar-refresh");
      endForm(form);
      return undefined;
    }, wordsFor);
  return { send, busy, told };
}
