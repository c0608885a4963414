/*
 * Lays the compared invitations out in columns, with the shared comparison rows first and a row of
 * buttons last. It holds no state: the parent says which invitation is being recorded and which
 * one is asked about, and each button only reports back through a callback. Passing takes two
 * steps, since "Reject" merely opens the question and its confirmation calls `onPass`. With fewer
 * than two invitations a hint replaces the table.
 */
import { Outcome } from "../../session/actions/Outcome";
import type { Told } from "../../session/actions/useAction";
import { ConfirmBox } from "../../ui/dialogs/ConfirmBox";
import { PanelSection } from "../../ui/primitives/PanelSection";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { StateChip } from "../../ui/records/StateChip";
import { SideBySideTable } from "../../ui/tables/SideBySideTable";
import {
  INVITATION_COMPARE_ROWS,
  INVITATION_DISCLAIMER,
  INVITATION_STATUS_LABELS,
  invitationTitle,
  type PrivateInvitation,
} from "./invitationRecords";
import styles from "./invitations.module.css";

interface InvitationCompareTableProps {
  compared: readonly PrivateInvitation[];
  /** The one that something is being recorded for. */
  runningId: string | null;
  /** The one that the client is asked about whether they pass on it. */
  passingId: string | null;
  /**
   * An id opens the question for that invitation, null closes it. As there is a single
   * `passingId`, asking about another one closes the first.
   */
  onAskToPass: (id: string | null) => void;
  onPass: (invitation: PrivateInvitation) => void;
  onToggleSaved: (invitation: PrivateInvitation) => void;
  /** Opens it to ask the desk about it. */
  onAsk: (id: string) => void;
  /**
   * What came of the last action. It is shown below the hint as well as below the table.
   */
  told: Told;
}

/** The invitations that the client compares, side by side, each with what they can do about it. */
export function InvitationCompareTable(props: InvitationCompareTableProps) {
  const { compared, runningId, passingId, onAskToPass, onPass, onToggleSaved, onAsk, told } = props;
  // A pass can shrink the comparison below two: when one of two leaves, the length is 1 and the
  // table goes, yet the outcome of that pass must still be readable. That is why this branch
  // renders it too.
  if (compared.length < 2) {
    return (
      <>
        <p className={styles.note}>Select two or more pending invitations to compare them side by side.</p>
        <Outcome told={told} />
      </>
    );
  }

  // Serves as the `value` of the "Actions" row, so it takes an invitation just as the other rows'
  // values do and gives the cell for its column.
  const actions = (invitation: PrivateInvitation) => {
    const { id, saved, status } = invitation;
    // Only the column being recorded is blocked; the others stay usable. A `runningId` of null
    // equals no id, so then nothing is blocked on this account.
    const isRunning = id === runningId;
    return (
      <div className={styles.decisions}>
        <PortalButton small disabled={isRunning} aria-pressed={saved} onClick={() => onToggleSaved(invitation)}>
          {isRunning ? "Recording…" : saved ? "Saved ✓" : "Save"}
        </PortalButton>
        <PortalButton small disabled={isRunning || status === "information_requested"} onClick={() => onAsk(id)}>
          Request more information
        </PortalButton>
        <PortalButton
          small
          danger
          disabled={isRunning}
          aria-expanded={id === passingId}
          onClick={() => onAskToPass(id === passingId ? null : id)}
        >
          Reject
        </PortalButton>
        {id === passingId ? (
          <ConfirmBox
            danger
            confirmLabel={isRunning ? "Recording…" : "Confirm pass"}
            cancelLabel="Keep it open"
            busy={isRunning}
            onConfirm={() => onPass(invitation)}
            onCancel={() => onAskToPass(null)}
          >
            Pass on this invitation? The desk is informed and it leaves your comparison.
          </ConfirmBox>
        ) : null}
      </div>
    );
  };
  // The rows are spread into a new array because `INVITATION_COMPARE_ROWS` is shared: pushing the
  // actions onto it would add another such row with each render.
  return (
    <PanelSection label={`Your shortlist · ${compared.length} compared`}>
      <div className={styles.comparison}>
        <SideBySideTable
          label="Compared invitations"
          compared={compared}
          idOf={({ id }) => id}
          head={(invitation) => (
            <span className={styles.compared}>
              {invitationTitle(invitation)}
              <span className={styles.chips}>
                {invitation.saved ? <StatusChip tone="green">SAVED</StatusChip> : null}
                <StateChip labels={INVITATION_STATUS_LABELS} status={invitation.status} />
              </span>
            </span>
          )}
          rows={[...INVITATION_COMPARE_ROWS, { label: "Actions", value: actions }]}
        />
        <Outcome told={told} />
        <p className={styles.disclaimer}>{INVITATION_DISCLAIMER}</p>
      </div>
    </PanelSection>
  );
}
