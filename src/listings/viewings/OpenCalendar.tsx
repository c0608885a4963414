import { raise } from "../../shell/houseEvents";
import { WordButton } from "../../ui/primitives/WordButton";
import { pageHasPanel } from "../../workspace/panels/pageViews";

/** Leads to the House's calendar, where confirmed viewings stand. */
export const OpenCalendar = () =>
  pageHasPanel("calendar") ? (
    <WordButton onClick={() => raise("zq:open-panel", { id: "calendar", title: "Calendar" })}>
      Open Calendar →
    </WordButton>
  ) : null;
