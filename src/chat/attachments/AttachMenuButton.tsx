import { type ChangeEvent, type ComponentProps, useId, useRef } from "react";
import { Menu, MenuItem } from "../../ui/dialogs/Menu";
import { SignGlyph, type SignName } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { classNames } from "../../ui/styles/classNames";
import styles from "./AttachMenuButton.module.css";

interface AttachMenuButtonProps {
  onFilesSelected?: (files: File[]) => void;
  onOpenVault?: () => void;
  onPickLocalFolder?: () => void;
  onOpenCamera?: () => void;
  onSubmitDeveloperPack?: () => void;
  onRegisterLandOpportunity?: () => void;
  disabled?: boolean;
  /** A smaller text button. */
  compact?: boolean;
  /** Either makes it a round "+". */
  iconOnly?: boolean;
  compactPlus?: boolean;
  /** How much is attached already, shown at the round button's corner. */
  count?: number;
  /** The types of file that the chooser offers. */
  accept?: string;
  /** The round button's diameter in pixels. */
  size?: number;
}

/** The composer's attach button and its menu of sources. */
export function AttachMenuButton({
  onFilesSelected,
  onOpenVault,
  onPickLocalFolder,
  onOpenCamera,
  onSubmitDeveloperPack,
  onRegisterLandOpportunity,
  disabled = false,
  compact = false,
  iconOnly = false,
  compactPlus = false,
  count = 0,
  accept = "*/*",
  size = 32,
}: AttachMenuButtonProps) {
  const menuId = useId();
  const menu = useRef<HTMLDivElement>(null);
  const chooser = useRef<HTMLInputElement>(null);
  const isRound = iconOnly || compactPlus;

  const onChosen = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const files = Array.from(target.files ?? []);
    // Only an empty chooser reports the same file again.
    target.value = "";
    if (!files.length) return;
    menu.current?.hidePopover();
    onFilesSelected?.(files);
  };

  return (
    <span className={styles.attach}>
      <button
        type="button"
        popoverTarget={menuId}
        aria-haspopup="menu"
        aria-label={isRound ? "Attach files or Vault items" : "Attach files or Vault documents"}
        title="Attach from computer or Vault"
        disabled={disabled}
        className={classNames(styles.button, isRound && styles.round, compact && styles.compact)}
        style={isRound ? { width: size, height: size } : undefined}
      >
        <SignGlyph sign="plus" size={isRound ? 14 : 10} />
        {isRound ? null : "ATTACH"}
        {isRound && count > 0 ? <span className={styles.count}>{count}</span> : null}
      </button>
      <input ref={chooser} type="file" multiple hidden accept={accept} onChange={onChosen} />
      <Menu ref={menu} id={menuId} aria-label="Attachment source" className={styles.menu}>
        <SpacedLabel>UPLOAD & ATTACH</SpacedLabel>
        {/* For a member who picks nothing in the chooser. */}
        <SourceEntry stays label="Upload from computer" tag="FILE" onChoose={() => chooser.current?.click()} />
        {onPickLocalFolder ? (
          <SourceEntry label="Upload project folder" sign="folder" tag="FOLDER" onChoose={onPickLocalFolder} />
        ) : null}
        <SourceEntry label="Attach from Vault" tag="VAULT" onChoose={onOpenVault} />
        {onOpenCamera ? <SourceEntry label="Camera / Scan Document" tag="CAM" onChoose={onOpenCamera} /> : null}
        {onSubmitDeveloperPack || onRegisterLandOpportunity ? (
          <SpacedLabel>SUBMIT TO ZORV QENT DESK</SpacedLabel>
        ) : null}
        {onSubmitDeveloperPack ? (
          <SourceEntry
            label="Submit Developer / Project Pack"
            sign="parcel"
            tag="PACK"
            onChoose={onSubmitDeveloperPack}
          />
        ) : null}
        {onRegisterLandOpportunity ? (
          <SourceEntry
            label="Register Permitted Land Opportunity"
            sign="landmark"
            tag="LAND"
            onChoose={onRegisterLandOpportunity}
          />
        ) : null}
      </Menu>
    </span>
  );
}

interface SourceEntryProps extends Omit<ComponentProps<typeof MenuItem>, "children"> {
  label: string;
  tag: string;
  sign?: SignName;
}

function SourceEntry({ label, tag, sign, ...item }: SourceEntryProps) {
  return (
    <MenuItem {...item}>
      {label}
      <span aria-hidden="true" className={styles.tag}>
        {sign ? <SignGlyph sign={sign} /> : null}
        {tag}
      </span>
    </MenuItem>
  );
}
