import { type ClipboardEvent, type DragEvent, useState } from "react";
import type { ComposerContext } from "../../../chat/composer/useComposerContext";
import { type ChatAttachment, MAX_ATTACH } from "../../../vault/attachmentRecords";
import { readDroppedLinksAndFiles } from "../../../vault/filing/droppedItems";
import { type DroppedEntries, extractFolderInputEntries, readFilesForFiling } from "../../../vault/filing/pickedFiles";
import type { TurnContents } from "../turn/runTurn";

/** What the member is writing: words, attachments and the records they named. */
export function useDraft(context: ComposerContext) {
  const [text, setText] = useState("");
  const [attachments, setAttachments] = useState<readonly ChatAttachment[]>([]);

  const attach = (attachment: ChatAttachment) => setAttachments((kept) => [...kept, attachment].slice(0, MAX_ATTACH));
  const attachFiles = (files: Iterable<File>) => readFilesForFiling(files, attach);
  const attachFolder = ({ folderName, entries }: DroppedEntries) => {
    if (entries.length > 0) attach({ kind: "folder", name: folderName || "folder", entries });
  };

  return {
    text,
    setText,
    attachments,
    attachFiles,
    attachFolder: (files: Iterable<File>) => attachFolder(extractFolderInputEntries(files)),
    attachPicture: (dataUrl: string) =>
      attach({
        kind: "image",
        name: `Photo ${new Date().toLocaleTimeString()}.jpg`,
        media_type: "image/jpeg",
        dataUrl,
      }),
    removeAttachment: (index: number) => setAttachments((kept) => kept.filter((_, at) => at !== index)),

    onPaste: (event: ClipboardEvent) => {
      if (event.clipboardData.files.length === 0) return;
      event.preventDefault();
      attachFiles(event.clipboardData.files);
    },
    onDrop: async (event: DragEvent) => {
      event.preventDefault();
      const dropped = await readDroppedLinksAndFiles(event.dataTransfer);
      if (dropped.isFolder) attachFolder(dropped);
      else attachFiles(dropped.files);
      if (dropped.urls.length > 0) setText((written) => [written, ...dropped.urls].filter(Boolean).join(" "));
    },

    isEmpty: !text.trim() && attachments.length === 0 && !context.contextItems.some(({ status }) => status === "ready"),
    contents: (): TurnContents => ({ attachments, references: context.buildStreamContextPatch() }),
    clear: () => {
      setText("");
      setAttachments([]);
      context.clearContextItems();
    },
  };
}
