import { useState } from "react";
import { Dialog } from "../../ui/Dialog";
import { HeldWords } from "../../ui/heldWords";
import { CalendarView } from "./CalendarView";
import { dropForm } from "./forms/openForm";

interface HouseCalendarProps {
  /** It fills its place; without this it lies above the page. */
  embedded?: boolean;
  onClose?: () => void;
}

/** The member's calendar: the House's appointments, their own entries, blocked days and calls. */
export function HouseCalendar({ embedded = false, onClose }: HouseCalendarProps) {
  const [isWritten, setWritten] = useState(false);
  if (embedded) return <CalendarView embedded />;
  const close = () => {
    dropForm();
    onClose?.();
  };
  return (
    <Dialog label="Your calendar" width={980} unsaved={isWritten} onClose={close}>
      <HeldWords value={setWritten}>
        {/* A call would lie underneath. What is typed waits for the member. */}
        <CalendarView onJoin={onClose} />
      </HeldWords>
    </Dialog>
  );
}
