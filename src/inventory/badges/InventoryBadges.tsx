import type { CSSProperties, ReactNode } from "react";
import { asRecord, asText, type ReplyRecord } from "../../session/requests/replyFields";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { classNames } from "../../ui/styles/classNames";
import { normalizeInventoryAudience } from "../provenance/inventoryAudience";
import { resolveProvenance } from "../provenance/inventoryProvenance";
import { resolveDeliveryStage, resolveWorkflowChips } from "../provenance/inventoryStages";
import styles from "./badges.module.css";
import { InventoryGroupBadges } from "./InventoryGroupBadges";
import { ZorvListingPublicationBadge } from "./ZorvListingPublicationBadge";

interface InventoryBadgesProps {
  /** Wins over `record`. */
  item?: object | null;
  record?: object | null;
  audience?: string;
  saved?: boolean;
  maxGroups?: number;
  compact?: boolean;
  showOriginator?: boolean;
  /** Given at all, it decides for clients and investors; otherwise a property in stewardship shows no publication. */
  showPublication?: boolean | null;
  style?: CSSProperties;
  className?: string;
}

/** A property's origin and standing in one line: each audience sees what it may. */
export function InventoryBadges({
  item,
  record,
  audience = "broker",
  style,
  className,
  ...shown
}: InventoryBadgesProps) {
  const given = item ?? record;
  if (!given) return null;
  const property = asRecord(given);
  const seen = normalizeInventoryAudience(audience);
  const isSaved = Boolean(shown.saved || property.saved);

  let badges: ReactNode;
  if (seen === "house") badges = <HouseBadges property={property} {...shown} />;
  else if (seen !== "client" && seen !== "investor") {
    badges = <PartnerBadges property={property} audience={seen} compact={shown.compact} />;
  } else {
    const representation = representationOf(property, shown.showPublication);
    const stage = resolveDeliveryStage(property);
    if (!representation && !stage && !isSaved) return null;
    badges = (
      <>
        {representation}
        {stage ? <InventoryChip tone={stage === "READY" ? "green" : "bone"}>{stage}</InventoryChip> : null}
      </>
    );
  }
  return (
    <div className={classNames(styles.row, className)} style={style} data-audience={seen}>
      {badges}
      {isSaved ? <InventoryChip tone="gold">SAVED</InventoryChip> : null}
    </div>
  );
}

/** How the House stands to a property, as members see it: it publishes it, or holds it under a label of its own. */
function representationOf(property: ReplyRecord, showPublication: boolean | null | undefined): ReactNode {
  const isPublished = showPublication === undefined ? !property.stewardship_only : showPublication === true;
  if (isPublished) return <ZorvListingPublicationBadge audience="client" />;
  const label = asText(property.stewardship_label);
  return label ? <InventoryChip tone="gold">{label}</InventoryChip> : null;
}

interface PartnerBadgesProps {
  property: ReplyRecord;
  audience: string;
  compact?: boolean;
}

function PartnerBadges({ property, audience, compact }: PartnerBadgesProps) {
  const { is_zorv_qent_listing, zq_ref, zorv_listing, marketed_by_zorv_qent, ref, withheld } = property;
  const isListing =
    Boolean(is_zorv_qent_listing || zq_ref || zorv_listing || marketed_by_zorv_qent) ||
    asText(ref).startsWith("LI-") ||
    resolveProvenance(property).marketing_relationship.is_zorv_qent_listing;
  const stage = resolveDeliveryStage(property);
  return (
    <>
      {isListing ? (
        <ZorvListingPublicationBadge audience={audience} withheld={asText(withheld)} compact={compact} />
      ) : null}
      {resolveWorkflowChips(property).map(({ key, label, tone }) => (
        <InventoryChip key={key} tone={tone}>
          {label}
        </InventoryChip>
      ))}
      {stage ? <InventoryChip>{stage}</InventoryChip> : null}
    </>
  );
}

interface HouseBadgesProps extends Pick<InventoryBadgesProps, "maxGroups" | "compact" | "showOriginator"> {
  property: ReplyRecord;
}

function HouseBadges({ property, maxGroups, compact, showOriginator = true }: HouseBadgesProps) {
  const { original_source, marketing_relationship, publication_status } = resolveProvenance(property);
  const withheld = publication_status.withheld_reason;
  return (
    <>
      <InventoryGroupBadges record={property} maxGroups={maxGroups} />
      {showOriginator && original_source.org_name ? (
        <InventoryChip tone="bone" title="Originating source organisation">
          {original_source.org_name}
        </InventoryChip>
      ) : null}
      {marketing_relationship.is_zorv_qent_listing || withheld ? (
        <ZorvListingPublicationBadge
          withheld={withheld}
          isZazaDudeOwned={marketing_relationship.is_zorv_qent_owned}
          compact={compact}
        />
      ) : null}
    </>
  );
}
