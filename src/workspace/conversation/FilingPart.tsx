import { use } from "react";
import { FilingCard, type FilingCardRecord } from "../../chat/answerCards/FilingCard";
import { ThreadActionsContext } from "./threadActions";

/** The receipt of what a message put into the vault, which opens it there; a home's papers lead to its sale, too. */
export function FilingPart({ card }: { card: FilingCardRecord }) {
  const { openPanel, openSellDraft } = use(ThreadActionsContext);
  const { sell, prefill, docs, deed_node_id } = card;
  return (
    <FilingCard
      card={card}
      onVault={(folder) => {
        if (!folder) openPanel({ type: "open-mode", mode: "pick" });
        // A known folder shows all that it holds, whatever the documents are called.
        else if (folder.folder_id) {
          openPanel({ type: "doc-search", query: "", folderId: folder.folder_id, folderName: folder.name });
        } else openPanel({ type: "doc-search", query: folder.name });
      }}
      onSell={sell && openSellDraft ? () => openSellDraft({ ...prefill, docs, deed_node_id }) : undefined}
    />
  );
}
