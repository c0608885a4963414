/*
 * Turns an uploaded folder or zip archive into a new Vault folder with one document for each file
 * taken. Both routes bring their upload into the same list of entries and hand it to
 * `fileEntries`, which files them in turn through `fileUpload` and reports what was filed and what
 * was skipped. For archives `unpack` comes first: it chooses files by name and stated size before
 * they are decompressed, and checks their lengths afterwards. An entry without bytes is how it
 * tells `fileEntries` that a file was left out.
 */
import { type UnzipFileInfo, type Unzipped, unzip } from "fflate";
import { readUploadForm } from "../../files/uploadForm";
import { Refusal } from "../../refusal";
import type { Routes } from "../../routes";
import type { SignedIn } from "../../sessions";
import { createFolder, type VaultDocument } from "../documents";
import { fileUpload, isWelcome, readVisibility } from "./filing";
import { propertyPackOf } from "./propertyPack";

const MIB = 1024 * 1024;
/**
 * Limits the uploaded archive and also, separately, the sum of the unpacked sizes of the files
 * taken from it.
 */
const LARGEST_ARCHIVE = 512 * MIB;
/**
 * Limits one file inside an archive, and the whole form when a folder is uploaded.
 */
const LARGEST_MEMBER = 256 * MIB;
const MOST_MEMBERS = 200;
const EXCERPT = 500;

interface Entry {
  path: string;
  mime: string;
  /** Missing for what isn't taken. */
  bytes?: Buffer;
}

const baseName = (path: string) => path.split("/").at(-1) ?? path;

/** Folders and what computers put beside people's files are nobody's documents. */
const isDocument = (path: string) => !/(?:^|\/)(?:__MACOSX\/.*|\.DS_Store|Thumbs\.db)$|\/$/i.test(path);

/**
 * An archive's names count as Western unless it marks them, which few programs do; most of them write UTF-8. Those of Macs
 * have "é" as two characters.
 */
function readName(name: string): string {
  // Characters beyond one byte show that the name was already decoded as Unicode; turning it into
  // Latin-1 bytes below would destroy them.
  if (/[^\0-\xff]/.test(name)) return name.normalize();
  try {
    // Takes the characters back to their bytes and reads those as UTF-8: "Ã©" is C3 A9 and becomes
    // "é". `fatal` is needed so that bytes that aren't UTF-8 throw instead of turning into
    // replacement signs; a lone "é" is E9, throws, and keeps its name.
    return new TextDecoder("utf-8", { fatal: true }).decode(Buffer.from(name, "latin1")).normalize();
  } catch {
    return name;
  }
}

/** The files of an archive; those beyond the limits are named without their bytes. */
export function unpack(archive: Buffer): Promise<Entry[]> {
  const left: Entry[] = [];
  let room = LARGEST_ARCHIVE;
  let count = 0;
  const sizes = new Map<string, number>();
  const filter = ({ name, originalSize }: UnzipFileInfo) => {
    if (!isDocument(name)) return false;
    // `room` shrinks with each file taken: after 400 MiB, 112 MiB are left, so a file of 150 MiB
    // is passed over although it is below the limit for one file, and a smaller one after it may
    // still fit.
    const taken = isWelcome(name) && originalSize <= Math.min(LARGEST_MEMBER, room) && count < MOST_MEMBERS;
    if (taken) {
      count += 1;
      room -= originalSize;
      // Keyed by the raw name, because `isWhole` looks it up under the names that `unzip` returns;
      // `readName` is applied only later.
      sizes.set(name, originalSize);
    } else left.push({ path: readName(name), mime: "" });
    return taken;
  };
  // What a lock has left of a file may be read without a failure, but hardly ever at its length.
  const isWhole = ([name, { length }]: [string, Uint8Array]) => length === sizes.get(name);
  return new Promise<Unzipped>((resolve, reject) => {
    // A wrong length rejects with an empty `failure`, which is enough: the handler below ignores
    // the reason and gives the same refusal for both cases.
    unzip(archive, { filter }, (failure, files) =>
      !failure && Object.entries(files).every(isWhole) ? resolve(files) : reject(failure),
    );
  }).then(
    (files) => {
      const taken = Object.entries(files).map(([path, bytes]) => {
        return { path: readName(path), mime: "", bytes: Buffer.from(bytes) };
      });
      // Files taken come before those left out, so the order may differ from the archive's.
      return [...taken, ...left];
    },
    () => {
      throw new Refusal(400, "That archive could not be opened. It may be damaged or locked.");
    },
  );
}

