import { useState } from "react";
import { useKeptText } from "../../session/keptText/useKeptText";
import { TextField } from "../../ui/fields/Field";
import { NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { Drawer } from "./Drawer";
import styles from "./ListingActionCenter.module.css";
import { type ListingNote, listingNoteTime } from "./listingNotes";

interface NotesDrawerProps {
  open: boolean;
  refId: string;
  title: string;
  notes: readonly ListingNote[];
  onSave: (text: string) => void;
}

/** What a member keeps to themselves about a home. */
export function NotesDrawer({ open, refId, title, notes, onSave }: NotesDrawerProps) {
  const [draft, setDraft] = useKeptText(`listing note ${refId}`);
  const [saved, setSaved] = useState(false);
  const save = () => {
    const text = draft.trim();
    if (!text) return;
    onSave(text);
    setDraft("");
    setSaved(true);
  };
  return (
    <Drawer open={open} caption={`PERSONAL PROPERTY NOTES · ${title}`} onSubmit={save}>
      <TextField
        label="Personal property note"
        labelHidden
        placeholder="Record private underwriting notes, family feedback, or yield observations…"
        value={draft}
        onChange={(event) => {
          setSaved(false);
          setDraft(event.target.value);
        }}
      />
      <PortalButton small type="submit">
        Save Note
      </PortalButton>
      <NoticeStrip>{saved ? "Note saved to property dossier." : null}</NoticeStrip>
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
