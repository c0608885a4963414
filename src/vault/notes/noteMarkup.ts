/*
 * A note's body is lines of text: "# " begins a heading and "- " a list item, and asterisks enclose **bold** and
 * *italic* words. Its editor shows them as nodes of the page and writes them back from there.
 */

/** Splits a line so that every second piece is a marked one. */
const MARKED = /(\*\*[^*]+\*\*|\*[^*]+\*)/;

/** Appends a line's words, with their marks as nodes. Nothing in them counts as mark-up of the page. */
export function appendInlineMarks(parent: ParentNode, text: string): void {
  for (const [at, piece] of text.split(MARKED).entries()) {
    if (!piece) continue;
    if (at % 2 === 0) {
      parent.append(piece);
      continue;
    }
    const run = document.createElement(piece.startsWith("**") ? "b" : "i");
    run.append(piece.replaceAll("*", ""));
    parent.append(run);
  }
}

/** A body as the editor shows it. */
export function noteTextToDom(text = ""): DocumentFragment {
  const body = document.createDocumentFragment();
  let list: HTMLElement | null = null;
  for (const line of text.split("\n")) {
    const isItem = line.startsWith("- ");
    const isHeading = line.startsWith("# ");
    const block = document.createElement(isItem ? "li" : isHeading ? "h3" : "div");
    appendInlineMarks(block, isItem || isHeading ? line.slice(2) : line);
    // Without words, only a line break gives it a height and a place for the caret.
    if (!block.textContent) block.append(document.createElement("br"));
    if (isItem && !list) {
      list = document.createElement("ul");
      body.append(list);
    }
    if (!isItem) list = null;
    (list ?? body).append(block);
  }
  return body;
}

/** What a body says, for a line that only mentions it: its words without the marks around them. */
export const wordsWithoutMarks = (text: string) =>
  text.replace(/^# (.*?):?$/gm, "$1:").replace(/\*\*([^*\n]+)\*\*|\*([^*\n]+)\*/g, "$1$2");

type Mark = "" | "*" | "**";
const MARKS: Readonly<Record<string, Mark>> = { B: "**", STRONG: "**", I: "*", EM: "*" };

/** The words of nodes in one line, with their marks; a line break among them stays one. */
export function inlineDomToMarkdown(...nodes: Node[]): string {
  const runs: { text: string; mark: Mark }[] = [];
  const read = (node: Node, around: Mark) => {
    // Marks never lie in each other: bold goes before italic.
    const own = MARKS[node.nodeName] ?? "";
    const mark = own.length > around.length ? own : around;
    const text = node.nodeName === "BR" ? "\n" : node instanceof Text ? node.data : "";
    const last = runs.at(-1);
    if (text && last?.mark === mark) last.text += text;
    else if (text) runs.push({ text, mark });
    for (const child of node.childNodes) read(child, mark);
  };
  for (const node of nodes) read(node, "");
  // An asterisk among marked words would end them too early, and a mark doesn't go on in the next line.
  const enclose = (words: string, mark: Mark) => (words && !words.includes("*") ? `${mark}${words}${mark}` : words);
  return runs
    .map(({ text, mark }) =>
      text
        .split("\n")
        .map((words) => enclose(words, mark))
        .join("\n"),
    )
    .join("");
}

const HEADINGS = ["H1", "H2", "H3", "H4", "H5", "H6"];
const BLOCKS = new Set(["DIV", "P", "UL", "OL", "LI", ...HEADINGS]);

/** Adds the lines of a block of the editor. Words that stand between its inner blocks are lines of their own. */
export function domNodeToNoteLines(block: Node, lines: string[], around = ""): void {
  const isItem = block.nodeName === "LI" || around === "- ";
  const sign = isItem ? "- " : HEADINGS.includes(block.nodeName) ? "# " : around;
  const children = [...block.childNodes];
  const isMixed = children.some(({ nodeName }) => BLOCKS.has(nodeName));
  let words: Node[] = [];
  const endLine = () => {
    const text = inlineDomToMarkdown(...words);
    const isThere = isMixed ? /[\S\n]/.test(text) : words.length > 0;
    words = [];
    if (!isThere) return;
    // The last line break only holds the line open.
    for (const line of text.replace(/\n$/, "").split("\n")) lines.push(sign ? sign + line.trim() : line);
  };
  for (const child of children) {
    if (BLOCKS.has(child.nodeName)) {
      endLine();
      domNodeToNoteLines(child, lines, sign);
    } else words.push(child);
  }
  endLine();
}

/** The body that an editor holds. */
export function editorToNoteText(editor: Node): string {
  const lines: string[] = [];
  domNodeToNoteLines(editor, lines);
  return lines.join("\n").replace(/\n+$/, "");
}
