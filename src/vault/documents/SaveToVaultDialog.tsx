/*
 * Asks for a name, a folder, a file type and, for members of a firm, who sees the document, then
 * sends the text to the vault. Opening sets the proposed name, clears the last error and loads the
 * folders, whose arrival sets the folder and visibility. Submitting builds the content, saves it,
 * hands the receipt to onSaved and only then closes; a failure leaves the dialog open with its
 * message. While closed the component renders nothing but keeps its state, such as the last file
 * type.
 */
import { type FormEvent, useCallback, useEffect, useState } from "react";
import { useAction } from "../../session/actions/useAction";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { Dialog } from "../../ui/dialogs/Dialog";
import { SelectField, TextField } from "../../ui/fields/Field";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { useLatestReply } from "../../ui/timing/useLatestReply";
import styles from "./SaveToVaultDialog.module.css";
import {
  type FolderId,
  fetchSaveTargets,
  type SaveFormat,
  type SaveTargets,
  saveToVault,
  type VaultSaveReceipt,
  type VaultVisibility,
} from "./vaultSaving";

const FORMATS: { value: SaveFormat; label: string }[] = [
  { value: "html", label: "Formatted document (HTML)" },
  { value: "md", label: "Markdown" },
  { value: "txt", label: "Plain text" },
];

export interface SaveToVaultDialogProps {
  open: boolean;
  onClose: () => void;
  /** Gets the vault's receipt before the dialog closes. */
  onSaved?: (receipt: VaultSaveReceipt) => void | Promise<void>;
  /** The proposed file name. */
  defaultName: string;
  /**
   * Called at each save with the type chosen by then, not while the member is still choosing.
   */
  buildContent: (format: SaveFormat) => string;
  /** The document's title; the file name stands in for it. */
  title?: string;
  /** Where the content comes from; handed on as it is. */
  source: unknown;
}

/** Files a text of the terminal as a new document, in a folder that the member chooses. */
export function SaveToVaultDialog({
  open,
  onClose,
  onSaved,
  defaultName,
  buildContent,
  title,
  source,
}: SaveToVaultDialogProps) {
  // The value of open that was last dealt with. It starts as false, so a dialog that is mounted
  // open gets its name set too.
  const [opened, setOpened] = useState(false);
  const [name, setName] = useState("");
  const [format, setFormat] = useState<SaveFormat>("html");
  const [targets, setTargets] = useState<SaveTargets>();
  const [folderId, setFolderId] = useState<FolderId>();
  const [visibility, setVisibility] = useState<VaultVisibility>("firm");
  const [loadFailed, setLoadFailed] = useState(false);
  const { run, busy, told, clear } = useAction();
  const startReply = useLatestReply();

  // Done while rendering rather than in an effect, so the name and error of the last opening are
  // never painted. The first line makes the condition false on the next run.
  if (open !== opened) {
    setOpened(open);
    if (open) {
      setName(defaultName);
      clear();
    }
  }

  const load = useCallback(async () => {
    // Reopening or Retry can start a second load while the first is under way; the earlier one
    // then finds that it is no longer the latest and leaves the state alone.
    const isLatest = startReply();
    setLoadFailed(false);
    try {
      const found = await fetchSaveTargets(API_BASE_URL, getStoredToken());
      if (!isLatest()) return;
      setTargets(found);
      // A new list replaces the folder and visibility together, since it may lack the old folder
      // or no longer allow private documents.
      setFolderId(found.preselected);
      setVisibility("firm");
    } catch {
      // A late failure of an older load must not put its error over a newer list.
      if (isLatest()) setLoadFailed(true);
    }
  }, [startReply]);

  // Depends on load keeping its identity between renders; a new function each time would fetch
  // again after each render.
  useEffect(() => {
    if (open) load();
  }, [open, load]);

  // Comes after the hooks, which must run whether or not the dialog is open.
  if (!open) return null;

  const folders = targets?.folders ?? [];
  const firm = targets?.firm;

  const onSubmit = (event: FormEvent) => {
    event.preventDefault();
    // The same conditions that disable SAVE. The id is compared with undefined, so an id of 0
    // would still count as a folder, and the check lets the code below treat it as set.
    if (folderId === undefined || !name.trim()) return;
    run(async () => {
      const document = { name, folderId, format, content: buildContent(format), title: title || name, source };
      // Without a firm the spread adds nothing, so visibility is left out altogether.
      const receipt = await saveToVault(API_BASE_URL, getStoredToken(), { ...document, ...(firm && { visibility }) });
      // Awaited, so the dialog stays until the caller has finished with the receipt.
      await onSaved?.(receipt);
      onClose();
    }, "save failed");
  };

  // A select deals only in texts, so folder ids are compared as texts and the id itself is taken
  // from the list, which keeps a number a number.
  return (
    <Dialog label="Save to Vault" title="SAVE TO VAULT" onClose={onClose}>
      <form className={styles.form} onSubmit={onSubmit}>
        <p className={styles.explanation}>
          Filed with your name, date and originating chat. Reopen it any time from your documents.
        </p>
        {firm ? (
          <fieldset className={styles.audience}>
            <legend>
              <SpacedLabel>WHO SEES IT</SpacedLabel>
            </legend>
            <PortalButton small aria-pressed={visibility === "firm"} onClick={() => setVisibility("firm")}>
              MY FIRM
            </PortalButton>
            <PortalButton
              small
              aria-pressed={visibility === "private"}
              disabled={!firm.allowPrivate}
              onClick={() => setVisibility("private")}
            >
              <SignGlyph sign="lock" /> ONLY ME
            </PortalButton>
            {firm.allowPrivate ? null : (
              <p className={styles.note}>
                Private documents are off for your firm — your administrator can switch them on.
              </p>
            )}
          </fieldset>
        ) : null}
        <TextField label="FILE NAME" focusOnOpen value={name} onChange={(event) => setName(event.target.value)} />
        <SelectField
          label="DESTINATION"
          disabled={!folders.length}
          options={folders.length ? folders.map(folderOption) : [{ value: "", label: emptyText(targets, loadFailed) }]}
          value={folderId === undefined ? "" : String(folderId)}
          onChange={(event) => setFolderId(folders.find(({ id }) => String(id) === event.target.value)?.id)}
        />
        <SelectField
          label="FILE TYPE"
          options={FORMATS}
          value={format}
          onChange={(event) => setFormat(FORMATS.find(({ value }) => value === event.target.value)?.value ?? "html")}
        />
        {loadFailed ? <ErrorStrip onRetry={load}>Could not load your vault folders.</ErrorStrip> : null}
        <ErrorStrip>{told.error}</ErrorStrip>
        <div className={styles.choices}>
          <PortalButton onClick={onClose}>CANCEL</PortalButton>
          <PortalButton primary type="submit" disabled={busy || !name.trim() || folderId === undefined}>
            {busy ? "SAVING…" : "SAVE"}
          </PortalButton>
        </div>
      </form>
    </Dialog>
  );
}

/**
 * Defined below the component that uses it, which works because it is first read on rendering,
 * after the module has run.
 */
const folderOption = ({ id, name }: SaveTargets["folders"][number]) => ({ value: String(id), label: name });

/**
 * Failure is tested first: after a failed first load there are no targets either, and the field
 * would go on saying that it is loading.
 */
function emptyText(targets: SaveTargets | undefined, loadFailed: boolean): string {
  if (loadFailed) return "—";
  return targets ? "No folder to save into yet" : "Loading your folders…";
}
