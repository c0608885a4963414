import { useState } from "react";
import { SelectField, TextField } from "../../ui/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { BuyerStatus } from "../actions/BuyerStatus";
import { Drawer } from "../actions/Drawer";
import type { BuyerRequest } from "../actions/useBuyerRequest";
import { requestViewing, VIEWING_FORMATS, type ViewingRequest } from "./viewingRequests";
import { VIEWING_SLOTS } from "./viewingTimes";

interface ViewingDrawerProps {
  open: boolean;
  base: string;
  refId: string;
  title: string;
  request: BuyerRequest;
  onRequested: (viewing: ViewingRequest | null) => void;
}

/** Where a member asks to see a home. */
export function ViewingDrawer({ open, base, refId, title, request, onRequested }: ViewingDrawerProps) {
  const [day, setDay] = useState("");
  const [slot, setSlot] = useState(Object.keys(VIEWING_SLOTS)[0] ?? "");
  const [format, setFormat] = useState("in_person");
  const [notes, setNotes] = useState("");
  const send = () =>
    request.run(async () => {
      const viewing = await requestViewing(base, refId, { day, slot, format, notes });
      setNotes("");
      onRequested(viewing);
      return `Viewing request received${viewing ? ` (${viewing.id})` : ""} — pending House review and slot confirmation.`;
    });
  return (
    <Drawer open={open} caption={`BOOK A PRIVATE VIEWING · ${title}`} onSubmit={send}>
      <TextField
        label="Preferred viewing date"
        type="date"
        value={day}
        onChange={(event) => setDay(event.target.value)}
      />
      <SelectField
        label="Preferred time slot"
        options={Object.keys(VIEWING_SLOTS).map((each) => ({ value: each, label: each }))}
        value={slot}
        onChange={(event) => setSlot(event.target.value)}
      />
      <SelectField
        label="Viewing format"
        options={VIEWING_FORMATS}
        value={format}
        onChange={(event) => setFormat(event.target.value)}
      />
      <TextField
        label="Viewing instructions"
        labelHidden
        wordy
        placeholder="Viewing instructions, attendees, chauffeured pickup or gate pass notes…"
        value={notes}
        onChange={(event) => setNotes(event.target.value)}
      />
      <PortalButton small type="submit" disabled={request.busy}>
        {request.busy ? "Scheduling…" : "Confirm Viewing Request"}
      </PortalButton>
      <BuyerStatus request={request} />
    </Drawer>
  );
}
