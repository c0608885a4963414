import { toPlainHouseText } from "../../ui/formats/plainHouseText";

const BULLET = /^\s*[-•◆]\s+/;
/** "[1]" or "[2, 3]", also several in a row. */
const CITATIONS = /(?:\[\s*\d+(?:\s*,\s*\d+)*\s*\]\s*)+$/;
const CLOSED = /[.;!?]["'’”)\]]*$/;
/** Not after a capital letter, which may be an initial. */
const SENTENCE_END = /(?<=[\p{Ll}\d%)])[.;!?]["'’”)\]]*(?=\s+["'‘“(]?\p{Lu})/gu;
const SHORTEST_REST = 10;

/** The last line of a brief may have been broken off: what is whole of it, "" when nothing is. */
function wholeSentences(line: string): string {
  if (CLOSED.test(line)) return line;
  const last = [...line.matchAll(SENTENCE_END)].at(-1);
  const rest = last ? line.slice(0, last.index + last[0].length) : "";
  return rest.length > SHORTEST_REST ? rest : "";
}

/** The points that the House's brief makes. Where it lists them, what stands around the list isn't shown. */
export function briefLines(body: string): string[] {
  const written = toPlainHouseText(body)
    .split(/\r?\n/)
    .filter((line) => line.trim());
  const bullets = written.filter((line) => BULLET.test(line));
  const lines = (bullets.length > 0 ? bullets : written)
    .map((line) => line.replace(BULLET, "").trim().replace(CITATIONS, "").trim())
    .filter(Boolean);
  const shown = [...lines.slice(0, -1), wholeSentences(lines.at(-1) ?? "")].filter(Boolean);
  return shown.length > 0 ? shown : lines;
}
