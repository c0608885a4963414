/*
 * Offers the ways to attach something to a message, in a menu that the browser opens as a popover.
 * Each file entry forwards its click to a hidden file input of its own, whose choice closes the
 * sheet and then goes to the caller. The Vault entry hands over to the caller without choosing a
 * file here.
 */
import { type ComponentProps, useId, useRef } from "react";
import { Menu, MenuItem } from "../../ui/dialogs/Menu";
import { SignGlyph, type SignName } from "../../ui/primitives/SignGlyph";
import { SpacedLabel } from "../../ui/primitives/SpacedLabel";
import { SignButton } from "../../ui/primitives/WordButton";
import styles from "./AttachSheet.module.css";

/**
 * These three go straight to the input. Its type, hidden state and change handler are set after
 * them and can't be overridden from outside.
 */
interface FileChooserProps extends Pick<ComponentProps<"input">, "ref" | "accept" | "capture"> {
  onFile: (file: File) => void;
}

/** Lets the member choose one file, once it is clicked. */
export function FileChooser({ onFile, ...chooser }: FileChooserProps) {
  return (
    <input
      {...chooser}
      type="file"
      hidden
      onChange={({ target }) => {
        // Taken before the value is cleared, since clearing empties the list too. With no choice,
        // file is undefined and onFile isn't called.
        const [file] = target.files ?? [];
        // Only an empty chooser reports the same file again.
        target.value = "";
        if (file) onFile(file);
      }}
    />
  );
}

interface AttachSheetProps {
  onFile: (file: File) => void;
  onOpenVault: () => void;
}

/** The round "+" of the composer, and what it offers. */
export function AttachSheet({ onFile, onOpenVault }: AttachSheetProps) {
  // Ties the plus button to the menu by popoverTarget, so opening it needs no state here.
  const id = useId();
  const sheet = useRef<HTMLDivElement>(null);
  // The file entries leave the menu open when clicked, so it is closed here, once a file has
  // really been chosen.
  const take = (file: File) => {
    sheet.current?.hidePopover();
    onFile(file);
  };
  return (
    <span className={styles.attach}>
      <SignButton
        sign="plus"
        size={14}
        label="Camera, Photo Library or Document"
        popoverTarget={id}
        aria-haspopup="menu"
        data-testid="mobile-attach-plus-btn"
      />
      <Menu
        ref={sheet}
        id={id}
        aria-label="Attach media or file"
        data-testid="mobile-attach-sheet"
        className={styles.sheet}
      >
        <SpacedLabel>ATTACH MEDIA OR FILE</SpacedLabel>
        <FileEntry label="Camera Photo" sign="picture" accept="image/*" capture="environment" onFile={take} />
        <FileEntry label="Photo & Video Library" sign="folder" accept="image/*,video/*" onFile={take} />
        <FileEntry
          label="Document / PDF"
          sign="paper"
          accept=".pdf,.doc,.docx,.xls,.xlsx,.zip,application/pdf"
          onFile={take}
        />
        <MenuItem onChoose={onOpenVault}>
          Vault
          <SignGlyph sign="vault" />
        </MenuItem>
        <SignButton
          sign="close"
          size={10}
          label="Close"
          className={styles.close}
          onClick={() => sheet.current?.hidePopover()}
        />
      </Menu>
    </span>
  );
}

/**
 * The input has to stay mounted while the system's chooser is open, as its change event brings the
 * file; `stays` keeps the menu open meanwhile.
 */
function FileEntry({ label, sign, ...chooser }: FileChooserProps & { label: string; sign: SignName }) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      {/* For a member who picks nothing in the chooser. */}
      <MenuItem stays onChoose={() => input.current?.click()}>
        {label}
        <SignGlyph sign={sign} />
      </MenuItem>
      <FileChooser {...chooser} ref={input} />
    </>
  );
}
