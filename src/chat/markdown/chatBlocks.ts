export type ChatBlock =
  | { kind: "paragraph"; text: string }
  | { kind: "heading"; level: number; text: string }
  | { kind: "code"; text: string }
  | { kind: "quote"; text: string }
  | { kind: "table"; rows: string[][]; hasHeader: boolean }
  | ChatList;

export interface ChatList {
  kind: "list";
  ordered: boolean;
  items: string[];
  /** The number to begin with, when the list goes on where the numbered one before it stopped. */
  start?: number;
}

/** What begins at a line: a block, or a blank line that only ends the paragraph before it. */
interface FoundBlock {
  block?: ChatBlock;
  /** The first line behind it. */
  end: number;
}

const HEADING_LINE_RE = /^\s{0,3}(#{1,4})(?=\s)/;
const BOLD_HEADING_LINE_RE = /^\s{0,3}\*\*([^*]{2,120})\*\*:?\s*$/;
const TABLE_ROW_RE = /^\s*\|.*\|\s*$/;
const TABLE_SEPARATOR_RE = /^[\s:|-]*$/;
const BULLET_LINE_RE = /^\s{0,3}[-*•·]\s+/;
const NUMBERED_LINE_RE = /^\s{0,3}(\d{1,3})[.)]\s+/;

const QUOTE_LINE_RE = /^\s{0,3}>\s?/;

const isFence = (line: string) => line.trimStart().startsWith("```");

const isTableLine = (line: string) => TABLE_ROW_RE.test(line);

const splitTableRow = (line: string) =>
  line
    .trim()
    .slice(1, -1)
    .split("|")
    .map((cell) => cell.trim());

/** The first line from `start` on that is of another kind. */
function runEnd(lines: readonly string[], start: number, belongs: (line: string) => boolean): number {
  let end = start;
  while (end < lines.length && belongs(lines[end] ?? "")) end++;
  return end;
}

function readTable(lines: readonly string[]): ChatBlock {
  const rows: string[][] = [];
  let hasHeader = false;
  for (const line of lines) {
    if (TABLE_SEPARATOR_RE.test(line)) hasHeader ||= rows.length === 1;
    else rows.push(splitTableRow(line));
  }
  return { kind: "table", rows, hasHeader };
}

function readList(lines: readonly string[], marker: RegExp, lastNumber: number): ChatList {
  const items = lines.map((line) => line.replace(marker, ""));
  const list: ChatList = { kind: "list", ordered: marker === NUMBERED_LINE_RE, items };
  // Models put blank lines and notes between numbered items; each would begin at 1 again.
  const first = Number(marker.exec(lines[0] ?? "")?.[1]);
  return lastNumber > 0 && first === lastNumber + 1 ? { ...list, start: first } : list;
}

function readBlock(lines: readonly string[], at: number, lastNumber: number): FoundBlock | null {
  const line = lines[at] ?? "";
  if (!line.trim()) return { end: at + 1 };

  if (isFence(line)) {
    const end = runEnd(lines, at + 1, (inside) => !isFence(inside));
    return { block: { kind: "code", text: lines.slice(at + 1, end).join("\n") }, end: end + 1 };
  }

  const [opening, signs] = HEADING_LINE_RE.exec(line) ?? [];
  if (opening && signs) {
    return { block: { kind: "heading", level: signs.length, text: line.slice(opening.length).trim() }, end: at + 1 };
  }
  const title = BOLD_HEADING_LINE_RE.exec(line)?.[1];
  if (title !== undefined) return { block: { kind: "heading", level: 3, text: title.trim() }, end: at + 1 };

  if (isTableLine(line)) {
    const end = runEnd(lines, at, isTableLine);
    return { block: readTable(lines.slice(at, end)), end };
  }

  if (QUOTE_LINE_RE.test(line)) {
    const end = runEnd(lines, at, (quoted) => QUOTE_LINE_RE.test(quoted));
    const quoted = lines.slice(at, end).map((each) => each.replace(QUOTE_LINE_RE, ""));
    return { block: { kind: "quote", text: quoted.join("\n") }, end };
  }

  const marker = [BULLET_LINE_RE, NUMBERED_LINE_RE].find((expression) => expression.test(line));
  if (!marker) return null;
  const end = runEnd(lines, at, (item) => marker.test(item));
  return { block: readList(lines.slice(at, end), marker, lastNumber), end };
}

/** The blocks of a reply. A line that follows no rule is a paragraph's, exactly as it was typed. */
export function parseChatBlocks(text: string | null | undefined): ChatBlock[] {
  const lines = text ? text.split("\n") : [];
  const blocks: ChatBlock[] = [];
  let paragraphStart = 0;
  let lastNumber = 0;
  const endParagraph = (end: number) => {
    if (end > paragraphStart) blocks.push({ kind: "paragraph", text: lines.slice(paragraphStart, end).join("\n") });
  };

  for (let at = 0; at < lines.length; ) {
    const found = readBlock(lines, at, lastNumber);
    if (!found) {
      at++;
      continue;
    }
    endParagraph(at);
    const { block, end } = found;
    if (block) blocks.push(block);
    if (block?.kind === "list" && block.ordered) lastNumber = (block.start ?? 1) + block.items.length - 1;
    at = paragraphStart = end;
  }
  endParagraph(lines.length);
  return blocks;
}
