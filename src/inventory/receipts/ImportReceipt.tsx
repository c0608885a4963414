/*
 * Shows the state of an upload from a stored receipt, from live progress, or from both. Progress
 * wins wherever it has a value, and the receipt fills the gaps. Each bundle becomes a list of its
 * files with their storage state, below one status line for the whole. Errors handed in and errors
 * met while summarising the receipt end in the same alert, which also brings up the retry button
 * if a handler was given.
 */
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { classNames } from "../../ui/styles/classNames";
import { themeColours } from "../../ui/styles/themeColours";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";
import styles from "./ImportReceipt.module.css";
import { documentReading, filesOf, storageStateOf, type UploadProgress, uploadReceiptSentence } from "./uploadReceipt";

interface ImportReceiptProps {
  receipt?: ReplyRecord;
  progress?: UploadProgress;
  error?: string;
  /** Asks for the receipt again; nothing is sent twice. */
  onRetry?: () => void;
  theme?: ZorvTheme;
}

/**
 * Stages in which the status line itself is styled as a fault; of these, only "needs_attention"
 * offers a retry without an error text.
 */
const TROUBLED = ["failed", "upload_failed", "needs_attention"];

/** The summary, or why there can't be one. */
function summaryOf(receipt: ReplyRecord | undefined): { line: string; fault?: string } {
  if (!receipt) return { line: "Reading import status…" };
  // An exception from uploadReceiptSentence would otherwise take the whole component down while
  // rendering; caught here, its message becomes the alert and the files stay visible.
  try {
    return { line: uploadReceiptSentence(receipt) };
  } catch (failure) {
    return { line: "", fault: (failure as Error).message };
  }
}

function Bundle({ bundle, isOneOfSeveral }: { bundle: ReplyRecord; isOneOfSeveral: boolean }) {
  // Kept in a variable because it is both the condition and the content of the paragraph below.
  const reading = documentReading(bundle);
  return (
    <div>
      {isOneOfSeveral ? (
        <p>
          {asText(bundle.id)} · {asText(bundle.stage || bundle.status)}
        </p>
      ) : null}
      <ul>
        {filesOf(bundle)?.map((file, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two files may have one name, and none moves
          <li key={at}>
            {asText(file.name)} · {storageStateOf(file)}
            {file.scope === "project_shared" ? " · Project collateral" : ""}
            {file.error ? <span className={styles.fault}>{asText(file.error)}</span> : null}
          </li>
        ))}
      </ul>
      {reading ? <p>{reading}</p> : null}
      {bundle.requires_resubmission ? (
        <p className={styles.fault}>
          Resubmit the original upload to retry files that were not stored. Stored files are retained.
        </p>
      ) : null}
    </div>
  );
}

/** How far an upload is, file by file. */
export function ImportReceipt({ receipt, progress, error, onRetry, theme = zorvTheme }: ImportReceiptProps) {
  // A receipt alone is treated as a single bundle. An empty list in the progress still counts and
  // shows no files, since ?? only passes over null and undefined.
  const bundles = progress?.bundles ?? (receipt ? [receipt] : []);
  // Here || is used, so an empty stage in the progress does fall back on the receipt's stage and
  // then its status.
  const stage = progress?.stage || asText(receipt?.stage || receipt?.status);
  const id = progress?.id || asText(receipt?.id);
  // With a message from the progress the receipt isn't summarised at all, so no fault can arise
  // from it.
  const { line, fault } = progress?.message ? { line: progress.message } : summaryOf(receipt);
  // One alert at a time: the error handed in hides a fault from the summary.
  const told = error || fault;
  return (
    <div className={styles.receipt} style={themeColours(theme)}>
      <p role="status" className={classNames(styles.status, TROUBLED.includes(stage) && styles.fault)}>
        {line}
      </p>
      {id ? <p className={styles.id}>{id}</p> : null}
      {bundles.map((bundle, at) => (
        <Bundle key={asText(bundle.id) || at} bundle={bundle} isOneOfSeveral={bundles.length > 1} />
      ))}
      {told ? (
        <p role="alert" className={styles.fault}>
          {told}
        </p>
      ) : null}
      {onRetry && (told || stage === "needs_attention") ? (
        <PortalButton small onClick={onRetry}>
          Retry status
        </PortalButton>
      ) : null}
    </div>
  );
}
