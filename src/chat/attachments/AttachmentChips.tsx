import { cutText } from "../../ui/formats/cutText";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import type { ChatAttachment } from "../../vault/attachmentRecords";
import { attachmentKindLabel } from "../composer/attachmentLabels";
import { chipLook } from "./chipLook";
import styles from "./chips.module.css";

interface AttachmentChipsProps {
  attachments?: readonly ChatAttachment[];
  onRemove: (index: number) => void;
}

/** The attachments of a message that is being written. */
export function AttachmentChips({ attachments = [], onRemove }: AttachmentChipsProps) {
  if (!attachments.length) return null;
  return (
    <ul className={styles.row} style={chipLook}>
      {attachments.map((attachment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice
        <li key={`${attachment.name}:${index}`} className={styles.chip}>
          <span className={styles.text} title={attachment.name}>
            {attachmentKindLabel(attachment)} · {cutText(attachment.name, 26)}
          </span>
          <button
            type="button"
            className={styles.remove}
            aria-label={`Remove ${attachment.name}`}
            onClick={() => onRemove(index)}
          >
            <SignGlyph sign="close" size={10} />
          </button>
        </li>
      ))}
    </ul>
  );
}
