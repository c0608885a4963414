import { MAX_FILING_LINKS } from "../attachmentRecords";
import { fileExtension } from "../fileNames";
import { endsInOneOf, SHORTCUT_FILE_EXTENSIONS } from "./fileKinds";

// An ending is looked for only where it can begin: a file may hold very long runs of such signs.
export const withoutEndPunctuation = (text: string) => text.replace(/(?<![.,;:!?])[.,;:!?]+$/, "");

const ENTITIES: Record<string, string> = { "&amp;": "&", "&lt;": "<", "&gt;": ">", "&quot;": '"', "&apos;": "'" };

/** A link as a shortcut holds it, made plain; empty when it is none. */
function cleanLink(found: string): string {
  const plain = found.replace(/&(amp|lt|gt|quot|apos);/g, (entity) => ENTITIES[entity] ?? entity).trim();
  const link = withoutEndPunctuation(plain.replace(/(?<![\p{Cc}"'<>\\])[\p{Cc}"'<>\\]+$/u, ""));
  return /^https?:\/\/[^\s"'<>\p{Cc}]+$/iu.test(link) ? link : "";
}

function linkOf(text: string, ...places: RegExp[]): string | undefined {
  for (const place of places) {
    const link = place.exec(text)?.[1];
    if (link !== undefined) return link;
  }
  return undefined;
}

/** The links of a shortcut's text: the one it is for, or the first few that stand in it. */
export function parseShortcutLinks(text: string, fileName = ""): string[] {
  const extension = fileExtension(fileName);
  const isPropertyList = extension === "webloc" || /<plist/i.test(text);
  const isInternetShortcut = extension === "url" || /\[InternetShortcut\]/i.test(text);
  const link =
    (isPropertyList
      ? linkOf(
          text,
          /<key>\s*URL\s*<\/key>\s*<string>\s*(https?:\/\/[^<]*)<\/string>/i,
          /<string>\s*(https?:\/\/[^<]*)<\/string>/i,
        )
      : undefined) ?? (isInternetShortcut ? linkOf(text, /^[ \t]*URL[ \t]*=[ \t]*(https?:\/\/[^\r\n]*)/im) : undefined);
  if (link !== undefined) return [cleanLink(link)].filter(Boolean);

  const links = new Set<string>();
  for (const [found] of text.matchAll(/https?:\/\/[\w\-.~:/?#[\]@!$&'()*+,;=%]+/g)) {
    // The address of the format's own definition stands in every property list.
    if (found.includes("/DTDs/PropertyList")) continue;
    const clean = cleanLink(found);
    if (clean) links.add(clean);
    if (links.size === MAX_FILING_LINKS) break;
  }
  return [...links];
}

/** The links of a dropped shortcut file; none when it can't be read. */
export async function readShortcutFileLinks(file: File): Promise<string[]> {
  if (!endsInOneOf(file.name, SHORTCUT_FILE_EXTENSIONS)) return [];
  try {
    const links = parseShortcutLinks(await file.text(), file.name);
    if (links.length) return links;
    // A binary one: its letters stand between other bytes.
    const bytes = new Uint8Array(await file.arrayBuffer());
    const letters = Array.from(bytes, (byte) => (byte >= 32 && byte <= 126 ? String.fromCharCode(byte) : " "));
    return parseShortcutLinks(letters.join(""), file.name);
  } catch {
    return [];
  }
}
