import {
  type ChatAttachment,
  type FolderEntry,
  MAX_ATTACH,
  MAX_FILING_FILES,
  MAX_FILING_FOLDER_FILES,
} from "../attachmentRecords";
import { fileExtension, isPictureName } from "../fileNames";
import { DIRECT_UPLOAD_THRESHOLD_BYTES } from "../upload/workspaceUpload";
import { isArchiveFile, isInlinePicture, isPdfFile, isPlainFile, isSupportedVaultFile } from "./fileKinds";

/** A folder, or a handful of loose files, as far as they were read. */
export interface DroppedEntries {
  isFolder: boolean;
  folderName: string;
  entries: FolderEntry[];
  totalFound: number;
  /** More files were found than were kept. */
  truncated: boolean;
  /** These, as far as they were read. */
  left?: FolderEntry[];
}

type FileList = ArrayLike<File> | Iterable<File> | null | undefined;

/** Base64 writes three bytes as four letters: whole threes fit together. */
const PIECE = 3 * 64 * 1024;

function readWhole(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}

/** A file as a data address, piece by piece: the browser turns a photo into letters at once and holds up the page. */
export async function* readDataUrlPieces(file: Blob): AsyncGenerator<string> {
  for (let from = 0; from === 0 || from < file.size; from += PIECE) {
    const piece = await readWhole(file.slice(from, from + PIECE, file.type));
    yield from === 0 ? piece : piece.slice(piece.lastIndexOf(",") + 1);
  }
}

export async function readAsDataUrl(file: Blob): Promise<string> {
  const pieces: string[] = [];
  for await (const piece of readDataUrlPieces(file)) pieces.push(piece);
  return pieces.join("");
}

function plainAttachment(file: File, otherType = ""): ChatAttachment {
  const mediaType = file.type || otherType || "application/octet-stream";
  return { kind: "file", name: file.name, file, media_type: mediaType, size: file.size };
}

interface FilingPick {
  /** Of kinds that the vault doesn't take. */
  refused: File[];
  /** Settles once every file has been handed on. */
  done: Promise<void>;
}

/** Hands on each picked file as an attachment: at once, or when it has been read for the model to see. */
export function readFilesForFiling(files: FileList, sink: (attachment: ChatAttachment) => void): FilingPick {
  const refused: File[] = [];
  let lastRead = Promise.resolve();
  for (const file of Array.from(files ?? []).slice(0, MAX_FILING_FILES)) {
    if (isPlainFile(file)) {
      sink(plainAttachment(file));
      continue;
    }
    if (isArchiveFile(file)) {
      sink(plainAttachment(file, "application/zip"));
      continue;
    }
    const isPdf = isPdfFile(file);
    if (!isPdf && !isInlinePicture(file)) {
      refused.push(file);
      continue;
    }

    const unread = plainAttachment(file, isPdf ? "application/pdf" : "image/jpeg");
    if (file.size > DIRECT_UPLOAD_THRESHOLD_BYTES) sink(unread);
    else {
      // One after the other: together they would leave the page no time.
      lastRead = lastRead
        .then(() => readAsDataUrl(file))
        .then(
          (dataUrl) => sink({ ...unread, kind: isPdf ? "pdf" : "image", dataUrl }),
          // It can still be filed, only not shown to the model.
          () => sink(unread),
        );
    }
  }
  return { refused, done: lastRead };
}

const isPicture = ({ name, type }: File) =>
  /^image\/(jpeg|png|webp|gif|avif|heic|heif)$/i.test(type) || isPictureName(name);

async function readAttachment(file: File): Promise<ChatAttachment> {
  const kind = isPicture(file) ? "image" : isPdfFile(file) ? "pdf" : "file";
  const otherType = { image: "image/jpeg", pdf: "application/pdf", file: isArchiveFile(file) ? "application/zip" : "" };
  const attachment: ChatAttachment = { ...plainAttachment(file, otherType[kind]), kind, ext: fileExtension(file.name) };
  const canRead = typeof FileReader !== "undefined" && file.size <= DIRECT_UPLOAD_THRESHOLD_BYTES;
  if (kind === "file" || !canRead) return attachment;
  try {
    return { ...attachment, dataUrl: await readAsDataUrl(file) };
  } catch {
    return attachment;
  }
}

/** Reads files as attachments, each as far as it can be read. A sink gets them as they are ready. */
export async function readFilesAsAttachments(
  files: FileList,
  sink?: ((attachment: ChatAttachment) => void) | ChatAttachment[],
): Promise<ChatAttachment[]> {
  const supported = Array.from(files ?? [])
    .slice(0, MAX_ATTACH)
    .filter(isSupportedVaultFile);
  const inOrder = await Promise.all(
    supported.map(async (file) => {
      const attachment = await readAttachment(file);
      if (typeof sink === "function") sink(attachment);
      else sink?.push(attachment);
      return attachment;
    }),
  );
  return Array.isArray(sink) ? sink : inOrder;
}

/** Files that systems leave in folders. */
const isSystemFile = ({ name }: File) => /^(\.DS_Store|Thumbs\.db)$/i.test(name);

export const withoutSystemFiles = (found: readonly FolderEntry[]) => found.filter(({ file }) => !isSystemFile(file));

/** A folder's files, as many as are kept. */
export function keptFolder(folderName: string, files: readonly FolderEntry[]): DroppedEntries {
  return {
    isFolder: true,
    folderName,
    entries: files.slice(0, MAX_FILING_FOLDER_FILES),
    totalFound: files.length,
    truncated: files.length > MAX_FILING_FOLDER_FILES,
    left: files.slice(MAX_FILING_FOLDER_FILES),
  };
}

/** Loose files with the path that the browser gives them inside a folder. */
export function entriesByRelativePath(files: FileList): FolderEntry[] {
  const entries = Array.from(files ?? []).map((file) => {
    return { file, path: (file.webkitRelativePath || file.name).replace(/^\/+/, "") };
  });
  return withoutSystemFiles(entries);
}

/** The folder that the first file lies in. */
export const topFolder = ([first]: readonly FolderEntry[]) =>
  first?.path.includes("/") ? (first.path.split("/")[0] ?? "") : "";

/** Reads what a folder dialog returned. */
export function extractFolderInputEntries(files: FileList): DroppedEntries {
  const entries = entriesByRelativePath(files);
  return { ...keptFolder(topFolder(entries) || "Uploaded Folder", entries), isFolder: entries.length > 0 };
}
