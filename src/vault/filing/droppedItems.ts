import { type FolderEntry, MAX_FILING_FOLDER_FILES, MAX_FILING_LINKS } from "../attachmentRecords";
import { endsInOneOf, SHORTCUT_FILE_EXTENSIONS } from "./fileKinds";
import { type DroppedEntries, entriesByRelativePath, keptFolder, topFolder, withoutSystemFiles } from "./pickedFiles";
import { readShortcutFileLinks, withoutEndPunctuation } from "./shortcutLinks";

const DEEPEST_LEVEL = 8;
const MOST_READ = 2 * MAX_FILING_FOLDER_FILES;

const isDirectory = (entry: FileSystemEntry): entry is FileSystemDirectoryEntry => entry.isDirectory;
const isFile = (entry: FileSystemEntry): entry is FileSystemFileEntry => entry.isFile;

const readFile = (entry: FileSystemFileEntry) => new Promise<File>((resolve, reject) => entry.file(resolve, reject));

/** A directory's children; a reader hands them out in batches until it answers an empty one. */
async function readChildren(directory: FileSystemDirectoryEntry): Promise<FileSystemEntry[]> {
  const reader = directory.createReader();
  const children: FileSystemEntry[] = [];
  try {
    for (;;) {
      const batch = await new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject));
      if (!batch.length) break;
      children.push(...batch);
    }
  } catch {
    // What it gave so far is kept.
  }
  return children;
}

/** Adds a dropped item's files to the list, depth first, as far as the limits allow. */
export async function walkDroppedEntry(
  entry: FileSystemEntry | null,
  parentPath = "",
  collected: FolderEntry[] = [],
  depth = 0,
): Promise<FolderEntry[]> {
  if (!entry || depth > DEEPEST_LEVEL || collected.length >= MOST_READ) return collected;
  const pathOf = (name: string) => (parentPath ? `${parentPath}/${name}` : name);
  if (isFile(entry)) {
    try {
      const file = await readFile(entry);
      collected.push({ file, path: entry.fullPath?.replace(/^\/+/, "") || pathOf(file.name) });
    } catch {
      // A file that can't be read is left out.
    }
  } else if (isDirectory(entry)) {
    for (const child of await readChildren(entry)) {
      if (collected.length >= MOST_READ) break;
      await walkDroppedEntry(child, pathOf(entry.name || "Folder"), collected, depth + 1);
    }
  }
  return collected;
}

/** Reads the files and folders of a drop. Call it before anything is awaited: the browser empties the drop's data. */
export async function extractDroppedEntries(data: DataTransfer): Promise<DroppedEntries> {
  const dropped = Array.from(data.items ?? [], (item) => item.webkitGetAsEntry?.() ?? null);
  const loose = Array.from(data.files ?? []);

  const directory = dropped.find((entry) => entry?.isDirectory);
  if (directory) {
    const found: FolderEntry[] = [];
    for (const entry of dropped) await walkDroppedEntry(entry, "", found);
    return keptFolder(directory.name || "Property Folder", withoutSystemFiles(found));
  }
  if (loose.some((file) => file.webkitRelativePath?.includes("/"))) {
    const entries = entriesByRelativePath(loose);
    return keptFolder(topFolder(entries) || "Property Folder", entries);
  }
  return {
    isFolder: false,
    folderName: "",
    entries: loose.map((file) => ({ file, path: file.name })),
    totalFound: loose.length,
    truncated: false,
  };
}

function readPayload(data: DataTransfer, type: string): string {
  try {
    return data.getData(type);
  } catch {
    return "";
  }
}

const LINK = /https?:\/\/[^\s<>"')\]]+/gi;

/** The candidate as a link; empty when it is none. */
function asLink(candidate: string): string {
  const text = withoutEndPunctuation(candidate.trim());
  return text.match(LINK)?.[0] === text ? text : "";
}

export interface DroppedLinksAndFiles extends DroppedEntries {
  urls: string[];
  files: File[];
}

/** Reads everything that a drop brings: links, also those inside shortcut files, and files. */
export async function readDroppedLinksAndFiles(data: DataTransfer): Promise<DroppedLinksAndFiles> {
  const uriList = readPayload(data, "text/uri-list");
  const plainText = readPayload(data, "text/plain");
  const reading = extractDroppedEntries(data);

  const urls = new Set<string>();
  const take = (candidate: string) => {
    const link = asLink(candidate);
    if (link) urls.add(link);
  };
  for (const line of uriList.split(/\r?\n/)) if (!line.startsWith("#")) take(line);
  if (!urls.size) {
    for (const [found] of plainText.matchAll(LINK)) {
      take(found);
      if (urls.size === MAX_FILING_LINKS) break;
    }
  }

  const dropped = await reading;
  const entries: FolderEntry[] = [];
  for (const entry of dropped.entries) {
    if (endsInOneOf(entry.file.name, SHORTCUT_FILE_EXTENSIONS)) (await readShortcutFileLinks(entry.file)).forEach(take);
    else entries.push(entry);
  }
  return {
    urls: [...urls],
    isFolder: dropped.isFolder && entries.length > 0,
    folderName: dropped.folderName,
    entries,
    files: entries.map(({ file }) => file),
    totalFound: entries.length,
    truncated: dropped.truncated,
    left: dropped.left,
  };
}
