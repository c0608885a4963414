import { allowsPrivate, type Seat } from "../../accounts";
import { readWords } from "../../files/readWords";
import { Refusal } from "../../refusal";
import type { SignedIn } from "../../sessions";
import type { Store } from "../../store";
import { extensionOf, fileDocument, requireFolder, type VaultDocument, type Visibility } from "../documents";
import { addBytes, newFile, readBytes } from "../fileBytes";

const programs = /^(exe|msi|bat|cmd|com|scr|ps1|vbs|js|jar|sh|app|dmg|apk)$/;

/** Whether the Vault takes a file of this name. */
export const isWelcome = (name: string) => !programs.test(extensionOf(name));

const mimes: Record<string, string> = {
  pdf: "application/pdf",
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  webp: "image/webp",
  gif: "image/gif",
  avif: "image/avif",
  heic: "image/heic",
  heif: "image/heif",
  csv: "text/csv",
  html: "text/html",
  md: "text/markdown",
  txt: "text/plain",
  zip: "application/zip",
};

/** A file's name without folders and control characters: it comes from somebody else's machine. */
const cleanName = (name: string) =>
  name
    .replace(/^.*[\\/]/, "")
    .replace(/\p{Control}/gu, "")
    .trim()
    .slice(-200) || "attachment";

/** Who sees a new document: whom the member says, else their firm. */
export function readVisibility(store: Store, { seat }: SignedIn, given: string): Visibility {
  if (!seat.org_id) return "private";
  if (given !== "private") return "firm";
  if (allowsPrivate(store, seat.org_id)) return "private";
  throw new Refusal(403, "Private documents are off for your firm. Choose your firm as the ones who see it.");
}

/** What passes between a member and the House is no matter of their firm's, unless the firm wants to see everything. */
export const ownVisibility = (store: Store, { org_id }: Seat): Visibility =>
  allowsPrivate(store, org_id) ? "private" : "firm";

export interface Filing {
  name: string;
  mime: string;
  /** Bytes that came just now, or a file that is held already. */
  bytes?: Buffer;
  fileId?: string;
  folderId?: string;
  visibility: Visibility;
  title?: string;
  docType?: string;
  source?: object;
}

/** Files what a member sent, with the words that can be read from it. */
export async function fileUpload(store: Store, { seat, member }: SignedIn, given: Filing): Promise<VaultDocument> {
  const name = cleanName(given.name);
  if (!isWelcome(name)) throw new Refusal(415, `The Vault takes no programs, such as ${name}.`);
  const folder = requireFolder(store, seat, given.folderId ?? "");
  const ext = extensionOf(name);
  const bytes = given.bytes ?? readBytes(store, given.fileId ?? "");
  const words = await readWords(ext, bytes);
  return store.inTransaction(() => {
    const fileId = given.fileId ?? newFile();
    if (given.bytes) addBytes(store, fileId, given.bytes);
    return fileDocument(store, seat, {
      file_id: fileId,
      folder_id: folder.id,
      name,
      title: given.title || name,
      mime:
        given.mime && given.mime !== "application/octet-stream"
          ? given.mime
          : (mimes[ext] ?? "application/octet-stream"),
      size: bytes.length,
      visibility: given.visibility,
      doc_type: given.docType ?? "",
      uploaded_by: member.name,
      source: given.source ? JSON.stringify(given.source) : "",
      words,
    });
  });
}

const EXCERPT = 2400;

/** What the page learns about a document that was filed. */
export const filedRecord = (document: VaultDocument) => ({
  ok: true,
  id: document.id,
  vault_id: document.id,
  node_id: document.id,
  name: document.name,
  title: document.title,
  category: document.doc_type || document.ext,
  folder_id: document.folder_id,
  ext: document.ext,
  mime: document.mime,
  size: document.size,
  visibility: document.visibility,
  // Words are read while the file is filed; scans have none that this House could read later.
  ocr_queued: false,
  excerpt: document.words.slice(0, EXCERPT),
});
