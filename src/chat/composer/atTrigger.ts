const LONGEST_QUERY = 48;

export interface AtQuery {
  query: string;
  /** Where the "@" stands. */
  triggerStart: number;
  /** Where its word ends. */
  triggerEnd: number;
}

/** The "@" word that the caret stands in. An "@" inside a word, as in a mail address, begins none. */
export function findAtQueryAtCaret(text: string | null | undefined, caret?: number | null): AtQuery | null {
  const whole = text ?? "";
  const isInside = typeof caret === "number" && caret >= 0 && caret <= whole.length;
  const end = isInside ? caret : whole.length;
  const before = whole.slice(0, end);
  const triggerStart = before.lastIndexOf("@");
  if (triggerStart < 0 || (triggerStart > 0 && /\S/.test(before.charAt(triggerStart - 1)))) return null;
  const query = before.slice(triggerStart + 1);
  if (/\s/.test(query) || query.length > LONGEST_QUERY) return null;
  const restOfWord = /^\S*/.exec(whole.slice(end))?.[0] ?? "";
  return { query, triggerStart, triggerEnd: end + restOfWord.length };
}

/** The text without its "@" word, and where the caret belongs then. */
export function withoutAtQuery(
  text: string,
  { triggerStart, triggerEnd }: Omit<AtQuery, "query">,
): { text: string; caret: number } {
  const start = triggerStart >= 0 ? triggerStart : text.lastIndexOf("@");
  if (start < 0) return { text, caret: text.length };
  const before = text.slice(0, start);
  const after = triggerEnd >= start ? text.slice(triggerEnd) : "";
  const joined = before + (before.endsWith(" ") && after.startsWith(" ") ? after.slice(1) : after);
  const rest = joined.trimStart();
  return { text: rest, caret: Math.max(0, before.length - (joined.length - rest.length)) };
}
