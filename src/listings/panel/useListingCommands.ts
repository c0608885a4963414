import { useState } from "react";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { useHouseEvent } from "../../shell/useHouseEvent";
import {
  isDossierSection,
  isListingAction,
  type ListingActionKey,
  type ListingDossierSection,
} from "../listingCommands";

export interface OpenedListing {
  /** Its reference. */
  id: string;
  section?: ListingDossierSection;
  /** One of its requests, begun. */
  action?: ListingActionKey;
}

interface CommandInputs {
  /** Counts every asking for the panel; what was told before is gone then. */
  seq: number;
  /** What the House has found for the name that the panel is opened for. */
  resolved?: ReplyRecord;
  opened: OpenedListing | null;
  /** Whose floor plans and photographs are shown while none is open. */
  first: string | undefined;
  /** The one that a request is for then. Of several the member opens theirs. */
  only: string | undefined;
  open: (listing: OpenedListing) => void;
  close: () => void;
  searchFor: (words: string) => void;
  compare: () => void;
}

/** What there is to say of a name that no home has; "" where one was found, or nobody could look. */
const missing = ({ status, query }: ReplyRecord) =>
  status === "none" && asText(query) ? `No authorised listing matches '${query}' in Qent Inventory.` : "";

/** Follows what the conversation says of a single listing. Answers what there is to tell the member about it. */
export function useListingCommands(inputs: CommandInputs) {
  const { seq, resolved = {}, opened, first, only, open, close, searchFor, compare } = inputs;
  const [told, setTold] = useState({ text: "", seq: -1 });
  const tell = (text: string) => setTold({ text, seq });

  useHouseEvent("zq:clear-active-context", () => tell(""));
  useHouseEvent("zq:listings-chat-filter", () => tell(""));
  useHouseEvent("zq:entity-resolved", (detail) => {
    if (detail.kind !== "property") return;
    const query = asText(detail.query);
    const match = asRecord(detail.match);
    const id = asText(match.ref) || asText(match.id);
    if (detail.status === "single" && id) {
      tell("");
      open({ id });
    } else if (detail.status === "multiple") {
      tell("");
      close();
      if (query) searchFor(query);
    } else if (missing(detail)) {
      close();
      tell(missing(detail));
    }
  });
  useHouseEvent("zq:listings-detail-command", ({ section, action, ref }) => {
    const wish = section || action || "";
    if (wish === "compare") compare();
    // An open listing hears these itself, and begins with them while its view is still on the way.
    const id = opened?.id ?? (ref || (isListingAction(wish) ? only : first));
    if (!id) return;
    if (isDossierSection(wish)) open({ ...opened, id, section: wish });
    if (isListingAction(wish)) {
      open({ ...opened, id, action: wish, ...(wish === "request_documents" && { section: "floor_plans" }) });
    }
  });

  return { notice: told.seq === seq ? told.text : missing(resolved), dismiss: () => tell("") };
}
