import { type ChatExportRow, transcriptTextWithoutBrief } from "./chatTranscript";

export interface TranscriptOptions {
  title?: string;
}

/** Ink on paper: these pages are printed, and opened outside the terminal. */
const paper = {
  ground: "#faf8f3",
  ink: "#2a2620",
  quiet: "#6b665c",
  gold: "#86672a",
  line: "#d9d0bb",
  wash: "#f1ecdf",
};

const SERIF = "Georgia,'Times New Roman',serif";

/**
 * Every element brings its own style, so that it looks the same wherever the document is opened. "0px": some word
 * processors lose their way at a bare zero.
 */
const styles = {
  h1: `margin:22px 0px 8px;font:normal 22px/1.3 ${SERIF};break-after:avoid`,
  h2: `margin:20px 0px 8px;font:normal 18px/1.3 ${SERIF};break-after:avoid`,
  h3: `margin:18px 0px 6px;font:bold 15px/1.4 ${SERIF};break-after:avoid`,
  h4: `margin:16px 0px 6px;font:bold 14px/1.4 ${SERIF};color:${paper.gold};break-after:avoid`,
  p: "margin:0px 0px 8px;white-space:pre-wrap",
  ul: "margin:0px 24px 10px;padding:0px",
  ol: "margin:0px 24px 10px;padding:0px",
  li: "margin:0px 0px 4px",
  hr: `margin:16px 0px;border:0;border-top:1px solid ${paper.line}`,
  table: "width:100%;margin:10px 0px 14px;border-collapse:collapse",
  th: `padding:6px 12px 6px 0px;font-size:13px;line-height:1.4;text-align:left;vertical-align:bottom;border-bottom:1px solid ${paper.gold}`,
  td: `padding:6px 12px 6px 0px;font-size:13px;line-height:1.4;text-align:left;vertical-align:top;border-bottom:1px solid ${paper.line}`,
  code: `padding:0px 4px;font-family:Consolas,Menlo,monospace;font-size:0.88em;background:${paper.wash}`,
} as const;

type Tag = keyof typeof styles;

const headings: readonly Tag[] = ["h1", "h2", "h3", "h4"];

const opening = (tag: Tag, attributes = "") => `<${tag}${attributes} style="${styles[tag]}">`;
const element = (tag: Tag, content: string) => `${opening(tag)}${content}</${tag}>`;

