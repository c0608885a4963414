/*
 * Shows where a property comes from in one of two forms. The record first goes through
 * resolveRoleFencedProvenance with the audience; if that gives a provenance, the card names owner,
 * source and managing agent, and otherwise it says only how the House represents the property and
 * how it stands. The choice hangs on that result alone, so the card makes no check of the audience
 * of its own.
 */
import { ZorvListingPublicationBadge } from "../../inventory/badges/ZorvListingPublicationBadge";
import { resolveRoleFencedProvenance } from "../../inventory/provenance/fencedProvenance";
import type { InventoryAudience } from "../../inventory/provenance/inventoryAudience";
import type { InventoryProvenance } from "../../inventory/provenance/inventoryProvenance";
import { asText, type ReplyRecord } from "../../session/requests/replyFields";
import { formatHandoverLabel } from "../../ui/formats/propertyText";
import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { Fact, Facts } from "../../ui/records/Facts";
import { ListingBlock } from "../ListingBlock";
import { availabilityLabel } from "../listingAvailability";
import styles from "./DossierProvenanceCard.module.css";

/** Opens a client or an agent beside the button that was pressed. */
export type OpenPerson = (id: string, opener: HTMLElement) => void;

interface DossierProvenanceCardProps {
  record: ReplyRecord;
  audience: InventoryAudience;
  onOpenClient?: OpenPerson;
  onOpenAgent?: OpenPerson;
}

/** Who stands behind a property: the House sees owner and source, everybody else that the House represents it. */
export function DossierProvenanceCard({ record, audience, ...open }: DossierProvenanceCardProps) {
  // Everything about ownership must be read from this result and not from the record, which still
  // holds the names whoever is looking.
  const fenced = resolveRoleFencedProvenance(record, audience);
  const { panelTitle, provenance, representationHeadline } = fenced;
  // Opening a person is passed only to the ownership facts; the other form has no ids to open. A
  // submission is the viewer's own record that isn't yet listed, and that flag later holds back
  // the publication badge.
  return (
    <ListingBlock heading={panelTitle}>
      <Facts className={styles.blocks}>
        {provenance ? (
          <OwnershipFacts provenance={provenance} {...open} />
        ) : (
          <RepresentationFacts
            record={record}
            audience={audience}
            headline={representationHeadline ?? ""}
            isSubmission={Boolean(fenced.isOwnRecord && !fenced.isZazaDudeListing)}
          />
        )}
      </Facts>
    </ListingBlock>
  );
}

/**
 * Takes the provenance without the record, so these facts can show only what came through the
 * fence.
 */
interface OwnershipFactsProps extends Pick<DossierProvenanceCardProps, "onOpenClient" | "onOpenAgent"> {
  provenance: InventoryProvenance;
}

function OwnershipFacts({ provenance, onOpenClient, onOpenAgent }: OwnershipFactsProps) {
  // The agent may be missing, hence the optional reads below and "House Desk Direct" in place of a
  // name. The owner and the channel are expected to be there.
  const { owner_seller: owner, assigned_agent: agent, original_source, ingestion_channel } = provenance;
  const isOwned = provenance.marketing_relationship.is_zorv_qent_owned;
  const client = owner.client_key;
  const account = agent?.account_id;
  // A button needs both an id and a callback; without either the name stands alone. currentTarget
  // is the button itself even when the press lands on something inside it, so the host gets the
  // right element. An unresolved owner is marked UNVERIFIED but keeps its label.
  return (
    <>
      <Fact label="1 · ACTUAL OWNER / SELLER">
        <span className={styles.chips}>
          <InventoryChip tone={isOwned ? "gold" : "dim"}>
            {isOwned ? "ZORV QENT-OWNED" : "THIRD-PARTY OWNER / SELLER"}
          </InventoryChip>
          {owner.resolved ? null : <InventoryChip tone="amber">UNVERIFIED</InventoryChip>}
        </span>
        {owner.label}
        {client && onOpenClient ? (
          <WordButton onClick={({ currentTarget }) => onOpenClient(client, currentTarget)}>
            OPEN CLIENT ({client})
          </WordButton>
        ) : null}
      </Fact>
      <Fact label="2 · SOURCE & CHANNEL">
        {original_source.label || "Internal Record"}
        <small>{ingestion_channel.label}</small>
      </Fact>
      <Fact label="3 · MANAGING SEAT">
        {agent?.name || "House Desk Direct"}
        {account && onOpenAgent ? (
          <WordButton onClick={({ currentTarget }) => onOpenAgent(account, currentTarget)}>Agent Profile</WordButton>
        ) : null}
      </Fact>
    </>
  );
}

interface RepresentationFactsProps extends Pick<DossierProvenanceCardProps, "record" | "audience"> {
  headline: string;
  /** A partner's own record that the House hasn't published: it mustn't read as published. */
  isSubmission: boolean;
}

/**
 * Gets the whole record for its handover, tenure, stewardship and availability. It is drawn when
 * no provenance was given, so a name read from the record here would get past the fence.
 */
function RepresentationFacts({ record, audience, headline, isSubmission }: RepresentationFactsProps) {
  const handover = formatHandoverLabel(record.handover);
  const tenure = asText(record.tenure);
  // Stewardship is asked first, both for the chip and for the sentence, and so wins over a
  // submission. A submission shows no chip but keeps its headline. Without a handover label, the
  // small line says how enquiries are handled.
  return (
    <>
      <Fact label="REPRESENTATION">
        <span className={styles.chips}>
          {record.stewardship_only ? (
            <InventoryChip tone="gold">{asText(record.stewardship_label) || "HOUSE STEWARDSHIP"}</InventoryChip>
          ) : isSubmission ? null : (
            <ZorvListingPublicationBadge audience={audience} />
          )}
        </span>
        {record.stewardship_only
          ? asText(record.representation_headline) || "Held under Zorv Qent stewardship — single point of contact"
          : headline}
      </Fact>
      <Fact label="AVAILABILITY & STAGE">
        <span className={styles.chips}>
          <InventoryChip tone="green">{availabilityLabel(record)}</InventoryChip>
          {tenure ? <InventoryChip>{tenure.replaceAll("_", " ")}</InventoryChip> : null}
        </span>
        <small>
          {handover ? `Handover: ${handover}` : "Enquiries and viewings coordinated directly through Zorv Qent."}
        </small>
      </Fact>
    </>
  );
}
