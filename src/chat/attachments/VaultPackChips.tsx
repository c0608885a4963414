import { cutText } from "../../ui/formats/cutText";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { classNames } from "../../ui/styles/classNames";
import type { VaultArchiveManifest, VaultArchiveMember } from "../../vault/attachmentRecords";
import { isFiledMember } from "../../vault/upload/folderArchive";
import { chipLook } from "./chipLook";
import styles from "./chips.module.css";

/** An uploaded folder or archive, as the vault or a stored message describes it. */
export type VaultPack = Partial<VaultArchiveManifest> & { name?: string };

interface PackActions {
  onRemove?: (index: number) => void;
  onOpenVault?: (pack: VaultPack) => void;
  onOpenMember?: (member: VaultArchiveMember) => void;
  /** Hosts answer by sending `PROPERTY_PACK_LISTING_PROMPT`. */
  onCreateListing?: (pack: VaultPack) => void;
  /** Offered to developers and agents only. */
  onSendPackToHouse?: (pack: VaultPack) => void;
  /** The member's seat. */
  role?: string;
  /** Names the listing action in place of the seat's own words. */
  ctaLabel?: string;
}

interface VaultPackChipsProps extends PackActions {
  items?: readonly VaultPack[];
  /** Read when there are no `items`. */
  packs?: readonly VaultPack[];
}

/** The folders and archives that were uploaded for a message, with what can be made of them. */
export function VaultPackChips({ items, packs, ...actions }: VaultPackChipsProps) {
  const shown = items ?? packs ?? [];
  if (!shown.length) return null;
  return (
    <ul className={styles.row} style={chipLook}>
      {shown.map((pack, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same folder may be there twice
        <PackChip key={index} pack={pack} index={index} {...actions} />
      ))}
    </ul>
  );
}

function PackChip({ pack, index, ...actions }: PackActions & { pack: VaultPack; index: number }) {
  const { onRemove, onOpenVault, onOpenMember, onCreateListing, onSendPackToHouse, role = "", ctaLabel } = actions;
  const isFolder = pack.kind === "folder" || Boolean(pack.folder_name);
  const name = pack.folder_name || pack.zip_name || pack.name || "Archive";
  const filed = pack.counts?.extracted ?? pack.vault_ids?.length ?? 0;
  const total = pack.counts?.total ?? (pack.members?.length || filed);
  const isProperty = pack.property_pack?.is_property_related === true;
  const sendsToHouse = role === "developer" || role === "agent";
  const members = (pack.members ?? []).filter((member) => isFiledMember(member) && member.name).slice(0, 4);

  return (
    <li className={classNames(styles.chip, styles.pack, isProperty && styles.property)}>
      <button
        type="button"
        className={styles.open}
        title="Open filed folder in Vault SplitView"
        onClick={() => onOpenVault?.(pack)}
      >
        <SignGlyph sign={isFolder ? "folder" : "parcel"} /> {isFolder ? "FOLDER" : "ZIP"} {cutText(name, 32)} ({filed}/
        {total} IN VAULT)
      </button>
      {onOpenMember
        ? members.map((member) => (
            <button
              key={member.path || member.name}
              type="button"
              className={styles.member}
              title="Open in the panel"
              onClick={() => onOpenMember(member)}
            >
              {cutText(member.name.slice(member.name.lastIndexOf("/") + 1), 22)}
            </button>
          ))
        : null}
      {isProperty ? <StatusChip>{role === "developer" ? "DEVELOPER PACK" : "PROPERTY PACK"}</StatusChip> : null}
      {isProperty && onCreateListing ? (
        <PortalButton small onClick={() => onCreateListing(pack)}>
          {ctaLabel || (
            <>
              {sendsToHouse ? "Submit Pack to House" : "Create Live Listing"} <SignGlyph sign="arrowRight" size={10} />
            </>
          )}
        </PortalButton>
      ) : null}
      {sendsToHouse && onSendPackToHouse ? (
        <PortalButton small onClick={() => onSendPackToHouse(pack)}>
          <SignGlyph sign="bolt" /> Express Send to House
        </PortalButton>
      ) : null}
      {onRemove ? (
        <button type="button" className={styles.remove} aria-label={`Remove ${name}`} onClick={() => onRemove(index)}>
          <SignGlyph sign="close" size={10} />
        </button>
      ) : null}
    </li>
  );
}
