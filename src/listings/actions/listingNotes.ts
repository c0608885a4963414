import { mayKeepPrivate } from "../../session/firmPrivacy";
import { asText } from "../../session/requests/replyFields";
import { asId, record } from "../../session/requests/replyRecords";
import { formatIsoMinute } from "../../ui/formats/houseTime";
import { addNote } from "../../vault/notes/noteRequests";
import { listingNotesKey, readStoredList, writeStoredList } from "../memberLists";

/** A member's private note on a home. It shows there until they sign out, and stays in their notes at the House. */
const readNote = record({ id: asId, text: asText, createdAt: asText });
export type ListingNote = ReturnType<typeof readNote>;

/** Where the note is kept that is being written. */
export const listingNoteDraft = (ref: string) => `listing note ${ref}`;

/** When a note was written, on the House's clock; it is stored in UTC without saying so. */
export const listingNoteTime = ({ createdAt }: ListingNote) => formatIsoMinute(`${createdAt.replace(" ", "T")}Z`);

/** The newest first. */
export const listingNotes = (ref: string): ListingNote[] =>
  readStoredList(listingNotesKey(ref))
    .map(readNote)
    .filter(({ text }) => text);

/**
 * Gives the House a note, and then puts it before the others; another tab may have written some since. The member's
 * colleagues don't see it, unless their firm keeps every note open.
 */
export async function saveListingNote(ref: string, title: string, text: string): Promise<ListingNote[]> {
  const body = `[${title} · ${ref}] ${text}`;
  const link = { type: "listing", id: ref, label: title };
  const isPrivate = await mayKeepPrivate();
  await addNote(listingNoteDraft(ref), { body, link, ...(isPrivate && { visibility: "private" }) });
  const now = new Date();
  const note = { id: `N-${now.getTime()}`, text, createdAt: now.toISOString().slice(0, 16).replace("T", " ") };
  const notes = [note, ...listingNotes(ref)];
  writeStoredList(listingNotesKey(ref), notes);
  return notes;
}
