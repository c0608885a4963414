/*
 * Shows a member's notes on a home below a field for writing another. It keeps no state: the
 * draft, the busy flag, the outcome and the list come in as props, and typing and submitting go
 * back out through write and save.
 */
import { Outcome } from "../../session/actions/Outcome";
import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { Drawer } from "./Drawer";
import styles from "./ListingActionCenter.module.css";
import { listingNoteTime } from "./listingNotes";
import type { ListingNotes } from "./useListingNotes";

/**
 * Extends the notes hook's type so that the caller can spread the hook's result and add just open
 * and title.
 */
interface NotesDrawerProps extends ListingNotes {
  open: boolean;
  title: string;
}

/** What a member keeps to themselves about a home. */
export function NotesDrawer({ open, title, draft, notes, busy, told, write, save }: NotesDrawerProps) {
  return (
    <Drawer open={open} caption={`PERSONAL PROPERTY NOTES · ${title}`} onSubmit={save}>
      <TextField
        label="Personal property note"
        labelHidden
        placeholder="Record private underwriting notes, family feedback, or yield observations…"
        value={draft}
        onChange={({ target }) => write(target.value)}
      />
      <PortalButton small type="submit" disabled={busy}>
        {busy ? "Saving…" : "Save Note"}
      </PortalButton>
      <Outcome told={told} />
      <ul className={styles.notes}>
        {notes.map((note) => (
          <li key={note.id}>
            <p>{note.text}</p>
            <span className={styles.label}>{listingNoteTime(note)}</span>
          </li>
        ))}
      </ul>
    </Drawer>
  );
}
