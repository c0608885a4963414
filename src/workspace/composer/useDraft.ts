import { type ClipboardEvent, useState, useSyncExternalStore } from "react";
import type { ComposerContext } from "../../chat/composer/useComposerContext";
import { useKeptList, useKeptValue } from "../../session/keptText/keptList";
import { type TextUpdate, useKeptText } from "../../session/keptText/useKeptText";
import { attachFiles, attachingNotices, attachmentsOf, foldersUnderWay, isReadingFor, unreadPicks } from "./draftFiles";
import { clearCarried, type DraftContents, pagesOf, readCarried } from "./messageDraft";

/** The files of a paste. What is copied from a sheet or a letter brings a picture of itself, but its words are meant. */
function pastedFiles({ types, files }: DataTransfer): File[] {
  return types.includes("text/plain") && types.includes("text/html") ? [] : Array.from(files);
}

/** What the member is writing: words, attachments and the records they named. */
export function useDraft(draft: string, context: ComposerContext) {
  const [text, keepText] = useKeptText(draft);
  const attachments = useKeptList(attachmentsOf, draft);
  const lastNotice = useKeptValue(attachingNotices, draft);
  const folders = useKeptList(foldersUnderWay, draft).map(({ name }) => `Putting ${name} into your vault…`);
  const isReading = useSyncExternalStore(unreadPicks.subscribe, () => isReadingFor(draft));
  const [isHeld, setHeld] = useState(false);

  const setText = (update: TextUpdate) => {
    setHeld(false);
    keepText(update);
  };

  return {
    text,
    setText,
    attachments,
    /** Not all that was picked is among them yet. */
    isReading,
    /** Told about what is being attached, and what was last. */
    notice: [...folders, lastNotice].filter(Boolean).join(" "),
    attachPasted: (event: ClipboardEvent) => {
      const files = pastedFiles(event.clipboardData);
      if (files.length === 0) return;
      event.preventDefault();
      attachFiles(draft, files);
    },
    removeAttachment: (removed: number) =>
      attachmentsOf.change(draft, (attached) => attached.filter((_, at) => at !== removed)),

    /** The member pressed Send, and nobody could take the message yet. */
    isHeld,
    hold: () => setHeld(true),

    isEmpty:
      !text.trim() &&
      attachments.length === 0 &&
      !isReading &&
      !context.contextItems.some(({ status }) => status === "ready"),
    contents: (): DraftContents => ({ ...readCarried(draft), pages: new Map(pagesOf.read(draft)) }),
    clear: () => {
      setText("");
      pagesOf.change(draft, () => []);
      clearCarried(draft);
      context.closeAtMenu();
    },
  };
}
