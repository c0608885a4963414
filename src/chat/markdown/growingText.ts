import { closeInline } from "./inlineTokens";

const FENCES = /^[^\S\n]*```/gm;
/** May still become a heading, an item of a list or a fence. */
const ONLY_A_MARK = /^\s*(?:#{1,4}|[-*•·]|\d{1,3}[.)]?|`{1,2}|```.*)\s*$/;
/** A line that is bold from end to end becomes a heading. */
const MAYBE_TITLE = /^\s{0,3}\*\*[^*]{0,120}\*{0,2}:?\s*$/;

const isRow = (line: string | undefined) => line?.trimStart().startsWith("|") ?? false;

/**
 * A reply that is still arriving, without what may yet become mark-up: an unfinished row, a sign that begins a line, an
 * open bold word. Plain words stay as they come.
 */
export function settledText(text: string): string {
  const lastStart = text.lastIndexOf("\n") + 1;
  const finished = text.slice(0, lastStart);
  const last = text.slice(lastStart);
  if ((finished.match(FENCES)?.length ?? 0) % 2 === 1) return /^\s*`{1,2}$/.test(last) ? finished : text;

  if (isRow(last) || !last.trim()) {
    // Whether a table's first row is its header is known with the line below it.
    const [before, row] = finished.split("\n").slice(-3, -1);
    const isFirst = isRow(row) && !isRow(before);
    return isFirst ? finished.slice(0, finished.length - (row?.length ?? 0) - 1) : finished;
  }
  if (ONLY_A_MARK.test(last) || MAYBE_TITLE.test(last)) return finished;
  return finished + closeInline(last);
}
