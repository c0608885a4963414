import { findMember, portalOf, type Seat } from "../accounts";
import { jsonRecords, type Kept } from "../jsonRecords";
import { Refusal } from "../refusal";
import type { Store } from "../store";

interface Sender {
  name: string;
  address: string;
}

interface LetterFile {
  id: string;
  name: string;
  size: number;
  mime: string;
  /** "" for one that only the mailbox itself can hand out. */
  file_id: string;
}

/** A letter in the business mailbox of one of the House's own people. */
export interface BusinessLetter {
  folder: FolderId;
  thread: string;
  from: Sender;
  to: string[];
  cc: string[];
  subject: string;
  body: string;
  bodyHtml?: string;
  delivery_status?: string;
  unread: boolean;
  files: LetterFile[];
  /** Names a letter that was written in the terminal, so that it goes out once. */
  request_key?: string;
}

export const businessLetters = jsonRecords<BusinessLetter>("business_letter");

export const BUSINESS_FOLDERS = [
  { id: "inbox", name: "Inbox", role: "inbox" },
  { id: "sent", name: "Sent", role: "sent" },
  { id: "archive", name: "Archive", role: "archive" },
  { id: "deleted", name: "Deleted Items", role: "trash" },
] as const;
export type FolderId = (typeof BUSINESS_FOLDERS)[number]["id"];

export function requireBusinessFolder(id: unknown): FolderId {
  const folder = BUSINESS_FOLDERS.find((each) => each.id === id);
  if (!folder) throw new Refusal(404, "That folder is no longer in your mailbox.");
  return folder.id;
}

/** Only the House's own people have one. */
export function requireBusinessAddress(store: Store, seat: Seat): string {
  const member = portalOf(seat) === "desk" ? findMember(store, seat.member_id) : undefined;
  if (!member) throw new Refusal(404, "There is no business inbox for this seat.");
  return member.email;
}

/** The newest first. */
export const newestFirst = (letters: readonly Kept<BusinessLetter>[]) =>
  letters.toSorted((one, other) => other.created_at.localeCompare(one.created_at));
