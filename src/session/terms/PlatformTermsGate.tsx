import { Dialog } from "../../ui/dialogs/Dialog";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { useLoaded } from "../loading/useLoaded";
import type { ReplyRecord } from "../requests/replyFields";
import { clearStoredSession, type SessionMe } from "../sessionStore";
import { AcceptanceForm } from "./AcceptanceForm";
import { AgreementText } from "./AgreementText";
import { TermsDeclined } from "./TermsDeclined";
import styles from "./terms.module.css";
import { fetchPlatformTerms, isPartnerSeat, seatLabel } from "./termsRecords";
import { useTermsAnswer } from "./useTermsAnswer";

interface PlatformTermsGateProps {
  me?: SessionMe | null;
  /** Opens the workspace; the member reads why when that fails. */
  onAccepted: (reply: ReplyRecord) => Promise<unknown>;
  /** Leaves once the session on this device has ended. */
  onDeclined?: (outcome: { declined?: true; amendment_requested?: true }) => void;
}

/** Stands before the workspace until the member has accepted the agreement written for their seat. */
export function PlatformTermsGate({ me, onAccepted, onDeclined }: PlatformTermsGateProps) {
  const {
    answer: terms,
    loading,
    error: loadError,
    reload,
  } = useLoaded("terms", fetchPlatformTerms, {
    otherwise: "Unable to retrieve the applicable platform agreement.",
  });
  const answer = useTermsAnswer({ terms, loadTerms: reload, onAccepted });
  const role = terms?.role || me?.role || "";

  const signOut = () => {
    clearStoredSession();
    onDeclined?.({ amendment_requested: true });
  };

  if (answer.declined) {
    return (
      <Dialog above label="Session closed" title={null} placement="screen" className={styles.screen}>
        <TermsDeclined onReturn={() => onDeclined?.({ declined: true })} />
      </Dialog>
    );
  }
  return (
    <Dialog
      above
      label="Mandatory platform terms"
      title={null}
      placement="screen"
      className={styles.screen}
      onClose={answer.closePanel}
    >
      <div className={styles.document}>
        <div className={styles.header}>
          <div className={styles.naming}>
            <p className={styles.brand}>
              <span>ZORV QENT</span> <small>· Mandatory Platform Terms</small>
            </p>
            <h1 className={styles.title}>{terms?.title || "Zorv Qent Platform Governance Terms"}</h1>
            <p className={styles.edition}>
              <StatusChip>{seatLabel(role)}</StatusChip>{" "}
              <span>{terms?.version ? `Version ${terms.version} ` : ""}· Electronic Platform Acceptance</span>
            </p>
          </div>
          {terms ? (
            <PortalButton small disabled={answer.openingPdf} onClick={() => void answer.openPdf()}>
              {answer.openingPdf ? "Generating PDF…" : "Download / View PDF"}
            </PortalButton>
          ) : null}
        </div>
        {loading ? (
          <p role="status" className={styles.loading}>
            Loading your role-specific Zorv Qent agreement…
          </p>
        ) : (
          <>
            {loadError ? <ErrorStrip onRetry={() => void reload()}>{loadError}</ErrorStrip> : null}
            {answer.outdated ? (
              <ErrorStrip>
                The platform agreement was updated while open. Please review the refreshed version below.
              </ErrorStrip>
            ) : null}
            {terms ? (
              <>
                {terms.summary ? <p className={styles.summary}>{terms.summary}</p> : null}
                <AgreementText terms={terms} />
                <AcceptanceForm
                  terms={terms}
                  answer={answer}
                  memberName={me?.name ?? ""}
                  partner={isPartnerSeat(role)}
                  onSignOut={onDeclined ? signOut : undefined}
                />
              </>
            ) : null}
          </>
        )}
      </div>
    </Dialog>
  );
}
