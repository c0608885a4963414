import { strFromU8, unzipSync } from "fflate";
import { extractText, getDocumentProxy } from "unpdf";

const LONGEST_WORDS = 200_000;
/** Larger files are kept, not read. */
const LARGEST_READ = 40 * 1024 * 1024;
const LARGEST_PART = 60 * 1024 * 1024;

const characters = new Map(Object.entries({ amp: "&", lt: "<", gt: ">", quot: '"', apos: "'", nbsp: " " }));
export const unescapeMarkup = (text: string) =>
  text.replace(/&(?:#(\d+)|#x([0-9a-f]+)|(\w+));/gi, (whole, decimal, hex, name) => {
    if (name) return characters.get(name.toLowerCase()) ?? whole;
    const code = decimal ? Number(decimal) : Number.parseInt(hex, 16);
    return code <= 0x10ffff ? String.fromCodePoint(code) : whole;
  });

/** The text of marked-up writing, with a line break wherever one of `breaks` ends. */
const withoutMarkup = (markup: string, breaks: RegExp) =>
  unescapeMarkup(markup.replace(breaks, "\n").replace(/<[^<>]*>/g, ""));

/** The text of the parts of an office file, in the order of their names. */
function officeParts(bytes: Uint8Array, wanted: RegExp): string[] {
  const parts = unzipSync(bytes, {
    filter: ({ name, originalSize }) => wanted.test(name) && originalSize < LARGEST_PART,
  });
  return Object.keys(parts)
    .sort((one, other) => one.localeCompare(other, "en", { numeric: true }))
    .map((name) => strFromU8(parts[name] ?? new Uint8Array()));
}

const readers: Record<string, (bytes: Buffer) => string | Promise<string>> = {
  pdf: async (bytes) => {
    const pdf = await getDocumentProxy(new Uint8Array(bytes), { verbosity: 0 });
    try {
      return (await extractText(pdf)).text.join("\n\n");
    } finally {
      await pdf.loadingTask.destroy();
    }
  },
  docx: (bytes) =>
    officeParts(bytes, /^word\/document\.xml$/)
      .map((part) => withoutMarkup(part.replaceAll("<w:tab/>", "\t"), /<\/w:p>|<w:br\/>/g))
      .join("\n"),
  xlsx: (bytes) =>
    officeParts(bytes, /^xl\/(sharedStrings|worksheets\/sheet\d+)\.xml$/)
      .map((part) => withoutMarkup(part, /<\/(?:si|c|row)>/g))
      .join("\n"),
  pptx: (bytes) =>
    officeParts(bytes, /^ppt\/slides\/slide\d+\.xml$/)
      .map((part) => withoutMarkup(part, /<\/a:p>/g))
      .join("\n"),
  html: (bytes) =>
    withoutMarkup(
      // As in a browser, an element that isn't closed hides everything after it.
      bytes.toString().replace(/<(script|style|title)\b(?:[\s\S]*?<\/\1\s*>|[\s\S]*)/gi, ""),
      /<\/(?:p|div|h\d|li|tr|header|footer)>|<br\s*\/?>/gi,
    ),
};
readers.htm = (bytes) => readers.html?.(bytes) ?? "";
for (const plain of ["txt", "md", "csv", "json", "xml", "eml"]) readers[plain] = (bytes) => bytes.toString();

/** The words of a file, "" when it has none or they can't be read, as in a picture or a scan. */
export async function readWords(ext: string, bytes: Buffer): Promise<string> {
  const reader = Object.hasOwn(readers, ext) && bytes.length <= LARGEST_READ ? readers[ext] : undefined;
  if (!reader) return "";
  try {
    const words = await reader(bytes);
    return words
      .replaceAll("\0", "")
      .replace(/[ \t]+/g, " ")
      .replace(/ ?\n\s*\n\s*/g, "\n\n")
      .trim()
      .slice(0, LONGEST_WORDS);
  } catch {
    return "";
  }
}
