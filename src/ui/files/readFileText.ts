const BYTE_ORDER_MARKS: readonly [charset: string, ...mark: number[]][] = [
  ["utf-8", 0xef, 0xbb, 0xbf],
  ["utf-16le", 0xff, 0xfe],
  ["utf-16be", 0xfe, 0xff],
];

const PAGE_CHARSET = /<meta\s[^>]*?charset\s*=\s*["']?\s*([\w-]+)/i;

const ARABIC = /\p{Script=Arabic}/u;
/** Serbian letters would make words of "€€€" and of Polish. */
const RUSSIAN = /[А-яЁё]/u;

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

/** The text that a spreadsheet saved in the charset of its country. */
function countryText(bytes: Uint8Array): string | undefined {
  const russian = new TextDecoder("windows-1251").decode(bytes);
  const isRussian = isWrittenWith(RUSSIAN, russian);
  // Its capitals make Arabic words, too. Arabic has no "А", and would put small letters before capitals.
  if (isRussian && /[Аа]/.test(russian) && !/[а-яё][А-ЯЁ]/.test(russian)) return russian;
  const arabic = new TextDecoder("windows-1256").decode(bytes);
  if (isWrittenWith(ARABIC, arabic)) return arabic;
  return isRussian ? russian : undefined;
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
  return countryText(bytes) ?? western;
}
