import { asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { ListingBlock } from "../ListingBlock";
import styles from "./PropertyDossierShell.module.css";

interface DocumentsTabProps {
  documents: readonly ReplyRecord[];
  /** The host is still loading them. */
  hydrating: boolean;
  /** Without it the papers are only listed. */
  onOpen?: (id: string, document: ReplyRecord) => void;
}

/** The papers filed with a property. */
export function DocumentsTab({ documents, hydrating, onOpen }: DocumentsTabProps) {
  let list = (
    <p className={styles.notice}>
      No documents published for this property yet — full specifications and intelligence remain available across this
      dossier.
    </p>
  );
  if (hydrating) list = <p className={styles.notice}>Loading filed documents...</p>;
  else if (documents.length > 0) {
    list = (
      <ul className={styles.documents}>
        {documents.map((document, at) => {
          const id = firstId(document, "id");
          const kind = (asText(document.doc_type) || asText(document.role)).replaceAll("_", " ");
          const row = (
            <>
              <span className={styles.name}>{firstText(document, "name", "title") || id}</span>
              {kind ? <InventoryChip>{kind}</InventoryChip> : null}
            </>
          );
          return (
            <li key={id || at}>
              {onOpen && id ? (
                <button type="button" className={styles.document} onClick={() => onOpen(id, document)}>
                  {row}
                  <span className={styles.open}>OPEN</span>
                </button>
              ) : (
                <div className={styles.document}>{row}</div>
              )}
            </li>
          );
        })}
      </ul>
    );
  }
  return <ListingBlock heading="FILED DOCUMENTS & ATTACHMENTS">{list}</ListingBlock>;
}
