import { keptLists, keptValues } from "../../session/keptText/keptList";
import { changeKeptText } from "../../session/keptText/useKeptText";
import { failureText } from "../../session/requests/replyFailure";
import { getSessionCacheKey, getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { holdPage } from "../../shell/leaveReasons";
import { liveValue } from "../../shell/liveValue";
import { type ChatAttachment, MAX_FILING_FILES } from "../../vault/attachmentRecords";
import { readDroppedLinksAndFiles } from "../../vault/filing/droppedItems";
import { type DroppedEntries, extractFolderInputEntries, readFilesForFiling } from "../../vault/filing/pickedFiles";
import { uploadFolderArchive } from "../../vault/upload/folderArchive";

/** The files of each text that is being written. `draft` is the text's key here and below. */
export const attachmentsOf = keptLists<ChatAttachment>();

/** Told about what was attached last. */
export const attachingNotices = keptValues("");
const tell = (draft: string, notice: string) => attachingNotices.change(draft, () => notice);

const cutNotice = (kept: number, of = "") =>
  `Only the first ${kept} files${of} were attached. Send the others with your next message.`;
const refusedNotice = (refused: readonly File[]) =>
  `Not attached here: ${refused.map(({ name }) => name).join(", ")}. A note, a message or a folder takes files of this kind.`;

const attach = (draft: string, attachment: ChatAttachment) =>
  attachmentsOf.change(draft, (attached) => [...attached, attachment]);

/** Picks whose files aren't all attached yet, each by its text. */
export const unreadPicks = liveValue<readonly { draft: string }[]>([]);
export const isReadingFor = (draft: string) => unreadPicks.get().some((pick) => pick.draft === draft);

interface AwaitedMessage {
  /** The member hasn't gone on with it. */
  isSame: () => boolean;
  send: () => void;
}

/** Messages that were sent before all their files were attached: they go out then, whatever is open. */
export const awaitedMessages = keptValues<AwaitedMessage | null>(null);

function sendAwaited(draft: string): void {
  const message = awaitedMessages.read(draft);
  awaitedMessages.change(draft, () => null);
  if (message?.isSame()) message.send();
}

export function attachFiles(draft: string, files: readonly File[]): void {
  const { refused, done } = readFilesForFiling(files, (attachment) => attach(draft, attachment));
  const pick = { draft };
  const release = holdPage("Files are being read for a message, which may have been sent");
  unreadPicks.set([...unreadPicks.get(), pick]);
  void done.then(() => {
    unreadPicks.set(unreadPicks.get().filter((other) => other !== pick));
    if (!isReadingFor(draft)) sendAwaited(draft);
    release();
  });
  const notices = [
    files.length > MAX_FILING_FILES ? cutNotice(MAX_FILING_FILES) : "",
    refused.length > 0 ? refusedNotice(refused) : "",
  ];
  tell(draft, notices.filter(Boolean).join(" "));
}

export const attachPicture = (draft: string, dataUrl: string) =>
  attach(draft, { kind: "image", name: "capture.jpg", media_type: "image/jpeg", dataUrl });

/** Folders on their way into the vault. What is sent meanwhile goes without them. */
export const foldersUnderWay = keptLists<{ name: string }>();

/** Tells who sees a folder in the vault; without an answer the member's firm does. */
export type FolderVisibility = () => Promise<"private" | undefined>;

/** Puts a folder into the vault at once; the message then carries it as a pack. */
async function attachFolder(
  draft: string,
  { folderName, entries, truncated, left }: DroppedEntries,
  seenBy?: FolderVisibility,
): Promise<void> {
  if (entries.length === 0) return;
  const seat = getSessionCacheKey();
  const release = holdPage("A folder is on its way into the vault");
  const folder = { name: folderName || "the folder" };
  foldersUnderWay.change(draft, (others) => [...others, folder]);
  tell(draft, "");
  let notice = truncated ? cutNotice(entries.length, ` of ${folderName}`) : "";
  try {
    const visibility = await seenBy?.();
    const pack = await uploadFolderArchive(entries, API_BASE_URL, getStoredToken(), { folderName, visibility, left });
    if (seat === getSessionCacheKey()) {
      attach(draft, { kind: "folder", name: pack.folder_name || pack.zip_name || "folder", preUploadedManifest: pack });
    }
  } catch (failure) {
    notice = failureText(failure, "Folder upload could not be filed.");
  } finally {
    release();
    foldersUnderWay.change(draft, (all) => all.filter((each) => each !== folder));
  }
  if (notice) tell(draft, notice);
}

export const attachFolderFiles = (draft: string, files: Iterable<File>, seenBy?: FolderVisibility) =>
  void attachFolder(draft, extractFolderInputEntries(files), seenBy);

/** Takes what was dropped on the page; answers whether it brought a folder or links. */
export async function attachDropped(draft: string, data: DataTransfer, seenBy?: FolderVisibility): Promise<boolean> {
  const dropped = await readDroppedLinksAndFiles(data);
  if (dropped.urls.length > 0) {
    changeKeptText(draft, (written) => [written.trim(), ...dropped.urls].filter(Boolean).join(" "));
  }
  if (dropped.isFolder) void attachFolder(draft, dropped, seenBy);
  else attachFiles(draft, dropped.files);
  return dropped.isFolder || dropped.urls.length > 0;
}
