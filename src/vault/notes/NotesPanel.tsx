/*
 * Shows a searchable, filtered list of notes with an editor for the open one, whose copy is kept
 * as text outside the view. Saving and restoring share one slot in `underWay`, found by the same
 * key as the copy, so a view that comes back finds both the note and the running request. Each
 * request writes its result into the copy through `copy.change` with the `opening` it started
 * from, and has no effect on the copy once another note is open. When the request settles, the
 * slot is emptied and the list is loaded again.
 */
import { useCallback, useEffect, useState } from "react";
import { askFirmPrivacy } from "../../session/firmPrivacy";
import { keptValues, useKeptValue } from "../../session/keptText/keptList";
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { HouseRefusal } from "../../session/requests/askHouse";
import { failureText } from "../../session/requests/replyFailure";
import { asRecord } from "../../session/requests/replyFields";
import { exitAsksDuring, holdPage } from "../../shell/leaveReasons";
import { useHoldsWords } from "../../ui/dialogs/heldWords";
import { TextField } from "../../ui/fields/Field";
import { useRecordPanes } from "../../ui/lists/useOpenedRecord";
import { PanelHead } from "../../ui/panels/PanelHead";
import { WordButton } from "../../ui/primitives/WordButton";
import { detach, type EditedNote, editedNoteKey, noteWords, openedCopy, useEditedNote } from "./editedNote";
import { NoteEditor } from "./NoteEditor";
import { NoteList } from "./NoteList";
import styles from "./NotesPanel.module.css";
import {
  loadNotes,
  type Note,
  type NoteFilter,
  type NoteLink,
  notesPath,
  readNote,
  restoreNote,
  saveNote,
  waitingName,
} from "./noteRequests";

const FLASH_MS = 2400;
/**
 * The first of each pair goes into `notesPath` as the name of a query parameter set to "true";
 * "all" adds none.
 */
const FILTERS: readonly [NoteFilter, string][] = [
  ["all", "ALL"],
  ["follow_up", "FOLLOW-UP"],
  ["completed", "COMPLETED"],
];
/**
 * Its `id` is empty, which makes `saveNote` add a note instead of patching one. Sharing the
 * constant is fine, since `openedCopy` spreads it into a new object at every opening.
 */
const newNote = readNote({});

/** The save or restore of the note that is open, by its key: its view may go and come back meanwhile. */
const underWay = keptValues<Promise<void> | null>(null);

interface NotesPanelProps {
  /** Shows the notes on one record, to which new ones then belong. */
  link?: NoteLink;
  /** Leaves the notes' first words out of the list. */
  compact?: boolean;
}

