import { skipMatch } from "./skipMatch";

export interface PlainToken {
  kind: "text";
  text: string;
}

export type LinkToken = PlainToken | { kind: "link"; text: string; href: string };

/** A link written as "[label](address)". */
export interface MarkdownLink {
  /** Just past its closing parenthesis. */
  end: number;
  href: string;
  /** Without the emphasis that the model put around or into it. */
  label: string;
}

const SCHEME = "https://";
const LONGEST_LABEL = 499;
const ADDRESS = /https:\/\/[^\s<>"']*/y;
const BLANKS = /[ \t]*/y;
const TITLE_AND_END = />?[ \t]*(?:(?:"[^"\n]*"|'[^'\n]*')[ \t]*)?\)/y;

/** Where an address ends that begins at `position`; `position` itself when none does. */
export const addressEnd = (text: string, position: number) => skipMatch(ADDRESS, text, position);

/** Just past the ">" of an address in angle brackets, or -1. */
export function angleLinkEnd(text: string, position: number): number {
  if (text[position] !== "<") return -1;
  const end = addressEnd(text, position + 1);
  return text[end] === ">" && end - position - 1 > SCHEME.length ? end + 1 : -1;
}

/** The parenthesis between `start` and `end` that closes one opened before `start`, or -1. */
function closingParenthesis(text: string, start: number, end: number): number {
  let depth = 1;
  for (let at = start; at < end; at++) {
    if (text[at] === "(") depth++;
    else if (text[at] === ")" && --depth === 0) return at;
  }
  return -1;
}

function stripLinkLabelEmphasis(label: string): string {
  const clean = label
    .replace(/^\*{1,3}(.+?)\*{1,3}$/s, "$1")
    .replace(/\*\*\*([^*]+)\*\*\*/g, "$1")
    .replace(/\*\*([^*]+)\*\*/g, "$1")
    .replace(/(?<=^|[\s(])\*([^*\n]+)\*(?=[\s).,;:!?]|$)/g, "$1")
    .trim();
  return clean || label;
}

/** The markdown link that begins exactly at `position`. */
export function parseMarkdownLink(text: string, position: number): MarkdownLink | null {
  if (text[position] !== "[") return null;
  const length = text.slice(position + 1, position + LONGEST_LABEL + 3).indexOf("](");
  const label = text.slice(position + 1, position + 1 + length);
  if (length < 1 || label.includes("\n")) return null;

  const opening = skipMatch(BLANKS, text, position + length + 3);
  const angled = text[opening] === "<";
  const start = angled ? opening + 1 : opening;
  const stop = addressEnd(text, start);
  const link = (hrefEnd: number, end: number) =>
    hrefEnd - start > SCHEME.length && end > hrefEnd
      ? { end, href: text.slice(start, hrefEnd), label: stripLinkLabelEmphasis(label) }
      : null;

  const closing = angled ? -1 : closingParenthesis(text, start, stop);
  if (closing >= 0) return link(closing, closing + 1);
  const follows = angled ? text[stop] === ">" : text[stop] === " " || text[stop] === "\t";
  return follows ? link(stop, skipMatch(TITLE_AND_END, text, stop)) : null;
}

const count = (text: string, sign: string) => text.split(sign).length - 1;

/** Parts a bare address from the sentence's own punctuation and parentheses behind it. */
function splitUrlTrailing(address: string): [address: string, tail: string] {
  let length = address.length;
  while (".,;:!?".includes(address.charAt(length - 1))) length--;
  for (const [opener, closer] of ["()", "[]", "{}"].map((pair) => [...pair])) {
    if (!opener || !closer) continue;
    const kept = address.slice(0, length);
    let unopened = count(kept, closer) - count(kept, opener);
    while (unopened-- > 0 && address[length - 1] === closer) length--;
  }
  return [address.slice(0, length), address.slice(length)];
}

/** What a reader found at a place of the text: tokens, or with none a piece that stays in the plain text around it. */
export interface FoundPiece<Token> {
  end: number;
  tokens?: Token[];
}

/** Splits a text into tokens and the plain text between them; `read` is asked wherever `starts` finds something. */
export function splitText<Token>(
  text: string,
  starts: RegExp,
  read: (position: number) => FoundPiece<Token> | null,
): (Token | PlainToken)[] {
  const tokens: (Token | PlainToken)[] = [];
  let plainStart = 0;
  const endPlain = (end: number) => {
    if (end > plainStart) tokens.push({ kind: "text", text: text.slice(plainStart, end) });
  };
  starts.lastIndex = 0;
  for (let start = starts.exec(text); start; start = starts.exec(text)) {
    const found = read(start.index);
    starts.lastIndex = found?.end ?? start.index + 1;
    if (!found?.tokens) continue;
    endPlain(start.index);
    tokens.push(...found.tokens);
    plainStart = found.end;
  }
  endPlain(text.length);
  return tokens.length > 0 ? tokens : [{ kind: "text", text }];
}

/** The plain text and the links of a text. */
export function tokenizeChatLinks(text: string): LinkToken[] {
  return splitText<LinkToken>(text, /\[|<?https:\/\//g, (position) => {
    const written = parseMarkdownLink(text, position);
    if (written) return { end: written.end, tokens: [{ kind: "link", text: written.label, href: written.href }] };

    const angled = angleLinkEnd(text, position);
    if (angled >= 0) {
      const href = text.slice(position + 1, angled - 1);
      return { end: angled, tokens: [{ kind: "link", text: href, href }] };
    }

    const end = addressEnd(text, position);
    if (end === position) return null;
    const [href, tail] = splitUrlTrailing(text.slice(position, end));
    const tokens: LinkToken[] = [
      href.length > SCHEME.length ? { kind: "link", text: href, href } : { kind: "text", text: href },
    ];
    if (tail) tokens.push({ kind: "text", text: tail });
    return { end, tokens };
  });
}
