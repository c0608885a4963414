/** The beginning of a name that may be too long for its place; what was cut ends in "…". */
export function cutText(text: string, most: number): string {
  return text.length > most ? `${text.slice(0, most).trimEnd()}…` : text;
}

/** A text in one line of at most `most` letters, the "…" of what was cut included. */
export function squeezeText(text: string, most: number): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > most ? `${line.slice(0, most - 1)}…` : line;
}
