/*
 * Shows one of three things in a dialog: a notice while the PDF is prepared, else an error, else
 * the document. The caller fetches the file and holds the state; nothing is kept here between
 * renders. With none of the three the body is empty.
 */
import { Dialog } from "../../ui/dialogs/Dialog";
import { saveFile } from "../../ui/files/saveFile";
import { PdfFrame } from "../../ui/pdf/PdfFrame";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { WordButton } from "../../ui/primitives/WordButton";
import type { PdfFile } from "./blueprintPdf";
import styles from "./CorporatePdfPreviewModal.module.css";

/**
 * `blob` and `filename` are optional here, because the dialog can be open before there is a file.
 */
interface CorporatePdfPreviewModalProps extends Partial<PdfFile> {
  open: boolean;
  onClose: () => void;
  title: string;
  statusLabel?: string;
  /**
   * Goes before `error` and `blob`: while it is set, an earlier file is neither shown nor offered
   * for download.
   */
  loading?: boolean;
  error?: string;
}

const LABEL = "Blueprint PDF Preview";

/** Shows a PDF of the Private Office before the member saves it. */
export function CorporatePdfPreviewModal({
  open,
  onClose,
  blob,
  filename = "zorv-qent-blueprint.pdf",
  title,
  statusLabel,
  loading = false,
  error,
}: CorporatePdfPreviewModalProps) {
  if (!open) return null;
  // The button and the frame share this, so both save under the same name. Without a blob it does
  // nothing.
  const save = () => blob && saveFile(blob, filename);
  return (
    <Dialog
      label={LABEL}
      overline={["ZORV QENT · CORPORATE BLUEPRINT PDF", statusLabel].filter(Boolean).join(" · ")}
      title={<span className={styles.title}>{title || "Project Blueprint"}</span>}
      tools={
        <WordButton disabled={!blob || loading} onClick={save}>
          DOWNLOAD PDF
        </WordButton>
      }
      width={1040}
      flush
      onClose={onClose}
      className={styles.dialog}
    >
      <div className={styles.body}>
        {loading ? (
          <p role="status" className={styles.waiting}>
            PREPARING INSTITUTIONAL PDF…
          </p>
        ) : error ? (
          <ErrorStrip>{error}</ErrorStrip>
        ) : blob ? (
          <PdfFrame title={LABEL} content={blob} onSave={save} />
        ) : null}
      </div>
    </Dialog>
  );
}
