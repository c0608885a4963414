/*
 * Lists a property's documents, or says in their place that they are loading or that there are
 * none. The host does the loading and hands in the outcome; a given onReadAgain itself means that
 * the reading was incomplete, and changes both the empty notice and the error strip.
 */
import { asText, firstId, firstText, type ReplyRecord } from "../../session/requests/replyFields";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { ListingBlock } from "../ListingBlock";
import styles from "./PropertyDossierShell.module.css";

interface DocumentsTabProps {
  documents: readonly ReplyRecord[];
  /** The host is still loading them. */
  hydrating: boolean;
  /** Not all could be read: reads them again. */
  onReadAgain?: () => unknown;
  /** Without it the papers are only listed. */
  onOpen?: (id: string, document: ReplyRecord) => void;
}

/** The papers filed with a property. */
export function DocumentsTab({ documents, hydrating, onReadAgain, onOpen }: DocumentsTabProps) {
  const tab = useFocusKept<HTMLDivElement>(onReadAgain);
  // With onReadAgain an empty list doesn't prove that nothing is filed, so the notice is held back
  // and the error strip speaks instead.
  let list = onReadAgain ? null : (
    <p className={styles.notice}>
      No documents published for this property yet — full specifications and intelligence remain available across this
      dossier.
    </p>
  );
  // Loading goes first, so documents that are already here stay hidden until it ends.
  if (hydrating) list = <p className={styles.notice}>Loading filed documents...</p>;
  else if (documents.length > 0) {
    list = (
      <ul className={styles.documents}>
        {documents.map((document, at) => {
          const id = firstId(document, "id");
          // The document's type goes before its role, and underscores become spaces: "title_deed"
          // reads "title deed".
          const kind = (asText(document.doc_type) || asText(document.role)).replaceAll("_", " ");
          // Built once, because the button and the plain row below show the same words.
          const row = (
            <>
              <span className={styles.name}>{firstText(document, "name", "title") || id}</span>
              {kind ? <InventoryChip>{kind}</InventoryChip> : null}
            </>
          );
          // A paper without an id can't be opened, so it stays a plain row and takes its position
          // as key.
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
  return (
    <div ref={tab} tabIndex={-1}>
      <ListingBlock heading="FILED DOCUMENTS & ATTACHMENTS">
        {list}
        <ErrorStrip onRetry={onReadAgain}>
          {onReadAgain && !hydrating && "Not all documents of this property could be read."}
        </ErrorStrip>
      </ListingBlock>
    </div>
  );
}
