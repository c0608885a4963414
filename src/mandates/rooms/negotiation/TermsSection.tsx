/*
 * Lists the versions of terms in a deal room and lets the client open, acknowledge or sign them.
 * TermsSection works out for each version whether it can be acknowledged and which pending
 * signature request belongs to it; RoomTermRow turns that into chips, buttons and notes.
 * Acknowledging takes two steps: the row's button stores the version in `confirming`, which puts a
 * ConfirmBox in place of the button, and confirming there sends the request through useRoomAction.
 * Documents and signatures are opened by the callbacks in `open`.
 */
import { useState } from "react";
import { Outcome } from "../../../session/actions/Outcome";
import { ConfirmBox } from "../../../ui/dialogs/ConfirmBox";
import { Part } from "../../../ui/panels/Part";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import { WordButton } from "../../../ui/primitives/WordButton";
import { StateChip } from "../../../ui/records/StateChip";
import { humanizeStatus } from "../../../ui/records/statusLabels";
import { formatRecordDate } from "../../records/recordFormats";
import type { SignatureRequest } from "../../signatures/signatureRequests";
import { type DealRoomRecord, houseProposal, type RoomTerm } from "../roomRecords";
import { acknowledgeRoomTerms } from "../roomRequests";
import { TERM_STATUS_LABELS } from "../roomStatuses";
import { useRoomAction } from "../useDealRoom";
import { awaitsAcknowledgement } from "../whatWaits";
import styles from "./negotiation.module.css";

/** What a room's views open over it. */
export interface RoomOpeners {
  /**
   * Takes a node id: a term's PDF and its sealed contract are both opened through this.
   */
  document: (nodeId: string) => void;
  /**
   * Takes the id of the pending SignatureRequest, not that of the term.
   */
  signature: (requestId: string) => void;
}

interface TermsSectionProps {
  room: DealRoomRecord;
  /**
   * Searched anew for each term. A term with `esign_request` matches only the pending request with
   * that id; one without it takes the first pending request whose `deal_ref` is this room, so two
   * such terms can get the same request.
   */
  requests: readonly SignatureRequest[];
  terminal: boolean;
  open: RoomOpeners;
  reload: () => Promise<void>;
}

/** The terms that the desk has issued, to be read, acknowledged and signed. */
export function TermsSection({ room, requests, terminal, open, reload }: TermsSectionProps) {
  // The version whose box is open, or null for none. As it is a single value, opening the box of
  // one version closes that of another.
  const [confirming, setConfirming] = useState<number | null>(null);
  // The statuses are joined into one string, such as "acknowledged,issued", which compares by
  // content: reading the room again without a change of status gives an equal value, though the
  // array is new.
  const { run, busy, told, clear } = useRoomAction(reload, room.terms.map(({ status }) => status).join());
  const acknowledge = (version: number) =>
    run(async () => {
      const said = await acknowledgeRoomTerms(room.id, version);
      // Reached only once the request has succeeded. If it fails, the version stays in
      // `confirming` and the box remains open for another try.
      setConfirming(null);
      return said;
    }, "The desk could not record the acknowledgement just now.");

  return (
    <Part title="Terms">
      {room.terms.length === 0 ? (
        <p className={styles.note}>
          {terminal
            ? "No terms were issued."
            : "No terms have been issued yet — the desk prepares them once the file is ready."}
        </p>
      ) : null}
      {room.terms.map((term) => {
        // Guards the box as well as the button, so a box that is still open goes away when a
        // reload shows that the term no longer waits or that the room has ended, even if
        // `confirming` still holds its version.
        const canAcknowledge = awaitsAcknowledgement(term) && !terminal;
        return (
          <article key={term.id || term.v} className={styles.term} aria-label={`Terms version ${term.v}`}>
            <RoomTermRow
              term={term}
              pending={requests.find(
                ({ id, status, deal_ref }) =>
                  status === "pending" && (term.esign_request ? id === term.esign_request : deal_ref === room.id),
              )}
              terminal={terminal}
              canAcknowledge={canAcknowledge && confirming !== term.v}
              onAcknowledge={() => {
                // An earlier outcome is cleared first, so that it does not stand below a question
                // that has only just been opened.
                clear();
                setConfirming(term.v);
              }}
              second={houseProposal(room) !== undefined}
              open={open}
            />
            {canAcknowledge && confirming === term.v ? (
              <ConfirmBox
                confirmLabel={busy ? "Recording…" : "Confirm — acknowledge"}
                cancelLabel="Go back"
                busy={busy}
                onCancel={() => setConfirming(null)}
                onConfirm={() => acknowledge(term.v)}
              >
                <strong>Before you confirm</strong>
                <br />
                {room.ack_text}
              </ConfirmBox>
            ) : null}
          </article>
        );
      })}
      <Outcome told={told} />
    </Part>
  );
}