/** Whole folders and archives, each into a Vault folder of its own. */
export const archiveRoutes: Routes = ({ members }, house) => {
  const { store } = house;

  async function fileEntries(signedIn: SignedIn, name: string, visibility: string, filed: string, entries: Entry[]) {
    // Comes before `createFolder`, so a refused visibility leaves no empty folder behind.
    const seen = readVisibility(store, signedIn, visibility);
    const folder = createFolder(store, signedIn.seat, name);
    const documents: VaultDocument[] = [];
    const members: object[] = [];
    for (const { path, mime, bytes } of entries) {
      const member = { name: baseName(path), path };
      // Folder uploads reach this point without a check of their names, and `fileUpload` would
      // throw on a program and end the whole upload. An empty file still has a buffer and is
      // filed.
      if (!bytes || !isWelcome(path)) {
        members.push({ ...member, status: "skipped" });
        continue;
      }
      const document = await fileUpload(store, signedIn, {
        name: member.name,
        mime,
        bytes,
        folderId: folder.id,
        visibility: seen,
        source: { path },
      });
      documents.push(document);
      members.push({ ...member, status: filed, vault_id: document.id, excerpt: document.words.slice(0, EXCERPT) });
    }
    return {
      ok: true,
      folder_id: folder.id,
      folder_name: folder.name,
      counts: { total: entries.length, extracted: documents.length, skipped: entries.length - documents.length },
      members,
      vault_ids: documents.map(({ id }) => id),
      property_pack: propertyPackOf(documents),
    };
  }

  members.post("/workspace/upload-folder", async (asked) => {
    const form = await readUploadForm(asked.request, LARGEST_MEMBER);
    const paths = form.all("paths");
    // Paths belong to files by position, so the filter must come last: dropping a `.DS_Store`
    // earlier would give each later file its neighbour's path. A file without a path goes by its
    // name.
    const entries = form.files
      .slice(0, MOST_MEMBERS)
      .map(({ name, mime, bytes }, index) => ({ path: paths[index] || name, mime, bytes }))
      .filter(({ path }) => isDocument(path));
    if (entries.length === 0) throw new Refusal(400, "There are no files in that folder.");
    const name = form.text("folder_name").trim() || "Uploaded Folder";
    return { kind: "folder", ...(await fileEntries(asked, name, form.text("visibility"), "filed", entries)) };
  });

  members.post("/workspace/upload-zip", async (asked) => {
    const form = await readUploadForm(asked.request, LARGEST_ARCHIVE);
    const [archive] = form.files;
    if (!archive) throw new Refusal(400, "There is no archive in this request.");
    const entries = await unpack(archive.bytes);
    if (entries.length === 0) throw new Refusal(400, `${archive.name} is empty.`);
    // "Deal.zip" gives the folder "Deal"; a file named just ".zip" gives "Archive".
    const name = archive.name.replace(/\.zip$/i, "") || "Archive";
    const filed = await fileEntries(asked, name, form.text("visibility"), "extracted", entries);
    // The archive stays beside what was in it.
    await fileUpload(store, asked, {
      ...archive,
      folderId: filed.folder_id,
      visibility: readVisibility(store, asked, form.text("visibility")),
    });
    // The counts, members and ids were settled before the archive itself was filed, so they don't
    // include it.
    return { kind: "zip", zip_name: archive.name, ...filed };
  });
};
