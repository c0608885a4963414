import { wholeWords } from "./wholeWords";

const ADDRESSES = /https?:\/\/\S+/gi;
const MOST_WORDS_WITH_A_LINK = 12;

const IMPORT_PATTERN = wholeWords`
  add | import | upload | ingest | save | create | register | put | drop | stage | list |
  to my (inventory|listings?|stock|units?|projects?) | into my (inventory|listings?|stock) |
  this link | from (this )?link | this url | this property to my
`;
const ADD_TO_STOCK_PATTERN = wholeWords`add (this|it|these) to my (inventory|listings?|stock)`;

/** Whether the member asks to import a pasted link. */
export function isListingImportRequest(text?: string | null): boolean {
  const message = (text ?? "").trim();
  // A portal's address often holds a word such as "list": only the member's own words count.
  const ownWords = message.replace(ADDRESSES, " ");
  if (ownWords === message) return ADD_TO_STOCK_PATTERN.test(message);
  return IMPORT_PATTERN.test(ownWords) || message.split(/\s+/).length <= MOST_WORDS_WITH_A_LINK;
}
