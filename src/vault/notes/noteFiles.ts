import { isUnsure, sendIntoList } from "../../session/actions/sendOnce";
import { keptValues } from "../../session/keptText/keptList";
import { readKeptText, sendingOf } from "../../session/keptText/useKeptText";
import { HouseRefusal } from "../../session/requests/askHouse";
import { editedOver } from "../../session/requests/sameFields";
import { sendToVault } from "../upload/sendToVault";
import type { EditedNote } from "./editedNote";
import { type Note, noteNow, searchNoteDocuments } from "./noteRequests";

const SENDING = "zq_note_file";

/** Files from the member's device, by the ids under which they are attached until they are filed. */
const files = keptValues<File | null>(null);

export function keepNoteFile(file: File): string {
  const id = `waiting ${file.name} ${crypto.randomUUID()}`;
  files.change(id, () => file);
  return id;
}

/** The name of an attached file that isn't filed yet; undefined for a document of the vault. */
export const waitingName = (id: string) => /^waiting (.+) [\da-f-]{36}$/s.exec(id)?.[1];

/** The vault has it, or may have it: no answer came. */
export const mayBeFiled = (id: string) => !waitingName(id) || readKeptText(sendingOf(SENDING)).includes(id.slice(-36));

/** Files it in the vault, for whoever sees its note by now, and answers its id there; "" when it can't be read any more. */
export async function fileNoteFile(waiting: string, note: EditedNote): Promise<string> {
  const file = files.read(waiting);
  // Its note outlasts the page, the file doesn't; and on the device it may have changed or gone.
  const begin = await new Response(file?.slice(0, 1)).text().catch(() => "");
  if (!file || !begin) return "";
  const { visibility } = editedOver<Note>((await noteNow(note.id)) ?? note, note, note.begun);
  const { id } = await sendIntoList(SENDING, waiting, {
    send: () => sendToVault(file, { visibility }),
    read: () => searchNoteDocuments(file.name),
    isIt: ({ title }) => title === file.name,
  }).catch((failure) => {
    if (isUnsure(failure)) throw failure;
    throw new Error(`UPLOAD ${failure instanceof HouseRefusal ? "REFUSED" : "FAILED"} · ${file.name}`);
  });
  return id;
}
