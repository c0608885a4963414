import { type ReactNode, useState } from "react";
import { Dialog } from "../../ui/dialogs/Dialog";
import { formatUtcDateTime } from "../../ui/formats/houseTime";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { useAction } from "../actions/useAction";
import { useLoaded } from "../loading/useLoaded";
import styles from "./AgreementsArchive.module.css";
import { openAgreementPdf } from "./agreementPdf";
import { type ExecutedContractRecord, fetchAgreementsHistory, type TermsAcceptanceRecord } from "./agreementRequests";

interface ArchiveRow {
  key: string;
  title: string;
  lines: string[];
  /** "" when no copy is kept. */
  pdfUrl: string;
  fileName: string;
}

const dotted = (...parts: string[]) => parts.filter(Boolean).join(" · ");

function acceptanceRow(record: TermsAcceptanceRecord): ArchiveRow {
  const accepted = `Accepted ${formatUtcDateTime(record.accepted_at)}`;
  const signatory = `Signatory ${record.accepted_name || "—"}`;
  const digest = `SHA-256 ${record.content_hash.slice(0, 16)}…`;
  return {
    key: record.id || `${record.terms_id}-${record.version}`,
    title: record.title,
    lines: [
      dotted(`Version ${record.version}`, accepted, signatory),
      dotted(digest, record.vault_node_id && `Vault ${record.vault_node_id}`),
    ],
    pdfUrl: record.pdf_url,
    fileName: `${record.terms_id || "platform-terms"}-accepted.pdf`,
  };
}

function contractRow(record: ExecutedContractRecord): ArchiveRow {
  const executed = `Executed ${formatUtcDateTime(record.executed_at)}`;
  const status = (record.status || "executed").toUpperCase();
  return {
    key: record.id || `${record.reference}-${record.executed_at}`,
    title: record.title,
    lines: [dotted(record.reference, record.version && `v${record.version}`, executed, status)],
    pdfUrl: record.pdf_url,
    fileName: `${record.reference || record.id || "executed-contract"}.pdf`,
  };
}

interface ArchiveSectionProps {
  title: string;
  tag: ReactNode;
  /** Undefined while it isn't known whether there are any. */
  rows: ArchiveRow[] | undefined;
  empty: string;
  buttonLabel: string;
  /** The PDF being fetched. */
  opening: string;
  onOpen: (row: ArchiveRow) => void;
}

function ArchiveSection({ title, tag, rows, empty, buttonLabel, opening, onOpen }: ArchiveSectionProps) {
  return (
    <section>
      <header className={styles.sectionHeader}>
        <h3 className={styles.sectionTitle}>{title}</h3>
        {tag}
      </header>
      {rows?.length === 0 ? <p className={styles.empty}>{empty}</p> : null}
      <ul className={styles.rows}>
        {rows?.map((row) => (
          <li key={row.key} className={styles.row}>
            <div className={styles.text}>
              <p className={styles.name}>{row.title}</p>
              {row.lines.map((line) => (
                <p key={line}>{line}</p>
              ))}
            </div>
            {row.pdfUrl ? (
              <PortalButton
                small
                disabled={opening === row.pdfUrl}
                aria-description={row.title}
                onClick={() => onOpen(row)}
              >
                {opening === row.pdfUrl ? "Opening…" : buttonLabel}
              </PortalButton>
            ) : null}
          </li>
        ))}
      </ul>
    </section>
  );
}

const CAPTION = "Governance & Legal Archive";
const TITLE = "Agreements & Executed Instruments";

interface AgreementsArchiveProps {
  /** Closes the dialog that the archive is then shown in; without it it stands in its host. */
  onClose?: () => void;
  /** The host's own heading, in place of the archive's. */
  heading?: ReactNode;
}

/** The member's legal record: every agreement accepted or signed, each with its PDF. */
export function AgreementsArchive({ onClose, heading }: AgreementsArchiveProps) {
  const history = useLoaded("agreements", fetchAgreementsHistory, { otherwise: "Unable to load agreements archive." });
  const { answer, loading } = history;
  const [opening, setOpening] = useState("");
  const { run, busy, told } = useAction();

  const openPdf = (row: ArchiveRow) =>
    run(async () => {
      setOpening(row.pdfUrl);
      await openAgreementPdf(row.pdfUrl, row.fileName);
    }, "Unable to download PDF.");

  const refresh = (
    <PortalButton small disabled={loading} onClick={() => void history.reload()}>
      {loading ? "Refreshing…" : "Refresh"}
    </PortalButton>
  );
  const archive = (
    <div className={styles.archive} aria-busy={loading}>
      {onClose ? null : (
        <header className={styles.header}>
          {heading ?? (
            <div>
              <SpacedLabel>{CAPTION}</SpacedLabel>
              <h2 className={styles.title}>{TITLE}</h2>
            </div>
          )}
          {refresh}
        </header>
      )}
      <ErrorStrip>{told.error || history.error}</ErrorStrip>
      <ArchiveSection
        title="Accepted Platform Terms"
        tag={<StatusChip>Electronic Platform Acceptance</StatusChip>}
        rows={answer?.accepted_platform_terms.map(acceptanceRow)}
        empty="No electronic platform terms acceptances recorded on this seat yet."
        buttonLabel="Download PDF"
        opening={busy ? opening : ""}
        onOpen={openPdf}
      />
      <ArchiveSection
        title="Executed Contracts"
        tag={<StatusChip tone="green">Legally Executed / E-Signed</StatusChip>}
        rows={answer?.executed_contracts.map(contractRow)}
        empty="No executed transaction or bilateral contracts filed for this party yet."
        buttonLabel="Download Executed PDF"
        opening={busy ? opening : ""}
        onOpen={openPdf}
      />
    </div>
  );
  if (!onClose) return archive;
  return (
    <Dialog label="Agreements" overline={CAPTION} title={TITLE} tools={refresh} width={760} onClose={onClose}>
      {archive}
    </Dialog>
  );
}
