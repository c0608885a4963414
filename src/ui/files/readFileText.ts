const BYTE_ORDER_MARKS: readonly [charset: string, ...mark: number[]][] = [
  ["utf-8", 0xef, 0xbb, 0xbf],
  ["utf-16le", 0xff, 0xfe],
  ["utf-16be", 0xfe, 0xff],
];

const PAGE_CHARSET = /<meta\s[^>]*?charset\s*=\s*["']?\s*([\w-]+)/i;

/** Those of spreadsheets, each with its letters. Serbian ones would make words of "€€€" and of Polish. */
const COUNTRY_CHARSETS = [
  ["windows-1256", /\p{Script=Arabic}/u],
  ["windows-1251", /[А-яЁё]/u],
] as const;

function decoded(bytes: Uint8Array, charset: string, fatal = true): string | undefined {
  try {
    return new TextDecoder(charset, { fatal }).decode(bytes);
  } catch {
    return undefined;
  }
}

/** Whether a text reads as words of these letters: in a wrong charset they stand among Latin ones. */
function isWrittenWith(letter: RegExp, text: string): boolean {
  if (!new RegExp(`${letter.source}{3}`, "u").test(text)) return false;
  const words = (text.match(/[\p{L}\p{M}]+/gu) ?? []).filter((word) => letter.test(word));
  return words.filter((word) => /\p{Script=Latin}/u.test(word)).length < words.length / 4;
}

/** A file's text, whichever program wrote it: spreadsheets still save the charsets of their country. */
export async function readFileText(file: Blob): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  const marked = BYTE_ORDER_MARKS.find(([, ...mark]) => mark.every((byte, at) => bytes[at] === byte));
  const unicode = marked ? decoded(bytes, marked[0], false) : decoded(bytes, "utf-8");
  if (unicode !== undefined) return unicode;
  const western = new TextDecoder("windows-1252").decode(bytes);
  const named = PAGE_CHARSET.exec(western)?.[1];
  const asNamed = named && decoded(bytes, named, false);
  if (asNamed) return asNamed;
  for (const [charset, letter] of COUNTRY_CHARSETS) {
    const text = new TextDecoder(charset).decode(bytes);
    if (isWrittenWith(letter, text)) return text;
  }
  return western;
}
