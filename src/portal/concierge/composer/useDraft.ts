import { type ClipboardEvent, useState, useSyncExternalStore } from "react";
import type { ComposerContext } from "../../../chat/composer/useComposerContext";
import { useKeptList } from "../../../session/keptList";
import { type TextUpdate, useKeptText } from "../../../session/useKeptText";
import type { TurnContents } from "../turn/conciergeTurn";
import { clearCarried, pagesOf, readCarried } from "./conciergeDraft";
import { attachFiles, attachingNotice, attachmentsOf, CONCIERGE_DRAFT } from "./draftFiles";

/** The files of a paste. What is copied from a sheet or a letter brings a picture of itself, but its words are meant. */
function pastedFiles({ types, files }: DataTransfer): File[] {
  return types.includes("text/plain") && types.includes("text/html") ? [] : Array.from(files);
}

/** What the member is writing: words, attachments and the records they named. */
export function useDraft(context: ComposerContext) {
  const [text, keepText] = useKeptText(CONCIERGE_DRAFT);
  const attachments = useKeptList(attachmentsOf, CONCIERGE_DRAFT);
  const notice = useSyncExternalStore(attachingNotice.subscribe, attachingNotice.get);
  const [isHeld, setHeld] = useState(false);

  const setText = (update: TextUpdate) => {
    setHeld(false);
    keepText(update);
  };

  return {
    text,
    setText,
    attachments,
    /** Told about what was attached last. */
    notice,
    attachPasted: (event: ClipboardEvent) => {
      const files = pastedFiles(event.clipboardData);
      if (files.length === 0) return;
      event.preventDefault();
      attachFiles(files);
    },
    removeAttachment: (removed: number) =>
      attachmentsOf.change(CONCIERGE_DRAFT, (attached) => attached.filter((_, at) => at !== removed)),

    /** The member pressed Send, and nobody could take the message yet. */
    isHeld,
    hold: () => setHeld(true),

    isEmpty: !text.trim() && attachments.length === 0 && !context.contextItems.some(({ status }) => status === "ready"),
    contents: (): TurnContents => ({ ...readCarried(), pages: new Map(pagesOf.read(CONCIERGE_DRAFT)) }),
    clear: () => {
      setText("");
      pagesOf.change(CONCIERGE_DRAFT, () => []);
      clearCarried();
      context.closeAtMenu();
    },
  };
}
