import { Outcome } from "../../session/actions/Outcome";
import { firstText, isRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { TextField } from "../../ui/fields/Field";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { listingNoteTime } from "../actions/listingNotes";
import type { ListingNotes } from "../actions/useListingNotes";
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

/** What was noted on a property, and what is being written: both outlast a look at another tab. */
export function NotesTab({ record, own }: { record: ReplyRecord; own: ListingNotes }) {
  const { draft, write, save, busy, told } = own;
  const noted = own.notes.map((note) => ({ text: note.text, about: `SESSION NOTE · ${listingNoteTime(note)}` }));
  const notes = [...noted, ...recordNotes(record.notes)];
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
          onChange={({ target }) => write(target.value)}
        />
        <PortalButton disabled={busy} onClick={save}>
          {busy ? "Recording…" : "Record Note"}
        </PortalButton>
      </div>
      <Outcome told={told} />
    </ListingBlock>
  );
}
