import { useEffect, useLayoutEffect, useRef } from "react";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { useHoldsWords } from "../../../ui/dialogs/heldWords";
import { useFocusBack } from "../../../ui/focus/useFocusBack";
import { WordButton } from "../../../ui/primitives/WordButton";
import type { CalendarItem } from "../records/calendarItem";
import type { HouseRights } from "../records/useHouseRights";
import styles from "./forms.module.css";
import { HouseAppointmentForm } from "./HouseAppointmentForm";
import { chooseForm, dropEmptyForm, isWritten, keepWriting, leaveForm, useOpenForm } from "./openForm";
import { PersonalItemForm } from "./PersonalItemForm";

interface BookingFormsProps {
  rights: HouseRights;
  onJoinVideoCall: (item: CalendarItem) => void;
}

/** The form that is open, if any: the House's, or the member's own. */
export function BookingForms({ rights, onJoinVideoCall }: BookingFormsProps) {
  const { form, asked, next } = useOpenForm();
  const area = useRef<HTMLDivElement>(null);
  useFocusBack(form !== undefined);
  useHoldsWords(form !== undefined && isWritten(form));
  // What is asked for takes the focus; a form that has waited for the member doesn't.
  const heard = useRef(asked);
  useEffect(() => {
    if (asked === heard.current) return;
    heard.current = asked;
    area.current?.querySelector<HTMLElement>("input, select")?.focus();
  }, [asked]);
  useLayoutEffect(() => {
    // One that the page was reloaded with holds nothing either.
    dropEmptyForm();
    return dropEmptyForm;
  }, []);
  const { house, kinds, appointmentsOnly } = rights;
  // Until the rights are known, nobody can say where an entry of the House is changed.
  if (!form || (form.item && form.isHouse && !house)) return null;
  const isHouse = form.isHouse && house;
  const inputs = { form, appointmentsOnly, onJoinVideoCall };
  return (
    <div ref={area} className={styles.area}>
      {next && (
        <ConfirmBox
          danger
          cancelLabel="Keep writing"
          confirmLabel="Discard"
          onConfirm={leaveForm}
          onCancel={keepWriting}
        >
          What you have written here isn't saved.
        </ConfirmBox>
      )}
      {house && !form.item && (
        <div className={styles.switch}>
          <WordButton aria-pressed={isHouse} onClick={() => chooseForm(true)}>
            House appointment
          </WordButton>
          <WordButton aria-pressed={!isHouse} onClick={() => chooseForm(false)}>
            Personal item
          </WordButton>
        </div>
      )}
      {isHouse ? (
        <HouseAppointmentForm key={form.item?.id} kinds={kinds} {...inputs} />
      ) : (
        <PersonalItemForm key={form.item?.id} {...inputs} />
      )}
    </div>
  );
}
