import { useState } from "react";
import { CheckField } from "../../ui/fields/Field";
import { saveFile } from "../../ui/files/saveFile";
import { useFocusWhen } from "../../ui/focus/useFocusWhen";
import { PdfFrame } from "../../ui/pdf/PdfFrame";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { themeColours } from "../../ui/styles/themeColours";
import { type ZorvTheme, zorvTheme } from "../../ui/styles/zorvTheme";
import { useLatestReply } from "../../ui/timing/useLatestReply";
import { useAction } from "../actions/useAction";
import { ContractButton } from "./ContractButton";
import type { ContractAcceptancePayload, ContractAcceptanceResult, ContractRecord } from "./contractRecords";
import styles from "./contracts.module.css";
import { PendingMark } from "./PendingText";

interface ContractAcceptanceProps {
  contract?: ContractRecord | null;
  authorityWording: string;
  /** What `fetchBlob` is asked for to show the contract as a PDF. */
  previewPath?: string;
  fetchBlob?: (path: string) => Promise<Blob>;
  accept: (payload: ContractAcceptancePayload) => Promise<{ contract?: ContractAcceptanceResult } | undefined>;
  onDone?: () => void;
  doneLabel?: string;
  theme?: ZorvTheme;
}

const newIdempotencyKey = () => `acc-${Math.random().toString(36).slice(2)}${Date.now().toString(36)}`;

/** What the host's functions fail with is worded for the member. */
const hostWords = (failure: unknown) => (failure instanceof Error && failure.message) || String(failure);

/** Where a member reads a contract as a PDF and accepts it. Another contract starts afresh: no tick or key carries over. */
export function ContractAcceptance({ contract, ...inputs }: ContractAcceptanceProps) {
  return contract ? <Acceptance key={contract.id} contract={contract} {...inputs} /> : null;
}

function Acceptance({
  contract,
  authorityWording,
  previewPath,
  fetchBlob,
  accept,
  onDone,
  doneLabel = "Continue",
  theme = zorvTheme,
}: ContractAcceptanceProps & { contract: ContractRecord }) {
  const [idempotencyKey] = useState(newIdempotencyKey);
  const [consent, setConsent] = useState(false);
  const [authority, setAuthority] = useState(false);
  const [accepted, setAccepted] = useState<ContractAcceptanceResult | null>(null);
  const { run, busy, told } = useAction();
  const acceptable = contract.acceptable !== false;
  const ready = acceptable && consent && authority;

  const submit = () =>
    run(async () => {
      if (!ready) return;
      const reply = await accept({
        contract_id: contract.id,
        content_hash: contract.content_hash ?? "",
        consent: true,
        authority: true,
        idempotency_key: idempotencyKey,
      });
      setAccepted(reply?.contract ?? { status: "executed", filing_status: "pending" });
    }, hostWords);

  if (accepted) {
    return <Accepted contract={contract} result={accepted} onDone={onDone} doneLabel={doneLabel} theme={theme} />;
  }
  return (
    <div data-testid="contract-acceptance" className={styles.acceptance} style={themeColours(theme)}>
      <Preview contract={contract} path={previewPath} fetchBlob={fetchBlob} theme={theme} />
      {acceptable ? null : (
        <p data-testid="contract-not-acceptable" className={styles.waiting}>
          This agreement cannot be accepted yet: Zorv Qent is completing its registration details (shown as{" "}
          <PendingMark />
          ). It opens for acceptance as soon as the House has recorded them.
        </p>
      )}
      <CheckField
        data-testid="contract-consent"
        label={contract.consent_wording}
        checked={consent}
        disabled={!acceptable}
        onChange={(event) => setConsent(event.target.checked)}
      />
      <CheckField
        data-testid="contract-authority"
        label={authorityWording}
        checked={authority}
        disabled={!acceptable}
        onChange={(event) => setAuthority(event.target.checked)}
      />
      <ContractButton primary theme={theme} data-testid="contract-accept" disabled={!ready || busy} onClick={submit}>
        {busy ? "Recording your acceptance…" : "Accept the agreement"}
      </ContractButton>
      <ErrorStrip data-testid="contract-error">{told.error}</ErrorStrip>
    </div>
  );
}

interface PreviewProps {
  contract: ContractRecord;
  path?: string;
  fetchBlob?: (path: string) => Promise<Blob>;
  theme: ZorvTheme;
}

function Preview({ contract, path, fetchBlob, theme }: PreviewProps) {
  const [pdf, setPdf] = useState<Blob>();
  const [error, setError] = useState("");
  const startLoad = useLatestReply();

  const load = async () => {
    if (!path || !fetchBlob) return;
    const isNewest = startLoad();
    setError("");
    try {
      const bytes = await fetchBlob(path);
      if (isNewest()) setPdf(bytes);
    } catch (failure) {
      if (isNewest()) setError(hostWords(failure));
    }
  };

  return (
    <>
      <div className={styles.edition}>
        <span data-testid="contract-version">
          {contract.reference} · VERSION {contract.version}
        </span>
        {path && fetchBlob ? (
          <ContractButton small theme={theme} data-testid="contract-preview" onClick={load}>
            {pdf ? "Reload the PDF" : "Open the PDF"}
          </ContractButton>
        ) : null}
      </div>
      <ErrorStrip>{error}</ErrorStrip>
      {pdf ? (
        <PdfFrame
          data-testid="contract-pdf"
          title={`PDF ${contract.reference}`}
          content={pdf}
          onSave={() => saveFile(pdf, `${contract.reference}.pdf`)}
          className={styles.pdf}
        />
      ) : null}
    </>
  );
}

interface AcceptedProps {
  contract: ContractRecord;
  result: ContractAcceptanceResult;
  onDone?: () => void;
  doneLabel: string;
  theme: ZorvTheme;
}

function Accepted({ contract, result, onDone, doneLabel, theme }: AcceptedProps) {
  const outcome = useFocusWhen<HTMLParagraphElement>(true);
  return (
    <div data-testid="contract-accepted" className={styles.acceptance} style={themeColours(theme)}>
      <p ref={outcome} tabIndex={-1} className={styles.outcome}>
        Accepted — {result.reference || contract.reference}, version {result.version || contract.version}.
      </p>
      <p data-testid="contract-filing-state">
        {result.filing_status === "filed"
          ? "The executed agreement is saved as a PDF in your vault and in the Zorv Qent contract vault."
          : "Your acceptance is recorded. The executed PDF is being filed and is saved to your vault automatically — you do not need to accept again."}
      </p>
      {onDone ? (
        <ContractButton primary theme={theme} data-testid="contract-done" onClick={() => onDone()}>
          {doneLabel}
        </ContractButton>
      ) : null}
    </div>
  );
}