/** A value as text that holds no markup. It fits between tags, not into an attribute: quotes stay. */
export function escapeChatHtml(value: unknown): string {
  return String(value ?? "")
    .replaceAll("&", "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll(">", "&gt;");
}

/** One line's code, bold and italic text as HTML. */
export function chatInlineMarkdownToHtml(text: string): string {
  return (
    escapeChatHtml(text)
      // An asterisk in code must not become emphasis that opens in one element and closes in another.
      .replace(/`([^`]+)`/g, (_, code: string) => element("code", code.replaceAll("*", "&#42;")))
      .replace(/\*\*(?!\*)(.+?)\*\*/g, "<strong>$1</strong>")
      .replace(/(?<=^|[\s(])\*(?![\s*])(.+?)\*(?=[\s).,;:!?]|$)/g, "<em>$1</em>")
  );
}

const isTableLine = (line: string) => line.length > 1 && line.startsWith("|") && line.endsWith("|");

function tableHtml(lines: readonly string[]): string {
  const rows = lines
    .map((line) => line.slice(1, -1))
    .filter((row) => !/^[\s:|-]*$/.test(row))
    .map((row, place) => {
      const cells = row.split("|").map((cell) => chatInlineMarkdownToHtml(cell.trim()));
      return `<tr>${cells.map((cell) => element(place === 0 ? "th" : "td", cell)).join("")}</tr>`;
    });
  return rows.length > 0 ? `<div class="wide">${element("table", rows.join(""))}</div>` : "";
}

/** A message as an HTML fragment, in the simpler markdown of files: without links and code blocks. */
export function markdownToExportHtml(text: string): string {
  const lines = transcriptTextWithoutBrief(text).split(/\r?\n/);
  const html: string[] = [];
  let openList: "ul" | "ol" | undefined;

  const add = (content: string, list?: typeof openList, first = 1) => {
    if (openList !== list) {
      if (openList) html.push(`</${openList}>`);
      if (list) html.push(opening(list, first === 1 ? "" : ` start="${first}"`));
      openList = list;
    }
    html.push(content);
  };

  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? "";
    const words = line.trim();
    const [, signs, title = ""] = /^(#{1,4})\s+(.+)$/s.exec(words) ?? [];
    const [, number, item] = /^(?:[-•*]|(\d+)[.)])\s+(.+)$/s.exec(words) ?? [];
    if (!words) add("");
    else if (/^(-{3,}|_{3,}|\*{3,})$/.test(words)) add(opening("hr"));
    else if (isTableLine(words)) {
      const start = at;
      while (isTableLine(lines[at + 1]?.trim() ?? "")) at++;
      add(tableHtml(lines.slice(start, at + 1).map((row) => row.trim())));
    } else if (signs) add(element(headings[signs.length - 1] ?? "h4", chatInlineMarkdownToHtml(title)));
    else if (item) add(element("li", chatInlineMarkdownToHtml(item)), number ? "ol" : "ul", Number(number ?? 1));
    else add(element("p", chatInlineMarkdownToHtml(line)));
  }
  add("");
  return html.join("");
}

/** The page's own lines. They too bring their style: word processors know little of style sheets and page elements. */
const pageStyles = {
  name: `margin:0px 0px 8px;text-align:center;font-size:22px;letter-spacing:10px;text-indent:10px;color:${paper.gold}`,
  title: `margin:0px 0px 32px;padding:0px 0px 18px;text-align:center;font-size:11px;letter-spacing:1.5px;color:${paper.quiet};border-bottom:1px solid ${paper.line}`,
  member: `margin:24px 0px 4px;font:bold 10px/1.6 Arial,sans-serif;letter-spacing:2px;color:${paper.quiet}`,
  house: `margin:24px 0px 4px;font:bold 10px/1.6 Arial,sans-serif;letter-spacing:2px;color:${paper.gold}`,
  notice: `margin:40px 0px 0px;padding:16px 0px 0px;text-align:center;font:9px/1.7 Arial,sans-serif;letter-spacing:1px;color:${paper.quiet};border-top:1px solid ${paper.line}`,
};

const pageLine = (style: keyof typeof pageStyles, content: string) => `<p style="${pageStyles[style]}">${content}</p>`;

const pageSheet = `
body { max-width: 720px; margin: 0 auto; padding: 40px 24px; font: 15px/1.6 ${SERIF}; color: ${paper.ink}; background: ${paper.ground}; overflow-wrap: break-word; }
.wide { overflow-x: auto; }
tr, li { break-inside: avoid; }
@page { margin: 18mm 16mm; }
@media print {
  body { max-width: none; padding: 0; background: none; }
  .wide { overflow: visible; }
}
`;

/** The transcript as a complete page, for the printer, a word processor or the vault. */
export function transcriptHTML(
  rows: readonly ChatExportRow[],
  { title = "ZORV QENT — Chat Transcript" }: TranscriptOptions = {},
): string {
  const time = new Date().toLocaleString("en-GB", { dateStyle: "medium", timeStyle: "short", hourCycle: "h23" });
  const messages = rows.map(
    ({ who, user, text }) =>
      `${pageLine(user ? "member" : "house", escapeChatHtml(who))}<div dir="auto">${markdownToExportHtml(text)}</div>`,
  );
  return [
    "<!doctype html>",
    `<html lang="en"><head><meta charset="utf-8"><title>${escapeChatHtml(title)}</title><style>${pageSheet}</style></head><body>`,
    pageLine("name", "ZORV QENT"),
    pageLine("title", `${escapeChatHtml(title.toUpperCase())} · ${time}`),
    ...messages,
    pageLine(
      "notice",
      "PRIVATE &amp; CONFIDENTIAL — PREPARED BY THE ZORV QENT DESK. THIS TRANSCRIPT DOES NOT CONSTITUTE ADVICE OR AN OFFER.",
    ),
    "</body></html>",
  ].join("\n");
}
