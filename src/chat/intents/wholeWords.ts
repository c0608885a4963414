/**
 * Phrases as a piece of a pattern, written as members write them: a blank stands for any white space, " ?" for white
 * space that may be missing, "'" also for the curly one of phones. Blanks beside "|" are only for the reader.
 */
export function phrases(texts: TemplateStringsArray, ...pieces: string[]): string {
  return String.raw(texts, ...pieces)
    .trim()
    .replace(/\s*\|\s*/g, "|")
    .replace(/ \?/g, "\\s*")
    .replace(/\s+/g, "\\s+")
    .replace(/'(?!’)/g, "['’]");
}

/** Matches any of the phrases in any case, never inside a longer word. */
export function wholeWords(texts: TemplateStringsArray, ...pieces: string[]): RegExp {
  return new RegExp(`\\b(?:${phrases(texts, ...pieces)})\\b`, "i");
}

/**
 * One phrase and, anywhere later, another. The gap ends where the first phrase stands again, so that a long text is
 * read only once.
 */
export function followedLater(first: string, last: string, gap = "[^]"): string {
  return `(?:${first})\\b(?:(?!\\b(?:${first})\\b)${gap})*?\\b(?:${last})`;
}

/** The same within a sentence. */
export function followedInSentence(first: string, last: string): string {
  return followedLater(first, last, "[^.?!]");
}
