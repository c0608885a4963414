/*
 * Draws one invitation as a list item in two stages. The outer component renders the frame, marks
 * it as selected or held, and leaves it empty until `useDrawnInTime` answers that the content is
 * due. The inner one then works out title and specs and lays out picture, chips, released terms,
 * reasons and buttons. Neither keeps data of its own: what is pressed goes up through `acts` with
 * the invitation's id, and the result comes back as new props.
 */
import { memo, useRef } from "react";
import { InventoryBadges } from "../../inventory/badges/InventoryBadges";
import { useDrawnInTime } from "../../ui/lists/useDrawnInTime";
import { FactLine } from "../../ui/primitives/FactLine";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { StateChip } from "../../ui/records/StateChip";
import { classNames } from "../../ui/styles/classNames";
import { PropertyHeroThumb } from "../../vault/media/PropertyHeroThumb";
import { formatRecordDate } from "../records/recordFormats";
import type { InvitationActs } from "./InvitationRow";
import {
  INVITATION_DISCLAIMER,
  INVITATION_STATUS_LABELS,
  invitationSpecLine,
  invitationTitle,
  isPending,
  type PrivateInvitation,
  previewImage,
} from "./invitationRecords";
import styles from "./invitations.module.css";
import { MatchReasons } from "./MatchReasons";
import { OpenRoomButton } from "./OpenRoomButton";
import { ReleasedTerms } from "./ReleasedTerms";

interface InvitationCardProps {
  /** It is among the first, which are seen when the list opens. */
  first: boolean;
  invitation: PrivateInvitation;
  /** Several are being chosen to be compared. */
  isComparing: boolean;
  selected: boolean;
  /**
   * The whole object is a prop of a memoized component, so a parent that builds a new one on each
   * render makes each card render again.
   */
  acts: Pick<InvitationActs, "open" | "toggleCompared">;
}

/** An invitation as a card, for looking rather than reading. */
export const InvitationCard = memo(function InvitationCard(props: InvitationCardProps) {
  // It sits on the `li`, which is rendered even while the card is empty, so the hook has an
  // element to work with before there is any content.
  const frame = useRef<HTMLLIElement>(null);
  const isDrawn = useDrawnInTime(frame, props.first);
  const { selected, invitation } = props;
  // A stale invitation stays in the list but can't be opened: the frame takes the held style here,
  // and the content disables its button and labels it "Being refreshed".
  const isHeld = invitation.status === "stale";
  return (
    <li ref={frame} className={classNames(styles.card, selected && styles.selected, isHeld && styles.held)}>
      {isDrawn ? <CardContent {...props} /> : null}
    </li>
  );
});

/**
 * Being a component of its own, it does none of this work, and mounts no picture, for a card that
 * isn't drawn yet.
 */
function CardContent({ invitation, isComparing, selected, acts }: InvitationCardProps) {
  const { id, status, saved, expiry, room_id, presentation } = invitation;
  const { project, community, unit_type, completion, match_reasons } = presentation;
  const title = invitationTitle(invitation);
  // May come out empty, and then the paragraph is left out rather than rendered blank. The foot
  // does likewise with a missing expiry, where the id takes the place of the date.
  const specs = invitationSpecLine(presentation);
  const isHeld = status === "stale";
  return (
    <>
      <div className={styles.top}>
        <PropertyHeroThumb
          nodeId={previewImage(invitation)}
          propertyType={unit_type}
          community={community}
          alt={title}
          width={96}
          height={72}
          whenNear
        />
        <div className={styles.name}>
          <h4>{title}</h4>
          {specs ? (
            <p>
              <FactLine>{specs}</FactLine>
            </p>
          ) : null}
        </div>
        <div className={styles.chips}>
          {saved ? <StatusChip tone="green">SAVED</StatusChip> : null}
          <StateChip labels={INVITATION_STATUS_LABELS} status={status} />
          <InventoryBadges
            item={{ project, community, unit_type, handover: completion }}
            audience="client"
            showPublication={false}
          />
        </div>
      </div>
      <ReleasedTerms presentation={presentation} />
      <MatchReasons reasons={match_reasons} />
      <div className={styles.foot}>
        <span className={styles.aside}>{expiry ? `Valid until ${formatRecordDate(expiry)}` : id}</span>
        <OpenRoomButton roomId={room_id} />
        {isComparing && isPending(invitation) ? (
          <PortalButton small aria-pressed={selected} onClick={() => acts.toggleCompared(id)}>
            {selected ? "✓ Selected" : "Compare"}
          </PortalButton>
        ) : null}
        <PortalButton small disabled={isHeld} onClick={() => acts.open(id)}>
          {isHeld ? "Being refreshed" : "Open invitation"}
        </PortalButton>
      </div>
      <p className={styles.disclaimer}>{INVITATION_DISCLAIMER}</p>
    </>
  );
}
