/*
 * Makes the office's changes to the book: mail, notes, tasks and messages to clients. Each change
 * builds new arrays and objects from the present record and returns only the part it replaces.
 * Sending mail and adding a note also leave a short entry through `note`.
 */
import { freshId } from "../../state/ledger";
import type { BookRecord } from "../bookRecords";
import { type DeskBook, note } from "../deskBook";
import { DESK_OFFICER, DESK_OFFICER_NAME } from "../seedStore";

const LONGEST_SUBJECT = 44;
const LONGEST_TITLE = 50;

interface Letter {
  to: string;
  subject: string;
  body: string;
  dealRef: string | null;
}

export function sendMail(book: DeskBook, letter: Letter): void {
  // The id and time come after the spread, so the letter can't bring its own.
  book.change(({ mail }) => ({
    mail: { ...mail, outbox: [...mail.outbox, { ...letter, id: `MO-${freshId(4)}`, ts: Date.now() }] },
  }));
  // Only this entry is cut, to 44 characters of the subject; the outbox keeps it whole.
  note(book, DESK_OFFICER, "mail.sent", `→ ${letter.to} · ${letter.subject.slice(0, LONGEST_SUBJECT)}`);
}

/**
 * Marking a letter twice changes nothing more, and an unknown id matches none.
 */
export const markMailRead = (book: DeskBook, id: string): void =>
  book.change(({ mail }) => ({
    mail: { ...mail, inbox: mail.inbox.map((each) => (each.id === id ? { ...each, read: true } : each)) },
  }));

export function addNote(book: DeskBook, title: string, body: string, dealRef: string | null = null): void {
  book.change(({ notes }) => ({ notes: [...notes, { id: `N-${freshId(4)}`, title, body, ts: Date.now(), dealRef }] }));
  note(book, DESK_OFFICER, "note.added", title.slice(0, LONGEST_TITLE));
}

type Task = BookRecord["tasks"][number];

export const addTask = (book: DeskBook, text: string, pri: Task["pri"] = "med"): void =>
  book.change(({ tasks }) => ({ tasks: [...tasks, { id: `TK-${freshId(4)}`, text, done: false, pri }] }));

/**
 * Flips the task as the book has it now, so a second call undoes the first.
 */
export const toggleTask = (book: DeskBook, id: string): void =>
  book.change(({ tasks }) => ({ tasks: tasks.map((task) => (task.id === id ? { ...task, done: !task.done } : task)) }));

/** Writes to a client as a named human; the ledger has it from the line itself. */
export function writeToClient(book: DeskBook, threadId: string, text: string): void {
  book.messagesOf(threadId).append({ who: "staff", text, staffName: `${DESK_OFFICER_NAME} · The Desk` });
  // `unread` goes up with the desk's own message, so it counts what waits for the client, not for
  // the desk.
  book.change(({ threads }) => ({
    threads: threads.map((thread) => (thread.id === threadId ? { ...thread, unread: thread.unread + 1 } : thread)),
  }));
}
