/*
 * Shows the documents of a mandate as removable chips under a heading with their count, and offers
 * two ways to add one: the vault's picker and a file upload. The list belongs to the caller: each
 * addition, upload or removal goes out through `state`, and a chip comes or goes only when new
 * `docs` come back. Only whether the picker is open is kept here.
 */
import { useState } from "react";
import { VaultPickerModal } from "../../chat/attachments/VaultPickerModal";
import { FileButton } from "../../ui/fields/FileButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { SignButton, WordButton } from "../../ui/primitives/WordButton";
import styles from "./MandateDocuments.module.css";
import type { MandateDocument } from "./mandateDocuments";

interface MandateDocumentsProps {
  state: {
    docs: readonly MandateDocument[];
    uploading: boolean;
    /**
     * Gets the picker's choice as it comes, hence `unknown`: the receiver has to read the id and
     * title out of it.
     */
    addDocument: (document: unknown) => void;
    removeDocument: (id: string) => void;
    upload: (file: File) => unknown;
  };
  title?: string;
  /**
   * Begins the test ids: "sale" gives "sale-attach-vault-btn", and "sale-doc-7" for the document
   * 7.
   */
  testId: string;
}

/** The documents of the Vault that go with a mandate. */
export function MandateDocuments({ state, title = "Supporting Vault Documents", testId }: MandateDocumentsProps) {
  const { docs, uploading } = state;
  const [isPicking, setIsPicking] = useState(false);
  return (
    <div className={styles.documents}>
      <SpacedLabel>
        {title} ({docs.length})
      </SpacedLabel>
      <div className={styles.ways}>
        <WordButton onClick={() => setIsPicking(true)} data-testid={`${testId}-attach-vault-btn`}>
          + ATTACH FROM VAULT
        </WordButton>
        <FileButton busy={uploading} onFile={(file) => void state.upload(file)}>
          <span aria-live="polite">{uploading ? "UPLOADING…" : "+ UPLOAD TO VAULT"}</span>
        </FileButton>
      </div>
      {docs.length > 0 ? (
        <ul className={styles.chips}>
          {docs.map(({ id, title: name }) => (
            <li key={id} data-testid={`${testId}-doc-${id}`}>
              {name}
              <SignButton sign="close" size={10} label={`Remove ${name}`} onClick={() => state.removeDocument(id)} />
            </li>
          ))}
        </ul>
      ) : null}
      <VaultPickerModal open={isPicking} onClose={() => setIsPicking(false)} onSelect={state.addDocument} />
    </div>
  );
}
