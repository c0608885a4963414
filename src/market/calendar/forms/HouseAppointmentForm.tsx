/*
 * Lets the House book something new, or move and cancel what is already booked.
 * `HouseAppointmentForm` picks between the two by whether the open form holds an item, and hands
 * existing ones to `MoveForm`. Neither keeps field values itself: inputs write to the shared open
 * form, and each render works out anew from its entry whether it can be sent. Submitting goes
 * through `send` of `useBooking`, which also supplies the busy flag and the outcome shown above
 * the buttons.
 */
import { Outcome } from "../../../session/actions/Outcome";
import { TextField } from "../../../ui/fields/Field";
import { whenReadable } from "../../../ui/fields/isReadable";
import { Card } from "../../../ui/panels/Card";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { WordButton } from "../../../ui/primitives/WordButton";
import { type CalendarItem, isVideoItem, ownBeginning } from "../records/calendarItem";
import { addOnce } from "./addOnce";
import { BlockFields, CallFields, ChoiceField, ModeChoice, PlainField, TimeField, TimeFields } from "./BookingFields";
import { BLOCK, isBlockEntry, VIDEO_CALL } from "./bookingEntry";
import { bookForHouse, bookingRefused, cancelForHouse, moveForHouse } from "./bookingRequests";
import { houseSpan, movedSpan } from "./bookingTimes";
import styles from "./forms.module.css";
import { changeEntry, chooseMode, closeForm, fieldsIn, type OpenForm } from "./openForm";
import { useBooking } from "./useBooking";

/**
 * In minutes. The 60 that a new entry starts with is among them.
 */
const LENGTHS = [30, 45, 60, 90, 120, 180];
const REASONS = ["Out of Office", "Travel", "Private Hold", "Executive Briefing"];

interface HouseAppointmentFormProps {
  /**
   * With `item` set, the entry exists already and only its date and time can be changed.
   */
  form: OpenForm;
  /** What the House books. */
  kinds: readonly string[];
  /**
   * Not used for drawing; it is handed on to each request.
   */
  appointmentsOnly: boolean;
  onJoinVideoCall: (item: CalendarItem) => void;
}

/** What the House has booked: moved to another time, or cancelled. */
function MoveForm({
  form,
  item,
  appointmentsOnly,
  onJoinVideoCall,
}: Omit<HouseAppointmentFormProps, "kinds"> & { item: CalendarItem }) {
  // A `useBooking` of its own, apart from the one in `HouseAppointmentForm`: the busy flag and
  // outcome shown here belong to moving and cancelling.
  const { send, busy, told } = useBooking(form, bookingRefused);
  const { kind, location, member_ref, attendees = [] } = item;
  // The facts come from `item`, not from the entry being edited, so the booked time stays readable
  // while a new one is typed. Move waits until `movedSpan` yields something; cancelling needs no
  // valid date or time and waits only for a running request.
  return (
    <Card
      as="form"
      wide
      edge="gold"
      title={`HOUSE APPOINTMENT — ${item.title ?? ""}`}
      onSubmit={whenReadable(() => send(() => moveForHouse(form, item, appointmentsOnly)))}
    >
      <p className={styles.note}>
        <FactLine>{factLine([kind, location, ownBeginning(item), member_ref && `member ${member_ref}`])}</FactLine>
      </p>
      {attendees.length > 0 && <p className={styles.note}>WITH {attendees.join(", ")}</p>}
      <div className={styles.fields}>
        <TextField type="date" label="Date" labelHidden title="Date" {...fieldsIn(form)("date")} />
        <TimeField entry={form.entry} />
      </div>
      <Outcome told={told} />
      <div className={styles.buttons}>
        {isVideoItem(item) && <WordButton onClick={() => onJoinVideoCall(item)}>● JOIN VIDEO CALL</WordButton>}
        <PortalButton type="submit" primary disabled={busy || !movedSpan(form)}>
          Move
        </PortalButton>
        <PortalButton small danger disabled={busy} onClick={() => send(() => cancelForHouse(item, appointmentsOnly))}>
          Cancel event
        </PortalButton>
        <WordButton quiet onClick={closeForm}>
          Close
        </WordButton>
      </div>
    </Card>
  );
}

