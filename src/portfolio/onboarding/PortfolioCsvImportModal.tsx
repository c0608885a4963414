/*
 * Lets the client pick one CSV file, sends it to the House and then shows how many homes were
 * imported and skipped. The chosen file and the reply are held as state, and the reply decides
 * what the dialog shows: the chooser until there is one, the two counts from then on. The action
 * hook runs the import and supplies the busy flag and the words that Outcome shows beside the
 * chooser.
 */
import { useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { asCount } from "../../session/requests/replyRecords";
import { Dialog } from "../../ui/dialogs/Dialog";
import { FileBox } from "../../ui/fields/FileBox";
import { NoticeStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { tellBookChanged } from "../book/managedBook";
import { clientRealEstateApi } from "../book/realEstateApi";
import { downloadPortfolioTemplate } from "./csvTemplate";
import styles from "./onboarding.module.css";

/** Takes many homes into the book at once, from a file. */
export function PortfolioCsvImportModal({ onClose }: { onClose: () => void }) {
  // Undefined until a file is chosen, which keeps the import button disabled. Its size is shown in
  // units of 1024 bytes, so 1536 bytes read as 1.5 KB.
  const [file, setFile] = useState<File>();
  // Nothing here unsets it, so a second import begins with the dialog opened anew. Its
  // imported_count gives way to count only when it is null or undefined: a 0 is kept.
  const [result, setResult] = useState<ReplyRecord>();
  const { run, busy, told, clear } = useAction();
  const importPortfolioCsv = () =>
    run(async () => {
      // The button is already disabled without a file; this also narrows the type for the calls
      // below.
      if (!file) throw new Error("Please select a CSV file to import.");
      // A browser no longer reads a file that was mended after it was chosen, and would call the line broken.
      await file
        .slice(0, 1)
        .arrayBuffer()
        .catch(() => {
          throw new Error("This file has changed since you chose it. Please choose it again.");
        });
      // Set only once the import has resolved. After a failure the chooser stays with its file,
      // and the import can be tried again.
      setResult(await readAgainAfter(() => clientRealEstateApi.importCsv(file), tellBookChanged));
      return undefined;
    }, "Failed to import portfolio CSV.");
  return (
    <Dialog label="Import Portfolio CSV" overline="PORTFOLIO BATCH ONBOARDING" width={600} holds onClose={onClose}>
      <div className={styles.import}>
        {result ? (
          <>
            <NoticeStrip>Successfully processed CSV import!</NoticeStrip>
            <Facts>
              <Fact label="IMPORTED PROPERTIES" figure leading>
                {asCount(result.imported_count ?? result.count)}
              </Fact>
              <Fact label="SKIPPED / UNCHANGED" figure leading>
                {asCount(result.skipped_count)}
              </Fact>
            </Facts>
            <div className={styles.ways}>
              <PortalButton primary onClick={onClose}>
                Close & View Asset Book
              </PortalButton>
            </div>
          </>
        ) : (
          <>
            <div className={styles.template}>
              <p className={styles.note}>Need the standard property schema format?</p>
              <WordButton onClick={downloadPortfolioTemplate}>Download Template CSV</WordButton>
            </div>
            <FileBox
              label="CSV file"
              accept=".csv,text/csv"
              disabled={busy}
              onFiles={([chosen]) => {
                // An empty list of files gives undefined here, which disables the import button
                // again.
                setFile(chosen);
                // What was told of the earlier file doesn't hold for this one.
                clear();
              }}
            >
              {file ? file.name : "Click to select or drop CSV file here"}
              <small>
                {file ? `${(file.size / 1024).toFixed(1)} KB` : "Supports UTF-8 CSV with standard property headers"}
              </small>
            </FileBox>
            <Outcome told={told} />
            <div className={styles.ways}>
              <WordButton quiet disabled={busy} onClick={onClose}>
                Cancel
              </WordButton>
              <PortalButton primary disabled={!file || busy} onClick={importPortfolioCsv}>
                {busy ? "Importing..." : "Execute CSV Import"}
              </PortalButton>
            </div>
          </>
        )}
      </div>
    </Dialog>
  );
}
