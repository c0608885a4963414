/*
 * Loads a client's signature requests and splits them into those still pending and the concluded
 * rest, both shown as rows of buttons. Clicking a row stores its id, which opens the request's
 * view below the lists; an empty id means that none is open. When that view reports a change, the
 * records are reloaded, so a request can move from one part to the other.
 */
import { useState } from "react";
import type { ClientProfile } from "../../session/clientProfile";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { LoadedView } from "../../session/loading/LoadedView";
import { PanelHead } from "../../ui/panels/PanelHead";
import { Part } from "../../ui/panels/Part";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { StateChip } from "../../ui/records/StateChip";
import { PORTAL_THEME } from "../../ui/styles/palette";
import { clientSignatures } from "../records/clientLists";
import { formatRecordDate } from "../records/recordFormats";
import { isPending } from "./pendingSignatures";
import { SignatureRequestView } from "./SignatureRequestView";
import { ESIGN_STATUS_LABELS, readSignatureRequest, type SignatureRequest } from "./signatureRequests";
import styles from "./signatures.module.css";

interface ClientSignaturesListProps {
  client: Pick<ClientProfile, "id">;
  /** The request to open, asked for anew with each `seq`. */
  initialId?: string;
  /**
   * A new number reopens `initialId` even if the id is the same as before; a changed id with the
   * same number has no effect.
   */
  seq?: number;
  onGoHome?: () => void;
}

/** What the client is asked to sign, and what they have signed. */
export function ClientSignaturesList({ client, initialId = "", seq = 0, onGoHome }: ClientSignaturesListProps) {
  const loaded = useHouseRecords(clientSignatures, client.id, { anew: true });
  // A failure's own message is replaced by this fixed text; without an error the falsy value stays
  // as it is.
  const signatures = { ...loaded, error: loaded.error && "Signatures could not be retrieved. Try again." };
  const [opened, setOpened] = useState({ id: initialId, seq });
  // Setting state while rendering makes React render again at once with the new id. The condition
  // is what ends this: after `seq` goes from 3 to 4, the stored 4 matches on the next pass.
  if (opened.seq !== seq) setOpened({ id: initialId, seq });
  // Keeps the current `seq`, so the check above doesn't undo the member's choice. Closing passes
  // an empty id.
  const open = (id: string) => setOpened({ id, seq });

  // Until there is an answer the list is empty, which also keeps the concluded part hidden.
  const requests = (signatures.answer ?? []).map(readSignatureRequest);
  const concluded = requests.filter((request) => !isPending(request));
  // Emptiness is judged by pending requests, so a client who has signed everything sees the empty
  // text above their concluded ones.
  return (
    <section aria-label="Signatures" className={styles.list}>
      <PanelHead title="Signatures" note="documents awaiting your hand" />
      <Part title="For signature">
        <LoadedView
          loaded={signatures}
          loadingText="Consulting the record…"
          isEmpty={() => !requests.some(isPending)}
          empty="No documents awaiting signature."
        >
          {() => <SignatureRows requests={requests.filter(isPending)} onOpen={open} />}
        </LoadedView>
      </Part>
      {concluded.length > 0 ? (
        <Part title="Concluded">
          <SignatureRows requests={concluded} onOpen={open} />
        </Part>
      ) : null}
      {opened.id ? (
        <SignatureRequestView
          id={opened.id}
          client={client}
          onClose={() => open("")}
          onChanged={() => void signatures.reload()}
          onGoHome={onGoHome}
        />
      ) : null}
    </section>
  );
}

/**
 * The amber glyph depends on the exact status "pending", not on isPending, which sorts the
 * requests into the two parts.
 */
function SignatureRows({ requests, onOpen }: { requests: readonly SignatureRequest[]; onOpen: (id: string) => void }) {
  return (
    <ul className={styles.rows}>
      {requests.map(({ id, status, title, doc_name, ts }) => (
        <li key={id}>
          <button type="button" className={styles.row} onClick={() => onOpen(id)}>
            <DiamondGlyph size={6} color={status === "pending" ? PORTAL_THEME.amber : PORTAL_THEME.goldDim} />
            <span>
              <strong>{title}</strong>
              <small>
                <FactLine>{factLine([doc_name ?? "Document", `requested ${formatRecordDate(ts)}`])}</FactLine>
              </small>
            </span>
            <StateChip labels={ESIGN_STATUS_LABELS} status={status} />
          </button>
        </li>
      ))}
    </ul>
  );
}
