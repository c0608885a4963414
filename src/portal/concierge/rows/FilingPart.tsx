import { use } from "react";
import { FilingCard, type FilingCardRecord } from "../../../chat/answerCards/FilingCard";
import { ThreadActions } from "./threadActions";

/** The receipt of what a message put into the vault, which opens it there. */
export function FilingPart({ card }: { card: FilingCardRecord }) {
  const { openPanel } = use(ThreadActions);
  return (
    <FilingCard
      card={card}
      onVault={(folder) =>
        openPanel({
          type: "doc-search",
          query: "",
          ...(folder?.folder_id && { folderId: folder.folder_id, folderName: folder.name }),
        })
      }
    />
  );
}
