/*
 * Draws the buttons that fit an entry and tells how the last request ended. The kind of entry
 * picks the buttons: a call can be joined, a block lifted, an invitation answered or exported.
 * Unblocking and answering run through `send`, whose result `Outcome` shows; joining and exporting
 * call the parent directly and leave nothing there.
 */
import { Outcome } from "../../../session/actions/Outcome";
import { useAction } from "../../../session/actions/useAction";
import { WordButton } from "../../../ui/primitives/WordButton";
import { NOT_SAVED, refusedWith } from "../forms/bookingRequests";
import type { RsvpAnswer } from "../itemActions";
import { type CalendarItem, isBlockItem, isHouseAppointment, isVideoItem } from "../records/calendarItem";
import styles from "./days.module.css";

export interface ItemActions {
  onJoinVideoCall: (item: CalendarItem) => void;
  onUnblock: (item: CalendarItem) => Promise<void>;
  onExportIcs: (item: CalendarItem) => Promise<void>;
  /** Only where the member answers invitations. */
  onRsvp?: (item: CalendarItem, answer: RsvpAnswer) => Promise<void>;
}

/**
 * The first of each pair is sent and compared with `rsvp_status`, the second is what the button
 * says.
 */
const ANSWERS = [
  ["accepted", "ACCEPT"],
  ["declined", "DECLINE"],
] as const;

/** What can be done with an entry, and how it ended. */
export function EntryActions({ item, ...actions }: ItemActions & { item: CalendarItem }) {
  const { onJoinVideoCall, onUnblock, onExportIcs, onRsvp } = actions;
  const { run, told } = useAction();
  const isBlock = isBlockItem(item);
  // An entry that is a block as well gets no answers and no export, only UNBLOCK.
  const isInvitation = isHouseAppointment(item) && !isBlock;
  const isVideo = isVideoItem(item);
  // Has to stay below `useAction`, since React needs the same hooks on every render.
  if (!isBlock && !isInvitation && !isVideo) return null;
  // A rejected `act` rejects the whole action, so callers must hand over the promise itself and
  // not swallow its error.
  const send = (act: () => Promise<void>) =>
    run(async () => {
      await act();
      return undefined;
    }, refusedWith(NOT_SAVED));
  return (
    <>
      <div className={styles.actions}>
        {isVideo && <WordButton onClick={() => onJoinVideoCall(item)}>● JOIN VIDEO CALL</WordButton>}
        {isBlock && <WordButton onClick={() => send(() => onUnblock(item))}>UNBLOCK</WordButton>}
        {isInvitation &&
          onRsvp &&
          ANSWERS.map(([answer, label]) => (
            <WordButton
              key={answer}
              aria-pressed={item.rsvp_status === answer}
              onClick={() => send(() => onRsvp(item, answer))}
            >
              {label}
            </WordButton>
          ))}
        {isInvitation && (
          <WordButton quiet className={styles.aside} onClick={() => void onExportIcs(item)}>
            EXPORT .ICS
          </WordButton>
        )}
      </div>
      <Outcome told={told} />
    </>
  );
}
