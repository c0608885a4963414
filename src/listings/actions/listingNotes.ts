import { askHouse } from "../../session/askHouse";
import { asText } from "../../session/replyFields";
import { asId, record } from "../../session/replyRecords";
import { listingNotesKey, readStoredList, writeStoredList } from "../memberLists";

/** A member's private note on a home. It stays on this device until they sign out, and in their notes at the House. */
const readNote = record({ id: asId, text: asText, createdAt: asText });
export type ListingNote = ReturnType<typeof readNote>;

/** The newest first. */
export const listingNotes = (ref: string): ListingNote[] =>
  readStoredList(listingNotesKey(ref))
    .map(readNote)
    .filter(({ text }) => text);

/** Puts a note before the others; another tab may have written some since. */
export function saveListingNote(ref: string, title: string, text: string): ListingNote[] {
  const now = new Date();
  const note = { id: `N-${now.getTime()}`, text, createdAt: now.toISOString().slice(0, 16).replace("T", " ") };
  const notes = [note, ...listingNotes(ref)];
  writeStoredList(listingNotesKey(ref), notes);
  askHouse("/notes", {
    body: { body: `[${title} · ${ref}] ${text}`, link: { type: "listing", id: ref, label: title } },
    mayBeEmpty: true,
  }).catch(() => {
    // It stays on this device.
  });
  return notes;
}
