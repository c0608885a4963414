import { useState } from "react";
import { firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { useHoldsWords } from "../../ui/dialogs/heldWords";
import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { ListingBlock } from "../ListingBlock";
import styles from "./PropertyDossierShell.module.css";

interface DossierNote {
  text: string;
  /** Who wrote it, and when. */
  about: string;
}

/** The notes that come with the record, whatever form they have. */
function recordNotes(notes: unknown): DossierNote[] {
  return (Array.isArray(notes) ? notes : [notes]).flatMap((note) => {
    const given = isRecord(note) ? note : { text: note };
    const text = firstText(given, "note", "text", "body").trim();
    const about = [firstText(given, "author", "by_who"), firstText(given, "created", "ts")].filter(Boolean);
    return text ? [{ text, about: about.join(" · ") }] : [];
  });
}

/** What is noted while the dossier is open, and what is being written: both outlast a look at another tab. */
export function useSessionNotes(record: ReplyRecord, onAddNote?: (note: string, record: ReplyRecord) => void) {
  const [draft, setDraft] = useState("");
  const [session, setSession] = useState<readonly DossierNote[]>([]);
  useHoldsWords(draft.trim() !== "");

  const add = () => {
    const text = draft.trim();
    if (!text) return;
    onAddNote?.(text, record);
    const time = new Date().toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
    setSession([{ text, about: `SESSION NOTE · ${time}` }, ...session]);
    setDraft("");
  };
  return { draft, setDraft, add, notes: [...session, ...recordNotes(record.notes)] };
}

/** What was noted on a property. */
export function NotesTab({ draft, setDraft, add, notes }: ReturnType<typeof useSessionNotes>) {
  return (
    <ListingBlock heading="DOSSIER NOTES">
      {notes.length === 0 ? <p className={styles.notice}>No notes recorded on this property yet.</p> : null}
      {notes.length > 0 ? (
        <ul className={styles.notes}>
          {notes.map(({ text, about }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: notes have no ids, and new ones are put before the others
            <li key={notes.length - at}>
              {text}
              {about ? <small>{about}</small> : null}
            </li>
          ))}
        </ul>
      ) : null}
      <div className={styles.writing}>
        <TextField
          label="Note"
          labelHidden
          placeholder="Add workspace note on this property..."
          value={draft}
          onChange={({ target }) => setDraft(target.value)}
        />
        <PortalButton onClick={add}>Record Note</PortalButton>
      </div>
    </ListingBlock>
  );
}
