/*
 * Offers the documents of a vault in a dialog and hands the chosen record to its host. The records
 * come from the seat's own path or the general one, and folders and photographs are taken out
 * before anything is listed. Nothing about the choice is stored here: whether a row reads
 * "Attached" follows from the evidence passed in, so it changes once the host's list does.
 */
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { asNumber, firstGiven, type ReplyRecord } from "../../session/requests/replyFields";
import { Dialog } from "../../ui/dialogs/Dialog";
import { formatFileSize } from "../../ui/formats/fileSize";
import { factLine } from "../../ui/primitives/FactLine";
import { WordButton } from "../../ui/primitives/WordButton";
import { displayValue } from "../land/looseValues";
import { categoryLabel, eligibleVaultDocuments, isAttached, type LandEvidenceFile, vaultName } from "./landEvidence";
import styles from "./landIntake.module.css";
import { type LandRequestSettings, landApiRequest, landOpportunityPaths, VAULT_NODES } from "./landOpportunityPaths";

/** A seat's own list of documents, or the general one where it has none. */
async function loadLandVaultDocuments(settings: LandRequestSettings, role?: string): Promise<ReplyRecord[]> {
  const { vaultPath } = landOpportunityPaths(role);
  // Any failure of a seat's own list leads to the general one: an agent's "/agent/vault-documents"
  // is tried first, then `VAULT_NODES`. A client starts at `VAULT_NODES`, so there the failure is
  // passed on instead of asking the same path twice.
  const reply = await landApiRequest(settings, vaultPath).catch((failure) => {
    if (vaultPath === VAULT_NODES) throw failure;
    return landApiRequest(settings, VAULT_NODES);
  });
  return eligibleVaultDocuments(reply);
}

interface VaultDocumentPickerProps {
  role?: string;
  settings: LandRequestSettings;
  evidence: readonly LandEvidenceFile[];
  /**
   * Gets the record as the vault gave it; `withVaultDocument` makes the evidence row from it.
   */
  onAttach: (document: ReplyRecord) => void;
  onClose: () => void;
}

/** What the member has in their vault, to be attached to a plot. It stays open for several. */
export function VaultDocumentPicker({ role, settings, evidence, onAttach, onClose }: VaultDocumentPickerProps) {
  const loaded = useLoaded("documents for land", () => loadLandVaultDocuments(settings, role));
  return (
    <Dialog label="SELECT FROM AUTHORIZED VAULT (PHOTOS EXCLUDED)" width={640} onClose={onClose}>
      <LoadedView
        loaded={loaded}
        loadingText="Loading vault documents…"
        empty="No eligible institutional land documents in vault. Use “Upload from Device” to upload deeds or plans directly."
      >
        {(documents) => (
          <ul className={styles.documents}>
            {documents.map((document, at) => {
              const name = vaultName(document);
              // Compares the vault's id with both ids of a row, so a paper uploaded from the
              // device counts as well once its `node_id` is the same. Should a click on an
              // attached one get through, `withVaultDocument` returns the list unchanged.
              const attached = isAttached(evidence, document);
              const size = formatFileSize(asNumber(firstGiven(document, "size", "bytes")), 1);
              // A known key gets its label, "title_deed" becoming "Title Deed"; an unknown one
              // only loses its underscores, "market_report" becoming "market report".
              const kind = displayValue(firstGiven(document, "category", "type"), "Document");
              return (
                // biome-ignore lint/suspicious/noArrayIndexKey: the list stands still while it is open
                <li key={at}>
                  <span>
                    {name}
                    <small>{factLine([size, categoryLabel(kind)])}</small>
                  </span>
                  <WordButton
                    aria-label={attached ? `${name} is attached` : `Attach ${name}`}
                    aria-disabled={attached}
                    onClick={() => onAttach(document)}
                  >
                    {attached ? "Attached" : "+ Attach"}
                  </WordButton>
                </li>
              );
            })}
          </ul>
        )}
      </LoadedView>
    </Dialog>
  );
}
