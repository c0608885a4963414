import { InventoryChip } from "../../ui/primitives/InventoryChip";
import { normalizeInventoryAudience } from "../provenance/inventoryAudience";
import { INVENTORY_GROUP_META } from "../provenance/inventoryGroups";
import { resolveProvenance } from "../provenance/inventoryProvenance";

interface InventoryGroupBadgesProps {
  record: unknown;
  audience?: string;
  /** The others are counted. */
  maxGroups?: number;
}

/** The stock that a property belongs to, and what the House still has to check of it. Only its own people see them. */
export function InventoryGroupBadges({ record, audience = "house", maxGroups = 3 }: InventoryGroupBadgesProps) {
  if (!record || normalizeInventoryAudience(audience) !== "house") return null;
  const provenance = resolveProvenance(record);
  const { inventory_groups: groups, ingestion_channel: intake } = provenance;
  const isImport = intake.channel.includes("import") || intake.channel === "csv";
  return (
    <>
      {groups.slice(0, maxGroups).map((key) => {
        const group = INVENTORY_GROUP_META.get(key);
        return group ? (
          <InventoryChip key={key} tone={group.tone}>
            {group.shortLabel.toUpperCase()}
          </InventoryChip>
        ) : null;
      })}
      {groups.length > maxGroups ? <InventoryChip>+{groups.length - maxGroups}</InventoryChip> : null}
      {intake.is_forwarded_or_imported ? (
        <InventoryChip>{isImport ? "VIA IMPORT" : "VIA FORWARDED"}</InventoryChip>
      ) : null}
      {provenance.source_review_required ? (
        <InventoryChip tone="amber" title={provenance.source_review_reason || "Source review required"}>
          SOURCE REVIEW REQUIRED
        </InventoryChip>
      ) : null}
      {provenance.assignment_review_required ? (
        <InventoryChip tone="amber" title={provenance.assignment_review_reason || "Assignment review required"}>
          ASSIGNMENT REVIEW
        </InventoryChip>
      ) : null}
    </>
  );
}