/** Books for the House: an appointment, a call or days on which nobody may book. */
export function HouseAppointmentForm(props: HouseAppointmentFormProps) {
  const { form, kinds, appointmentsOnly } = props;
  const { send, busy, told } = useBooking(form, bookingRefused);
  const { entry, item } = form;
  // The return comes after the hook above, which must run whether or not there is an item.
  if (item) return <MoveForm {...props} item={item} />;
  const field = fieldsIn(form);
  const isBlock = isBlockEntry(entry);
  const isCall = entry.modality === VIDEO_CALL;
  // With kinds of only "viewing", the untouched default "meeting" is shown and booked as
  // "viewing". Any other kind that isn't offered stays as it is, and `ChoiceField` adds it to the
  // list. The entry itself isn't changed by this, so the request must be given `kind` and not
  // `entry.kind`.
  const offered = kinds.length > 0 ? kinds : ["meeting"];
  // Not every House books meetings.
  const kind = offered.includes(entry.kind) || entry.kind !== "meeting" ? entry.kind : (offered[0] ?? "");
  const hint = isBlock
    ? "Block title (optional — defaults to reason)"
    : isCall
      ? "Video call subject / briefing title"
      : "What is being booked?";
  const heading = isBlock ? "BLOCK DATE / OOO" : isCall ? "ARRANGE VIDEO CALL" : "BOOK";
  const span = houseSpan(entry);
  // A block may go without a title, anything else may not, and a title of spaces counts as none.
  // Without a span nothing can be sent.
  const isReady = span && (isBlock || entry.title.trim());
  // Picking the block kind from the list has to go through `chooseMode`: `isBlockEntry` reads the
  // modality, so changing the kind alone would leave the form an ordinary booking. A block of
  // whole days has no time fields, and unticking ALL DAY brings them back with a time and a length
  // filled in by `atATime`.
  return (
    <Card
      as="form"
      wide
      tone={isBlock ? "red" : "gold"}
      edge={isBlock ? "red" : "gold"}
      title={`${heading} — ${entry.date}`}
      onSubmit={whenReadable(() => {
        // `addOnce` needs the same span that was checked, since it looks for an entry with that
        // title and time when an earlier answer was lost. Calling `bookForHouse` directly could
        // book twice.
        if (isReady) send(() => addOnce(form, span, () => bookForHouse(entry, kind, appointmentsOnly)));
      })}
    >
      <ModeChoice entry={entry} />
      <div className={styles.fields}>
        <PlainField label={hint} {...field("title")} />
        {isBlock && <BlockFields form={form} reasons={REASONS} />}
        {!(isBlock && entry.allDay) && <TimeFields entry={entry} lengths={LENGTHS} />}
        {!isBlock && (
          <ChoiceField
            label="Kind"
            choices={offered}
            value={kind}
            onChange={({ target: { value } }) => (value === BLOCK ? chooseMode(BLOCK) : changeEntry({ kind: value }))}
          />
        )}
        <CallFields form={form} />
        <PlainField label="Invitee emails, comma separated (Google invites go out)" {...field("invitees")} />
        <PlainField label="Location (optional)" {...field("location")} />
        <PlainField label="Member ref (shows in their portal)" {...field("memberRef")} />
      </div>
      <Outcome told={told} />
      <div className={styles.buttons}>
        <PortalButton type="submit" primary disabled={busy || !isReady}>
          {isBlock ? "Block date" : isCall ? "Schedule video call" : "Book it"}
        </PortalButton>
        <WordButton quiet onClick={closeForm}>
          Close
        </WordButton>
      </div>
    </Card>
  );
}
