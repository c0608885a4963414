import { isUnsure, sendIntoList } from "../../session/actions/sendOnce";
import { keptValues } from "../../session/keptText/keptList";
import { HouseRefusal } from "../../session/requests/askHouse";
import { asText } from "../../session/requests/replyFields";
import { record } from "../../session/requests/replyRecords";
import { sendToVault } from "../upload/sendToVault";
import { type Note, searchNoteDocuments } from "./noteRequests";

export const readNoteFile = record({ key: asText, name: asText });
/** A file from the member's device, which is filed once its note is saved. */
export type NoteFile = ReturnType<typeof readNoteFile>;

/** A note is kept beyond the page, its files aren't. */
const files = keptValues<File | null>(null);

export function keepNoteFile(file: File): NoteFile {
  const key = crypto.randomUUID();
  files.change(key, () => file);
  return { key, name: file.name };
}

export const isFileHere = ({ key }: NoteFile) => files.read(key) !== null;

/** Files it in the vault, for whoever sees its note, and answers its id. */
export async function attachNoteFile({ key, name }: NoteFile, visibility: Note["visibility"]): Promise<string> {
  const file = files.read(key);
  if (!file) throw new Error(`${name} went with the page. Attach it again.`);
  const { id } = await sendIntoList("zq_note_file", key, {
    send: () => sendToVault(file, { visibility }),
    read: () => searchNoteDocuments(name),
    isIt: ({ title }) => title === name,
  }).catch((failure) => {
    if (isUnsure(failure)) throw failure;
    throw new Error(`UPLOAD ${failure instanceof HouseRefusal ? "REFUSED" : "FAILED"} · ${name}`);
  });
  files.change(key, () => null);
  return id;
}
