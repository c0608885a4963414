import type { ContextChip, StreamContextPatch } from "../../chat/composer/contextChips";
import { clearReferences, readReferences, returnReferences } from "../../chat/composer/useContextChips";
import { keptLists, keptValues } from "../../session/keptText/keptList";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { getSessionCacheKey } from "../../session/sessionStore";
import type { ChatAttachment } from "../../vault/attachmentRecords";
import type { FiledPage } from "../../vault/filing/turnFiling";
import { attachingNotices, attachmentsOf } from "./draftFiles";

/** What a field to write in held when the member sent. */
export interface DraftContents {
  attachments: readonly ChatAttachment[];
  /** The chips of "@" and the vault. */
  references: StreamContextPatch | null;
  /** Pages that an earlier try has filed, by their links. */
  pages?: ReadonlyMap<string, FiledPage>;
}

/** Pages that the message's links were filed as, before it came back. */
export const pagesOf = keptLists<[link: string, page: FiledPage]>();

/** The files and records that go along with the next message, whoever writes its words, and the record that it is about. */
export const readCarried = (draft: string, about?: ContextChip | null): DraftContents => ({
  attachments: attachmentsOf.read(draft),
  references: readReferences(draft, about),
});

/** They have gone with a message. What is written stays. */
export function clearCarried(draft: string): void {
  attachmentsOf.change(draft, () => []);
  clearReferences(draft);
  attachingNotices.change(draft, () => "");
}

/** The words that a view began each text with. */
const begunWords = keptValues("");

/** Begins the next message with these words, before what the member has written. Words that nobody has touched give way. */
export function beginDraft(draft: string, words: string): void {
  const begun = begunWords.read(draft);
  const isOwn = (written: string) => written.trim() && written !== begun && written !== words;
  changeKeptText(draft, (written) => (isOwn(written) ? `${words}\n\n${written}` : words));
  begunWords.change(draft, () => words);
}

/** A message that the House didn't take. */
export interface UnsentMessage extends DraftContents {
  text: string;
  /** Who wrote it: nobody else gets it back. */
  seat: string;
}

const returned = new WeakSet<UnsentMessage>();

/**
 * For a page that goes: the House has this message, so the next page doesn't offer it for sending again. The request that
 * ends with the page may have returned it already.
 */
export function leaveWithHouse(draft: string, message: UnsentMessage): void {
  const { text } = message;
  const isReturned = (written: string) => returned.has(message) && `${written}\n\n`.startsWith(`${text}\n\n`);
  changeKeptText(draft, (written) => (isReturned(written) ? written.slice(text.length + 2) : written));
  returned.add(message);
}

/** Puts a message before whatever the member has begun meanwhile. The composer may be away, as it is during new terms. */
export function returnToDraft(draft: string, message: UnsentMessage): void {
  const { text, attachments, references, pages = [], seat } = message;
  // A page that goes returns its message, and so does the request that ends with the page.
  if (returned.has(message) || seat !== getSessionCacheKey()) return;
  returned.add(message);
  changeKeptText(draft, (written) => [text, written].filter(Boolean).join("\n\n"));
  attachmentsOf.change(draft, (attached) => [...attachments, ...attached]);
  pagesOf.change(draft, (filed) => [...pages, ...filed]);
  if (references) returnReferences(draft, references);
}
