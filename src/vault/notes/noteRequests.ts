import { forgetSending, isUnsure, sendIntoList } from "../../session/actions/sendOnce";
import { keptValues } from "../../session/keptText/keptList";
import { changeKeptText, readKeptText, sendingOf } from "../../session/keptText/useKeptText";
import { askHouse, HouseRefusal } from "../../session/requests/askHouse";
import { asList, asRecord, asText, isRecord, parsedRecord, type ReplyRecord } from "../../session/requests/replyFields";
import { asCount, asId, asTrue, listOf, oneOf, record, textOf } from "../../session/requests/replyRecords";
import { bothEdited, editedOver, holdsAll, isSame } from "../../session/requests/sameFields";
import { isFiledAs } from "../sharedDocApi";
import { sendToVault } from "../upload/sendToVault";

/** The record that notes are about. */
export interface NoteLink {
  client_id?: string;
  asset_id?: string;
  project_id?: string;
}

export const readNote = record({
  id: asId,
  title: asText,
  /** In the mark-up of `noteMarkup.ts`. */
  body: asText,
  tags: listOf(asText),
  client_id: asId,
  asset_id: asId,
  project_id: asId,
  follow_up: asTrue,
  /** The follow-up is done. */
  completed: asTrue,
  document_ids: listOf(asId),
  /** A private note is seen by its author alone. */
  visibility: oneOf("firm", "private"),
  /** Such as "2026-12-24T10:00", "" without one. */
  reminder_at: (value) => asText(value).slice(0, 16),
  by_me: asTrue,
  author: textOf("created_by_name", "author"),
  updated_at: asText,
});
export type Note = ReturnType<typeof readNote>;

const readVersion = record({ version_no: asCount, title: asText, body: asText, ts: asText, edited_by: asText });
export type NoteVersion = ReturnType<typeof readVersion>;

const readLinkHit = record({ id: asId, label: asText });
const readDocument = record({ id: asId, title: textOf("title", "name") });
/** A document of the vault, as a note names it. */
export type NoteDocument = ReturnType<typeof readDocument>;

export type NoteFilter = "all" | "follow_up" | "completed";
export type NoteLinkKind = "client" | "asset" | "project";

/** Where the notes are that a panel shows. */
export function notesPath(search: string, filter: NoteFilter, link: NoteLink = {}): string {
  const asked = [
    ["q", search.trim()],
    ["client_id", link.client_id],
    ["asset_id", link.asset_id],
    ["project_id", link.project_id],
    [filter, filter === "all" ? "" : "true"],
  ];
  const given = asked.filter(([, value]) => value).map(([name, value = ""]) => `${name}=${encodeURIComponent(value)}`);
  return given.length > 0 ? `/notes?${given.join("&")}` : "/notes";
}

/** An entry without an id is none. */
async function askList<Entry extends { id: string }>(
  path: string,
  read: (value: unknown) => Entry,
  signal?: AbortSignal,
  otherwise?: string,
) {
  const entries = asList(await askHouse(path, { signal, otherwise })).map(read);
  return entries.filter(({ id }) => id);
}

export const loadNotes = (path: string, signal: AbortSignal): Promise<Note[]> =>
  askList(path, readNote, signal, "Your notes could not be read. Try again.");

/** What the member has written, as the House takes it. */
export type NoteWords = Omit<Note, "id" | "by_me" | "author" | "updated_at" | "visibility" | "reminder_at"> &
  Partial<Pick<Note, "visibility" | "reminder_at">>;

const allNotes = async () => asList(await askHouse("/notes")).map(readNote);

/** Writes a new note; `form` is the key under which its words are kept. */
export const addNote = <Reply = Note>(
  form: string,
  words: object,
  send: () => Promise<Reply | Note> = async () =>
    readNote(await askHouse("/notes", { body: words, confirms: ({ id }) => id })),
): Promise<Reply | Note> =>
  sendIntoList(form, words, { send, read: allNotes, isIt: (note) => note.by_me && holdsAll(note, words) });

/** What was edited here over what somebody else has changed since: of a text's lines, too, both have their own. */
function bothWords(now: NoteWords, words: NoteWords, begun: NoteWords): NoteWords {
  const [there = [], own = [], before = []] = [now, words, begun].map(({ body }) => body.split("\n"));
  return { ...editedOver(now, words, begun), body: bothEdited(there, own, before).join("\n") };
}

/**
 * Answers with the note's id; a new one has none yet. The House takes a note as a whole, and somebody else may have
 * changed it since it was `begun`.
 */
export async function saveNote(form: string, id: string, words: NoteWords, begun: NoteWords): Promise<string> {
  if (!id) return (await addNote(form, await withFilesFiled(words))).id;
  const place = sendingOf(form);
  const lost = parsedRecord(readKeptText(place));
  const there = (await allNotes()).find((note) => note.id === id);
  // The member's own words, whose answer was lost, are no colleague's.
  const isOwn = there && isSame(lost.begun, begun) && holdsAll(there, asRecord(lost.sent));
  const before = isOwn && isRecord(lost.before) ? readNote(lost.before) : there;
  const sent = before ? bothWords(before, words, begun) : words;
  if (words.document_ids.some(waitingName)) {
    // Others may write into the note until its files are filed: it is read again, and merged with what it says then.
    return saveNote(form, id, await withFilesFiled(words, sent.visibility), begun);
  }
  changeKeptText(place, JSON.stringify({ begun, before, sent }));
  const request = { method: "PATCH", body: sent, mayBeEmpty: true, confirms: ({ ok }: ReplyRecord) => ok !== false };
  await askHouse(`/notes/${encodeURIComponent(id)}`, request);
  forgetSending(form);
  return id;
}

