/*
 * Lists the viewing requests for one home and sends the answers given on their cards. Each card
 * hands its update to `update`, which runs it through one `useAction`, so the busy state and the
 * outcome are shared by the whole list. Once an update is through, the list is read again, then
 * the parent is told and the calendar event is raised.
 */
import { useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import type { Loaded } from "../../session/loading/useLoaded";
import { failureText } from "../../session/requests/replyFailure";
import { raise } from "../../shell/houseEvents";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { SteadyRows } from "../../ui/lists/SteadyRows";
import { asFailed } from "../actions/useBuyerRequest";
import { OpenCalendar } from "./OpenCalendar";
import { ViewingCard, type ViewingEditDraft } from "./ViewingCard";
import styles from "./ViewingTracker.module.css";
import { confirmSlot, updateViewing, type ViewingRequest, type ViewingUpdate } from "./viewingRequests";

interface ViewingTrackerProps {
  /** Where the seat's viewings lie. */
  base: string;
  role: string;
  /** The home. */
  refId: string;
  viewings: Loaded<ViewingRequest[]>;
  /** How they stand, as `useAction` takes it. */
  standing: string | undefined;
  /** The House has taken an update, or may have. */
  onUpdated: () => void;
}

/** Every request to see this home, from the first word to the appointment. */
export function ViewingTracker({ base, role, refId, viewings, standing, onUpdated }: ViewingTrackerProps) {
  // One draft serves the whole list and is matched to its card by viewing id, so opening an editor
  // on a second card closes the first.
  const [draft, setDraft] = useState<ViewingEditDraft | null>(null);
  const tracker = useFocusKept<HTMLElement>(draft === null);
  const { run, busy, told } = useAction(standing);
  const list = viewings.answer ?? [];
  // An empty list hides the section, unless an outcome still has to be read. The return stands
  // below the hooks because React needs them called in the same order on each render.
  if (list.length === 0 && !told.done && !told.error) return null;

  const update = (viewing: ViewingRequest, kind: ViewingUpdate, body: object, success: string) =>
    run(
      () =>
        readAgainAfter(
          async () => {
            // Agreeing to a slot ignores `body`. `confirmSlot` reads the list afresh and throws a
            // 409 refusal if the proposed start is no longer the one on the card, so nobody agrees
            // to a time they haven't seen.
            if (kind === "confirm-slot") await confirmSlot(base, refId, viewing);
            else await updateViewing(base, viewing.id, kind, body);
            // Comes after the request, so a refused update keeps the editor open with what was
            // typed.
            setDraft(null);
            return success;
          },
          async () => {
            // Awaited first, so that the parent and the calendar are told when the tracker's own
            // list has been read again.
            await viewings.reload();
            onUpdated();
            raise("zq:calendar-refresh");
          },
        ),
      (failure) => asFailed(failure, failureText(failure, "The viewing could not be updated.")),
    );

  return (
    <section ref={tracker} tabIndex={-1} className={styles.tracker} aria-label="Viewing requests and appointments">
      <header className={styles.head}>
        <h3 className={styles.caption}>VIEWING REQUESTS &amp; APPOINTMENTS ({list.length})</h3>
        <OpenCalendar />
      </header>
      <Outcome told={told} />
      <SteadyRows className={styles.viewings} offers={list.map((each) => each.proposed_start_at).join()}>
        {list.map((viewing) => (
          <ViewingCard
            key={viewing.id}
            viewing={viewing}
            role={role}
            draft={draft?.id === viewing.id ? draft : null}
            onDraft={setDraft}
            busy={busy}
            onUpdate={update}
          />
        ))}
      </SteadyRows>
    </section>
  );
}
