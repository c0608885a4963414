import { type ChangeEvent, type KeyboardEvent, type ToggleEvent, useId, useRef } from "react";
import { classNames } from "../../ui/classNames";
import { SignGlyph, type SignName } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { type ComposerLook, composerLook } from "../composer/composerTheme";
import styles from "./AttachMenuButton.module.css";
import { moveFocusByArrows } from "./arrowKeys";

interface AttachMenuButtonProps extends ComposerLook {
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
  theme,
  fonts,
}: AttachMenuButtonProps) {
  const menuId = useId();
  const menu = useRef<HTMLDivElement>(null);
  const chooser = useRef<HTMLInputElement>(null);
  const isRound = iconOnly || compactPlus;

  const closing = (act?: () => void) => () => {
    menu.current?.hidePopover();
    act?.();
  };
  const onChosen = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const files = Array.from(target.files ?? []);
    // Only an empty chooser reports the same file again.
    target.value = "";
    if (files.length) closing(() => onFilesSelected?.(files))();
  };
  const onToggle = ({ newState }: ToggleEvent) => {
    if (newState === "open") menu.current?.querySelector("button")?.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === "Tab") menu.current?.hidePopover();
    else moveFocusByArrows(event, event.currentTarget.querySelectorAll("button"));
  };

  return (
    <span className={styles.attach} style={composerLook({ theme, fonts })}>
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
      <div
        ref={menu}
        id={menuId}
        popover="auto"
        role="menu"
        aria-label="Attachment source"
        className={styles.menu}
        onToggle={onToggle}
        onKeyDown={onKeyDown}
      >
        <SpacedLabel>UPLOAD & ATTACH</SpacedLabel>
        {/* The menu stays open behind the chooser, for a member who picks nothing there. */}
        <SourceEntry label="Upload from computer" tag="FILE" onPick={() => chooser.current?.click()} />
        {onPickLocalFolder ? (
          <SourceEntry label="Upload project folder" sign="folder" tag="FOLDER" onPick={closing(onPickLocalFolder)} />
        ) : null}
        <SourceEntry label="Attach from Vault" tag="VAULT" onPick={closing(onOpenVault)} />
        {onOpenCamera ? <SourceEntry label="Camera / Scan Document" tag="CAM" onPick={closing(onOpenCamera)} /> : null}
        {onSubmitDeveloperPack || onRegisterLandOpportunity ? (
          <SpacedLabel>SUBMIT TO ZORV QENT DESK</SpacedLabel>
        ) : null}
        {onSubmitDeveloperPack ? (
          <SourceEntry
            label="Submit Developer / Project Pack"
            sign="parcel"
            tag="PACK"
            onPick={closing(onSubmitDeveloperPack)}
          />
        ) : null}
        {onRegisterLandOpportunity ? (
          <SourceEntry
            label="Register Permitted Land Opportunity"
            sign="landmark"
            tag="LAND"
            onPick={closing(onRegisterLandOpportunity)}
          />
        ) : null}
      </div>
    </span>
  );
}

interface SourceEntryProps {
  label: string;
  tag: string;
  sign?: SignName;
  onPick: () => void;
}

function SourceEntry({ label, tag, sign, onPick }: SourceEntryProps) {
  return (
    <button type="button" role="menuitem" tabIndex={-1} className={styles.entry} onClick={onPick}>
      {label}
      <span aria-hidden="true" className={styles.tag}>
        {sign ? <SignGlyph sign={sign} /> : null}
        {tag}
      </span>
    </button>
  );
}
