import { useEffect, useEffectEvent, useState } from "react";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { Dialog } from "../../ui/dialogs/Dialog";
import { SearchList } from "../../ui/lists/SearchList";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import styles from "./VaultPickerModal.module.css";
import { searchVault, type VaultSearchItem } from "./vaultSearch";

interface VaultPickerModalProps {
  open?: boolean;
  onClose: () => void;
  onSelect: (document: VaultSearchItem) => void;
}

/** Lets the member choose a document of their vault. What they searched for last is there again the next time. */
export function VaultPickerModal({ open = false, ...picker }: VaultPickerModalProps) {
  const [text, setText] = useState("");
  if (!open) return null;
  return (
    <Dialog
      label="Attach document from Zorv Qent Vault"
      title="Attach Vault Document"
      overline="ZORV QENT VAULT"
      closeLabel="Close Vault picker"
      width={560}
      onClose={picker.onClose}
    >
      <VaultPicker {...picker} text={text} onText={setText} />
    </Dialog>
  );
}

interface VaultPickerProps extends Omit<VaultPickerModalProps, "open"> {
  text: string;
  onText: (text: string) => void;
}

function VaultPicker({ text, onText, onClose, onSelect }: VaultPickerProps) {
  const { found, error } = useVaultSearch(text);
  return (
    <SearchList
      enterKeyHint="search"
      placeholder="Search Vault documents by title, reference, or category…"
      search={text}
      onSearch={onText}
    >
      <ErrorStrip>{error}</ErrorStrip>
      <div className={styles.results}>
        <p role="status" className={styles.note}>
          {error
            ? null
            : found === null
              ? "SEARCHING VAULT…"
              : found.length
                ? null
                : "No matching Vault documents found."}
        </p>
        <ul>
          {found?.map((document) => (
            <li key={document.id}>
              <button
                type="button"
                className={styles.result}
                onClick={() => {
                  onSelect(document);
                  onClose();
                }}
              >
                <span className={styles.title}>{document.title}</span>
                {document.subtitle ? <span className={styles.subtitle}>{document.subtitle}</span> : null}
                <span className={styles.tag}>ATTACH</span>
              </button>
            </li>
          ))}
        </ul>
      </div>
    </SearchList>
  );
}

/** The vault's documents for a text, a moment after the member stops typing; `found` is null until they are there. */
function useVaultSearch(text: string) {
  const [found, setFound] = useState<VaultSearchItem[] | null>(null);
  const [error, setError] = useState("");
  const search = useEffectEvent(async (signal: AbortSignal) => {
    setFound(null);
    setError("");
    try {
      const place = { apiBase: API_BASE_URL, token: getStoredToken() };
      const documents = await searchVault({ ...place, query: text.trim(), signal });
      if (!signal.aborted) setFound(documents);
    } catch {
      if (!signal.aborted) setError("Unable to load Vault documents right now.");
    }
  });
  useEffect(() => {
    const task = new AbortController();
    const timer = setTimeout(() => search(task.signal), text ? 140 : 20);
    return () => {
      clearTimeout(timer);
      task.abort();
    };
  }, [text]);
  return { found, error };
}