interface RoomTermRowProps {
  term: RoomTerm;
  /** The client's signature that it waits for. */
  pending: SignatureRequest | undefined;
  terminal: boolean;
  /**
   * False also while this version's ConfirmBox is open, so the button and the box do not appear
   * together.
   */
  canAcknowledge: boolean;
  onAcknowledge: () => void;
  /** Something else is the member's next step. */
  second: boolean;
  open: RoomOpeners;
}

/**
 * The buttons and notes go by the derived `status`, not by `term.status`: a stale version in an
 * ended room reads as superseded and loses the note that it is being reissued. The signature chips
 * go by `sign_status` alone.
 */
function RoomTermRow({ term, pending, terminal, canAcknowledge, onAcknowledge, second, open }: RoomTermRowProps) {
  // Within this function `document` is the PDF's node id and hides the browser's global of that
  // name.
  const { v, pdf_node_id: document, sign_status: signing } = term;
  // Once the room has ended nobody reissues them.
  const status = terminal && term.status === "stale" ? "superseded" : term.status;
  // Both conditions are needed: a pending request on a stale or signed version offers no signing.
  // When this holds, "Sign now" is the primary button and "Acknowledge" steps back.
  const canSign = pending && (status === "issued" || status === "acknowledged");
  // Only the exact text "signed" turns green. An empty status is amber, and the chips word it as
  // "pending".
  const toneOf = (signed: string) => (signed === "signed" ? "green" : "amber");
  return (
    <>
      <header className={styles.line}>
        <strong className={styles.number}>VERSION {v}</strong>
        {term.execution_policy === "non_binding" ? (
          <StatusChip plain tone="dim">
            NON-BINDING
          </StatusChip>
        ) : (
          <StatusChip plain>EXECUTION</StatusChip>
        )}
        <StateChip plain labels={TERM_STATUS_LABELS} status={status} />
        <div className={styles.answers}>
          {document ? (
            <WordButton onClick={() => open.document(document)}>
              {term.contract_kind === "purchase_contract" ? "Open Purchase Contract PDF" : "Review terms"}
            </WordButton>
          ) : null}
          {canAcknowledge ? (
            <PortalButton primary={!canSign && !second} small onClick={onAcknowledge}>
              Acknowledge
            </PortalButton>
          ) : null}
          {canSign ? (
            <PortalButton primary small onClick={() => open.signature(pending.id)}>
              Sign now
            </PortalButton>
          ) : null}
        </div>
      </header>
      <p className={styles.note}>
        <FactLine>
          {factLine([
            `Issued ${formatRecordDate(term.issued_at)}`,
            term.expiry && `valid until ${formatRecordDate(term.expiry)}`,
            term.acknowledged_at && `acknowledged ${formatRecordDate(term.acknowledged_at)}`,
          ])}
        </FactLine>
      </p>
      {signing ? (
        <div className={styles.line}>
          <StatusChip plain tone={toneOf(signing.buyer_status)}>
            YOU · {humanizeStatus(signing.buyer_status || "pending")}
          </StatusChip>
          {term.seller_sign_request_id || signing.seller_status ? (
            <StatusChip plain tone={toneOf(signing.seller_status)}>
              COUNTERPARTY / HOUSE · {humanizeStatus(signing.seller_status || "pending")}
            </StatusChip>
          ) : null}
          {signing.all_signed ? (
            <StatusChip plain tone="green">
              ALL PARTIES SIGNED
            </StatusChip>
          ) : null}
          {signing.sealed_node_id ? (
            <WordButton onClick={() => open.document(signing.sealed_node_id ?? "")}>Open executed contract</WordButton>
          ) : null}
        </div>
      ) : null}
      {signing?.buyer_status === "signed" && !signing.all_signed ? (
        <p className={styles.note}>
          You have signed. The contract is fully executed once the other signatory has signed.
        </p>
      ) : null}
      {status === "stale" ? <p className={styles.stale}>These terms are being reissued by the desk.</p> : null}
      {status === "signed" ? (
        <p className={styles.signed}>Signed and sealed — open the executed document from the Signatures section.</p>
      ) : null}
    </>
  );
}
