import { addressEnd, angleLinkEnd, type FoundPiece, type PlainToken, parseMarkdownLink, splitText } from "./chatLinks";
import { skipMatch } from "./skipMatch";

export type InlineToken = PlainToken | { kind: "mono" | "bold_italic" | "bold" | "italic"; text: string };

type Found = FoundPiece<InlineToken> | null;

const MARKS = /[`[<*_]|https:\/\//g;

// An underscore within a name, a path or an address marks nothing; an asterisk may stand inside a word.
const ASTERISK_OPENS = /(?<!\*)\*(?![\s*])/y;
const ASTERISK_CLOSES = /\n|(?<![\s*])\*(?!\*)/g;
const UNDERSCORE_OPENS = /(?<![A-Za-z0-9_/:.-])_(?![\s_])/y;
const UNDERSCORE_CLOSES = /\n|(?<![\s_])_(?![A-Za-z0-9_])/g;

/**
 * Where an expression next matches, from a position on. Asked in rising order it reads the text only once, so that a
 * reply full of unclosed markers doesn't hold up the page.
 */
function nextMatches(text: string, expression: RegExp): (from: number) => number {
  let found = -1;
  return (from) => {
    if (found < from) {
      expression.lastIndex = from;
      found = expression.exec(text)?.index ?? text.length;
    }
    return found;
  };
}

/** Reads what a text marks at a place, if it marks anything there. */
function inlineReader(text: string): (position: number) => Found {
  const findStarItalicEnd = nextMatches(text, ASTERISK_CLOSES);
  const findUnderscoreItalicEnd = nextMatches(text, UNDERSCORE_CLOSES);
  const nextAddress = nextMatches(text, /https?:\/\//g);

  /** Something on one line between a marker and the next of its kind. */
  function enclosed(kind: InlineToken["kind"], marker: string, position: number): Found {
    if (!text.startsWith(marker, position)) return null;
    const start = position + marker.length;
    const close = text.indexOf(marker, start);
    const inner = text.slice(start, close);
    if (close <= start || inner.includes("\n") || (kind === "bold_italic" && !inner.trim())) return null;
    return { end: close + marker.length, tokens: [{ kind, text: inner }] };
  }

  function italic(position: number, close: number): Found {
    if (close >= text.length || text[close] === "\n") return null;
    return { end: close + 1, tokens: [{ kind: "italic", text: text.slice(position + 1, close) }] };
  }

  return (position) => {
    switch (text[position]) {
      case "`":
        return enclosed("mono", "`", position);
      case "[":
        return parseMarkdownLink(text, position);
      case "<": {
        const end = angleLinkEnd(text, position);
        return end < 0 ? null : { end };
      }
      case "*": {
        const strong = enclosed("bold_italic", "***", position) ?? enclosed("bold", "**", position);
        if (strong || skipMatch(ASTERISK_OPENS, text, position) === position) return strong;
        return italic(position, findStarItalicEnd(position + 2));
      }
      case "_": {
        if (skipMatch(UNDERSCORE_OPENS, text, position) === position) return null;
        const close = findUnderscoreItalicEnd(position + 2);
        return nextAddress(position) < close ? null : italic(position, close);
      }
      default:
        return { end: addressEnd(text, position) };
    }
  };
}

/** The marked pieces of one block's text. Links stay in the plain text, so that no sign in them counts as a marker. */
export const parseInline = (text: string): InlineToken[] => splitText(text, MARKS, inlineReader(text));

/** Opens something that its first word follows. */
const OPEN_MARKER = /(?:`|\*{2,3}|(?<![\w*])\*(?!\*)|(?<![\w/:.-])_(?!_))(?=\S)/y;
/** May still become a link, or the first sign of something. */
const UNKNOWN_END = /\[[^\]\n]{0,80}(?:\](?:\([^\s)]{0,500})?)?$|<\S{0,500}$|(?<![\w/:.-])_$/y;

/** The last line of a growing text as it will read on: what is open is closed, what isn't known yet waits. */
export function closeInline(line: string): string {
  // These signs may close something or open the next, alone or with the one to come.
  const text = line.replace(/[*`]+$/, "");
  const read = inlineReader(text);
  const marks = new RegExp(MARKS);
  for (let mark = marks.exec(text); mark; mark = marks.exec(text)) {
    const found = read(mark.index);
    marks.lastIndex = found?.end ?? mark.index + 1;
    if (found) continue;
    if (skipMatch(UNKNOWN_END, text, mark.index) > mark.index) return text.slice(0, mark.index);
    const start = skipMatch(OPEN_MARKER, text, mark.index);
    if (start > mark.index) return text.trimEnd() + text.slice(mark.index, start);
  }
  return text;
}
