import { useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { useKeptText } from "../../session/keptText/useKeptText";
import { listingNoteDraft, listingNotes, saveListingNote } from "./listingNotes";

/** The member's notes on a home, and the one being written, which stays in its field until the House has it. */
export function useListingNotes(ref: string, title: string) {
  const [draft, setDraft, clearDraft] = useKeptText(listingNoteDraft(ref));
  const [notes, setNotes] = useState(() => listingNotes(ref));
  const { run, busy, told, clear } = useAction();
  return {
    draft,
    notes,
    busy,
    told,
    write: (words: string) => {
      clear();
      setDraft(words);
    },
    save: () => {
      const text = draft.trim();
      if (!text) return;
      run(async () => {
        setNotes(await saveListingNote(ref, title, text));
        clearDraft();
        return "Note saved to property dossier.";
      }, "The note could not be saved. Please try again.");
    },
  };
}

export type ListingNotes = ReturnType<typeof useListingNotes>;
