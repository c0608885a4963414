import { type ClipboardEvent, useState } from "react";
import type { StreamContextPatch } from "../../../chat/composer/contextChips";
import type { ComposerContext } from "../../../chat/composer/useComposerContext";
import { useKeptText } from "../../../session/useKeptText";
import { type ChatAttachment, MAX_FILING_FILES } from "../../../vault/attachmentRecords";
import { readDroppedLinksAndFiles } from "../../../vault/filing/droppedItems";
import { type DroppedEntries, extractFolderInputEntries, readFilesForFiling } from "../../../vault/filing/pickedFiles";
import type { TurnContents } from "../turn/runTurn";

/** A message that came back for another try. */
export interface UnsentMessage {
  text: string;
  references?: StreamContextPatch | null;
}

/** The files of a paste. What is copied from a sheet or a letter brings a picture of itself, but its words are meant. */
function pastedFiles({ types, files }: DataTransfer): File[] {
  return types.includes("text/plain") && types.includes("text/html") ? [] : Array.from(files);
}

const cutNotice = (kept: number, of = "") =>
  `Only the first ${kept} files${of} were attached. Send the others with your next message.`;

/** What the member is writing: words, attachments and the records they named. */
export function useDraft(context: ComposerContext) {
  const [text, setText] = useKeptText("zq_concierge_draft");
  const [attachments, setAttachments] = useState<readonly ChatAttachment[]>([]);
  const [notice, setNotice] = useState("");

  const attach = (attachment: ChatAttachment) => setAttachments((kept) => [...kept, attachment]);
  const attachFiles = (files: readonly File[]) => {
    setNotice(files.length > MAX_FILING_FILES ? cutNotice(MAX_FILING_FILES) : "");
    readFilesForFiling(files, attach);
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
    removeAttachment: (index: number) => setAttachments((kept) => kept.filter((_, at) => at !== index)),

    isEmpty: !text.trim() && attachments.length === 0 && !context.contextItems.some(({ status }) => status === "ready"),
    contents: (): TurnContents => ({ attachments, references: context.buildStreamContextPatch() }),
    clear: () => {
      setText("");
      setAttachments([]);
      setNotice("");
      context.clearContextItems();
      context.closeAtMenu();
    },
    /** Puts it before whatever the member has begun meanwhile. */
    takeBack: ({ text: unsent, references }: UnsentMessage) => {
      setText((written) => [unsent, written].filter(Boolean).join("\n\n"));
      for (const document of references?.attachments ?? []) context.attachContextItem(document, "vault");
      for (const record of references?.mentions ?? []) context.attachContextItem(record, "mention");
    },
  };
}