export const NOTE_ASSIST_ACTIONS = [
  ["improve", "Improve wording"],
  ["rewrite", "Rewrite professionally"],
  ["summarise", "Summarise"],
  ["key_points", "Key points"],
  ["actions", "Action items"],
  ["followups", "Identify follow-ups"],
  ["reminder_date", "Suggest a reminder"],
  ["structure", "Structure rough notes"],
  ["client_summary", "Client follow-up summary"],
  ["record_summary", "Asset/project summary"],
  ["detect_links", "Detect related records"],
] as const;
export type NoteAssistAction = (typeof NOTE_ASSIST_ACTIONS)[number][0] | "suggest_tags";

/** What the assistant makes of a note; never nothing. */
export async function runNoteAssist(action: NoteAssistAction, { title, body }: Pick<Note, "title" | "body">) {
  const request = { body: { action, text: `${title}\n${body}` }, repeatable: true, otherwise: () => "unavailable" };
  const { suggestion } = asRecord(await askHouse("/notes/assist", request));
  if (!asText(suggestion).trim()) throw new Error("unavailable");
  return asText(suggestion);
}

const plainLine = (line = "") =>
  line
    .replace(/[*_#]/g, "")
    .replace(/[\s.:]+$/, "")
    .trim()
    .toLowerCase();

/** The assistant reads the title above the body, and may write it there again: it belongs there only where it stood. */
export function withoutTitle(suggestion: string, { title, body }: Pick<Note, "title" | "body">): string {
  const [first, ...rest] = suggestion.trimStart().split("\n");
  const words = rest.join("\n").replace(/^\s*\n/, "");
  const isRepeated = plainLine(first) === plainLine(title) && plainLine(body.split("\n", 1)[0]) !== plainLine(title);
  return isRepeated && words.trim() ? words : suggestion;
}

/** Null when the House shows none. */
export async function loadNoteVersions(id: string): Promise<NoteVersion[] | null> {
  const reply = await askHouse(`/notes/${encodeURIComponent(id)}/versions`).catch(() => null);
  return Array.isArray(reply) ? reply.map(readVersion) : null;
}

/** Null when the House doesn't bring it back. */
export async function restoreNote(id: string, version: number): Promise<Note | null> {
  const path = `/notes/${encodeURIComponent(id)}/restore/${version}`;
  const note = readNote(await askHouse(path, { method: "POST" }).catch(() => null));
  return note.id ? note : null;
}

export const searchNoteLinks = (kind: NoteLinkKind, query: string, signal: AbortSignal) =>
  askList(`/notes/link-search?kind=${kind}&q=${encodeURIComponent(query)}`, readLinkHit, signal);

const MOST_DOCUMENTS_FOUND = 8;

export const searchNoteDocuments = async (query: string, signal?: AbortSignal) =>
  (await askList(`/documents/search?q=${encodeURIComponent(query)}`, readDocument, signal)).slice(
    0,
    MOST_DOCUMENTS_FOUND,
  );

/** Files from the member's device, by the ids under which a note has them until it is saved. */
const files = keptValues<File | null>(null);

export function keepNoteFile(file: File): string {
  const id = `waiting ${file.name.normalize()} ${crypto.randomUUID()}`;
  files.change(id, () => file);
  return id;
}

/** The name of such a file; undefined for a document of the vault. */
export const waitingName = (id: string) => /^waiting (.+) [\da-f-]{36}$/s.exec(id)?.[1];

/** The id of an attached document in the vault, as soon as it is there. */
export const documentOf = (id: string) => readKeptText(id) || id;

/** The vault has it, or may have it: no answer came. */
export const mayBeFiled = (id: string) => !waitingName(documentOf(id)) || readKeptText(sendingOf(id)) !== "";

async function fileNoteFile(id: string, visibility: NoteWords["visibility"]): Promise<string> {
  const name = waitingName(id);
  if (!name) return id;
  const file = files.read(id);
  // Its note outlasts the page, the file doesn't; and on the device it may have changed or gone.
  const begin = await new Response(file?.slice(0, 1)).text().catch(() => "");
  if (!file || !begin) throw new Error(`${name} can't be read any more. Attach it again.`, { cause: id });
  const filed = await sendIntoList(id, name, {
    send: () => sendToVault(file, { visibility }),
    read: () => searchNoteDocuments(name),
    isIt: async (document) => document.title === name && (await isFiledAs(document.id, file)),
  }).catch((failure) => {
    if (isUnsure(failure)) throw failure;
    throw new Error(`UPLOAD ${failure instanceof HouseRefusal ? "REFUSED" : "FAILED"} · ${name}`);
  });
  changeKeptText(id, filed.id);
  return filed.id;
}

/** What a note says once its files are in the vault, for whoever sees the note. */
async function withFilesFiled(words: NoteWords, visibility = words.visibility): Promise<NoteWords> {
  const filed = words.document_ids.map((id) => fileNoteFile(id, visibility));
  return { ...words, document_ids: await Promise.all(filed) };
}
