/*
 * Lists the desk's notes, latest first, beside a form that turns a rough thought into a note. The
 * form's three texts are kept with the book as one record: `shape` derives a title from the rough
 * text and streams the body in, and `file` adds the result to the notes and empties the form. The
 * title and the filing button appear only once there is a body, so a note begins with a draft.
 */
import { TextAreaField, TextField } from "../../../ui/fields/Field";
import { dateWriter } from "../../../ui/formats/houseTime";
import { Part } from "../../../ui/panels/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import type { DeskBook } from "../deskBook";
import { useBook, useWritten } from "../useBook";
import type { DraftRun } from "../useDraftRun";
import { draftDeskNote } from "./copilotDrafts";
import styles from "./office.module.css";
import { addNote } from "./officeActions";

/**
 * Names this form's run in the shared draft run, where a letter would use its own id.
 */
const NOTE = "note";
const LONGEST_TITLE = 44;
const NOTHING = { rough: "", title: "", body: "" };
const day = dateWriter("en-GB", { day: "2-digit", month: "short" });

/** What the desk wants to remember. */
export function DeskNotes({ book, draft }: { book: DeskBook; draft: DraftRun }) {
  const notes = useBook(book, (record) => record.notes);
  const [{ rough, title, body }, write] = useWritten(book, "note", NOTHING);
  // Merges into the latest record, so a title typed while the body is streaming in isn't
  // overwritten by the next piece of text.
  const change = (changes: Partial<typeof NOTHING>) => void write((now) => ({ ...now, ...changes }));
  // When a letter is being drafted instead, the button is disabled but keeps its usual label.
  const isDrafting = draft.running === NOTE;
  const shape = () => {
    // A thought of 60 characters gives its first 44 as the title, which can be changed later.
    // Emptying the body hides an earlier draft until the new text comes.
    change({ title: rough.slice(0, LONGEST_TITLE), body: "" });
    // The draft works from the rough text as it was at the click; later typing there doesn't reach
    // it.
    draft.start(NOTE, (signal) =>
      draftDeskNote(book.get(), rough, { signal, onText: (text) => change({ body: text }) }),
    );
  };
  const file = () => {
    addNote(book, title, body);
    // `NOTHING` has all three fields, so merging it clears the whole form. Filing is disabled
    // while a draft runs, so no streamed text can fill the body again afterwards.
    change(NOTHING);
  };
  return (
    <div className={styles.halves}>
      <Part title="Desk notes · institutional memory">
        {notes
          .toSorted((one, other) => other.ts - one.ts)
          .map((note) => (
            <article key={note.id} className={styles.entry}>
              <p className={styles.who}>
                {day(new Date(note.ts)).toUpperCase()}{" "}
                {note.dealRef ? <StatusChip tone="dim">{note.dealRef}</StatusChip> : null}
              </p>
              <h4>{note.title}</h4>
              <p className={styles.words}>{note.body}</p>
            </article>
          ))}
      </Part>
      <Part title="New note · the House drafts">
        <TextAreaField
          label="Rough thought"
          labelHidden
          rows={3}
          value={rough}
          placeholder='Rough thought — "seller on the Hyper is motivated, push timing" — the House shapes it'
          onChange={({ target }) => change({ rough: target.value })}
        />
        <div className={styles.acts}>
          <PortalButton disabled={!rough.trim() || draft.running !== ""} onClick={shape}>
            {isDrafting ? "Drafting…" : "Draft with the House"}
          </PortalButton>
        </div>
        {body ? (
          <>
            <TextField label="Title" value={title} onChange={({ target }) => change({ title: target.value })} />
            <p className={styles.words}>{body}</p>
            <div className={styles.acts}>
              <PortalButton primary disabled={draft.running !== ""} onClick={file}>
                File the note
              </PortalButton>
            </div>
          </>
        ) : null}
      </Part>
    </div>
  );
}
