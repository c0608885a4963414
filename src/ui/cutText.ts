/** The beginning of a name that may be too long for its place; what was cut ends in "…". */
export function cutText(text: string, most: number): string {
  return text.length > most ? `${text.slice(0, most).trimEnd()}…` : text;
}
