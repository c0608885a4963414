import { mayKeepPrivate } from "../../session/firmPrivacy";
import { askHouse } from "../../session/requests/askHouse";
import { asText } from "../../session/requests/replyFields";
import { asId, record } from "../../session/requests/replyRecords";
import { formatIsoMinute } from "../../ui/formats/houseTime";
import { listingNotesKey, readStoredList, writeStoredList } from "../memberLists";

/** A member's private note on a home. It stays on this device until they sign out, and in their notes at the House. */
const readNote = record({ id: asId, text: asText, createdAt: asText });
export type ListingNote = ReturnType<typeof readNote>;

/** When a note was written, on the House's clock; it is stored in UTC without saying so. */
export const listingNoteTime = ({ createdAt }: ListingNote) => formatIsoMinute(`${createdAt.replace(" ", "T")}Z`);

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
  sendNote(`[${title} · ${ref}] ${text}`, { type: "listing", id: ref, label: title }).catch(() => {
    // It stays on this device.
  });
  return notes;
}

/** The member's colleagues don't see it, unless their firm keeps every note open. */
async function sendNote(body: string, link: object): Promise<void> {
  const isPrivate = await mayKeepPrivate();
  await askHouse("/notes", { body: { body, link, ...(isPrivate && { visibility: "private" }) }, mayBeEmpty: true });
}
