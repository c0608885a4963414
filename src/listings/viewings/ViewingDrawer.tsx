/*
 * Collects a date, a time slot, a format and notes, and sends them as a viewing request for one
 * home. The entry lives in `useEntry`, while `request.run` carries the sending, its busy state and
 * the words told afterwards. An accepted viewing goes up through `onRequested`. The reply is also
 * held against `viewings`, so that a request the House already had is told differently from a new
 * one.
 */
import { SelectField, TextField } from "../../ui/fields/Field";
import { useEntry } from "../../ui/fields/useEntry";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { BuyerStatus } from "../actions/BuyerStatus";
import { Drawer } from "../actions/Drawer";
import type { BuyerRequest } from "../actions/useBuyerRequest";
import { requestViewing, VIEWING_FORMATS, type ViewingRequest } from "./viewingRequests";
import { tomorrowInDubai, VIEWING_SLOTS } from "./viewingTimes";

interface ViewingDrawerProps {
  open: boolean;
  base: string;
  refId: string;
  title: string;
  request: BuyerRequest;
  /** The home's viewings; undefined until they are read. */
  viewings: readonly ViewingRequest[] | undefined;
  /** The House has this one now. */
  onRequested: (viewing: ViewingRequest) => void;
}

/** Where a member asks to see a home. */
export function ViewingDrawer({ open, base, refId, title, request, viewings, onRequested }: ViewingDrawerProps) {
  const { entry, field, clear } = useEntry(() => ({
    day: tomorrowInDubai(),
    slot: Object.keys(VIEWING_SLOTS)[0] ?? "",
    format: "in_person",
    notes: "",
  }));
  const send = () =>
    request.run(async () => {
      // An emptied date has to stop here: `buildViewingWindow` would quietly put tomorrow in its
      // place and ask for a day nobody chose.
      if (!entry.day) throw new Error("Choose a date for the viewing.");
      const viewing = await requestViewing(base, refId, entry);
      // Reached once the House has answered without a refusal, so a failed sending leaves the
      // instructions in the field for another try.
      clear("notes");
      if (viewing) onRequested(viewing);
      // Compares with the list as it stood when the form was rendered, before `onRequested` can
      // add to it. If VR-1 is listed and the reply is VR-1 with status "confirmed", the member is
      // pointed to its standing below. An unread list gives undefined, which counts as not new.
      const isNew = viewings?.every(({ id }) => id !== viewing?.id);
      if (viewing && !isNew && viewing.status !== "received") {
        return `The House has this request (${viewing.id}): see below how it stands.`;
      }
      return `Viewing request received${viewing ? ` (${viewing.id})` : ""} — pending House review and slot confirmation.`;
    });
  return (
    <Drawer open={open} caption={`BOOK A PRIVATE VIEWING · ${title}`} onSubmit={send}>
      <TextField label="Preferred viewing date" type="date" {...field("day")} />
      <SelectField
        label="Preferred time slot"
        options={Object.keys(VIEWING_SLOTS).map((each) => ({ value: each, label: each }))}
        {...field("slot")}
      />
      <SelectField label="Viewing format" options={VIEWING_FORMATS} {...field("format")} />
      <TextField
        label="Viewing instructions"
        labelHidden
        wordy
        placeholder="Viewing instructions, attendees, chauffeured pickup or gate pass notes…"
        {...field("notes")}
      />
      <PortalButton small type="submit" disabled={request.busy}>
        {request.busy ? "Scheduling…" : "Confirm Viewing Request"}
      </PortalButton>
      <BuyerStatus request={request} />
    </Drawer>
  );
}
