import { memo } from "react";
import { InventoryListRow } from "../../inventory/book/InventoryListRow";
import { StateChip } from "../../ui/records/StateChip";
import { INVITATION_STATUS_LABELS, isPending, type PrivateInvitation, toInvitationCard } from "./invitationRecords";

/** What can be done with any of them: the same for all, so that a change of one draws that one alone. */
export interface InvitationActs {
  open: (id: string) => void;
  toggleSaved: (invitation: PrivateInvitation) => void;
  toggleCompared: (id: string) => void;
}

interface InvitationRowProps {
  /** It is among the first, which are seen when the list opens. */
  first: boolean;
  invitation: PrivateInvitation;
  isComparing: boolean;
  selected: boolean;
  acts: InvitationActs;
}

/** An invitation as a line of the list. */
export const InvitationRow = memo(function InvitationRow(props: InvitationRowProps) {
  const { first, invitation, isComparing, selected, acts } = props;
  const { id, status, saved } = invitation;
  const isHeld = status === "stale";
  return (
    <InventoryListRow
      item={toInvitationCard(invitation)}
      drawnAtOnce={first}
      audience="client"
      saved={saved}
      compared={selected}
      showPublication={false}
      inspectLabel={isHeld ? "Being refreshed" : "Open Invitation"}
      onSelect={isHeld ? undefined : () => acts.open(id)}
      onToggleSave={() => acts.toggleSaved(invitation)}
      onToggleCompare={isComparing && isPending(invitation) ? () => acts.toggleCompared(id) : undefined}
      extraMetaSlot={<StateChip labels={INVITATION_STATUS_LABELS} status={status} />}
    />
  );
});
