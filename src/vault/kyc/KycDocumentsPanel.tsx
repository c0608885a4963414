/*
 * Lists the KYC papers of a buyer, says what is still lacking for a signature, and files another
 * paper through a form. A press on the button captures the entry and the file, puts the file into
 * the vault, enters the vault document with the House, and then has the list read again. The steps
 * hand over through `fileIt`, which remembers the vault document in state, so a retry after a
 * refused entry skips the upload. Success empties the form for the next paper; a failure leaves it
 * filled in.
 */
import { useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { SelectField, TextField } from "../../ui/fields/Field";
import { FileBox } from "../../ui/fields/FileBox";
import { useEntry } from "../../ui/fields/useEntry";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { fileInVault, type SentDocument } from "../upload/sendToVault";
import styles from "./KycDocumentsPanel.module.css";
import {
  KYC_ACCEPT_TYPES,
  KYC_DOCUMENT_KINDS,
  type KycItem,
  kycItemStatus,
  kycKindLabel,
  kycReadinessLines,
} from "./kycRecords";
import { fetchKycDocuments, type KycEntry, registerKycDocument } from "./kycRequests";

/**
 * The tone decides more than the chip's colour: a review note shows beside red alone, which means
 * expired or rejected, so a note on a verified or pending paper stays hidden. An expiry such as
 * "2026-01-01T00:00" is cut to its first ten characters, the date.
 */
function KycRow({ item }: { item: KycItem }) {
  const { label, tone } = kycItemStatus(item);
  const { document_number: number, expiry_date: expires, review_note: note } = item;
  return (
    <li className={styles.row} data-testid="kyc-doc-row">
      <strong>{kycKindLabel(item.doc_kind)}</strong>
      <StatusChip tone={tone}>{label.toUpperCase()}</StatusChip>
      {number ? <span className={styles.note}>No. {number}</span> : null}
      {expires ? <span className={styles.note}>Expires {expires.slice(0, 10)}</span> : null}
      {tone === "red" && note ? <span className={styles.refused}>“{note}”</span> : null}
    </li>
  );
}

interface KycDocumentsPanelProps {
  /**
   * "investor" reads and files under `/capital`, any other value under `/client`.
   */
  role?: string;
  /**
   * Called after a paper has been entered, not after a failed try.
   */
  onChanged?: () => void;
}

/** The papers that the House keeps of a buyer, and where they file another. */
export function KycDocumentsPanel({ role = "client", onChanged }: KycDocumentsPanelProps) {
  // The role is part of the key because it also picks the path that is read.
  const papers = useLoaded(`kyc ${role}`, (signal) => fetchKycDocuments(role, signal), {
    otherwise: "KYC status unavailable.",
    onReturn: true,
  });
  const { entry, field, clear } = useEntry<KycEntry>({ kind: "passport", number: "", issued: "", expires: "" });
  // Null keeps the submit button closed. `filed` below belongs to this file, so the two must
  // change together.
  const [file, setFile] = useState<File | null>(null);
  /** In the vault already, though the House hasn't entered it yet: a second try sends it only once. */
  const [filed, setFiled] = useState<SentDocument | null>(null);
  const { run, busy, told } = useAction();
  // Without another file the pressed button stays closed.
  const panel = useFocusKept<HTMLElement>(told.done);

  // The functions inside keep the entry and the file as they were at the press. What is typed
  // during the upload changes neither the request nor the kind named in the message.
  const upload = () => {
    if (!file) return;
    // Handed to `registerKycDocument`, which calls it just before the entry is sent and takes the
    // document's id and name from the result.
    const fileIt = async () => {
      const document = filed ?? (await fileInVault(file));
      // Kept before the House is asked. If the entry is then refused, the next press finds the
      // document here and sends no second copy of the file.
      setFiled(document);
      return document;
    };
    const send = async () => {
      // Throws when the entry fails, so nothing below runs and the form stays ready for another
      // try.
      await registerKycDocument(role, { ...entry, file, fileIt });
      // The kind stays chosen, and a field that was changed during the upload keeps its new text.
      clear("number", "issued", "expires");
      setFile(null);
      setFiled(null);
      onChanged?.();
      return `${kycKindLabel(entry.kind)} uploaded — pending House review. It will be reused for every purchase.`;
    };
    // The list is read again after a failure too, since an entry whose answer was lost may still
    // have arrived. The text with the file's name gives way to a request's own message, such as
    // "The document was not registered."
    run(() => readAgainAfter(send, papers.reload), `${file.name} could not be uploaded.`);
  };

  // Undefined until the list has loaded, and null when the reply has no readiness record; in both
  // cases badge and warning stay away.
  const readiness = papers.answer?.readiness;
  // With `ready` false and `expired_kinds` of ["passport"] this gives ["Passport expired"]; once
  // `ready` is true it is empty, whatever the other lists hold.
  const lacking = kycReadinessLines(readiness);
  return (
    <section
      ref={panel}
      tabIndex={-1}
      className={styles.panel}
      data-testid="kyc-documents-panel"
      aria-labelledby="kyc-documents"
    >
      <header className={styles.row}>
        <h3 id="kyc-documents" className={styles.caption}>
          IDENTITY & COMPLIANCE DOCUMENTS (KYC)
        </h3>
        {readiness ? (
          <span data-testid="kyc-readiness-badge">
            <StatusChip tone={readiness.ready ? "green" : "amber"}>
              {readiness.ready ? "KYC VERIFIED ON FILE" : "ACTION NEEDED"}
            </StatusChip>
          </span>
        ) : null}
      </header>
      <p className={styles.note}>
        Upload each document once. Verified documents are reused automatically for every purchase — you will not be
        asked again until one expires.
      </p>
      {lacking.length > 0 ? (
        <p className={styles.needed}>Needed before contract signing: {lacking.join(" · ")}.</p>
      ) : null}
      <LoadedView
        loaded={papers}
        loadingText="Reading your KYC file…"
        isEmpty={({ items }) => items.length === 0}
        empty="No KYC documents uploaded yet."
      >
        {({ items }) => (
          <ul className={styles.items}>
            {items.map((item) => (
              <KycRow key={item.id} item={item} />
            ))}
          </ul>
        )}
      </LoadedView>

      <form
        className={styles.form}
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew, losing the
          // chosen file and the upload.
          event.preventDefault();
          upload();
        }}
      >
        <span className={styles.label}>UPLOAD KYC DOCUMENT</span>
        <SelectField
          label="Document kind"
          options={Object.entries(KYC_DOCUMENT_KINDS).map(([value, label]) => ({ value, label }))}
          {...field("kind")}
        />
        <TextField label="Document number" autoComplete="off" {...field("number")} />
        <TextField label="Issued" aria-label="Issued date" type="date" {...field("issued")} />
        <TextField label="Expires" aria-label="Expiry date" type="date" {...field("expires")} />
        <div className={styles.wide}>
          <FileBox
            label="KYC document file"
            accept={KYC_ACCEPT_TYPES}
            disabled={busy}
            onFiles={([chosen]) => {
              // A chooser that gives back no file empties the choice and closes the button.
              setFile(chosen ?? null);
              // The remembered vault document belongs to the previous file; if it stayed, `fileIt`
              // would enter the new paper under the old one's id.
              setFiled(null);
            }}
          >
            {file?.name}
          </FileBox>
        </div>
        <PortalButton
          small
          type="submit"
          className={styles.wide}
          disabled={busy || !file}
          data-testid="kyc-upload-submit"
        >
          {busy ? "Uploading…" : "Upload KYC Document"}
        </PortalButton>
        <div className={styles.wide}>
          <Outcome told={told} />
        </div>
      </form>
    </section>
  );
}
