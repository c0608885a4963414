import { clearReferences, readReferences, returnReferences } from "../../../chat/composer/useContextChips";
import { keptLists } from "../../../session/keptList";
import { getSessionCacheKey } from "../../../session/sessionStore";
import { changeKeptText } from "../../../session/useKeptText";
import type { FiledPage } from "../../../vault/filing/turnFiling";
import type { TurnContents } from "../turn/conciergeTurn";
import { attachingNotice, attachmentsOf, CONCIERGE_DRAFT } from "./draftFiles";

/** Pages that the message's links were filed as, before it came back. */
export const pagesOf = keptLists<[link: string, page: FiledPage]>();

/** The files and records that go along with the next message, whoever writes its words. */
export const readCarried = (): TurnContents => ({
  attachments: attachmentsOf.read(CONCIERGE_DRAFT),
  references: readReferences(CONCIERGE_DRAFT),
});

/** They have gone with a message. What is written stays. */
export function clearCarried(): void {
  attachmentsOf.change(CONCIERGE_DRAFT, () => []);
  clearReferences(CONCIERGE_DRAFT);
  attachingNotice.set("");
}

let begun = "";

/** Begins the next message with these words, before what the member has written. Words that nobody has touched give way. */
export function beginDraft(words: string): void {
  const isOwn = (written: string) => written.trim() && written !== begun && written !== words;
  changeKeptText(CONCIERGE_DRAFT, (written) => (isOwn(written) ? `${words}\n\n${written}` : words));
  begun = words;
}

/** A message that the House didn't take. */
export interface UnsentMessage extends TurnContents {
  text: string;
  /** Who wrote it: nobody else gets it back. */
  seat: string;
}

const returned = new WeakSet<UnsentMessage>();

/** Puts a message before whatever the member has begun meanwhile. The composer may be away, as it is during new terms. */
export function returnToDraft(message: UnsentMessage): void {
  const { text, attachments, references, pages = [], seat } = message;
  // A page that goes returns its message, and so does the request that ends with the page.
  if (returned.has(message) || seat !== getSessionCacheKey()) return;
  returned.add(message);
  changeKeptText(CONCIERGE_DRAFT, (written) => [text, written].filter(Boolean).join("\n\n"));
  attachmentsOf.change(CONCIERGE_DRAFT, (attached) => [...attachments, ...attached]);
  pagesOf.change(CONCIERGE_DRAFT, (filed) => [...pages, ...filed]);
  if (references) returnReferences(CONCIERGE_DRAFT, references);
}
