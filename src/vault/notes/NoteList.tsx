/*
 * Turns notes into a list of pressable rows, each with title, state, reminder, excerpt and a line
 * of facts. The notes are deferred, grown in steps from a first batch, and reduced by noteLine to
 * the values that a row shows. Rows and their open handler are memoised together: a handler that
 * changed with the notes would make each row draw again. A press therefore passes only an id, and
 * the note is looked up in a ref.
 */
import { memo, useCallback, useDeferredValue, useEffect, useMemo, useRef } from "react";
import { cutText } from "../../ui/formats/cutText";
import { formatIsoMinute } from "../../ui/formats/houseTime";
import { useGrowing } from "../../ui/lists/useGrowing";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { endlessWord } from "../../ui/styles/endlessWord";
import styles from "./NoteList.module.css";
import { wordsWithoutMarks } from "./noteMarkup";
import type { Note } from "./noteRequests";

const EXCERPT_LETTERS = 110;
/** More than a screen holds. */
const FIRST = 20;

interface NoteListProps {
  notes: readonly Note[];
  /** Leaves the notes' first words out. */
  compact: boolean;
  onOpen: (note: Note) => void;
}

/** Notes to choose from. Of a long list only those rows are drawn anew that show something else than before. */
export const NoteList = memo(function NoteList({ notes, compact, onOpen }: NoteListProps) {
  // Holds the latest notes for openRow, which can then stay the same function when the notes
  // change.
  const shown = useRef(notes);
  useEffect(() => {
    shown.current = notes;
  }, [notes]);
  const openRow = useCallback(
    (id: string) => {
      // Finds the note as it is at the press, not as it was when the row was drawn. An id that has
      // gone from the list by then opens nothing.
      const note = shown.current.find((each) => each.id === id);
      if (note) onOpen(note);
    },
    [onOpen],
  );
  // What the member types goes before the drawing of a long list.
  const drawn = useGrowing(useDeferredValue(notes), FIRST);
  const rows = useMemo(
    () => drawn.map((note) => <NoteRow key={note.id} {...noteLine(note, compact)} onOpen={openRow} />),
    [drawn, compact, openRow],
  );
  return <ul className={styles.list}>{rows}</ul>;
});

/**
 * Works out what a row shows. The row gets these values instead of the note, since memo compares
 * props one by one: a note that was read again as a new object with the same title still passes an
 * equal title.
 */
function noteLine(note: Note, compact: boolean) {
  const { client_id, asset_id, project_id, tags, updated_at, by_me, author } = note;
  const facts = [
    client_id && `client ${client_id}`,
    asset_id && `asset ${asset_id}`,
    project_id && `project ${project_id}`,
    ...tags.map((tag) => `#${tag}`),
    // One fact: its dot has blanks that no line breaks at.
    formatIsoMinute(updated_at, "\u00a0·\u00a0"),
    by_me ? "by you" : author && `by ${author}`,
  ];
  // A completed note says DONE even if it is also marked for follow-up; "" for state, reminder or
  // excerpt leaves that part of the row out.
  return {
    id: note.id,
    title: note.title,
    isPrivate: note.visibility === "private",
    state: note.completed ? "DONE" : note.follow_up ? "FOLLOW-UP" : "",
    reminder: formatIsoMinute(note.reminder_at),
    excerpt: compact ? "" : cutText(wordsWithoutMarks(note.body), EXCERPT_LETTERS),
    facts: factLine(facts),
  };
}

interface NoteRowProps extends ReturnType<typeof noteLine> {
  onOpen: (id: string) => void;
}

const NoteRow = memo(function NoteRow(row: NoteRowProps) {
  const { id, title, isPrivate, state, reminder, excerpt, facts, onOpen } = row;
  return (
    <li>
      <button type="button" className={styles.row} onClick={() => onOpen(id)}>
        <b className={endlessWord(title)}>
          {isPrivate ? (
            <span role="img" aria-label="Private" title="Only you can see this note">
              <SignGlyph sign="lock" size={11} />{" "}
            </span>
          ) : null}
          {title}
        </b>
        {state ? <span className={state === "DONE" ? styles.done : styles.due}>{state}</span> : null}
        {reminder ? (
          <small className={styles.figures}>
            <SignGlyph sign="clock" size={10} /> {reminder}
          </small>
        ) : null}
        {excerpt ? <small>{excerpt}</small> : null}
        <small className={styles.figures}>
          <FactLine>{facts}</FactLine>
        </small>
      </button>
    </li>
  );
});
