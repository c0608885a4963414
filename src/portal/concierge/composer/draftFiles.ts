/*
 * Gathers what goes along with the concierge's draft: files, pictures, folders and dropped links.
 * Attachments are kept in a list under the draft's key, links join the draft's text, and
 * `attachingNotice` tells how the last attempt went. Plain files are attached as they are read,
 * whereas a folder is uploaded to the vault first and attached as the resulting pack.
 */
import { keptLists } from "../../../session/keptList";
import { failureText } from "../../../session/replyFailure";
import { getSessionCacheKey, getStoredToken } from "../../../session/sessionStore";
import { changeKeptText } from "../../../session/useKeptText";
import { API_BASE_URL } from "../../../shell/apiAddresses";
import { holdPage } from "../../../shell/leaveReasons";
import { liveValue } from "../../../shell/liveValue";
import { type ChatAttachment, MAX_FILING_FILES } from "../../../vault/attachmentRecords";
import { readDroppedLinksAndFiles } from "../../../vault/filing/droppedItems";
import { type DroppedEntries, extractFolderInputEntries, readFilesForFiling } from "../../../vault/filing/pickedFiles";
import { uploadFolderArchive } from "../../../vault/upload/folderArchive";

/** Keeps what the member is writing to the concierge: its text, attachments and chips. */
export const CONCIERGE_DRAFT = "zq_concierge_draft";

export const attachmentsOf = keptLists<ChatAttachment>();

/** Told about what was attached last. */
export const attachingNotice = liveValue("");

const cutNotice = (kept: number, of = "") =>
  `Only the first ${kept} files${of} were attached. Send the others with your next message.`;
const refusedNotice = (refused: readonly File[]) =>
  `Not attached, for the House files nothing of this kind: ${refused.map(({ name }) => name).join(", ")}.`;

/**
 * Works from the list as it is now and makes a new one, so uploads that finish at different times
 * don't overwrite each other.
 */
const attach = (attachment: ChatAttachment) =>
  attachmentsOf.change(CONCIERGE_DRAFT, (attached) => [...attached, attachment]);

export function attachFiles(files: readonly File[]): void {
  // Accepted files arrive through `attach`; the refused ones are the return value.
  const refused = readFilesForFiling(files, attach);
  const notices = [
    files.length > MAX_FILING_FILES ? cutNotice(MAX_FILING_FILES) : "",
    refused.length > 0 ? refusedNotice(refused) : "",
  ];
  // Too many files and refused ones give two sentences in one notice. With neither, the empty text
  // clears an older notice.
  attachingNotice.set(notices.filter(Boolean).join(" "));
}

/**
 * The type is stated, not checked, so the caller has to pass a JPEG.
 */
export const attachPicture = (dataUrl: string) =>
  attach({ kind: "image", name: "capture.jpg", media_type: "image/jpeg", dataUrl });

/** Puts a folder into the vault at once; the message then carries it as a pack. */
async function attachFolder({ folderName, entries, truncated }: DroppedEntries): Promise<void> {
  // An empty folder ends here, before the page is held or a notice appears.
  if (entries.length === 0) return;
  // Compared again after the upload: if the session has changed meanwhile, the pack isn't attached
  // to a draft that may now be another member's.
  const seat = getSessionCacheKey();
  const release = holdPage("A folder is on its way into the vault");
  attachingNotice.set(`Putting ${folderName || "the folder"} into your vault…`);
  // Prepared beforehand and shown at the end: 200 entries kept of a larger folder "Plans" give
  // "Only the first 200 files of Plans were attached."
  let notice = truncated ? cutNotice(entries.length, ` of ${folderName}`) : "";
  try {
    const pack = await uploadFolderArchive(entries, API_BASE_URL, getStoredToken(), { folderName });
    if (seat === getSessionCacheKey()) {
      attach({ kind: "folder", name: pack.folder_name || pack.zip_name || "folder", preUploadedManifest: pack });
    }
  } catch (failure) {
    // Takes the place of the notice about a cut folder, as nothing was attached.
    notice = failureText(failure, "Folder upload could not be filed.");
  } finally {
    // Runs after a failure too; otherwise the page would stay held.
    release();
  }
  // Replaces the progress text, or clears it when all went well.
  attachingNotice.set(notice);
}

export const attachFolderFiles = (files: Iterable<File>) => void attachFolder(extractFolderInputEntries(files));

/** Takes what was dropped on the page; answers whether it brought a folder or links. */
export async function attachDropped(data: DataTransfer): Promise<boolean> {
  const dropped = await readDroppedLinksAndFiles(data);
  if (dropped.urls.length > 0) {
    // Links follow the trimmed text with single spaces: "See " and two links become "See", the
    // first and the second. An empty draft leaves no leading space.
    changeKeptText(CONCIERGE_DRAFT, (written) => [written.trim(), ...dropped.urls].filter(Boolean).join(" "));
  }
  // The upload isn't awaited, so the answer comes while the folder is still on its way; its
  // failure is told through the notice.
  if (dropped.isFolder) void attachFolder(dropped);
  else attachFiles(dropped.files);
  return dropped.isFolder || dropped.urls.length > 0;
}
