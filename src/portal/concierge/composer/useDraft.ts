import { type ClipboardEvent, useState } from "react";
import type { ComposerContext } from "../../../chat/composer/useComposerContext";
import { useKeptList } from "../../../session/keptList";
import { type TextUpdate, useKeptText } from "../../../session/useKeptText";
import { type ChatAttachment, MAX_FILING_FILES } from "../../../vault/attachmentRecords";
import { readDroppedLinksAndFiles } from "../../../vault/filing/droppedItems";
import { type DroppedEntries, extractFolderInputEntries, readFilesForFiling } from "../../../vault/filing/pickedFiles";
import type { TurnContents } from "../turn/runTurn";
import { attachmentsOf, CONCIERGE_DRAFT, pagesOf } from "./conciergeDraft";

/** The files of a paste. What is copied from a sheet or a letter brings a picture of itself, but its words are meant. */
function pastedFiles({ types, files }: DataTransfer): File[] {
  return types.includes("text/plain") && types.includes("text/html") ? [] : Array.from(files);
}

const cutNotice = (kept: number, of = "") =>
  `Only the first ${kept} files${of} were attached. Send the others with your next message.`;
const refusedNotice = (refused: readonly File[]) =>
  `Not attached, for the House files nothing of this kind: ${refused.map(({ name }) => name).join(", ")}.`;

/** What the member is writing: words, attachments and the records they named. */
export function useDraft(context: ComposerContext) {
  const [text, keepText] = useKeptText(CONCIERGE_DRAFT);
  const attachments = useKeptList(attachmentsOf, CONCIERGE_DRAFT);
  const [notice, setNotice] = useState("");
  const [isHeld, setHeld] = useState(false);

  const setText = (update: TextUpdate) => {
    setHeld(false);
    keepText(update);
  };
  const attach = (attachment: ChatAttachment) =>
    attachmentsOf.change(CONCIERGE_DRAFT, (attached) => [...attached, attachment]);
  const attachFiles = (files: readonly File[]) => {
    const refused = readFilesForFiling(files, attach);
    const notices = [
      files.length > MAX_FILING_FILES ? cutNotice(MAX_FILING_FILES) : "",
      refused.length > 0 ? refusedNotice(refused) : "",
    ];
    setNotice(notices.filter(Boolean).join(" "));
  };
  const attachFolder = ({ folderName, entries, truncated }: DroppedEntries) => {
    setNotice(truncated ? cutNotice(entries.length, ` of ${folderName}`) : "");
    if (entries.length > 0) attach({ kind: "folder", name: folderName || "folder", entries });
  };

  return {
    text,
    setText,
    attachments,
    /** Told about what was attached last. */
    notice,
    attachFiles,
    attachFolder: (files: Iterable<File>) => attachFolder(extractFolderInputEntries(files)),
    attachPicture: (dataUrl: string) =>
      attach({ kind: "image", name: "capture.jpg", media_type: "image/jpeg", dataUrl }),
    attachPasted: (event: ClipboardEvent) => {
      const files = pastedFiles(event.clipboardData);
      if (files.length === 0) return;
      event.preventDefault();
      attachFiles(files);
    },
    attachDropped: async (data: DataTransfer) => {
      const dropped = await readDroppedLinksAndFiles(data);
      if (dropped.isFolder) attachFolder(dropped);
      else attachFiles(dropped.files);
      if (dropped.urls.length > 0) setText((written) => [written.trim(), ...dropped.urls].filter(Boolean).join(" "));
    },
    removeAttachment: (index: number) =>
      attachmentsOf.change(CONCIERGE_DRAFT, (attached) => attached.filter((_, at) => at !== index)),

    /** The member pressed Send, and nobody could take the message yet. */
    isHeld,
    hold: () => setHeld(true),

    isEmpty: !text.trim() && attachments.length === 0 && !context.contextItems.some(({ status }) => status === "ready"),
    contents: (): TurnContents => ({
      attachments,
      references: context.buildStreamContextPatch(),
      pages: new Map(pagesOf.read(CONCIERGE_DRAFT)),
    }),
    clear: () => {
      setText("");
      attachmentsOf.change(CONCIERGE_DRAFT, () => []);
      pagesOf.change(CONCIERGE_DRAFT, () => []);
      setNotice("");
      context.clearContextItems();
      context.closeAtMenu();
    },
  };
}
