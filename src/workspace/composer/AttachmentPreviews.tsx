/*
 * Shows a message's attachments in two groups: those with a `preUploadedManifest` go to the pack
 * chips, and the others become tiles, as a picture or a shortened name. It keeps no state of its
 * own and reports each removal to its parent by position in the whole `attachments` list. Each
 * entry therefore carries that position through the split. Without files the list is left out,
 * while the chips are rendered even for an empty array.
 */
import { PickedPicture } from "../../chat/attachments/PickedPicture";
import { type VaultPack, VaultPackChips } from "../../chat/attachments/VaultPackChips";
import { UNREPEATABLE } from "../../shell/startup/unrepeatable";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { SignButton } from "../../ui/primitives/WordButton";
import type { ChatAttachment } from "../../vault/attachmentRecords";
import styles from "./AttachmentPreviews.module.css";

/** As much of a file's name as its tile has room for. */
const SHORT_NAME = 16;

interface AttachmentPreviewsProps {
  attachments: readonly ChatAttachment[];
  onRemove: (at: number) => void;
  onOpenFolder: (pack: VaultPack) => void;
  /** Asks the House to make a listing of a folder. */
  onCreateListing: () => void;
}

/** What goes along with the message that is being written: pictures, files, and folders that the vault has already. */
export function AttachmentPreviews({ attachments, onRemove, onOpenFolder, onCreateListing }: AttachmentPreviewsProps) {
  // Positions are noted before the split, since `onRemove` counts in the unsplit list: of a file,
  // a folder and a file, the last has index 1 in `files` but `at` 2.
  const placed = attachments.map((attachment, at) => ({ attachment, at }));
  const folders = placed.filter(({ attachment }) => attachment.preUploadedManifest);
  const files = placed.filter(({ attachment }) => !attachment.preUploadedManifest);
  return (
    <>
      {files.length > 0 ? (
        <ul className={styles.files} {...UNREPEATABLE}>
          {files.map(({ attachment: { name, kind, file, dataUrl }, at }) => (
            <li key={`${name}:${at}`} className={styles.file} title={name}>
              {kind === "image" && dataUrl ? (
                <PickedPicture name={name} file={file} dataUrl={dataUrl} />
              ) : (
                <span className={styles.name}>
                  <DiamondGlyph size={5} />
                  {name.slice(0, SHORT_NAME)}
                </span>
              )}
              <SignButton
                sign="close"
                size={10}
                label={`Remove ${name}`}
                className={styles.remove}
                onClick={() => onRemove(at)}
              />
            </li>
          ))}
        </ul>
      ) : null}
      <VaultPackChips
        packs={folders.map(({ attachment }) => attachment.preUploadedManifest ?? {})}
        onRemove={(folder) => {
          // The chips count among folders only: after one file, the first folder is chip 0 here
          // but `at` 1 for the parent.
          const removed = folders[folder];
          if (removed) onRemove(removed.at);
        }}
        onOpenVault={onOpenFolder}
        onCreateListing={onCreateListing}
      />
    </>
  );
}
