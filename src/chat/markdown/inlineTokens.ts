import { skipMatch } from "../questions/codeFence";
import { addressEnd, angleLinkEnd, type FoundPiece, type PlainToken, parseMarkdownLink, splitText } from "./chatLinks";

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

/** The marked pieces of one block's text. Links stay in the plain text, so that no sign in them counts as a marker. */
export function parseInline(text: string): InlineToken[] {
  const asteriskClose = nextMatches(text, ASTERISK_CLOSES);
  const underscoreClose = nextMatches(text, UNDERSCORE_CLOSES);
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

  return splitText<InlineToken>(text, MARKS, (position) => {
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
        return italic(position, asteriskClose(position + 2));
      }
      case "_": {
        if (skipMatch(UNDERSCORE_OPENS, text, position) === position) return null;
        const close = underscoreClose(position + 2);
        return nextAddress(position) < close ? null : italic(position, close);
      }
      default:
        return { end: addressEnd(text, position) };
    }
  });
}
