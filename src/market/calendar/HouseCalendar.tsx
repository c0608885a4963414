import { useState } from "react";
import { Dialog } from "../../ui/dialogs/Dialog";
import { HeldWords } from "../../ui/dialogs/heldWords";
import { CalendarView } from "./CalendarView";
import { dropForm } from "./forms/openForm";

/** The member's calendar above the page, for a place that has no view for it. */
export function HouseCalendar({ onClose }: { onClose: () => void }) {
  const [isWritten, setWritten] = useState(false);
  const close = () => {
    dropForm();
    onClose();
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
