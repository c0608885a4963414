/*
 * Lets a member add, change or remove an entry of their own. One form serves both cases: an `item`
 * in the open form means changing, none means adding, and that decides the wording, the delete
 * button and how it is saved. The mode chosen in the entry then decides which fields appear.
 * Values live in the shared open form, and `useBooking` runs the requests one form at a time with
 * their outcome.
 */
import { Outcome } from "../../../session/actions/Outcome";
import { whenReadable } from "../../../ui/fields/isReadable";
import { Card } from "../../../ui/panels/Card";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { type CalendarItem, isVideoItem } from "../records/calendarItem";
import { addOnce } from "./addOnce";
import { BlockFields, CallFields, ModeChoice, PlainField, TimeFields } from "./BookingFields";
import { isBlockEntry, VIDEO_CALL } from "./bookingEntry";
import { NOT_SAVED, nameOf, refusedWith, removeOwn, saveOwn } from "./bookingRequests";
import { ownSpan } from "./bookingTimes";
import styles from "./forms.module.css";
import { closeForm, fieldsIn, type OpenForm } from "./openForm";
import { useBooking } from "./useBooking";

/**
 * In minutes. An entry from 10:00 to 10:45 has a length that is missing here; `TimeFields` then
 * offers 45 between 30 and 60, so that opening it doesn't change it.
 */
const LENGTHS = [30, 60, 90, 120, 180, 240];
const REASONS = ["Out of Office", "Travel", "Private Hold", "Court / Legal Hold", "Unavailable"];

interface PersonalItemFormProps {
  form: OpenForm;
  appointmentsOnly: boolean;
  onJoinVideoCall: (item: CalendarItem) => void;
}

/** A member's own entry: added, changed or taken out. Nobody else sees it. */
export function PersonalItemForm({ form, appointmentsOnly, onJoinVideoCall }: PersonalItemFormProps) {
  const { send, busy, told } = useBooking(form, refusedWith(NOT_SAVED));
  const { entry, item } = form;
  const field = fieldsIn(form);
  const isBlock = isBlockEntry(entry);
  const isCall = entry.modality === VIDEO_CALL;
  const span = ownSpan(form);
  // The name is checked through `nameOf` because `addOnce` searches by that same name after a lost
  // answer.
  const isReady = span && nameOf(entry);
  // Only a new entry has its date in the heading. The wording follows the mode now chosen, so it
  // changes while the form is open.
  const heading = item
    ? isBlock
      ? "EDIT BLOCKED DATE / OOO"
      : "EDIT PERSONAL ITEM"
    : `${isBlock ? "BLOCK DATE / OOO" : isCall ? "ARRANGE VIDEO CALL" : "PERSONAL ITEM"} — ${entry.date}`;
  const hint = isBlock
    ? "Reason / block label (e.g. Out of Office, Travel)"
    : isCall
      ? "Video Call Title"
      : "What is it?";
  // For an existing entry the button says "Save" in every mode.
  const saves = item ? "Save" : isBlock ? "Block Date" : isCall ? "Schedule Video Call" : "Add";
  // Joining goes by the saved `item`, so switching a new entry to a video call offers nothing to
  // join yet. A block of whole days hides time and location, but a location already typed stays in
  // the entry. Removing also works on `item`, whatever has been typed since.
  return (
    <Card
      as="form"
      wide
      tone={isBlock ? "red" : "green"}
      edge={isBlock ? "red" : "green"}
      title={heading}
      state={
        item && isVideoItem(item) ? (
          <WordButton onClick={() => onJoinVideoCall(item)}>● JOIN VIDEO CALL</WordButton>
        ) : undefined
      }
      onSubmit={whenReadable(() => {
        // Shared by both ways of saving; it reads the form as it was at this render.
        const save = () => saveOwn(form, appointmentsOnly);
        // Only adding goes through `addOnce`, which looks for the new entry before sending it
        // again. An existing one is saved directly: a search by title and time could find it
        // without its changes having arrived.
        if (isReady) send(item ? save : () => addOnce(form, span, save));
      })}
    >
      <ModeChoice entry={entry} />
      <div className={styles.fields}>
        <PlainField label={hint} {...field("title")} />
        {isBlock && <BlockFields form={form} reasons={REASONS} />}
        {!(isBlock && entry.allDay) && (
          <>
            <TimeFields entry={entry} lengths={LENGTHS} />
            <PlainField
              label={isCall ? "Video room label (auto-provisioned)" : "Location (optional)"}
              {...field("location")}
            />
          </>
        )}
        <CallFields form={form} />
      </div>
      <Outcome told={told} />
      <div className={styles.buttons}>
        <PortalButton type="submit" primary disabled={busy || !isReady}>
          {saves}
        </PortalButton>
        {item && (
          <PortalButton small danger disabled={busy} onClick={() => send(() => removeOwn(item, appointmentsOnly))}>
            {isBlock ? "Unblock" : "Delete"}
          </PortalButton>
        )}
        <WordButton quiet onClick={closeForm}>
          Close
        </WordButton>
      </div>
    </Card>
  );
}
