import { useMemo } from "react";
import { useKeptText } from "../../session/keptText/useKeptText";
import { asRecord, asText, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount } from "../../session/requests/replyRecords";
import { documentOf, type Note, type NoteLink, type NoteWords, readNote } from "./noteRequests";

/** A note as the member has it before them. */
interface NoteCopy extends Note {
  /** New for every opening: what was asked for before it doesn't land here. */
  opening: string;
  /** How often the member has changed it since; at 0 there is nothing to lose. */
  changes: number;
  /** Counts the bodies that took the place of the editor's own. */
  bodies: number;
  /** The texts of these fields, once the member has typed there. */
  tagsText?: string;
  reminderText?: string;
}

/** The copy of a note that the member works on. */
export interface EditedNote extends NoteCopy {
  /** The same as it was opened, or last saved: what differs was edited since. */
  begun: NoteCopy;
  /** Why the last press didn't save it, until the next one: without it the note would look as if it were saved. */
  unsaved: string;
}

/** A copy of a note to work on, as it is when the note is opened. */
export function openedCopy(note: Note): EditedNote {
  const opening = crypto.randomUUID();
  const begun = { ...note, opening, changes: 0, bodies: 0, tagsText: undefined, reminderText: undefined };
  return { ...begun, begun, unsaved: "" };
}

const typedText = (value: unknown) => (typeof value === "string" ? value : undefined);

const readCopy = (kept: ReplyRecord): NoteCopy => ({
  ...readNote(kept),
  opening: asText(kept.opening),
  changes: asCount(kept.changes),
  bodies: asCount(kept.bodies),
  tagsText: typedText(kept.tagsText),
  reminderText: typedText(kept.reminderText),
});

function readEditedNote(text: string): EditedNote | null {
  const kept = parsedRecord(text);
  if (!kept.opening) return null;
  return { ...readCopy(kept), begun: readCopy(asRecord(kept.begun)), unsaved: asText(kept.unsaved) };
}

type Update<Changes> = (note: EditedNote) => Changes;
/** Writes what the member has done into the open copy. */
export type EditNote = (update: Update<Partial<EditedNote>>) => void;

export const detach =
  (document: unknown): Update<Partial<EditedNote>> =>
  ({ document_ids }) => ({ document_ids: document_ids.filter((id) => id !== document) });

/** Where the note is kept that is open beside a list of notes. */
export const editedNoteKey = ({ client_id = "", asset_id = "", project_id = "" }: NoteLink = {}) =>
  ["zq_edited_note", client_id, asset_id, project_id].join(" ").trim();

/**
 * The note that is open beside a list of notes, and what can be done with it. It is kept as a text, so that it outlasts
 * the view, a reload, new terms and a new sign-in.
 */
export function useEditedNote(link?: NoteLink) {
  const [text, setText] = useKeptText(editedNoteKey(link));
  const note = useMemo(() => readEditedNote(text), [text]);
  const actions = useMemo(() => {
    /** Null closes it. Nothing happens once another note is open, or the same one again. */
    const change = (opening: string, update: Update<Partial<EditedNote> | null>) =>
      setText((kept) => {
        const now = readEditedNote(kept);
        if (now?.opening !== opening) return kept;
        const changed = update(now);
        return changed ? JSON.stringify({ ...now, ...changed }) : "";
      });
    return {
      change,
      edit: (opening: string, update: Update<Partial<EditedNote>>) =>
        change(opening, (now) => ({ ...update(now), changes: now.changes + 1 })),
      open: (opened: EditedNote) => setText(JSON.stringify(opened)),
    };
  }, [setText]);
  return [note, actions] as const;
}

const tagsIn = (text: string) =>
  text
    .split(",")
    .map((tag) => tag.trim())
    .filter(Boolean);

/** What is saved of the copy. A note written beside a record belongs to it, unless the member named another one. */
export function noteWords(note: NoteCopy, link: NoteLink = {}, hasFirm = false): NoteWords {
  const { title, body, tags, follow_up, completed, document_ids, visibility, tagsText, reminderText } = note;
  // A private note must not reach the firm because nobody could tell yet that there is one.
  const tellsVisibility = (!note.id || note.by_me) && (hasFirm || visibility === "private");
  return {
    title: title || "Untitled",
    body,
    tags: tagsIn(tagsText ?? tags.join(", ")),
    client_id: note.client_id || link.client_id || "",
    asset_id: note.asset_id || link.asset_id || "",
    project_id: note.project_id || link.project_id || "",
    follow_up,
    completed,
    document_ids: document_ids.map(documentOf),
    ...(tellsVisibility && { visibility }),
    ...(reminderText !== undefined && { reminder_at: reminderText }),
  };
}
