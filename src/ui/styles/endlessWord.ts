/** Longer than any word or address. */
const LONGEST_WORD = 1_000;

/** For words that others chose: one without end, such as pasted data, must not stop the page as it is drawn. */
export const endlessWord = (text: string): string | undefined =>
  text.length > LONGEST_WORD && text.split(/\s+/).some((word) => word.length > LONGEST_WORD) ? "zq-endless" : undefined;
