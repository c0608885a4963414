/** The beginning of a name that may be too long for its place; what was cut ends in "…". */
export function cutText(text: string, most: number): string {
  return text.length > most ? `${text.slice(0, most).trimEnd()}…` : text;
}

/** A text in one line of at most `most` letters, the "…" of what was cut included. */
export function squeezeText(text: string, most: number): string {
  const line = text.replace(/\s+/g, " ").trim();
  return line.length > most ? `${line.slice(0, most - 1)}…` : line;
}

/** Signs that stand on the letter before them, or have no width. */
const ON_LETTER = String.raw`[\p{M}\p{Cf}\p{Default_Ignorable_Code_Point}\p{Emoji_Modifier}\u0e33\u0eb3]`;
const PILED = new RegExp(`(${ON_LETTER}{30})${ON_LETTER}+`, "gu");
/** Below that a pile is drawn at once. */
const LONG = 1000;

/** Thirty signs stay on a letter: drawing thousands would stop the page. */
export const withoutPiles = (text: string): string => (text.length > LONG ? text.replace(PILED, "$1") : text);
