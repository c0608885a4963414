import { useEffect, useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { readAgainAfter } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import type { ClientProfile } from "../../session/clientProfile";
import { useLoaded } from "../../session/loading/useLoaded";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { Dialog } from "../../ui/dialogs/Dialog";
import { HeldWords, useHoldsWords } from "../../ui/dialogs/heldWords";
import { useAnswerInSight } from "../../ui/focus/useAnswerInSight";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { OrnamentDivider } from "../../ui/primitives/OrnamentDivider";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { WordButton } from "../../ui/primitives/WordButton";
import { StateChip } from "../../ui/records/StateChip";
import { DocumentViewer } from "../../vault/documents/DocumentViewer";
import { formatRecordDate } from "../records/recordFormats";
import { SignatureCertificateView } from "./SignatureCertificateView";
import { SignatureForm } from "./SignatureForm";
import {
  declineRequest,
  ESIGN_STATUS_LABELS,
  loadSignatureRequest,
  markSignatureViewed,
  readSignatureRequest,
  type SignatureRequest,
  type SignSubmission,
  shortenHash,
  signRequest,
} from "./signatureRequests";
import styles from "./signatures.module.css";

interface SignatureRequestViewProps {
  id: string;
  client: Pick<ClientProfile, "id">;
  onClose: () => void;
  onChanged?: () => void;
  onGoHome?: () => void;
}

/** One document that the client is asked to sign, over the page. */
export function SignatureRequestView({ id, onClose, ...view }: SignatureRequestViewProps) {
  const [isWritten, setWritten] = useState(false);
  return (
    <Dialog label={`SIGNATURE · ${id}`} width={560} holds unsaved={isWritten} onClose={onClose}>
      <HeldWords value={setWritten}>
        {/* Another document begins empty: nothing that was typed for the last one signs it. */}
        <OpenedRequest key={id} id={id} onClose={onClose} {...view} />
      </HeldWords>
    </Dialog>
  );
}

function OpenedRequest({ id, client, onClose, onChanged, onGoHome }: SignatureRequestViewProps) {
  const loaded = useLoaded(
    `signature ${id}`,
    async (signal) => {
      try {
        return await loadSignatureRequest(id, signal);
      } catch {
        signal.throwIfAborted();
        throw new Error("The document could not be retrieved just now. Close and return in a moment.");
      }
    },
    { onReturn: true },
  );
  const { answer: request, error, reload, setAnswer } = loaded;
  const [document, setDocument] = useState<{ id: string; isCertificate?: boolean } | null>(null);
  const [signedNow, setSignedNow] = useState<object>();
  const [name, setName] = useState("");
  const [word, setWord] = useState("");
  useHoldsWords(request?.status === "pending" && Boolean(name.trim() || word.trim()));
  const record = useFocusKept<HTMLDivElement>(request?.status);
  // Signing and declining are one action: never both at once.
  const action = useAction();

  useEffect(() => void markSignatureViewed(id, client.id), [id, client.id]);

  const readAgain = async () => {
    await reload();
    onChanged?.();
  };
  const sign = (submission: SignSubmission) =>
    action.run(
      () =>
        readAgainAfter(async () => {
          const reply = await signRequest(id, submission);
          // It is signed also if the record can't be read again now.
          setAnswer(readSignatureRequest({ ...request, ...reply }));
          setSignedNow({});
          return undefined;
        }, readAgain),
      "The House could not record the signature just now.",
    );

  const context = { label: `Signature · ${id}` };
  return (
    <div ref={record} tabIndex={-1} className={styles.request}>
      <ErrorStrip onRetry={() => void reload()}>{error}</ErrorStrip>
      {request ? (
        <>
          <RequestHead request={request} onOpen={(node) => setDocument({ id: node })} />
          <OrnamentDivider />
          {request.status === "signed" ? (
            <Signed {...{ request, signedNow, onClose, onGoHome }} onOpen={setDocument} />
          ) : null}
          {request.status === "declined" ? <p>You declined this document. The Desk has been informed.</p> : null}
          {request.status === "voided" ? <p>This request was withdrawn by the House.</p> : null}
          {request.status === "pending" ? (
            <>
              {request.mlro_cleared ? (
                <SignatureForm name={name} onName={setName} busy={action.busy} onSign={sign} />
              ) : (
                <p>
                  This document is with House compliance. The signature step opens the moment it clears — the House will
                  notify you.
                </p>
              )}
              <Outcome told={action.told} />
              <Decline
                id={id}
                clientId={client.id}
                word={word}
                onWord={setWord}
                action={action}
                readAgain={readAgain}
              />
            </>
          ) : null}
        </>
      ) : error ? null : (
        <p role="status">Retrieving the document record…</p>
      )}
      {document?.isCertificate ? (
        <SignatureCertificateView nodeId={document.id} context={context} onClose={() => setDocument(null)} />
      ) : document ? (
        <DocumentViewer nodeId={document.id} context={context} onClose={() => setDocument(null)} />
      ) : null}
    </div>
  );
}

function RequestHead({ request, onOpen }: { request: SignatureRequest; onOpen: (nodeId: string) => void }) {
  const { title, status, doc_name, doc_sha256, requested_by, ts, node_id } = request;
  return (
    <header className={styles.head}>
      <div>
        <h3>{title}</h3>
        <p>
          {doc_name ?? "Document"} · <span title={doc_sha256}>SHA-256 {shortenHash(doc_sha256)}</span>
        </p>
        <p>
          <FactLine>{factLine([`Requested by ${requested_by ?? "the House"}`, formatRecordDate(ts)])}</FactLine>
        </p>
      </div>
      <div className={styles.beside}>
        <StateChip labels={ESIGN_STATUS_LABELS} status={status} />
        <PortalButton small disabled={!node_id} onClick={() => onOpen(node_id ?? "")}>
          View document
        </PortalButton>
      </div>
    </header>
  );
}

interface SignedProps extends Pick<SignatureRequestViewProps, "onClose" | "onGoHome"> {
  request: SignatureRequest;
  /** The client has just signed. */
  signedNow?: object;
  onOpen: (document: { id: string; isCertificate?: boolean }) => void;
}

function Signed({ request, signedNow, onClose, onGoHome, onOpen }: SignedProps) {
  const { executed_node_id: executed, sealed_node_id: certificate, signed_ts } = request;
  const said = useAnswerInSight<HTMLParagraphElement>(signedNow);
  return (
    <>
      <p ref={said} role="status" tabIndex={-1}>
        {signedNow
          ? "Document signed successfully."
          : `Signed ${formatRecordDate(signed_ts)}. The House holds the sealed record; nothing further is required of you.`}
      </p>
      <div className={styles.choices}>
        {executed ? (
          <PortalButton primary small onClick={() => onOpen({ id: executed })}>
            View executed document
          </PortalButton>
        ) : null}
        {certificate ? (
          <PortalButton small onClick={() => onOpen({ id: certificate, isCertificate: true })}>
            View signing certificate
          </PortalButton>
        ) : null}
        <PortalButton small onClick={onClose}>
          Return to Signatures
        </PortalButton>
        {onGoHome ? (
          <PortalButton
            small
            onClick={() => {
              onClose();
              onGoHome();
            }}
          >
            Return to Briefing
          </PortalButton>
        ) : null}
      </div>
      {certificate ? null : <p className={styles.note}>Certificate is being sealed — reopen shortly.</p>}
    </>
  );
}

interface DeclineProps {
  id: string;
  clientId: string;
  word: string;
  onWord: (word: string) => void;
  action: ReturnType<typeof useAction>;
  readAgain: () => Promise<void>;
}

function Decline({ id, clientId, word, onWord, action: { run, busy }, readAgain }: DeclineProps) {
  const [asks, setAsks] = useState(false);
  const decline = () =>
    run(
      () =>
        readAgainAfter(async () => {
          await declineRequest(id, clientId, word);
          setAsks(false);
          return undefined;
        }, readAgain),
      "The House could not record the decline just now.",
    );
  return (
    <div className={styles.decline}>
      {asks ? (
        <ConfirmBox
          danger
          confirmLabel="Confirm decline"
          cancelLabel="Keep it open"
          busy={busy}
          word={{ placeholder: "A word to the Desk, if you wish", value: word, onChange: onWord }}
          onCancel={() => setAsks(false)}
          onConfirm={decline}
        >
          Reason (optional)
        </ConfirmBox>
      ) : (
        <WordButton quiet disabled={busy} onClick={() => setAsks(true)}>
          DECLINE
        </WordButton>
      )}
    </div>
  );
}
