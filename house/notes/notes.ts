/*
 * Keeps the notes and the rules for them: how a request's values are read, who may read a note,
 * when a version is added and how follow-ups are grouped. Callers read a request with
 * `readNoteChange` and `readNoteVisibility`, then pass the result to `createNote` or `changeNote`,
 * which stamp the time and keep the versions. `changeNote` doesn't check access itself, so the
 * note must come from `requireNote`. Searches and reminders both go through `findNotes` and so
 * through the same rule for reading.
 */
import { asList, asText, type ReplyRecord } from "../../src/session/requests/replyFields";
import { houseDayAndTime } from "../../src/ui/formats/houseTime";
import { allowsPrivate, type Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { SignedIn } from "../sessions";
import { isoNow, type Store } from "../store";

const MOST_DOCUMENTS = 10;

/** A note's words after one of its saves. */
interface NoteVersion {
  /**
   * Counts from 1.
   */
  version_no: number;
  title: string;
  body: string;
  /**
   * The note's `updated_at` at the save that made this version.
   */
  ts: string;
  edited_by: string;
}

export interface Note {
  title: string;
  body: string;
  tags: string[];
  /** What the note is about; "" for nothing of that kind. */
  client_id: string;
  asset_id: string;
  project_id: string;
  follow_up: boolean;
  completed: boolean;
  document_ids: string[];
  visibility: "firm" | "private";
  /** Such as "2026-12-24T10:00", "" without one. */
  reminder_at: string;
  /**
   * The author's firm, "" without one; a note without a firm is read by its author alone.
   */
  org_id: string;
  created_by_name: string;
  updated_at: string;
  /** The oldest first. */
  versions: NoteVersion[];
}

type ReminderGroup = "overdue" | "today" | "upcoming" | "suggested" | "completed";

const notes = jsonRecords<Note>("note");

/**
 * Turns a list's items into texts and drops the empty ones.
 */
const texts = (value: unknown) => asList(value).map(asText).filter(Boolean);

function readReminder(value: unknown): string {
  const text = asText(value).trim();
  // A day alone gets 09:00, and whatever follows the minutes is cut: "2026-12-24 10:00:30" becomes
  // "2026-12-24T10:00".
  const [, day, time = "09:00"] = /^(\d{4}-\d{2}-\d{2})(?:[T ](\d{2}:\d{2}).*)?$/.exec(text) ?? [];
  // Empty text passes and clears the reminder. Parsing catches what the pattern lets through, such
  // as month 13.
  if (text && !(day && Number.isFinite(Date.parse(`${day}T${time}Z`)))) {
    throw new Refusal(400, "Write a reminder as 2026-12-24T10:00.");
  }
  return day ? `${day}T${time}` : "";
}

/**
 * The members that a request may set directly. Visibility isn't among them because it depends on
 * the seat, and a member without a reader is ignored.
 */
const readers = {
  title: (value: unknown) => asText(value).trim() || "Untitled",
  body: asText,
  tags: texts,
  client_id: asText,
  asset_id: asText,
  project_id: asText,
  // Only the boolean counts; the text "true" reads as false.
  follow_up: (value: unknown) => value === true,
  completed: (value: unknown) => value === true,
  document_ids: (value: unknown) => texts(value).slice(0, MOST_DOCUMENTS),
  reminder_at: readReminder,
} satisfies Partial<Record<keyof Note, (value: unknown) => unknown>>;

/** What a request says about a note; what it leaves out stays. */
export const readNoteChange = (given: ReplyRecord): Partial<Note> =>
  Object.fromEntries(
    Object.entries(readers)
      .filter(([member]) => given[member] !== undefined)
      .map(([member, read]) => [member, read(given[member])]),
  );

/**
 * The author reads the note whatever its visibility. The check for "" keeps members without a firm
 * from sharing notes as if they had one in common.
 */
const mayRead = (note: Kept<Note>, { account_id, org_id }: Seat) =>
  note.account_id === account_id || (note.visibility === "firm" && note.org_id !== "" && note.org_id === org_id);

export function requireNote(store: Store, seat: Seat, id: string): Kept<Note> {
  const note = notes.require(store, id);
  // Answers 404 and not 403, so the reply doesn't give away that the note exists.
  if (!mayRead(note, seat)) throw new Refusal(404, "That note is no longer there.");
  return note;
}

/** The notes that a seat may read and that hold every word of a search, the last changed first. */
export function findNotes(store: Store, seat: Seat, query = ""): Kept<Note>[] {
  // An empty query leaves no words, and then every readable note matches.
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  return notes
    .all(store)
    .filter((note) => mayRead(note, seat))
    .filter(({ title, body, tags }) => {
      // The words may lie apart: one in the title and another in a tag find the note together.
      const text = [title, body, ...tags].join(" ").toLowerCase();
      return words.every((word) => text.includes(word));
    })
    .sort((one, other) => other.updated_at.localeCompare(one.updated_at));
}

/** Adds a version when a note's words have changed. */
function withVersion(note: Note, { member }: Pick<SignedIn, "member">): NoteVersion[] {
  // Expects the note as it will be stored, with its new words and time but still its old versions.
  const { title, body, updated_at, versions } = note;
  const latest = versions.at(-1);
  // A new note has no latest version, so its first words are always kept as version 1.
  if (latest?.title === title && latest.body === body) return versions;
  return [...versions, { version_no: versions.length + 1, title, body, ts: updated_at, edited_by: member.name }];
}

type Author = Pick<SignedIn, "seat" | "member">;

export function createNote(store: Store, author: Author, given: Partial<Note>): Kept<Note> {
  const { account_id, org_id } = author.seat;
  // `given` comes last and replaces the defaults that it names.
  const note: Note = {
    title: "Untitled",
    body: "",
    tags: [],
    client_id: "",
    asset_id: "",
    project_id: "",
    follow_up: false,
    completed: false,
    document_ids: [],
    visibility: "firm",
    reminder_at: "",
    org_id,
    created_by_name: author.member.name,
    updated_at: isoNow(),
    versions: [],
    ...given,
  };
  // The versions are worked out from the finished note, after defaults and request are merged.
  return notes.create(store, { ...note, account_id, versions: withVersion(note, author) });
}

export function changeNote(store: Store, editor: Author, note: Kept<Note>, given: Partial<Note>): Kept<Note> {
  // The time is renewed even when the words stay the same, so ticking a note off also moves it to
  // the top of `findNotes`.
  const changed = { ...note, updated_at: isoNow(), ...given };
  return notes.change(store, note.id, { ...changed, versions: withVersion(changed, editor) });
}

/** Who sees a note from now on, as far as its member and their firm allow it. */
export function readNoteVisibility(
  store: Store,
  { account_id, org_id }: Seat,
  given: unknown,
  note?: Kept<Note>,
): Pick<Note, "visibility"> | undefined {
  // Anything else, a missing value included, changes nothing.
  if (given !== "firm" && given !== "private") return undefined;
  // Has to come before the check of the author: a colleague who sends the note back with its
  // visibility unchanged isn't refused.
  if (given === note?.visibility) return undefined;
  if (note && note.account_id !== account_id) {
    throw new Refusal(403, "Only the member who wrote this note can change who sees it.");
  }
  // The firm's setting binds only members who have a firm.
  if (given === "private" && org_id && !allowsPrivate(store, org_id)) {
    throw new Refusal(403, "Private notes are off for your firm.");
  }
  return { visibility: given };
}

/** The follow-ups of a seat's notes by when they are due on the House's clock, the earliest first. */
export function remindersOf(store: Store, seat: Seat): Record<ReminderGroup, Kept<Note>[]> {
  const groups: Record<ReminderGroup, Kept<Note>[]> = {
    overdue: [],
    today: [],
    upcoming: [],
    suggested: [],
    completed: [],
  };
  // Days are compared as texts, which works because year, month and day stand in that order with
  // fixed lengths.
  const { day: today } = houseDayAndTime(new Date());
  for (const note of findNotes(store, seat)) {
    const day = note.reminder_at.slice(0, 10);
    // A date alone makes a note a follow-up; without date and mark it is in no group, even when
    // completed.
    if (!day && !note.follow_up) continue;
    // Asked first, so a completed note doesn't turn up as overdue.
    if (note.completed) groups.completed.push(note);
    else if (!day) groups.suggested.push(note);
    else if (day < today) groups.overdue.push(note);
    else groups[day === today ? "today" : "upcoming"].push(note);
  }
  // The suggested and completed groups keep the order of `findNotes`, the last changed first.
  for (const due of [groups.overdue, groups.today, groups.upcoming]) {
    due.sort((one, other) => one.reminder_at.localeCompare(other.reminder_at));
  }
  return groups;
}
