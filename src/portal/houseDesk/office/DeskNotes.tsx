import { useState } from "react";
import { TextAreaField, TextField } from "../../../ui/Field";
import { dateWriter } from "../../../ui/houseTime";
import { Part } from "../../../ui/Part";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import type { DeskBook } from "../deskBook";
import { useBook } from "../useBook";
import { draftDeskNote } from "./copilotDrafts";
import styles from "./office.module.css";
import { addNote } from "./officeActions";
import type { DraftRun } from "./useDraftRun";

const NOTE = "note";
const LONGEST_TITLE = 44;
const day = dateWriter("en-GB", { day: "2-digit", month: "short" });

/** What the desk wants to remember. */
export function DeskNotes({ book, draft }: { book: DeskBook; draft: DraftRun }) {
  const notes = useBook(book, (record) => record.notes);
  const [rough, setRough] = useState("");
  const [shaped, setShaped] = useState({ title: "", body: "" });
  const isDrafting = draft.running === NOTE;
  const shape = () => {
    setShaped({ title: rough.slice(0, LONGEST_TITLE), body: "" });
    draft.start(NOTE, (signal) =>
      draftDeskNote(book.get(), rough, { signal, onText: (body) => setShaped((now) => ({ ...now, body })) }),
    );
  };
  const file = () => {
    addNote(book, shaped.title, shaped.body);
    setShaped({ title: "", body: "" });
    setRough("");
  };
  return (
    <div className={styles.halves}>
      <Part title="Desk notes · institutional memory">
        {notes
          .toSorted((one, other) => other.ts - one.ts)
          .map(({ id, title, body, ts, dealRef }) => (
            <article key={id} className={styles.entry}>
              <p className={styles.who}>
                {day(new Date(ts)).toUpperCase()} {dealRef ? <StatusChip tone="dim">{dealRef}</StatusChip> : null}
              </p>
              <h4>{title}</h4>
              <p className={styles.words}>{body}</p>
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
          onChange={({ target }) => setRough(target.value)}
        />
        <div className={styles.acts}>
          <PortalButton disabled={!rough.trim() || draft.running !== ""} onClick={shape}>
            {isDrafting ? "Drafting…" : "Draft with the House"}
          </PortalButton>
        </div>
        {shaped.body ? (
          <>
            <TextField
              label="Title"
              value={shaped.title}
              onChange={({ target }) => setShaped({ ...shaped, title: target.value })}
            />
            <p className={styles.words}>{shaped.body}</p>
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