/** The member's notes: the list of them, or the one that is open. */
export function NotesPanel({ link, compact = false }: NotesPanelProps) {
  const [search, setSearch] = useState("");
  const [filter, setFilter] = useState<NoteFilter>("all");
  const [flash, setFlash] = useState({ text: "" });
  // Searching " villa " under FOLLOW-UP beside client C1 gives
  // `/notes?q=villa&client_id=C1&follow_up=true`.
  const path = notesPath(search, filter, link);
  const notes = useLoaded(path, (signal) => loadNotes(path, signal), { keepsLast: true });
  const { reload } = notes;
  const key = editedNoteKey(link);
  const acting = useKeptValue(underWay, key);
  // A view that mounts during a request waits on the same promise. `finally` runs after a failure
  // too, and the comparison with `acting` keeps a late ending from clearing a newer request.
  useEffect(() => {
    void acting?.finally(() => {
      // Not when it ends: the member may have left their session by then, and come back to it later.
      underWay.change(key, (now) => (now === acting ? null : now));
      void reload();
    });
  }, [acting, key, reload]);
  const run = (act: () => Promise<void>) => {
    // One request at a time for each key: a press while another is under way is dropped, not
    // queued.
    if (!underWay.read(key)) underWay.change(key, () => exitAsksDuring(act));
  };
  const privacy = useLoaded("firm", askFirmPrivacy);
  const [kept, copy] = useEditedNote(link);
  const [openedHere, setOpenedHere] = useState("");
  // A note that was only read, in an earlier view, doesn't stand before the list.
  const note = kept && (kept.changes > 0 || kept.opening === openedHere) ? kept : null;
  // An untouched copy holds nothing back; one edit is enough.
  useHoldsWords(note !== null && note.changes > 0);
  const hasFiles = Boolean(note?.document_ids.some(waitingName));
  useEffect(() => (hasFiles ? holdPage("A note's files would have to be chosen again") : undefined), [hasFiles]);
  const { list, record } = useRecordPanes(note?.opening ?? null);

  // Every `tell` makes a new object, so the same text told twice starts the 2400 ms afresh.
  useEffect(() => {
    if (!flash.text) return;
    const timer = setTimeout(() => setFlash({ text: "" }), FLASH_MS);
    return () => clearTimeout(timer);
  }, [flash]);
  const tell = (text: string) => setFlash({ text });

  const openCopy = useCallback(
    (opened: Note) => {
      const fresh = openedCopy(opened);
      setOpenedHere(fresh.opening);
      copy.open(fresh);
    },
    [copy],
  );
  const save = (sent: EditedNote) =>
    run(async () => {
      // Goes through `change`, not `edit`: raising `changes` here would make the comparison after
      // saving take the message for the member's typing.
      const setUnsaved = (unsaved: string) => copy.change(sent.opening, () => ({ unsaved }));
      setUnsaved("");
      // The sent copy and its `begun` pass through the same link and firm answer, so neither
      // counts as an edit when `saveNote` compares them.
      const wordsOf = (note: EditedNote["begun"]) => noteWords(note, link, typeof privacy.answer === "boolean");
      try {
        // If the copy was sent at 3 changes and still has 3, it closes. At 5 it stays open, takes
        // the new id if it had none, and has the sent words as `begun`, so the next save merges
        // only later edits.
        const savedAs = await saveNote(key, sent.id, wordsOf(sent), wordsOf(sent.begun));
        // What the member has written meanwhile stays open, to be saved into the same note.
        copy.change(sent.opening, ({ id, by_me, changes }) =>
          changes === sent.changes ? null : { id: id || savedAs, by_me: by_me || !id, begun: sent },
        );
        tell(hasFiles ? "FILED TO THE VAULT — OCR RUNNING" : "SAVED");
      } catch (failure) {
        // A file that can't be read any more is the cause.
        copy.change(sent.opening, detach(asRecord(failure).cause));
        // Errors that aren't a `HouseRefusal`, such as a file that can't be read, get their text
        // from `failureText`. Of the refusals, only a 403 shows the House's own words.
        if (!(failure instanceof HouseRefusal)) setUnsaved(failureText(failure, "SAVE FAILED"));
        else if (failure.isUnanswered) setUnsaved("NO ANSWER — SAVE AGAIN");
        else setUnsaved(failure.status === 403 ? (failure.words || "NOT ALLOWED").toUpperCase() : "SAVE FAILED");
      }
    });
  const restore = (from: EditedNote, version: number) =>
    run(async () => {
      const restored = await restoreNote(from.id, version);
      // A refused restore leaves the copy as it is and flashes nothing.
      if (!restored) return;
      const fresh = openedCopy(restored);
      // Typing since the press makes the counts differ, and the empty update then keeps the
      // member's copy.
      copy.change(from.opening, ({ changes }) => (changes === from.changes ? fresh : {}));
      // The restored copy has 0 changes, so without this it would count as read in an earlier view
      // and disappear.
      setOpenedHere(fresh.opening);
      tell(`RESTORED v${version}`);
    });

  // The editor is keyed by `opening`: edits keep it mounted, while a restored copy gets a new one.
  // Leaving answers null, which empties the kept text.
  return (
    <section aria-label="Notes" className={styles.panel}>
      <p role="status" className={styles.flash}>
        {flash.text ? <span>{flash.text}</span> : null}
      </p>
      {note ? (
        <div ref={record}>
          <NoteEditor
            key={note.opening}
            note={note}
            edit={(update) => copy.edit(note.opening, update)}
            allowsPrivate={privacy.answer ?? null}
            busy={acting !== null}
            onFlash={tell}
            onSave={() => save(note)}
            onRestore={(version) => restore(note, version)}
            onLeave={() => copy.change(note.opening, () => null)}
          />
        </div>
      ) : null}
      <div ref={list}>
        <PanelHead title="Notes">
          <WordButton sign="plus" onClick={() => openCopy(newNote)}>
            NEW NOTE
          </WordButton>
        </PanelHead>
        <div className={styles.tools}>
          <TextField
            label="Search notes"
            labelHidden
            type="search"
            placeholder="Search notes…"
            value={search}
            onChange={({ target }) => setSearch(target.value)}
          />
          {FILTERS.map(([id, label]) => (
            <WordButton key={id} quiet aria-pressed={id === filter} onClick={() => setFilter(id)}>
              {label}
            </WordButton>
          ))}
        </div>
        <LoadedView
          loaded={notes}
          loadingText="Consulting the record…"
          empty={`No notes ${link ? "on this record " : ""}yet — + NEW NOTE starts the file.`}
        >
          {(answer) => <NoteList notes={answer} compact={compact} onOpen={openCopy} />}
        </LoadedView>
      </div>
    </section>
  );
}
